/*
 * Answers hit and overlap queries for a placed box, mostly by handing the box or its parts to
 * IntersetionUtil.
 */
#include "core/WorldBoundBox.h"
#include "core/IntersetionUtil.h"

namespace morvane {

void WorldBoundBox::GetPoints(std::array<FVector3, 3>& vDirArray, std::array<FVector3, 8>& vVertexArray) const {
    PlacedBox box(*this);
    vDirArray = {box.axes[2], box.axes[1], box.axes[0]};
    vVertexArray = box.Corners();
}

bool WorldBoundBox::Contain(const FVector3& point) const {
    return IntersetionUtil::CU_WorldBoxIntersection(*this, point);
}

bool WorldBoundBox::Intersects(const WorldBoundBox& boundingBox) const {
    return IntersetionUtil::CU_WorldBoxIntersection(*this, boundingBox);
}

bool WorldBoundBox::Intersect(const Ray& ray, float& result) const {
    FFloat distance;
    // The ray becomes a segment of 1000 units. Centre and half size stay in local space, because
    // the matrix is passed beside them.
    bool isHit = IntersetionUtil::CU_LineOBBIntersection(
        distance, ray.origin, ray.At(1000), GetCenter(false), GetHalf(), m_Transform);
    result = distance.ToFloat();
    return isHit;
}

bool WorldBoundBox::RayHit(const Ray& ray) const {
    auto corner = [](const FVector3& point) { return static_cast<Vector3>(point); };
    // A half turn about y moves the minimum corner (-1, 0, -1) to (1, 0, 1), so these are just two
    // opposite corners, not an ordered pair.
    return engine::Bounds::FromCorners(corner(GetMin(true)), corner(GetMax(true))).Raycast(ray).has_value();
}

}
