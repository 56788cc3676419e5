/*
 * Turns hits, heals, kills and attribute changes into figures on three levels: the actors'
 * records, the battle totals and counters kept per attack group. A hit enters at OnActorHit, which
 * books a kill first and then passes the damage to OnAttacked; a kill can also arrive as a node
 * status. Raised group counters go through SetTeamCounter, which has the battle state check its
 * actors. Create and Destroy maintain the list of live actors, from which the group sizes are
 * counted.
 */
#include "actionevent/BuffEvents.h"
#include "ai/AIWrapper.h"
#include "battle/combat/actors/AMonster.h"
#include "battle/combat/BattleDamager.h"
#include "battle/rules/stats/BattleStats.h"
#include "skill/projectile/AProjectile.h"
#include "skill/Skill.h"

// What BattleStats counts of the fighting: hits, kills, the live actors and the team counters.

namespace morvane {

// ---- Hits and kills

void BattleStats::OnKillActor(Actor* pAttacker, Actor* pTarget) {
    if (!pTarget) return;
    if (ActorStatData* record = GetStatDataAndNew(pTarget)) record->battleDetial.curHp = record->battleDetial.curSp = 0;
    if (ActorStatData* record = GetStatDataAndNew(pAttacker)) record->OnKillActor(pTarget);

    if (pTarget->GetActorType() == EActorType::Player) RaiseTeamCounter(Counter::TeamHeroDeadCount, *pTarget);
    if (pTarget->GetActorType() != EActorType::Monster) return;

    // Counted before CheckCondition, so that the pass conditions are judged with this kill
    // included.
    m_Totals.CountKill(*pTarget);
    if (pTarget->Is<AMonster>()) CheckCondition();
    Report(EDungonPassBit::KillMonsterType, pAttacker, pTarget);
}

void BattleStats::OnActorHit(Skill* attackSkill, Actor* pAttacker, Actor* pTarget, EDamageType type, int fValue) {
    if (!pTarget) return;

    // The damage must already be off the hp when this runs, since 0 or less is what marks a
    // killing hit.
    const bool isKill = pTarget->GetActorParameter()->GetRuntimeParam().hp <= 0;
    if (isKill && !pTarget->IsKilled()) OnKillActor(pAttacker, pTarget); // a killed one has been counted already
    if (type == EDamageType::Cure) OnAttacked(attackSkill, pAttacker, pTarget, type, fValue);
    if (!IsHarmful(type)) return;

    // Despite the name, this sums the harmful hits on a monster, not just the killing one, under
    // its config ID.
    if (pTarget->GetActorType() == EActorType::Monster)
        m_Totals.m_vKillMonsterDamagesStats.Raise(pTarget->GetConfigID(), fValue);
    if (ActorStatData* record = GetStatDataAndNew(pAttacker)) record->OnActorHit(pTarget, fValue);
    OnAttacked(attackSkill, pAttacker, pTarget, type, fValue);

    auto isHero = [](const Actor* actor) { return actor && actor->GetActorType() == EActorType::Player; };
    if (isKill && isHero(pAttacker) && isHero(pTarget)) RaiseTeamCounter(Counter::EnemyHeroDeadCount, *pAttacker);
}

// A harmful hit is booked on both sides: 50 dealt by group 1 to group 2 adds 50 to the attacker's
// AttackerDamage and to the target's HurtDamage, and 1 to TeamHitCount of group 2. TeamAttackCount
// of group 1 rises only if the skill is of type Attack. Without an attacker nothing is booked, not
// even the target's HurtDamage.
void BattleStats::OnAttacked(
    Skill* attackSkill, Actor* pAttacker, Actor* pTarget, EDamageType damageType, int finalValue) {
    if (!pAttacker || !pTarget) return;

    auto credit = [&](const Actor* actor, int ActorBattleDetial::*figure) {
        ActorStatData* record = GetStatDataAndNew(actor);
        if (!record) return;
        record->battleDetial.*figure = WrapAdd(record->battleDetial.*figure, finalValue);
        record->battleDetial.UpdateAttr(actor);
    };
    if (damageType == EDamageType::Cure) credit(pAttacker, &ActorBattleDetial::AttackerCurveDamage);
    if (!IsHarmful(damageType)) return;

    if (attackSkill && attackSkill->skillType == ESkillType::Attack)
        RaiseTeamCounter(Counter::TeamAttackCount, *pAttacker);
    credit(pAttacker, &ActorBattleDetial::AttackerDamage);
    RaiseTeamCounter(Counter::TeamHitCount, *pTarget);
    credit(pTarget, &ActorBattleDetial::HurtDamage);
}

void BattleStats::OnAttrChange(Actor* pActor, EAttrType attrType, FFloat fValue, bool bPlus, const UserData&) {
    constexpr FFloat Negligible = 0.01f;
    // Changes of 0.01 or less, up or down, are dropped before a record is looked up or made.
    ActorStatData* record = FMath::Abs(fValue) > Negligible ? GetStatDataAndNew(pActor) : nullptr;
    if (!record || (attrType != EAttrType::MaxHp && attrType != EAttrType::MaxSp)) return;

    ActorBattleDetial& detail = record->battleDetial;
    detail.UpdateAttr(pActor);
    if (attrType != EAttrType::MaxHp) return;
    if (bPlus) detail.RecHP = WrapAdd(detail.RecHP, fValue.ToInt());

    const ActorRuntimeParameter& pools = pActor->GetActorParameter()->GetRuntimeParam();
    if (pools.max_hp <= 0) return;
    const int rate = (pools.GetHpRate() * CommonUtility::WAN_VALUE).ToInt();
    const uint8_t group = pActor->GetAttackGroup();
    // Gains keep the highest rate and losses the lowest: from a stored low of 500, rates of 300
    // and then 400 leave 300. std::clamp needs an upper bound of at least 1, so the stored low
    // must not fall below that.
    if (bPlus) SetTeamCounter(Counter::TeamCurveHpRate, group, std::max(rate, GetTeamCurveHpRate(group)));
    else if (pools.hp > 0) // a dead member would stay the least for good; and 0 triggers nothing
        SetTeamCounter(Counter::TeamLowerHpRate, group, std::clamp(rate, 1, GetTeamLowerHpRate(group)));
}

int BattleStats::GetTotalDamage() const {
    int total = 0;
    // Nothing filters by group here, so the damage of both sides is in the sum.
    for (const auto& [id, record] : m_vStatByIDs) total = WrapAdd(total, record->battleDetial.AttackerDamage);
    return total;
}

int BattleStats::GetKillMonsterCount() const {
    int total = 0;
    for (const auto& [id, kills] : m_Totals.m_vKillMonsterStats) total += kills;
    return total;
}

// ---- Team counters

static int ClearedValueOf(ECheckDirtyFlag counter) {
    // A minimum has to start at the top: from 0 no later rate could be lower, and the clamp in
    // OnAttrChange would get an upper bound below its 1.
    return counter == ECheckDirtyFlag::TeamLowerHpRate ? CommonUtility::WAN_VALUE : 0;
}

int BattleStats::GetTeamCounter(ECheckDirtyFlag counter, uint8_t group) const {
    // A group without an entry reads as cleared, and reading adds no entry.
    const int* value = m_vTeamCounters[RowOf(counter)].Find(group);
    return value ? *value : ClearedValueOf(counter);
}

void BattleStats::ClearTeamCounter(ECheckDirtyFlag counter, uint8_t group) {
    // Unlike SetTeamCounter, clearing does not notify m_pState.
    if (int* value = m_vTeamCounters[RowOf(counter)].Find(group)) *value = ClearedValueOf(counter);
}

void BattleStats::SetTeamCounter(Counter counter, uint8_t group, int value) {
    // Stored before the actors are checked, so that a check can read the new value.
    m_vTeamCounters[RowOf(counter)][group] = value;
    if (m_pState) m_pState->DityCheckActors(counter);
}

void BattleStats::RaiseTeamCounter(Counter counter, const Actor& member) {
    const uint8_t group = member.GetAttackGroup();
    SetTeamCounter(counter, group, WrapAdd(GetTeamCounter(counter, group), 1));
}

// ---- Live actors

void BattleStats::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData&) {
    auto* actor = As<Actor>(pNode);
    // A kill leaves the live list alone; the actor stays in it until Destroy. Without a
    // BattleDamager the kill is booked with no killer.
    if (actor && status == EWorldNodeStatus::Killed) {
        const auto* damager = GetLogic<BattleDamager>();
        OnKillActor(damager ? damager->GetKiller(*actor) : nullptr, actor);
    }
    if (!actor || (status != EWorldNodeStatus::Create && status != EWorldNodeStatus::Destroy)) return;

    const int count = StatsActor(actor, status == EWorldNodeStatus::Create);
    AIWrapper::OnActorTypeCount(GetAISystem(), nullptr, actor->GetActorType(), count);
}

