/*
 * Applies a finished value to the target as an SP change, a shield, a heal or damage, and carries
 * out what follows from it: life steal, reflection, damage sharing, SP gains and kill rewards.
 * DoFinalValueDamage and DoPassedDamage build a FinalValue for one hit, and Apply picks the branch
 * from the damage type. Damage appended in the damager is used up by the first Apply. The order
 * within Harm matters: the attacker's returns come first, then the protector's share, then the
 * target's loss, and the kill reward only after the remaining HP is known.
 */
#include "battle/combat/FinalValue.h"

#include "actionstate/ActionState.h"
#include "actor/ConfigUtil.h"
#include "battle/combat/actors/GameActorAgent.h"
#include "battle/combat/BattleStatus.h"
#include "battle/combat/DamageMath.h"
#include "battle/rules/stats/BattleStats.h"
#include "core/Variables.h"
#include "engine/base/Scoped.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BuffUtil.h"
#include "skill/SkillInformation.h"

namespace morvane {

using namespace DamageMath;

int BattleDamager::DoFinalValueDamage(const BattleFrameDamage& frameDamager, const ActorAttackData& attackData,
    BattleDamage& hitDamage, Actor* pAttacker, Actor* pTarget, int finalAdjustValue, int limitFinalValue,
    uint32_t hit_part_body, bool bImmune, int preFinalAdjustValue, bool bSpRecCheck) {
    if (!pTarget) return 0;
    // The values are matched to the fields by position, so reordering the public fields of
    // FinalValue breaks this call. canInterrupt is left to its initialiser, which needs the target
    // to be set before it.
    FinalValue step{*this, frameDamager, attackData, hitDamage, pAttacker, *pTarget, limitFinalValue, hit_part_body,
        bImmune, preFinalAdjustValue, bSpRecCheck};
    return step.Apply(finalAdjustValue);
}

int BattleDamager::DoPassedDamage(BattleDamage& hitDamage, Actor* pAttacker, Actor* pTarget, int value) {
    if (!pTarget || !pTarget->IsAlive()) return 0;

    // What the AI adds to the value of a hit is not for those who share it.
    const Scoped noAppend(m_nAppendDamageValue, 0);
    // The hit's attacker and target are replaced only for the duration of this call, so an outer
    // hit finds its own again afterwards.
    const Scoped attacker(m_pHitAttacker, pAttacker), target(m_pHitTarget, pTarget);
    // The fields that are not named keep their defaults, so shared damage has no limit and no
    // immunity.
    FinalValue step{.damager = *this, .hit = hitDamage, .attacker = pAttacker, .target = *pTarget};
    const int applied = step.Apply(value);
    // Apply leaves a target without HP alive, so the kill has to follow here.
    if (PoolsOf(*pTarget).hp <= 0 && pTarget->GetWorld()) pTarget->SetKilled(true);
    return applied;
}

int FinalValue::Apply(int value) {
    // Taken before the appended damage is added: a hit of 100 with 30 appended harms for 130, but
    // life steal and reflection are based on 100.
    const int returnedValue = valueForReturns != 0 ? valueForReturns : value;
    // The exchange empties the stored amount before anything else happens, so further hits set off
    // by this one cannot add it again.
    value = WrapAdd(value, std::exchange(damager.m_nAppendDamageValue, 0));

    const EDamageType type = hit.damageType;
    if (type == EDamageType::Sp || type == EDamageType::Shield || type == EDamageType::Cure)
        damager.AskDamageValue(type, attacker, &target, value);
    if (type == EDamageType::Sp) return ChangeSp(value);
    if (type == EDamageType::Shield) return AddShield(value);
    if (type == EDamageType::Cure) return Heal(value);

    // Immunity is looked at only now, so it stops damage but not SP changes, shields or heals.
    if (!isImmune) return Harm(value, returnedValue);
    Pop(BattleDamager::ImmuneText);
    return 0;
}

bool FinalValue::CanInterrupt() const { return !target.GetSkill() || target.GetSkill()->CanInterrupt(); }

// ---- SP and shields

int FinalValue::ChangeSp(int value) {
    value = Cap(value);
    if (value > 0) SheetOf(target).AppendSP(value, PostsEvents(), damager.Box(hit));
    else SheetOf(target).DoSpCost(-std::max(value, -INT32_MAX), PostsEvents(), damager.Box(hit));
    return value;
}

// The coefficient multiplies a shield that is given, and divides one that is taken away.
int FinalValue::AddShield(int value) {
    if (!canInterrupt) return value;

    value = Cap(value);
    // With a coefficient worth 2, a shield of 100 becomes 200 and a removal of -100 becomes -50. A
    // coefficient of zero skips the step, which also avoids dividing by it. The product is formed
    // in 64 bits because two 32-bit factors may overflow.
    if (const int coefficient = param.shieldDamageCoefficient; coefficient != 0)
        value = Cut(value > 0 ? RateOf(int64_t{value} * coefficient) : static_cast<float>(value) / RateOf(coefficient));
    SheetOf(target).AppendShield(value);
    return value;
}

static void GainSpOfHit(
    Actor& actor, std::span<const uint8_t> types, std::span<const int32_t> values, int coefficient) {
    if (types.empty() || types.size() != values.size()) return;

    const ActorRuntimeParameter& pools = PoolsOf(actor);
    float sum = 0;
    // Gains of all kinds add up before the coefficient applies: 10 as a value plus 0.05 of a
    // maximum of 200 makes 20, and a coefficient worth 1.5 raises it to 30. SP is appended only
    // after the loop, so each entry sees the same current SP.
    for (size_t i = 0; i < types.size(); ++i) {
        const auto type = static_cast<ESpGainType>(types[i]);
        if (type == ESpGainType::Value) sum += static_cast<float>(values[i]);
        if (type == ESpGainType::MaxRate) sum += RateOf(WrapMul(pools.max_sp, values[i]));
        if (type == ESpGainType::CurRate) sum += RateOf(WrapMul(pools.sp, values[i]));
    }
    SheetOf(actor).AppendSP(Cut(sum * RateOf(coefficient)), true, Variable1());
}

void BattleDamager::DoSpRecDamage(
    const BattleFrameDamage& frameDamager, BattleDamage&, Actor* pAttacker, Actor* pTarget, int) {
    // The attacker gains first. If it is also the target, rates of the current SP in the second
    // call include that gain.
    if (pAttacker)
        GainSpOfHit(*pAttacker, frameDamager.attackGainSpType, frameDamager.attackGainSpValue,
            SheetOf(*pAttacker).GetAttackSpcCoefficient());
    if (pTarget)
        GainSpOfHit(*pTarget, frameDamager.targetGainSpType, frameDamager.targetGainSpValue,
            SheetOf(*pTarget).GetHittedSpcCoefficient());
}

// ---- Healing

int FinalValue::Heal(int value) {
    if (canInterrupt) {
        // The factor comes before the limit, so a heal of 100 with a factor of 1.5 and a limit of
        // 120 restores 120.
        value = Cap((value * RollHealFactor()).ToInt());
        SheetOf(target).AppendHP(value, PostsEvents(), damager.Box(hit));
    }
    // SP is granted even if the target could not take the heal.
    if (grantsSp) damager.DoSpRecDamage(param, hit, attacker, &target, value);
    return value;
}

static bool HealsByMaxHp(const BattleFrameDamage& param) {
    const size_t count = param.attrTypes.size();
    // The lists are read by the same index, so unequal lengths count as no such term.
    if (param.valueTypes.size() != count || param.propertValues.size() != count) return false;

    for (size_t i = 0; i < count; ++i)
        if (param.attrTypes[i] == IndexOf(EAttrType::MaxHp) &&
            static_cast<EValueType>(param.valueTypes[i]) == EValueType::Rate)
            return true;
    return false;
}

FFloat FinalValue::RollHealFactor() {
    FFloat factor = 1;
    // CheckCrilFire returns false without an attacker, so the healer can be dereferenced inside.
    if (damager.CheckCrilFire(attacker, &target, hit.bBlock, param.citical_fire)) {
        const ActorParameter* healer = &SheetOf(*attacker);
        const FFloat critical =
            damager.CalcAttr(healer, EAttrType::CritRange, true) + damager.CalcAttr(healer, EAttrType::Crit, true);
        // A heal with a rate of MaxHp uses the first coefficient, any other the second.
        factor += critical * ConfigUtil::CureCoefficient.GetKRate(HealsByMaxHp(param) ? 1 : 2);
    }

    auto bonusOf = [](Actor* actor, EBuffAttrType type) {
        return actor && SheetOf(*actor).HasBuffAttr(type) ? SheetOf(*actor).GetBuffAttr(type, 0) : FFloat::zero;
    };
    // Bonuses add to the critical part instead of multiplying it: 1 + 0.4 + 0.1 gives a factor of
    // 1.5.
    factor += bonusOf(attacker, EBuffAttrType::CurveHP) + bonusOf(&target, EBuffAttrType::HitCurveHP);
    return FMath::Max(factor, 0); // debuffs can cancel a heal, but not turn it into damage
}

// ---- Damage

int FinalValue::Harm(int value, int returnedValue) {
    const BattleStatus* status = damager.m_pStatus.Get();
    // This invincibility holds even for damage with bIngoreInvincible; that flag only lifts the
    // one of the whole side, tested below.
    if ((status && status->IsInvincible(target.GetActorType())) || BuffUtil::IsInvincible(&target)) {
        Pop(BattleDamager::InvincibleText);
        return value;
    }
    if (auto* agent = As<GameActorAgent>(target.GetActorAgent())) agent->SetFrameDamage(hit);
    if (IsSideInvincible() && !param.bIngoreInvincible) {
        Pop(BattleDamager::ImmuneText);
        return value;
    }

    // Done before the target loses HP, so a killing hit also steals life and is reflected. The
    // value used here is neither limited nor reduced by a protector.
    if (attacker && attacker->IsAlive()) ReturnToAttacker(returnedValue);
    // A negative loss would raise HP or shields without limit.
    value = std::max(PassToProtector(Cap(value)), 0);

    // A critical hit is reported as a change of Crit instead of one of HP.
    const int lost = SheetOf(target).DoHpDrop(
        value, bodyPart, PostsEvents() && !hit.bCril, damager.Box(hit), false, !param.shieldDamageDisregard);
    if (grantsSp) damager.DoSpRecDamage(param, hit, attacker, &target, lost);
    // The HP is read after the drop, and the target is not yet marked as killed at this point.
    if (attacker && PoolsOf(target).hp <= 0) RewardKill();

    if (AFrameworkModule* game = hit.bCril ? damager.GetGameModule() : nullptr)
        log::Guard(game->Type().name,
            [&] { game->OnActorAttrChange(&target, EAttrType::Crit, lost, lost, false, damager.Box(hit)); });
    if (!canInterrupt) Pop(BattleDamager::UnmovedText);
    return lost;
}

bool FinalValue::IsSideInvincible() const {
    const BattleStatus* status = damager.m_pStatus.Get();
    if (!status) return false;
    // Group 0 is checked against the player's settings, every other group against the monsters'.
    if (target.GetAttackGroup() == 0)
        return status->IsInvincible(EActorType::Player) || BattleStatus::bInvincible_Player;
    return status->IsInvincible(EActorType::Monster) || BattleStatus::bInvincible_Enemy;
}

// Life steal, then reflection.
void FinalValue::ReturnToAttacker(int value) {
    auto shareOf = [value](const ActorParameter& sheet, EBuffAttrType type) {
        // The share is cut to an integer, so a rate of 0.1 returns 5 of 50 but nothing of 9.
        return sheet.HasBuffAttr(type) ? (sheet.GetBuffAttr(type, 0) * value).ToInt() : 0;
    };

    ActorParameter& sheet = SheetOf(*attacker);
    if (const int stolen = shareOf(sheet, EBuffAttrType::AbsorbHP); stolen > 0) sheet.AppendHP(stolen);
    // The loss goes straight to the attacker's sheet instead of through Apply, so reflected damage
    // is not reflected again here.
    if (const int reflected = shareOf(SheetOf(target), EBuffAttrType::ReverseDamage); reflected > 0)
        sheet.DoHpDrop(reflected);
}

// The giver of the target's ProtectLink buff takes a share while it lives. Returns the rest.
int FinalValue::PassToProtector(int value) {
    if (!target.HasBuffEffect(EBuffEffectBit::ProtectLink)) return value;
    const int share = SheetOf(target).GetBuffAttr(EBuffAttrType::ProtectLink, value).ToInt();
    if (share < 1) return value;

    // The first link whose giver lives pays the whole share, and later links pay nothing. Without
    // a living giver the target bears the full value.
    for (const auto& [id, buff] : target.GetActorAgent()->GetBufferData()) {
        Actor* protector = buff->HasEffect(EBuffEffectBit::ProtectLink) ? buff->FindLivingGiver(target) : nullptr;
        if (!protector) continue;
        SheetOf(*protector).DoHpDrop(share);
        // Leaving at once also means that the walk over the buffs does not go on after the
        // protector's loss.
        return WrapSub(value, share);
    }
    return value;
}

void FinalValue::RewardKill() {
    ActorParameter& sheet = SheetOf(*attacker);
    if (sheet.HasBuffAttr(EBuffAttrType::KilledGrowHP)) {
        const int growth = sheet.GetBuffAttr(EBuffAttrType::KilledGrowHP, PoolsOf(*attacker).hp).ToInt();
        if (growth > 0 && attacker->IsAlive()) sheet.AppendHP(growth);
        // The count is reset whenever the attacker has the buff, even if it gained no HP.
        if (attack.attack_action_state) attack.attack_action_state->ResetDoCnt();
    }

    // Set before the hit is boxed below, so that what goes along with the SP gain already shows
    // the kill.
    hit.bKilled = true;
    if (grantsSp) sheet.AppendSP(SheetOf(target).GetAttackerKillSpecValue(), true, damager.Box(hit));
}

}
