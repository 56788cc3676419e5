/*
 * Turns, hashes, prints, parses and moves vectors. Hashes mix the raw components, so equal vectors
 * hash alike, while text is made from floats and can lose digits. Parsing a string splits it at
 * commas and passes the parts to the list overload, and the scaled Transform builds on the
 * unscaled one.
 */
#include "core/FVector.h"

namespace morvane {

std::out_of_range BadVectorIndex(int index) { return std::out_of_range("vector idx invalid" + std::to_string(index)); }

// Hashes use the low 32 bits and wrap around.
static uint32_t Low(FFloat value) { return static_cast<uint32_t>(value._val); }

FVector2 FVector2::Rotate(const FVector2& v, int r) {
    // The remainder keeps the sign, so -1 stays -1 and throws, while 5 counts as 1.
    switch (r % 4) {
    case 0: return v;
    case 1: return {v.y, -v.x};
    case 2: return -v;
    case 3: return {-v.y, v.x};
    default: throw std::out_of_range("quarter turns are counted clockwise, from 0");
    }
}

FVector2 FVector2::Rotate(FFloat deg) const {
    FFloat s, c;
    FMath::SinCos(s, c, deg * FMath::Deg2Rad);
    return {c * x - s * y, s * x + c * y};
}

int FVector2::GetHashCode() const { return static_cast<int>(Low(x) * 49157 + Low(y) * 98317); }

std::string FVector2::ToString() const {
    return "(" + FormatNumber(x.ToFloat()) + "," + FormatNumber(y.ToFloat()) + ")";
}

int FVector3::GetHashCode() const {
    return static_cast<int>(Low(x) * 73856093 ^ Low(y) * 19349663 ^ Low(z) * 83492791);
}

std::string FVector3::ToString() const {
    auto text = [](FFloat value) { return FormatFixed(value.ToFloat(), 2); };
    return "(" + text(x) + "," + text(y) + "," + text(z) + ")";
}

bool FVector3::TryParse(std::string_view intPut, FVector3& outV) {
    std::vector<std::string> parts(1);
    for (char c : intPut)
        if (c == ',') parts.emplace_back();
        else parts.back() += c;

    outV = zero;
    // Exactly two commas are needed; with any other number outV stays zero.
    return parts.size() == 3 && TryParse(parts, 0, outV);
}

bool FVector3::TryParse(const std::vector<std::string>& vDatas, int offset, FVector3& outV) {
    outV = zero;
    // The signed size keeps the difference negative when offset lies past the end.
    if (offset < 0 || std::ssize(vDatas) - offset < 3) return false;
    // A failure part way leaves the earlier components set: for 1,a,3 x is already 1.
    for (int i = 0; i < 3; ++i)
        if (!FFloat::TryParse(vDatas[offset + i], outV[i])) return false;
    return true;
}

int FVector4::GetHashCode() const {
    auto half = [](FFloat value, int shift) { return static_cast<int>(value._val) >> shift; };
    return static_cast<int>(Low(x) ^ Low(y) << 2) ^ half(z, 2) ^ half(w, 1);
}

std::string FVector4::ToString() const {
    auto text = [](FFloat value) { return FormatFixed(value.ToFloat(), 1); };
    return "(" + text(x) + ", " + text(y) + ", " + text(z) + ", " + text(w) + ")";
}

int FVector3Int::GetHashCode() const {
    auto left = [](int value, int shift) { return static_cast<int>(static_cast<uint32_t>(value) << shift); };
    // left(y, 4) pushes out the top four bits of y, which y >> 28 brings back at the low end; z is
    // treated the other way round.
    return x ^ left(y, 4) ^ y >> 28 ^ z >> 4 ^ left(z, 28);
}

std::string FVector3Int::ToString() const {
    return "(" + std::to_string(x) + ", " + std::to_string(y) + ", " + std::to_string(z) + ")";
}

namespace FMath {

FFloat AngleInt(const FVector3& lhs, const FVector3& rhs) { return Acos(FVector3::Dot(lhs, rhs)); }

FVector3 MoveTowards(const FVector3& from, const FVector3& to, FFloat dt) {
    FVector3 way = to - from;
    // Comparing squares needs no root, and returning `to` itself ends the move exactly, also when
    // both points are equal. With dt = 2 and a distance of 5 the step has length 2.
    return dt * dt >= way.sqrMagnitude() ? to : from + way.Normalize(dt);
}

FVector3 Transform(const FVector3& point, const FVector3& axis_x, const FVector3& axis_y, const FVector3& axis_z,
    const FVector3& trans, const FVector3& scale) {
    FVector3 scaled{point.x * scale.x, point.y * scale.y, point.z * scale.z};
    FVector3 offset = Transform(scaled, axis_x, axis_y, axis_z, FVector3::zero);
    // Only the offset is cut; trans is added afterwards at full range.
    return trans + FVector3::Each([&](auto i) { return CutTo32Bits(offset.*i); });
}

FVector3 Transform(const FVector3& point, const FVector3& forward, const FVector3& trans, const FVector3& scale) {
    return Transform(point, {forward.z, 0, -forward.x}, FVector3::up, forward, trans, scale);
}

}

}