// Add and remove must come once per actor: a second add would make another entry and raise the
// counts again, while one removal erases both entries but lowers the counts once.
int BattleStats::StatsActor(Actor* pActor, bool bAdd) {
    if (!pActor) return 0;
    if (bAdd) {
        ++m_nAllActors;
        m_vLiveActors.push_back(pActor);
        return m_vActorStats.Raise(pActor->GetActorType());
    }

    m_nAllActors = std::max(m_nAllActors - 1, 0);
    // Also sweeps out references that have gone null.
    std::erase_if(m_vLiveActors, [&](const Ref<Actor>& actor) { return !actor || actor.Get() == pActor; });
    return m_vActorStats.Lower(pActor->GetActorType());
}

// Counted afresh from the list, so an actor that has changed its attack group counts under the
// present one.
int BattleStats::AttackGroupStat(uint8_t attackGroup) const {
    auto isMember = [&](const Ref<Actor>& actor) { return actor && actor->GetAttackGroup() == attackGroup; };
    return static_cast<int>(std::ranges::count_if(m_vLiveActors, isMember));
}

StatCounts<uint8_t> BattleStats::AttackGroupStats() const {
    StatCounts<uint8_t> counts;
    for (const Ref<Actor>& actor : m_vLiveActors)
        if (actor) counts.Raise(actor->GetAttackGroup());
    return counts;
}

// ---- Live projectiles

int BattleStats::StatsProjectile(const AProjectile* pProjectile) {
    return pProjectile && pProjectile->projectile ? m_vProjectileStats.Raise(pProjectile->projectile->id) : 0;
}

void BattleStats::OnLaunchProjectile(AProjectile* pProjectile) {
    // A count above 0 also proves that the projectile and its data row exist, which the next line
    // relies on.
    if (const int count = StatsProjectile(pProjectile); count > 0)
        AIWrapper::OnProjectileCount(GetAISystem(), nullptr, pProjectile->projectile->id, count);
}

void BattleStats::OnStopProjectile(AProjectile* pProjectile) {
    const ProjectileData* row = pProjectile ? pProjectile->projectile : nullptr;
    // A stop without a counted launch is ignored.
    if (row && m_vProjectileStats.Has(row->id))
        AIWrapper::OnProjectileCount(GetAISystem(), nullptr, row->id, m_vProjectileStats.Lower(row->id));
}

}
