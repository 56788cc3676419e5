/*
 * Runs the damage side of a battle: the late update tests for hits and then empties two queues,
 * and the damage methods narrow a hit down from an attack record to a BattleFrameDamage and on to
 * either the actor formula or a bare element reaction. Callbacks may alter the record on its way.
 * The hit being resolved is published through a member pointer that is restored on return, so hits
 * can nest. Clear starts a new epoch, by which loops still on the stack notice that their battle
 * is over.
 */
#include "battle/combat/BattleDamager.h"

#include "agenttree/AgentTreeManager.h"
#include "battle/combat/ActorHit.h"
#include "battle/combat/BattleStatus.h"
#include "battle/combat/DamageMath.h"
#include "battle/combat/links/BattleLinker.h"
#include "battle/rules/stats/BattleStats.h"
#include "engine/base/Scoped.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BufferState.h"
#include "skill/Skill.h"

namespace morvane {

REGISTER(BattleDamager)

// ---- Life

void BattleDamager::Clear() {
    // Outdates the marks held by running loops, which stop instead of going on with the queues
    // emptied below.
    m_Battle.Next();
    m_pHitAttacker = m_pHitTarget = nullptr; // a running hit gets no credit for kills in the next battle
    m_vAddtiveBattleDamages.clear();
    m_vTickDamages.clear();
    m_vTestedPlaces.Clear();
    m_vCallback.Clear();
    ClearCalcAttrTemp();
}

void BattleDamager::OnAwake() {
    Clear();
    m_pStats = GetLogic<BattleStats>();
    m_pStatus = GetLogic<BattleStatus>();
    m_pLinker = GetLogic<BattleLinker>();
}

void BattleDamager::OnExit() {
    Clear();
    m_pStats = nullptr;
    m_pStatus = nullptr;
    m_pLinker = nullptr;
}

void BattleDamager::RegisterCallback(IBattleDamagerCallback* callback) {
    if (callback) m_vCallback.Add(callback);
}

GlobalBuff* BattleDamager::GetGlobalBuff() const {
    const AFrameworkModule* game = GetGameModule();
    return game ? game->globalBuff() : nullptr;
}

// ---- The frame

void BattleDamager::InnerLateUpdate(FFloat) {
    // The queues come after the hit tests, so damage that a hit queues here is still dealt in the
    // same update.
    CheckAttackFrameIntersection();
    CheckProjectileIntersection();
    DealAdditiveDamages();
    DealTickDamages();
}

void BattleDamager::CheckProjectileIntersection() {
    AFrameworkModule* game = GetGameModule();
    if (game && game->GetProjectileManager()) m_ProjectilePass.Run(*game, *game->GetProjectileManager());
}

void BattleDamager::AddBattleDamageAddtive(const BattleDamage& battleDamage) {
    if (battleDamage.pAttacker && battleDamage.finalValue != 0) m_vAddtiveBattleDamages.push_back(battleDamage);
}

void BattleDamager::AddTickDamage(
    const IContextData* damageData, const ActorAttackData& attackData, uint8_t damagePostBit) {
    if (damageData) m_vTickDamages.push_back({damageData, attackData, damagePostBit});
}

void BattleDamager::DealAdditiveDamages() {
    const Epoch::Mark battle = m_Battle.Now();
    size_t dealt = 0;
    // The size is read again in each round, so damage queued by a dealt entry joins this run until
    // the limit is reached. Of 5000 entries, 4096 are dealt and 904 wait for the next update.
    while (dealt < std::min(m_vAddtiveBattleDamages.size(), MaxQueuedPerFrame)) {
        // A copy, because dealing it may queue more and so move the vector's memory.
        BattleDamage damage = m_vAddtiveBattleDamages[dealt++];
        log::Guard(Type().name, [&] { DoPassedDamage(damage, nullptr, damage.pAttacker.Get(), damage.finalValue); });
        // The clear that ended the battle has emptied the queue too, so erasing `dealt` entries
        // would run past its end.
        if (!battle) return;
    }
    m_vAddtiveBattleDamages.erase(m_vAddtiveBattleDamages.begin(), m_vAddtiveBattleDamages.begin() + dealt);
}

void BattleDamager::DealTickDamages() {
    for (size_t dealt = 0; dealt < MaxQueuedPerFrame && !m_vTickDamages.empty(); ++dealt) {
        // Copied and removed before it is dealt, so the entry cannot be dealt twice if it throws
        // or queues another. Entries whose target is gone are dropped but still count towards the
        // limit. No epoch mark is needed, as a clear leaves the queue empty and that ends the
        // loop.
        TickDamage tick = m_vTickDamages.back();
        m_vTickDamages.pop_back();
        if (tick.attackData.target_ptr)
            log::Guard(Type().name, [&] { DoDamage(tick.damageData, tick.attackData, tick.damagePostBit); });
    }
}

// ---- Hits

BattleFrameDamage BattleDamager::GetFillDamageFrameData() const {
    if (m_pBattleFrameDamage) return *m_pBattleFrameDamage;

    BattleFrameDamage cleared;
    cleared.Clear();
    return cleared;
}

int BattleDamager::DoActorDamage(ActorAttackData& pAttackData, uint8_t damagePostBit) {
    if (!pAttackData.target_ptr) return 0;
    // Runs before the damage row is read, so a callback can still swap the row or take it away,
    // which ends the hit with 0.
    m_vCallback.FirstTrue(&IBattleDamagerCallback::OnBattleDoActorDamageCheck, std::ref(pAttackData));
    if (!pAttackData.skill_damage_data) return 0;

    const int value = DoDamage(pAttackData.skill_damage_data, pAttackData, damagePostBit);
    // Looks at the HP left after the damage, not at the returned value, to decide whether the
    // target is marked as killed.
    if (auto* target = As<Actor>(pAttackData.target_ptr); target && DamageMath::PoolsOf(*target).hp <= 0)
        target->SetKilled(true);
    return value;
}

int BattleDamager::DoDamage(const IContextData* pContextData, ActorAttackData& pAttackData, uint8_t damagePostBit) {
    BattleFrameDamage record;
    record.Clear();
    record.frame_attack_index = pAttackData.frame_attack_index;
    if (const auto* skill = As<Skill>(pAttackData.attack_state_param.Get())) {
        record.skillType = skill->skillType;
        record.skillLevel = skill->skillLevel;
        // A skill can stand in for a missing row with its own, whereas a buff supplies just its
        // level.
        if (!pContextData) pContextData = skill->skillDamage;
    } else if (const auto* buff = As<BufferState>(pAttackData.attack_state_param.Get())) {
        record.skillLevel = buff->level;
    }
    record.skillDamage = pContextData;

    // Published before the callbacks run, so that GetFillDamageFrameData gives them this record
    // and not that of an outer hit.
    const Scoped resolving(m_pBattleFrameDamage, &record);
    m_vCallback.FirstTrue(
        &IBattleDamagerCallback::OnBattleFillFrameDamage, std::ref(record), pContextData, std::ref(pAttackData));
    // A record that the callbacks leave invalid ends the hit here, before DoDamageParam could
    // treat it as a mere reaction.
    if (!record.isValid()) return 0;

    record.pAttackStateParam = pAttackData.attack_state_param.Get();
    return DoDamageParam(record, pAttackData, damagePostBit);
}

int BattleDamager::DoDamage(EDamageType damageType, uint32_t damageElements, std::span<const EDamageValueType> groups,
    std::span<const uint32_t> attrTypes, std::span<const uint32_t> valueTypes, std::span<const int32_t> propertValues,
    int fixedDamage, ActorAttackData& pAttackData, uint8_t damagePostBit) {
    BattleFrameDamage record;
    record.Clear();
    // Set by hand, since this path has no row and does not ask the callbacks to fill the record.
    record.damage_fire = true;
    record.damageType = damageType;
    record.damageElements = damageElements;
    // The record borrows the spans, so the caller's arrays must stay alive and unchanged until the
    // hit is resolved.
    record.damageGroups = groups;
    record.attrTypes = attrTypes;
    record.valueTypes = valueTypes;
    record.propertValues = propertValues;
    record.fixedDamage = fixedDamage;
    return DoDamageParam(record, pAttackData, damagePostBit);
}

int BattleDamager::DoDamageParam(BattleFrameDamage& damageParam, ActorAttackData& pAttackData, uint8_t damagePostBit) {
    const Scoped resolving(m_pBattleFrameDamage, &damageParam);
    // Drops an extra value left from before this hit. DoReactionOnly does not call
    // ClearCalcAttrTemp itself, so the reset has to stand here for both paths.
    m_nAppendDamageValue = 0;

    const BufferState* buff = pAttackData.buffDamageCall.Get();
    damageParam.buffDamageCall = buff != nullptr;
    if (buff) {
        damageParam.buffDamageType = buff->buffType;
        damageParam.buffDamageGroup = buff->id;
        damageParam.buffDamageGroupType = buff->groupType;
    }

    auto* target = As<Actor>(pAttackData.target_ptr);
    if (!target || !damageParam.isValid()) return DoReactionOnly(damageParam, pAttackData, damagePostBit);
    return DoActorDamage(As<Actor>(pAttackData.attacker_ptr), target, damageParam, pAttackData, damagePostBit);
}

int BattleDamager::DoActorDamage(Actor* pAttacker, Actor* pTarget, BattleFrameDamage& damageParam,
    ActorAttackData& pAttackData, uint8_t damagePostBit) {
    // Cleared on both sides of the hit: here so that modifiers set earlier do not count, and after
    // Resolve so that later attribute reads are free of this hit's modifiers. Modifiers must
    // therefore be set while the hit is being resolved.
    ClearCalcAttrTemp();
    AFrameworkModule* game = GetGameModule();
    if (!game || !pTarget || !pTarget->IsAlive()) return 0;
    // After the result, actors lose no HP (see ActorParameter::DoHpDrop), so damage is not reported either.
    if (IsBattleOvered() && IsHarmful(damageParam.damageType)) return 0;

    const int value = ActorHit(*this, *game, pAttacker, *pTarget, damageParam, pAttackData, damagePostBit).Resolve();
    ClearCalcAttrTemp();
    return value;
}

int BattleDamager::DoReactionOnly(BattleFrameDamage& damageParam, ActorAttackData& attackData, uint8_t damagePostBit) {
    // Taken before the reaction, which gets the record by reference and could change it.
    // DoDamageParam sends a valid record here when the target is not an actor; then the result is
    // 0 and no buffs are applied.
    const bool isValid = damageParam.isValid();
    bool isImmune = false;
    const int value = ApplayElementReaction(damageParam, attackData, 0, isImmune);

    AWorldNode* target = attackData.target_ptr.Get();
    if (!target) return isValid ? 0 : value;
    if (isImmune) PopText(*target, ImmuneText);

    auto* attacker = As<Actor>(attackData.attacker_ptr);
    BattleDamage hit;
    hit.Set(damageParam, As<Actor>(target), attacker, false, false, value,
        static_cast<Vector3>(attackData.hit_position), nullptr);
    hit.damagePostBit = damagePostBit;
    // Set gets a null target when the node is not an actor and then fills in neither model nor
    // type, so both are taken from the node itself.
    hit.pInstanceAble = target->GetObjectAble();
    hit.actorType = target->GetActorType();
    hit.elementEffect = attackData.elementEffect;
    if (hit.elementEffect) {
        hit.attackElementType = CommonUtility::GetFirstElementType(attackData.attacker_element_flags);
        hit.targetElementType = CommonUtility::GetFirstElementType(attackData.target_element_flags);
    }

    AT::AgentTreeManager::Execute(HitTreeEvent, HitTreeHandler, hit);
    // An event id of 0 stands for no event.
    if (AFramework* framework = GetFrameWork(); framework && damageParam.eventID != 0)
        framework->TriggertEvent(static_cast<int>(damageParam.eventID), target);
    if (isValid) return 0;

    ApplayDamageBuff(
        attacker, As<Actor>(target), damageParam.buffs, damageParam.buffsProbability, damageParam.skillLevel);
    return value;
}

// ---- The AI's modifiers

void BattleDamager::ClearCalcAttrTemp() {
    m_AttackSide.Clear();
    m_TargetSide.Clear();
    m_nAppendDamageValue = 0;
}

void BattleDamager::SetDamageValue(int value, bool bAmount) {
    m_nAppendDamageValue = bAmount ? WrapAdd(m_nAppendDamageValue, value) : value;
}

void BattleDamager::SetExternBuffAIAttr(
    EDamageValueType attackType, EBuffAttrType type, EValueType vauleType, int value, bool bAmount) {
    // A type other than Attacker falls to the target's side. Each extra is a pair, with the flat
    // amount in x and the rate in y, so the two can be set independently.
    HitSide& side = SideOf(attackType == EDamageValueType::Attacker);
    if (vauleType == EValueType::Value) side.SetExtra(type, &FVector2::x, value, bAmount);
    if (vauleType == EValueType::Rate) side.SetExtra(type, &FVector2::y, DamageMath::RateOf(value), bAmount);
}

void BattleDamager::SetExternAIAttrDiscount(EAttrType type, EDamageValueType attackType, int value, bool bAmount) {
    // A value of 150 becomes a multiplier of 1.5.
    SideOf(attackType == EDamageValueType::Attacker).SetMultiplier(type, static_cast<float>(value) * 0.01f, bAmount);
}

// ---- Helpers of the steps

bool BattleDamager::Roll(int chance) {
    // Without a battle state no roll succeeds.
    return m_pState && m_pState->CheckerRandom(chance, 0, CommonUtility::WAN_VALUE);
}

void BattleDamager::AskDamageValue(EDamageType type, Actor* pAttacker, Actor* pTarget, int& value) {
    // The value is passed by reference, so a callback answers by changing the caller's variable;
    // the returned flag is ignored.
    m_vCallback.FirstTrue(&IBattleDamagerCallback::OnBattleDamageValue, type, pAttacker, pTarget, std::ref(value));
}

UserData BattleDamager::Box(const BattleDamage& hit) { return m_Box.Refill(hit); }

void BattleDamager::PopText(AWorldNode& node, uint32_t code, const UserData& data) {
    // Guarded on its own, so a failure while showing the text does not cut short the hit that
    // asked for it.
    if (AFrameworkModule* game = node.GetGameModule())
        log::Guard(game->Type().name, [&] { game->OnActorPopText(&node, code, data); });
}

}
