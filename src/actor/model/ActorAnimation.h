#pragma once

#include "core/FFloat.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Ref.h"

namespace engine {
class Animator;
}

namespace morvane {

class AActionGraphBinder;
class ActionState;
class ActionStatePlayAble;
class ActorAgent;
class AvatarParticle;
class GraphicAnimationPlayer;

// The part of GraphicActorAgent that plays each action state's animation on the actor's model: through the binder's
// animation player (graph mode), or through the controller of its Animator (animator mode).
class ActorAnimation {
public:
    struct Entry {
        int hash = 0; // 0: there is nothing to play
        int layer = 0;
    };

    explicit ActorAnimation(ActorAgent& agent) : m_Agent(agent) {}

    bool m_bSyncLogicToAnimTime = false; // the animation is set to the state's time; on by default in graph mode
    bool m_bSyncAnimToLogicTime = false; // the state is set to the animation's time

    void Load(AActionGraphBinder& binder);
    void Unload(); // forgets the model, and leaves it playing
    void Reset();
    GraphicAnimationPlayer* Player() const { return m_AnimationPlayable.Get(); }

    // The state's current animation; if it has none, that of the actor's idle state.
    Entry EntryOf(const ActionState& state) const;
    void Play(ActionState& state, Entry entry);
    void Stop(const ActionState& state, float fadeTime);
    void LeaveOverride(const ActionState& ended, Animator& animator) const; // nothing to do after a main state
    void SetBlendValue(const ActionState& state, float value);
    void SetValue(int parameter, float value);

    float FinalSpeed() const;
    void SyncControllerSpeed(float speed);
    void OnSetSpeed(const ActionState& state);
    void RefreshSpeed(); // after a hit-stop or a freeze has begun or ended

    void BeforeStateUpdate(const ActionState& state);
    void AfterStateUpdate(ActionState& state);
    void FinishFrame(); // after all states have been stepped, also while the actor is frozen or dead
    // Every frame: gives an avatar's animator the speed of the state that it shows. One that has just loaded joins it.
    void Lead(AvatarParticle& avatar) const;
    FFloat PlayTime(const ActionState& state) const;
    FFloat PlayNormalTime(const ActionState& state) const;

private:
    bool IsGameStopped() const;
    float SpeedOf(float actionSpeed) const;
    void LoadGraph(AActionGraphBinder& binder);
    void LoadAnimator(Animator& animator);
    void PlayInGraph(const ActionState& state, Entry entry);
    void PlayInAnimator(const ActionState& state, Entry entry);
    const ActionState* SuccessorOf(const ActionState& ended) const;
    const ActionState* RunningMainState() const;
    ActionStatePlayAble* FindClip(int hash);
    void SetClipTime(const ActionState& state);
    bool HasParameter(int parameter) const;
    bool IsCurrentInAnimator(const ActionState& state) const;

    ActorAgent& m_Agent;
    Ref<GraphicAnimationPlayer> m_AnimationPlayable; // at most one of these two is set
    Ref<Animator> m_pAnimCtrl;
    ActionStatePlayAble* m_pTimedClip = nullptr; // the last that FindClip has found; lives as long as the player
    Ref<ActionState> m_pNewestState;
    bool m_bSyncsByDefault = false; // the graph has switched m_bSyncLogicToAnimTime on

    float m_fActionSpeed = 1;
    float m_fAppliedSpeed = 1;           // the final speed that the model was last given
    int m_nSpeedParameter = 0;           // the animator parameter that carries it, if any
    OrderedSet<int> m_ActionMultiParams; // all parameters that have carried it

    // Asked for before the model had loaded.
    Entry m_PreAction;
    OrderedMap<int, float> m_vStandParams;
};

}
