/*
 * Takes an effect through its uses: waiting to be placed, playing, and going back to the pool.
 * SetDirty clears it and marks a restart, which the next running Update carries out after
 * following the slot; the same Update then tests whether the effect is over. Freeze and pause are
 * separate flags, and either one keeps the effect still. Awake and the first SetRenderOrder record
 * authored values that a use may change, and OnRecyle puts them back.
 */
#include "render/effects/ParticleController.h"

#include "core/BaseUtil.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "framework/module/AFramework.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/BaseConfig.h"
#include "framework/module/ModuleManager.h"
#include "render/camera/CameraKit.h"
#include "ui/tween/TweenAnimation.h"
#include "world/AWorldNode.h"
#include "world/terrain/ATerrainManager.h"

namespace morvane {

REGISTER(ParticleController)

static bool IsAtParkingPosition(const Vector3& position) {
    return BaseUtil::Equal(position, BaseConfig::INVAILD_POS, 10);
}

void ParticleController::Awake() {
    AParticleController::Awake();
    m_bEnable = true;
    // SetDisableCheck overwrites the field, so OnRecyle needs this copy.
    m_bAuthoredDisableCheck = bIsDisableCheck;

    for (TrailRenderer* trail : Owner().GetAllInChildren<TrailRenderer>()) m_arrTrails.emplace_back(trail);
    for (TweenAnimation* tween : Owner().GetAllInChildren<TweenAnimation>()) m_arrDoTweens.emplace_back(tween);
    for (ParticleSystem* system : Owner().GetAllInChildren<ParticleSystem>()) {
        m_arrSystems.push_back({system, system->startSpeed, system->startLifetime});
        if (system->loop) m_bStopChecing = false;
        system->Pause(false); // like those of a reused instance, it waits for the first Update
    }
    SetDirty();
}

// ---- Settings of one use

void ParticleController::BindSlot(
    const std::string& strSlot, const Vector3& offset, const Vector3& euler, ESlotBindBit bits) {
    BindSlot(DyncmicTransformCollects::FindTransformByName(strSlot), offset, euler, bits);
}

void ParticleController::BindSlot(Transform* pSlot, const Vector3& offset, const Vector3& euler, ESlotBindBit bits) {
    m_pSlot.Set(pSlot);
    // The old offsets and bits may stay, as FollowSlot reads them only while there is a slot.
    if (!pSlot) return;

    m_BindBit = bits;
    m_SlotOffset = offset;
    m_SlotEulerOffset = euler;
}

// Only a world node has any effect as an owner.
void ParticleController::SetOwner(IUserData* pNode) {
    m_pOwner = As<AWorldNode>(pNode);
    m_bOwned = static_cast<bool>(m_pOwner);
}

void ParticleController::SetPlayLifeTimeScale(float fLifeTime, const Vector3& scale) {
    // With a curve value of 0.5, a scale of 2 becomes 3. A slot bound with the Scale bit
    // overwrites the result in the next running Update.
    if (!scaleLife.keys.empty()) SetScale(scale * (scaleLife.Evaluate(fLifeTime) + 1));
}

void ParticleController::SetSpeed(float fSpeed) {
    for (const ParSystem& entry : m_arrSystems)
        if (entry.system) entry.system->startSpeed = {fSpeed, fSpeed};
}

void ParticleController::SetRenderOrder(int order, bool bRelative) {
    // The orders are read before the first change and then kept, so relative calls do not add up:
    // for an authored 3, calls with 10 and then 20 give 13 and then 23.
    if (m_arrRenders.empty())
        for (ParticleSystem* system : Owner().GetAllInChildren<ParticleSystem>())
            m_arrRenders.push_back({system, system->SortingOrder()});

    order = std::clamp(order, -65536, 65536); // a renderer clamps further; this only keeps the sum in range
    for (const ParSystemRender& entry : m_arrRenders)
        if (entry.render) entry.render->SetSortingOrder(bRelative ? order + entry.sorting_order : order);
}

void ParticleController::BackupRenderOrder() {
    for (const ParSystemRender& entry : m_arrRenders)
        if (entry.render) entry.render->SetSortingOrder(entry.sorting_order);
}

// ---- Playing

void ParticleController::Pause() {
    m_bPaused = true;
    PlayOrPause();
}

void ParticleController::Resume() {
    m_bPaused = false;
    PlayOrPause();
}

void ParticleController::OnFreezed(bool bFreezed) {
    m_bFreezed = bFreezed;
    PlayOrPause();
}

void ParticleController::PlayOrPause() {
    // Both flags count, so Resume during a freeze, or the end of a freeze during a pause, sets
    // nothing going.
    const bool isStill = IsStill();
    for (const ParSystem& entry : m_arrSystems) {
        if (!entry.system) continue;
        if (isStill) entry.system->Pause();
        else entry.system->Resume(); // Play would repeat a burst that has run out
    }
    for (const Ref<TweenAnimation>& tween : m_arrDoTweens) {
        if (!tween) continue;
        if (isStill) tween->Pause();
        else tween->Play();
    }
}

void ParticleController::SetActive() {
    AParticleController::SetActive();
    SetDirty();
}

void ParticleController::SetRealStart() {
    m_bEnable = true;
    m_bValidPosCheck = false;
    SetDirty();
    // The emission, which ResetUse turns off, begins only after SetDirty has cleared the old
    // points.
    EnableTrailEmitting(true);
}

void ParticleController::SetDirty() {
    m_bResetDirty = m_bCheckedTrail = true;
    // With 0, HasPlayedOut stays false until Restart has set a new time.
    m_fPlayingStatCheck = 0;
    ClearSystems();
    ResetTrails();
}

void ParticleController::ClearSystems() {
    for (const ParSystem& entry : m_arrSystems) {
        if (!entry.system || entry.system->IsPrewarmed()) continue;
        entry.system->Clear();
        entry.system->SetTime(0);
    }
}

void ParticleController::ResetTrails() {
    for (const Ref<TrailRenderer>& trail : m_arrTrails)
        if (trail) trail->Clear();
}

void ParticleController::EnableTrailEmitting(bool bEnable) {
    for (const Ref<TrailRenderer>& trail : m_arrTrails)
        if (trail) trail->emitting = bEnable;
}

// ---- The frame

void ParticleController::Update() {
    // An effect that has played out is disabled too, but it is not waiting to be placed, so moving
    // it does not start it.
    if (!m_bEnable) {
        if (m_bValidPosCheck && !IsAtParkingPosition(GetPosition())) SetRealStart();
        return;
    }
    if (IsRecyled()) return; // a preloaded instance enters the pool without OnRecyle

    // The slot is followed before the restart, so the systems start and the trails are cleared at
    // the new place.
    if (const Transform* slot = m_pSlot.Get()) FollowSlot(*slot);
    ResetDirty();

    bool isEnded = false;
    if (HasPlayedOut()) {
        m_bEnable = false;
        isEnded = ModuleManager::startUpGame && ModuleManager::mainFramework();
        if (isEnded) RecyleDestroy(2);
    }

    constexpr double CameraTestInterval = 2;
    if (m_bAutoDestroy && !bIsDisableCheck && theClock.time - m_fCheckTime > CameraTestInterval) {
        m_fCheckTime = theClock.time;
        if (!IsRecyled() && IsBehindCamera()) {
            isEnded = true;
            RecyleDestroy(2);
        }
    }

    // After a RecyleDestroy in this frame the lifetime must not cause another: in
    // ParticleControllerWithAction it would cut off the end action that has just begun.
    if (!isEnded) CountLifeTime();
    if (m_bOwned) FollowOwner();
}

void ParticleController::FollowSlot(const Transform& slot) {
    auto follows = [&](ESlotBindBit part) { return static_cast<uint8_t>(m_BindBit) & static_cast<uint8_t>(part); };

    // The offset is added along the world axes and does not turn with the slot.
    if (follows(ESlotBindBit::Position)) SetPosition(slot.Position() + m_SlotOffset);
    if (follows(ESlotBindBit::Rotation)) {
        if (m_SlotEulerOffset == Vector3::Zero) SetRotation(slot.Rotation()); // avoids converting to Euler angles
        else SetEulerAngle(slot.EulerAngles() + m_SlotEulerOffset);
    }
    if (follows(ESlotBindBit::Scale)) SetScale(slot.LossyScale());
    if (!follows(ESlotBindBit::TerrainY)) return;

    // The height is sampled where the slot has just put the effect, and it replaces y, including
    // the y of the offset. If the sampling fails, y stays as it is.
    constexpr float SearchDistance = 100;
    auto* framework = ModuleManager::GetMainFramework<AFramework>();
    const Vector3 position = GetPosition();
    FFloat height;
    if (framework && ATerrainManager::SampleTerrainHeight(framework, position, GetUp(), height, SearchDistance))
        SetPosition({position.x, height.ToFloat(), position.z});
}

void ParticleController::ResetDirty() {
    // Restart leaves m_bCheckedTrail set, so the Update after it searches the trails once. A point
    // at the parking position would draw a streak from there to the effect; a single one is enough
    // to clear all trails.
    if (m_bResetDirty) return Restart();
    if (!std::exchange(m_bCheckedTrail, false)) return;

    for (const Ref<TrailRenderer>& trail : m_arrTrails)
        if (trail && std::ranges::any_of(trail->Points(), IsAtParkingPosition, &TrailRenderer::Point::position))
            return ResetTrails();
}

void ParticleController::Restart() {
    constexpr double Grace = 2;
    float emissionEnd = 0;
    for (const ParSystem& entry : m_arrSystems) {
        if (!entry.system) continue;
        emissionEnd = std::max(emissionEnd, entry.system->startDelay + entry.system->duration);
        entry.system->Play();
    }
    // The system that emits longest decides: a delay of 0.5 and a duration of 3 put the first
    // check 5.5 seconds from now.
    m_fPlayingStatCheck = theClock.time + emissionEnd + Grace;

    ResetTrails();
    for (const Ref<TweenAnimation>& tween : m_arrDoTweens)
        if (tween) tween->Restart();
    // If the owner is still frozen, FollowOwner sees that the cleared flag differs and freezes the
    // effect again in the same Update.
    m_bFreezed = m_bPaused = m_bResetDirty = false;
}

bool ParticleController::HasPlayedOut() const {
    const bool isDue = m_fPlayingStatCheck > 0 && theClock.time > m_fPlayingStatCheck;
    if (!m_bStopChecing || IsStill() || !isDue || m_arrSystems.empty()) return false;

    return std::ranges::none_of(
        m_arrSystems, [](const ParSystem& entry) { return entry.system && entry.system->IsPlaying(); });
}

// An owner that is invisible or inactive keeps its effect, which may be parked with it.
bool ParticleController::IsBehindCamera() const {
    if (m_bOwned && !(m_pOwner && m_pOwner->IsVisible() && m_pOwner->IsActived())) return false;

    const ICameraController* camera = CameraKit::cameraController.Get();
    if (!camera || !CameraKit::MainCameraIsActived() || !ModuleManager::mainFramework()) return false;
    // For unit vectors, -0.05 means an angle of about 93 degrees from the viewing direction, so an
    // effect right beside the camera is kept.
    return Dot(camera->GetDir(), Normalize(GetPosition() - camera->GetPosition())) < -0.05f;
}

void ParticleController::CountLifeTime() {
    // A freeze halts the countdown, but m_bPaused alone does not. A value that has dropped to 0 or
    // less reads as unlimited, so the call below is not repeated.
    if (!(m_fLiftTime > 0) || m_bFreezed) return;

    m_fLiftTime -= theClock.deltaTime;
    if (m_fLiftTime <= 0) RecyleDestroy(2);
}

void ParticleController::FollowOwner() {
    const AWorldNode* owner = m_pOwner.Get();
    if (owner && !owner->IsDestroy()) {
        // In a pause its owner stands still, and needs the effect afterwards. A logic lock stops the battle, but not
        // its effects.
        const AFrameworkModule* game = owner->GetGameModule();
        const bool isFreezed = owner->IsFreezed() || (game && game->IsPause());
        if (isFreezed != m_bFreezed) OnFreezed(isFreezed);
        return;
    }

    constexpr float OrphanLifeTime = 10;
    // A lifetime that is already running is kept. The effect must be unfrozen, as the countdown
    // stands still in a freeze and no owner is left to end it. Clearing the owner makes all this
    // happen once.
    if (!(m_fLiftTime > 0)) m_fLiftTime = OrphanLifeTime;
    OnFreezed(false);
    SetOwner(nullptr);
}

// ---- The pool

void ParticleController::ResetUse() {
    m_pSlot.Set(nullptr);
    m_SlotOffset = m_SlotEulerOffset = {};
    m_bFreezed = m_bPaused = m_bValidPosCheck = false;
    m_bAutoDestroy = true;
    m_fLiftTime = -1;
    m_fCheckTime = 0;
    EnableTrailEmitting(false);
}

void ParticleController::OnPoolReady() {
    AParticleController::OnPoolReady();
    ResetUse();
}

void ParticleController::OnPoolStart() {
    AParticleController::OnPoolStart();
    m_bFreezed = m_bEnable = false;
    // While the effect is parked, Update tests its position in each frame and calls SetRealStart
    // once it has been moved.
    m_bValidPosCheck = IsAtParkingPosition(GetPosition());
    if (!m_bValidPosCheck) SetRealStart();
}

void ParticleController::OnRecyle() {
    // Before the base parks the object, since a tween may restore its position.
    for (const Ref<TweenAnimation>& tween : m_arrDoTweens)
        if (tween) tween->Rewind();
    AParticleController::OnRecyle();

    for (const ParSystem& entry : m_arrSystems) {
        if (!entry.system) continue;
        entry.system->Pause();
        entry.system->startSpeed = entry.speed;
        entry.system->startLifetime = entry.startLife;
    }
    ClearSystems();
    ResetTrails();
    BackupRenderOrder();

    ResetUse();
    SetOwner(nullptr);
    m_bEnable = m_bResetDirty = false;
    m_fPlayingStatCheck = 0;
    bIsDisableCheck = m_bAuthoredDisableCheck;
}

}
