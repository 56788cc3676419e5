#pragma once

#include "engine/base/Event.h"
#include "render/camera/CameraMode.h"
#include "render/camera/ICameraController.h"

#include <functional>

namespace morvane {

// Static access to the game camera, which the game's scripts implement and register here. While nothing is registered,
// queries return a neutral value and commands do nothing, so any code may call at any time. Main thread only.
class CameraKit {
public:
    using Event_MainCamera = std::function<Camera*()>;
    using Event_MainCameraCulling = std::function<Matrix4x4()>;
    using Event_MainCameraVec3 = std::function<Vector3()>;
    using Event_MainCameraFOV = std::function<float()>;
    using Event_MainCameraBool = std::function<bool()>;

    // ---- Set by the game's scripts

    static Event<bool> OnCameraEnable; // raised by the controller when the game camera is switched on or off
    static Ref<ICameraController> cameraController;
    static Event_MainCamera getMainCamera;
    static Event_MainCameraCulling getMainCameraCulling;
    static Event_MainCameraVec3 getMainCameraPosition, getMainCameraEulerAngle;
    static Event_MainCameraVec3 getMainCameraDirection, getMainCameraLookat;
    static Event_MainCameraFOV getMainCameraFov;
    static Event_MainCameraBool getMainCameraIsActived;

    // ---- Served by the callbacks

    static Camera* MainCamera();
    static Vector3 MainCameraPosition();
    static Vector3 MainCameraEulerAngle();
    static Vector3 MainCameraDirection(); // forward without a callback
    static Vector3 MainCameraLookAt();
    static Matrix4x4 MainCameraCulling();
    static bool MainCameraIsActived();
    static bool IsEditorMode() { return false; }

    static Vector3 ScreenToWorldPos(const Vector3& screen); // z is the distance from the camera
    static Vector3 ScreenRayWorldPos(const Vector3& screen, float floorY = 0);

    // ---- Forwarded to the controller

    static Transform* GetTransform();
    static bool IsInView(const Vector3& position, float factor);
    static bool ScreenPointToRay(const Vector3& screenPos, Ray& ray); // without a controller: false and a zero ray

    static CameraMode* GetCurrentMode();
    static CameraMode* GetMode(const std::string& strMode);
    static void RegisterCameraMode(const std::string& strMode, CameraMode* pMode);
    // Switches even if the mode is no T, but then returns null.
    template<class T> static T* SwitchMode(const std::string& strMode, bool bEnd) {
        return cameraController ? As<T>(cameraController->SwitchMode(strMode, bEnd)) : nullptr;
    }
    template<class T> static T* GetEffect() { return cameraController ? cameraController->GetEffect<T>() : nullptr; }
    static void StopAllEffect();

    static void SetLerpFormToMode(const Vector3& transPosition, const Vector3& eulerAngle, float fov, float fTime);
    static void SetCameraSlot(const ACameraSlots::Slot& pSlot, float fTime);
    static void ActiveRoot(bool bActive);
    static void CloseCameraRef(bool close);
    static void Enable(bool bEnable);
    static void ForceUpdate();
    static void SetCameraClearFlag(CameraClear flags, const Color& color);
    static void SetCameraNear(float fNear);
    static void SetCameraFar(float fFar);

    static void ActiveVolume(bool bVolumeActive);
    static void UpdateActiveVolume();
    static bool IsActiveVolume();
    static Volume* GetPostProcessVolume();
    static void SetPostProcess(VolumeProfile* profile);
    static void SetURPAsset(PipelineAsset* urpAsset);

    static PipelineCamera* GetURPCamera();
    static void SetURPCamera(PipelineCamera* camera);
    static void AddCameraStack(Camera* camera, ECameraType cameraType, bool bAfter);
    static void RemoveCameraStack(Camera* camera);
    static void SwapCamera(Camera* camera, ECameraType typeCamera);
    static void SwapCamera(Camera* camera, Camera* other);
    // Moves every stacked camera with this tag to a new place in the stack. Needs a main framework.
    static void RePushCamera(const std::string& cameraTag, ECameraType typeCamera, bool bAfter);
};

}
