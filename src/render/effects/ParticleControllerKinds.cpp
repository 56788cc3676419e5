/*
 * Three variants of the pooled effect that change what happens at its start, in its frames or at
 * its end. One writes a fixed value into chosen systems, one drives a material property from the
 * elapsed time, and one plays an action before it is recycled. The overrides for the start and the
 * recycling also call the base, which does the actual starting and resetting.
 */
#include "render/effects/ParticleControllerKinds.h"

#include "engine/animation/Animator.h"
#include "engine/animation/SampleClip.h"
#include "engine/scene/Clock.h"

namespace morvane {

REGISTER(SpeedLifeParticleController)
REGISTER(WaringParticleController)
REGISTER(ParticleControllerWithAction)

void SpeedLifeParticleController::Set(MinMax ParticleSystem::*field, float value) {
    for (const Ref<ParticleSystem>& system : speedLifePars)
        if (system) (*system).*field = {value, value};
    // A list that holds only null entries still counts as a choice, so the other systems are left
    // alone.
    if (!speedLifePars.empty()) return;

    for (const ParSystem& entry : m_arrSystems)
        if (entry.system) (*entry.system).*field = {value, value};
}

// ---- Warnings

void WaringParticleController::OnPoolStart() {
    ParticleController::OnPoolStart();
    m_fTime = 0;
}

void WaringParticleController::LateUpdate() {
    if (!(m_fLiftTime > 0) || IsStill()) return;

    m_fTime += theClock.deltaTime;
    // With a lifetime of 4, the value is 1 / 3 after 1 second and 2 / 2 after 2 seconds, and the
    // clamp holds it at 1 from then on.
    SetFloat(propertyName, Clamp01(m_fTime / m_fLiftTime), bBlock, bShared, -1);
}

// ---- Start and end actions

void ParticleControllerWithAction::PlayClip(AnimationClip* clip, bool isBackwards) {
    m_PlayingClip = clip;
    m_bInvPlayer = isBackwards;
    m_fClipDuration = 0;
    // A null clip ends the posing, since LateUpdate then returns early.
    if (!clip) return;

    m_Pose.Begin(Owner());
    m_Pose.Add(*clip, 0, 1);
}

bool ParticleControllerWithAction::PlayState(int state) {
    auto* animator = GetBehaviour<Animator>();
    if (animator) animator->PlayInFixedTime(static_cast<uint32_t>(state));
    return animator != nullptr;
}

void ParticleControllerWithAction::OnPoolStart() {
    ParticleController::OnPoolStart();

    if (clipPlay) PlayClip(startActionClip.Get(), startActionClipInv);
    else if (startAction != 0) PlayState(startAction);
    m_bEndPending = clipPlay ? startActionClip && endActionClip : endAction != 0;
}

void ParticleControllerWithAction::RecyleDestroy(int recyleMax) {
    // The flag is taken first, so the next call goes straight to the base. Without an animator
    // PlayState returns false, and the effect is recycled with no delay.
    const bool hasEndAction = std::exchange(m_bEndPending, false) && (clipPlay || PlayState(endAction));
    if (!hasEndAction) return ParticleController::RecyleDestroy(recyleMax);

    if (clipPlay) PlayClip(endActionClip.Get(), endActionClipInv);
    DelayDestroy(fDelayTime, 2);
}

// Without this, an idle instance would go on posing itself, and the next use would begin in the end state.
void ParticleControllerWithAction::OnRecyle() {
    m_bEndPending = false;
    m_PlayingClip = nullptr;
    m_Pose.WriteRest(); // before the base parks the object, which a clip may have moved
    if (auto* animator = GetBehaviour<Animator>(); animator && !clipPlay) animator->Restart();
    ParticleController::OnRecyle();
}

void ParticleControllerWithAction::LateUpdate() {
    const AnimationClip* clip = m_PlayingClip.Get();
    if (!clip) return;

    m_fClipDuration += theClock.deltaTime;
    // The time stops at the clip's length, so the last pose is held. Backwards, a clip of 2
    // seconds is sampled at 1.5 after 0.5 seconds, and at 0 from 2 seconds on.
    const float time = std::min(m_fClipDuration, clip->Length());
    SampleClip(*clip, Owner(), m_bInvPlayer ? clip->Length() - time : time);
}

}
