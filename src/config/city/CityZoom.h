#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace morvane {

// One zone of the home city: an area on the ground, and the view from which the camera shows it.
class CityZoom : public Component {
    TYPE(CityZoom, Component)
public:
    struct FixdeCamera {
        Vector3 lookAtPos, cameraEulerAngle;
        float distance = 0, maxDistance = 0, fov = 0;
        float absortLowerFactor = 0, absortUpperFactor = 0; // the zoom factors at which the camera snaps to this view
        float markerLOD = -1;                               // 0 or less: that of the SimCityConfig

        bool IsAbsort(float fFactor) const { return absortLowerFactor <= fFactor && fFactor <= absortUpperFactor; }

        // The distance that the player has zoomed to, from `distance` to `maxDistance`.
        float runtimeDistance();
        void runtimeDistance(float value);

    private:
        float m_fRuntimeDistance = 0;

        FIELDS(lookAtPos, cameraEulerAngle, distance, maxDistance, fov, absortLowerFactor, absortUpperFactor, markerLOD)
    };

    int zoomID = 0;
    std::vector<Vector3> polygonRegion; // offsets from the zone's position; its rotation and scale do not apply
    FixdeCamera fixedCamera;

    // Heights are ignored. The edges towards -x and -z belong to the zone. False until the zone has woken.
    bool IsInRegion(const Vector3& point) const;

    void Awake() override { m_bAwake = true; }

private:
    bool m_bAwake = false;

    FIELDS(zoomID, polygonRegion, fixedCamera)
};

}
