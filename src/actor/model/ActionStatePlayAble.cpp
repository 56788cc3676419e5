/*
 * Runs the weight, fade, time and enabled flag of single animation states, and keeps the list of
 * those that need attention. Changes to weight, fade or enabled flag are recorded in the state and
 * put it on the active list; weight and enabled changes also set dirty flags. UpdateFade moves a
 * weight towards its target and stops a state that arrives at 0. Resting states leave the list
 * only through RemoveResting, so a state that is fading stays on it.
 */
#include "actor/model/ActionStatePlayAble.h"

#include "engine/animation/AnimationClip.h"
#include "engine/animation/PlayableGraph.h"
#include "engine/base/Assign.h"

#include <cmath>

namespace morvane {

// The tolerance is relative, so next to 0 it is practically exact: 1e-9 does not equal 0.
// UpdateFade copes because its last step assigns the target itself.
static bool IsSameWeight(float a, float b) { return std::abs(a - b) <= 1e-6f * std::max(std::abs(a), std::abs(b)); }

void ActionStatePlayAble::Initialize(std::string name, const AnimationClip* clip, WrapMode wrapMode) {
    m_StateName = std::move(name);
    m_Clip = clip;
    m_WrapMode = wrapMode;
}

void ActionStatePlayAble::Connect(Playable& node, Playable& mixer, uint32_t layer) {
    m_Playable = &node;
    m_MixerPlayable = &mixer;
    m_Layer = layer;

    node.Pause();
    // The port is the index in the whole list, so a mixer may get ports it does not use: index 4
    // on a mixer with 2 inputs grows it to 5. The maximum keeps it from shrinking when a lower
    // index connects later.
    mixer.SetInputCount(std::max(mixer.InputCount(), m_Index + 1));
    mixer.Connect(m_Index, &node);
    mixer.SetInputWeight(m_Index, 0);
}

void ActionStatePlayAble::DestroyPlayable() {
    if (m_Playable) m_Playable->Graph().DestroySubgraph(*m_Playable);
}

// ---- Playing

void ActionStatePlayAble::SetEnabled(bool isEnabled) {
    // An unchanged value must not set the dirty flag or wake a resting state.
    if (!Assign(m_Enabled, isEnabled)) return;
    m_EnabledDirty = true;
    m_States.Activate(*this);
}

void ActionStatePlayAble::Play() {
    if (m_Playable) m_Playable->Play();
}

void ActionStatePlayAble::Pause() {
    if (m_Playable) m_Playable->Pause();
}

void ActionStatePlayAble::Stop() {
    // ForceWeight also ends a running fade, which would otherwise raise the weight again after the
    // stop.
    ForceWeight(0);
    Disable();
    SetTime(0, true);
}

void ActionStatePlayAble::speed(float value) {
    if (m_Playable) m_Playable->speed = value;
}

void ActionStatePlayAble::SetTime(float time, bool) {
    Playable* node = m_Playable.Get();
    if (!node) return;
    // Only ClampForever is held at the node's duration; other modes get the time as given.
    if (m_WrapMode == WrapMode::ClampForever) time = std::min(time, static_cast<float>(node->duration));
    node->SetTime(time);
}

void ActionStatePlayAble::ShowTime(float time, bool overTimeDone) {
    // A state that is already enabled keeps its weight and speed, and only its time moves.
    if (!m_Enabled) {
        Enable();
        ForceWeight(1);
        speed(1);
        Play();
    }
    SetTime(time, overTimeDone);
}

// ---- Weight

void ActionStatePlayAble::SetWeight(float weight) {
    m_Weight = weight;
    m_WeightDirty = true;
    m_States.Activate(*this);
}

void ActionStatePlayAble::ForceWeight(float weight) {
    // Speed 0 switches the fade off, so the weight set next is not moved on by UpdateFade.
    FadeTo(weight, 0);
    SetWeight(weight);
}

void ActionStatePlayAble::FadeTo(float weight, float speed) {
    m_TargetWeight = weight;
    m_FadeSpeed = speed;
    m_Fading = speed != 0;
    m_States.Activate(*this);
}

void ActionStatePlayAble::SetupLerp(float targetWeight, float time) {
    // Without a way to go it still ends at once, or a state that never got any weight would play on for ever.
    float gap = std::abs(m_Weight - targetWeight);
    // From weight 0.5 to 1 in 0.25 seconds the speed is 2 per second. A time of 0 or less gives
    // infinity, which UpdateFade completes in one step.
    float speed = time > 0 && gap > 0 ? gap / time : std::numeric_limits<float>::infinity();
    // A fade to 1 at speed 5 is kept when a new request for 1 works out at speed 2; a different
    // target or an equal or higher speed replaces it.
    bool isOnItsWay = m_Fading && IsSameWeight(m_TargetWeight, targetWeight) && speed < m_FadeSpeed;
    if (!isOnItsWay) FadeTo(targetWeight, speed);
}

void ActionStatePlayAble::UpdateFade(float seconds) {
    if (!m_Fading) return;

    float step = m_FadeSpeed * seconds;
    float gap = m_TargetWeight - m_Weight;
    // The test is written so that an infinite step, or the NaN from infinity times 0 seconds,
    // falls through to the target. Copysign gives the step the direction of the gap, and the
    // weight cannot overshoot.
    SetWeight(step < std::abs(gap) ? m_Weight + std::copysign(step, gap) : m_TargetWeight);
    if (!IsSameWeight(m_Weight, m_TargetWeight)) return;

    ForceWeight(m_TargetWeight);
    if (m_Weight == 0) Stop();
}

void ActionStatePlayAble::UpdateThresholds(float value) {
    int count = static_cast<int>(m_Thresholds.size());
    Playable* node = m_Playable.Get();
    // The weights go to the node's inputs by position, so there must be one input per threshold,
    // and at least two to form a pair.
    if (count < 2 || !node || node->InputCount() != count) return;

    for (int i = 0; i < count; ++i) node->SetInputWeight(i, 0);
    for (int i = 0; i + 1 < count; ++i) {
        float low = m_Thresholds[i], high = m_Thresholds[i + 1];
        // Thresholds must ascend for a pair to enclose a value. With 0, 2 and 6, the value 3 lies
        // in the second pair at share 0.25, so the weights become 0, 0.75 and 0.25. Two equal
        // thresholds give the first clip everything, without a division by 0.
        if (!(low <= value && value <= high)) continue;

        float share = high > low ? Clamp01((value - low) / (high - low)) : 0;
        node->SetInputWeight(i, 1 - share);
        node->SetInputWeight(i + 1, share);
        return;
    }
}

// ---- The list

ActionStatePlayAble& ActionStateManagement::InsertState(int actionID) {
    // Count is read before the state is added, so it is the new state's own index. States are held
    // by pointer, so the addresses in m_StateIDs and m_Active survive growth of the list. A
    // repeated actionID leads to the newest state, while the older one can still be found by name.
    ActionStatePlayAble& state =
        *m_States.emplace_back(std::make_unique<ActionStatePlayAble>(*this, Count(), actionID));
    m_StateIDs[actionID] = &state;
    return state;
}

ActionStatePlayAble* ActionStateManagement::FindState(std::string_view name) const {
    for (const auto& state : m_States)
        if (state->stateName() == name) return state.get();
    return nullptr;
}

ActionStatePlayAble* ActionStateManagement::FindState(int actionId) const { return m_StateIDs.FindOrNull(actionId); }

void ActionStateManagement::Activate(ActionStatePlayAble& state) {
    // The list stays sorted by index, so the first entry not below this index is either the state
    // itself or its place. A state already listed leaves the list unchanged.
    auto place = std::ranges::find_if(m_Active, [&](auto* other) { return other->index() >= state.index(); });
    if (place == m_Active.end() || *place != &state) m_Active.insert(place, &state);
}

bool ActionStateManagement::AnyStatePlaying() const {
    // Being on the active list is not enough, as it also holds stopped states that have not been
    // removed yet.
    return std::ranges::any_of(m_Active, &ActionStatePlayAble::enabled);
}

}
