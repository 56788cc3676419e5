/*
 * Works out a base value from a list of terms, and the chance and multiplier of a critical hit.
 * CalcPreDamageValue turns each entry into a DamageTerm and reads it from the attacker, the target
 * or the attacker's team. CalcCrilFire relies on CheckCrilFire for the roll, so one call of it
 * rolls once. Attributes are read through the HitSide members, whose extras and multipliers must
 * be set up for the hit beforehand.
 */
#include "actor/ActorWalk.h"
#include "actor/AttackFrameUtil.h"
#include "actor/ConfigUtil.h"
#include "battle/combat/BattleDamager.h"
#include "battle/combat/DamageMath.h"

// The parts of the damage formula that a BattleDamager also offers on their own: the base value and the critical hit.

namespace morvane {

using namespace DamageMath;

namespace {

struct DamageTerm {
    EAttrType attribute;
    bool isAmount; // otherwise `value` is a rate of the attribute
    int32_t value;

    FFloat Read(const HitSide& side, Actor& actor) const {
        // A rate is multiplied before it is divided: an attribute of 500 with a value of half
        // WAN_VALUE reads as 250.
        return isAmount ? FFloat(value) : side.GetAttr(SheetOf(actor), attribute) * value / CommonUtility::WAN_VALUE;
    }
};

template<class Visit> void ForEachTeamMember(const Actor& attacker, Visit visit) {
    ForEachActor(attacker.GetWorld(), [&](Actor& actor) {
        if (actor.IsCanLogic() && AttackFrameUtil::CU_IsFriend(&attacker, &actor)) visit(actor);
    });
}

// The count is taken in the same walk as the sum, so the average covers exactly the members that
// were read.
FFloat TeamAverageOf(const DamageTerm& term, const HitSide& side, const Actor& attacker) {
    FFloat sum;
    int count = 0;
    ForEachTeamMember(attacker, [&](Actor& member) {
        sum += term.Read(side, member);
        ++count;
    });
    return sum / count;
}

int TeamTopOf(const DamageTerm& term, const HitSide& side, const Actor& attacker) {
    // Starting from 0 means that a team whose readings are all negative yields 0. Each reading is
    // cut to an integer before the comparison.
    int top = 0;
    ForEachTeamMember(attacker, [&](Actor& member) { top = std::max(top, term.Read(side, member).ToInt()); });
    return top;
}

}

FFloat BattleDamager::CalcPreDamageValue(Actor* pAttacker, Actor* pTarget,
    std::span<const EDamageValueType> damageGroups, std::span<const uint32_t> attrTypes,
    std::span<const uint32_t> valueTypes, std::span<const int32_t> propertValues) const {
    using enum EDamageValueType;
    const size_t count = damageGroups.size();
    // The four lists describe the same terms by index, so a difference in length voids the whole
    // value instead of dropping single terms.
    if (attrTypes.size() != count || valueTypes.size() != count || propertValues.size() != count) return 0;

    FFloat total;
    for (size_t i = 0; i < count; ++i) {
        const auto attribute = static_cast<EAttrType>(std::min<size_t>(attrTypes[i], BuffAttrCount));
        const DamageTerm term{attribute, static_cast<EValueType>(valueTypes[i]) == EValueType::Value, propertValues[i]};
        const EDamageValueType owner = damageGroups[i];

        // Read before the check for an attacker, so the target's terms count even in a hit that
        // has none.
        if (owner == Target && pTarget) total += term.Read(m_TargetSide, *pTarget);
        if (!pAttacker) continue;
        if (owner == Attacker) total += term.Read(m_AttackSide, *pAttacker);
        if (owner == TeamAverage) total += TeamAverageOf(term, m_AttackSide, *pAttacker);
        // This makes the order of the entries matter: an attacker term of 100, a team top of 80
        // and another attacker term of 20 end at 100, not 200.
        if (owner == TeamTop) total = TeamTopOf(term, m_AttackSide, *pAttacker); // replaces the terms before it
    }
    return total;
}

bool BattleDamager::CheckCrilFire(Actor* pAttacker, Actor* pTarget, bool bBlockedRate, bool CiticalFire) {
    // A blocked hit is ruled out before the forced critical is looked at, so CiticalFire cannot
    // override a block.
    if (!pAttacker || !pTarget || bBlockedRate) return false;
    if (CiticalFire) return true;

    const FFloat lead = m_AttackSide.GetAttr(SheetOf(*pAttacker), EAttrType::CritRate) -
        m_TargetSide.GetAttr(SheetOf(*pTarget), EAttrType::ResistCrit);
    int chance = (lead * CommonUtility::WAN_VALUE).ToInt();
    // With a K2 of 1200, a chance of 300 becomes a quarter of WholeRate. A K2 of zero leaves the
    // chance unscaled.
    if (const int divisor = ConfigUtil::CriticalCoefficient.K2; divisor != 0)
        chance = Cut(static_cast<float>(chance) / static_cast<float>(divisor) * WholeRate);
    return Roll(chance);
}

FFloat BattleDamager::CalcCrilFire(bool& bCril, Actor* pAttacker, Actor* pTarget, bool bBlockedRate, bool CiticalFire) {
    // A factor of 1 leaves the damage unchanged. bCril is not written on this path, so the caller
    // has to initialise it.
    if (!pAttacker || !pTarget) return 1;
    bCril = CheckCrilFire(pAttacker, pTarget, bBlockedRate, CiticalFire);
    if (!bCril) return 1;

    FFloat bonus = m_AttackSide.GetAttr(SheetOf(*pAttacker), EAttrType::CritRange) -
        m_TargetSide.GetAttr(SheetOf(*pTarget), EAttrType::ResistanceCrit);
    if (const int divisor = ConfigUtil::CriticalCoefficient.K3; divisor != 0) bonus /= divisor;
    // Crit is added after the division, so K3 does not scale it: (600 - 100) / 1000 + 1.5 gives a
    // factor of 2.
    return bonus + m_AttackSide.GetAttr(SheetOf(*pAttacker), EAttrType::Crit);
}

}
