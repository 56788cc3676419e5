#pragma once

#include "render/camera/CameraMode.h"

namespace morvane {

// Looks at an actor or a point from a distance, along the mode's Euler angles. Reset keeps what it looks at.
class FollowMode : public CameraMode {
    TYPE(FollowMode, CameraMode)
public:
    static constexpr float DefaultDistance = 12;

    float followRate = 8; // the fraction of the way to the target covered per second
    Vector2 distanceRange{2, 60};

    FollowMode() { FollowMode::Reset(); }

    void Reset() override;
    void Blance() override;
    void Update(float fFrame) override;
    Vector3 GetCurrentLookAt(bool bFinal) const override;

    Actor* GetFollowLookAtActor() const override { return actor.Get(); }
    void SetFollowLookAtActor(Actor* pActor) override;
    Vector3 GetFollowLookAtPosition() const override { return target.value; }
    void SetFollowLookAtPosition(Vector3 pos, bool bForce) override; // `bForce` jumps there

    // `bReMinMax` widens the range to hold the new distance; `bClamp` keeps the distance within the range.
    void SetFollowDistance(float fDistance, bool bReMinMax, bool bAmount) override;
    void AppendFollowDistance(
        float fDistance, bool bReMinMax, bool bAmount, float fLerp, bool pingpong, bool bClamp) override;
    float GetFollowDistance(bool bFinal) const override;
    void SetLockOffsetDistance(float fDistance, bool bAmount, float fLerp, bool pingpong) override;
    bool IsLockOffsetDistanceLerping(float factor) const override { return !distanceOffset.IsArrived(factor); }

private:
    void ReadActorPosition();
    void Place();

    Ref<Actor> actor;
    Vector3Lerp target;
    FloatLerp distance, distanceOffset;
};

// Circles around the point that it looks at.
class OrbitMode : public FollowMode {
    TYPE(OrbitMode, FollowMode)
public:
    float degreesPerSecond = 10;

    void Update(float fFrame) override;
};

}
