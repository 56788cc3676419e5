#pragma once

#include "engine/ui/core/UIRect.h"
#include "engine/ui/events/UIRaycast.h"

namespace engine {

// Shows of all below it only what lies inside its rectangle, and lets pointers hit only that.
class RectMask : public Component, public IRaycastFilter {
    TYPE(RectMask, Component)
public:
    Vector4 padding; // takes away from the rectangle: left, bottom, right, top

    UIRect& GetRect() const { return UIRect::Of(Owner()); }
    Rect PaddedRect() const;
    // In the coordinates of the topmost canvas' rectangle, masks further out not considered.
    Rect CanvasRect() const;

    bool IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const override;
    void OnEnable() override;
    void OnDisable() override;

    FIELDS(padding)
};

}
