/*
 * Hands shake, close-up and zoom-lock events to the camera controller of the battle framework. The
 * controller is looked up anew for each event, and an event that finds none is dropped. Shake and
 * close-up go to the controller itself, while a zoom lock changes the camera mode that is current
 * at that moment.
 */
#include "actionevent/CameraEvents.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/IBaseCameraController.h"
#include "render/camera/CameraMode.h"

namespace morvane {

IBaseCameraController* AEventSystemTrigger::GetCameraController() const {
    const AFrameworkModule* framework = GetBattleFramework();
    return framework ? framework->cameraController() : nullptr;
}

void AEventSystemTrigger::OnCameraShake(const CameraShakeParameter& param) {
    if (IBaseCameraController* camera = GetCameraController())
        camera->Shake(param.shake_duration, param.intense, param.hertz, param.damping.get());
}

void AEventSystemTrigger::OnCameraCloseUp(const CameraCloseUpEventParameter& param) {
    if (IBaseCameraController* camera = GetCameraController())
        camera->CloseUp(GetTriggerTransform(), param.parameter, param.lookat, param.translate, param.fov);
}

void AEventSystemTrigger::OnCameraZoomLockEvent(const CameraZoomLockEventParameter& param) {
    const IBaseCameraController* camera = GetCameraController();
    CameraMode* mode = camera && param.IsValid() ? camera->GetCurrentMode() : nullptr;
    if (!mode) return;

    // The two lists run in parallel: when bApplay is set, values needs an entry at each index of
    // flags.
    for (size_t i = 0; i < param.flags.size(); ++i) {
        const auto flag = static_cast<ECameraLockZoomFlag>(param.flags[i]);
        if (param.bApplay) mode->SetLockZoom(flag, param.values[i]);
        mode->EnableLockZoom(flag, param.bApplay);
    }
}

}
