/*
 * Drives an actor's model from its action states, either through the clips of an animation player
 * or through cross-fades on an Animator. Play records the newest state and its speed, and Stop,
 * which expects the successor to have been played already, releases only what the ended state does
 * not share. BeforeStateUpdate and AfterStateUpdate couple a state's time and its animation's
 * around a step, and FinishFrame then brings the frame's speed or clip times up to date. Speed is
 * held as one action speed, which FinalSpeed combines with the actor's time speed. What is asked
 * for before a model exists is kept for Load.
 */
#include "actor/model/ActorAnimation.h"

#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/model/AActionGraphBinder.h"
#include "actor/model/GraphicAnimationPlayer.h"
#include "actor/model/SoltParticle.h"
#include "engine/animation/Animator.h"
#include "engine/base/FindAt.h"
#include "engine/base/Numbers.h"
#include "engine/scene/Clock.h"
#include "framework/module/AFrameworkModule.h"

namespace morvane {

static bool IsBlendTree(const ActionState& state) { return state.GetCore()->seqType == EAnimSeqType::BlendTreeSwitch; }

static int SpeedParameterOf(const ActionState& state) { return state.GetCore()->GetMultiParameter(state.GetIndex()); }

// Visits the hash of each animation that a state plays at once: all of a blend tree, otherwise the current one.
template<class Visit> static void VisitAnimations(const ActionState& state, int current, Visit visit) {
    if (!IsBlendTree(state)) return visit(current);
    for (const AnimationSeq& sequence : state.GetCore()->animations) visit(sequence.hashState);
}

// ---- The model

void ActorAnimation::Load(AActionGraphBinder& binder) {
    // Takes back the old model's sync default first. LoadGraph would otherwise find the flag on
    // and take it for a choice that Unload must not undo.
    Unload();
    if (binder.usePlayableGraph) LoadGraph(binder);
    else if (Animator* animator = binder.GetComponent<Animator>()) LoadAnimator(*animator);

    if (m_AnimationPlayable || m_pAnimCtrl)
        for (auto [parameter, value] : std::exchange(m_vStandParams, {})) SetValue(parameter, value);
}

void ActorAnimation::LoadGraph(AActionGraphBinder& binder) {
    // True only if the flag was off until now, so that Unload switches off just what was switched
    // on here.
    m_bSyncsByDefault = !std::exchange(m_bSyncLogicToAnimTime, true);
    m_AnimationPlayable = binder.GetAnimationPlayable();
    if (!m_AnimationPlayable) return;

    binder.EnableBehaviour<Animator>(true);
    for (uint32_t layer = 0; layer < binder.layerAvatarMasks.size(); ++layer)
        m_AnimationPlayable->SetAvatarMask(layer, binder.layerAvatarMasks[layer].Get());
    for (const PlayableState& state : binder.playables) m_AnimationPlayable->AddClipTracks(state);
    m_AnimationPlayable->graph().Play(); // the graph of a reused model is stopped
}

void ActorAnimation::LoadAnimator(Animator& animator) {
    m_pAnimCtrl = &animator;
    animator.SetEnabled(true);
    animator.speed = m_fAppliedSpeed = 1;

    Entry entry = std::exchange(m_PreAction, {});
    if (entry.hash) animator.CrossFadeInFixedTime(entry.hash, 0, entry.layer);
}

void ActorAnimation::Unload() {
    if (m_AnimationPlayable) m_AnimationPlayable->playable().speed = 1; // for its next user
    if (std::exchange(m_bSyncsByDefault, false)) m_bSyncLogicToAnimTime = false;
    m_AnimationPlayable = nullptr;
    m_pTimedClip = nullptr;
    m_pAnimCtrl = nullptr;
    m_nSpeedParameter = 0;
    // The parameters keep their values, since the model plays on. The newest state and the action
    // speed are kept too, and serve the next model.
    m_ActionMultiParams.Clear();
}

void ActorAnimation::Reset() {
    // Off before RefreshSpeed is called below, which returns at once while this sync is on.
    m_bSyncLogicToAnimTime = m_bSyncAnimToLogicTime = m_bSyncsByDefault = false;
    if (m_AnimationPlayable) {
        m_AnimationPlayable->graph().Stop();
        m_AnimationPlayable->StopAll();
    }

    m_PreAction = {};
    m_pNewestState = nullptr;
    m_fActionSpeed = 1;
    m_nSpeedParameter = 0;
    RefreshSpeed();

    // Back to 1, the neutral factor. This comes before m_vStandParams is cleared, because without
    // a model SetValue writes there.
    for (int parameter : m_ActionMultiParams) SetValue(parameter, 1);
    m_ActionMultiParams.Clear();
    m_vStandParams.Clear();
}

// ---- Starting and stopping

ActorAnimation::Entry ActorAnimation::EntryOf(const ActionState& state) const {
    if (int hash = state.GetAnimationHash(state.GetIndex())) return {hash, state.GetLayer(state.GetIndex())};

    const Actor* actor = m_Agent.GetActor();
    const ActionStateGraph* graph = actor ? actor->GetActionStateGraph() : nullptr;
    const ActionState* idle = graph ? graph->GetSingleActionState(actor->GetIdleType(), true) : nullptr;
    return idle ? Entry{idle->GetAnimationHash(0), idle->GetLayer(0)} : Entry{};
}

void ActorAnimation::Play(ActionState& state, Entry entry) {
    // An animator that is inactive or disabled counts as not there. Each such call replaces the
    // entry before it, so LoadAnimator starts only the last one asked for.
    if (!m_AnimationPlayable && !(m_pAnimCtrl && m_pAnimCtrl->IsActiveAndEnabled())) {
        m_PreAction = entry;
        return;
    }

    m_pNewestState = &state;
    m_fActionSpeed = state.GetAnimationSpeed().ToFloat();
    if (m_AnimationPlayable) PlayInGraph(state, entry);
    else PlayInAnimator(state, entry);
}

void ActorAnimation::PlayInGraph(const ActionState& state, Entry entry) {
    GraphicAnimationPlayer& player = *m_AnimationPlayable;
    m_fAppliedSpeed = FinalSpeed();

    if (IsBlendTree(state)) {
        // At once: a fade to 0 that is still running would take the new weights away again.
        VisitAnimations(state, entry.hash, [&](int hash) { player.Blend(hash, m_fAppliedSpeed, 0, 0); });
        SetBlendValue(state, player.GetFloat(state.GetCore()->GetActionParameterID()));
    } else if (player.CrossFade(entry.hash, m_fAppliedSpeed, state.GetAnimationBlend().ToFloat())) {
        player.graph().Play();
    }
}

void ActorAnimation::PlayInAnimator(const ActionState& state, Entry entry) {
    SyncControllerSpeed(1);
    // Clears the speed that an earlier state may have left in a parameter this state does not use.
    for (uint32_t parameter : m_pAnimCtrl->Parameters()) m_pAnimCtrl->SetFloat(parameter, 1);

    m_nSpeedParameter = HasParameter(SpeedParameterOf(state)) ? SpeedParameterOf(state) : 0;
    // Returns at once while the animation is set to the state's time. The speed of 1 from above
    // then stays.
    RefreshSpeed();
    m_pAnimCtrl->CrossFadeInFixedTime(entry.hash, state.GetAnimationBlend().ToFloat(), entry.layer);
}

const ActionState* ActorAnimation::SuccessorOf(const ActionState& ended) const {
    const ActionState* newest = m_pNewestState.Get();
    return newest && newest->IsRunning() && newest != &ended ? newest : nullptr;
}

// It runs on under an override state.
const ActionState* ActorAnimation::RunningMainState() const {
    const Actor* actor = m_Agent.GetActor();
    const ActionState* state = actor ? actor->GetCurrentActionState() : nullptr;
    return state && state->IsRunning() ? state : nullptr;
}

// Controllers have no transitions. So the animator is led back to the main state, and a layer on which that does not
// play to the state that the layer starts in.
void ActorAnimation::LeaveOverride(const ActionState& ended, Animator& animator) const {
    const int layer = EntryOf(ended).layer;
    const ActionState* successor = SuccessorOf(ended);
    // A successor on the same layer has already begun its own fade there, which another would
    // replace.
    if (!ended.IsActionOverride() || (successor && EntryOf(*successor).layer == layer)) return;

    const float blend = ended.GetAnimationBlend().ToFloat();
    const ActionState* mainState = RunningMainState();
    // Joins the main state at its running time rather than at its start. With the override on
    // layer 1 and the main state on layer 0 this is passed over, and layer 1 goes to its first
    // authored state.
    if (const Entry entry = mainState ? EntryOf(*mainState) : Entry(); entry.hash && entry.layer == layer)
        return animator.CrossFadeInFixedTime(entry.hash, blend, layer, mainState->GetRunningTime().ToFloat());

    const AnimatorLayer* authored = animator.controller ? FindAt(animator.controller->layers, layer) : nullptr;
    if (authored && !authored->states.empty())
        animator.CrossFadeInFixedTime(HashName(authored->states.front().name), blend, layer);
}

// A state ends after its successor has begun, so what the two share must be left alone.
void ActorAnimation::Stop(const ActionState& state, float fadeTime) {
    const ActionState *successor = SuccessorOf(state), *mainState = RunningMainState();

    if (m_AnimationPlayable) {
        VisitAnimations(state, EntryOf(state).hash, [&](int hash) {
            bool isShared = false;
            // Each hash of the ended state is compared with all that the other two play. If it
            // played 10 and 20 and the successor plays 20, only 10 fades out. The ended state may
            // still be the main state, and must not count as its own user.
            for (const ActionState* user : {successor, mainState})
                if (user && user != &state)
                    VisitAnimations(*user, EntryOf(*user).hash, [&](int other) { isShared |= other == hash; });
            if (!isShared) m_AnimationPlayable->StopFade(hash, fadeTime);
        });
    } else if (m_pAnimCtrl) {
        LeaveOverride(state, *m_pAnimCtrl);
        int parameter = SpeedParameterOf(state);
        // The parameter may already carry the successor's speed, which a 1 would overwrite.
        if (successor && SpeedParameterOf(*successor) == parameter) return;

        if (m_nSpeedParameter == parameter) m_nSpeedParameter = 0;
        SetValue(parameter, 1);
        // The action speed may still be that of the ended override, so the main state has to put
        // its own back.
        if (!successor && mainState && mainState != &state) OnSetSpeed(*mainState);
    }
}

// ---- Parameters

// The thresholds of a blend tree are in hundredths.
void ActorAnimation::SetBlendValue(const ActionState& state, float value) {
    if (!m_AnimationPlayable || !IsBlendTree(state)) return;

    const std::vector<AnimationSeq>& entries = state.GetCore()->animations;
    for (const AnimationSeq& entry : entries) m_AnimationPlayable->SetBlendWeight(entry.hashState, 0);

    int64_t position = ToInteger<int32_t>(value * 100);
    // Looks for the first interval that holds the position; the thresholds must ascend. With
    // thresholds 0, 50 and 100, a value of 0.75 gives position 75 and share 25 / 50, so the second
    // and third animation get 0.5 each.
    for (size_t i = 0; i + 1 < entries.size(); ++i) {
        int64_t low = entries[i].externParam, high = entries[i + 1].externParam;
        if (position < low || position > high) continue;

        // Equal thresholds would divide by 0, so the lower entry takes all of the weight.
        float share = high > low ? static_cast<float>(position - low) / static_cast<float>(high - low) : 0;
        m_AnimationPlayable->SetBlendWeight(entries[i].hashState, 1 - share);
        m_AnimationPlayable->SetBlendWeight(entries[i + 1].hashState, share);
        return;
    }
}

bool ActorAnimation::HasParameter(int parameter) const {
    // States hold the id as int and the animator as unsigned, so the cast makes a negative id
    // match. 0 stands for no parameter.
    return parameter && m_pAnimCtrl && std::ranges::count(m_pAnimCtrl->Parameters(), static_cast<uint32_t>(parameter));
}

void ActorAnimation::SetValue(int parameter, float value) {
    if (parameter == 0) return;

    if (m_AnimationPlayable) m_AnimationPlayable->SetFloat(parameter, value);
    else if (m_pAnimCtrl) m_pAnimCtrl->SetFloat(parameter, value);
    else m_vStandParams[parameter] = value;
}

// ---- Speed

bool ActorAnimation::IsGameStopped() const {
    const AFrameworkModule* game = m_Agent.GetActor() ? m_Agent.GetActor()->GetGameModule() : nullptr;
    return game && game->IsStopped();
}

// 0 in a pause: the states stand still, and the animator must stay at their time.
float ActorAnimation::SpeedOf(float actionSpeed) const {
    const Actor* actor = m_Agent.GetActor();
    if (!actor) return 1;
    return IsGameStopped() ? 0 : (FFloat(actionSpeed) * actor->GetTimeSpeed()).ToFloat();
}

// While the state's time leads, the speed is 1 even in a pause, and it is FinishFrame that stops
// the model.
float ActorAnimation::FinalSpeed() const { return m_bSyncLogicToAnimTime ? 1 : SpeedOf(m_fActionSpeed); }

void ActorAnimation::SyncControllerSpeed(float speed) {
    // 0 or less asks for the final speed, which is itself 0 in a pause unless the state's time
    // leads.
    if (speed <= 0) speed = FinalSpeed();

    if (m_AnimationPlayable) m_AnimationPlayable->SetSpeed(speed);
    else if (m_pAnimCtrl) m_pAnimCtrl->speed = speed;
}

void ActorAnimation::RefreshSpeed() {
    if (m_bSyncLogicToAnimTime) return;
    m_fAppliedSpeed = FinalSpeed();
    if (!m_nSpeedParameter) return SyncControllerSpeed(-1);

    // The parameter carries the speed. The animator's own only stops everything, or the two would multiply.
    SetValue(m_nSpeedParameter, m_fAppliedSpeed);
    m_ActionMultiParams.Add(m_nSpeedParameter);
    // At a final speed of 1.5 the parameter gets 1.5 and the animator 1. At 0 the -1 resolves to
    // the final speed, so both are 0 and states without the parameter stop as well.
    SyncControllerSpeed(m_fAppliedSpeed > 0 ? 1 : -1);
}

void ActorAnimation::OnSetSpeed(const ActionState& state) {
    m_fActionSpeed = state.GetAnimationSpeed().ToFloat();

    if (m_AnimationPlayable) {
        m_fAppliedSpeed = FinalSpeed();
        if (ActionStatePlayAble* clip = m_AnimationPlayable->GetState(state.GetAnimationHash(state.GetIndex())))
            clip->speed(m_fAppliedSpeed);
    } else {
        m_nSpeedParameter = HasParameter(SpeedParameterOf(state)) ? SpeedParameterOf(state) : 0;
        RefreshSpeed();
    }
}

// ---- Time

// Nearly always returns the same clip as the last time.
ActionStatePlayAble* ActorAnimation::FindClip(int hash) {
    if (!m_pTimedClip || m_pTimedClip->actionID() != hash) m_pTimedClip = m_AnimationPlayable->GetState(hash);
    return m_pTimedClip;
}

void ActorAnimation::SetClipTime(const ActionState& state) {
    if (state.IsDummy()) return; // nothing would ever stop its animation

    float time = state.GetRunningTime().ToFloat();
    bool hasStartedClip = false;
    VisitAnimations(state, EntryOf(state).hash, [&](int hash) {
        ActionStatePlayAble* clip = FindClip(hash);
        if (!clip) return;
        // Read before ShowTime, which may enable the clip.
        hasStartedClip |= !clip->enabled();
        clip->ShowTime(time);
    });

    // A clip that joins late starts at full weight, which a blend tree must correct.
    if (hasStartedClip) SetBlendValue(state, m_AnimationPlayable->GetFloat(state.GetCore()->GetActionParameterID()));
}

bool ActorAnimation::IsCurrentInAnimator(const ActionState& state) const {
    if (!m_pAnimCtrl) return false;

    uint32_t current = m_pAnimCtrl->CurrentState(state.GetLayer(state.GetIndex())).shortNameHash;
    return current == static_cast<uint32_t>(state.GetAnimationHash(state.GetIndex()));
}

void ActorAnimation::BeforeStateUpdate(const ActionState& state) {
    if (!m_bSyncLogicToAnimTime) return;
    if (m_AnimationPlayable) return SetClipTime(state);

    // Resolves to 1, which is the final speed while this sync is on. It replaces the speed that
    // FinishFrame set at the end of the last frame.
    SyncControllerSpeed(-1);
    if (IsCurrentInAnimator(state))
        m_pAnimCtrl->CrossFadeInFixedTime(state.GetAnimationHash(state.GetIndex()), state.GetAnimationBlend().ToFloat(),
            state.GetLayer(state.GetIndex()), state.GetLastDelta().ToFloat());
}

void ActorAnimation::AfterStateUpdate(ActionState& state) {
    if (!m_bSyncAnimToLogicTime) return;

    if (m_AnimationPlayable)
        state.SetDelta(m_AnimationPlayable->GetTime(state.GetAnimationHash(state.GetIndex())), true);
    else if (IsCurrentInAnimator(state)) state.SetNormalDelta(PlayNormalTime(state));
}

// Hit volumes follow the bones, so the frame must show the time that the states have reached, not the one they left.
void ActorAnimation::FinishFrame() {
    const Actor* actor = m_Agent.GetActor();
    if (!actor) return;

    // Stops the fades too: the clock goes on while the game is stopped.
    if (m_AnimationPlayable) m_AnimationPlayable->playable().speed = IsGameStopped() || theClock.deltaTime == 0 ? 0 : 1;

    if (!m_bSyncLogicToAnimTime) {
        // A hit-stop is not reported as over when another state cuts it short.
        if (FinalSpeed() != m_fAppliedSpeed) RefreshSpeed();
    } else if (m_AnimationPlayable) {
        for (const ActionState* state : {actor->GetCurrentActionState(), actor->GetCurrentOverrideActionState()})
            if (state && state->IsRunning()) SetClipTime(*state);
    } else if (m_pAnimCtrl) {
        m_pAnimCtrl->speed = SpeedOf(1); // no state update sets it while the actor stands still
    }
}

void ActorAnimation::Lead(AvatarParticle& avatar) const {
    const bool isNewest = m_pNewestState && m_pNewestState->IsRunning();
    const ActionState* shown = isNewest ? m_pNewestState.Get() : RunningMainState();
    if (!avatar.animator) return;

    // With an avatar speed of 2, a state speed of 1.5 and a time speed of 0.5 the animator runs at
    // 1.5.
    avatar.animator->speed = avatar.animatorSpeed * SpeedOf(shown ? shown->GetAnimationSpeed().ToFloat() : 1);
    // The flag is taken only once a state is shown, so an avatar that loads earlier still joins
    // later.
    if (!shown || !std::exchange(avatar.bJoins, false)) return;

    const Actor& actor = *m_Agent.GetActor();
    // The override comes second, so on a layer that both use its fade is the one asked for last.
    for (const ActionState* state : {actor.GetCurrentActionState(), actor.GetCurrentOverrideActionState()})
        if (const Entry entry = state && state->IsRunning() ? EntryOf(*state) : Entry(); entry.hash)
            avatar.animator->CrossFadeInFixedTime(entry.hash, 0, entry.layer, state->GetRunningTime().ToFloat());
}

FFloat ActorAnimation::PlayTime(const ActionState& state) const {
    if (!m_pAnimCtrl) return 0;
    AnimatorStateInfo info = m_pAnimCtrl->CurrentState(state.GetLayer(state.GetIndex()));
    if (!(info.length > 0)) return 0;

    constexpr float StepsPerSecond = 10000;
    // Counts in whole steps of 0.0001 s, so that loops can be cut off with an integer remainder. A
    // length of 1.5 at normalized time 2.5 gives 37500 % 15000 = 7500, so 0.75 s. A length below
    // one step has 0 steps, and the remainder is skipped to avoid dividing by 0.
    int length = ToInteger<int>(std::floor(info.length * StepsPerSecond));
    int time = ToInteger<int>(std::floor(info.normalizedTime * info.length * StepsPerSecond));
    return std::clamp(static_cast<float>(length ? time % length : time) * 0.0001f, 0.0f, info.length);
}

// Completed loops are left in, unlike in PlayTime. Without an animator, so in graph mode too, the
// result is 0.
FFloat ActorAnimation::PlayNormalTime(const ActionState& state) const {
    return m_pAnimCtrl ? m_pAnimCtrl->CurrentState(state.GetLayer(state.GetIndex())).normalizedTime : 0.0f;
}

}
