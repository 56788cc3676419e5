#pragma once

#include "core/FQuaternion.h"

namespace morvane {

// A world node's position, rotation and scale. Changes shorter than 0.01 are ignored, so a caller that moves a node in
// smaller steps must accumulate the exact position itself.
class WorldTransform {
public:
    explicit WorldTransform(const FVector3& position = {});
    void Clear() { *this = WorldTransform(); }

    void SetPosition(const FVector3& vPos);
    const FVector3& GetPosition() const { return m_vPosition; }
    const FVector3& GetLastPosition() const { return m_vLastPosition; } // before the last change, not the last frame

    // Each setter stores its argument unchanged and derives the other values, so the axes need not be orthogonal.
    void SetEulerAngle(const FVector3& vEulerAngle);
    void SetDirection(FVector3 vDir); // normalized if longer than 1
    void SetUp(const FVector3& up);
    const FVector3& GetEulerAngle() const { return m_vEulerAngle; }
    const FVector3& GetDirection() const { return m_vDirection; }
    const FVector3& GetUp() const { return m_vUp; }
    const FVector3& GetRight() const { return m_vRight; }

    void SetScale(const FVector3& vScale);
    const FVector3& GetScale() const { return m_vScale; }
    FFloat GetScaleMag() const { return m_fScaleMag; } // the length of the scale, but 1 for the unit scale

    void SetTransform(const FVector3& vPos, const FVector3& vEulerAngle, const FVector3& vScale);
    const FMatrix4x4& GetMatrix() const { return m_Matrix; }

    bool bDirtyPos = false, bDirtyEuler = false, bDirtyScale = false; // changed since the node last applied it
    bool bPlaced = false;                                             // the position has been set at least once

private:
    void LookAlong(); // the direction, with the stored up axis
    FMatrix3x3 Turn(const FVector3& vEulerAngle);

    FVector3 m_vLastPosition, m_vPosition, m_vEulerAngle, m_vScale = FVector3::one;
    FVector3 m_vDirection = FVector3::forward, m_vUp = FVector3::up, m_vRight = FVector3::right;
    FFloat m_fScaleMag = 1;
    FMatrix4x4 m_Matrix = FMatrix4x4::identity; // of the position, the angle and the scale
};

}
