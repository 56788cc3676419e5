#pragma once

#include "actionevent/EMoveType.h"
#include "actionevent/SpawnSplineData.h"

namespace morvane {

// Runs to a point near the first locked target, or near the actor itself.
struct MoveToTargetEventParameter : BaseEventParameter {
    EVENT(MoveToTargetEventParameter, MoveToTarget)

    bool lockTarget = true;
    Vector3 targetPosition;
    float fMoveSpeed = 1; // 0 or less places the mover at once
    bool bNavigation = true;
    bool bReverse = false; // the target comes to the actor
    bool moveBack = false;
    bool localMove = false;
    FIELDS(lockTarget, targetPosition, fMoveSpeed, bNavigation, bReverse, moveBack, NotInContainer(localMove))
};

struct FollowToTargetEventParameter : BaseEventParameter {
    EVENT(FollowToTargetEventParameter, FolowToTarget)

    bool bFollow = true;
    Vector3 offsetPosition, offsetRotate;
    float fFollowSpeed = 1;
    FIELDS(bFollow, offsetPosition, offsetRotate, fFollowSpeed)
};

// Runs through the positions of all locked targets, or through `points`, and back. A single one moves nothing.
struct LockMovePointEventParameter : BaseEventParameter {
    EVENT(LockMovePointEventParameter, LockMovePoint)

    bool lockTarget = true;
    float fMoveSpeed = 1;
    float moveBack = 0; // the duration of the way back, in seconds
    bool localMove = true;
    std::vector<Vector3> points;
    FIELDS(lockTarget, fMoveSpeed, moveBack, localMove, points)
};

// Throws the actor that is held.
struct GrabThrowEventParameter : BaseEventParameter {
    EVENT(GrabThrowEventParameter, GrabThrow)

    Vector3 throwSpeed;
    float fFraction = 0;
    FIELDS(throwSpeed, fFraction)
};

struct TargetPathEventParameter : BaseEventParameter {
    EVENT(TargetPathEventParameter, TargetPath)

    enum class EType : int32_t { Play = 0, ForcePlay = 1, Stop = 2, Skip = 3 };

    int32_t idValue = 0;
    EType ctlType = EType::Play;
    bool bAbsolute = true;
    std::string userParam;
    Vector3 offset;
    bool mirrorDirector = false;
    FIELDS(idValue, ctlType, bAbsolute, userParam, offset, mirrorDirector)
};

struct MoveTypeEventParameter : BaseEventParameter {
    EVENT(MoveTypeEventParameter, MoveType)

    EMoveType moveType = EMoveType::None;
    float fSpeedScale = 1;
    Vector3 targetOffestPos;
    Vector4 userData;
    Vector3Int rodeRandom;
    FIELDS(moveType, fSpeedScale, targetOffestPos, userData, rodeRandom)
};

struct RunerSpeedEventParameter : BaseEventParameter {
    EVENT(RunerSpeedEventParameter, RunerSpeed)

    enum class ESpeedType : uint8_t { BackForward = 0, UpDown = 1, LeftRight = 2, Gravity = 3, Count = 4 };

    ESpeedType speedType = ESpeedType::BackForward;
    SharedCurve Speed;
    bool bFactor = false;
    bool bKeepEnd = false;
    float fDriveDistanceOver = 0;
    FIELDS(speedType, Speed, bFactor, bKeepEnd, fDriveDistanceOver)
};

// Flies a spawned node along a curve.
struct SpawnSplineEventParameter : BaseEventParameter {
    EVENT(SpawnSplineEventParameter, SpawnSpline)

    SpawnSplineData spawnData;
    FIELDS(spawnData)

    bool Copy(const BaseEventParameter* from) override;
};

}
