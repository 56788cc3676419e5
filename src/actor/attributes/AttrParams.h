#pragma once

#include "actor/attributes/AttrTypes.h"
#include "core/FFloat.h"
#include "core/UserData.h"

// The records from which CalcActorAtribute computes an actor's attributes. Kinds and value types are plain numbers as
// in the tables: see EAttrType, EBuffAttrType and EValueType.

namespace morvane {

// Every base attribute, in the order of EAttrType.
struct BaseAttrParam {
    float MaxHp = 0, MaxSp = 0, Attack = 0, Defense = 0, HpRec = 0, SpRec = 0, Crit = 0, CritRate = 0;
    float AttackSpeedRate = 0, PhysicThorn = 0, DamageDerate = 0, DamageDeepen = 0, Posture = 0, PostureRec = 0;
    float BuffRate = 0, DeBuffRate = 0, ResistanceCrit = 0, Quickness = 0, Retard = 0, Insight = 0, HitTarget = 0;
    float CritRange = 0, Toughness = 0, Slay = 0, Protection = 0, Block = 0, BreakBlock = 0, PhysicDerate = 0;
    float MagicDerate = 0, PhysicDamageDeepen = 0, PhysicDamageDerate = 0, MagicDamageDeepen = 0;
    float MagicDamageDerate = 0, Dodge = 0, InitSp = 0, ResistCrit = 0, MagicThorn = 0;
    uint32_t elementFlag = 0;
    FIELDS(MaxHp, MaxSp, Attack, Defense, HpRec, SpRec, Crit, CritRate, AttackSpeedRate, PhysicThorn, DamageDerate,
        DamageDeepen, Posture, PostureRec, BuffRate, DeBuffRate, ResistanceCrit, Quickness, Retard, Insight, HitTarget,
        CritRange, Toughness, Slay, Protection, Block, BreakBlock, PhysicDerate, MagicDerate, PhysicDamageDeepen,
        PhysicDamageDerate, MagicDamageDeepen, MagicDamageDerate, Dodge, InitSp, ResistCrit, MagicThorn, elementFlag)

    float Get(EAttrType type) const;
    void Clear() { *this = {}; }
    void Destroy() { Clear(); }
};

// Only the attributes that an actor has, each with its growth.
struct BaseAttrArrayParam {
    std::vector<uint32_t> baseAttrTypes, baseValueTypes;
    std::vector<float> baseValues;
    std::vector<float> growValues; // may be shorter than the others
    float growAbilityRate = 1;     // how many times the growth is added
    uint32_t elementFlag = 0;
    FIELDS(baseAttrTypes, baseValueTypes, baseValues, growValues, growAbilityRate, elementFlag)

    bool IsValid() const;
    FFloat GetIndexAttr(int index) const;
    FFloat GetAttr(EAttrType type) const; // the first entry of that kind
    void Clear();
    void Destroy() { Clear(); }
};

// A source of extra attributes: equipment, a skill, a bonus of one of the game's systems.
struct IAttrParam {
    virtual ~IAttrParam() = default;
    virtual UserData GetUserData() const = 0;
    virtual bool IsValid() const = 0;
};

// One extra attribute.
struct SingleAttrParam : IAttrParam {
    static constexpr uint32_t Unset = 0xFFFFFFFF;

    uint32_t attrTypes = Unset;
    uint32_t valueTypes = 0;
    int32_t values = 0;
    float rateExtern = 0; // the entry counts 1 + rateExtern times
    UserData userData;
    FIELDS(attrTypes, valueTypes, values, rateExtern)

    UserData GetUserData() const override { return userData; }
    bool IsValid() const override { return attrTypes != Unset; }
    FFloat GetValue(uint32_t type) const; // 0 for another kind
    void Clear();                         // the user data stays
    void Destroy() { Clear(); }
};

// Several extra attributes, in parallel lists.
struct ExternAttrParam : IAttrParam {
    static const ExternAttrParam DEF;

    std::vector<uint32_t> attrTypes, valueTypes;
    std::vector<int32_t> values;
    float rateExtern = 0; // every entry counts 1 + rateExtern times
    UserData userData;
    FIELDS(attrTypes, valueTypes, values, rateExtern)

    ExternAttrParam() = default;
    ExternAttrParam(UserData userData, std::vector<uint32_t> attrTypes, std::vector<uint32_t> valueTypes,
        std::vector<int32_t> values, float rateExtern);

    UserData GetUserData() const override { return userData; }
    bool IsValid() const override;
    FFloat GetIndexValue(int index) const;
    FFloat GetValue(uint32_t type) const { return GetIndexValue(static_cast<int>(type)); } // `type` is a position here
    void Clear();                                                                          // the user data stays
    void Destroy() { Clear(); }
};

// Extra attributes for some careers.
struct StarElementParam {
    int32_t element = 0; // a bit for each career that gets them
    int32_t level = 0;
    ExternAttrParam attrParam;
    FIELDS(element, level, attrParam)
};

// Everything that one calculation adds to the base record.
struct CalcExternAttrParam {
    static const CalcExternAttrParam DEF;

    std::vector<StarElementParam> StartEles;
    std::vector<IAttrParam*> SystemAttrs; // not owned
    BaseAttrArrayParam arrayAttrs;

    CalcExternAttrParam() { arrayAttrs.growAbilityRate = 0; }
    void Clear();
};

// Scales the base attributes of one side of a battle; see ActorParameter::AdjustFormula.
struct AttrAdjustCoefficientFormula {
    static const AttrAdjustCoefficientFormula DEF;
    static constexpr uint8_t Unset = 255;

    uint8_t attackGroup = Unset;
    int32_t finalAttrRate = 0, appendAttrValue = 0, finalPower = 0; // ten-thousandths
    std::vector<uint32_t> assignAttrTypes;                          // the kinds that it applies to
    std::vector<uint32_t> m_arrCarrerAdjust;                        // by career, in ten-thousandths
    FIELDS(attackGroup, finalAttrRate, appendAttrValue, finalPower, assignAttrTypes, m_arrCarrerAdjust)

    bool IsValid() const { return attackGroup != Unset && finalAttrRate != 0 && finalPower != 0; }
    bool CanAdjust(EAttrType type) const;
    uint32_t GetCarrerAdjust(int career) const; // 10000 if the entry is missing or 0
    void Clear();                               // the lists stay
};

}
