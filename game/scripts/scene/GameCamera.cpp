/*
 * Computes one camera pose per frame, writes it to the rig and answers CameraKit's questions about
 * the camera. ForceUpdate takes the pose from the current mode, blends it with the one that a
 * transition started from, keeps a copy, and lets the running effects change it through the
 * OnEffect callbacks before ApplyPose. StartUp has to run before that, as it registers the effects
 * and creates the modes. A camera slot is one more mode, reached by the same blend. Whether the
 * camera renders is decided separately, by the on switch and the closing calls.
 */
#include "scene/GameCamera.h"

#include "core/BaseUtil.h"
#include "core/Logger.h"
#include "engine/base/FindIn.h"
#include "engine/scene/Clock.h"
#include "engine/scene/SceneObject.h"
#include "render/terrain/TerrainManager.h"
#include "scene/CameraModes.h"

namespace morvane {

REGISTER(GameCamera)

GameCamera* GameCamera::Spawn(const SceneObject& prefab) {
    const auto* authored = prefab.Get<CameraSetting>();
    // Checked on the prefab before it is cloned, so a failure leaves no object behind.
    if (!authored || !authored->URPCamera) {
        Logger::Error("the camera prefab '" + prefab.Name() + "' has no CameraSetting with a URPCamera");
        return nullptr;
    }

    SceneObject& object = prefab.Clone();
    object.MakePersistent();
    auto& camera = object.Add<GameCamera>();
    camera.StartUp();
    return &camera;
}

void GameCamera::StartUp() {
    RegisterWithKit();
    // A repeated call only registers the callbacks again. The modes and effects are set up once,
    // with `setting` as the mark.
    if (setting) return;

    setting = Owner().Get<CameraSetting>();
    if (Camera* base = GetCamera()) stackHolder = &base->Owner().GetOrAdd<PipelineCamera>();
    for (size_t i = 0; i < authoredMasks.size(); ++i) authoredMasks[i] = GetCameraCullingMask(ECameraType(i));
    for (ACameraEffect* effect : Effects()) effect->Register(this);

    // ownModes keeps the mode alive, while the registry only refers to it.
    RegisterCameraMode("follow", ownModes.emplace_back(Create<FollowMode>()).get());
    RegisterCameraMode("orbit", ownModes.emplace_back(Create<OrbitMode>()).get());
    slotMode = ownModes.emplace_back(Create<CameraMode>()).get();
    SwitchMode("follow", false);
    // Gives the rig a valid pose at once, without waiting for the first LateUpdate.
    ForceUpdate(0);
}

// Returns the camera that shows the world: a cut scene's while the game camera is off. Levels of detail, plants, sounds
// and labels go by it.
Camera* GameCamera::ShownCamera() const {
    Camera *own = GetCamera(), *published = CatchMainCameraUtil::MainCamera.Get();
    // If no camera is published, the own one is returned even while it is off, and null if there
    // is none.
    return published && !(own && own->IsActiveAndEnabled()) ? published : own;
}

void GameCamera::RegisterWithKit() {
    // Returns a callback that asks the shown camera.
    const auto ofShown = [this](auto question) {
        return [this, question] {
            const Camera* camera = ShownCamera();
            // Without a camera the answer is the default value of the question's result type, so
            // callers get no error.
            return camera ? question(*camera) : decltype(question(*camera))();
        };
    };

    CameraKit::cameraController = this;
    CameraKit::getMainCamera = [this] { return ShownCamera(); };
    CameraKit::getMainCameraCulling = ofShown([](const Camera& camera) { return camera.CullingMatrix(); });
    CameraKit::getMainCameraPosition = ofShown([](const Camera& camera) { return camera.GetTransform().Position(); });
    CameraKit::getMainCameraEulerAngle =
        ofShown([](const Camera& camera) { return camera.GetTransform().EulerAngles(); });
    CameraKit::getMainCameraDirection = ofShown([](const Camera& camera) { return camera.GetTransform().Forward(); });
    CameraKit::getMainCameraLookat = [this] {
        const Camera* camera = ShownCamera();
        // This also covers the case of no camera at all: ShownCamera returns null only if
        // GetCamera does, so `camera` is not null below.
        if (camera == GetCamera()) return GetCurrentLookAt();
        const Transform& place = camera->GetTransform();
        return BaseUtil::RayHitPos(place.Position(), place.Forward());
    };
    CameraKit::getMainCameraFov = ofShown([](const Camera& camera) { return camera.fieldOfView; });
    CameraKit::getMainCameraIsActived = [this] { return GetCamera() && GetCamera()->IsActiveAndEnabled(); };
}

// The callbacks point to this object, so they must go with it.
void GameCamera::OnDestroy() {
    DestroyNow(capture.Get());
    // The shadow distance was changed on the pipeline asset, which does not go away with this
    // object.
    slotShadows.Restore();
    // If another camera has registered since, the callbacks are its own and must stay.
    if (CameraKit::cameraController.Get() != this) return;

    CameraKit::cameraController = nullptr;
    CameraKit::getMainCamera = nullptr;
    CameraKit::getMainCameraCulling = nullptr;
    CameraKit::getMainCameraPosition = CameraKit::getMainCameraEulerAngle = nullptr;
    CameraKit::getMainCameraDirection = CameraKit::getMainCameraLookat = nullptr;
    CameraKit::getMainCameraFov = nullptr;
    CameraKit::getMainCameraIsActived = nullptr;
}

// ---- Switches

void GameCamera::Enable(bool bEnable) {
    // Listeners of OnCameraEnable hear of changes only, not of repeated calls.
    if (bEnable == isOn) return;
    isOn = bEnable;
    RefreshSwitches();

    // A cut scene that is notified of this leaves it to the camera to undo the take-over.
    if (bEnable && GetCamera() && !GetCamera()->Owner().IsActiveSelf()) {
        ActiveRoot(true);
        ActiveVolume(true);
    }
    // Raised last, so that listeners find the camera already switched.
    CameraKit::OnCameraEnable.Raise(bEnable);
}

void GameCamera::CloseCamera(bool bClose) {
    isClosed = bClose;
    RefreshSwitches();
}

void GameCamera::CloseCameraRef(bool bClose) {
    // Each closing needs its own opening, so two users can close the camera independently. A
    // surplus opening at 0 is not saved up: the next closing still gives 1.
    closeCount = std::max(closeCount + (bClose ? 1 : -1), 0);
    RefreshSwitches();
}

void GameCamera::RefreshSwitches() {
    if (Camera* base = GetCamera()) base->SetEnabled(isOn && !IsClosed());
}

void GameCamera::ActiveRoot(bool bActive) {
    if (Camera* base = GetCamera()) base->Owner().SetActive(bActive);
}

// ---- Modes

void GameCamera::RegisterCameraMode(const std::string& strMode, CameraMode* pMode) {
    modes[strMode] = pMode;
    if (pMode) pMode->SetController(this);
}

CameraMode* GameCamera::GetMode(const std::string& strMode) const {
    const Ref<CameraMode>* mode = FindIn(modes, strMode);
    return mode ? mode->Get() : nullptr;
}

CameraMode* GameCamera::SwitchMode(CameraMode* mode, bool bEnd) {
    // The current mode is not started again, and null leaves it in place.
    if (!mode || mode == currentMode.Get()) return mode;

    // Any real change of mode ends a slot's shadow distance, so SetCameraSlot sets its own only
    // after the switch.
    slotShadows.Restore();
    if (bEnd && currentMode) currentMode->End();
    currentMode = mode;
    // The slot mode is not in the registry, so this is where it gets its controller.
    mode->SetController(this);
    mode->Start();
    return mode;
}

// ---- The pose

void GameCamera::LateUpdate() {
    ForceUpdate(theClock.deltaTime);

    // In a cut scene and on the way back, new plants come into view in every frame, and otherwise with each turn.
    if (ShownCamera() != GetCamera() || blendTime < blendDuration) TerrainManager::CullNow();
    else TerrainManager::CullAfterTurn();
}

void GameCamera::ForceUpdate(float fFrame) {
    if (currentMode) currentMode->Update(fFrame);
    // Without a mode, the camera stays at its last pose from before the effects.
    pose = currentMode ? PoseOf(*currentMode) : poseBeforeEffects;
    Blend(fFrame);
    // Copied before the effects run. If it held their result, a shake's offsets would add up from
    // frame to frame while there is no mode.
    poseBeforeEffects = pose;

    for (ACameraEffect* effect : Effects()) {
        if (!effect->CanDo()) continue;
        // Tells the OnEffect callbacks, which are called from within Update, whether to add or to
        // replace. It has to be set anew for each effect.
        isEffectOffset = effect->GetModeType() == ACameraEffect::EType::Offset;
        // An effect reports its end by returning false, and Stop then clears what it kept. The
        // values it has reported in this frame still count.
        if (!effect->Update(this, fFrame)) effect->Stop();
    }
    ApplyPose();
}

// The mode's up vector leans the camera without changing where it looks.
GameCamera::Pose GameCamera::PoseOf(const CameraMode& mode) {
    const Quaternion rotation = Quaternion::Euler(mode.GetCurrentEulerAngle(true, false));
    // The rotation that takes the world's up to the mode's up is applied to the camera's own up.
    // For a mode with the plain up vector it changes nothing.
    const Vector3 up = Quaternion::FromTo(Vector3::Up, mode.GetCurrentUp(false)) * (rotation * Vector3::Up);
    return {mode.GetCurrentTrans(false), Quaternion::LookRotation(rotation * Vector3::Forward, up),
        mode.GetCurrentFov(false)};
}

void GameCamera::Blend(float fFrame) {
    blendTime = std::min(blendTime + fFrame, blendDuration);
    // With a duration of 0 this returns before the division, and the mode's pose stays as it is.
    if (!(blendTime < blendDuration)) return;

    // After 0.5 of 2 seconds, t is 0.25. Only the start is fixed, while the end is the mode's pose
    // of this frame, so the blend also arrives at a moving mode.
    const float t = blendTime / blendDuration;
    pose = {Lerp(blendStart.position, pose.position, t), Slerp(blendStart.rotation, pose.rotation, t),
        Lerp(blendStart.fov, pose.fov, t)};
}

void GameCamera::ApplyPose() {
    // Also overwrites what a path effect's spline has left on the rig during this frame.
    if (Transform* rig = GetTransform()) {
        rig->SetPosition(pose.position);
        rig->SetRotation(pose.rotation);
    }
    SetOnAllCameras(&Camera::fieldOfView, pose.fov);
}

void GameCamera::UpdateFov(float fFov) {
    if (currentMode) currentMode->SetCurrentFov(fFov);
    // Taken back from the mode, so that the next update does not change it again. The copy needs
    // it too, for the case without a mode.
    pose.fov = poseBeforeEffects.fov = currentMode ? currentMode->GetCurrentFov(false) : fFov;
    ApplyPose();
}

void GameCamera::SetLerpFormToMode(Vector3 transPosition, Vector3 eulerAngle, float fov, float fTime) {
    // All three poses start out equal: the given one shows at once, and the blend leaves from it.
    pose = poseBeforeEffects = blendStart = {transPosition, Quaternion::Euler(eulerAngle), fov};
    blendTime = 0;
    // A time of zero or less means no blend, so the next update jumps to the mode's pose.
    blendDuration = fTime > 0 ? fTime : 0;
    ApplyPose();
}

void GameCamera::SetCameraSlot(ACameraSlots::Slot pSlot, float fLerpTime) {
    if (!pSlot.IsValid() || !slotMode) return;

    // Needed in addition to the one in SwitchMode, which returns early if the slot mode is already
    // the current one.
    slotShadows.Restore();
    slotMode->Reset();
    slotMode->SetCurrentTrans(pSlot.position);
    slotMode->SetCurrentEulerAngle(pSlot.eulerAngle);
    slotMode->SetCurrentUp(Vector3::Up);
    slotMode->SetCurrentFov(pSlot.fov);
    SwitchMode(slotMode.Get(), false);
    // The switch has not touched the shown pose yet, so the blend starts from what is on the
    // screen. Otherwise the camera would jump to the slot.
    SetLerpFormToMode(GetPosition(), GetEulerAngle(), GetFov(), fLerpTime);

    PipelineAsset* pipeline = PipelineAsset::Current();
    // Comes after SwitchMode, which would undo it. A slot without a distance leaves the asset's
    // own value in force.
    if (pipeline && pSlot.shadowDistance > 0) slotShadows.Set(*pipeline, pSlot.shadowDistance);
}

Vector3 GameCamera::GetCurrentLookAt() const {
    return currentMode ? currentMode->GetCurrentLookAt(false) : BaseUtil::RayHitPos(GetPosition(), GetDir());
}

Vector3 GameCamera::GetCurrentFollowLookAt() const {
    return currentMode ? currentMode->GetFollowLookAtPosition() : Vector3();
}

bool GameCamera::IsInView(const Vector3& pos, const Rect& viewRc) const {
    const Camera* camera = GetCamera();
    if (!camera) return false;

    const Vector3 screen = camera->WorldToScreen(pos);
    const Vector2 size = camera->TargetSize();
    const bool isInDepth = screen.z >= camera->nearClipPlane && screen.z <= camera->farClipPlane;
    // The point is compared in fractions of the target's size: 960 of 1920 pixels is 0.5.
    return isInDepth && viewRc.Contains({screen.x / size.x, screen.y / size.y});
}

bool GameCamera::IsInView(const Vector3& pos, float factor) const {
    // The factor is split between opposite sides: 0.2 accepts points from -0.1 to 1.1, a tenth of
    // the screen beyond each edge.
    return IsInView(pos, Rect{-factor / 2, -factor / 2, 1 + factor, 1 + factor});
}

Ray GameCamera::ScreenPointToRay(const Vector3& mousePos) const {
    // Without a camera, the ray leaves from the pose and ignores the mouse.
    return GetCamera() ? GetCamera()->ScreenPointToRay({mousePos.x, mousePos.y}) : Ray(GetPosition(), GetDir());
}

// ---- Effects

void GameCamera::Shake(float fDuration, Vector3 vIntense, Vector3 vHertz, const AnimationCurve* Damping) {
    shake->Play(fDuration, vIntense, vHertz, Damping);
}

void GameCamera::CloseUp(Transform* pTarget, Vector3 duration, Vector3 lookat, Vector3 translate, float fFov) {
    closeUp->Play(*this, pTarget, {duration, lookat, translate, fFov});
}

IPlayableBase* GameCamera::PlayAniPath(
    int nId, Transform* pTrigger, bool bAbs, float offsetX, float offsetY, float offsetZ) {
    const PathEffect::Path* found = FindIn(paths, nId);
    // An unknown id leaves a path that is already running undisturbed.
    if (!found) return nullptr;

    const Vector3 anchor = pTrigger && !bAbs ? pTrigger->Position() : Vector3();
    path->Play(nId, *found, anchor + Vector3{offsetX, offsetY, offsetZ});
    // The camera owns this single effect and uses it for each path, so a later call restarts the
    // same object with other keys.
    return path.get();
}

bool GameCamera::IsTweenEffecting(float fFactorError) const {
    if (blendTime < blendDuration) return true;
    // Compares with the mode's final position, so it is also true while the mode itself is still
    // moving or an effect holds the camera away.
    return currentMode && !BaseUtil::Equal(GetPosition(), currentMode->GetCurrentTrans(true), fFactorError);
}

void GameCamera::StopAllEffect() {
    for (ACameraEffect* effect : Effects()) effect->Stop();
}

Object* GameCamera::FindEffect(const TypeInfo& type) {
    for (ACameraEffect* effect : Effects())
        if (effect->Type().IsA(type)) return effect;
    return nullptr;
}

// An offset of 0.2 moves a coordinate of 5 to 5.2, whereas a direct effect sets it to 0.2. A
// direct effect thus discards what effects before it have added.
void GameCamera::OnEffectPosition(const Vector3& pos) { pose.position = isEffectOffset ? pose.position + pos : pos; }
void GameCamera::OnEffectFov(float fov) { pose.fov = isEffectOffset ? pose.fov + fov : fov; }

void GameCamera::OnEffectEulerAngle(const Vector3& eulerAngle) {
    pose.rotation = Quaternion::Euler(isEffectOffset ? GetEulerAngle() + eulerAngle : eulerAngle);
}

void GameCamera::OnEffectLookAt(const Vector3& lookAt) {
    // The rotation depends on the position, so an effect that reports both has to report the
    // position first.
    pose.rotation = BaseUtil::LookRotation(isEffectOffset ? GetCurrentLookAt() + lookAt : lookAt, pose.position);
}

void GameCamera::OnFollowPosition(const Vector3& pos) {
    // Only sets the goal without a jump, so the mode approaches it at its own rate.
    if (currentMode) currentMode->SetFollowLookAtPosition(pos, false);
}

}
