/*
 * Passes a node's changes out to listeners and moves the node along points that came in. Outgoing
 * records reach the listeners first, then the derived class. Incoming points are walked one
 * segment at a time: StartSegment picks a target and plans its time, RunSegment interpolates, and
 * EndSegment either leaves the rest of the queue to the next Update or brings the actor to rest. A
 * planned time of 0 means that no segment is running.
 */
#include "world/AServerSync.h"

#include "actor/Actor.h"

#include <algorithm>

namespace morvane {

REGISTER(AServerSync)

void AServerSync::Awake(AWorldNode* pNode) {
    m_pNode = pNode;
    m_fSyncSpeed = 1;
    OnAwake(pNode);
}

void AServerSync::Destroy() {
    log::Guard(Type().name, [this] { OnDestroy(); });
    // Needs the node, so it comes before m_pNode is cleared.
    StopRunning();

    m_fRunPointDuration = m_fRunPointTime = 0;
    m_vRunPoints.clear();
    m_FromPosition = m_ToPosition = {};
    m_pNode = nullptr;
    m_vCallback.Clear();
}

// ---- Outgoing

void AServerSync::OutSyncData(SvrSyncData syncData) {
    if (m_bDisableSync || !m_pNode || !m_pNode->IsSvrSyncOut()) return;

    DoCallback(syncData, false);
    OnInnerOutSyncData(syncData);
}

void AServerSync::DoCallback(SvrSyncData syncData, bool bIn) {
    m_vCallback.Each([&](IServerSyncCallback& listener) {
        if (!listener.OnServerSyncCallback(GetNode(), syncData, bIn)) m_vCallback.Remove(&listener);
    });
}

// ---- Incoming

void AServerSync::Update(FFloat frameTime) {
    AWorldNode* node = GetNode();
    if (!node) return;

    if (node->IsSvrSyncIn()) {
        if (m_fRunPointTime > 0) RunSegment(*node, frameTime);
        else StartSegment(*node);
    } else {
        // The queue and the current segment stay, so the walk goes on if the flag returns.
        StopRunning();
    }
    OnUpdate(frameTime);
}

void AServerSync::StartSegment(AWorldNode& node) {
    if (m_vRunPoints.empty()) return;

    // The minimum of one also keeps the division below from failing at speed 0.
    const FFloat speed = std::max(FFloat::one, node.GetRunSpeed() * m_fSyncSpeed);
    const FVector3 position = node.GetPosition();

    // Skips the points within a second's travel of the previous target, and those in its direction; never the last.
    auto isWorthVisiting = [&](const FVector3& point) {
        constexpr FFloat SameDirection = 0.9f;
        return (point - m_ToPosition).sqrMagnitude() > speed * speed &&
            FVector3::Dot(m_ToPosition - position, point - position) < SameDirection;
    };
    // The search stops before the last point and then yields it, so the walk still ends there if
    // no point qualifies.
    auto next = std::find_if(m_vRunPoints.begin(), m_vRunPoints.end() - 1, isWorthVisiting);

    m_FromPosition = position;
    m_ToPosition = *next;
    m_vRunPoints.erase(m_vRunPoints.begin(), next + 1);
    m_fRunPointDuration = 0;
    m_fRunPointTime = (m_ToPosition - position).magnitude() / speed;
    // A target at the current position gives a time of 0, which RunSegment would never get to see.
    if (m_fRunPointTime <= 0) EndSegment(node);
}

void AServerSync::RunSegment(AWorldNode& node, FFloat frameTime) {
    m_fRunPointDuration += frameTime;
    // A long frame stops at the target: 2.6 s of a planned 2.5 s gives 1.
    const FFloat progress = std::clamp(m_fRunPointDuration / m_fRunPointTime, FFloat::zero, FFloat::one);
    FVector3 direction = m_ToPosition - m_FromPosition;
    direction.y = 0;

    node.SetFinalPosition(FVector3::Lerp(m_FromPosition, m_ToPosition, progress));
    node.SetDirection(direction);
    // A dead actor slides to its last points; nothing would end its run.
    if (auto* actor = As<Actor>(&node); actor && !actor->IsKilled()) {
        m_bRunning = true;
        actor->SetIdleType(EActionStateType::Run);
        if (actor->CanDoGroundAction()) actor->StartActionByType(EActionStateType::Run);
    }

    // The calls above may detach this object. Destroy sets both times to 0, so the time test alone
    // would then pass.
    if (GetNode() == &node && m_fRunPointDuration >= m_fRunPointTime) EndSegment(node);
}

// An actor that is no longer moved would run on the spot.
void AServerSync::StopRunning() {
    // Stops an actor only if this object made it run; other actions are left alone.
    auto* actor = std::exchange(m_bRunning, false) ? As<Actor>(GetNode()) : nullptr;
    if (!actor) return;

    actor->SetIdleType(EActionStateType::Idle);
    actor->StartIdleWhenFree();
}

void AServerSync::EndSegment(AWorldNode& node) {
    m_fRunPointDuration = m_fRunPointTime = 0;
    // With points left, the actor keeps running instead of idling between segments.
    if (!m_vRunPoints.empty()) return;

    m_bRunning = false;
    if (auto* actor = As<Actor>(&node)) {
        actor->SetIdleType(EActionStateType::Idle);
        if (actor->CanDoGroundAction()) actor->StartActionByType(EActionStateType::Idle);
    }
    node.SetEulerAngle(m_vFinalEulerangle);
}

}
