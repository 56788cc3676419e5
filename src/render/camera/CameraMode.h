#pragma once

#include "render/camera/ValueLerps.h"

#include <array>

namespace morvane {

class Actor;
class IBaseCameraController;

enum class ECameraLockZoomFlag : uint8_t { LookAtX, LookAtY, LookAtZ, PosX, PosY, PosZ, RotX, RotY, RotZ, Fov, Count };

// Base of the game's camera modes. A mode holds the pose that the controller gives the camera: a base position, offsets
// that ease towards their targets, a slow random scatter of the view direction, and limits for each axis.
// Constructing a mode runs only this class's Reset; a derived constructor calls its own.
class CameraMode : public Object {
    TYPE(CameraMode, Object)
public:
    static constexpr float DefaultFov = 45;

    CameraMode() { CameraMode::Reset(); }

    void Destroy() override { Reset(); }
    virtual void Reset(); // keeps the Euler angles; the up vector becomes zero
    virtual void Start() { Blance(); }
    virtual void End() { Reset(); }
    virtual void Blance(); // jumps to the targets, except those of the Euler angles and the scatter
    virtual void Update(float fFrame);
    void ResetLockOffsets(); // keeps the offset of the field of view

    void SetController(IBaseCameraController* controller);
    void EnableTween(bool bEnable) { m_bTweenEffect = bEnable; }
    void SetCurrentTrans(const Vector3& trans) { m_vCurrentTrans = trans; }
    void SetExternOffset(const Vector3& offset) { m_ExternOffset = offset; }
    void SetExternEulerAngleOffset(const Vector3& offset) { m_ExternEulerAngleOffset = offset; }

    // ---- Targets. `bAmount` adds to the target instead of replacing it. `fLerp` is the rate; 0 or less jumps.

