#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/animation/Pose.h"
#include "framework/instance/AInstanceAble.h"

#include <memory>

// Components that sample a clip onto their object without an animator.
namespace morvane {

// Plays its clip once it wakes, and at each further use. A clip that does not loop holds its last pose.
class AnimactionPlayer : public Component {
    TYPE(AnimactionPlayer, Component)
public:
    Ref<AnimationClip> clip;
    float speed = 1;
    bool autoPlay = false;
    FIELDS(clip, speed, autoPlay)

    void Awake() override { m_bPlaying = autoPlay; }
    void OnReuse() override;
    void LateUpdate() override;

private:
    float m_fPlayTime = 0;
    bool m_bPlaying = false;
};

// Plays its clip once, each time that it is enabled.
class AnimationPlayer : public Component {
    TYPE(AnimationPlayer, Component)
public:
    bool bClearMaterialBlockOverClip = false; // undoes the instance's material changes at the end
    bool unScaleTime = false;
    Ref<AnimationClip> Clip;
    bool bAutoPlay = true; // if false, only SetTime moves it on
    FIELDS(bClearMaterialBlockOverClip, unScaleTime, Clip, bAutoPlay)

    void SetTime(float fTime); // samples at once
    void CheckAble();          // finds the pooled instance on the object or above it
    void ClearMaterialBlock();

    void Awake() override { CheckAble(); }
    void OnEnable() override { Rewind(false); }
    void OnDisable() override { Rewind(true); }
    void Update() override;

private:
    void Rewind(bool isOver);

    Ref<AInstanceAble> m_pAble;
    bool m_bOver = false;
    float m_fTime = 0;
};

// A pooled object with named actions in place of an action graph. An action shows a node, and plays a clip and an
// effect.
class VirtualActions : public AInstanceAble {
    TYPE(VirtualActions, AInstanceAble)
public:
    struct Action {
        std::string action;
        Ref<SceneObject> node;   // active only during this action
        Ref<AnimationClip> clip; // sampled on the node, or without one on this object
        Ref<AInstanceAble> instanceAble;
        FIELDS(action, node, clip, instanceAble)
    };

    std::vector<Action> Actions;
    FIELDS(Actions)

    bool Play(std::string action); // returns true only if it played a particle controller

    void LateUpdate() override;
    void OnRecyle() override;

private:
    Ref<SceneObject> m_pSimpleTarget;
    OrderedMap<Ref<SceneObject>, std::unique_ptr<Pose>> m_Poses; // each target's, as it was before the clips
    Ref<AnimationClip> m_SimpleClip;
    float m_fPlayTime = 0;
};

}
