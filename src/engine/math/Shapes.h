#pragma once

#include "engine/math/Matrix.h"

#include <optional>

namespace engine {

// A rectangle given by its lower left corner and size. It contains its lower and left edges, but not the other two.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rect&) const = default;
    FIELDS(x, y, width, height)

    static Rect FromCorners(const Vector2& min, const Vector2& max) {
        return {min.x, min.y, max.x - min.x, max.y - min.y};
    }
    Vector2 Min() const { return {x, y}; }
    Vector2 Max() const { return {x + width, y + height}; }
    Vector2 Size() const { return {width, height}; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    bool Contains(const Vector2& p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
    bool Overlaps(const Rect& o) const {
        return o.x < x + width && x < o.x + o.width && o.y < y + height && y < o.y + o.height;
    }
    Rect Intersection(const Rect& other) const; // has zero area if they do not overlap
};

struct Ray {
    Vector3 origin, direction; // direction is normalized
    Ray() : direction(Vector3::Forward) {}
    Ray(const Vector3& origin, const Vector3& direction) : origin(origin), direction(Normalize(direction)) {}
    Vector3 At(float distance) const { return origin + direction * distance; }
};

// An axis-aligned bounding box.
struct Bounds {
    Vector3 center, extents; // extents: half the size
    bool operator==(const Bounds&) const = default;
    FIELDS(center, extents)

    static Bounds FromCorners(const Vector3& min, const Vector3& max) {
        return {(min + max) * 0.5f, (max - min) * 0.5f};
    }
    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    Vector3 Size() const { return extents * 2.0f; }
    void Encapsulate(const Vector3& point) {
        *this = FromCorners(engine::Min(Min(), point), engine::Max(Max(), point));
    }
    void Encapsulate(const Bounds& other);
    bool Contains(const Vector3& point) const;
    bool Intersects(const Bounds& other) const;
    // Returns the distance along the ray to the box: 0 if the ray starts inside, nullopt if it misses.
    std::optional<float> Raycast(const Ray& ray) const;
    Bounds Transformed(const Matrix4x4& matrix) const; // the bounding box of the transformed box
};

// All points p with Dot(normal, p) + distance = 0; the normal has length 1 and points to the positive side.
struct Plane {
    Vector3 normal;
    float distance = 0;
    Plane() = default;
    Plane(const Vector3& normal, float distance) : normal(Normalize(normal)), distance(distance) {}
    Plane(const Vector3& normal, const Vector3& point)
        : normal(Normalize(normal)), distance(-Dot(this->normal, point)) {}
    Plane(const Vector3& a, const Vector3& b, const Vector3& c) : Plane(Cross(b - a, c - a), a) {}

    float DistanceTo(const Vector3& point) const { return Dot(normal, point) + distance; }
    // Returns the distance along the ray, or nullopt if the ray is parallel or points away.
    std::optional<float> Raycast(const Ray& ray) const;
};

}