    void SetCurrentTransOffset(Vector3 vCurrentTrans, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    void SetCurrentEulerAngle(Vector3 vEulerAngle, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    void SetCurrentUp(Vector3 vUp, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    void SetCurrentFov(float fFov, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    void SetCurrentLookAtOffset(Vector3 offset, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    void SetLockCameraOffset(Vector3 vOffset, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    void SetLockCameraLookAtOffset(Vector3 vOffset, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    void SetLockEulerAngleOffset(Vector3 vOffset, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    // Pitch sets y of the Euler offset, yaw sets -x and roll sets -z.
    void SetLockPitchOffset(float fOffset, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    void SetLockYawOffset(float fOffset, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    void SetLockRollOffset(float fOffset, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    void SetLockUpOffset(Vector3 vUp, bool bAmount = false, float fLerp = 0, bool pingpong = false);
    void SetLockFovOffset(float fOffset, bool bAmount = false, float fLerp = 0, bool pingpong = false);

    // ---- The pose. `bFinal` returns the targets instead of the current values.

    Vector3 GetCurrentTransOffset(bool bFinal) const;
    Vector3 GetCurrentLookAtOffset(bool bFinal) const;
    Vector3 GetLockCameraOffset(bool bFinal) const;
    Vector3 GetLockCameraLookAtOffset(bool bFinal) const;
    Vector3 GetFinalLookAtOffset(bool bFinal) const;
    Vector3 GetCurrentUp(bool bFinal) const;
    float GetCurrentFov(bool bFinal) const;     // within its lock
    Vector3 GetCurrentTrans(bool bFinal) const; // within its locks
    virtual Vector3 GetCurrentEulerAngle(bool bExternAdd, bool bFinal) const;
    virtual Vector3 GetCurrentLookAt(bool bFinal) const; // where the view meets the plane y = 0, plus the offsets

    Vector3 GetLockEulerAngleOffset() const { return m_vLockEulerAngleOffset.value; }
    Vector3 GetLockUpOffset() const { return m_vLockUpOffset.value; }
    float GetLockFovOffset() const { return m_fLockFovOffset.value; }
    Vector3Lerp GetLockEulerAngleOffsetLerp() const { return m_vLockEulerAngleOffset; }
    FloatLerp GetLockFovOffsetLerp() const { return m_fLockFovOffset; }
    Vector3Lerp GetLockCameraLookAtOffset() const { return m_vLockCameraLookAtOffset; }

    // ---- Locks. This class enforces those of the position and the field of view. Unknown flags are ignored.

    void SetLockZoom(ECameraLockZoomFlag flag, float min, float max); // in either order
    void SetLockZoom(ECameraLockZoomFlag flag, const Vector2& limit) { SetLockZoom(flag, limit.x, limit.y); }
    void EnableLockZoom(ECameraLockZoomFlag flag, bool bEnable);
    bool IsEnableLockZoom(ECameraLockZoomFlag flag) const;
    float ClampLockZoom(ECameraLockZoomFlag flag, float curValue) const;
    void ClampLockZoom(ECameraLockZoomFlag flag, float* curValue) const { *curValue = ClampLockZoom(flag, *curValue); }
    void ClearAllLockZoomFlags() { m_LockZoomFlags = 0; }
    void ClearLockZooms();

    // ---- Scatter: the view glides to a random angle within `scatter`, rests `fFrequency` seconds and glides on.

    virtual void SetLookFocusScatter(Vector3 scatter, float fIntensity, float fFrequency);
    void ReStartFocusScatter();
    // The scatter returns to zero when one of these points is about to leave the view.
    void AddScatterRivetPoint(Vector3 point, bool bClear = false);
    void ClearScatterRivetPoint() { m_vLookScatterRivetPoint.clear(); }

    // ---- For modes that follow a target

    virtual Actor* GetFollowLookAtActor() const { return nullptr; }
    virtual void SetFollowLookAtActor(Actor* /*pActor*/) {}
    virtual Vector3 GetFollowLookAtPosition() const { return {}; }
    virtual void SetFollowLookAtPosition(Vector3 /*pos*/, bool /*bForce*/) {}
    virtual void SetFollowDistance(float /*fDistance*/, bool /*bReMinMax*/, bool /*bAmount*/) {}
    virtual float GetFollowDistance(bool /*bFinal*/) const { return 0; }
    virtual void AppendFollowDistance(float /*fDistance*/, bool /*bReMinMax*/, bool /*bAmount*/, float /*fLerp*/,
        bool /*pingpong*/, bool /*bClamp*/) {}
    virtual void SetLockOffsetDistance(float /*fDistance*/, bool /*bAmount*/, float /*fLerp*/, bool /*pingpong*/) {}
    virtual bool IsLockOffsetDistanceLerping(float /*factor*/) const { return false; }

protected:
    // The rule of all the setters above, also for the lerps that derived modes add.
    template<class L, class T>
    static void SetTarget(L& lerp, const T& value, bool bAmount, float fLerp, bool pingpong) {
        lerp.toValue = bAmount ? lerp.toValue + value : value;
        if (!(fLerp > 0)) return lerp.Blance();

        lerp.SetPingpong(pingpong);
        lerp.fFactor = fLerp;
    }
    template<class T> static T ValueOf(const PingpongLerp<T>& lerp, bool bFinal) {
        return bFinal ? lerp.toValue : lerp.value;
    }

    Ref<IBaseCameraController> m_pController;
    FloatLerp m_fLockFovOffset, m_fCurrentFov;
    Vector3Lerp m_vLockCameraOffset, m_vLockCameraLookAtOffset, m_vLockEulerAngleOffset, m_vLockUpOffset;
    Vector3Lerp m_vCurrentLookatOffset, m_vCurrentTransOffset, m_vCurrentEulerAngle, m_vCurrentUp;
    Vector3 m_vCurrentTrans, m_ExternOffset, m_ExternEulerAngleOffset;
    bool m_bTweenEffect = true;

    Vector4 m_LookFocusScattingAxis; // x, y, z: the amplitude; w: seconds until the next target, negative while gliding
    float m_LookFocusScattingFrequency = 0;
    Vector3Lerp m_LookFocusScatter;
    std::vector<Vector3> m_vLookScatterRivetPoint;

private:
    template<class Visit> void ForEachOffset(Visit visit); // every lerp but the Euler angles and the scatter
    void SetLockAxisOffset(float Vector3::*axis, float fOffset, bool bAmount, float fLerp, bool pingpong);
    void UpdateScatter(float fFrame);
    bool AreRivetPointsInView() const;

    uint16_t m_LockZoomFlags = 0;
    std::array<Vector2, static_cast<size_t>(ECameraLockZoomFlag::Count)> m_arrLockZooms; // (min, max)
};

}
