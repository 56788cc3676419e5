#pragma once

#include "core/Engine.h"
#include "engine/base/Fields.h"

namespace morvane {

// The base attributes of an actor. The numbers are stored in tables. No rule reads PostureRec, Slay, Protection,
// MagicDamageDeepen and MagicDamageDerate; they are for the game.
enum class EAttrType : uint8_t {
    MaxHp = 0,
    MaxSp,
    Attack,
    Defense,
    HpRec, // per second
    SpRec, // per second
    Crit,
    CritRate,
    AttackSpeedRate, // 1 is normal; at 0, attacks take twenty times as long
    PhysicThorn,
    DamageDerate = 10,
    DamageDeepen,
    Posture, // the maximum
    PostureRec,
    BuffRate,
    DeBuffRate,
    ResistanceCrit,
    Quickness,
    Retard,
    Insight,
    HitTarget = 20,
    CritRange,
    Toughness,
    Slay,
    Protection,
    Block,
    BreakBlock,
    PhysicDerate,
    MagicDerate,
    PhysicDamageDeepen,
    PhysicDamageDerate = 30,
    MagicDamageDeepen,
    MagicDamageDerate,
    Dodge,
    InitSp,
    ResistCrit,
    MagicThorn,
    Num = 37,
};

// What buffs and equipment can change: the base attributes under the same numbers, and more from 50 on.
//
// Most rates multiply a base value. Those of AbsorbHP, ReverseDamage, CurveHP and HitCurveHP have none, and so need an
// EAttrOperation that adds them; an amount of 1 is 100 %. ExternHpDamage, ProtectLink, KilledGrowHP and Detonate count
// the whole, and the buff on top.
enum class EBuffAttrType : uint8_t {
    MaxHp = 0,
    MaxSp,
    Attack,
    Defense,
    HpRec,
    SpRec,
    Crit,
    CritRate,
    AttackSpeedRate,
    PhysicThorn,
    DamageDerate = 10,
    DamageDeepen,
    Posture,
    PostureRec,
    BuffRate,
    DeBuffRate,
    ResistanceCrit,
    Quickness,
    Retard,
    Insight,
    HitTarget = 20,
    CritRange,
    Toughness,
    Slay,
    Protection,
    Block,      // lowers the chance to block, unlike the base attribute
    BreakBlock, // raises the target's chance to block, unlike the base attribute
    PhysicDerate,
    MagicDerate,
    PhysicDamageDeepen,
    PhysicDamageDerate = 30,
    MagicDamageDeepen,
    MagicDamageDerate,
    Dodge,
    InitSp,
    ResistCrit,
    MagicThorn,

    RunSpeedRate = 50,
    JumpRate, // no rule reads it
    ShieldDuration,
    ProjectileSpeedAdd,
    LockHitNum,
    LockHitDistance,
    CurLostHp, // computed from the pools
    CoolDownRate,
    LostHpRate, // computed from the pools
    CurHpRate,  // computed from the pools
    PostureDamage = 60,
    PostureThornDamage,
    ExternDamage,
    AbsorbHP,
    KilledGrowHP,
    ReverseDamage,
    CurveHP,
    HitCurveHP,
    Detonate,
    ExternHpDamage,
    SpExtern = 70, // applied to every SP gain
    ProtectLink,
    CurHp, // computed from the pools
    Reaction,
    ProjectileLaunchAdd,
    MultistepJump, // no rule reads it
    Count = 76,
};

inline constexpr size_t AttrCount = static_cast<size_t>(EAttrType::Num);
inline constexpr size_t BuffAttrCount = static_cast<size_t>(EBuffAttrType::Count);

constexpr size_t IndexOf(EAttrType type) { return static_cast<size_t>(type); }
constexpr size_t IndexOf(EBuffAttrType type) { return static_cast<size_t>(type); }
constexpr EBuffAttrType ToBuffAttr(EAttrType type) { return static_cast<EBuffAttrType>(type); }

// The kind under which AFrameworkModule::OnActorAttrChange is notified of the shields. They are no base attribute.
inline constexpr EAttrType ShieldAttr = static_cast<EAttrType>(EBuffAttrType::ShieldDuration);

// How an attribute entry of a table counts: as an amount, or as a rate in ten-thousandths.
enum class EValueType : uint32_t { Value = 1, Rate = 2 };

// How a base value B, added values V and added rates R make the final value.
enum class EAttrOperation : int32_t {
    AddMuti = 0,                     // B × (1 + R) + V
    RateAdd = 1,                     // B + R
    IFBaseHasRateAddElseRateAdd = 2, // RateAdd without a base value; otherwise the rate multiplies
    FinalValueMutiRate = 3,          // (B + V) × (1 + R)
    ExternValueMutiRate = 4,         // B + V × (1 + R)
};

struct AttrOperationParam {
    std::vector<EAttrOperation> attrConvertFactors; // by EBuffAttrType; missing entries are AddMuti
    FIELDS(attrConvertFactors)

    EAttrOperation GetOperation(EBuffAttrType type) const {
        return IndexOf(type) < attrConvertFactors.size() ? attrConvertFactors[IndexOf(type)] : EAttrOperation::AddMuti;
    }
};

}
