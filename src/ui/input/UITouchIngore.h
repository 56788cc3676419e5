#pragma once

#include "core/Engine.h"
#include "engine/scene/Component.h"
#include "engine/ui/events/UIRaycast.h"

namespace morvane {

// Lets pointers pass through the graphics of its object and of all objects below it.
class UITouchIngore : public Component, public IRaycastFilter {
    TYPE(UITouchIngore, Component)
public:
    bool IsRaycastLocationValid(const Vector2&, const Camera*) const override { return false; }
};

}
