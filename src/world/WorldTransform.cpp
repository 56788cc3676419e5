#include "world/WorldTransform.h"

namespace morvane {

static bool Differ(const FVector3& a, const FVector3& b) { return (a - b).sqrMagnitude() > 0; }

void WorldTransform::SetPosition(const FVector3& vPos) {
    bPlaced = true;
    if (!Differ(m_vPosition, vPos)) return;

    m_vLastPosition = m_vPosition;
    m_vPosition = vPos;
    bDirtyPos = m_bDirtyMatrix = true;
}

void WorldTransform::SetEulerAngle(const FVector3& vEulerAngle) {
    if (!Differ(m_vEulerAngle, vEulerAngle)) return;

    FQuaternion rotation = FQuaternion::Euler(vEulerAngle);
    m_vUp = rotation * FVector3::up;
    m_vDirection = rotation * FVector3::forward;
    Turn(rotation, vEulerAngle);
}

void WorldTransform::SetDirection(FVector3 vDir) {
    if (!Differ(m_vDirection, vDir) || vDir.sqrMagnitude() == 0) return;

    if (vDir.sqrMagnitude() > 1) vDir.Normalize();
    m_vDirection = vDir;
    FQuaternion rotation = FQuaternion::LookRotation(vDir, m_vUp);
    Turn(rotation, rotation.eulerAngles());
}

void WorldTransform::SetUp(const FVector3& up) {
    if (!Differ(m_vUp, up) || up.sqrMagnitude() == 0) return;

    m_vUp = up;
    FQuaternion rotation = FQuaternion::LookRotation(m_vDirection, up);
    Turn(rotation, rotation.eulerAngles());
}

void WorldTransform::Turn(const FQuaternion& rotation, const FVector3& vEulerAngle) {
    m_vEulerAngle = vEulerAngle;
    m_vRight = rotation * FVector3::right;
    bDirtyEuler = m_bDirtyMatrix = true;
}

void WorldTransform::SetScale(const FVector3& vScale) {
    if (!Differ(m_vScale, vScale)) return;

    m_vScale = vScale;
    m_fScaleMag = Differ(vScale, FVector3::one) ? vScale.magnitude() : FFloat::one;
    bDirtyScale = m_bDirtyMatrix = true;
}

void WorldTransform::SetTransform(const FVector3& vPos, const FVector3& vEulerAngle, const FVector3& vScale) {
    SetPosition(vPos);
    SetEulerAngle(vEulerAngle);
    SetScale(vScale);
}

const FMatrix4x4& WorldTransform::GetMatrix() {
    if (m_bDirtyMatrix) m_Matrix = FMatrix4x4::TRS(m_vPosition, FQuaternion::Euler(m_vEulerAngle), m_vScale);
    m_bDirtyMatrix = false;
    return m_Matrix;
}

}
