/*
 * Puts stream operators into the namespace of their types, where argument-dependent lookup lets
 * doctest find them to show both sides of a failed check.
 */
#pragma once

#include "core/FQuaternion.h"

#include <ostream>

// Failed checks print fixed-point values as their raw numbers.
namespace morvane {

inline std::ostream& operator<<(std::ostream& out, FFloat a) { return out << a._val; }
inline std::ostream& operator<<(std::ostream& out, const FVector2& v) { return out << v.x << ' ' << v.y; }
inline std::ostream& operator<<(std::ostream& out, const FVector3& v) { return out << v.x << ' ' << v.y << ' ' << v.z; }
inline std::ostream& operator<<(std::ostream& out, const FQuaternion& q) {
    return out << q.x << ' ' << q.y << ' ' << q.z << ' ' << q.w;
}
// The line break keeps the first row in line with the others.
inline std::ostream& operator<<(std::ostream& out, const FMatrix4x4& m) { return out << '\n' << m.ToString(); }

}
