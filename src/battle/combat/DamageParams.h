#pragma once

#include "actor/HitRecords.h"
#include "battle/combat/BattleDamage.h"

#include <optional>
#include <span>

// The records through which the game describes a hit. Their lists point into the game's table rows, which outlive the
// battle; an empty list counts as absent.

namespace morvane {

// Whose attribute a term of the formula reads. The last two read the attacker's team.
enum class EDamageValueType : uint8_t { Attacker = 0, Target = 1, TeamAverage = 2, TeamTop = 3 };

// How one hit deals its damage. Rates are ten-thousandths.
struct BattleFrameDamage {
    static const BattleFrameDamage DEF; // all zero, unlike a cleared record

    // ---- Set by the damager

    const IContextData* skillDamage = nullptr; // the row to fill it from
    Ref<StateParam> pAttackStateParam;         // the skill or buff that attacks
    ESkillType skillType{};
    uint32_t skillLevel = 0;        // also the level of the buffs that it gives
    int32_t frame_attack_index = 0; // among the hits of one attack frame, from 1
    bool buffDamageCall = false;    // it is the tick of a buff, which the next three describe
    EBuffType buffDamageType = EBuffType::None;
    uint32_t buffDamageGroup = 0, buffDamageGroupType = 0;

    // ---- What it is

    uint32_t damageID = 0, damageGroupID = 0;
    uint8_t effectDamageLevel = 0;
    EDamageType damageType = EDamageType::AttackDamage;
    uint32_t damageElements = 0;  // a bit for each EElementType
    bool damage_fire = false;     // without it, the hit does nothing to an actor
    int32_t damage_fire_rate = 0; // for the game's own roll of that
    bool citical_fire = false;    // always critical, unless it is blocked
    bool shieldDamageDisregard = false;
    bool bIngoreInvincible = false;      // passes the invincibility of a whole side
    int32_t shieldDamageCoefficient = 0; // scales a Shield; 0 does not

    // ---- Its base value, and its cap if that comes to at least 1: sums of terms in parallel lists, plus a fixed
    // amount

    std::span<const EDamageValueType> damageGroups, limitDamageGroups;
    std::span<const uint32_t> attrTypes, limitAttrTypes;   // EAttrType
    std::span<const uint32_t> valueTypes, limitValueTypes; // EValueType: an amount, or a rate of the attribute
    std::span<const int32_t> propertValues, limitPropertValues;
    int32_t fixedDamage = 0, limitFixedDamage = 0;

    // Added to the base value, or scaling it.
    std::span<const uint32_t> campReactionValueTypes; // EValueType
    std::span<const int32_t> campReactionValues;

    // For each buff group that the target has: a change of the damage, and a buff with its chance. All four lists must
    // be set, but the last three may be shorter.
    std::optional<std::span<const uint32_t>> searchTypeGroupIDs, extraBuffIds, extraBuffProbabilitys;
    std::optional<std::span<const int32_t>> extraDamageChanges;

    // ---- What follows a hit

    std::span<const uint8_t> attackGainSpType, targetGainSpType; // ESpGainType
    std::span<const int32_t> attackGainSpValue, targetGainSpValue;
    std::span<const uint32_t> buffs, buffsProbability; // for IBattleDamagerCallback::OnBattleApplayDamageBuff
    uint32_t eventID = 0;                              // fired on the target

    bool isValid() const; // has whole terms or, without any, a fixed amount above 0
    void Clear();
    void Destroy() { Clear(); }
};

// The game's choice of how the elements of a hit react.
struct ElementReactionParam {
    static constexpr uint32_t ChangesDamage = 1, MakesImmune = 2; // the bits of reactionType

    uint32_t attacker_element_flags = 0, target_element_flags = 0; // given; they include the elements of buffs
    uint32_t weatherType = 0;                                      // for the game's own use

    const IContextData* effectData = nullptr; // nothing reacts without it
    uint32_t reactionType = 0;
    uint8_t valueType = 0; // EValueType
    int32_t value = 0;
    std::span<const uint32_t> targetBuffID, targetEventID, atkBuffID, atkEventID;
    uint32_t targetBuffLevel = 0, atkBuffLevel = 0;

    bool IsValid() const { return effectData != nullptr; }
    void Clear(); // the lists and the reaction stay
    void Destroy() { Clear(); }
};

// The game's choice of what a collision with an obstacle does.
struct CollisonParam {
    static const CollisonParam DEFAULT;

    UserData userData; // an AttackFrameParameter makes it a collision between two actors
    const IContextData* pDoDamage = nullptr;
    uint32_t nDoTargetBuffId = 0, nDoTargetBuffIdLevel = 1;
    uint32_t nDoTriggerBuffId = 0, nDoTriggerBuffIdLevel = 1;
    std::span<const uint32_t> arrDrops, arrTargetEvenntIDs, arrTriggerEeventIDs;
    UserData extarnVar; // a Variable1, Variable2 or Variable3: gold, score and food

    void Clear() { *this = {}; }
};

// The damage of a buff's tick, while it waits for the late update.
struct TickDamage {
    const IContextData* damageData = nullptr;
    ActorAttackData attackData;
    uint8_t damagePostBit = 0;
};

// The game's side of damage. Returning true keeps a question from the later callbacks. An attacker may be null.
struct IBattleDamagerCallback {
    virtual bool OnBatleFrameCollision(AWorldNode* /*trigger*/, AWorldNode* /*target*/, CollisonParam& /*param*/) {
        return false;
    }

    // In the order of one hit:

    // May replace the attack's `skill_damage_data`.
    virtual bool OnBattleDoActorDamageCheck(ActorAttackData& /*attackData*/) { return false; }
    // Fills the record from the row. If it is not valid afterwards, there is no hit.
    virtual bool OnBattleFillFrameDamage(
        BattleFrameDamage& /*damageParam*/, const IContextData* /*pData*/, ActorAttackData& /*attackData*/) {
        return false;
    }
    virtual bool OnBattleApplayElementReactionEffect(
        BattleFrameDamage& /*damageParam*/, ActorAttackData& /*attackData*/, ElementReactionParam& /*param*/) {
        return false;
    }
    virtual bool OnBattleDamageValue(EDamageType /*type*/, Actor* /*pAttacker*/, Actor* /*pTarget*/, int& /*value*/) {
        return false;
    }
    // After each hit on an actor that was not dodged.
    virtual void OnBattleFrameDamage(const BattleDamage& /*battleDamage*/) {}
    // Rolls and begins the hit's buffs. The chances and their adjustment are ten-thousandths.
    virtual bool OnBattleApplayDamageBuff(Actor* /*pAttacker*/, Actor* /*pTarget*/, std::span<const uint32_t> /*buffs*/,
        std::span<const uint32_t> /*buffProbability*/, uint32_t /*buffLevel*/, int /*fAdjustRate*/) {
        return false;
    }
};

}
