#pragma once

#include "core/Engine.h"
#include "engine/physics/PolygonCollider2D.h"
#include "engine/ui/events/UIRaycast.h"
#include "engine/ui/graphics/Graphic.h"

#include <span>

namespace morvane {

// Draws nothing, but takes pointer hits: in its whole rectangle, or only inside a polygon.
class EmptyImage : public Graphic, public IRaycastFilter {
    TYPE(EmptyImage, Graphic)
public:
    Ref<PolygonCollider2D> polygonCollider2D; // its points count as this rectangle's local coordinates

    bool IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const override;
    static bool Contains(const Vector2& point, std::span<const Vector2> outline); // by the even-odd rule
    // Adds the number of edges that a ray from the point toward +x crosses.
    static void RayCrossing(const Vector2& point, std::span<const Vector2> outline, int& counter);

    void OnPopulateMesh(MeshBuilder& mesh) override { mesh.Clear(); }

    FIELDS(polygonCollider2D)
};

}
