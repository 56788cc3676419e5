#pragma once

#include "render/camera/CameraKit.h"
#include "render/camera/CameraRig.h"
#include "render/camera/ShadowDistanceOverride.h"
#include "scene/CameraEffects.h"

#include <map>

namespace morvane {

// The sample game's camera controller, on the root of a prefab with a CameraSetting. After every frame's updates it
// takes the pose of the current mode, blends into it after a cut, and lets the effects change it.
//
//     GameCamera* camera = GameCamera::Spawn(*host.CameraPrefab);
//     CameraKit::SwitchMode<FollowMode>("follow", true)->SetFollowLookAtActor(hero);
class GameCamera : public Component, public ICameraController, public ICameraEffectCallback {
    TYPE(GameCamera, Component)
public:
    // Clones the prefab and starts it with the modes "follow" (the current one) and "orbit". Returns null if the prefab
    // has no CameraSetting with a base camera.
    static GameCamera* Spawn(const SceneObject& prefab);

    std::map<int, PathEffect::Path> paths; // for PlayAniPath, by id

    void StartUp() override; // registers with CameraKit
    void LateUpdate() override;
    void OnDestroy() override;

    // ---- Switches

    bool IsEnable() const override { return isOn; }
    bool IsClosed() const override { return isClosed || closeCount > 0; }
    void Enable(bool bEnable) override;
    void CloseCamera(bool bClose) override;
    void CloseCameraRef(bool bClose) override;
    void ActiveRoot(bool bActive) override;

    // ---- Modes and the pose

    void RegisterCameraMode(const std::string& strMode, CameraMode* pMode) override;
    // `bEnd` ends the previous mode, which resets it. Without such a mode, nothing changes.
    CameraMode* SwitchMode(const std::string& strMode, bool bEnd) override {
        return SwitchMode(GetMode(strMode), bEnd);
    }
    CameraMode* SwitchMode(CameraMode* mode, bool bEnd) override;
    CameraMode* GetCurrentMode() const override { return currentMode.Get(); }
    CameraMode* GetMode(const std::string& strMode) const override;

    void ForceUpdate(float fFrame) override;
    void UpdateFov(float fFov) override;
    void SetLerpFormToMode(Vector3 transPosition, Vector3 eulerAngle, float fov, float fTime) override;
    void SetCameraSlot(ACameraSlots::Slot pSlot, float fLerpTime) override; // holds until the next SwitchMode

    float GetFov() const override { return pose.fov; }
    Vector3 GetDir() const override { return pose.rotation * Vector3::Forward; }
    Vector3 GetRight() const override { return pose.rotation * Vector3::Right; }
    Vector3 GetUp() const override { return pose.rotation * Vector3::Up; }
    Vector3 GetPosition() const override { return pose.position; }
    Vector3 GetEulerAngle() const override { return pose.rotation.EulerAngles(); }
    Vector3 GetCurrentLookAt() const override;
    Vector3 GetCurrentFollowLookAt() const override;

    bool IsInView(const Vector3& pos, const Rect& viewRc) const override;
    bool IsInView(const Vector3& pos, float factor) const override;
    Ray ScreenPointToRay(const Vector3& mousePos) const override;

    // ---- Effects

    void Shake(float fDuration, Vector3 vIntense, Vector3 vHertz, const AnimationCurve* Damping) override;
    void CloseUp(Transform* pTarget, Vector3 duration, Vector3 lookat, Vector3 translate, float fFov) override;
    // Without `bAbs` the path is relative to the trigger's position.
    IPlayableBase* PlayAniPath(
        int nId, Transform* pTrigger, bool bAbs, float offsetX, float offsetY, float offsetZ) override;
    bool IsAnimPathPlaying(int nId) const override { return path->IsPlaying() && path->PathId() == nId; }
    bool IsTweenEffecting(float fFactorError) const override; // blending, or farther than that from the mode's target
    void StopAllEffect() override;

    void OnEffectPosition(const Vector3& pos) override;
    void OnEffectEulerAngle(const Vector3& eulerAngle) override;
    void OnEffectLookAt(const Vector3& lookAt) override;
    void OnEffectFov(float fov) override;
    void OnFollowPosition(const Vector3& pos) override;

    // ---- The cameras and their stack (GameCameraStack.cpp)

    Transform* GetTransform() const override;
    Camera* GetCamera() const override { return setting ? setting->URPCamera.Get() : nullptr; }
    Camera* GetCamera(ECameraType type) const override { return setting ? setting->GetCamera(type) : nullptr; }
    void SetCameraNear(float fNear) override;
    void SetCameraFar(float fFar) override;
    void SetCameraClearFlag(CameraClear flags, const Color& color) override;
    void SetCameraCullingMask(ECameraType type, uint32_t cullingMask) override;
    void RestoreCameraCullingMask(ECameraType type) override;
    uint32_t GetCameraCullingMask(ECameraType type) const override;
    // Paints what all cameras see. The texture is reused by the next call.
    Texture* CaptureScreenTexture(int sw, int sh, TextureFormat format) override;

    PipelineCamera* GetURPCamera() const override { return stackHolder.Get(); }
    void SetURPCamera(PipelineCamera* camera) override { stackHolder = camera; }
    void AddCameraStack(Camera* pCamera, ECameraType type, bool bAfter) override;
    void RemoveCameraStack(Camera* pCamera) override;
    void SwapCamera(Camera* camera, Camera* typeCamera) override; // each takes the other's place in the stack, if any

    void SetURPAsset(PipelineAsset* urpAsset) override { PipelineAsset::overrideAsset = urpAsset; }
    Volume* GetPostProcessVolume() const override { return setting ? setting->postProcessVolume.Get() : nullptr; }
    void SetPostProcess(VolumeProfile* profiler) override;
    void ActiveVolume(bool bActive) override;
    bool IsActiveVolume() const override { return isVolumeWanted; }
    void UpdateActiveVolume() override;

protected:
    Object* FindEffect(const TypeInfo& type) override;
    Object* FindPost(const TypeInfo& type) override;

private:
    struct Pose {
        Vector3 position;
        Quaternion rotation;
        float fov = CameraMode::DefaultFov;
    };

    void RegisterWithKit();
    Camera* ShownCamera() const;
    void RefreshSwitches();
    static Pose PoseOf(const CameraMode& mode);
    void Blend(float fFrame);
    void ApplyPose();
    void SetOnAllCameras(float Camera::*field, float value);
    std::array<ACameraEffect*, 3> Effects() const { return {path.get(), closeUp.get(), shake.get()}; } // in order

    Ref<CameraSetting> setting;
    Ref<PipelineCamera> stackHolder;
    std::array<uint32_t, static_cast<size_t>(ECameraType::Count)> authoredMasks{};
    Ref<Texture2D> capture;
    bool isOn = true, isClosed = false, isVolumeWanted = true;
    int closeCount = 0;

    std::map<std::string, Ref<CameraMode>> modes;
    std::vector<std::unique_ptr<CameraMode>> ownModes;
    Ref<CameraMode> currentMode, slotMode;
    ShadowDistanceOverride slotShadows; // until the camera leaves the slot

    Pose pose, poseBeforeEffects, blendStart;
    float blendTime = 0, blendDuration = 0;

    std::unique_ptr<PathEffect> path{Create<PathEffect>()};
    std::unique_ptr<CloseUpEffect> closeUp{Create<CloseUpEffect>()};
    std::unique_ptr<ShakeEffect> shake{Create<ShakeEffect>()};
    bool isEffectOffset = false; // the effect that is updating adds to the pose instead of replacing it
};

}
