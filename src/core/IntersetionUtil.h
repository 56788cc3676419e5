#pragma once

#include "core/Bounds.h"
#include "core/WorldBoundBox.h"

namespace morvane {

// An oriented box in world space.
struct PlacedBox {
    FVector3 center;
    FVector3 axes[3]; // the matrix's axes, including its scale
    FVector3 arms[3]; // from the centre to the faces

    PlacedBox() = default;
    PlacedBox(const FVector3& center, const FVector3& half, const FMatrix4x4& world);
    explicit PlacedBox(const WorldBoundBox& box); // may differ from GetHalf() by one raw unit
    std::array<FVector3, 8> Corners() const;      // in the order of WorldBoundBox::GetPoints
};

// The hit and visibility tests of the game logic. An oriented box is given by its local centre and half size and by a
// local-to-world matrix. Boxes that touch count as overlapping.
namespace IntersetionUtil {

bool CU_AABBIntersection(const FVector3& vMin0, const FVector3& vMax0, const FVector3& vMin1, const FVector3& vMax1);
// Tests the sphere's bounding cube, not the sphere itself.
bool CU_SphereAABBInstersection(const FVector3& Center, FFloat fRadius, const FVector3& vMin1, const FVector3& vMax1);

bool CU_OBBOBBIntersection(const FVector3& vCenter1, const FVector3& vHalf1, const FMatrix4x4& mWorld1,
    const FVector3& vCenter2, const FVector3& vHalf2, const FMatrix4x4& mWorld2);
bool TestIntersection(const PlacedBox& box1, const PlacedBox& box2);
bool CU_WorldBoxIntersection(const WorldBoundBox& box1, const WorldBoundBox& box2);
// A point must also lie in the axis-aligned box spanned by the world positions of the minimum and maximum corners.
bool CU_WorldBoxIntersection(const WorldBoundBox& box, const FVector3& point);

// The separating-axis test for boxes that are given by their face normals, edge directions and corners.
using BoxAxes = std::array<FVector3, 3>;
using BoxCorners = std::array<FVector3, 8>;
bool TestIntersection(const BoxAxes& obb1_face_dir, const BoxAxes& obb1_edge_dir, const BoxCorners& obb1_vert,
    const BoxAxes& obb2_face_dir, const BoxAxes& obb2_edge_dir, const BoxCorners& obb2_vert);
// Projects the corners onto the axis.
void GetInterval(const BoxCorners& v, const FVector3& axis, FFloat& min_interval, FFloat& max_interval);
inline void CU_GetBoundPoints(const WorldBoundBox& box, BoxAxes& vDirArray, BoxCorners& vVertexArray) {
    box.GetPoints(vDirArray, vVertexArray);
}

// A segment hits only if it is longer than 1 and its ends lie on opposite sides of the box's centre. `result` receives
// the distance to the first face hit in the order z, y, x, which need not be the nearest one.
bool CU_LineOBBIntersection(FFloat& result, const FVector3& lineStart, const FVector3& lineEnd, const FVector3& vCenter,
    const FVector3& vHalf, const FMatrix4x4& mWorld);
bool CU_LineOBBIntersection(const FVector3& lineStart, const FVector3& lineEnd, const FVector3& vCenter,
    const FVector3& vHalf, const FMatrix4x4& mWorld);
// `result` receives the distance from `lineStart` to the hit, or 0 on a miss.
bool LineTriangleIntersectionInside(FFloat& result, const FVector3& lineStart, const FVector3& lineEnd,
    const FVector3& v0, const FVector3& v1, const FVector3& v2);

// A box is in view if one of its corners is. The near plane is not tested.
bool PositionInView(const FMatrix4x4& clipMatrix, const FVector3& worldPos, float factor = 1);
bool BoundInView(const FMatrix4x4& clipMatrix, const WorldBoundBox& worldBounds);
bool BoundInView(const FMatrix4x4& clipMatrix, const Bounds& worldBounds);
bool PositionInView(const Matrix4x4& clipMatrix, const Vector3& worldPos, float factor = 1);
bool BoundInView(const Matrix4x4& clipMatrix, const engine::Bounds& worldBounds);

}

}
