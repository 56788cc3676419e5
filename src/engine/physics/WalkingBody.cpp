#include "engine/physics/WalkingBody.h"

#include "engine/physics/Physics.h"

#include <algorithm>

namespace engine {

// ---- One obstacle

// Two convex shapes are disjoint if a face normal, or the cross product of one edge from each, separates them.
Obstacle::Obstacle(const Hull& part, const Vector3& face) : face(face), faceDistance(Dot(face, part.corners[0])) {
    for (size_t i = 0; i < 3; ++i) Add(part, Cross(part.edges[i], part.edges[(i + 1) % 3]));
    for (const Vector3& own : {Vector3::Up, Vector3::Right, Vector3::Forward}) {
        Add(part, own);
        for (const Vector3& edge : part.edges) Add(part, Cross(own, edge));
    }
}

void Obstacle::Add(const Hull& part, const Vector3& direction) {
    constexpr float Parallel = 0.9999995f;
    const Vector3 axis = Normalize(direction);
    if (axis == Vector3::Zero) return;
    for (size_t i = 0; i < count; ++i)
        if (std::abs(Dot(extents[i].axis, axis)) > Parallel) return;

    Extent& extent = extents[count++];
    extent = {axis, Length(Vector2{axis.x, axis.z}), INFINITY, -INFINITY};
    for (const Vector3& corner : part.corners) {
        const float along = Dot(axis, corner);
        extent.low = std::min(extent.low, along);
        extent.high = std::max(extent.high, along);
    }
}

void Obstacle::Meet(const Vector3& middle, float radius, float half, const Vector3& motion, Contact& contact) const {
    float enter = -INFINITY, leave = contact.time, depth = INFINITY;
    Vector3 normal, wayOut;
    for (size_t i = 0; i < count; ++i) {
        const Extent& extent = extents[i];
        const float place = Dot(extent.axis, middle), speed = Dot(extent.axis, motion);
        const float reach = radius * extent.across + half * std::abs(extent.axis.y);
        const float toLow = extent.low - reach - place, toHigh = extent.high + reach - place;

        if (toLow <= 0 && toHigh >= 0) { // they overlap along this axis
            const float overlap = std::min(-toLow, toHigh);
            if (overlap < depth) wayOut = -toLow < toHigh ? -extent.axis : extent.axis;
            depth = std::min(depth, overlap);
            if (speed != 0) leave = std::min(leave, (speed > 0 ? toHigh : toLow) / speed);
        } else {
            const bool isBelow = toLow > 0;
            const float near = isBelow ? toLow : toHigh, far = isBelow ? toHigh : toLow;
            if (!(near * speed > 0)) return;

            if (near / speed > enter) normal = isBelow ? -extent.axis : extent.axis;
            enter = std::max(enter, near / speed);
            leave = std::min(leave, far / speed);
        }
        if (enter > leave) return;
    }

    if (enter < 0) normal = wayOut;
    if (face != Vector3::Zero) {
        if (Dot(face, middle) < faceDistance) return; // it comes from behind
        normal = face;
    }
    constexpr float Rounding = 1e-5f;
    if (Dot(normal, motion) < -Rounding * Length(motion)) contact = {std::max(enter, 0.0f), normal};
}

// ---- The body

static constexpr float Skin = 0.01f; // the gap kept between the body and a wall

static bool IsWalkable(const Vector3& normal) { return normal.y > 0.7f; } // up to 45 degrees

std::vector<Obstacle>& WalkingBody::Obstacles() {
    static auto& obstacles = *new std::vector<Obstacle>;
    return obstacles;
}

void WalkingBody::FindObstacles(const SceneObject& self, const Vector3& motion) {
    const float length = Length(Vector2{motion.x, motion.z}), aside = length + radius + Skin;
    const float up = length + std::abs(motion.y) + half + stepOffset + Skin; // it may climb as far as it walks
    const Bounds reach{middle, {aside, up, aside}};

    obstacles.clear();
    auto add = [this](const Hull& part, const Vector3& face) {
        obstacles.emplace_back(part, face);
        return false;
    };
    for (const Collider* collider : Physics::Colliders())
        if (!collider->isTrigger && reach.Intersects(collider->WorldBounds()) && !collider->Owner().IsBelow(self))
            collider->VisitParts(reach, add);
}

Obstacle::Contact WalkingBody::Sweep(const Vector3& motion, float width, float halfHeight) const {
    Obstacle::Contact contact;
    for (const Obstacle& obstacle : obstacles) obstacle.Meet(middle, width, halfHeight, motion, contact);
    return contact;
}

// In strides no longer than the radius, so that a long frame climbs the same stairs as a short one.
void WalkingBody::Move(const Vector3& motion) {
    constexpr int MostStrides = 32;
    const float length = Length(Vector2{motion.x, motion.z});
    const int strides = std::clamp(ToInteger<int>(std::ceil(length / radius)), 1, MostStrides);
    const Vector3 part = motion / static_cast<float>(strides);
    for (int i = 0; i < strides; ++i) {
        const Vector3 start = middle;
        if (Stride(part, stepOffset)) continue;
        middle = start;
        Stride(part, 0);
    }
}

// Lifts the body over a step, moves it, and sets it down. Returns false if that took it up a steep slope, which may
// only support it.
bool WalkingBody::Stride(const Vector3& motion, float step) {
    const float start = middle.y;
    middle.y += step * Sweep({0, step, 0}, radius, half).time;
    Slide({motion.x, 0, motion.z});

    // It stands on what lies under its middle part, or it would float above a slope.
    constexpr float FootShare = 0.7f, Rounding = 0.001f;
    const float way = start + motion.y - middle.y;
    const Obstacle::Contact ground = Sweep({0, way, 0}, way > 0 ? radius : radius * FootShare, half);
    middle.y += way * ground.time;
    return way > 0 || ground.normal == Vector3::Zero || IsWalkable(ground.normal) || middle.y < start + Rounding;
}

// Moves horizontally, along walls and up gentle slopes.
void WalkingBody::Slide(Vector3 motion) {
    constexpr int MostTurns = 6;
    for (int turn = 0; turn < MostTurns && SquaredLength(motion) > 0; ++turn) {
        const Vector3 ahead = motion + Normalize(motion) * Skin;
        const auto [time, normal] = Sweep(ahead, radius, std::max(half - Skin, 0.0f));
        if (normal == Vector3::Zero) {
            middle += motion;
            return;
        }

        const float gap = -Dot(ahead, normal) * time - Skin;
        const float free = std::clamp(gap / -Dot(motion, normal), 0.0f, 1.0f);
        middle += motion * free;
        motion = Vector3{motion.x, 0, motion.z} * (1 - free);
        if (IsWalkable(normal)) {
            motion.y = -(motion.x * normal.x + motion.z * normal.z) / normal.y;
        } else {
            const Vector3 wall = Normalize(Vector3{normal.x, 0, normal.z});
            if (wall == Vector3::Zero) return; // a ceiling
            motion -= wall * std::min(Dot(motion, wall), 0.0f);
        }
    }
}

}
