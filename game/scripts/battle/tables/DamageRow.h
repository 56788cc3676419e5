#pragma once

#include "actor/attributes/AttrTypes.h"
#include "battle/combat/DamageParams.h"

namespace morvane {

// One way to harm, heal or shield, as the game's table describes it. Rates and chances are ten-thousandths.
struct DamageRow : IContextData {
    struct Term {
        EDamageValueType owner = EDamageValueType::Attacker;
        EAttrType attribute = EAttrType::Attack;
        int32_t rate = 10000;
        FIELDS(owner, attribute, rate)
    };

    struct Buff {
        uint32_t id = 0, chance = 10000;
        FIELDS(id, chance)
    };

    uint32_t id = 0; // set from its key in the table
    std::string name;
    EDamageType damageType = EDamageType::AttackDamage;
    uint32_t elements = 0;   // a bit for each EElementType
    std::vector<Term> terms; // their sum goes through the damage formula
    int32_t amount = 0;      // added to the formula's result
    std::vector<Buff> buffs; // for the target
    uint32_t event = 0;      // a key of the table of events, fired on the target
    FIELDS(name, damageType, elements, terms, amount, buffs, event)

    void Index(); // call it after a change of the terms or the buffs
    void Fill(BattleFrameDamage& damage) const;

private:
    // The terms and buffs as parallel lists, which a BattleFrameDamage points into.
    std::vector<EDamageValueType> m_vOwners;
    std::vector<uint32_t> m_vAttributes, m_vValueTypes, m_vBuffIDs, m_vBuffChances;
    std::vector<int32_t> m_vRates;
};

}
