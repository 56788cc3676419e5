#pragma once

#include "core/FVector.h"

// Geometry in the ground plane, seen from above with x to the right and z up. Only lengths take y into account.
namespace morvane::RVOMath {

inline constexpr FFloat RVOEPSILON = 0; // fixed-point comparisons need no tolerance

constexpr FFloat sqr(FFloat scalar) { return scalar * scalar; }
constexpr FFloat fabs(FFloat scalar) { return FMath::Abs(scalar); }
constexpr FFloat det(const FVector3& a, const FVector3& b) { return a.x * b.z - a.z * b.x; }
constexpr FFloat mul(const FVector3& a, const FVector3& b) { return a.x * b.x + a.z * b.z; }
constexpr FFloat absSq(const FVector3& v) { return v.sqrMagnitude(); }
inline FFloat abs(const FVector3& v) { return FMath::Sqrt(absSq(v)); }
inline FVector3 normalize(const FVector3& v) { return v / abs(v); } // a vector shorter than 0.01 is unchanged

// Positive if c lies to the left of the line from a to b, 0 if it lies on the line.
constexpr FFloat leftOf(const FVector3& a, const FVector3& b, const FVector3& c) { return det(a - c, b - a); }

constexpr FFloat distSqPointLineSegment(const FVector3& a, const FVector3& b, const FVector3& c) {
    FFloat r = FVector3::Dot(c - a, b - a) / absSq(b - a);
    return absSq(r < 0 ? c - a : r > 1 ? c - b : c - (a + r * (b - a)));
}

}
