/*
 * Draws a health bar whose points are divided into coloured layers lying over each other. SetValue
 * refreshes the bar and records a loss in damageData for a fading flash; SetLerpValue just sets
 * the target, which Update approaches step by step. Both ways use RefreshSlider, which derives the
 * fill and the colour index and requests a new mesh. OnPopulateMesh then draws the top layer, the
 * one below it and the damage.
 */
#include "ui/widgets/hud/CustomHP.h"

#include "core/Logger.h"
#include "engine/base/Numbers.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Random.h"

#include <algorithm>
#include <cmath>

namespace morvane {

REGISTER(CustomHP)

static float ClampHitPoints(float value, float max) { return value > 0 && max > 0 ? std::min(value, max) : 0; }

// The product of a float and an int needs 55 bits.
CustomHP::Layers CustomHP::Split(double points) const {
    const bool hasLayers = MaxHPCount > 0;
    // Multiplies the points instead of dividing Max, which avoids a rounded layer size. With Max
    // 100 and 3 layers, 50 points become 150, which is 1 whole layer and a rest of 0.5. Without
    // layers, each point counts as one.
    const long double scaled = static_cast<long double>(points) * (hasLayers ? MaxHPCount : 1);
    const long double size = hasLayers ? Max : 1;
    // Written as a negation so that a NaN maximum is caught along with 0 and negative ones, before
    // the division.
    if (!(size > 0)) return {};

    const long double rest = std::fmod(scaled, size);
    return {ToInteger<int>(std::round((scaled - rest) / size)), static_cast<double>(rest / size)};
}

void CustomHP::Init(float cur, float max, int maxHPCount) {
    Max = max;
    MaxHPCount = maxHPCount;
    SingleValue = maxHPCount > 0 ? max / static_cast<float>(maxHPCount) : 1;
    // Cur already has its final value when SetValue runs, so no damage is recorded, and Update has
    // nothing to catch up with.
    Cur = CurLerpValue = ClampHitPoints(cur, max);
    SetValue(Cur);
    bInit = true;
}

void CustomHP::SetValue(float cur) {
    const float before = std::exchange(Cur, ClampHitPoints(cur, Max));
    CurHPCount = Split(Cur).whole;
    RefreshDamageData(Cur, before);
    RefreshSlider(Cur);
}

void CustomHP::SetLerpValue(float cur) {
    // A heal through SetValue can leave CurLerpValue below Cur, so the way down starts from the
    // larger of the two. Nothing is drawn here; Update does that while CurLerpValue is above Cur.
    CurLerpValue = std::max(CurLerpValue, Cur);
    Cur = ClampHitPoints(cur, Max);
    CurHPCount = Split(Cur).whole;
}

void CustomHP::RefreshSlider(float value) {
    const auto fill = static_cast<float>(Split(value).Top());
    slider = bReverse ? 1 - fill : fill;
    // Counts the whole layers lost, so index 0 belongs to the full bar. Of 100 points in 4 layers,
    // a value of 60 has lost 40, which is 1.6 layers and gives index 1.
    ColorIndex = Max > 0 ? Split(static_cast<double>(Max) - value).whole : MaxHPCount;
    SetVerticesDirty();
}

void CustomHP::RefreshDamageData(float cur, float before) {
    damageData.damage = std::max(before - cur, 0.0f);
    damageData.curHP = before;
    damageData.startValue = static_cast<float>(Split(before).Top());
    // After a heal the damage is 0, which also keeps the quads of an earlier hit out of the next
    // mesh.
    if (damageData.damage <= 0) return;

    damageData.color = GetColor();
    damageData.lerpPer = 1; // the hit may come after this frame's update
    damageData.time = theClock.time;
    damageData.endValue = static_cast<float>(Split(cur).rest);
    m_bFading = true;
}

Color CustomHP::GetColor(int index) const {
    if (m_ColorList.empty()) {
        Logger::Error("血条颜色没有设置!");
        return Color::White;
    }

    // The colours repeat: with 3 entries, index 4 takes entry 1. A negative index can leave a
    // negative remainder, which gives red.
    const auto entry = index % std::ssize(m_ColorList);
    Color layer = entry >= 0 ? m_ColorList[entry] : Color::Red;
    // There is no layer below the last one, so its colour becomes transparent.
    if (index >= MaxHPCount) layer.a = 0;
    return layer;
}

void CustomHP::Test() {
    const int amount = thePresentationRandom.Range(0, 100);
    SetValue(Cur - static_cast<float>(amount));
    Logger::Info("Random value:" + std::to_string(amount));
}

void CustomHP::OnPooled() {
    if (bInit) Init(Max, Max, MaxHPCount);
}

// ---- The frame

void CustomHP::Fade(double seconds) {
    // Falls from 1 to 0 over FlashingTime, with 0.5 at half of it. A time of 0 or less ends the
    // flash at once and avoids the division.
    damageData.lerpPer = FlashingTime > 0 ? 1 - Clamp01(static_cast<float>(seconds / FlashingTime)) : 0;
    m_bVertexChange = true;
}

void CustomHP::VertexLerp() {
    if (damageData.damage > 0 && damageData.IsShow()) Fade(theClock.time - damageData.time);
}

void CustomHP::ColorLerp() {
    if (!damageData.IsShow()) return;
    damageData.color.a = damageData.lerpPer;
    m_bVertexChange = true;
}

void CustomHP::Update() {
    // VertexLerp comes first, because ColorLerp takes the alpha from the lerpPer that it sets.
    VertexLerp();
    ColorLerp();

    // No frame falls exactly on the end, and the one before it would leave a part of the quad standing.
    if (m_bFading && !damageData.IsShow()) {
        m_bFading = false;
        Fade(DamageData::ShowTime);
        damageData.color.a = damageData.lerpPer;
    }
    if (std::exchange(m_bVertexChange, false)) SetVerticesDirty();

    if (bInit && CurLerpValue > Cur) {
        // Covers half the distance at each update, whatever the frame time: from 100 towards 60 it
        // goes to 80, 70 and 65.
        const float halfway = Lerp(CurLerpValue, Cur, 0.5f);
        CurLerpValue = halfway < CurLerpValue ? halfway : Cur; // rounding can swallow the last step
        RefreshSlider(CurLerpValue);
    }
}

// ---- The mesh

void CustomHP::OnPopulateMesh(MeshBuilder& mesh) {
    const Rect area = PixelAdjustedRect();
    Color32 first = GetColor(ColorIndex), second = GetColor(ToInteger<int>(ColorIndex + 1.0));
    // In reverse, slider is the empty share, so the left quad must show the layer below.
    if (bReverse) std::swap(first, second);

    const Rect fill{area.x + m_offsetX, area.y + m_offsetY, slider * area.width, area.height};
    mesh.Clear();
    mesh.AddQuad(fill, first, {0, 0, slider, 1});
    // The left edge follows the fill with its offsets, while the right edge stays on the area.
    mesh.AddQuad({{fill.Max().x, fill.y}, fill.Max(), area.Max(), {area.Max().x, area.y}}, second,
        {{slider, 0}, {slider, 1}, {1, 1}, {1, 0}});

    if (damageData.damage > 0) AddDamageQuads(mesh);
}

void CustomHP::AddDamageQuads(MeshBuilder& mesh) const {
    const Rect area = PixelAdjustedRect();
    const auto addQuad = [&](float from, float length) {
        const Rect place{area.x + from * area.width, area.y + damageData.vertexOffsetY,
            length * damageData.lerpPer * area.width, area.height};
        mesh.AddQuad(place, damageData.color, {0.5f, 0.5f, 0, 0});
    };

    // Of 100 points in 4 layers, a hit from 60 to 55 takes 0.2 of a layer and stays within it: the
    // quad starts at the new fill of 0.2 and is 0.2 long. A hit from 60 to 40 takes 0.8, more than
    // the 0.4 in the top layer, so the quad runs from the new fill of 0.6 to the right end.
    const Layers lost = Split(damageData.damage);
    const double top = Split(damageData.curHP).Top();
    const auto exceeds = [&](int layers) { // whether the hit took more than the top layer and so many others
        const int whole = lost.whole - layers;
        return whole >= 0 && (whole > 1 || whole + lost.rest > top);
    };

    // A hit that also took more than one whole layer beneath the top one first gets a quad over
    // the full width.
    if (exceeds(1)) addQuad(0, 1);
    addQuad(damageData.endValue, exceeds(0) ? 1 - damageData.endValue : static_cast<float>(lost.whole + lost.rest));
}

}
