/*
 * Gives each CameraKit call a defined result whether or not a game camera exists. The MainCamera
 * queries go through AskCallback, which calls a registered std::function, and most other calls go
 * through ForwardToController, which calls a method of the registered controller. The two routes
 * are independent: with callbacks but no controller, MainCamera can still answer while
 * GetURPCamera returns null. ScreenToWorldPos and ScreenRayWorldPos build on MainCamera, but
 * ScreenPointToRay asks the controller. Nothing is cached here, so a call sees what is registered
 * at that moment.
 */
#include "render/camera/CameraKit.h"

#include "core/BaseUtil.h"
#include "engine/scene/SceneObject.h"
#include "framework/module/ModuleManager.h"

namespace morvane {

Event<bool> CameraKit::OnCameraEnable;
Ref<ICameraController> CameraKit::cameraController;
CameraKit::Event_MainCamera CameraKit::getMainCamera;
CameraKit::Event_MainCameraCulling CameraKit::getMainCameraCulling;
CameraKit::Event_MainCameraVec3 CameraKit::getMainCameraPosition, CameraKit::getMainCameraEulerAngle;
CameraKit::Event_MainCameraVec3 CameraKit::getMainCameraDirection, CameraKit::getMainCameraLookat;
CameraKit::Event_MainCameraFOV CameraKit::getMainCameraFov;
CameraKit::Event_MainCameraBool CameraKit::getMainCameraIsActived;

// The neutral value stands in only for a missing callback. A registered callback's result is
// passed on as it is, even null, so users of MainCamera must still check the pointer.
template<class T> static T AskCallback(const std::function<T()>& callback, const T& neutral = T()) {
    return callback ? callback() : neutral;
}

// Calls a method of the controller; without one, returns null, false or nothing.
template<class Method, class... Args> static auto ForwardToController(Method method, const Args&... args) {
    ICameraController* controller = CameraKit::cameraController.Get();
    using Result = decltype((controller->*method)(args...));
    // For a command, Result is void and Result() is a valid void expression, so one template
    // serves commands and queries alike.
    return controller ? (controller->*method)(args...) : Result();
}

Camera* CameraKit::MainCamera() { return AskCallback(getMainCamera); }
Vector3 CameraKit::MainCameraPosition() { return AskCallback(getMainCameraPosition); }
Vector3 CameraKit::MainCameraEulerAngle() { return AskCallback(getMainCameraEulerAngle); }
// A default vector would not be a usable direction, hence the explicit fallback.
Vector3 CameraKit::MainCameraDirection() { return AskCallback(getMainCameraDirection, Vector3::Forward); }
Vector3 CameraKit::MainCameraLookAt() { return AskCallback(getMainCameraLookat); }
Matrix4x4 CameraKit::MainCameraCulling() { return AskCallback(getMainCameraCulling); }
bool CameraKit::MainCameraIsActived() { return AskCallback(getMainCameraIsActived); }

Vector3 CameraKit::ScreenToWorldPos(const Vector3& screen) {
    const Camera* camera = MainCamera();
    return camera ? camera->ScreenToWorld(screen) : Vector3();
}

Vector3 CameraKit::ScreenRayWorldPos(const Vector3& screen, float floorY) {
    const Camera* camera = MainCamera();
    // Only x and y choose the ray; screen.z is ignored, and floorY is what settles how far along
    // the ray the point lies.
    return camera ? BaseUtil::RayHitPos(camera->ScreenPointToRay({screen.x, screen.y}), floorY) : Vector3();
}

Transform* CameraKit::GetTransform() { return ForwardToController(&ICameraController::GetTransform); }

bool CameraKit::IsInView(const Vector3& position, float factor) {
    return cameraController && cameraController->IsInView(position, factor);
}

bool CameraKit::ScreenPointToRay(const Vector3& screenPos, Ray& ray) {
    if (!cameraController) {
        // The output is written on failure too, so a caller that ignores the result doesn't go on
        // with an old ray.
        ray = Ray(Vector3::Zero, Vector3::Zero);
        return false;
    }

    ray = cameraController->ScreenPointToRay(screenPos);
    return true;
}

CameraMode* CameraKit::GetCurrentMode() { return ForwardToController(&ICameraController::GetCurrentMode); }
CameraMode* CameraKit::GetMode(const std::string& strMode) {
    return ForwardToController(&ICameraController::GetMode, strMode);
}
void CameraKit::RegisterCameraMode(const std::string& strMode, CameraMode* pMode) {
    ForwardToController(&ICameraController::RegisterCameraMode, strMode, pMode);
}
void CameraKit::StopAllEffect() { ForwardToController(&ICameraController::StopAllEffect); }

void CameraKit::SetLerpFormToMode(const Vector3& transPosition, const Vector3& eulerAngle, float fov, float fTime) {
    ForwardToController(&ICameraController::SetLerpFormToMode, transPosition, eulerAngle, fov, fTime);
}
void CameraKit::SetCameraSlot(const ACameraSlots::Slot& pSlot, float fTime) {
    ForwardToController(&ICameraController::SetCameraSlot, pSlot, fTime);
}
void CameraKit::ActiveRoot(bool bActive) { ForwardToController(&ICameraController::ActiveRoot, bActive); }
void CameraKit::CloseCameraRef(bool close) { ForwardToController(&ICameraController::CloseCameraRef, close); }
void CameraKit::Enable(bool bEnable) { ForwardToController(&ICameraController::Enable, bEnable); }
// A call through a method pointer can't use default arguments, so the 0.0f must be given.
void CameraKit::ForceUpdate() { ForwardToController(&ICameraController::ForceUpdate, 0.0f); }
void CameraKit::SetCameraClearFlag(CameraClear flags, const Color& color) {
    ForwardToController(&ICameraController::SetCameraClearFlag, flags, color);
}
void CameraKit::SetCameraNear(float fNear) { ForwardToController(&ICameraController::SetCameraNear, fNear); }
void CameraKit::SetCameraFar(float fFar) { ForwardToController(&ICameraController::SetCameraFar, fFar); }

void CameraKit::ActiveVolume(bool bVolumeActive) {
    ForwardToController(&ICameraController::ActiveVolume, bVolumeActive);
}
void CameraKit::UpdateActiveVolume() { ForwardToController(&ICameraController::UpdateActiveVolume); }
bool CameraKit::IsActiveVolume() { return ForwardToController(&ICameraController::IsActiveVolume); }
Volume* CameraKit::GetPostProcessVolume() { return ForwardToController(&ICameraController::GetPostProcessVolume); }
void CameraKit::SetPostProcess(VolumeProfile* profile) {
    ForwardToController(&ICameraController::SetPostProcess, profile);
}
void CameraKit::SetURPAsset(PipelineAsset* urpAsset) { ForwardToController(&ICameraController::SetURPAsset, urpAsset); }

PipelineCamera* CameraKit::GetURPCamera() { return ForwardToController(&ICameraController::GetURPCamera); }
void CameraKit::SetURPCamera(PipelineCamera* camera) { ForwardToController(&ICameraController::SetURPCamera, camera); }
void CameraKit::AddCameraStack(Camera* camera, ECameraType cameraType, bool bAfter) {
    ForwardToController(&ICameraController::AddCameraStack, camera, cameraType, bAfter);
}
void CameraKit::RemoveCameraStack(Camera* camera) {
    ForwardToController(&ICameraController::RemoveCameraStack, camera);
}

void CameraKit::SwapCamera(Camera* camera, ECameraType typeCamera) {
    // GetCamera may find no camera of this type; the overload below then ignores the swap.
    if (cameraController) SwapCamera(camera, cameraController->GetCamera(typeCamera));
}

void CameraKit::SwapCamera(Camera* camera, Camera* other) {
    if (camera && other) ForwardToController(&ICameraController::SwapCamera, camera, other);
}

void CameraKit::RePushCamera(const std::string& cameraTag, ECameraType typeCamera, bool bAfter) {
    // An empty tag would match every stacked camera whose own tag is empty, and move them all.
    if (!ModuleManager::mainFramework() || cameraTag.empty()) return;
    const PipelineCamera* data = GetURPCamera();
    // Null means either that there is no controller or that it has no such camera.
    if (!data) return;

    // Collected first, because removing a camera changes the stack.
    std::vector<Ref<Camera>> tagged;
    // The entries are Refs and may have expired, so each is tested before its owner is read.
    for (const Ref<Camera>& camera : data->cameraStack)
        if (camera && camera->Owner().tag == cameraTag) tagged.push_back(camera);

    // All tagged cameras leave before the first returns. With a stack of A, B, C and the tag on A
    // and C, only B remains when A is added again, then C follows. Moving them one by one would
    // place A while C still held its old position.
    for (const Ref<Camera>& camera : tagged)
        if (camera) RemoveCameraStack(camera.Get());
    // Tested again, because a camera may have been destroyed by the calls since it was collected.
    for (const Ref<Camera>& camera : tagged)
        if (camera) AddCameraStack(camera.Get(), typeCamera, bAfter);
}

}
