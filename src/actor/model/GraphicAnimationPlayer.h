#pragma once

#include "actor/model/ActionStatePlayAble.h"
#include "actor/model/PlayableState.h"
#include "engine/animation/PlayableGraph.h"

namespace morvane {

class AssetOperiaon;

// Plays, blends and cross-fades a model's animations on two layers, as the root node of the model's playable graph. An
// animation is addressed by its name, or by its action id: AnimatorUtil::ToHash(name).
//
//     player->AddClipTracks(binder.playables[0]);
//     player->CrossFade("Run", 1, 0.2f);          // false while its clips load; it starts when they have arrived
//
// The weights within a layer are normalised.
class GraphicAnimationPlayer : public Playable {
public:
    static constexpr int LayerCount = 2;

    Playable& playable() { return *this; }
    Playable& self() { return *this; }
    PlayableGraph& graph() const { return Graph(); }
    bool keepStoppedPlayablesConnected() const { return true; }

    // ---- States

    // Builds the state if its clips are at hand; otherwise it waits for its load rule or for a request to play it.
    void AddClipTracks(const PlayableState& state);
    // Builds a state from the clips that are at hand, or returns the existing one. Null without any clip.
    ActionStatePlayAble* AddClipTracks(const std::vector<ActionClipTrack>& tracks, const std::string& name,
        int actionID, uint32_t layer, bool canClamp = false);
    ActionStatePlayAble* GetState(int actionId) const { return m_States.FindState(actionId); }
    void SetLayerStatesNum(int count);
    void SetAvatarMask(uint32_t layer, const AvatarMask* mask);
    // The battle has begun: starts loading the states that wait for it.
    void ActorActive(bool bActive);

    // ---- Starting. False if the state is not built yet; the latest such request is carried out once it is.

    // At full weight, beside the states that play already.
    bool Play(int actionId, float fSpeed) { return Request({actionId, EMode::Play, fSpeed}); }
    bool Play(std::string_view name, float fSpeed) { return Play(KeyOf(name), fSpeed); }
    // Fades the other states of its layer out. Without a blend time it acts as Play.
    bool CrossFade(int actionId, float speed, float blendTime) {
        return Request({actionId, EMode::Cross, speed, blendTime});
    }
    bool CrossFade(std::string_view name, float speed, float blendTime) {
        return CrossFade(KeyOf(name), speed, blendTime);
    }
    // Leaves the other states alone.
    bool Blend(int actionId, float speed, float targetWeight, float blendTime) {
        return Request({actionId, EMode::Blend, speed, blendTime, targetWeight});
    }
    bool Blend(std::string_view name, float speed, float targetWeight, float blendTime) {
        return Blend(KeyOf(name), speed, targetWeight, blendTime);
    }

    // ---- Running states

    bool StopFade(int actionId, float fFade);
    bool StopAll(); // also forgets the parameters
    using Playable::IsPlaying;
    bool IsPlaying(int actionId) const;
    // Starts a stopped state at full weight.
    void SetTime(int actionId, float time, bool overTimeDone);
    float GetTime(int actionId) const;
    void SetSpeed(float speed); // of all playing states; 0 or less pauses them
    void SetBlendWeight(int actionId, float fWeight);

    void SetFloat(int paramHashId, float value) { m_vParameters[paramHashId] = value; }
    float GetFloat(int paramHashId) const;

    void SetTimeUpdateMode(GraphUpdateMode mode) { m_UpdateMode = mode; }
    // The step of fades, in place of the frame's length. In manual mode it also becomes the length of the engine's
    // frames.
    void SetDeltaTime(float seconds);

private:
    enum class EMode { Play, Blend, Cross };
    struct PreparePlay {
        int actionId = 0;
        EMode mode = EMode::Play;
        float speed = 0, time = 0, targetWeight = 0;
    };

    void OnPlayableCreate() override;
    void PrepareFrame() override;
    void OnGraphStop() override;
    void OnPlayableDestroy() override;

    int KeyOf(std::string_view name) const;
    bool Request(PreparePlay request);
    void UpdateStates(float seconds);
    void UpdateDoneStatus();

    const AnimationClip* ClipOf(const ActionClipTrack& track) const;
    Playable& BuildBlend(ActionStatePlayAble& state, const std::vector<ActionClipTrack>& tracks);
    bool Build(const PlayableState& authored);
    void DoLoadCheck(int key);
    void LoadPlayableClipCallback(AssetOperiaon& request);
    void CheckAddTracks(int key);

    ActionStateManagement m_States;
    std::array<Playable*, LayerCount> m_Mixers{};
    LayerMixerPlayable* m_MixerLayer = nullptr;
    float m_fDeltaTime = 0; // as set by the game; 0: the frame's length
    GraphUpdateMode m_UpdateMode = GraphUpdateMode::GameTime;
    OrderedMap<int, float> m_vParameters;

    PreparePlay m_pPreparePlay; // held back until its state is built
    OrderedMap<int, PlayableState> m_vPreparePlayableStates;
    OrderedSet<int> m_vLoading;
    PlayableState::LoadedClips m_vDynamicClips; // each holds a reference
};

}
