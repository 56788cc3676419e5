#pragma once

#include "engine/math/Shapes.h"

#include <vector>

namespace engine {

class Camera;
class Graphic;

// A component that can refuse pointer hits on its own graphic and on all that lies below it.
class IRaycastFilter {
public:
    virtual bool IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const = 0;

protected:
    ~IRaycastFilter() = default;
};

struct UIHit {
    Graphic* graphic = nullptr;
    Camera* camera = nullptr; // that of its canvas; null for an overlay
    float distance = 0;
    Vector3 worldPosition;
};

// All graphics under a pixel that take pointers, the foremost first. Reuses the list.
void RaycastUI(const Vector2& screen, std::vector<UIHit>& hits);

}
