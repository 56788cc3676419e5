/*
 * Turns the terms of a BattleFrameDamage into the number that a target loses or gains. CalcValue
 * sums the base and the cap, lets the camp reaction act on the base and, for attack and magic
 * damage, multiplies it by the factors of CalcHarm, which are kept in m_Factors. AdjustHarm then
 * takes the resulting damage through posture, the game's callback and the buffs of both sides.
 * Attributes are read through the damager's attack and target sides, and the attacker may be
 * missing.
 */
#include "actor/ConfigUtil.h"
#include "battle/combat/ActorHit.h"
#include "battle/combat/DamageMath.h"
#include "framework/module/AFrameworkModule.h"

// The value of an ActorHit. The order of the products is part of the rules, as each one is truncated.

namespace morvane {

using namespace DamageMath;

FFloat ActorHit::AttackerAttr(EAttrType type) const {
    // A missing attacker counts as 0, so IsDodged then works with the target's full dodge.
    return m_pAttacker ? m_Damager.m_AttackSide.GetAttr(SheetOf(*m_pAttacker), type) : FFloat::zero;
}

FFloat ActorHit::TargetAttr(EAttrType type) const { return m_Damager.m_TargetSide.GetAttr(SheetOf(m_Target), type); }

bool ActorHit::IsDodged() {
    const int divisor = ConfigUtil::HitCoefficient.K1;
    if (m_Param.damageType != EDamageType::AttackDamage || divisor == 0) return false;
    // A target whose own sheet gives no dodge cannot dodge, whatever the target side would add.
    if (SheetOf(m_Target).GetAttr(EAttrType::Dodge) == 0) return false;

    const FFloat lead = TargetAttr(EAttrType::Dodge) - AttackerAttr(EAttrType::HitTarget);
    // With a K1 of 20000 the rate is 2, so a lead of 0.5 gives 0.5 / 2 * 10000, a chance of 2500
    // in ten thousand.
    return m_Damager.Roll(Cut(lead.ToFloat() / RateOf(divisor) * WholeRate));
}

// ---- From the terms to the value

int ActorHit::CalcValue() {
    const BattleFrameDamage& param = m_Param;
    FFloat base = m_Damager.CalcPreDamageValue(
        m_pAttacker, &m_Target, param.damageGroups, param.attrTypes, param.valueTypes, param.propertValues);
    const FFloat limit = m_Damager.CalcPreDamageValue(m_pAttacker, &m_Target, param.limitDamageGroups,
        param.limitAttrTypes, param.limitValueTypes, param.limitPropertValues);
    // Only stored here; the value returned below is not yet capped.
    m_nLimit = CeilOf(limit + param.limitFixedDamage);

    // Must come before the next two lines, so that both the recorded base and the least value
    // include the reaction.
    m_bCampReaction = m_Damager.ApplayCampReaction(param, m_pAttacker, &m_Target, base);
    m_Factors.base = base;
    const FFloat least = base * ConfigUtil::ConstMinHurt;

    switch (param.damageType) {
    case EDamageType::AttackDamage:
    // The floor applies before the fixed amount is added. With a base of 1000, a ConstMinHurt of
    // 0.05, a harm of 20 and a fixed 10, the result is 50 + 10 = 60.
    case EDamageType::MagicDamage: return CeilOf(FMath::Max(CalcHarm(base), least) + param.fixedDamage);
    case EDamageType::Cure:
    case EDamageType::Shield: return CeilOf(FMath::Max(base, least) + param.fixedDamage);
    // Sp ignores the base, and returns the integer directly instead of passing it through a float.
    case EDamageType::Sp: return param.fixedDamage;
    default: return CeilOf(param.fixedDamage);
    }
}

FFloat ActorHit::CalcHarm(FFloat base) {
    DamageFactors& f = m_Factors;
    // These factors need both sheets. Without an attacker only the spread is set, and the others
    // keep what m_Factors already holds.
    if (m_pAttacker) {
        // The physical pair serves magic too.
        f.deepen = 1 + AttackerAttr(EAttrType::PhysicDamageDeepen) - TargetAttr(EAttrType::PhysicDamageDerate);
        // Must run before the critical roll, which reads the m_bBlocked that is set here.
        f.block = RollBlock();
        f.critical = m_Damager.CalcCrilFire(m_bCritical, m_pAttacker, &m_Target, m_bBlocked, m_Param.citical_fire);
        f.defence = CalcDefence();
        f.thorn = CalcThorn();
        f.career = CalcCareer();
    }
    f.spread = m_Game.GetRamdom(ConfigUtil::ConstDef1, ConfigUtil::ConstDef2);

    return base * f.defence * f.thorn * f.deepen * f.critical * f.block * f.spread * f.career;
}

// K1 and K2 are added to the two attributes, K3 scales their ratio, K4 is the least chance and K5 the factor.
FFloat ActorHit::RollBlock() {
    constexpr FFloat LeastBreak = 0.01f;
    const DamageCoefficientParam& coefficient = ConfigUtil::BlockCoefficient;
    const ActorParameter &attacker = SheetOf(*m_pAttacker), &target = SheetOf(m_Target);

    const FFloat block = m_Damager.CalcBaseAttr(&target, EAttrType::Block, false) + coefficient.GetKRate(1);
    const FFloat breakBlock = m_Damager.CalcBaseAttr(&attacker, EAttrType::BreakBlock, true) + coefficient.GetKRate(2);
    // Block 300 against break 600, with their constants included, and a K3 rate of 0.2 give 0.5 *
    // 0.2 = 0.1, or 1000 in ten thousand. A divisor close to 0 would blow up the ratio, so the
    // ratio part is 0 then.
    FFloat chance = FMath::Abs(breakBlock) > LeastBreak ? block / breakBlock * coefficient.GetKRate(3) : FFloat::zero;
    chance += attacker.GetBuffAttr(EBuffAttrType::BreakBlock, 0) - target.GetBuffAttr(EBuffAttrType::Block, 0);

    m_bBlocked = m_Damager.Roll(ToChance(FMath::Max(chance, coefficient.GetKRate(4))));
    return m_bBlocked ? FFloat(coefficient.GetKRate(5)) : FFloat::one;
}

// attack / (attack + defence), but 0 against a target that has no defence of its own.
FFloat ActorHit::CalcDefence() const {
    constexpr FFloat LeastDefence = 0.001f;
    const DamageCoefficientParam& coefficient = ConfigUtil::DerateDamageCoefficient;

    const FFloat attack = AttackerAttr(EAttrType::Attack) * coefficient.GetKRate(1);
    const FFloat defence = TargetAttr(EAttrType::Defense) * coefficient.GetKRate(2);
    auto ownDefence = [&] { return m_Damager.CalcBaseAttr(&SheetOf(m_Target), EAttrType::Defense, false); };
    // The target has defence of its own, but what the target side reads is down to nothing, so the
    // whole attack passes.
    if (defence <= LeastDefence && ownDefence() * coefficient.GetKRate(2) > LeastDefence)
        return 1; // buffs have broken it

    // Attack 300 against defence 100 gives a ratio of 3 and a factor of 1 - 1/4 = 0.75. Without
    // defence the ratio is 0 and so is the factor, which leaves CalcValue's least value to decide.
    const FFloat ratio = FMath::Abs(defence) > LeastDefence ? attack / defence : FFloat::zero;
    return 1 - FFloat::one / (1 + ratio);
}

// Penetration against resistance. The attacker's side reads both.
FFloat ActorHit::CalcThorn() const {
    const bool isMagic = m_Param.damageType == EDamageType::MagicDamage;
    const int divisor = (isMagic ? ConfigUtil::MagicThornCoefficient : ConfigUtil::PhysicThornCoefficient).K1;
    if (divisor == 0) return 1;

    const FFloat thorn = AttackerAttr(isMagic ? EAttrType::MagicThorn : EAttrType::PhysicThorn);
    const FFloat derate =
        m_Damager.CalcAttr(&SheetOf(m_Target), isMagic ? EAttrType::MagicDerate : EAttrType::PhysicDerate, true);
    // The divisor is K1 itself, not a rate as in IsDodged: thorn 500, derate 200 and a K1 of 1000
    // give 1.3.
    return 1 + (thorn - derate) / divisor;
}

FFloat ActorHit::CalcCareer() const {
    constexpr FFloat Most = 1.5f;
    // Needs an attacker. An advantage of 2000 gives 1.2, and one of 8000 is held at 1.5; there is
    // no lower bound.
    const int advantage = SheetOf(*m_pAttacker).GetCareerCoefficient(SheetOf(m_Target).GetCareerID());
    return FMath::Min(1 + RateOf(advantage), Most);
}

// ---- From the damage to what the target takes

int ActorHit::AdjustHarm() {
    // Written back to the attack, because WearPosture reads it too.
    m_Attack.damage_power = FMath::Max(m_Attack.damage_power, 0);

    int value = SheetOf(m_Target).HasPosture() ? WearPosture() : RoundOf(m_nDamage * m_Attack.damage_power);
    // The game sees the value after posture but before the damage buffs, which work on whatever it
    // leaves.
    m_Damager.AskDamageValue(m_Param.damageType, m_pAttacker, &m_Target, value);
    return std::max(ApplyDamageBuffs(value), 0); // a reduction larger than the damage does not heal
}

// The posture takes its share of the damage. Returns the rest.
int ActorHit::WearPosture() {
    auto withBuff = [this](EBuffAttrType type, int value) {
        return m_pAttacker ? SheetOf(*m_pAttacker).GetBuffAttr(type, value).ToInt() : value;
    };
    const FFloat share = PoolsOf(m_Target).posture_damage_rate;

    // The wear leaves out damage_power and is at least 1 before buffs. Damage 1000, a share of
    // 0.25 and a ConversionRatio of 0.5 wear off 125; at a power of 1 the target is left with 750.
    const int wear = std::max(CeilOf(m_nDamage * share * ConfigUtil::ConversionRatio), 1);
    SheetOf(m_Target).DropPosture(withBuff(EBuffAttrType::PostureDamage, wear));
    return withBuff(EBuffAttrType::PostureThornDamage, RoundOf(m_nDamage * m_Attack.damage_power * (1 - share)));
}

int ActorHit::ApplyDamageBuffs(int value) const {
    // Reads `value` as it stands at each call, so the steps build on each other and their order
    // matters. From 1000, a deepen rate of 0.2 makes 1200; a derate of 0.1 plus 30 then takes 150
    // off, leaving 1050.
    auto changeBy = [&value](const ActorParameter& sheet, EBuffAttrType type, ActorParameter::InputValues extras) {
        return (sheet.GetBufferRate(type, extras) * value + sheet.GetBufferValue(type, extras)).ToInt();
    };

    if (m_pAttacker) {
        using enum EBuffAttrType;
        const ActorParameter& sheet = SheetOf(*m_pAttacker);
        const ActorParameter::InputValues extras = m_Damager.m_AttackSide.Extras();

        value = sheet.GetBuffAttr(ExternDamage, value, extras).ToInt();
        // Without such a buff nothing based on max_hp may be added.
        if (sheet.GetBufferValue(ExternHpDamage, extras) != 0 || sheet.GetBufferRate(ExternHpDamage, extras) != 0)
            value = WrapAdd(value, sheet.GetBuffAttr(ExternHpDamage, PoolsOf(m_Target).max_hp, extras).ToInt());
        value = WrapAdd(value, changeBy(sheet, DamageDeepen, extras));
    }
    return WrapSub(value, changeBy(SheetOf(m_Target), EBuffAttrType::DamageDerate, m_Damager.m_TargetSide.Extras()));
}

}
