#pragma once

#include "core/FVector.h"

#include <vector>

namespace morvane {

// Areas that nodes may not leave, seen from above. Each zone covers a range along z; a position belongs to the first
// one whose range contains it.
struct TerrainZones {
    // A convex outline.
    struct Polygon {
        std::vector<Vector3> points;
        // Finds where the line from the polygon's centre to `point` leaves the polygon, and returns the squared
        // distance from there to `point`. Returns FFloat::MaxValue if it does not leave, or 0 if `bCheckContain` and
        // `point` is inside.
        FFloat TestPolygonInsection(const Vector3& point, bool bCheckContain, FVector3& vInsection) const;
    };
    // The union of its polygons between start.z and end.z.
    struct Zoom {
        int guid = 0;
        Vector3 start, end;
        std::vector<Polygon> polygons;
        bool IsContain(const FVector3& position) const;
    };

    std::vector<Zoom> zooms;

    const Zoom* Find(const FVector3& position) const;
    void Limit(FVector3& position) const; // moves it just inside the nearest zone
};

}
