#include "engine/physics/CharacterController.h"

#include "engine/physics/Physics.h"

#include <algorithm>

namespace engine {

REGISTER(CharacterController)

namespace {
// The body on its way.
struct WalkingBody {
    static constexpr float Skin = 0.01f; // kept free before a wall

    const CharacterController& self;
    Vector3 middle;
    std::vector<Collider*>& solids; // all it can meet

    // Chosen once, as dozens of rays follow.
    void FindSolids(const Vector3& motion) {
        const float aside = Length(Vector2{motion.x, motion.z}) + 2 * self.radius + Skin;
        const float up = std::abs(motion.y) + self.height / 2 + self.stepOffset + Skin;
        const Bounds reach{middle, {aside, up, aside}};
        solids.clear();
        for (Collider* collider : Physics::Colliders())
            if (!collider->isTrigger && reach.Intersects(collider->WorldBounds()) &&
                !collider->Owner().IsBelow(self.Owner()))
                solids.push_back(collider);
    }

    static bool IsWalkable(const RaycastHit& hit) { return hit.normal.y > 0.7f; } // up to 45 degrees

    // What is met first; what can be walked on only if `isGround`.
    bool Look(const Vector3& from, const Vector3& direction, float length, bool isGround, RaycastHit& nearest) const {
        const Ray ray(from, direction);
        nearest.distance = length;
        nearest.collider = nullptr;
        for (Collider* collider : solids) {
            RaycastHit hit;
            if (collider->Raycast(ray, nearest.distance, hit) && (isGround || !IsWalkable(hit))) nearest = hit;
        }
        return nearest.collider != nullptr;
    }

    // How far it can go before it touches a wall, which is looked for from all over its upright section.
    float FindWall(const Vector3& ahead, float length, Vector3& face) const {
        const Vector3 aside = Cross(Vector3::Up, ahead) * self.radius;
        const float reach = length + self.radius + Skin;
        float free = length;
        for (float level : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f})
            for (float side : {-1.0f, -0.5f, 0.0f, 0.5f, 1.0f}) {
                const float up = Lerp(self.stepOffset - self.height / 2, self.height / 2 - Skin, level);
                RaycastHit hit;
                if (!Look(middle + aside * side + Vector3::Up * up, ahead, reach, false, hit)) continue;
                const Vector3 normal = Normalize(Vector3{hit.normal.x, 0, hit.normal.z});
                const float gap = Dot(middle - hit.point, normal) - self.radius - Skin, speed = -Dot(ahead, normal);
                if (gap >= free * speed) continue;
                free = std::max(gap / speed, 0.0f);
                face = normal;
            }
        return free;
    }

    // Goes on along what it meets.
    void Slide(Vector3 way) {
        for (int walls = 0; walls < 3 && SquaredLength(way) > 0; ++walls) {
            const float length = Length(way);
            const Vector3 ahead = way / length;
            Vector3 face;
            const float free = FindWall(ahead, length, face);
            middle += ahead * free;
            way = ahead * (length - free);
            way -= face * Dot(way, face);
        }
    }

    // Up to the ceiling or down to the ground. A step before it lifts it, a steep slope only holds it.
    void Lift(float way) {
        const float half = self.height / 2, rise = std::max(way, 0.0f);
        float highest = rise, ground = -INFINITY;
        for (const Vector3& rim :
            {Vector3::Zero, Vector3::Right, -Vector3::Right, Vector3::Forward, -Vector3::Forward}) {
            const Vector3 from = middle + rim * (self.radius * 0.7f);
            const Vector3 step = from + Vector3::Up * (self.stepOffset - half);
            RaycastHit hit;
            if (Look(from, Vector3::Up, half + rise, true, hit)) highest = std::min(highest, hit.distance - half);
            if (!Look(step, -Vector3::Up, self.stepOffset + rise - way, true, hit)) continue;
            const float up = self.stepOffset - hit.distance;
            ground = std::max(ground, IsWalkable(hit) ? up : std::min(up, 0.0f));
        }
        middle.y += std::max(std::min(way, std::max(highest, 0.0f)), ground);
    }
};
}

void CharacterController::Move(const Vector3& motion) {
    if (!IsActiveAndEnabled()) return;
    const Vector3 start = GetTransform().TransformPoint(center);
    static std::vector<Collider*> solids; // kept for its memory
    WalkingBody body{*this, start, solids};
    body.FindSolids(motion);
    body.Slide({motion.x, 0, motion.z});
    body.Lift(motion.y);
    GetTransform().SetPosition(GetTransform().Position() + body.middle - start);
}

}
