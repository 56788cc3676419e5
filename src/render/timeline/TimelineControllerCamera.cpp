// The part of TimelineController that takes the game camera over and hands it back.
#include "core/BaseUtil.h"
#include "framework/module/ModuleManager.h"
#include "render/camera/CameraKit.h"
#include "render/camera/CameraLook.h"
#include "render/camera/CameraRig.h"
#include "render/lighting/GlobalShaderController.h"
#include "render/timeline/TimelineController.h"
#include "ui/UIKits.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace morvane {

// The cut scenes that have taken the game camera over, the latest last.
static auto& TakenOver() {
    static auto& scenes = *new std::vector<Ref<TimelineController>>;
    return scenes;
}

// What they have switched off. There is only one game camera, so this is remembered once for all of them.
static bool isRootClosed = false, wasVolumeActive = false;

// The controller that enables the camera switches it on with everything that belongs to it.
void TimelineController::OnCameraEnable(bool bEnable) {
    if (bEnable) isRootClosed = m_bHasClosedRoot = false;
}

void TimelineController::UseProfile() { CameraLook::Take(*this, volumeProfile.Get(), urpAsset.Get()); }
void TimelineController::RestoreProfile() const { CameraLook::GiveBack(*this); }

PipelineCamera* TimelineController::CameraData() const {
    return mainCamera && ModuleManager::mainFramework() ? mainCamera->Owner().Get<PipelineCamera>() : nullptr;
}

// ---- Taking over

void TimelineController::SyncGameCamera() {
    if (std::exchange(m_bSyncCameraStatus, true)) return;

    UseProfile();
    TakeStack();
    TakenOver().emplace_back(this);
    Publish();
}

void TimelineController::Publish() const {
    if (syncGameCamera && mainCamera) {
        CatchMainCameraUtil::MainCamera = mainCamera;
        CatchMainCameraUtil::MainTransform = &mainCamera->GetTransform();
    }
    GlobalShaderController::EnableCurve(useRenderCurve);
}

// The latest that has not reached its end, even if it is paused. One that has may only wait for its successor to
// release the camera.
TimelineController* TimelineController::StillPlaying() {
    for (const Ref<TimelineController>& scene : std::views::reverse(TakenOver())) {
        const Director* director = scene ? scene->playableDirector.Get() : nullptr;
        if (director && scene->m_bRunning && (director->wrapMode == TimelineWrap::Loop || !scene->IsAtEnd()))
            return scene.Get();
    }
    return nullptr;
}

void TimelineController::TakeStack() {
    PipelineCamera* data = CameraData();
    if (!data) return;
    if (data->renderType != CameraRenderType::Base)
        return CameraKit::AddCameraStack(mainCamera.Get(), trackCameraType, true);

    const Ref<Camera> uiCamera = urpCameraTrack ? UIKits::GetUICamera() : nullptr;
    if (uiCamera && std::ranges::count(data->cameraStack, uiCamera) == 0) {
        data->cameraStack.push_back(uiCamera);
        m_pStackedUICamera = uiCamera;
    }

    if (!std::exchange(isRootClosed, true)) wasVolumeActive = CameraKit::IsActiveVolume();
    m_bHasClosedRoot = true;
    CameraKit::ActiveRoot(false);
    CameraKit::ActiveVolume(gameGlobalVolumeActive);
}

// ---- Handing back

void TimelineController::ReleaseCamera(bool handsPoseOver) {
    if (!std::exchange(m_bSyncCameraStatus, false)) return;

    std::erase_if(TakenOver(), [this](const Ref<TimelineController>& scene) { return !scene || scene.Get() == this; });
    RestoreProfile();
    if (syncGameCamera && mainCamera) {
        CatchMainCameraUtil::MainCamera = nullptr;
        CatchMainCameraUtil::MainTransform = nullptr;
    }
    ReleaseStack();

    CameraMode* mode = overUseCamera ? CameraKit::GetCurrentMode() : nullptr;
    const bool hasPose = handsPoseOver && mainCamera;
    if (hasPose && mode) HandPoseToMode(*mode);
    else if (hasPose && lerpToGameCamera > 0) {
        const Transform& pose = mainCamera->GetTransform();
        CameraKit::SetLerpFormToMode(pose.Position(), pose.EulerAngles(), mainCamera->fieldOfView, lerpToGameCamera);
    }

    if (!useRenderCurve) GlobalShaderController::EnableCurve(true);
    if (const TimelineController* other = StillPlaying()) other->Publish();
    RestoreTracks();
}

// The game camera must come back even if mainCamera is gone, as it may be when the cut scene is destroyed.
void TimelineController::ReleaseStack() {
    PipelineCamera* data = CameraData();
    if (data && data->renderType != CameraRenderType::Base) CameraKit::RemoveCameraStack(mainCamera.Get());
    if (data && m_pStackedUICamera) std::erase(data->cameraStack, m_pStackedUICamera);
    m_pStackedUICamera = nullptr;

    if (!std::exchange(m_bHasClosedRoot, false)) return;
    const TimelineController* other = StillPlaying();
    if (other && other->m_bHasClosedRoot) return CameraKit::ActiveVolume(other->gameGlobalVolumeActive);
    if (!std::exchange(isRootClosed, false)) return;

    CameraKit::ActiveRoot(true);
    CameraKit::ActiveVolume(wasVolumeActive);
}

void TimelineController::HandPoseToMode(CameraMode& mode) const {
    const Transform& pose = mainCamera->GetTransform();

    // A point behind the camera is as far away as its mirror image in front, so one distance serves both.
    const float distance = Distance(BaseUtil::RayHitPos(pose.Position(), pose.Forward()), pose.Position());

    mode.Reset();
    mode.SetLockCameraLookAtOffset({});
    mode.SetCurrentTransOffset({});
    mode.SetCurrentEulerAngle(pose.EulerAngles());
    mode.AppendFollowDistance(distance, true, false, 0, false, true);
    mode.SetCurrentFov(mainCamera->fieldOfView);
    mode.Start(); // may jump to the actor that it follows, but the view has to glide there
    mode.SetFollowLookAtPosition(pose.Position() + pose.Forward() * distance, true);
}

}
