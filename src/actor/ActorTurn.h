#pragma once

#include "core/FQuaternion.h"

namespace morvane {

// An actor's rotation: the target that it turns to, and the current rotation on the way there.
class ActorTurn {
public:
    bool IsTurning() const { return m_bTurning; }
    const FVector3& CurrentEulerAngle() const { return m_vCurEulerAngle; }
    const FQuaternion& Target() const { return m_TargetRotation; }
    const FVector3& TargetDirection() const { return m_vDirection; }
    const FVector3& TargetUp() const { return m_vUp; }

    // Whether the target already matches this unit vector. Rebuilding it in every frame would let it drift.
    bool HasDirection(const FVector3& direction) const {
        return direction == m_vDirection || direction == m_vAskedDirection;
    }
    bool HasUp(const FVector3& up) const { return up == m_vUp || up == m_vAskedUp; }

    // With a duration of 0 or less the rotation changes at once. Without `restart`, a running turn keeps its timer.
    void TurnTo(const FQuaternion& target, FFloat duration, bool restart);
    void TurnToDirection(const FVector3& direction, FFloat duration, bool restart);
    void TurnToUp(const FVector3& up, FFloat duration, bool restart);

    void Update(FFloat fTime);
    void ResetTarget(); // ends the turn where it is

private:
    void SetTarget(const FQuaternion& target);
    void SetCurrent(const FQuaternion& rotation);
    void Finish();

    bool m_bTurning = false;
    FFloat m_fElapsed, m_fDuration;
    FQuaternion m_OriginRotation = FQuaternion::identity, m_TargetRotation = FQuaternion::identity;
    FQuaternion m_CurRotation = FQuaternion::identity;
    FVector3 m_vCurEulerAngle;
    FVector3 m_vDirection = FVector3::forward, m_vUp = FVector3::up; // the target's axes
    FVector3 m_vAskedDirection, m_vAskedUp;                          // what the target was built from; zero if unknown
};

}
