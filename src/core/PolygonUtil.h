#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"

#include <vector>

namespace morvane {

// Polygons are lists of corners, closed from the last to the first. Those of Vector3 lie on the ground (x and z), those
// of Vector2 on the screen.
namespace PolygonUtil {

// 1 if the corners run counter-clockwise (x to the right, z or y up), -1 if clockwise, 0 if it is no polygon.
template<IsVector V> int getOrientation(const std::vector<V>& polygon);

// Whether all corners point outwards; straight ones do not. Turns a clockwise polygon of four or more corners round.
template<IsVector V> bool isConvex(std::vector<V>& polygon);
// Of a counter-clockwise polygon of four or more corners.
template<IsVector V> bool isConvexIndex(const std::vector<V>& polygon, int index);

// Whether a point lies inside, whatever the polygon's form. Corners count as inside.
template<IsVector V> bool ContainsConvexPolygonPoint(const std::vector<V>& polyPoints, const V& p);
// Whether all corners of `checkPly` lie inside `polygon`, which must have more than three.
bool ContainsPolygonInPolygon(const std::vector<Vector3>& checkPly, const std::vector<Vector3>& polygon);

// Moves every corner outwards by `fExtern`: away from the middle if the polygon is convex or not to be checked, else
// along the corner's bisector.
void ExternPolygon(std::vector<Vector3>& polygon, float fExtern, bool checkConvex = true);

}

}
