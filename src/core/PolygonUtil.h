#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"

#include <vector>

namespace morvane {

// A polygon is a list of corners, closed from the last to the first. Vector3 polygons lie in the ground plane (x, z),
// and Vector2 polygons in the screen plane (x, y).
namespace PolygonUtil {

// Returns 1 if the corners run counter-clockwise (x to the right, z or y up), -1 if clockwise, 0 if degenerate.
template<IsVector V> int getOrientation(const std::vector<V>& polygon);

// Returns whether every corner is strictly convex. Reverses a clockwise polygon of four or more corners in place.
template<IsVector V> bool isConvex(std::vector<V>& polygon);
// Returns whether one corner of a counter-clockwise polygon of four or more corners is strictly convex.
template<IsVector V> bool isConvexIndex(const std::vector<V>& polygon, int index);

inline int getOrientation2D(const std::vector<Vector2>& polygon) { return getOrientation(polygon); }
inline bool isConvex2D(std::vector<Vector2>& polygon) { return isConvex(polygon); }
inline bool isConvexIndex2D(const std::vector<Vector2>& polygon, int index) { return isConvexIndex(polygon, index); }

// Returns whether the point is inside or on a corner. The test is exact for concave polygons too, so `checkConvex`
// makes no difference.
template<IsVector V>
bool ContainsConvexPolygonPoint(const std::vector<V>& polyPoints, const V& p, bool checkConvex = true);
// Returns whether all corners of `checkPly` are inside `polygon`, which must have at least four corners.
bool ContainsPolygonInPolygon(
    const std::vector<Vector3>& checkPly, const std::vector<Vector3>& polygon, bool checkConvex = false);

// Moves every corner outwards by `fExtern`. Corners move away from the centroid, except that with `checkConvex` the
// corners of a concave polygon move along their bisectors.
void ExternPolygon(std::vector<Vector3>& polygon, float fExtern, bool checkConvex = true);

}

}
