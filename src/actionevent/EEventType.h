/*
 * Gives each kind of event the number by which BaseEventParameter's factories find its class.
 * Changing or reusing a number would make existing commands build another kind of record.
 */
#pragma once

#include <cstdint>

namespace morvane {

// The kinds of action events. The numbers stand in command texts and stored data.
enum class EEventType : int32_t {
    // Refused by BuildEventByCode, which takes only codes above 0.
    Base = 0,
    Particle = 1,
    Projectile = 2,
    Sound = 3,
    CameraShake = 4,
    LockHitTarget = 5,
    Buff = 6,
    Summon = 7,
    RenderCurve = 8,
    CameraCurve = 9,
    RunerSpeed = 10,
    TakeSoltSkill = 11,
    SkillCD = 12,
    Invincible = 13,
    ActionSwitch = 14,
    TimeScale = 15,
    ObjScale = 16,
    UIEvent = 17,
    Lock = 18,
    Trigger = 19,
    CameraToggle = 20,
    TargetPath = 21,
    SwapTeam = 22,
    CameraSpline = 23,
    CameraOffset = 24,
    ActionSpeed = 25, // has no record
    GrabThrow = 26,
    CameraCloseUp = 27,
    CameraEvent = 28,
    CameraZoomLock = 29,
    Skill = 40,
    PropertyEffect = 41,
    TrackBind = 50,
    RenderBlend = 60,
    PostRender = 70,
    TimerLockHitTarget = 100,
    LineLink = 186,
    DamageLink = 187,
    ChangeTargetElement = 188,
    Variable = 200,
    LevelChange = 230,
    ActionStateProperty = 300,
    MoveToTarget = 301,
    MoveType = 302,
    SpawnSpline = 303,
    FolowToTarget = 304,
    LockMovePoint = 305,
    BornAble = 400,
    RenderLayer = 401,
    // One more than the entry before it, here 402. A new greatest number must stand directly above
    // this line, or BuildEventByCode refuses it.
    Count, // no event
};

}
