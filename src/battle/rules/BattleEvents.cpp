/*
 * Walks the awake logics for each frame and event, and fires the actors' skills after them. Update
 * compares the team counters once the logics have run, and a kill fires its triggers once the
 * logics have heard of it. In both cases the result of Walk decides whether the skills still get
 * their turn, because a logic may end or restart the battle during the walk.
 */
#include "actor/ActorWalk.h"
#include "ai/AIWrapper.h"
#include "battle/rules/BattleWorld.h"
#include "battle/rules/stats/BattleStats.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/SkillInformation.h"

// What a BattleWorld passes on to its logics and to the actors' skills: frames, kills and changes of attributes.

namespace morvane {

// Stands in for the count with triggers that have none.
static constexpr int NoTriggerValue = -1;

// ---- The frame

void BattleWorld::Update(FFloat fFrameTime) {
    if (m_eBattleStatus == EBattleResultStatus::None) return;

    // A pause does not skip the walk, so TriggerTeamSkills runs in a paused battle too.
    const FFloat step = IsPause() ? FFloat::zero : fFrameTime;
    if (Walk(m_vAwakeLogis, [step](ABattleLogic& logic) { logic.Update(step); })) TriggerTeamSkills();
}

void BattleWorld::LateUpdate(FFloat fFrameTime) {
    if (m_eBattleStatus == EBattleResultStatus::None) return;

    const FFloat step = IsPause() ? FFloat::zero : fFrameTime;
    Walk(m_vAwakeLogis, [step](ABattleLogic& logic) { logic.LateUpdate(step); });
}

namespace {

// Ties the changed bit of a team counter to the skill trigger that it fires. bLessCheck is handed
// on to UseSkillByTrigger as it is.
struct TeamTrigger {
    ECheckDirtyFlag counter;
    ESkillTriggerType trigger;
    bool bLessCheck;

    uint32_t Bit() const { return static_cast<uint32_t>(counter); }
};

constexpr TeamTrigger TeamTriggers[] = {
    {ECheckDirtyFlag::TeamAttackCount, ESkillTriggerType::TeamAttackCount, true},
    {ECheckDirtyFlag::TeamHitCount, ESkillTriggerType::TeamHitCount, true},
    {ECheckDirtyFlag::TeamHeroDeadCount, ESkillTriggerType::TeamHeroDeadCount, true},
    {ECheckDirtyFlag::EnemyHeroDeadCount, ESkillTriggerType::EnemyHeroDeadCount, true},
    {ECheckDirtyFlag::TeamLowerHpRate, ESkillTriggerType::TeamLowerHpRate, false},
    {ECheckDirtyFlag::TeamCurveHpRate, ESkillTriggerType::TeamCurveHpRate, true},
};

}

// A counter starts again only if it has fired a skill of its group, and only after the whole group has seen it.
void BattleWorld::TriggerTeamSkills() {
    // The bits are taken out before any skill runs, so a bit that is set while the skills fire
    // below is kept for the next call.
    const uint32_t changed = std::exchange(m_bDirtyCheckAllActor, 0);
    if (changed == 0 || !m_pStats) return;

    BattleStats& stats = *m_pStats;
    // The six bits add up to 63 at most and fit into a uint8_t. The group is a uint8_t as well, so
    // 256 entries cover every index.
    std::array<uint8_t, 256> fired{}; // by attack group
    ForEachActor(GetWorld(), [&](Actor& actor) {
        if (!actor.IsCanLogic()) return;

        const uint8_t group = actor.GetAttackGroup();
        for (const TeamTrigger& row : TeamTriggers) {
            if (!(changed & row.Bit()) || !actor.GetSkill()) continue;
            // If TeamHitCount stands at 3 for group 1, its actors are each offered that 3, and a
            // skill that fires sets bit 2 in fired[1]. A counter below 1 is not offered.
            const int count = stats.GetTeamCounter(row.counter, group);
            if (count >= 1 && actor.GetSkill()->UseSkillByTrigger(row.trigger, count, row.bLessCheck))
                fired[group] |= row.Bit();
        }
    });

    // With fired[1] at 2, only the TeamHitCount of group 1 is cleared. A counter that fired
    // nothing is kept and can go on towards a higher threshold.
    for (size_t group = 0; group < fired.size(); ++group) {
        if (fired[group] == 0) continue;
        for (const TeamTrigger& row : TeamTriggers)
            if (fired[group] & row.Bit()) stats.ClearTeamCounter(row.counter, static_cast<uint8_t>(group));
    }
}

// ---- Events

void BattleWorld::OnActorAttrChange(
    Actor* pActor, EAttrType type, int fValue, int, bool bPlus, const UserData& externVarial) {
    // A change in any other state, such as Awake or Prepare, does not reach the logics.
    if (m_eBattleStatus != EBattleResultStatus::Start) return;

    Walk(m_vAwakeLogis, [&](ABattleLogic& logic) {
        if (logic.IsEnable()) logic.OnAttrChange(pActor, type, fValue, bPlus, externVarial);
    });
}

void BattleWorld::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) {
    if (status == EWorldNodeStatus::Killed && !pNode->IsKilled()) return; // an earlier listener has revived it

    // There is no test for Start here, so node events are passed on in the other states as well.
    const bool isRunning = Walk(m_vAwakeLogis, [&](ABattleLogic& logic) {
        if (logic.IsEnable()) logic.OnWorldNodeStatus(pNode, status, userVariable);
    });
    if (auto* actor = As<Actor>(pNode); actor && isRunning && status == EWorldNodeStatus::Killed) OnActorKilled(*actor);
}

