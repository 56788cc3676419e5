/*
 * Turns the layout's offsets into world positions by adding the position of the component's
 * object, or answers with fixed values while there is no instance.
 */
#include "battle/rules/config/PVPConfig.h"

#include "engine/scene/Transform.h"

namespace morvane {

REGISTER(PVPConfig)

Vector3 PVPConfig::activeRegion() { return ms_Instance ? ms_Instance->GetTransform().Position() : Vector3{0, 0, 32}; }

Vector3 PVPConfig::Place(Vector3 PVPConfig::*offset, const Vector3& fallback) {
    // The fallback is returned as given, without activeRegion added.
    return ms_Instance ? (*ms_Instance).*offset + activeRegion() : fallback;
}

Vector3 PVPConfig::zoomMin() {
    if (!ms_Instance) return {-8, 0, -31};
    // The two limits may be entered in either order, since zoomMin takes the lesser and zoomMax
    // the greater.
    return Min(ms_Instance->limitZoomMin, ms_Instance->limitZoomMax) + activeRegion();
}

Vector3 PVPConfig::zoomMax() {
    if (!ms_Instance) return {8, 0, 31};
    return Max(ms_Instance->limitZoomMin, ms_Instance->limitZoomMax) + activeRegion();
}

}
