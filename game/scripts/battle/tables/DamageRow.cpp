/*
 * Prepares a damage row for battle: Index splits its terms and buffs into parallel lists once, and
 * Fill hands these to each damage dealt.
 */
#include "battle/tables/DamageRow.h"

#include "battle/tables/Columns.h"

namespace morvane {

void DamageRow::Index() {
    TakeColumn(m_vOwners, terms, &Term::owner);
    TakeColumn(m_vAttributes, terms, &Term::attribute);
    TakeColumn(m_vRates, terms, &Term::rate);
    // Every term is a rate, so three terms give three equal entries, which keeps this list as long
    // as its neighbours.
    m_vValueTypes.assign(terms.size(), static_cast<uint32_t>(EValueType::Rate));

    TakeColumn(m_vBuffIDs, buffs, &Buff::id);
    TakeColumn(m_vBuffChances, buffs, &Buff::chance);
}

void DamageRow::Fill(BattleFrameDamage& damage) const {
    damage.damage_fire = true;
    damage.damageID = id;
    damage.damageType = damageType;
    damage.damageElements = elements;

    // Index may move these lists, so don't call it while a filled damage is in use.
    damage.damageGroups = m_vOwners;
    damage.attrTypes = m_vAttributes;
    damage.valueTypes = m_vValueTypes;
    damage.propertValues = m_vRates;
    damage.fixedDamage = amount;

    damage.buffs = m_vBuffIDs;
    damage.buffsProbability = m_vBuffChances;
    damage.eventID = event;
}

}
