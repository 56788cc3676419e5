#pragma once

#include "engine/ui/core/UIRect.h"
#include "engine/ui/events/UIRaycast.h"

namespace engine {

// Clips the graphics of its descendants, and pointer hits on them, to its rectangle.
class RectMask : public Component, public IRaycastFilter {
    TYPE(RectMask, Component)
public:
    Vector4 padding; // shrinks the rectangle: left, bottom, right, top

    UIRect& GetRect() const { return UIRect::Of(Owner()); }
    Rect PaddedRect() const;
    // Returns the padded rectangle in the root canvas's coordinates, ignoring any enclosing masks.
    Rect CanvasRect() const;

    bool IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const override;
    bool NeedsRect() const override { return true; }
    void OnEnable() override;
    void OnDisable() override;

    FIELDS(padding)
};

}