// The names of the two triggers are as the skill tables use them: the dead actor's foes get TeamMemberDead, and its own
// side gets EnemyDead.
void BattleWorld::OnActorKilled(Actor& dead) {
    const uint8_t group = dead.GetAttackGroup();
    if (const AFrameworkModule* game = dead.GetGameModule())
        AIWrapper::OnOnActorKilled(game->aiSystem(), nullptr, dead.GetInstanceID(), dead.GetConfigID(), group,
            dead.GetActorParameter()->GetCareerID());
    if (SkillInformation* book = dead.GetSkill())
        book->UseSkillByTrigger(ESkillTriggerType::SelfDead, NoTriggerValue, true);

    ForEachActor(GetWorld(), [&](Actor& actor) {
        // The dead actor is left out because it has had its own trigger, SelfDead, just above.
        if (&actor == &dead || !actor.IsCanLogic() || !actor.GetSkill()) return;
        // CanAttackGroup decides the side, so an actor with another group number that cannot
        // attack the dead one's group still counts as its side.
        const auto trigger =
            actor.CanAttackGroup(group) ? ESkillTriggerType::TeamMemberDead : ESkillTriggerType::EnemyDead;
        actor.GetSkill()->UseSkillByTrigger(trigger, NoTriggerValue, true);
    });
}

void BattleWorld::OnActorDamageHit(Skill* attackSkill, Actor* pAttacker, Actor* pTarget, EDamageType type, int nValue) {
    // The statistics get every hit, even one without an attacker. The trigger below needs both
    // actors.
    if (m_pStats) m_pStats->OnActorHit(attackSkill, pAttacker, pTarget, type, nValue);
    if (!pAttacker || !pTarget || !pAttacker->GetSkill()) return;

    // Enemies are simply actors of different groups here, and a target with exactly 0 hp counts as
    // killed.
    const bool isEnemy = pAttacker->GetAttackGroup() != pTarget->GetAttackGroup();
    if (isEnemy && pTarget->GetActorParameter()->GetRuntimeParam().hp <= 0)
        pAttacker->GetSkill()->UseSkillByTrigger(ESkillTriggerType::KillEnemy, NoTriggerValue, true);
}

}
