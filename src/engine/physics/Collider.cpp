/*
 * Connects world space with the local space in which the shapes are defined. Queries are carried
 * into local space, answered there by the shape's virtual methods, and their results are carried
 * back. A collider is in the list of Physics from OnEnable to OnDisable.
 */
#include "engine/physics/Collider.h"

#include "engine/physics/Physics.h"

namespace engine {

REGISTER(Collider)

void Collider::OnEnable() {
    MarkReshaped(); // the fields may have been written without the setters
    Physics::colliders.push_back(this);
}
void Collider::OnDisable() { Physics::Remove(*this); }

const Bounds& Collider::WorldBounds() const {
    uint32_t version = GetTransform().Version();
    if (version != placedVersion) {
        worldBounds = LocalBounds().Transformed(GetTransform().LocalToWorld());
        placedVersion = version;
    }
    return worldBounds;
}

// The test is not symmetric: this collider counts as its box, the other one as its actual parts.
// The world boxes are compared first because that is cheap.
bool Collider::Touches(const Collider& other) const {
    if (!WorldBounds().Intersects(other.WorldBounds())) return false;
    const Hull box =
        Hull::Box(LocalBounds(), GetTransform().LocalToWorld()).Transformed(other.GetTransform().WorldToLocal());
    return other.VisitLocalParts(box.Around(), [&](const Hull& part, const Vector3&) { return box.Touches(part); });
}

// Normals turn with the inverse matrix, transposed.
static Vector3 NormalToWorld(const Matrix4x4& toLocal, const Vector3& normal) {
    // Summing the rows multiplies by the transpose. For an object scaled by 2 along x, the normal
    // (1, 1, 0) becomes (0.5, 1, 0) before it is normalized.
    return Normalize(Xyz(normal.x * toLocal.Row(0) + normal.y * toLocal.Row(1) + normal.z * toLocal.Row(2)));
}

void Collider::VisitParts(const Bounds& region, const PartVisitor& visit) const {
    const Matrix4x4 &toWorld = GetTransform().LocalToWorld(), toLocal = GetTransform().WorldToLocal();
    auto visitInWorld = [&](const Hull& part, const Vector3& face) {
        return visit(part.Transformed(toWorld), NormalToWorld(toLocal, face));
    };
    VisitLocalParts(region.Transformed(toLocal), std::ref(visitInWorld)); // a reference needs no allocation
}

bool Collider::Raycast(const Ray& ray, float length, RaycastHit& hit) {
    Bounds around = WorldBounds();
    around.extents += Vector3::One * 1e-4f; // keeps rounding from rejecting hits on the box's surface
    std::optional<float> near = around.Raycast(ray);
    if (!near || *near > length) return false;

    const Matrix4x4 toLocal = GetTransform().WorldToLocal();
    Ray local;
    local.origin = toLocal.MultiplyPoint3x4(ray.origin);
    local.direction = toLocal.MultiplyVector(ray.direction);
    Vector3 normal;
    // A hit lowers length to its distance. The same number holds on the world ray, because the
    // local direction was not normalized.
    if (!RaycastLocal(local, length, normal)) return false;

    hit = {ray.At(length), NormalToWorld(toLocal, normal), length, this};
    return true;
}

}
