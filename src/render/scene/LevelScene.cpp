/*
 * Turns a mirrored level to suit the camera's direction, and lets a sub-scene lend its volume
 * profile and pipeline asset to the camera. UseProfile and RestoreProfile are a pair: whatever
 * ends a sub-scene's use restores the shared asset's shadow distance and gives the look back.
 */
#include "render/scene/LevelScene.h"

#include "engine/base/Assign.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "render/camera/CameraKit.h"
#include "render/camera/CameraLook.h"

namespace morvane {

REGISTER(LevelScene)
REGISTER(SubScene)
REGISTER(SceneEventTrigger)

void LevelScene::Update() {
    if (!Mirror) return;

    const int direction = CameraKit::MainCameraDirection().z > 0 ? 1 : -1;
    if (!Assign(m_nDir, direction)) return;

    const Vector3 scale = GetScale();
    // Taking the absolute value first makes the result independent of the present sign: a z scale
    // of -2 becomes 2 for direction 1 and stays -2 for -1.
    SetScale({scale.x, scale.y, std::abs(scale.z) * static_cast<float>(direction)});
}

// The pool has restored the prefab's scale.
void LevelScene::OnPoolReady() {
    AInstanceAble::OnPoolReady();
    m_nDir = 1;
}

// ---- Sub-scenes

void SubScene::Awake() { DyncmicTransformCollects::Collect(Name(), &GetTransform()); }

void SubScene::OnDestroy() {
    RestoreProfile();
    DyncmicTransformCollects::UnCollect(Name(), &GetTransform());
}

void SubScene::OnEnable() {
    if (ToggleEnableAndDisable) UseProfile();
}

void SubScene::OnDisable() {
    if (ToggleEnableAndDisable) RestoreProfile();
}

void SubScene::UseProfile() {
    if (!volumeProfile || !CameraKit::cameraController) return;

    // Restoring first means that a repeated call starts from the asset's own shadow distance, not
    // from the override of the call before.
    m_Shadows.Restore();
    if (urpAsset) m_Shadows.Set(*urpAsset, shadowDistance);
    CameraLook::Take(*this, volumeProfile.Get(), urpAsset.Get());
}

// The asset is shared, so its distance goes back even if the camera controller has gone first.
void SubScene::RestoreProfile() {
    m_Shadows.Restore();
    CameraLook::GiveBack(*this);
}

float SubScene::GetShadowDistance() const {
    if (shadowDistance > 0) return shadowDistance;
    return urpAsset ? urpAsset->shadowDistance : -1;
}

}
