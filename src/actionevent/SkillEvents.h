/*
 * Plain data records for events about skills, summoning and team swaps. Their field lists drive
 * the binary form, so reordering, adding or retyping an entry in FIELDS changes how existing bytes
 * are read.
 */
#pragma once

#include "actionevent/BaseEventParameter.h"
#include "engine/base/OrderedMap.h"
#include "world/ETerrainHeightType.h"

namespace morvane {

struct SkillEventParameter : BaseEventParameter {
    EVENT(SkillEventParameter, Skill)

    enum class ECtlType : int32_t { Play = 0, ForcePlay = 1, Enable = 2, Disable = 3, Remove = 4, AddNew = 5 };

    ECtlType ctlType = ECtlType::Play;
    uint32_t skillId = 0;
    uint32_t skillTag = 0; // if set, it names the skill to play
    uint32_t skillLevel = 1;
    FIELDS(ctlType, skillId, skillTag, skillLevel)
};

struct SkillCDEventParameter : BaseEventParameter {
    EVENT(SkillCDEventParameter, SkillCD)

    enum class ECtlType : int32_t { Record = 0, CdRate = 1 };

    ECtlType ctlType = ECtlType::Record;
    uint16_t skillTypes = 0;
    // The container form leaves this set out, so an event read from an action-graph container does
    // not get its entries from there.
    ListSet<uint32_t> skillSets;
    int32_t nCDRate = 0;
    FIELDS(ctlType, skillTypes, NotInContainer(skillSets), nCDRate)
};

struct TakeSlotSkillEventParameter : BaseEventParameter {
    EVENT(TakeSlotSkillEventParameter, TakeSoltSkill)

    uint8_t slot = 0;
    float takeTime = 0, unTakeTime = 0, takeIdle = 0;
    FIELDS(slot, takeTime, unTakeTime, takeIdle)
};

struct SummonEventParameter : BaseEventParameter {
    EVENT(SummonEventParameter, Summon)

    enum class EIDType : int32_t {
        // These numbers are what the binary form stores, in 16 bits, so existing ones must keep
        // their values. 1 and 2 have no name here.
        Player = 0,
        Projectile = 3,
        Summon = 4,
        BattleObject = 5,
        Monster = 6,
        Wingman = 7,
    };
    enum class ERodeType : int32_t { None = 0, AssignRode = 1, RandomRode = 2 };
    // Unscoped, unlike its neighbours, so that its names convert to the plain int32_t of
    // `levelType`. Giving that field the enum type would shrink it to 16 bits in the binary form.
    enum ELevelType : int32_t { Add = 0, Equal = 1, Mul = 2, AddChapter = 3, AddTrigger = 4, StateLevel = 5 };

    EIDType idType = EIDType::Player;
    uint32_t valueID = 0;
    bool bLocation = true;
    Vector3 position, eulerAngle;
    float fStepDuration = 0;
    uint8_t nCount = 0;
    ERodeType rodeType = ERodeType::None;
    int16_t nRode = 0;
    ETerrainHeightType heightType = ETerrainHeightType::None;
    // A value of 5 sets bits 0 and 2, which leaves lanes -1 and 1 to draw from; 0 leaves none, and
    // GetTargetRode then gives 255.
    uint8_t targetPosRandomRode = 0; // lanes to choose from: bit 0 is lane -1, bit 1 lane 0, bit 2 lane 1
    int32_t externLevel = 0, limitUpper = 0, externParam = 0, externParam1 = 0;
    int32_t levelType = Equal;
    int32_t userFlag = 0;
    FIELDS(idType, valueID, bLocation, position, eulerAngle, fStepDuration, nCount, rodeType, nRode, heightType,
        targetPosRandomRode, externLevel, limitUpper, externParam, externParam1, levelType, userFlag)

    int16_t GetTargetRode(AFramework* pFramework) const; // draws a lane; 255 if there is none to choose
};

struct SwapTeamEventParameter : BaseEventParameter {
    EVENT(SwapTeamEventParameter, SwapTeam)

    uint8_t nTeam1 = 0, nTeam2 = 0;
    bool useLockTarget = false;
    float fSwapTime = 0;
    FIELDS(nTeam1, nTeam2, useLockTarget, fSwapTime)
};

}
