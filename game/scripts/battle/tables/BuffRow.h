#pragma once

#include "actor/attributes/AttrTypes.h"
#include "skill/buff/GlobalBufferState.h"

namespace morvane {

// One buff, as the game's table describes it. Times are seconds.
//
// An attribute entry counts once for each tick so far: leave `interval` out for a constant one. Entries for CurHp and
// InitSp, steals and transfers act once, whenever their own buff ticks or is given again. A steal has returned what it
// took when the end events run.
struct BuffRow : IContextData {
    struct Attribute {
        EBuffAttrType type = EBuffAttrType::Attack;
        int32_t value = 0;
        EValueType valueType = EValueType::Value;
        int32_t giverValue = 0; // what the giver of a transfer loses
        FIELDS(type, value, valueType, giverValue)
    };
    struct Condition {
        EBuffActiveType type = EBuffActiveType::None;
        int32_t value = 0;
        FIELDS(type, value)
    };

    uint32_t id = 0; // set from its key in the table
    std::string name;
    bool isTold = false; // whether Story prints it
    EBuffType buffType = EBuffType::Buff;
    float duration = 0, interval = 0;      // an interval lasts whole frames, so a short one ticks less often
    bool instant = false, dieKeep = false; // the effect Revive needs dieKeep
    int32_t maxLayer = 1;                  // above 1, giving it again adds a layer; otherwise that replaces it
    uint32_t group = 0;
    int32_t priority = 0;
    uint32_t dispelLevel = 0;
    int32_t hitFinish = 0, attackFinish = 0;
    std::vector<Condition> waitsFor;

    // A key of the table of damages, which also has the heals and shields. It is dealt at each tick, or once if the
    // buff has no interval.
    uint32_t tickDamageID = 0;
    const IContextData* tickDamage = nullptr; // the row of tickDamageID
    std::vector<Attribute> attributes;
    std::vector<EBuffEffectBit> effects;
    std::vector<EBuffEffectBit> wards; // it refuses `wardCount` buffs with one of these effects
    int32_t wardCount = 0;

    BufferState::EventIds startEvents, tickEvents, endEvents; // keys of the table of events
    std::string effect, slot, material;                       // how it is shown on the actor
    FIELDS(name, isTold, buffType, duration, interval, instant, dieKeep, maxLayer, group, priority, dispelLevel,
        hitFinish, attackFinish, waitsFor, tickDamageID, attributes, effects, wards, wardCount, startEvents, tickEvents,
        endEvents, effect, slot, material)

    // Returns a new buff, which the caller owns. Giver and parameter may be null.
    BufferState* Create(
        AFrameworkBase& framework, uint32_t level, const AWorldNode* giver, const IBuffParam* param) const;
};

// A buff of a whole team. With conditions, but neither a camp nor a career among them, it changes no attributes.
struct TeamBuffRow : IContextData {
    struct Condition {
        EGlobalBuffMatchType type = EGlobalBuffMatchType::None;
        int32_t value = 0;
        FIELDS(type, value)
    };

    std::string name;
    std::vector<uint32_t> buffs; // keys of the table of buffs; each needs a duration
    std::vector<Condition> conditions;
    uint32_t maxLayer = 0, quality = 0;
    int32_t entryDamage = 0; // the HP that each member loses when it joins the battle
    FIELDS(name, buffs, conditions, maxLayer, quality, entryDamage)
};

}
