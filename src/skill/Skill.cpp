/*
 * Carries a skill through its life and keeps its list of lock-on targets. A skill comes from a
 * pool or is created alone, is freed by losing its nGuid, and is wiped and then recycled or
 * deleted once unused. Lock settings and conditions must be in place before GetLockTargets is
 * asked, since a search runs on both; changing either empties the targets found so far.
 * GetLockTargets first weeds out stale targets and searches again only on request.
 */
#include "skill/Skill.h"

#include "actor/Actor.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BuffUtil.h"
#include "skill/LockSearcher.h"

namespace morvane {

REGISTER(Skill)

// ---- Life

void Skill::Clear() {
    static_cast<SkillValues&>(*this) = {};
    nTriggerParam.Clear();
    costType.clear();
    costValue.clear();
    gainSpType.clear();
    gainSpValue.clear();
    ClearLockHitTargetParam();
}

void Skill::Free() {
    nGuid = 0;
    Retire();
}

void Skill::OnUnused() {
    // Wiped before it goes back, so the next NewSkill hands out defaults. After the delete no
    // member may be touched.
    Clear();
    if (m_pPool) m_pPool->m_vSkills.Release(this);
    else delete this;
}

Skill* SkillPool::NewSkill(AFrameworkBase* pFramework) {
    auto* framework = As<AFramework>(pFramework);
    return framework ? framework->shareParams().skillPool().NewSkill() : Create<Skill>();
}

Skill* SkillPool::NewSkill() {
    Skill* skill = m_vSkills.Get();
    skill->m_pPool = this;
    return skill;
}

void SkillPool::Release(Skill* skill) {
    if (!skill) return;
    // Set here too, so a skill that was created without a pool is recycled into this one by
    // OnUnused.
    skill->m_pPool = this;
    skill->Free();
}

float Skill::GetCDRate(const Actor* pActor) const {
    auto share = [](FFloat left, FFloat whole) { return FMath::Clamp01(left / whole).ToFloat(); };

    if (trigger_cd > 0) return 0;
    if (init_cd > 0 && init_config_cd > 0) return share(init_cd, init_config_cd);
    if (!pActor || pActor->IsKilled() || cd <= 0) return 0;
    // With runingCD 3 and max_cd 12 the share is 0.25. max_cd comes first because a use may have
    // set a length other than the configured cd.
    return share(runingCD, max_cd > 0 ? max_cd : cd);
}

// ---- Targets

bool Skill::SetLockHitType(ELockHitType eLockType, FFloat lockDistance, int16_t nMaxCount, bool bLockHeight,
    FFloat minLockHeight, FFloat maxLockHeight, uint32_t lockFilterFlags) {
    constexpr FFloat DistanceTolerance = 1, HeightTolerance = 0.1f;
    const bool isSame = eLockType == m_Lock.type && nMaxCount == m_Lock.maxCount &&
        bLockHeight == m_Lock.checksHeight && FMath::Abs(lockDistance - m_Lock.distance) <= DistanceTolerance &&
        FMath::Abs(minLockHeight - m_Lock.minHeight) <= HeightTolerance &&
        FMath::Abs(maxLockHeight - m_Lock.maxHeight) <= HeightTolerance;
    if (isSame) return false;

    // Must come before the assignment, because it resets m_Lock as well.
    ClearLockHitTargetParam();
    m_Lock = {eLockType, lockDistance, nMaxCount, bLockHeight, FMath::Min(minLockHeight, maxLockHeight),
        FMath::Max(minLockHeight, maxLockHeight), lockFilterFlags};
    return true;
}

void Skill::AddLockCondition(ELockHitCondition eCondition, Vector3Int ConditionParam, int16_t LockRode) {
    const LockParam condition{eCondition, ConditionParam, LockRode};
    if (std::ranges::count(m_Conditions, condition)) return;

    // Targets found without the new condition may not meet it; a repeated condition returns above
    // and keeps them.
    ClearLockTargets();
    m_Conditions.push_back(condition);
}

void Skill::ClearLockHitTargetParam() {
    m_vLockTargets.clear();
    m_Conditions.clear();
    m_Lock = {};
}

void Skill::AddLockTarget(AWorldNode* pActor, bool bClear) {
    if (bClear) ClearLockTargets();
    if (pActor && !std::ranges::count(m_vLockTargets, Ref<AWorldNode>(pActor))) m_vLockTargets.push_back(pActor);
}

static bool CanStayLocked(const Actor& owner, const AWorldNode* target, ELockHitType type) {
    if (!target || !LockSearcher::CanBeTarget(owner, *target, type) || !target->IsVisible()) return false;
    const auto* actor = As<Actor>(target);
    return !actor || BuffUtil::CanLockHit(actor);
}

LockTargets* Skill::GetLockTargets(AWorldNode* pOwner, bool isEmptyReLock) {
    auto* owner = As<Actor>(pOwner);
    if (!owner || m_Lock.type == ELockHitType::None || !owner->GetGameModule()) return nullptr;

    if (owner->HasBuffEffect(EBuffEffectBit::Jeer)) ClearLockTargets();
    std::erase_if(m_vLockTargets,
        [&](const Ref<AWorldNode>& target) { return !CanStayLocked(*owner, target.Get(), m_Lock.type); });

    if (m_vLockTargets.empty() && isEmptyReLock) SearchTargets(*owner);
    // The list is edited in place and the caller gets a pointer to it, so what the caller erases
    // is gone from the skill too.
    return m_vLockTargets.empty() ? nullptr : &m_vLockTargets;
}

void Skill::SearchTargets(Actor& owner) {
    const ActorParameter& sheet = *owner.GetActorParameter();
    const int count = sheet.GetBuffAttr(EBuffAttrType::LockHitNum, m_Lock.maxCount).ToInt();
    // A maxTarget of 8 replaces a lock distance of 5 as the base value; at its default of -1 the 5
    // is used.
    const FFloat distance =
        sheet.GetBuffAttr(EBuffAttrType::LockHitDistance, maxTarget > 0 ? maxTarget : m_Lock.distance);

    owner.GetGameModule()->lockSearcher()->LockHitTarget(&owner, m_vLockTargets, m_Lock.type, distance, m_Conditions,
        count, m_Lock.checksHeight, m_Lock.minHeight, m_Lock.maxHeight, m_Lock.filterFlags);
}

}
