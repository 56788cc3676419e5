#include "engine/physics/CharacterController.h"

#include "engine/physics/Physics.h"

#include <algorithm>

namespace engine {

REGISTER(CharacterController)

namespace {
// The state of one Move.
struct WalkingBody {
    static constexpr float Skin = 0.01f; // the gap kept between the body and a wall

    const CharacterController& self;
    Vector3 middle;
    std::vector<Collider*>& solids; // the colliders within reach

    // Broad phase: done once per move, because dozens of raycasts follow.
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

    // Finds the nearest hit. Walkable surfaces count only if `isGround` is true.
    bool Cast(const Vector3& from, const Vector3& direction, float length, bool isGround, RaycastHit& nearest) const {
        const Ray ray(from, direction);
        nearest.distance = length;
        nearest.collider = nullptr;
        for (Collider* collider : solids) {
            RaycastHit hit;
            if (collider->Raycast(ray, nearest.distance, hit) && (isGround || !IsWalkable(hit))) nearest = hit;
        }
        return nearest.collider != nullptr;
    }

    // Returns how far the body can move before it touches a wall. Casts a grid of rays from its vertical cross-section.
    float FindWall(const Vector3& ahead, float length, Vector3& face) const {
        const Vector3 aside = Cross(Vector3::Up, ahead) * self.radius;
        const float reach = length + self.radius + Skin;
        float free = length;
        for (float level : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f})
            for (float side : {-1.0f, -0.5f, 0.0f, 0.5f, 1.0f}) {
                const float up = Lerp(self.stepOffset - self.height / 2, self.height / 2 - Skin, level);
                RaycastHit hit;
                if (!Cast(middle + aside * side + Vector3::Up * up, ahead, reach, false, hit)) continue;

                const Vector3 normal = Normalize(Vector3{hit.normal.x, 0, hit.normal.z});
                const float gap = Dot(middle - hit.point, normal) - self.radius - Skin, speed = -Dot(ahead, normal);
                if (gap >= free * speed) continue;
                free = std::max(gap / speed, 0.0f);
                face = normal;
            }
        return free;
    }

    // Moves horizontally, sliding along up to three walls.
    void Slide(Vector3 motion) {
        for (int walls = 0; walls < 3 && SquaredLength(motion) > 0; ++walls) {
            const float length = Length(motion);
            const Vector3 ahead = motion / length;
            Vector3 face;
            const float free = FindWall(ahead, length, face);
            middle += ahead * free;
            motion = ahead * (length - free);
            motion -= face * Dot(motion, face);
        }
    }

    // Moves vertically until it hits a ceiling or the ground. A step lifts the body; a steep slope only supports it.
    void Lift(float motion) {
        const float half = self.height / 2, rise = std::max(motion, 0.0f);
        float highest = rise, ground = -INFINITY;
        for (const Vector3& rim :
            {Vector3::Zero, Vector3::Right, -Vector3::Right, Vector3::Forward, -Vector3::Forward}) {
            const Vector3 from = middle + rim * (self.radius * 0.7f);
            const Vector3 step = from + Vector3::Up * (self.stepOffset - half);
            RaycastHit hit;
            if (Cast(from, Vector3::Up, half + rise, true, hit)) highest = std::min(highest, hit.distance - half);

            if (!Cast(step, -Vector3::Up, self.stepOffset + rise - motion, true, hit)) continue;
            const float up = self.stepOffset - hit.distance;
            ground = std::max(ground, IsWalkable(hit) ? up : std::min(up, 0.0f));
        }
        middle.y += std::max(std::min(motion, std::max(highest, 0.0f)), ground);
    }
};
}

void CharacterController::Move(const Vector3& motion) {
    if (!IsActiveAndEnabled()) return;

    const Vector3 start = GetTransform().TransformPoint(center);
    static std::vector<Collider*> solids; // reused to avoid allocations
    WalkingBody body{*this, start, solids};
    body.FindSolids(motion);
    body.Slide({motion.x, 0, motion.z});
    body.Lift(motion.y);
    GetTransform().SetPosition(GetTransform().Position() + body.middle - start);
}

}
