#pragma once

#include "config/settings/LODRank.h"
#include "engine/math/Vector.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

#include <span>

namespace morvane {

// Gives every LODNode the level of detail for its distance to the main camera, whenever the camera has moved or turned.
class LODNodeManager : public AModule, public IUpdate {
    TYPE(LODNodeManager, AModule)
public:
    void Awake() override; // takes the steps of GlobalSetting; call SetLODS if that asset is loaded later
    void OnDestroy() override { m_LodRanks.clear(); }
    void Update(float fFrame) override;

    void SetLODS(std::span<const LODRank> lods);
    // Gives all nodes the level of the nearest step, at once. Switching it off takes effect at the next camera move.
    void ForceLowerLOD(bool bForce);
    int GetLodIndexFromDistance(float distance) const; // of a squared distance
    void UpdateLOD();

private:
    std::vector<LODRank> m_LodRanks; // with squared distances, the farthest first
    bool m_bForceLowerLOD = false;
    Vector3 m_PreCameraPos, m_PreCameraRot; // at the last update
};

}
