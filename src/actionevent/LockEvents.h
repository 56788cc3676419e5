#pragma once

#include "actionevent/BaseEventParameter.h"

namespace morvane {

// Which nodes a lock-on search may find.
enum class ELockHitType : int32_t {
    None = 0,
    AllEnemy = 1,
    Enemy = 2,
    Self = 3,
    TeamMember = 4, // finds the caller itself first
    Team = 5,       // does not find it
    FriendConfigIDActor = 6,
    EnemyConfigIDActor = 7,
    LastAttackHitFriend = 8,
    LastAttackHitEnemy = 9,
    DeadTeamMember = 10,
    Monster = 11,
    Boss = 12,
    ObstacleEle = 13,
    Trap = 14,
    ObstacleEleAndTrap = 15,
    FriendSummonActor = 16,
    EnemySummonActor = 17,
    AllSummonActor = 18,
    FollowTo = 19,
};

// How a lock-on search chooses among its candidates.
enum class ELockHitCondition : int32_t {
    None = 0,
    FarDistance = 1,
    NearDistance = 2,
    Random = 3,
    LowerHpRate = 4,
    ToperHpRate = 5,
    LowerSpRate = 6,
    ToperSpRate = 7,
    ToperAttack = 8,
    OwnShield = 9,
    OwnBuff = 10,
    OwnDebuff = 11,
    OwnBuffID = 12,
    LowerAttack = 13,
    LowerHp = 14,
    ToperHp = 15,
    Genere = 16,
    UnOwnBuffID = 17,
    TeamRow = 18,
    TeamSymmetryIndex = 19,
    DamageType = 20,
    Camp = 21,
    BattleImmeRank = 22,
};

// Node kinds that a search leaves out, as bit numbers of `lockFilters`.
enum class ELockFilter : uint8_t { Monster = 0, EliteMonster = 1, Summon = 2, Boss = 3, Hero = 4, Obstacle = 5 };

// Locks or unlocks the game logic or touch input.
struct LockEventParameter : BaseEventParameter {
    EVENT(LockEventParameter, Lock)

    static constexpr uint32_t LogicBit = 128, TouchBit = 32;

    uint32_t nLockBit = 0;
    bool bApplay = true;
    bool autoUnLock = true; // when the event stops
    FIELDS(nLockBit, bApplay, autoUnLock)
};

// Searches targets for the later events of the action state.
struct LockHitTargetEventParameter : BaseEventParameter {
    EVENT(LockHitTargetEventParameter, LockHitTarget)

    ELockHitType LockType = ELockHitType::AllEnemy;
    ELockHitCondition ConditionType = ELockHitCondition::None;
    Vector3Int ConditionParam;
    float fLockDistance = 0; // 0 uses the search's default
    int16_t nMaxLockCount = 0;
    int16_t nLockRode = 255; // any lane
    bool bLockHeight = false;
    float minLockHeight = 0, maxLockHeight = 0;
    bool bOverride = true; // drops the targets found before
    uint32_t lockFilters = 0;
    FIELDS(LockType, ConditionType, ConditionParam, fLockDistance, nMaxLockCount, nLockRode, bLockHeight, minLockHeight,
        maxLockHeight, bOverride, lockFilters)
};

// Ties the actor and one target together for a time: searches of the kinds in `lockFlags` find only each other.
struct TimerLockHitTargetEventParameter : BaseEventParameter {
    EVENT(TimerLockHitTargetEventParameter, TimerLockHitTarget)

    uint32_t lockFlags = 0;   // 1 << ELockHitType
    int32_t keepDuration = 0; // milliseconds
    std::string particle, bindSlot;
    Vector3 offset, rotateOffset;
    ELockHitType LockType = ELockHitType::None; // None takes the first existing target
    ELockHitCondition ConditionType = ELockHitCondition::None;
    Vector3Int ConditionParam;
    float fLockDistance = 0;
    int16_t nMaxLockCount = 0;
    int16_t nLockRode = 255;
    bool bLockHeight = false;
    float minLockHeight = 0, maxLockHeight = 0;
    uint32_t lockFilters = 0;
    FIELDS(lockFlags, keepDuration, particle, bindSlot, offset, rotateOffset, LockType, ConditionType, ConditionParam,
        fLockDistance, nMaxLockCount, nLockRode, bLockHeight, minLockHeight, maxLockHeight, lockFilters)
};

}
