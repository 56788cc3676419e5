/*
 * Turns a rotation to its target over time. TurnToDirection and TurnToUp build a quaternion and
 * pass it to TurnTo, which sets the target at once; Update then blends the current rotation
 * towards it, and Finish lands exactly on it.
 */
#include "actor/ActorTurn.h"

#include "core/BaseUtil.h"
#include "engine/base/Assign.h"

namespace morvane {

void ActorTurn::TurnTo(const FQuaternion& target, FFloat duration, bool restart) {
    SetTarget(target);
    if (duration <= 0) return Finish();

    m_OriginRotation = m_CurRotation;
    // A redirected turn gets a new origin but keeps its clock, and the new duration is ignored.
    // With 0.3 of 0.5 elapsed, a step of 0.1 blends 0.8 of the way from here to the new target.
    if (restart || !m_bTurning) {
        m_fElapsed = 0;
        m_fDuration = duration;
    }
    m_bTurning = true;
}

void ActorTurn::TurnToDirection(const FVector3& direction, FFloat duration, bool restart) {
    FQuaternion target;
    BaseUtil::CU_GetQuaternionFromDirection(direction, m_vUp, target);
    TurnTo(target, duration, restart);
    // Must follow TurnTo, because SetTarget clears the asked vectors.
    m_vAskedDirection = direction;
}

void ActorTurn::TurnToUp(const FVector3& up, FFloat duration, bool restart) {
    // Building from the vector that was asked for keeps the heading exact over any number of slopes.
    FVector3 direction = m_vAskedDirection == FVector3::zero ? m_vDirection : m_vAskedDirection;
    FQuaternion target;
    BaseUtil::CU_GetQuaternionFromDirection(direction, up, target);
    TurnTo(target, duration, restart);
    m_vAskedDirection = direction;
    m_vAskedUp = up;
}

void ActorTurn::Update(FFloat fTime) {
    // A turn that was redirected goes on from where it is, so even a step without length would turn further.
    if (!m_bTurning || fTime <= 0) return;

    m_fElapsed += fTime;
    if (m_fElapsed >= m_fDuration) return Finish();
    SetCurrent(FQuaternion::Lerp(m_OriginRotation, m_TargetRotation, m_fElapsed / m_fDuration));
}

void ActorTurn::ResetTarget() {
    m_bTurning = false;
    SetTarget(FQuaternion::identity);
}

void ActorTurn::SetTarget(const FQuaternion& target) {
    m_TargetRotation = target;
    const FMatrix3x3 axes = FQuaternion::QuaternionToMatrix3x3(target);
    // Column 2 is the forward axis and column 1 the up axis.
    m_vDirection = axes.GetColumn(2);
    m_vUp = axes.GetColumn(1);
    m_vAskedDirection = m_vAskedUp = FVector3::zero;
}

void ActorTurn::SetCurrent(const FQuaternion& rotation) {
    if (Assign(m_CurRotation, rotation)) m_vCurEulerAngle = rotation.eulerAngles();
}

void ActorTurn::Finish() {
    m_bTurning = false;
    SetCurrent(m_TargetRotation);
}

}
