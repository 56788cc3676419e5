#include "render/scene/LevelScene.h"

#include "framework/instance/DyncmicTransformCollects.h"
#include "render/camera/CameraKit.h"
#include "render/camera/CameraLook.h"

#include <algorithm>
#include <utility>
#include <vector>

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

namespace {
// A pipeline asset whose shadow distance sub-scenes have changed. The latest one with a distance of its own decides.
struct ChangedShadows {
    Ref<PipelineAsset> pipeline;
    float authoredDistance;
    std::vector<Ref<SubScene>> users;

    void Apply() const {
        float distance = authoredDistance;
        for (const Ref<SubScene>& user : users)
            if (user && user->shadowDistance > 0) distance = user->shadowDistance;
        if (pipeline) pipeline->shadowDistance = distance;
    }
};
}

static auto& AllChangedShadows() {
    static auto& all = *new std::vector<ChangedShadows>;
    return all;
}

static void ChangeShadows(SubScene& user, PipelineAsset& pipeline) {
    auto& all = AllChangedShadows();
    auto changed = std::ranges::find(all, Ref<PipelineAsset>(&pipeline), &ChangedShadows::pipeline);
    if (changed == all.end()) changed = all.insert(changed, {&pipeline, pipeline.shadowDistance, {}});
    changed->users.push_back(&user);
    changed->Apply();
}

static void RestoreShadows(const SubScene& user) {
    std::erase_if(AllChangedShadows(), [&](ChangedShadows& changed) {
        const bool wasUser = std::erase_if(changed.users, [&](auto& one) { return !one || one.Get() == &user; }) > 0;
        if (wasUser) changed.Apply();
        return changed.users.empty();
    });
}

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

    RestoreShadows(*this);
    if (urpAsset) ChangeShadows(*this, *urpAsset);
    CameraLook::Take(*this, volumeProfile.Get(), urpAsset.Get());
}

// The asset is shared, so its distance goes back even if the camera controller has gone first.
void SubScene::RestoreProfile() {
    RestoreShadows(*this);
    CameraLook::GiveBack(*this);
}

float SubScene::GetShadowDistance() const {
    if (shadowDistance > 0) return shadowDistance;
    return urpAsset ? urpAsset->shadowDistance : -1;
}

}
