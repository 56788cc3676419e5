#pragma once

#include "engine/ui/core/UIRect.h"
#include "engine/ui/events/UIRaycast.h"

namespace engine {

// Clips the graphics of its descendants to the shape of the graphic on the same object.
class ShapeMask : public Component, public IRaycastFilter {
    TYPE(ShapeMask, Component)
public:
    bool showMaskGraphic = true;

    UIRect& GetRect() const { return UIRect::Of(Owner()); }

    // Pointer hits are clipped to the rectangle, not to the shape.
    bool IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const override;
    bool NeedsRect() const override { return true; }
    void OnEnable() override;
    void OnDisable() override;

    FIELDS(showMaskGraphic)
};

}
