#pragma once

#include "core/FMatrix.h"
#include "engine/math/Shapes.h"

namespace morvane {

// The hit volume of a world node: a box in the node's own space, and the matrix that places it in the world. It need
// not be centred on the node: an actor's box stands on it.
class WorldBoundBox {
public:
    WorldBoundBox() = default; // all zero, even the matrix, until `Clear` or `SetTransform`
    WorldBoundBox(const FVector3& min, const FVector3& max) : m_Transform(FMatrix4x4::identity) { Set(min, max); }

    void Set(const FVector3& min, const FVector3& max) { // any two opposite corners
        m_Min = FVector3::Min(min, max);
        m_Max = FVector3::Max(min, max);
    }
    void Set(const WorldBoundBox& box) { Set(box.m_Min, box.m_Max); } // the matrix stays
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

    // The world axes z, y, x with their scale, and the corners: +y before -y, there +z before -z, there +x before -x.
    void GetPoints(std::array<FVector3, 3>& vDirArray, std::array<FVector3, 8>& vVertexArray) const;

    bool Contain(const FVector3& point) const;
    bool Intersects(const WorldBoundBox& boundingBox) const;
    // Within 1000 units of the ray's origin. `result` receives the distance, 0 if there is no hit.
    bool Intersect(const Ray& ray, float& result) const;
    // Against the box along the world's axes between the two placed corners.
    bool RayHit(const Ray& ray) const;

private:
    FVector3 m_Min, m_Max;
    FMatrix4x4 m_Transform;
};

}
