/*
 * Finds and sets a rig's cameras by role, and publishes a scene's main camera with its transform
 * in shared statics while the component is enabled.
 */
#include "render/camera/CameraRig.h"

namespace morvane {

REGISTER(CameraSetting)
REGISTER(CameraSlots)
REGISTER(CatchMainCamera)

Camera* CameraSetting::GetCamera(ECameraType type) const {
    const auto index = static_cast<size_t>(type);
    // Checks the real size of the list, so a role beyond it gives null.
    return index < m_arCamera.size() ? m_arCamera[index].Get() : nullptr;
}

void CameraSetting::SetCamera(ECameraType type, Camera* camera) {
    const auto index = static_cast<size_t>(type);
    if (index < m_arCamera.size()) m_arCamera[index] = camera;
}

void CatchMainCamera::OnEnable() {
    CatchMainCameraUtil::MainCamera = mainCamera;
    if (mainCamera) CatchMainCameraUtil::MainTransform = &mainCamera->GetTransform();
}

void CatchMainCamera::OnDisable() {
    CatchMainCameraUtil::MainCamera = nullptr;
    CatchMainCameraUtil::MainTransform = nullptr;
}

}
