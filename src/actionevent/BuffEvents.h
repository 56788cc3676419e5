#pragma once

#include "actionevent/LockEvents.h"

namespace morvane {

enum class EBuffType : uint8_t {
    None = 0,
    Damage = 1,
    Cure = 2,
    Buff = 3,
    Debuff = 4,
    Shield = 5,
    Dispel = 6,
    Steal = 7,
    AttrTransfer = 8,
    Count = 9,
};

enum class EDamageType : uint8_t { AttackDamage = 0, MagicDamage = 1, Cure = 2, Shield = 3, Sp = 4, Count = 5 };

constexpr bool IsHarmful(EDamageType type) {
    return type == EDamageType::AttackDamage || type == EDamageType::MagicDamage;
}

// Adds, removes or extends buffs.
struct BuffEventParameter : BaseEventParameter {
    EVENT(BuffEventParameter, Buff)

    enum class ECtl : int32_t {
        RemoveBuff = 1,
        RemoveBuffEffect = 2,
        AddTeamBuff = 3,
        AddSelf = 4,
        BuffExternLife = 5,
        TeamBuffExternLife = 6,
        AddBuffLockTarget = 7,
        AddBuffLockTargetAndMe = 8,
        RemoveBuffGroup = 9,
    };

    ECtl ctl = ECtl::AddSelf;
    uint32_t buffId = 0;
    std::string parent_slot;
    Vector3 offset, euler;
    float scale = 1;
    EBuffType buffType = EBuffType::None;
    uint16_t buffEffect = 0; // effect bits or, for RemoveBuffGroup, the group
    uint8_t ctlCount = 1;
    uint8_t bindBit = 7;
    bool bTriggerEvent = true; // the buff fires its own events
    int32_t externParam = 0;   // change of the life time, in ten-thousandths
    uint8_t removeLayer = 0;
    FIELDS(ctl, buffId, parent_slot, offset, euler, scale, buffType, buffEffect, ctlCount, bindBit, bTriggerEvent,
        externParam, removeLayer)

    uint8_t GetBindBit() const override { return bindBit; }
    Vector3 GetOffset() const override { return offset; }
};

struct InvincibleEventParameter : BaseEventParameter {
    EVENT(InvincibleEventParameter, Invincible)

    uint32_t groupBit = 0;
    float fDuration = 0;
    bool bAbs = true; // sets the remaining time rather than adding to it
    FIELDS(groupBit, fDuration, bAbs)
};

// Lets actors share the damage that one of them takes.
struct DamageLinkEventParameter : BaseEventParameter {
    EVENT(DamageLinkEventParameter, DamageLink)

    EDamageType damageType = EDamageType::AttackDamage;
    int32_t attenuation = 10000; // the shared part, in ten-thousandths
    float searchRadius = 0;
    int16_t linkMaxCount = 4;
    float keepDuration = 0;
    bool bForceLink = false;
    std::string linkEffect, standEffect, linkEffectSlot, standEffectSlot;
    bool together = false; // one group with the team, rather than a link to each locked target
    FIELDS(damageType, attenuation, searchRadius, linkMaxCount, keepDuration, bForceLink, linkEffect, standEffect,
        linkEffectSlot, standEffectSlot, together)
};

struct ChangeTargetElementEventParameter : BaseEventParameter {
    EVENT(ChangeTargetElementEventParameter, ChangeTargetElement)

    ELockHitType LockType = ELockHitType::AllEnemy;
    ELockHitCondition ConditionType = ELockHitCondition::None;
    Vector3Int ConditionParam;
    int16_t nMaxLockCount = 0;
    float fLockDistance = 0;
    int16_t nLockRode = 255;
    bool bLockHeight = false;
    float minLockHeight = 0, maxLockHeight = 0;
    uint32_t elementFlags = 0;
    FIELDS(LockType, ConditionType, ConditionParam, nMaxLockCount, fLockDistance, nLockRode, bLockHeight, minLockHeight,
        maxLockHeight, elementFlags)
};

}
