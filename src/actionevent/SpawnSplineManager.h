#pragma once

#include "actionevent/SpawnSplineData.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

class AWorldNode;

// Flies newly spawned nodes in along splines relative to their position, with their logic off meanwhile. A flight
// starts once its node is active and has loaded its instance. The first call creates the module:
//
//     SpawnSplineManager::AddSpawnSpline(node, event.spawnData);
class SpawnSplineManager : public AModule, public IUpdate {
    TYPE(SpawnSplineManager, AModule)
public:
    void Awake() override { m_Runtimes.reserve(16); }
    void OnDestroy() override { m_Runtimes.clear(); }
    void Update(float fFrame) override;

    // A node that is already flying continues on the new spline without restarting. Returns false if the spline has no
    // duration.
    static bool AddSpawnSpline(AWorldNode* pNode, const SpawnSplineData& data);
    // Sets the offset of all running flights of a framework, replacing the previous one.
    static void OffsetSpline(AFrameworkBase* framework, const Vector3& offset);

private:
    struct RuntimeData {
        Ref<AWorldNode> pNode; // null once the flight is over
        SpawnSplineData splineData;
        Vector3 spawnPosition;
        Vector3 offsetPosition;
        bool lockedState; // whether the node's logic is to be on after it
        float fDuration;  // in seconds
        int64_t time;     // when it started, in milliseconds
    };
    bool Start(AWorldNode& node, const SpawnSplineData& data);
    void Fly(RuntimeData& flight);

    std::vector<RuntimeData> m_Runtimes;
};

}
