/*
 * Lets effects start afresh without leftovers of where or when they last played. Both behaviours
 * only set a flag when a reset is due; ResetDirty takes the flag and does the work once, called
 * from Update in the one and from LateUpdate in the other. The two helpers for trails and systems
 * are shared by both.
 */
#include "render/effects/EffectBehaviours.h"

#include "core/BaseUtil.h"
#include "engine/scene/SceneObject.h"
#include "ui/tween/KeepForNextUse.h"

namespace morvane {

REGISTER(ParticleDiffChecker)
REGISTER(UIParticleController)
REGISTER(TrailScaler)

static void ClearTrails(const std::vector<Ref<TrailRenderer>>& trails) {
    for (const Ref<TrailRenderer>& trail : trails)
        if (trail) trail->Clear();
}

static void RewindSystems(const std::vector<Ref<ParticleSystem>>& systems) {
    for (const Ref<ParticleSystem>& system : systems) {
        if (!system) continue;
        system->Clear();
        system->SetTime(0);
    }
}

// ---- Jumps

void ParticleDiffChecker::ResetDirty() {
    if (!std::exchange(m_bDirtry, false)) return;

    ClearTrails(arrTrails);
    RewindSystems(arrSystems);
}

void ParticleDiffChecker::Update() {
    if (arrTrails.empty()) return;
    ResetDirty();

    // m_Position changes only with a jump, so slow movement adds up: at 30 a frame along one axis
    // and a diffDistance of 100, the offsets 30, 60 and 90 pass, and 120 counts as a jump.
    const Vector3 position = GetTransform().Position();
    if (BaseUtil::Equal(position, m_Position, diffDistance)) return;
    m_Position = position;
    m_bDirtry = true;
}

// ---- Effects on panels

void UIParticleController::Play() {
    m_bResetDirty = true;
    SetActive(true);
}

void UIParticleController::OnPooled() {
    m_bActive = true;
    m_bResetDirty = false;
}

void UIParticleController::SetActive(bool bActive) {
    KeepForNextUse(&Owner(), EKeptProperty::Active);
    m_bActive = bActive;
    Owner().SetActive(bActive);
}

bool UIParticleController::IsStop() const {
    // A null entry counts as stopped, and so do empty lists.
    auto isPlaying = [](const auto& part) { return part && part->IsPlaying(); };
    return std::ranges::none_of(arrSystems, isPlaying) && std::ranges::none_of(arrDoTweens, isPlaying);
}

float UIParticleController::GetDuration() const {
    // A system of 2 seconds and a tween of 0.5 seconds with 6 loops give 3. If nothing ends, the
    // result is 0.
    float longest = 0;
    for (const Ref<ParticleSystem>& system : arrSystems)
        if (system && !system->loop) longest = std::max(longest, system->duration);
    for (const Ref<TweenAnimation>& tween : arrDoTweens)
        if (tween && tween->loops > 0) longest = std::max(longest, tween->duration * static_cast<float>(tween->loops));
    return longest;
}

void UIParticleController::ResetTrails() { ClearTrails(arrTrails); }

void UIParticleController::ResetDirty() {
    if (!std::exchange(m_bResetDirty, false)) return;

    RewindSystems(arrSystems);
    for (const Ref<ParticleSystem>& system : arrSystems)
        if (system) system->Play();
    ResetTrails();
    for (const Ref<TweenAnimation>& tween : arrDoTweens)
        if (tween) tween->Restart();
}

void UIParticleController::LateUpdate() {
    // The restart must come first: an effect that has played out and is shown again by Play would
    // otherwise still count as stopped, and bPlayEndHide would hide it at once.
    ResetDirty();
    if (bPlayEndHide && IsStop()) SetActive(false);
}

}
