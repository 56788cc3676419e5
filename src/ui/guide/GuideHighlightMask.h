#pragma once

#include "core/Engine.h"
#include "engine/ui/events/UIRaycast.h"
#include "engine/ui/graphics/UIImage.h"

namespace morvane::Guide {

// A full-screen image that darkens and blocks everything except a hole over the widget that the player should use. Its
// material needs the properties of "shader:UI/GuideMask". Its children are hit only where it is: put the guide's own
// buttons beside it.
class GuideHighlightMask : public UIImage, public IRaycastFilter {
    TYPE(GuideHighlightMask, UIImage)
public:
    enum class EShape : int { None, Box, Circle, Diamond, SmallCircle }; // Clicks pass the widget's box in any shape.

    void SetRootCavas(Canvas* rootCanvas, Camera* uiCamera);
    void SetTarget(UIRect* target); // The hole starts as large as the screen.
    // Shows a hole that lets no click through, while there is no target. The point is in the root canvas's space, and
    // (0, 0) means no hole.
    void Set3DTarget(const Vector2& target) { m_3DTargetPos = target; }
    void SetShape(EShape shape) { m_eShape = shape; }
    void SetSpeed(float fSpeed) { m_fSpeed = fSpeed; } // How fast the hole shrinks, per second; 0 is at once.
    void SetClick(bool click) { m_bClick = click; }    // Whether clicks pass the hole.
    // Also lets clicks through to the widget with that GuideGuid, or everywhere while there is no such widget.
    void EnablePenetrate(bool bPenetrate, int target);

    Vector4 CenterWorldPos() const;                        // The target's centre in the root canvas's space, or zero.
    Vector3 WorldToCanvasPos(const Vector3& screen) const; // Despite its name, takes a screen position.
    static void CheckID();

    void Update() override;
    bool IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const override;

private:
    Rect TargetBox() const;
    const UIRect* PenetrateTarget() const;
    void ShowHole(const Vector4& center, const Vector2& halfSize, EShape shape) const;

    static ShaderId _CenterID, _SliderXID, _SliderYID, _MaskTypeID;

    Ref<UIRect> _target;
    Vector2 m_3DTargetPos;
    EShape m_eShape = EShape::None;
    Vector2 m_toSize; // The hole's current half-size.
    float m_fSpeed = 0;
    bool m_bClick = true, m_bPenetrate = false;
    mutable int m_PenetrateGUID = 0; // Above 0 until the widget has been found.
    mutable Ref<UIRect> m_PenetrateTarget;
    Ref<UIRect> m_RootRectTrans;
    Ref<Camera> m_UICamera;

    FIELDS(_target)
};

}
