#pragma once

#include "actionevent/SpawnSplineData.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

class AWorldNode;

// Lets freshly spawned nodes fly in along curves that begin where they stand; they do not act meanwhile. The first
// flight makes the module:
//
//     SpawnSplineManager::AddSpawnSpline(node, event.spawnData);
class SpawnSplineManager : public AModule, public IUpdate {
    TYPE(SpawnSplineManager, AModule)
public:
    void Awake() override { m_Runtimes.reserve(16); }
    void OnDestroy() override { m_Runtimes.clear(); }
    void Update(float fFrame) override;

    // A node that flies already goes on along the new curve, without starting anew. False if the curve takes no time.
    static bool AddSpawnSpline(AWorldNode* pNode, const SpawnSplineData& data);
    // Moves all flights of a framework; not in addition to the last time.
    static void OffsetSpline(AFrameworkBase* framework, const Vector3& offset);

private:
    struct RuntimeData {
        Ref<AWorldNode> pNode; // none: it is over
        SpawnSplineData splineData;
        Vector3 spawnPosition;
        Vector3 offsetPosition;
        bool lockedState; // whether the node acted before
        float fDuration;  // in seconds
        int64_t time;     // when it started, in milliseconds
    };
    bool Start(AWorldNode& node, const SpawnSplineData& data);
    void Fly(RuntimeData& flight);

    std::vector<RuntimeData> m_Runtimes;
};

}
