/*
 * Works out what a skill costs, whether its owner can pay, how long it cools down and how much SP
 * it grants. Costs and gains are parallel lists of types and values on the skill. CanPay and Pay
 * read the costs through the same two helpers, but Pay tests nothing itself, so a caller that
 * needs the check asks CanPay first.
 */
#include "skill/SkillCosts.h"

#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/ConfigUtil.h"
#include "skill/Skill.h"

namespace morvane::SkillCosts {

// Lists of different lengths cannot be paired, so they count as no costs at all: CanPay then
// returns true and Pay takes nothing.
static size_t CountCosts(const Skill& skill) {
    return skill.costType.size() == skill.costValue.size() ? skill.costType.size() : 0;
}

// In SP for a cost in SP, otherwise in HP.
static int64_t AmountOf(ESkillCostType type, int64_t value, const ActorRuntimeParameter& pools) {
    switch (type) {
    case ESkillCostType::Sp:
    case ESkillCostType::Hp: return value;
    case ESkillCostType::CurHpRate: return pools.hp * value / CommonUtility::WAN_VALUE;
    case ESkillCostType::MaxHpRate: return pools.max_hp * value / CommonUtility::WAN_VALUE;
    default: return 0;
    }
}

bool CanPay(const Actor& owner, const Skill& skill) {
    const ActorRuntimeParameter& pools = owner.GetActorParameter()->GetRuntimeParam();
    for (size_t i = 0; i < CountCosts(skill); ++i) {
        const ESkillCostType type = skill.costType[i];
        // A share of an empty pool is 0, and 0 < 0 would let it pass the test below, so an owner
        // without HP is refused here.
        if (type == ESkillCostType::CurHpRate && pools.hp < 1) return false;
        if (type == ESkillCostType::MaxHpRate && pools.max_hp < 1) return false;
        if ((type == ESkillCostType::Sp ? pools.sp : pools.hp) < AmountOf(type, skill.costValue[i], pools))
            return false;
    }
    return true;
}

void Pay(Actor& owner, const Skill& skill) {
    ActorParameter& sheet = *owner.GetActorParameter();
    for (size_t i = 0; i < CountCosts(skill); ++i) {
        const ESkillCostType type = skill.costType[i];
        const int64_t cost = AmountOf(type, skill.costValue[i], sheet.GetRuntimeParam());
        // Limited before the cast, since a cost of 3,000,000,000 does not fit an int; it becomes
        // 2,147,483,647.
        const int amount = static_cast<int>(std::min<int64_t>(cost, INT32_MAX));

        if (type == ESkillCostType::Sp) sheet.DoSpCost(amount);
        else sheet.DoHpDrop(amount);
    }
}

FFloat CooldownOf(const Actor& owner, const Skill& skill) {
    const ActorParameter& sheet = *owner.GetActorParameter();
    const ActorAgent* agent = owner.GetActorAgent();
    const bool isBuffed = agent && agent->IsCooldownSkill(static_cast<uint8_t>(skill.skillType));
    const FFloat base = isBuffed ? sheet.GetBuffAttr(EBuffAttrType::CoolDownRate, skill.cd) : skill.cd;

    const DamageCoefficientParam& k = ConfigUtil::SkillCDCoefficient;
    if (k.K2 == 0 || k.K4 == 0) return base;

    // With K1 = K3 = 1, K2 = 100, Quickness 100 and Retard 0, haste is 2 and a base of 10 becomes
    // 5.
    const FFloat haste = k.K1 + sheet.GetAttr(EAttrType::Quickness) / k.K2;
    if (haste.ToLong() == 0) return base;
    return base / haste * (k.K3 + sheet.GetAttr(EAttrType::Retard) / k.K4);
}

int SpGainOf(const Actor& owner, const Skill& skill) {
    if (skill.gainSpType.size() != skill.gainSpValue.size()) return 0;

    const ActorParameter& sheet = *owner.GetActorParameter();
    auto rateOf = [](int64_t tenThousandths) { return static_cast<float>(tenThousandths) * CommonUtility::WAN_RATE; };

    FFloat total;
    for (size_t i = 0; i < skill.gainSpType.size(); ++i) {
        const int64_t value = skill.gainSpValue[i];
        switch (skill.gainSpType[i]) {
        case ESpGainType::Value: total += value; break;
        case ESpGainType::MaxRate: total += rateOf(sheet.GetRuntimeParam().max_sp * value); break;
        case ESpGainType::CurRate: total += rateOf(sheet.GetRuntimeParam().sp * value); break;
        default: break;
        }
    }
    // Gains add up as FFloat and become a whole number only here, so at a rate of 1 two gains of
    // 0.5 grant 1 SP.
    return (total * rateOf(sheet.GetAttackSpcCoefficient())).ToInt();
}

}
