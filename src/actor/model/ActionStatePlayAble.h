#pragma once

#include "core/Engine.h"
#include "engine/animation/Playable.h"
#include "engine/base/OrderedMap.h"
#include "engine/math/AnimationCurve.h"

#include <functional>
#include <memory>
#include <string>

namespace morvane {

class ActionStateManagement;

// One animation of a GraphicAnimationPlayer at run time: its node in the graph, its weight and its fade. A stopped
// state stays connected, paused and at weight 0.
class ActionStatePlayAble {
public:
    ActionStatePlayAble(ActionStateManagement& states, int index, int actionID)
        : m_States(states), m_Index(index), m_nActionID(actionID) {}

    void Initialize(std::string name, const AnimationClip* clip, WrapMode wrapMode);
    // Connects the state's node, paused, to the port of its index on the mixer of its layer.
    void Connect(Playable& node, Playable& mixer, uint32_t layer);
    void DestroyPlayable();

    int index() const { return m_Index; }
    int actionID() const { return m_nActionID; }
    const std::string& stateName() const { return m_StateName; }
    uint32_t layer() const { return m_Layer; }
    const AnimationClip* clip() const { return m_Clip.Get(); } // the main one
    WrapMode wrapMode() const { return m_WrapMode; }
    Playable* playable() const { return m_Playable.Get(); }
    Playable* mixer() const { return m_MixerPlayable.Get(); }
    bool isReadyForCleanup() const { return false; } // states live as long as their graph

    // ---- Playing

    bool enabled() const { return m_Enabled; }
    void Enable() { SetEnabled(true); }
    void Disable() { SetEnabled(false); }
    void Play();
    void Pause();
    void Stop();

    float speed() const { return m_Playable ? static_cast<float>(m_Playable->speed) : 0; }
    void speed(float value);
    float playableDuration() const { return m_Playable ? static_cast<float>(m_Playable->duration) : 0; }
    bool isDone() const { return m_Playable && m_Playable->isDone; }
    float GetTime() const { return m_Playable ? static_cast<float>(m_Playable->Time()) : 0; }
    void SetTime(float time, bool overTimeDone = false);  // a clip that does not loop stops at its end
    void ShowTime(float time, bool overTimeDone = false); // also starts a stopped state at full weight

    // ---- Weight, before it is normalised within the layer

    float weight() const { return m_Weight; }
    float targetWeight() const { return m_TargetWeight; }
    float fadeSpeed() const { return m_FadeSpeed; } // weight per second
    bool fading() const { return m_Fading; }
    void SetWeight(float weight); // a running fade goes on from there
    void ForceWeight(float weight);
    void FadeTo(float weight, float speed);
    // Fades to a weight within a time, unless a faster fade to it is running.
    void SetupLerp(float targetWeight, float time);
    void UpdateFade(float seconds); // stops the state when it has faded to 0

    bool weightDirty() const { return m_WeightDirty; }
    bool enabledDirty() const { return m_EnabledDirty; }
    void ResetDirtyFlags() { m_WeightDirty = m_EnabledDirty = false; }
    bool IsAtRest() const { return !m_Enabled && m_Weight == 0 && !m_Fading && !m_WeightDirty && !m_EnabledDirty; }

    // ---- Blending of several clips

    int BlendParameter() const { return m_nBlendParameter; }
    void BlendParameter(int value) { m_nBlendParameter = value; }
    const std::vector<float>& Thresholds() const { return m_Thresholds; }
    void Thresholds(std::vector<float> value) { m_Thresholds = std::move(value); }
    // Shares the weight between the two clips whose thresholds enclose the value. Outside them all, no clip plays.
    void UpdateThresholds(float value);

private:
    void SetEnabled(bool isEnabled);

    ActionStateManagement& m_States;
    bool m_Enabled = false, m_Fading = false;
    bool m_WeightDirty = false, m_EnabledDirty = false;
    float m_Weight = 0, m_TargetWeight = 0, m_FadeSpeed = 0;
    uint32_t m_Layer = 0;
    int m_nBlendParameter = 0;
    int m_Index; // in the player's list, which spans both layers
    int m_nActionID;
    Ref<Playable> m_Playable, m_MixerPlayable;
    Ref<const AnimationClip> m_Clip;
    WrapMode m_WrapMode = WrapMode::Default;
    std::vector<float> m_Thresholds;
    std::string m_StateName;
};

// The states of one player, in the order they were built. They are never removed. Most of them are at rest, so each
// frame visits only the active ones.
class ActionStateManagement {
public:
    int Count() const { return static_cast<int>(m_States.size()); }
    ActionStatePlayAble& operator[](int index) const { return *m_States[index]; }
    auto begin() const { return m_States.begin(); }
    auto end() const { return m_States.end(); }

    ActionStatePlayAble& InsertState(int actionID);
    ActionStatePlayAble* FindState(std::string_view name) const;
    ActionStatePlayAble* FindState(int actionId) const;
    // The states that are not at rest, and those that came to rest since RemoveResting.
    const std::vector<ActionStatePlayAble*>& Active() const { return m_Active; }
    void Activate(ActionStatePlayAble& state);
    void RemoveResting() { std::erase_if(m_Active, std::mem_fn(&ActionStatePlayAble::IsAtRest)); }
    bool AnyStatePlaying() const;
    void EnableState(int index) { m_States[index]->Enable(); }
    void StopState(int index, bool /*cleanup*/ = false) { m_States[index]->Stop(); }

private:
    std::vector<std::unique_ptr<ActionStatePlayAble>> m_States;
    std::vector<ActionStatePlayAble*> m_Active; // by index
    OrderedMap<int, ActionStatePlayAble*> m_StateIDs;
};

}
