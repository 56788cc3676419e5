/*
 * Keeps a list of trigger boxes, finds the nodes that touch them and fires their events later.
 * TriggerCheck tests one node against each box and only queues the touches; Update then fires the
 * queue and empties it. The queue and the list share each trigger's data, so a removal sets the id
 * to 0 and a queued touch can see that its trigger is gone. Removal thus stays possible while
 * events run.
 */
#include "world/WorldTriggers.h"

#include "actionevent/BaseEventParameter.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "framework/module/AFramework.h"
#include "world/World.h"

namespace morvane {

const WorldTriggerParamter WorldTriggerParamter::DEF;

void WorldTriggerParamter::Create(AFrameworkBase* pFramework) {
    // A record whose commands were emptied must not keep events built earlier. Events that already
    // exist are reused.
    if (events.empty()) runtimeEvents.clear();
    if (!runtimeEvents.empty()) return;

    for (const std::string& command : events)
        if (EventPtr event = BaseEventParameter::NewEvent(pFramework, command))
            runtimeEvents.push_back(std::move(event));
}

// Rounds like single numbers do; the conversion of a whole vector truncates.
static FVector3 RoundedOffset(const Vector3& v) { return {FFloat(v.x), FFloat(v.y), FFloat(v.z)}; }

FVector3 WorldTriggers::WorldTriggerData::GetPosition() const {
    return owner ? owner->GetPosition() + RoundedOffset(parameter.position) : FVector3(parameter.position);
}

FVector3 WorldTriggers::WorldTriggerData::GetEulerAngle() const {
    return owner ? owner->GetEulerAngle() + RoundedOffset(parameter.eulerAngle) : FVector3(parameter.eulerAngle);
}

void WorldTriggers::WorldTriggerData::Clear() {
    // The parameter is kept, because Update or Fire may still be reading it when an event removes
    // the trigger.
    id = triggerCnt = 0;
    owner = nullptr;
}

// ---- The list

int WorldTriggers::AddTrigger(AWorldNode* pOwner, WorldTriggerParamter parameter) {
    if (!parameter.IsValid()) return 0;
    parameter.Create(m_pWorld->GetFramework());
    if (parameter.runtimeEvents.empty()) return 0;

    Volume& volume = m_vTriggers.emplace_back();
    const Vector3 center = (parameter.aabb_min + parameter.aabb_max) * 0.5f;
    volume.center = center;
    // A box from (0, 0, 0) to (2, 2, 2) has center and half (1, 1, 1) and a squared size of 12.
    volume.half = parameter.aabb_max - center;
    volume.sizeSqr = SquaredLength(parameter.aabb_max - parameter.aabb_min);
    volume.typeFlags = parameter.typeFlags;
    // Remembered apart from the reference, which can become null, so that a trigger that lost its
    // owner is not taken for a fixed one.
    volume.hasOwner = pOwner != nullptr;
    volume.data =
        std::make_shared<WorldTriggerData>(WorldTriggerData{++m_nTriggerAUTOID, pOwner, std::move(parameter)});
    // Fixed triggers are placed only here; the others are placed again when their owner moves.
    volume.Place(volume.data->GetPosition(), volume.data->GetEulerAngle());

    m_bDirtyList = true;
    return m_nTriggerAUTOID;
}

// Returns whether any trigger was removed.
template<class Test> bool WorldTriggers::RemoveWhere(Test test) {
    // Marking comes first, since queued touches may hold the data after the entry is erased. The
    // erasing also takes entries that FollowOwner has marked.
    for (Volume& volume : m_vTriggers)
        if (test(volume)) volume.data->Clear();
    return std::erase_if(m_vTriggers, [](const Volume& volume) { return volume.data->id == 0; }) > 0;
}

void WorldTriggers::RemoveTrigger(int id) {
    if (id != 0) m_bDirtyList = RemoveWhere([id](const Volume& volume) { return volume.data->id == id; });
}

void WorldTriggers::RemoveTrigger(AWorldNode* pOwner) {
    m_bDirtyList = RemoveWhere(
        [pOwner](const Volume& volume) { return pOwner ? volume.data->owner.Get() == pOwner : !volume.hasOwner; });
}

void WorldTriggers::Clear() {
    RemoveWhere([](const Volume&) { return true; });
    m_vFrameTriggereds.clear();
    m_bDirtyList = false;
}

// ---- Checking

void WorldTriggers::Volume::Place(const FVector3& newPosition, const FVector3& newEulerAngle) {
    position = newPosition;
    eulerAngle = newEulerAngle;
    matrix = FMatrix4x4::TRS(position, FQuaternion::Euler(eulerAngle), FVector3::one);
    // Kept for the cheap distance test in TriggerCheck.
    worldCenter = matrix.MultiplyPoint(center);
}

// Returns false while the trigger is off. Marks it as removed once its owner is dead.
bool WorldTriggers::Volume::FollowOwner() {
    const AWorldNode* owner = data->owner.Get();
    if (!owner || !owner->IsAlive()) {
        // Only marked here, because the caller is still looping over the list; it erases the entry
        // afterwards.
        data->Clear();
        return false;
    }
    if (!owner->IsActived() || !owner->IsVisible()) return false;

    const FVector3 newPosition = data->GetPosition(), newEulerAngle = data->GetEulerAngle();
    // An exact comparison, so even the smallest move places the box again, while a resting owner
    // costs no new matrix.
    auto isSame = [](const FVector3& a, const FVector3& b) { return a.x == b.x && a.y == b.y && a.z == b.z; };
    if (!isSame(newPosition, position) || !isSame(newEulerAngle, eulerAngle)) Place(newPosition, newEulerAngle);
    return true;
}

// The sweep catches a node that has passed through a thin box since its last check.
bool WorldTriggers::Volume::IsTouched(AWorldNode& node, const FVector3& sweepStart) const {
    const WorldBoundBox& bounds = node.GetBounds();
    return IntersetionUtil::CU_LineOBBIntersection(sweepStart, node.GetPosition(), center, half, matrix) ||
        IntersetionUtil::CU_OBBOBBIntersection(
            bounds.GetCenter(false), bounds.GetHalf(), node.GetMatrix(), center, half, matrix);
}

void WorldTriggers::TriggerCheck(AWorldNode* pNode) {
    if (!pNode || !pNode->GetWorld()) return;

    // Taken before the early return, so a skipped check takes its start as well.
    const FVector3 sweepStart = pNode->TakeSweepStart();
    if (std::exchange(m_bDirtyList, false) || m_vTriggers.empty() || !m_pWorld->GetFramework()) return;

    const FVector3 nodeCenter = pNode->GetMatrix().MultiplyPoint(pNode->GetBounds().GetCenter(false));
    const FFloat scale = pNode->m_Transform.GetScaleMag(); // at least that of each axis
    const FFloat nodeSizeSqr = pNode->GetBounds().GetBoundSizeSqr() * scale * scale;
    // Sizes a and b and way w can meet only within a/2 + b/2 + w, whose square is at most a² + b²
    // + 2w². Sizes 2 and 2 with a way of 1 give 9 against 10. The test below can therefore drop
    // far boxes without a square root.
    const FFloat waySqr = (pNode->GetPosition() - sweepStart).sqrMagnitude();
    // The mask keeps the shift within the 32 bits of the flags.
    const uint32_t typeBit = 1u << (static_cast<uint32_t>(pNode->GetActorType()) & 31);

    bool hasLostOwner = false;
    for (Volume& volume : m_vTriggers) {
        if (volume.hasOwner && !volume.FollowOwner()) {
            hasLostOwner |= volume.data->id == 0;
            continue;
        }
        if (!(volume.typeFlags & typeBit)) continue;

        // Never less than the square of half of both sizes and the whole way together.
        if ((volume.worldCenter - nodeCenter).sqrMagnitude() >= nodeSizeSqr + volume.sizeSqr + waySqr * 2) continue;

        if (volume.IsTouched(*pNode, sweepStart)) m_vFrameTriggereds.push_back({pNode, volume.data});
    }
    if (hasLostOwner) RemoveWhere([](const Volume& volume) { return volume.data->id == 0; });
}

// ---- Firing

void WorldTriggers::Update() {
    // Counts by index and reads the size each time, because events can change the queue while it
    // is processed.
    for (size_t i = 0; i < m_vFrameTriggereds.size(); ++i) {
        const auto [node, data] = m_vFrameTriggereds[i]; // a copy: an event may clear the world
        // Skips touches whose node is gone or whose trigger an earlier event has removed.
        if (!node || data->id == 0) continue;

        bool isAccepted = true;
        const WorldTriggerData& trigger = *data;
        log::Guard(node->Type().name,
            [&, target = node.Get()] { isAccepted = target->OnWorldTrigger(trigger.owner.Get(), trigger.parameter); });
        // The node may refuse the trigger, and its callback may also remove either of the two, so
        // both are checked again.
        if (isAccepted && node && data->id != 0) Fire(*node, *data);

        // Refused touches do not count. With a limit of 1 and two nodes touching in one frame, the
        // first one accepted uses the trigger up and the second is skipped because the id is 0.
        const int limit = data->parameter.triggetCnt;
        if (limit > 0 && data->triggerCnt >= limit)
            RemoveWhere([spent = data.get()](const Volume& volume) { return volume.data.get() == spent; });
    }
    m_vFrameTriggereds.clear();
}

void WorldTriggers::Fire(AWorldNode& node, WorldTriggerData& data) {
    // Counted before the events run, and also if there is no event system to run them.
    ++data.triggerCnt;

    auto* framework = As<AFramework>(m_pWorld->GetFramework());
    AEventSystemTrigger* trigger = framework ? framework->eventSystem() : nullptr;
    if (!trigger) return;

    trigger->Begin();
    trigger->ATuserData(&node); // also takes the node's position and direction
    // An event may remove this very trigger. The loop stays valid because Update holds the data
    // and Clear leaves the events alone.
    for (const auto& event : data.parameter.runtimeEvents) trigger->OnTriggerEvent(event.get());
    trigger->End();
}

}
