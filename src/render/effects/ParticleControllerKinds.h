#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/animation/Pose.h"
#include "render/effects/ParticleController.h"

namespace morvane {

// An effect whose reach the game sets for each use, such as a breath of fire.
class SpeedLifeParticleController : public ParticleController {
    TYPE(SpeedLifeParticleController, ParticleController)
public:
    std::vector<Ref<ParticleSystem>> speedLifePars; // the systems that the setters change; if empty, all
    FIELDS(speedLifePars)

    void SetLaunchSpeed(float fSpeed) { Set(&ParticleSystem::startSpeed, fSpeed); }
    void SetLaunchDuration(float fDuration) { Set(&ParticleSystem::startLifetime, fDuration); }

private:
    void Set(MinMax ParticleSystem::*field, float value);
};

// A warning on the ground. A float property of its meshes' materials rises from 0 to 1: it is the time since the start
// over the lifetime that remains, and so reaches 1 when half of the lifetime has passed.
class WaringParticleController : public ParticleController {
    TYPE(WaringParticleController, ParticleController)
public:
    std::string propertyName;
    bool bBlock = true, bShared = true;
    FIELDS(propertyName, bBlock, bShared)

    void OnPoolStart() override;
    void LateUpdate() override;

private:
    float m_fTime = 0;
};

// An effect that plays an animation when it starts, and another when it is asked to end. The first RecyleDestroy begins
// the end action and recycles it after `fDelayTime`; a second one recycles it at once.
class ParticleControllerWithAction : public ParticleController {
    TYPE(ParticleControllerWithAction, ParticleController)
public:
    bool clipPlay = false; // the actions are the two clips, not states of the object's animator
    Ref<AnimationClip> startActionClip, endActionClip;         // the end clip plays only if there is a start clip
    bool startActionClipInv = false, endActionClipInv = false; // sampled backwards
    int startAction = 0, endAction = 0;                        // hashes of states; 0 for none
    float fDelayTime = 0;
    FIELDS(clipPlay, startActionClip, endActionClip, startActionClipInv, endActionClipInv, startAction, endAction,
        fDelayTime)

    void RecyleDestroy(int recyleMax = 2) override;
    void OnPoolStart() override;
    void OnRecyle() override;
    void LateUpdate() override;

private:
    void PlayClip(AnimationClip* clip, bool isBackwards);
    bool PlayState(int state);

    bool m_bEndPending = false;
    bool m_bInvPlayer = false;
    float m_fClipDuration = 0; // seconds since the clip began
    Ref<AnimationClip> m_PlayingClip;
    Pose m_Pose; // as it was before the clips
};

}
