#pragma once

#include "framework/instance/AInstanceAble.h"

namespace morvane {

// The pooled model of a building. Tells the scripts where its camera, its markers and its visitors go.
class BuildingAble : public AInstanceAble {
    TYPE(BuildingAble, AInstanceAble)
public:
    float cameraLerp = 0;
    Vector3 cameraPosition, cameraLookAt;
    float ModelMarkerTopOffset = 0, ModelMarkerBottomOffset = 0, ModelMarkerZOffset = 0, ModelMarkerXOffset = 0;
    float ModelTopMarkerZOffset = 0, ModelTopMarkerXOffset = 0;
    std::vector<Vector3> ModelSurroundPoint, ModelSurroundPathPoint;

    FIELDS(cameraLerp, cameraPosition, cameraLookAt, ModelMarkerTopOffset, ModelMarkerBottomOffset, ModelMarkerZOffset,
        ModelMarkerXOffset, ModelTopMarkerZOffset, ModelTopMarkerXOffset, ModelSurroundPoint, ModelSurroundPathPoint)
};

}
