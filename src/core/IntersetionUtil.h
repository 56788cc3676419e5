#pragma once

#include "core/Bounds.h"
#include "core/WorldBoundBox.h"

namespace morvane {

// An oriented box as it stands in the world.
struct PlacedBox {
    FVector3 center;
    FVector3 axes[3]; // of the matrix, with its scale
    FVector3 arms[3]; // from the centre to the faces

    PlacedBox() = default;
    PlacedBox(const FVector3& center, const FVector3& half, const FMatrix4x4& world);
    explicit PlacedBox(const WorldBoundBox& box); // its half size may differ from GetHalf() by a step
    std::array<FVector3, 8> Corners() const;      // as WorldBoundBox orders them
};

// The hit and view tests of the game logic. An oriented box is given by its centre and half size in the space of a node
// and by the node's world matrix. Boxes that touch overlap.
namespace IntersetionUtil {

bool CU_AABBIntersection(const FVector3& vMin0, const FVector3& vMax0, const FVector3& vMin1, const FVector3& vMax1);
// Counts the cube around the sphere.
bool CU_SphereAABBInstersection(const FVector3& Center, FFloat fRadius, const FVector3& vMin1, const FVector3& vMax1);

bool CU_OBBOBBIntersection(const FVector3& vCenter1, const FVector3& vHalf1, const FMatrix4x4& mWorld1,
    const FVector3& vCenter2, const FVector3& vHalf2, const FMatrix4x4& mWorld2);
bool TestIntersection(const PlacedBox& box1, const PlacedBox& box2);
bool CU_WorldBoxIntersection(const WorldBoundBox& box1, const WorldBoundBox& box2);
// Points outside the box along the world's axes between the two placed corners count as outside.
bool CU_WorldBoxIntersection(const WorldBoundBox& box, const FVector3& point);

// A segment hits only if it is longer than 1 and its ends lie on opposite sides of the box's centre. `result` receives
// the distance to the first face hit in the order z, y, x, which need not be the nearest one.
bool CU_LineOBBIntersection(FFloat& result, const FVector3& lineStart, const FVector3& lineEnd, const FVector3& vCenter,
    const FVector3& vHalf, const FMatrix4x4& mWorld);
bool CU_LineOBBIntersection(const FVector3& lineStart, const FVector3& lineEnd, const FVector3& vCenter,
    const FVector3& vHalf, const FMatrix4x4& mWorld);
// `result` receives the distance from the start, 0 if there is no hit.
bool LineTriangleIntersectionInside(FFloat& result, const FVector3& lineStart, const FVector3& lineEnd,
    const FVector3& v0, const FVector3& v1, const FVector3& v2);

// A box is in view if one of its corners is. There is no near limit.
bool PositionInView(const FMatrix4x4& clipMatrix, const FVector3& worldPos, float factor = 1);
bool BoundInView(const FMatrix4x4& clipMatrix, const WorldBoundBox& worldBounds);
bool BoundInView(const FMatrix4x4& clipMatrix, const Bounds& worldBounds);
bool PositionInView(const Matrix4x4& clipMatrix, const Vector3& worldPos, float factor = 1);
bool BoundInView(const Matrix4x4& clipMatrix, const engine::Bounds& worldBounds);

}

}
