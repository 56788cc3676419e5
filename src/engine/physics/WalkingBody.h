#pragma once

#include "engine/physics/Collider.h"

namespace engine {

// A convex part of a collider, seen from a body that stands upright: its extent along each axis that may separate the
// two.
class Obstacle {
public:
    struct Contact {
        float time = 1; // as a share of the motion
        Vector3 normal; // zero without a contact
    };

    Obstacle(const Hull& part, const Vector3& face);

    // Finds where a body that moves by `motion` first meets the obstacle, if it does before `contact`. A body that
    // overlaps it from the start may only move out.
    void Meet(const Vector3& middle, float radius, float half, const Vector3& motion, Contact& contact) const;

private:
    struct Extent {
        Vector3 axis;
        float across; // the axis's length in the horizontal plane
        float low, high;
    };
    void Add(const Hull& part, const Vector3& axis);

    std::array<Extent, 15> extents;
    size_t count = 0;
    Vector3 face; // zero for a solid
    float faceDistance;
};

// The body of a CharacterController during one Move.
class WalkingBody {
public:
    WalkingBody(const Vector3& middle, float radius, float half, float stepOffset)
        : middle(middle), radius(radius), half(half), stepOffset(stepOffset) {}

    // Looks up what may be in the way. It ignores triggers and the colliders of `self`.
    void FindObstacles(const SceneObject& self, const Vector3& motion);
    void Move(const Vector3& motion);
    const Vector3& Middle() const { return middle; }

private:
    bool Stride(const Vector3& motion, float step);
    void Slide(Vector3 motion);
    Obstacle::Contact Sweep(const Vector3& motion, float width, float halfHeight) const;

    Vector3 middle;
    const float radius, half, stepOffset;
    std::vector<Obstacle>& obstacles = Obstacles();
    static std::vector<Obstacle>& Obstacles(); // reused to avoid allocations
};

}
