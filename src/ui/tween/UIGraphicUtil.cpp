#include "ui/tween/UIGraphicUtil.h"

#include "engine/base/Assign.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/Shadow.h"
#include "framework/instance/AInstanceAble.h"

namespace morvane {

static std::optional<Color> ColorOf(Component* behaviour) {
    if (auto* group = As<AlphaGroup>(behaviour)) return Color{1, 1, 1, group->alpha};
    if (auto* graphic = As<Graphic>(behaviour)) return graphic->GetColor();
    if (auto* shadow = As<Shadow>(behaviour)) return shadow->EffectColor();
    return std::nullopt;
}

static void SetColorOf(Component* behaviour, const Color& color) {
    if (auto* group = As<AlphaGroup>(behaviour)) group->alpha = color.a;
    else if (auto* graphic = As<Graphic>(behaviour)) graphic->SetColor(color);
    else if (auto* shadow = As<Shadow>(behaviour)) shadow->SetEffectColor(color);
}

void UIGraphicUtil::AddGraphic(GraphicColors& vGraphic, Component& behaviour) {
    if (auto color = ColorOf(&behaviour)) vGraphic.push_back({&behaviour, {color->r, color->g, color->b, color->a}});
}

std::optional<float> UIGraphicUtil::SavedAlpha(const GraphicColors* vGraphic, const AlphaGroup& group) {
    if (!vGraphic) return std::nullopt;

    for (const GraphicColor& entry : *vGraphic)
        if (entry.behaviour.Get() == &group) return entry.color.toAlpha();
    return std::nullopt;
}

// An idle instance already looks as its next user will find it.
static bool IsIdle(const SceneObject& object) {
    const AInstanceAble* instance = AInstanceAble::PooledInstanceOf(object);
    return instance && instance->IsRecyled();
}

void UIGraphicUtil::LetGoOfMoved(GraphicColors& vGraphic, const Transform& root, bool isRunning) {
    for (GraphicColor& entry : vGraphic) {
        const bool hasLeft = entry.behaviour && !entry.behaviour->Owner().IsBelow(root.Owner());
        if (Assign(entry.hasLeft, hasLeft) && hasLeft && isRunning && !IsIdle(entry.behaviour->Owner()))
            SetColorOf(entry.behaviour.Get(), entry.color.toColor());
    }
}

void UIGraphicUtil::RecoverGraphic(const GraphicColors& vGraphic) {
    for (const GraphicColor& entry : vGraphic)
        if (!entry.hasLeft) SetColorOf(entry.behaviour.Get(), entry.color.toColor());
}

void UIGraphicUtil::UpdateGraphicColor(const GraphicColors& vGraphic, const Color& color) {
    for (const GraphicColor& entry : vGraphic)
        if (!entry.hasLeft && !As<AlphaGroup>(entry.behaviour)) SetColorOf(entry.behaviour.Get(), color);
}

void UIGraphicUtil::UpdateGraphicAlpha(const GraphicColors& vGraphic, float factor) {
    for (const auto& [behaviour, saved, hasLeft] : vGraphic) {
        if (!behaviour || hasLeft) continue;

        // IsActiveAndEnabled would be false for the children of an object whose OnEnable starts the fade.
        const bool isFaded = behaviour->IsEnabled() && behaviour->Owner().IsActiveSelf();
        Color color = *ColorOf(behaviour.Get());
        color.a = saved.toAlpha() * (isFaded ? factor : 1);
        SetColorOf(behaviour.Get(), color);
    }
}

}
