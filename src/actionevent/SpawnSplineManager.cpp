/*
 * Runs the flights of spawned nodes. AddSpawnSpline finds the manager through the node's world,
 * and Start records the node's position and logic state before switching the logic off. Update
 * then calls Fly for each flight, which places the node by the time elapsed and finally gives the
 * logic state back. Fly marks a finished flight by clearing `pNode`, and Update erases those after
 * its loop, so indexes stay valid meanwhile.
 */
#include "actionevent/SpawnSplineManager.h"

#include "framework/module/AFrameworkModule.h"
#include "world/World.h"

namespace morvane {

REGISTER(SpawnSplineManager)

bool SpawnSplineManager::AddSpawnSpline(AWorldNode* pNode, const SpawnSplineData& data) {
    World* world = pNode ? pNode->GetWorld() : nullptr;
    AFrameworkBase* framework = world ? world->GetFramework() : nullptr;
    SpawnSplineManager* manager = framework ? framework->Get<SpawnSplineManager>(true) : nullptr;
    return manager && manager->Start(*pNode, data);
}

void SpawnSplineManager::OffsetSpline(AFrameworkBase* framework, const Vector3& offset) {
    if (!framework) return;
    // Flights that start later begin with an offset of zero.
    for (RuntimeData& flight : framework->Get<SpawnSplineManager>(true)->m_Runtimes) flight.offsetPosition = offset;
}

static void Place(AWorldNode& node, const Vector3& position, const Vector3& eulerAngle, const Vector3& scale) {
    node.SetPosition(position);
    node.SetEulerAngle(eulerAngle);
    node.SetScale(scale);
}

bool SpawnSplineManager::Start(AWorldNode& node, const SpawnSplineData& data) {
    float duration = data.GetDuration();
    // A single frame at time 0 also ends here. What passes has at least one frame, so Evaluate and
    // GetLastFrame always fill their results below.
    if (duration <= 0) return false;

    auto flying = std::ranges::find(m_Runtimes, &node, [](const RuntimeData& flight) { return flight.pNode.Get(); });
    if (flying != m_Runtimes.end()) {
        // Start time, spawn position and logic state stay: 1.5 seconds into the old spline, the
        // node goes on at 1.5 seconds of the new one. Recording them afresh would take a point in
        // mid-flight as the spawn position.
        flying->splineData = data;
        flying->fDuration = duration;
        return true;
    }

    auto spawnPosition = static_cast<Vector3>(node.GetPosition());
    m_Runtimes.push_back(
        {&node, data, spawnPosition, {}, node.IsLogicEnable(), duration, GetFramework()->GetRunTime()});
    node.EnableLogic(false);

    Vector3 position, eulerAngle, scale;
    data.GetLastFrame(position, eulerAngle, scale);
    // Until its first step, the node stands where the path ends.
    Place(node, spawnPosition + position, eulerAngle, scale);
    return true;
}

void SpawnSplineManager::Update(float) {
    // Goes by index because a hook may start a flight and make the vector grow; that flight is
    // then flown in the same pass.
    for (size_t i = 0; i < m_Runtimes.size(); ++i) Fly(m_Runtimes[i]);
    std::erase_if(m_Runtimes, [](const RuntimeData& flight) { return !flight.pNode; });
}

void SpawnSplineManager::Fly(RuntimeData& flight) {
    AWorldNode* node = flight.pNode.Get();
    if (!node) return;

    if (node->IsLogicEnable()) flight.lockedState = true; // switched on since the last step, as by a fight that began
    if (!node->IsAlive()) {
        flight.pNode = nullptr;
        return node->EnableLogic(flight.lockedState); // it may be revived
    }

    int64_t now = GetFramework()->GetRunTime();
    if (!node->IsActived() || !(node->IsObjected() || node->IsLoadComplete())) {
        flight.time = now; // the clock waits for the node and its model, unless that cannot be loaded
        return;
    }

    // Milliseconds become seconds: started at 4000 and now at 5500 gives 1.5.
    float elapsed = static_cast<float>(now - flight.time) * 0.001f;

    Vector3 position, eulerAngle, scale;
    flight.splineData.Evaluate(elapsed, position, eulerAngle, scale);
    position += flight.spawnPosition + flight.offsetPosition;
    bool isOver = elapsed >= flight.fDuration, lockedState = flight.lockedState;
    if (isOver) flight.pNode = nullptr;

    // The node's hooks may start other flights, which invalidates `flight`.
    node->EnableLogic(false);
    Place(*node, position, eulerAngle, scale);
    if (isOver) node->EnableLogic(lockedState);
}

}
