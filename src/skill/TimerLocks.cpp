/*
 * Ties two nodes together for a limited time, so that a search for a target from one yields the
 * other, with an optional particle at each end. AddTimerLockTarget stores the lock at once and
 * only then requests the particles, which arrive later through OnParticle and are matched to the
 * lock by its pair of nodes. UpdateTimerLocks counts the time down, ends locks that are no longer
 * valid and moves the particles. All of this works on m_vTimerLockTargets.
 */
#include "actionevent/EffectEvents.h"
#include "actor/Actor.h"
#include "core/Variables.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"
#include "skill/GlobalSkillInfomation.h"
#include "skill/SkillInformation.h"

// The timer locks of GlobalSkillInfomation.

namespace morvane {

static void RecycleLinkParticle(Ref<AInstanceAble>& particle) {
    // The reference is emptied before the particle is recycled, so a callback raised by the
    // recycling does not find it here any more.
    if (AInstanceAble* able = std::exchange(particle, nullptr).Get()) able->RecyleDestroy(2);
}

static bool HasEnd(const TimerLockTarget& lock, const Ref<AWorldNode>& node) {
    return lock.pNode0 == node || lock.pNode1 == node;
}

bool TimerLockTarget::IsValid() const {
    return durationTime > 0 && pNode0 && pNode0->IsAlive() && pNode1 && pNode1->IsAlive();
}

// The order of the nodes does not matter: a lock A-B equals a lock B-A.
bool TimerLockTarget::CompareTo(const TimerLockTarget& other) const {
    return (pNode0 == other.pNode0 && pNode1 == other.pNode1) || (pNode0 == other.pNode1 && pNode1 == other.pNode0);
}

void TimerLockTarget::Destroy() {
    RecycleLinkParticle(pParticle0);
    RecycleLinkParticle(pParticle1);
    pNode0 = pNode1 = nullptr;
    lockFlags = 0;
    strParticle.clear();
    strSlot.clear();
}

// ---- Starting and ending

void GlobalSkillInfomation::AddTimerLockTarget(AFrameworkBase* pFramework, AWorldNode* pNode0, AWorldNode* pNode1,
    uint32_t lockFlags, FFloat time, const UserData& effectParam) {
    GlobalSkillInfomation* module = GetInstance(pFramework);
    if (!module || !pNode0 || !pNode1 || time <= 0) return;

    std::vector<TimerLockTarget>& locks = module->m_vTimerLockTargets;
    // A node belongs to one lock at most. With A-B and C-D in the list, a new lock B-C ends both.
    // The index stays after an ending, because the next lock moves into its place.
    for (size_t i = 0; i < locks.size();) {
        if (HasEnd(locks[i], pNode0) || HasEnd(locks[i], pNode1)) module->EndTimerLock(i);
        else ++i;
    }

    for (AWorldNode* node : {pNode0, pNode1})
        if (const auto* actor = As<Actor>(node); actor && actor->GetSkill()) actor->GetSkill()->ClearSkillsTargets();

    TimerLockTarget lock;
    lock.durationTime = time;
    lock.lockFlags = lockFlags;
    lock.pNode0 = pNode0;
    lock.pNode1 = pNode1;
    // The stored copy has no particle data yet. The fields set below go out with the requests and
    // reach the list in OnParticle.
    locks.push_back(lock);

    const auto* effect = effectParam.Get<ParticleParam>();
    if (!effect || !effect->IsValid()) return;
    lock.strParticle = effect->particleFile;
    lock.strSlot = effect->bindSlot;
    lock.particleOffset = effect->bindOffset;
    lock.particleRotateOffset = effect->bindRotateOffset;
    module->RequestParticles(lock);
}

void GlobalSkillInfomation::EndTimerLock(size_t index) {
    // Moved out and erased before Destroy, so that callbacks during the recycling see a list
    // without this lock.
    TimerLockTarget lock = std::move(m_vTimerLockTargets[index]);
    m_vTimerLockTargets.erase(m_vTimerLockTargets.begin() + static_cast<ptrdiff_t>(index));
    lock.Destroy();
}

AWorldNode* GlobalSkillInfomation::GetTimerLockTarget(
    AFrameworkBase* pFramework, ELockHitType lockType, AWorldNode* pTrigger) {
    const GlobalSkillInfomation* module = GetInstance(pFramework);
    if (!module || !pTrigger) return nullptr;

    for (const TimerLockTarget& lock : module->m_vTimerLockTargets)
        if ((lock.lockFlags >> (static_cast<int>(lockType) & 31) & 1) && HasEnd(lock, pTrigger))
            return (lock.pNode0.Get() == pTrigger ? lock.pNode1 : lock.pNode0).Get();
    return nullptr;
}

// The slot is looked up each time, because the node may have changed its model.
static void PlaceLinkParticle(const TimerLockTarget& lock, const AWorldNode& node, AInstanceAble* particle) {
    if (!particle) return;

    const Transform* slot = lock.strSlot.empty() ? nullptr : node.FindBindSlot(lock.strSlot);
    // Without a slot the node's own position serves. The offset is added as it is, not turned with
    // the slot.
    particle->SetPosition((slot ? slot->Position() : Vector3(node.GetPosition())) + lock.particleOffset);
    particle->SetEulerAngle((slot ? slot->EulerAngles() : Vector3(node.GetEulerAngle())) + lock.particleRotateOffset);
}

void GlobalSkillInfomation::UpdateTimerLocks(FFloat step) {
    for (size_t i = 0; i < m_vTimerLockTargets.size();) {
        TimerLockTarget& lock = m_vTimerLockTargets[i];
        lock.durationTime -= step;
        // Tested before the nodes are dereferenced below, since either may be gone.
        if (!lock.IsValid()) {
            EndTimerLock(i);
            continue;
        }

        PlaceLinkParticle(lock, *lock.pNode0, lock.pParticle0.Get());
        PlaceLinkParticle(lock, *lock.pNode1, lock.pParticle1.Get());
        ++i;
    }
}

// ---- Particles. A request carries the number of its end, and the lock as it will be once a particle has arrived.

void GlobalSkillInfomation::RequestParticles(const TimerLockTarget& lock) {
    for (int end : {0, 1}) {
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance(lock.strParticle, true);
        // The ends are independent: if one request fails, the other can still bring its particle.
        if (!request) continue;

        Variable1 number;
        number.intVal = end;
        request->userData0 = number;
        request->userData1 = lock;
        request->OnSign = {this, &GlobalSkillInfomation::OnParticleSign};
        request->OnCallback = {this, &GlobalSkillInfomation::OnParticle};
    }
}

void GlobalSkillInfomation::OnParticleSign(InstanceOperiaon& request) {
    const auto* carried = request.userData1.Get<TimerLockTarget>();
    // The time in the carried copy does not run down, so this mainly catches nodes that have died
    // while loading. A lock that has ended meanwhile is caught by the search in OnParticle.
    request.SetUsed(carried && carried->IsValid());
}

void GlobalSkillInfomation::OnParticle(InstanceOperiaon& request) {
    AInstanceAble* able = request.GetAble();
    if (!able) return;

    TimerLockTarget carried = request.GetUserData<TimerLockTarget>(1);
    auto lock = std::ranges::find_if(m_vTimerLockTargets, [&](const auto& other) { return other.CompareTo(carried); });
    if (lock == m_vTimerLockTargets.end()) return able->RecyleDestroy(2);

    // The carried copy was made before either particle arrived. Without these two lines, the
    // second arrival would wipe out the reference to the first.
    carried.pParticle0 = lock->pParticle0;
    carried.pParticle1 = lock->pParticle1;
    const bool isFirstEnd = request.GetUserData<Variable1>(0).intVal == 0;
    Ref<AInstanceAble> replaced = std::exchange(isFirstEnd ? carried.pParticle0 : carried.pParticle1, able);
    *lock = std::move(carried);

    able->RegisterCallback(this);
    // Recycled only after the list holds the new particle, so the callback for the old one cannot
    // clear the new reference.
    RecycleLinkParticle(replaced);
}

// The instance is already going, so its reference is only dropped and not recycled again. The lock
// itself goes on without that particle.
void GlobalSkillInfomation::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (!IsGone(eType)) return;
    for (TimerLockTarget& lock : m_vTimerLockTargets)
        for (Ref<AInstanceAble>* particle : {&lock.pParticle0, &lock.pParticle1})
            if (particle->Get() == pAble) *particle = nullptr;
}

}
