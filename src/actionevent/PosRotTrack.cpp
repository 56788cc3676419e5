/*
 * Keeps keys in a list that evaluation interpolates linearly. FindStretch needs them in order of
 * time, so a caller that adds keys unsorted must see to the order itself.
 */
#include "actionevent/PosRotTrack.h"

#include "actionevent/KeyStretch.h"

namespace morvane {

void PosRotTrack::AddKeyPoint(
    FFloat fTime, const FVector3& pos, const FVector3& rot, EActionStateType actionType, bool bSort) {
    m_Keys.push_back({fTime, pos, rot, actionType});
    if (bSort) SortUtility::QuickSortUp(m_Keys, 0);
}

void PosRotTrack::InsertKeyPoint(
    int index, FFloat fTime, const FVector3& pos, const FVector3& rot, EActionStateType actionType) {
    if (index >= std::ssize(m_Keys)) return AddKeyPoint(fTime, pos, rot, actionType, true);

    // With keys at 0, 1 and 2, inserting at index 1 with 0.5 gives 0, 1, 1.5 and 2.5. The new key
    // is built before the loop because the loop changes the time it takes over.
    auto place = m_Keys.begin() + std::max(index, 0);
    KeyPoint key{index <= 0 ? 0 : place->time, pos, rot, actionType};
    for (auto later = place; later != m_Keys.end(); ++later) later->time += fTime;
    m_Keys.insert(place, key);
}

void PosRotTrack::DelKeyPoint(FFloat fTime) {
    auto found =
        std::ranges::find_if(m_Keys, [&](const KeyPoint& key) { return FMath::Abs(key.time - fTime) <= 0.001f; });
    if (found != m_Keys.end()) m_Keys.erase(found);
}

void PosRotTrack::Offset(const FVector3& offset) {
    for (KeyPoint& key : m_Keys) key.position += offset;
}

bool PosRotTrack::Evaluate(FFloat fTime, FVector3& retPos, FVector3& retRotation, EActionStateType& actionType) {
    retPos = retRotation = {};
    actionType = EActionStateType::None;
    if (m_Keys.empty()) return false;

    auto stretch = FindStretch(m_Keys, fTime);
    const KeyPoint &from = m_Keys[stretch.from], &to = m_Keys[stretch.to];
    FFloat after = stretch.fraction, before = 1 - after;
    retPos = from.position * before + to.position * after;
    retRotation = from.rotation * before + to.rotation * after;
    // Between keys at 1 and 2 seconds, the action changes just after 1.98.
    actionType = after <= 0.98f ? from.actionState : to.actionState;

    // Clearing comes last, since `from` and `to` refer into the list.
    if (stretch.isOver) Clear();
    return true;
}

}
