#include "render/scene/LevelScene.h"

#include "config/quality/GameQuality.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "render/camera/CameraKit.h"

#include <utility>

namespace morvane {

REGISTER(LevelScene)
REGISTER(SubScene)
REGISTER(SceneEventTrigger)

void LevelScene::Update() {
    if (!Mirror) return;

    const int direction = CameraKit::MainCameraDirection().z > 0 ? 1 : -1;
    if (std::exchange(m_nDir, direction) == direction) return;

    const Vector3 scale = GetScale();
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
    RestoreShadowDistance();
    DyncmicTransformCollects::UnCollect(Name());
}

void SubScene::OnEnable() {
    if (ToggleEnableAndDisable) UseProfile();
}

void SubScene::OnDisable() {
    if (ToggleEnableAndDisable) RestoreProfile();
}

void SubScene::UseProfile() {
    if (!volumeProfile || !CameraKit::cameraController) return;

    CameraKit::SetPostProcess(volumeProfile.Get());
    if (!urpAsset) return;

    if (m_fBackupShadowDistance < 0) m_fBackupShadowDistance = urpAsset->shadowDistance;
    if (shadowDistance > 0) urpAsset->shadowDistance = shadowDistance;
    CameraKit::SetURPAsset(urpAsset.Get());
}

// The asset is shared, so its distance goes back even if the camera controller has gone first.
void SubScene::RestoreProfile() {
    RestoreShadowDistance();
    if (volumeProfile) CameraKit::SetPostProcess(GameQuality::volumeProfile());
    if (urpAsset) CameraKit::SetURPAsset(GameQuality::urpAsset());
}

void SubScene::RestoreShadowDistance() {
    const float saved = std::exchange(m_fBackupShadowDistance, -1);
    if (urpAsset && saved >= 0) urpAsset->shadowDistance = saved;
}

float SubScene::GetShadowDistance() const {
    if (shadowDistance > 0) return shadowDistance;
    return urpAsset ? urpAsset->shadowDistance : -1;
}

}
