/*
 * Tests whether a point lies in a zone's polygon, and keeps the zoom distance of the zone's camera
 * within its bounds.
 */
#include "config/city/CityZoom.h"

#include "engine/scene/Transform.h"

#include <algorithm>

namespace morvane {

REGISTER(CityZoom)

float CityZoom::FixdeCamera::runtimeDistance() {
    // 0 or less means "not set yet", so the first read starts at the nearest distance.
    if (m_fRuntimeDistance <= 0) m_fRuntimeDistance = distance;
    return m_fRuntimeDistance;
}

void CityZoom::FixdeCamera::runtimeDistance(float value) {
    // std::clamp needs ordered bounds, so a maxDistance not above distance pins the view to
    // distance.
    m_fRuntimeDistance = distance < maxDistance ? std::clamp(value, distance, maxDistance) : distance;
}

// Counts the edges that a ray from the point towards +x crosses.
bool CityZoom::IsInRegion(const Vector3& point) const {
    const size_t count = polygonRegion.size();
    if (count < 3 || !m_bAwake) return false;

    const Vector3 origin = GetTransform().Position();
    bool isInside = false;
    for (size_t i = 0; i < count; ++i) {
        const Vector3 from = polygonRegion[i] + origin, to = polygonRegion[(i + 1) % count] + origin;
        // An edge counts only if exactly one end has a z at or below the point's. A corner shared
        // by two edges is therefore not counted twice, and the division below never meets equal z
        // values.
        if ((point.z >= from.z) == (point.z >= to.z)) continue;

        // An edge from x 0, z 0 to x 4, z 8 is crossed at x 1 by a point with z 2.
        const float crossing = from.x + (point.z - from.z) / (to.z - from.z) * (to.x - from.x);
        if (point.x < crossing) isInside = !isInside;
    }
    return isInside;
}

}
