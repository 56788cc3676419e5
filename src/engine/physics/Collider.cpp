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

bool Collider::Touches(const Collider& other) const {
    if (!WorldBounds().Intersects(other.WorldBounds())) return false;
    const Hull box = Hull::Box(LocalBounds(), GetTransform().LocalToWorld());
    return other.TouchesLocal(box.Transformed(other.GetTransform().WorldToLocal()));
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
    if (!RaycastLocal(local, length, normal)) return false;

    Vector4 turned = normal.x * toLocal.Row(0) + normal.y * toLocal.Row(1) + normal.z * toLocal.Row(2);
    hit = {ray.At(length), Normalize(Vector3{turned.x, turned.y, turned.z}), length, this};
    return true;
}

}
