/*
 * Pairs the frames of a state's core with the graph's data for them, and picks those that are
 * active at the state's time. BindFrames fills m_vFrames and m_vFrameWindows in step, so that one
 * index serves both; the update methods then put the indices of active frames into m_vCurFrameID,
 * which the lookups read. After a binding that list is empty until the next update. The lookups
 * return pointers into m_vFrames, so these must not be kept across another binding.
 */
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "core/SortUtility.h"

namespace morvane {

void ActionState::RefreshVolume(const ActionStateGraph* pGraph) {
    if (pGraph) BindFrames(pGraph);
}

// The core is shared with other kinds of actors, so the binding and its order are the state's own.
void ActionState::BindFrames(const ActionStateGraph* pGraph) {
    // Emptied before the core is checked, so that a state without a core has no frames and no
    // indices into old ones.
    m_vFrames.clear();
    m_vFrameWindows.clear();
    m_vCurFrameID.clear();
    if (!m_pCore) return;

    m_vFrames.reserve(m_pCore->frame.size());
    for (const ActionFrame& frame : m_pCore->frame)
        m_vFrames.emplace_back(frame, pGraph ? pGraph->GetStateFrame(frame.frameID) : nullptr);
    // Must come before the windows are built, as they are matched to the frames by index.
    if (pGraph) SortUtility::QuickSortDown(m_vFrames, 0);

    m_vFrameWindows.reserve(m_vFrames.size());
    m_vCurFrameID.reserve(m_vFrames.size());
    for (const BoundFrame& frame : m_vFrames) {
        uint32_t types = 0;
        // One bit for each volume type that has boxes: boxes of types 0 and 2 give 1 | 4 = 5.
        for (size_t type = 0; type < frame.volume.size(); ++type)
            if (!frame.volume[type].empty()) types |= 1u << type;

        const FFloat start = frame.pAction->start;
        m_vFrameWindows.push_back({start, start + frame.pAction->duration, types});
    }
}

// Both ends count, so that a frame shorter than a step is still seen once.
void ActionState::UpdateActionFrame() {
    m_vCurFrameID.clear();
    for (size_t i = 0; i < m_vFrameWindows.size(); ++i)
        if (m_vFrameWindows[i].end >= m_fLastStateDelta && m_vFrameWindows[i].start <= m_fStateDelta)
            m_vCurFrameID.push_back(static_cast<int>(i));
}

void ActionState::UpdateActionFrameByTime(FFloat fTime) {
    m_fStateDelta = fTime;
    m_vCurFrameID.clear();
    // Here the end is exclusive: at time 2, a frame from 1 to 2 is over and one from 2 to 3 is
    // active.
    for (size_t i = 0; i < m_vFrameWindows.size(); ++i)
        if (m_vFrameWindows[i].start <= fTime && fTime < m_vFrameWindows[i].end)
            m_vCurFrameID.push_back(static_cast<int>(i));
}

void ActionState::GetCurrentFrameArray(std::vector<const BoundFrame*>& vFrames) const {
    vFrames.clear();
    for (int index : m_vCurFrameID) vFrames.push_back(&m_vFrames[index]);
}

void ActionState::GetCurrentFrameByTypeArray(EVolumeType eType, std::vector<const BoundFrame*>& vFrames) const {
    vFrames.clear();
    for (int index : m_vCurFrameID)
        if (m_vFrameWindows[index].Has(eType)) vFrames.push_back(&m_vFrames[index]);
}

const BoundFrame* ActionState::GetFirstFrameByType(EVolumeType eType) const {
    for (int index : m_vCurFrameID)
        if (m_vFrameWindows[index].Has(eType)) return &m_vFrames[index];
    return nullptr;
}

const BoundFrame* ActionState::GetHittingFrame(EVolumeType eAttackVolume) const {
    // Looks at the first active frame alone: if it is spent, the result is null even if a later
    // frame could still hit.
    const BoundFrame* frame = GetFirstFrameByType(eAttackVolume);
    const bool isSpent =
        frame && !frame->multiple_hit() && m_vOnHitActorLayerMap.Count(eAttackVolume, frame->attack_layer_id()) > 0;
    return isSpent ? nullptr : frame;
}

const BoundFrame* ActionState::FindFrameById(uint32_t nFrameID) const {
    for (int index : m_vCurFrameID)
        if (m_vFrames[index].id() == nFrameID) return &m_vFrames[index];
    return nullptr;
}

static StateFrame::Volume PlaceVolume(StateFrame::Volume box, Vector3 position, bool isForward) {
    // Mirrors the box on x. The ends swap as well as change sign, so that min stays below max: 1
    // to 3 becomes -3 to -1.
    if (!isForward) box.min.x = -std::exchange(box.max.x, -box.min.x);
    return {position + box.min, position + box.max};
}

static bool VolumesTouch(const StateFrame::Volume& a, const StateFrame::Volume& b) {
    // Strict, so boxes that share just a face do touch.
    auto isBeyond = [](Vector3 min, Vector3 max) { return min.x > max.x || min.y > max.y || min.z > max.z; };
    return !isBeyond(a.min, b.max) && !isBeyond(b.min, a.max);
}

bool ActionState::IsIntersect(const ActionState* pAttacker, EVolumeType eAttacker, Vector3 vAttacker,
    bool bAttackForward, const ActionState* pTarget, EVolumeType eTarget, Vector3 vTarget, bool bTargetForward) {
    const BoundFrame* attack = pAttacker ? pAttacker->GetFirstFrameByType(eAttacker) : nullptr;
    const BoundFrame* target = pTarget ? pTarget->GetFirstFrameByType(eTarget) : nullptr;
    if (!attack || !target) return false;

    for (const StateFrame::Volume* attackBox : *attack->GetVolumeArrayByType(eAttacker))
        for (const StateFrame::Volume* targetBox : *target->GetVolumeArrayByType(eTarget))
            if (VolumesTouch(PlaceVolume(*attackBox, vAttacker, bAttackForward),
                    PlaceVolume(*targetBox, vTarget, bTargetForward)))
                return true;
    return false;
}

}
