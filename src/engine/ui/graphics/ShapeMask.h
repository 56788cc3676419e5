#pragma once

#include "engine/ui/core/UIRect.h"
#include "engine/ui/events/UIRaycast.h"

namespace engine {

// Shows of all below it only what lies inside the shape of the graphic on its object.
class ShapeMask : public Component, public IRaycastFilter {
    TYPE(ShapeMask, Component)
public:
    bool showMaskGraphic = true;

    UIRect& GetRect() const { return UIRect::Of(Owner()); }

    bool IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const override; // its whole rectangle
    void OnEnable() override;
    void OnDisable() override;

    FIELDS(showMaskGraphic)
};

}
