#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {

// An authored outline in the xy plane, such as the hit area of a UI element. Physics queries ignore it.
class PolygonCollider2D : public Component {
    TYPE(PolygonCollider2D, Component)
public:
    std::vector<Vector2> points; // the last point connects to the first

    FIELDS(points)
};

}
