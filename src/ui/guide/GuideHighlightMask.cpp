/*
 * Drives the guide mask's hole and decides which pointer positions the mask blocks. Each update
 * measures the target on the root canvas, moves the hole's size towards it and writes the result
 * into the material. Hit tests use the widgets' own rectangles instead, so they do not depend on
 * how far the hole has shrunk.
 */
#include "ui/guide/GuideHighlightMask.h"

#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Clock.h"
#include "engine/ui/core/Canvas.h"
#include "ui/guide/GuideGuid.h"

namespace morvane::Guide {

REGISTER(GuideHighlightMask)

ShaderId GuideHighlightMask::_CenterID, GuideHighlightMask::_SliderXID, GuideHighlightMask::_SliderYID,
    GuideHighlightMask::_MaskTypeID;

void GuideHighlightMask::CheckID() {
    // The four IDs are set together, so the first one stands for all.
    if (_CenterID != 0) return;

    _CenterID = "_Center";
    _SliderXID = "_SliderX";
    _SliderYID = "_SliderY";
    _MaskTypeID = "_MaskType";
}

void GuideHighlightMask::SetRootCavas(Canvas* rootCanvas, Camera* uiCamera) {
    if (!rootCanvas) return;

    m_RootRectTrans = &rootCanvas->GetRect();
    m_UICamera = uiCamera;
}

void GuideHighlightMask::SetTarget(UIRect* target) {
    // Setting the same target again must not restart the shrinking.
    if (target == _target.Get()) return;

    _target = target;
    // Half of the canvas, as the shader takes half-sizes: 1920 x 1080 starts at 960 x 540.
    m_toSize = (m_RootRectTrans ? m_RootRectTrans->Size() : theScreen.Size()) / 2;
    // A change of target drops the point, so call Set3DTarget after clearing the target, not
    // before.
    m_3DTargetPos = {};
}

void GuideHighlightMask::EnablePenetrate(bool bPenetrate, int target) {
    m_bPenetrate = bPenetrate;
    m_PenetrateGUID = target;
    m_PenetrateTarget = nullptr;
    PenetrateTarget();
}

const UIRect* GuideHighlightMask::PenetrateTarget() const {
    // Searches on each call until the widget is registered, then zeroes the number and keeps the
    // reference, so later calls skip the registry.
    if (const GuideGuid* widget = m_PenetrateGUID > 0 ? GuideGuidUtl::FindGuide(m_PenetrateGUID) : nullptr) {
        m_PenetrateTarget = widget->Owner().Get<UIRect>();
        m_PenetrateGUID = 0;
    }
    return m_PenetrateTarget.Get();
}

// The target as it lies on the root canvas, so that the hole also fits a stretched or scaled widget.
Rect GuideHighlightMask::TargetBox() const {
    return m_RootRectTrans ? m_RootRectTrans->BoxAround(*_target, _target->LocalRect()) : _target->LocalRect();
}

Vector4 GuideHighlightMask::CenterWorldPos() const {
    if (!m_RootRectTrans || !_target) return {};

    const Vector2 center = TargetBox().Center();
    return {center.x, center.y, 0, 0};
}

Vector3 GuideHighlightMask::WorldToCanvasPos(const Vector3& screen) const {
    if (!m_RootRectTrans) return {};

    const Vector2 point = m_RootRectTrans->ScreenToLocal({screen.x, screen.y}, m_UICamera.Get()).value_or(Vector2());
    return {point.x, point.y, 0};
}

void GuideHighlightMask::Update() {
    constexpr Vector2 PointHalfSize{100, 100};

    if (!GetMaterial()) return;

    if (_target) {
        const Vector2 wanted = TargetBox().Size() / 2;
        // Covers a share of the remaining distance per frame. With speed 5 and a frame of 0.02 s
        // the share is 0.1, so a half-width of 960 heading for 60 becomes 870, then 789. The clamp
        // keeps a long frame from overshooting.
        m_toSize = m_fSpeed > 0 ? m_toSize + (wanted - m_toSize) * Clamp01(m_fSpeed * theClock.deltaTime) : wanted;
        ShowHole(CenterWorldPos(), m_toSize, m_eShape);
    } else if (m_3DTargetPos == Vector2()) ShowHole({}, {}, EShape::None);
    else ShowHole({m_3DTargetPos.x, m_3DTargetPos.y, 0, 0}, PointHalfSize, m_eShape);
}

// Needs a material; Update checks for one before it calls this.
void GuideHighlightMask::ShowHole(const Vector4& center, const Vector2& halfSize, EShape shape) const {
    CheckID();
    Material& shown = *GetMaterial();
    shown.Set(_CenterID, center);
    shown.Set(_SliderXID, halfSize.x);
    shown.Set(_SliderYID, halfSize.y);
    shown.Set(_MaskTypeID, static_cast<int>(shape));
}

// True means that the mask takes the pointer.
bool GuideHighlightMask::IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const {
    // Without a target the mask blocks everywhere, even if penetration is enabled.
    if (!_target) return true;
    if (m_bClick && _target->ContainsScreenPoint(screen, camera)) return false;
    if (!m_bPenetrate) return true;

    const UIRect* second = PenetrateTarget();
    return second && !second->ContainsScreenPoint(screen, camera);
}

}
