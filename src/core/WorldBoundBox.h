#pragma once

#include "core/FMatrix.h"
#include "engine/math/Shapes.h"

namespace morvane {

// The hit volume of a world node: a box in the node's local space and its local-to-world matrix. The box need not be
// centred on the node; an actor's box, for example, starts at its feet.
class WorldBoundBox {
public:
    WorldBoundBox() = default; // all zero, even the matrix, until `Clear` or `SetTransform`
    WorldBoundBox(const FVector3& min, const FVector3& max) : m_Transform(FMatrix4x4::identity) { Set(min, max); }
    // Takes only the corners. Assignment copies the matrix, too.
    explicit WorldBoundBox(const WorldBoundBox& box)
        : m_Min(box.m_Min), m_Max(box.m_Max), m_Transform(FMatrix4x4::identity) {}
    WorldBoundBox& operator=(const WorldBoundBox&) = default;

    void Set(const FVector3& min, const FVector3& max) { // any two opposite corners
        m_Min = FVector3::Min(min, max);
        m_Max = FVector3::Max(min, max);
    }
    void Set(const WorldBoundBox& box) { Set(box.m_Min, box.m_Max); } // keeps this box's matrix
    void SetTransform(const FMatrix4x4& mtWorld) { m_Transform = mtWorld; }
    const FMatrix4x4& GetTransform() const { return m_Transform; }
    void Clear() { *this = WorldBoundBox(FVector3::zero, FVector3::zero); }

    FVector3 GetMin(bool bWorld) const { return bWorld ? m_Transform.MultiplyPoint(m_Min) : m_Min; }
    FVector3 GetMax(bool bWorld) const { return bWorld ? m_Transform.MultiplyPoint(m_Max) : m_Max; }
    FVector3 GetCenter(bool bWorld) const { return (GetMax(bWorld) + GetMin(bWorld)) * FFloat::half; }
    FVector3 GetHalf() const { return GetSize() * FFloat::half; }
    FVector3 GetSize() const { return m_Max - m_Min; }
    FFloat GetBoundSize() const { return GetSize().magnitude(); }
    FFloat GetBoundSizeSqr() const { return GetSize().sqrMagnitude(); }

    // Returns the scaled world axes in the order z, y, x, and the eight corners. In a corner's index, bit 0 selects -x,
    // bit 1 -z and bit 2 -y.
    void GetPoints(std::array<FVector3, 3>& vDirArray, std::array<FVector3, 8>& vVertexArray) const;

    bool Contain(const FVector3& point) const;
    bool Intersects(const WorldBoundBox& boundingBox) const;
    // Tests the first 1000 units of the ray. `result` receives the hit distance, or 0 on a miss.
    bool Intersect(const Ray& ray, float& result) const;
    // Tests the axis-aligned box spanned by the world positions of the minimum and maximum corners.
    bool RayHit(const Ray& ray) const;

private:
    FVector3 m_Min, m_Max;
    FMatrix4x4 m_Transform;
};

}
