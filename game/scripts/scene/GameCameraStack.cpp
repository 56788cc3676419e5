// The part of GameCamera that manages the rig's cameras, their stack and post-processing.
#include "engine/base/Scoped.h"
#include "engine/render/painter/FramePainter.h"
#include "engine/render/pipeline/CameraLoop.h"
#include "engine/scene/Scene.h"
#include "render/terrain/grass/GrassBaker.h"
#include "scene/GameCamera.h"

#include <utility>

namespace morvane {

Transform* GameCamera::GetTransform() const { return GetCamera() ? &GetCamera()->GetTransform() : nullptr; }

// The pointer to a member lets near and far share one walk over the cameras. Empty entries in the
// array are skipped.
void GameCamera::SetOnAllCameras(float Camera::*field, float value) {
    if (!setting) return;

    if (Camera* base = GetCamera()) base->*field = value;
    for (const Ref<Camera>& camera : setting->arrCameras())
        if (camera) (*camera).*field = value;
}

void GameCamera::SetCameraNear(float fNear) { SetOnAllCameras(&Camera::nearClipPlane, fNear); }
void GameCamera::SetCameraFar(float fFar) { SetOnAllCameras(&Camera::farClipPlane, fFar); }

void GameCamera::SetCameraClearFlag(CameraClear flags, const Color& color) {
    Camera* base = GetCamera();
    if (!base) return;

    base->clear = flags;
    base->backgroundColor = color;
}

void GameCamera::SetCameraCullingMask(ECameraType type, uint32_t cullingMask) {
    if (Camera* camera = GetCamera(type)) camera->cullingMask = cullingMask;
}

void GameCamera::RestoreCameraCullingMask(ECameraType type) {
    if (type < ECameraType::Count) SetCameraCullingMask(type, authoredMasks[static_cast<size_t>(type)]);
}

uint32_t GameCamera::GetCameraCullingMask(ECameraType type) const {
    return GetCamera(type) ? GetCamera(type)->cullingMask : 0;
}

Texture* GameCamera::CaptureScreenTexture(int sw, int sh, TextureFormat format) {
    if (sw <= 0 || sh <= 0) return nullptr;
    if (!capture) capture = &Texture2D::Make("capture", {});

    const Scoped recording(theFrameLog.isOn, true);
    const bool hasFrameDraws = !theFrameDraws.IsEmpty(); // grass submits itself only in frames that are recorded
    if (!hasFrameDraws)
        Scenes::Each<GrassBaker>([](GrassBaker& grass) {
            if (grass.IsActiveAndEnabled()) grass.Render();
        });
    CameraLoop::DrawCameras();
    // Only a list that was empty on entry is cleared. Draws that the frame had already queued stay
    // in it.
    if (!hasFrameDraws) theFrameDraws.Clear();

    capture->image = Image(sw, sh);
    FramePainter().Paint(capture->image);
    // RGB24 carries no alpha, so its pixels become opaque. Other formats keep the alpha that was
    // painted.
    if (format == TextureFormat::RGB24)
        for (Color32& pixel : capture->image.pixels) pixel.a = 255;
    return capture.Get();
}

// ---- The stack

// Each role's camera heads the extra cameras of that role.
void GameCamera::AddCameraStack(Camera* pCamera, ECameraType type, bool bAfter) {
    if (!pCamera || !stackHolder || pCamera == GetCamera()) return;

    // Adding a camera again moves it instead of listing it twice. This must come before the search
    // for a place, because erasing from the stack could make a found iterator invalid.
    RemoveCameraStack(pCamera);
    pCamera->Owner().GetOrAdd<PipelineCamera>().renderType = CameraRenderType::Overlay;

    // The new camera goes before the first camera of a later role or, without `bAfter`, of its own role.
    auto& stack = stackHolder->cameraStack;
    auto place = stack.end();
    // `bAfter` counts as 0 or 1 here. With the heads A of role 1 and B of role 2 in the stack, a
    // camera of role 1 goes between them with `bAfter`, and before A without it.
    for (int role = static_cast<int>(type) + bAfter; role < static_cast<int>(ECameraType::Count); ++role) {
        const Camera* head = GetCamera(ECameraType(role));
        if (!head) continue;
        // The stack needn't be in role order, so the earliest head wins. A head that isn't in the
        // stack gives end() and changes nothing. Where the base camera heads a role, the place is
        // the front, since this class doesn't stack the base.
        place =
            std::min(place, head == GetCamera() ? stack.begin() : std::ranges::find(stack, head, &Ref<Camera>::Get));
    }
    stack.insert(place, pCamera);
}

void GameCamera::RemoveCameraStack(Camera* pCamera) {
    if (!stackHolder) return;
    // Entries that have become empty go too, and the rest keep their order.
    std::erase_if(
        stackHolder->cameraStack, [pCamera](const Ref<Camera>& camera) { return !camera || camera.Get() == pCamera; });
}

void GameCamera::SwapCamera(Camera* camera, Camera* typeCamera) {
    if (!stackHolder || !camera || !typeCamera || camera == GetCamera() || typeCamera == GetCamera()) return;

    // Each entry is looked at once, so a swapped one isn't swapped back. Swapping A and C turns A,
    // B, C into C, B, A. Swapping A with an unstacked D gives D, B, C.
    for (Ref<Camera>& entry : stackHolder->cameraStack) {
        if (entry.Get() != camera && entry.Get() != typeCamera) continue;
        entry = entry.Get() == camera ? typeCamera : camera;
        entry->Owner().GetOrAdd<PipelineCamera>().renderType = CameraRenderType::Overlay;
    }
}

// ---- Post-processing

void GameCamera::SetPostProcess(VolumeProfile* profiler) {
    if (Volume* volume = GetPostProcessVolume()) volume->profile = profiler;
}

void GameCamera::ActiveVolume(bool bActive) {
    // The wish is kept even when there is no volume, so that a later UpdateActiveVolume can apply
    // it.
    isVolumeWanted = bActive;
    UpdateActiveVolume();
}

void GameCamera::UpdateActiveVolume() {
    if (Volume* volume = GetPostProcessVolume()) volume->SetEnabled(isVolumeWanted);
}

Object* GameCamera::FindPost(const TypeInfo& type) {
    const Volume* volume = GetPostProcessVolume();
    return volume && volume->profile ? volume->profile->Find(type) : nullptr;
}

}
