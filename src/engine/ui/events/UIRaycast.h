#pragma once

#include "engine/math/Shapes.h"

#include <vector>

namespace engine {

class Camera;
class Graphic;

// Implemented by components that can reject pointer hits on their object and its descendants.
class IRaycastFilter {
public:
    virtual bool IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const = 0;

protected:
    ~IRaycastFilter() = default;
};

struct UIHit {
    Graphic* graphic = nullptr;
    Camera* camera = nullptr; // the canvas's camera; null for an overlay
    float distance = 0;
    Vector3 worldPosition;
};

// Replaces `hits` with all raycast targets under a screen position, from front to back.
void RaycastUI(const Vector2& screen, std::vector<UIHit>& hits);

}
