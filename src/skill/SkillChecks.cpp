/*
 * Decides whether a skill may fire and passes it on to be queued or performed. Some triggers are
 * polled from the learned skills; others arrive as events, such as a hit, an attack or a change of
 * HP, and may carry a count or a rate. Both kinds lead through InnerCheckSkill, which tests
 * cooldowns, the owner's state, the agent's bans, the trigger's own chance and condition, and last
 * the costs. m_bOwnerDies is shared state that is set while the skills of the owner's death are
 * handled.
 */
#include "actionevent/BuffEvents.h"
#include "actor/ActorWalk.h"
#include "actor/agent/ActorAgent.h"
#include "actor/AttackFrameUtil.h"
#include "engine/base/Scoped.h"
#include "framework/module/ABattleWorld.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/SkillCosts.h"
#include "skill/SkillInformation.h"

// Whether a skill of a SkillInformation may fire, and the triggers that ask.

namespace morvane {

// ---- Checks

bool SkillInformation::IsCanDriveSkill(Skill*) {
    const Actor* owner = m_pActor.Get();
    if (!owner || !m_bEnableSkill) return false;

    const AFrameworkModule* game = owner->GetGameModule();
    if (game && game->IsSkillLock()) return false;
    if (game && game->battleWorld() && !game->battleWorld()->IsStarting()) return false;
    // While SelfDead skills are handled, m_bOwnerDies stands in for IsCanLogic; the other
    // conditions still hold for a dying owner.
    const bool canAct = m_bOwnerDies || owner->IsCanLogic();
    return owner->IsEnableAI() && owner->GetActionStateGraph() && canAct && !owner->IsGrabbed();
}

static bool IsSkillReady(const Skill& skill) {
    return skill.runingCD <= 0 && skill.init_cd <= 0 && skill.trigger_cd <= 0 && skill.bLearned &&
        skill.triggerTimes != 0;
}

// Whether another actor within the trigger's range stands in this relation to `center`.
static bool HasActorInRange(
    const AWorldNode& center, const TriggerParam& trigger, bool (*isRelated)(const AWorldNode*, const AWorldNode*)) {
    // An nParam of 50000 is a range of 5, compared as 25 with the squared distance, which spares a
    // square root.
    const FFloat range = static_cast<float>(trigger.nParam) * CommonUtility::WAN_RATE;
    const FVector3 position = center.GetPosition();

    bool isFound = false;
    ForEachActor(center.GetWorld(), [&](const Actor& actor) {
        if (isFound || &actor == &center || !actor.IsCanLogic() || !isRelated(&center, &actor)) return;
        isFound = (actor.GetPosition() - position).sqrMagnitude() <= range * range;
    });
    return isFound;
}

static bool PassesTrigger(const Actor& owner, ESkillTriggerType type, const TriggerParam& trigger) {
    const ActorAgent* agent = owner.GetActorAgent();
    const AWorldNode* leader = agent ? agent->GetFollowTarget() : nullptr;

    using enum ESkillTriggerType;
    switch (type) {
    case NoEnemyNearByRange: return !HasActorInRange(owner, trigger, AttackFrameUtil::CU_IsAttack);
    case NoFriendNearByRange: return !HasActorInRange(owner, trigger, AttackFrameUtil::CU_IsFriend);
    case FollowToDead: return agent && (!leader || !leader->IsAlive());
    // Both range and relation are taken from the leader, not from the owner.
    case HasEnemyInFollower: return leader && HasActorInRange(*leader, trigger, AttackFrameUtil::CU_IsAttack);
    default: return true;
    }
}

// With Count, or a trigger that has no entry in nTriggerParam, the chance, threshold and range are
// skipped and the costs decide.
bool SkillInformation::InnerCheckSkill(Skill* skill, ESkillTriggerType type, int nParam, bool bLessCheck) {
    if (!skill || !IsSkillReady(*skill) || !IsCanDriveSkill(skill) || !m_pActor) return false;

    const Actor& owner = *m_pActor;
    if (const ActorAgent* agent = owner.GetActorAgent())
        if (agent->IsForbidSkill(static_cast<uint8_t>(skill->skillType)) || agent->IsBuffEffect(skill->abnormalLimit))
            return false;

    // The chance is drawn only after the gates above, and before anything else.
    if (const TriggerParam* trigger = type == ESkillTriggerType::Count ? nullptr : skill->nTriggerParam.Find(type)) {
        if (!GetFramework() || !GetFramework()->CheckerRandom(trigger->nRate, 0, 100)) return false;
        // -1 stands for no value and skips the threshold. With bLessCheck a count must reach it:
        // for 3, 2 fails and 3 passes. Without it a rate must not exceed it: for 3000, 3500 fails
        // and 2500 passes.
        if (nParam != -1 && (bLessCheck ? nParam < trigger->nParam : nParam > trigger->nParam)) return false;
        if (!PassesTrigger(owner, type, *trigger)) return false;

        // A follower's skills are not held back by their costs.
        if (type == ESkillTriggerType::FollowToDead || type == ESkillTriggerType::HasEnemyInFollower) return true;
    }
    return !skill->skillData || SkillCosts::CanPay(owner, *skill);
}

// ---- Triggers

// The first of the triggers that are polled in every frame; Count if the skill has none.
static ESkillTriggerType PolledTriggerOf(const Skill& skill, bool isAutoMode) {
    using enum ESkillTriggerType;
    if (isAutoMode && skill.HasTrigger(Initiative)) return Initiative;
    // The order matters, since one trigger alone is asked: a skill with both Immediately and
    // FollowToDead is tested as Immediately, with its costs.
    for (ESkillTriggerType type :
        {Immediately, NoEnemyNearByRange, NoFriendNearByRange, FollowToDead, HasEnemyInFollower})
        if (skill.HasTrigger(type)) return type;
    return Count;
}

// Queues at most one skill, and lists the passive ones that it passes on the way.
void SkillInformation::QueueAutomaticSkill() {
    for (size_t i = 0; m_bEnableCommand && i < m_vLearnedSkills.size(); ++i) {
        const Ref<Skill> skill = m_vLearnedSkills[i];
        if (!skill || skill->nGuid == 0 || !IsSkillReady(*skill)) continue;

        const ESkillTriggerType type = PolledTriggerOf(*skill, m_bAutoAllSkill);
        if (type == ESkillTriggerType::Count || IsQueued(*skill)) continue;
        if (!InnerCheckSkill(skill.Get(), type, -1, true) || !skill) continue;

        if (skill->skillType == ESkillType::PassivitySkill) {
            AddCommand(skill.Get(), false);
        } else if (OnPreareAddCommand(skill.Get())) {
            AddCommand(skill.Get(), false);
            // The queued skill trades places with the last one, so others are asked before it next
            // time: after A is queued, A, B, C becomes C, B, A. The size is tested because the
            // list may have shrunk since.
            if (i < m_vLearnedSkills.size()) std::swap(m_vLearnedSkills[i], m_vLearnedSkills.back());
            return;
        }
    }
}

// A dead owner's queue is not worked off, so the skills that its death triggers are performed at once.
bool SkillInformation::UseSkillByTrigger(ESkillTriggerType type, int param, bool bLessCheck) {
    const bool isDeath = type == ESkillTriggerType::SelfDead;
    if (isDeath && m_bOwnerDies) return false; // one of them has revived the owner, which has died again

    const Scoped dying(m_bOwnerDies, isDeath);
    SkillList last;
    bool hasQueued = false;
    for (size_t i = 0; i < m_vSkills.Count(); ++i) {
        const Ref<Skill> skill = m_vSkills.begin()[i].second;
        if (!skill->HasTrigger(type) || !InnerCheckSkill(skill.Get(), type, param, bLessCheck)) continue;

        // Collected first and performed after the walk, because a use can remove its skill from
        // the book being walked.
        if (m_bOwnerDies) last.push_back(skill);
        else AddCommand(skill.Get(), false);
        hasQueued = true;
    }

    for (size_t i = 0; i < last.size(); ++i) DoSkill(static_cast<int>(i), last, false);
    return hasQueued;
}

void SkillInformation::CountTrigger(ESkillTriggerType type, int& count) {
    constexpr int MaxCount = 1000;
    if (!(m_nTriggerBit & TriggerMask(type))) return;

    count = std::min(count + 1, MaxCount);
    // With a threshold of 3, counts 1 and 2 fail, and 3 fires and starts again from 0. If a
    // cooldown blocks the skill at 3, the count stays and the next event tries with 4.
    if (UseSkillByTrigger(type, count, true)) count = 0;
}

void SkillInformation::OnHited(Actor*, EDamageType type, int fValue) {
    if (!IsHarmful(type) || fValue <= 0) return;
    UseSkillByTrigger(ESkillTriggerType::Hitted, -1, true);
    CountTrigger(ESkillTriggerType::HitCount, m_nHitedCnt);
}

void SkillInformation::OnActorAttack(Actor*, EDamageType, int) {
    CountTrigger(ESkillTriggerType::AttackCount, m_nAttackCnt);
}

void SkillInformation::OnHPRate(int curRate) {
    for (size_t i = 0; m_bEnableCommand && i < m_vLearnedSkills.size(); ++i) {
        const Ref<Skill> skill = m_vLearnedSkills[i];
        if (!skill || !skill->HasTrigger(ESkillTriggerType::HPRate) || skill->init_cd > 0 || IsQueued(*skill)) continue;
        // The rate must be at or below the threshold, hence false; the first skill that passes
        // goes to the head and ends the search.
        if (InnerCheckSkill(skill.Get(), ESkillTriggerType::HPRate, curRate, false))
            return AddCommand(skill.Get(), true);
    }
}

}
