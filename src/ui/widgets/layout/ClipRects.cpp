/*
 * Limits what is shown to a window, in two ways. CustomRectMask2D turns a corner, a size and two
 * curves into the mask's padding, step by step once Play has found a curve with a length. UICliper
 * copies a mask's world rectangle into a material for its graphics, on scrolling and when
 * LateUpdate sees the rectangle change.
 */
#include "ui/widgets/layout/ClipRects.h"

#include "engine/render/Material.h"
#include "engine/scene/Clock.h"

namespace morvane {

REGISTER(CustomRectMask2D)
REGISTER(UICliper)

void CustomRectMask2D::Awake() {
    if (AutoPlay) Play();
}

void CustomRectMask2D::Update() {
    if (m_bPlayed) ForceUpdate(theClock.deltaTime);
}

void CustomRectMask2D::Stop() {
    m_bPlayed = false;
    m_fDelta = 0;
}

void CustomRectMask2D::OnPooled() {
    Stop();
    if (m_AuthoredPadding) padding = *m_AuthoredPadding;
}

float CustomRectMask2D::GetMaxTime() {
    // Measured once: curves replaced later keep the old loop time.
    if (!m_fMaxTime) m_fMaxTime = std::max({0.0f, offsetXCurve.Length(), offsetYCurve.Length()});
    return *m_fMaxTime;
}

void CustomRectMask2D::ForceUpdate(float step) {
    Vector2 corner{startX, startY};
    if (GetMaxTime() > 0) {
        m_fDelta += step;
        corner += Vector2{offsetXCurve.Evaluate(m_fDelta), offsetYCurve.Evaluate(m_fDelta)};
        if (m_fDelta >= GetMaxTime()) m_fDelta = 0;
    }

    const Vector2 size = GetRect().Size();
    // Has to come before the first overwrite, since OnPooled restores this value.
    if (!m_AuthoredPadding) m_AuthoredPadding = padding;
    // Left, bottom, right, top. A 200 by 100 rectangle with start (10, 20) and factors of 0.5 gets
    // {10, 30, 90, 20}.
    padding = {corner.x, size.y - corner.y - size.y * heightFactor, size.x - corner.x - size.x * widthFactor, corner.y};
}

static Vector4 WindowOf(const RectMask& mask) {
    const auto corners = mask.GetRect().WorldCorners();
    return {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
}

void UICliper::Awake() {
    ScrollArea* area = scrollRect ? static_cast<ScrollArea*>(scrollRect.Get()) : listView.Get();
    if (!area) return;

    area->valueChanged.Add(this, [this](const Vector2&) { setClip(); });
    setClip();
}

// A panel that slides in, or a turn of the screen, moves the mask.
void UICliper::LateUpdate() {
    if (mask && m_Clip != WindowOf(*mask)) setClip();
}

void UICliper::setClip() {
    if (!mask || !clipMat) return;

    static const ShaderId ClipRect("_CustomClipRect");
    m_Clip = WindowOf(*mask);
    clipMat->Set(ClipRect, m_Clip);
    for (size_t i = 0; i < graphics.size(); ++i)
        if (graphics[i]) graphics[i]->SetMaterial(clipMat.Get());
}

}
