/*
 * Ties timeline tracks to the transforms they are bound to, and keeps the pooled instances that a
 * clip spawns at their slots. OnSpawnSign decides whether a spawn is still wanted;
 * OnSpawnBehaviour then records the instance, places it and registers for its callbacks, and
 * PlaceInstances moves it again later. OnInstanceCallback forgets instances that are gone, while
 * Destroy recycles those still listed.
 */
#include "render/timeline/UserTrack.h"

#include "core/Variables.h"
#include "engine/animation/Animator.h"
#include "engine/timeline/Director.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "framework/instance/InstanceOperiaon.h"

namespace morvane {

REGISTER(UserTrack)
REGISTER(FollowingBehaviour)

void UserTrack::SetBinder(Transform* pBinder) {
    if (!pBinder) return;
    m_pBinder = pBinder;
    m_pAnimator = pBinder->Owner().Get<Animator>();
}

void UserTrack::ReadBinding(const Director* director) {
    m_pBinder = nullptr;
    if (director) SetBinder(BindingAsTransform(director->GetBinding(*this)));
}

// ---- FollowingBehaviour

// One at a time, because the listeners of one instance may recycle the others.
void FollowingBehaviour::Destroy() {
    // Set before anything is recycled, so that OnSpawnSign refuses spawns that are still pending.
    // Only OnPlay lifts it, after its own call of Destroy.
    m_bDestroyed = true;
    while (!m_vUpdateLists.empty()) {
        const Ref<AInstanceAble> able = m_vUpdateLists.front().pAble;
        // The entry leaves the list before the despawn, because OnInstanceCallback may erase from
        // the same list during that call.
        m_vUpdateLists.erase(m_vUpdateLists.begin());
        if (able) FileSystemUtil::DeSpawnInstance(able.Get(), 2);
    }
}

void FollowingBehaviour::OnPlay() {
    Destroy();
    m_bDestroyed = false;
}

void FollowingBehaviour::OnSpawnSign(InstanceOperiaon& pCb) const { pCb.SetUsed(!m_bDestroyed); }

void FollowingBehaviour::Keep(AInstanceAble& able) {
    // With a null slot, PlaceAtSlot adds zero, so the offsets are the full position and angles.
    m_vUpdateLists.push_back({&able, nullptr, able.GetPosition(), able.GetEulerAngle()});
    able.RegisterCallback(this);
}

static void PlaceAtSlot(const FollowingBehaviour::UpdateAble& entry) {
    // The offset is not turned with the slot: a slot at (10, 0, 0) and an offset of (0, 0, 2) give
    // (10, 0, 2), whatever the slot's rotation.
    entry.pAble->SetPosition(entry.offset + (entry.pSlot ? entry.pSlot->Position() : Vector3()));
    entry.pAble->SetEulerAngle(entry.euler + (entry.pSlot ? entry.pSlot->EulerAngles() : Vector3()));
}

void FollowingBehaviour::OnSpawnBehaviour(InstanceOperiaon& pCb) {
    if (!pCb.pPoolAble) return;

    const std::string slotName = VariableUtil::ToString(pCb.userData2);
    Transform* slot = slotName.empty() ? m_pBinder.Get() : DyncmicTransformCollects::FindTransformByName(slotName);
    m_vUpdateLists.push_back(
        {pCb.pPoolAble, slot, VariableUtil::ToVec3(pCb.userData0), VariableUtil::ToVec3(pCb.userData1)});

    PlaceAtSlot(m_vUpdateLists.back());
    pCb.pPoolAble->RegisterCallback(this);
}

void FollowingBehaviour::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (IsGone(eType))
        std::erase_if(m_vUpdateLists, [pAble](const UpdateAble& entry) { return entry.pAble.Get() == pAble; });
}

void FollowingBehaviour::PlaceInstances() const {
    for (const UpdateAble& entry : m_vUpdateLists) {
        if (!entry.pAble || entry.pSlot.IsLost()) continue; // without its slot, it stays where it is
        PlaceAtSlot(entry);
        if (entry.pSlot) entry.pAble->SetScale(entry.pSlot->LossyScale());
    }
}

}
