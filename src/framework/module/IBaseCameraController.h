#pragma once

#include "engine/device/TextureFormat.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Shapes.h"
#include "framework/instance/ACameraSlots.h"

namespace engine {
class Camera;
class Texture;
}

namespace morvane {

class CameraMode;

// The role of an extra camera in the game camera's stack.
enum class ECameraType : uint8_t { Background, Force, Effect, Count };

// The game camera as the framework and the action events see it. The game's scripts implement it on a Tracked object.
class IBaseCameraController {
public:
    virtual ~IBaseCameraController() = default;

    virtual void StartUp() = 0;
    virtual bool IsEnable() const = 0;
    virtual bool IsClosed() const = 0;
    virtual void Enable(bool bEnable) = 0;
    virtual void CloseCamera(bool bClose) = 0;
    virtual void CloseCameraRef(bool bClose) = 0; // counted: the camera reopens when every caller has reopened it
    virtual void ActiveRoot(bool bActive) = 0;    // shows or hides the camera's root object
    virtual void ActiveVolume(bool bActive) = 0;  // switches the global post-processing volume
    virtual bool IsActiveVolume() const = 0;

    // Modes belong to the caller that registers them. Lookups return null for an unknown name.
    virtual void RegisterCameraMode(const std::string& strMode, CameraMode* pMode) = 0;
    virtual CameraMode* SwitchMode(const std::string& strMode, bool bEnd) = 0;
    virtual CameraMode* SwitchMode(CameraMode* mode, bool bEnd) = 0;
    virtual CameraMode* GetCurrentMode() const = 0;
    virtual CameraMode* GetMode(const std::string& strMode) const = 0;

    virtual void UpdateFov(float fFov) = 0;
    virtual float GetFov() const = 0;
    virtual Vector3 GetDir() const = 0;
    virtual Vector3 GetRight() const = 0;
    virtual Vector3 GetUp() const = 0;
    virtual Vector3 GetPosition() const = 0;
    virtual Vector3 GetEulerAngle() const = 0;
    virtual Vector3 GetCurrentLookAt() const = 0;
    virtual Vector3 GetCurrentFollowLookAt() const = 0;

    // Puts the camera at this pose and blends from there into the current mode over `fTime` seconds.
    virtual void SetLerpFormToMode(Vector3 transPosition, Vector3 eulerAngle, float fov, float fTime) = 0;
    virtual void SetCameraSlot(ACameraSlots::Slot pSlot, float fLerpTime) = 0;
    virtual void SetCameraNear(float fNear) = 0;
    virtual void SetCameraFar(float fFar) = 0;

    virtual Transform* GetTransform() const = 0; // of the camera rig
    virtual Camera* GetCamera() const = 0;
    virtual Camera* GetCamera(ECameraType type) const = 0;
    virtual void SetCameraCullingMask(ECameraType type, uint32_t cullingMask) = 0;
    virtual void RestoreCameraCullingMask(ECameraType type) = 0;
    virtual uint32_t GetCameraCullingMask(ECameraType type) const = 0;

    // `viewRc` is a part of the view, from (0, 0) at its lower left to (1, 1) at its upper right.
    virtual bool IsInView(const Vector3& pos, const Rect& viewRc) const = 0;
    // `factor` is a margin around the view: 0.1 widens it by a tenth, -0.1 narrows it.
    virtual bool IsInView(const Vector3& pos, float factor) const = 0;
    virtual Ray ScreenPointToRay(const Vector3& mousePos) const = 0;

    virtual void StopAllEffect() = 0;
    virtual bool IsTweenEffecting(float fFactorError) const = 0;
    virtual void ForceUpdate(float fFrame) = 0;
    virtual void Shake(float fDuration, Vector3 vIntense, Vector3 vHertz, const AnimationCurve* Damping) = 0;
    // `pTarget` may be null.
    virtual void CloseUp(Transform* pTarget, Vector3 duration, Vector3 lookat, Vector3 translate, float fFov) = 0;
    virtual Texture* CaptureScreenTexture(int sw, int sh, TextureFormat format) = 0;
    virtual bool IsAnimPathPlaying(int nId) const = 0;
};

}
