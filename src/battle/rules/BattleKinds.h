#pragma once

#include <cstdint>

namespace morvane {

// The status queries of BattleWorld test ranges of these numbers.
enum class EBattleResultStatus : int32_t {
    None = 0,
    Awake = 1,
    Prepare = 2,
    Pause = 5,
    Start = 6,
    Victory = 10,
    Defeated = 11,
    Deuce = 12,
    Over = 20,
};

// What a battle reports to the game, with the payload if there is one.
enum class EBattleWorldCallbackType : int32_t {
    AwakeBattle = 0,
    PrepareBattle = 1,
    ActiveBattle = 2,
    UnActiveBattle = 3,
    PauseBattle = 4,
    ResumeBattle = 5,
    StartBattle = 6,
    ExitBattle = 7,
    ReBattleResult = 8, // never raised
    // ForceVictory passes its argument. ForceDefeated passes a VariableMultiData: a Variable1 that tells whether time
    // ran out, and its argument. A draw is reported as DefeatedBattle.
    VictoryBattle = 9,
    DefeatedBattle = 10,
    DeuceBattle = 11,  // never raised
    OverBattle = 12,   // never raised
    StartRegion = 100, // Variable1
    EndRegion = 101,
    AddActor = 200,  // the node
    SwapActor = 201, // VariableMultiData
    StepFrame = 300, // never raised
    StepFramePing = 301,
    SendFrame = 302,   // FrameCommand
    ExcudeFrame = 303, // ExcudeFrameCommand
};

// The team counters of the statistics that have changed since the last frame, as bits.
enum class ECheckDirtyFlag : uint32_t {
    TeamAttackCount = 1,
    TeamHitCount = 2,
    TeamHeroDeadCount = 4,
    EnemyHeroDeadCount = 8,
    TeamLowerHpRate = 16,
    TeamCurveHpRate = 32,
};

// The kinds of statistics and of pass conditions. A set of them has the bit of each number. The comments say what a
// condition's `value1` and `value2` are.
enum class EDungonPassBit : int32_t {
    Distance = 0,        // units along z
    Score = 1,           // the score to reach
    Time = 2,            // seconds; met after them
    Gold = 3,            // the gold to reach
    TeamHP = 4,          // percent; lost below them
    LiveMember = 5,      // members; lost below them
    LimitTime = 6,       // seconds; lost after them
    KillBoss = 7,        // the actor's id, and how many
    PickObject = 8,      // the prop's id, and how many
    KillMonsterType = 9, // the EMonsterType, and how many
    PickItem = 10,       // the drop's id, and how many
    FoodUp = 11,         // the amount to reach
    Count = 12,
};

enum class EMonsterType : uint8_t { Normal = 0, Elite = 1, Summon = 2, Boss = 3 };

// The player's control commands.
enum class ECmdCtlType : uint8_t { Left = 0, Right = 1, Jump = 2, Slide = 3, Click = 4 };

}
