/*
 * Keeps a node's position, angles, axes and scale in step with one matrix. Each setter returns
 * early if nothing changed, otherwise it stores the value, updates the matrix and raises its own
 * dirty flag. Rotations given as angles, direction or up all end in Turn.
 */
#include "world/WorldTransform.h"

namespace morvane {

// The square of a very small difference rounds to 0, which is why tiny changes are ignored.
static bool Differ(const FVector3& a, const FVector3& b) { return (a - b).sqrMagnitude() > 0; }

static FVector4 Translation(const FVector3& position) { return {position.x, position.y, position.z, 1}; }

WorldTransform::WorldTransform(const FVector3& position) : m_vLastPosition(position), m_vPosition(position) {
    m_Matrix.SetColumn(3, Translation(position));
}

void WorldTransform::SetPosition(const FVector3& vPos) {
    // Set before the early return, so placing a node where it already is counts too.
    bPlaced = true;
    if (!Differ(m_vPosition, vPos)) return;

    m_vLastPosition = m_vPosition;
    m_vPosition = vPos;
    // Rotation and scale are in the other columns and stay valid.
    m_Matrix.SetColumn(3, Translation(vPos));
    bDirtyPos = true;
}

void WorldTransform::SetEulerAngle(const FVector3& vEulerAngle) {
    if (!Differ(m_vEulerAngle, vEulerAngle)) return;

    const FMatrix3x3 axes = Turn(vEulerAngle);
    m_vRight = axes.GetColumn(0);
    m_vUp = axes.GetColumn(1);
    m_vDirection = axes.GetColumn(2);
}

void WorldTransform::SetDirection(FVector3 vDir) {
    if (!Differ(m_vDirection, vDir) || vDir.sqrMagnitude() == 0) return;

    // Shorter directions keep their length.
    if (vDir.sqrMagnitude() > 1) vDir.Normalize();
    m_vDirection = vDir;
    LookAlong();
}

void WorldTransform::SetUp(const FVector3& up) {
    if (!Differ(m_vUp, up) || up.sqrMagnitude() == 0) return;

    m_vUp = up;
    LookAlong();
}

void WorldTransform::LookAlong() {
    const FQuaternion rotation = FQuaternion::LookRotation(m_vDirection, m_vUp);
    const FMatrix3x3 axes = FQuaternion::QuaternionToMatrix3x3(rotation);
    m_vRight = axes.GetColumn(0);
    // The matrix is rebuilt from the angles, so both describe the same rotation, while the
    // direction and up axis stay as given.
    Turn(FQuaternion::MatrixToEuler(axes) * FQuaternion::RadiansToDegrees);
}

// Returns the rotation's axes.
FMatrix3x3 WorldTransform::Turn(const FVector3& vEulerAngle) {
    const FMatrix3x3 axes = FQuaternion::QuaternionToMatrix3x3(FQuaternion::Euler(vEulerAngle));
    m_vEulerAngle = vEulerAngle;
    m_Matrix = FMatrix4x4::TRS(m_vPosition, axes, m_vScale);
    bDirtyEuler = true;
    return axes;
}

void WorldTransform::SetScale(const FVector3& vScale) {
    if (!Differ(m_vScale, vScale)) return;

    m_vScale = vScale;
    // The unit scale would otherwise give about 1.73.
    m_fScaleMag = Differ(vScale, FVector3::one) ? vScale.magnitude() : FFloat::one;
    m_Matrix = FMatrix4x4::TRS(m_vPosition, FQuaternion::Euler(m_vEulerAngle), vScale);
    bDirtyScale = true;
}

void WorldTransform::SetTransform(const FVector3& vPos, const FVector3& vEulerAngle, const FVector3& vScale) {
    SetPosition(vPos);
    SetEulerAngle(vEulerAngle);
    SetScale(vScale);
}

}
