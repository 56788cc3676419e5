#pragma once

#include "world/terrain/ATerrainManager.h"

namespace morvane {

// The sample's terrain module. Its ground is its grid maps or, while it has none, the colliders on the layer
// "PhysicLayer".
class Ground : public ATerrainManager {
    TYPE(Ground, ATerrainManager)
protected:
    void OnAwake() override;
};

}
