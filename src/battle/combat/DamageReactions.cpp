/*
 * Adjusts the value of a hit through elements, camp values and buffs. Each step is a BattleDamager
 * method with its own input checks, and a failed check leaves the value of the hit as it was. The
 * element reaction and the buff attempt hand their data to the IBattleDamagerCallback listeners,
 * while the camp reaction and the extra damage against buff groups are worked out here. Some steps
 * also start buffs and raise events, so running them twice for one hit repeats those effects.
 */
#include "actor/agent/ActorAgent.h"
#include "actor/ConfigUtil.h"
#include "battle/combat/BattleDamager.h"
#include "battle/combat/DamageMath.h"
#include "framework/module/AFramework.h"
#include "skill/buff/BufferState.h"

// What modifies a hit of a BattleDamager: the reactions of equipment, camps, elements and the target's buffs.

namespace morvane {

using namespace DamageMath;

bool BattleDamager::ApplayEquipElementReaction(Actor* pAttacker, Actor* pTarget,
    std::span<const FVector2>& attackEquipElementValues, std::span<const FVector2>& targetEquipElementValues) const {
    // Both spans are emptied first, so a caller that gets false never sees the values of an
    // earlier hit.
    attackEquipElementValues = targetEquipElementValues = {};
    if (!pAttacker || !pTarget) return false;

    const RoleAttr &attacker = SheetOf(*pAttacker).GetAttr(), &target = SheetOf(*pTarget).GetAttr();
    // Only elements that both sides wear count, and of several shared ones a single one is used.
    const EElementType shared =
        CommonUtility::GetFirstElementType(attacker.equipElementFlags & target.equipElementFlags);
    if (shared == EElementType::None) return false;

    // Spans own nothing: they can be read only while both attribute sheets keep these arrays in
    // place.
    attackEquipElementValues = attacker.arExternAttr[static_cast<size_t>(shared)].element;
    targetEquipElementValues = target.arExternAttr[static_cast<size_t>(shared)].element;
    return true;
}

bool BattleDamager::ApplayCampReaction(
    const BattleFrameDamage& damageParam, Actor* pAttacker, Actor*, FFloat& curValue) const {
    if (damageParam.campReactionValues.size() != damageParam.campReactionValueTypes.size()) return false;

    // Amounts and rates are summed apart, in 64 bits so that many 32-bit entries cannot overflow.
    int64_t amount = 0, rate = 0;
    for (size_t i = 0; i < damageParam.campReactionValues.size(); ++i) {
        const bool isAmount = static_cast<EValueType>(damageParam.campReactionValueTypes[i]) == EValueType::Value;
        (isAmount ? amount : rate) += damageParam.campReactionValues[i];
    }
    // This comes before the attacker's buffs are read, so Reaction buffs strengthen a camp
    // reaction but cannot cause one. Entries that cancel out count as none.
    if (amount == 0 && rate == 0) return false;

    if (pAttacker) {
        amount += SheetOf(*pAttacker).GetBufferValue(EBuffAttrType::Reaction).ToInt();
        rate += ToChance(SheetOf(*pAttacker).GetBufferRate(EBuffAttrType::Reaction));
    }
    // The amount goes in before the rate is applied: 500 with an amount of 100 and a rate worth
    // 0.2 becomes 600 * 1.2 = 720.
    curValue = (curValue + amount) * (RateOf(rate) + 1);
    return true;
}

// ---- Elements

static uint32_t BuffElementsOf(const Ref<AWorldNode>& node) {
    const auto* actor = As<Actor>(node);
    return actor && actor->GetActorAgent() ? actor->GetActorAgent()->GetBuffElementFlags() : 0;
}

// Serves either side of the hit. The attacker of the attack is passed as the giver of the buffs
// even when the node is that attacker.
static void ReactOn(const Ref<AWorldNode>& node, const ActorAttackData& attack, std::span<const uint32_t> buffs,
    uint32_t buffLevel, std::span<const uint32_t> events, AFramework* framework) {
    BuffTakeStateParam source;
    source.stateParam = attack.attack_state_param.Get();
    for (uint32_t id : buffs)
        if (auto* actor = As<Actor>(node)) actor->BeginBuffer(id, buffLevel, As<Actor>(attack.attacker_ptr), &source);

    for (uint32_t id : events)
        if (node && framework) framework->TriggertEvent(static_cast<int>(id), node.Get());
}

int BattleDamager::ApplayElementReaction(
    BattleFrameDamage& damageParam, ActorAttackData& attackData, int curValue, bool& bImmune) {
    // Cleared before the early returns, so the caller can read it after any of them.
    bImmune = false;

    // The elements of the damage itself replace those of the attacker; elements from the
    // attacker's buffs are added in both cases.
    const bool hasOwnElements = damageParam.damageElements != 0 && damageParam.isValid();
    ElementReactionParam reaction;
    reaction.attacker_element_flags = hasOwnElements ? damageParam.damageElements : attackData.attacker_element_flags;
    reaction.attacker_element_flags |= BuffElementsOf(attackData.attacker_ptr);
    reaction.target_element_flags = attackData.target_element_flags | BuffElementsOf(attackData.target_ptr);

    // The listeners get the reaction by reference and fill in what the rest of the method carries
    // out.
    m_vCallback.FirstTrue(&IBattleDamagerCallback::OnBattleApplayElementReactionEffect, std::ref(damageParam),
        std::ref(attackData), std::ref(reaction));
    if (!reaction.IsValid()) return curValue;

    AFramework* framework = GetFrameWork();
    // Buffs and events start on both sides before the damage is considered, so a reaction that
    // changes no damage still has them.
    ReactOn(attackData.target_ptr, attackData, reaction.targetBuffID, reaction.targetBuffLevel, reaction.targetEventID,
        framework);
    ReactOn(
        attackData.attacker_ptr, attackData, reaction.atkBuffID, reaction.atkBuffLevel, reaction.atkEventID, framework);

    bImmune = reaction.reactionType & ElementReactionParam::MakesImmune;
    if (!(reaction.reactionType & ElementReactionParam::ChangesDamage) || !IsHarmful(damageParam.damageType))
        return curValue;

    const auto valueType = static_cast<EValueType>(reaction.valueType);
    // With 200 damage, a rate worth 0.5 gives 300, and an amount of 50 gives 250. Other value
    // types change nothing.
    if (valueType == EValueType::Rate) return Cut((RateOf(reaction.value) + 1) * static_cast<float>(curValue));
    return valueType == EValueType::Value ? WrapAdd(curValue, reaction.value) : curValue;
}

// ---- Buffs

int BattleDamager::ApplayDamageBuffExtraAI(
    Actor* pAttacker, Actor* pTarget, const BattleFrameDamage& frameDamage, int finalValue) {
    const auto &groups = frameDamage.searchTypeGroupIDs, &buffs = frameDamage.extraBuffIds;
    const auto& chances = frameDamage.extraBuffProbabilitys;
    const auto& changes = frameDamage.extraDamageChanges;
    if (!pTarget || !groups || !changes || !buffs || !chances) return finalValue;

    FFloat value = finalValue;
    for (size_t i = 0; i < groups->size(); ++i) {
        // Index i ties the four lists together, and several matching groups multiply: 1000 with
        // changes worth 0.5 and 0.1 becomes 1000 * 1.5 * 1.1 = 1650. A list that is too short only
        // loses its own effect.
        if (!pTarget->HasBuffGroupType((*groups)[i])) continue;
        if (i < changes->size()) value *= RateOf((*changes)[i]) + 1;
        if (i < buffs->size() && i < chances->size() && Roll(static_cast<int>((*chances)[i])))
            pTarget->BeginBuffer((*buffs)[i], frameDamage.skillLevel, pAttacker, nullptr);
    }
    // Once the lists are present, the result is at least 1, even if no group matched.
    return std::max(Cut(value.ToFloat()), 1);
}

void BattleDamager::ApplayDamageBuff(Actor* pAttacker, Actor* pTarget, std::span<const uint32_t> buffs,
    std::span<const uint32_t> buffProbability, uint32_t buffLevel) {
    if (buffs.empty() || !pTarget) return;

    const DamageCoefficientParam& coefficient = ConfigUtil::EffectHitCoefficient;
    int adjustment = 0;
    if (pAttacker && coefficient.K3 != 0) {
        // The attacker's side reads both.
        const FFloat insight = m_AttackSide.GetAttr(SheetOf(*pAttacker), EAttrType::Insight) * coefficient.GetKRate(1);
        const FFloat toughness =
            m_AttackSide.GetAttr(SheetOf(*pTarget), EAttrType::Toughness) * coefficient.GetKRate(2);
        // The lead of the attacker's weighted Insight over the target's weighted Toughness, as a
        // chance: 300 against 100 with a divisor of 400 gives 0.5 before the conversion. It turns
        // negative when the target leads.
        adjustment = ToChance((insight - toughness) / coefficient.GetKRate(3));
    }
    // No buff starts here. The listeners receive the buffs, their probabilities and the
    // adjustment, which stays 0 without an attacker or with a K3 of zero.
    m_vCallback.FirstTrue(&IBattleDamagerCallback::OnBattleApplayDamageBuff, pAttacker, pTarget, buffs, buffProbability,
        buffLevel, adjustment);
}

}
