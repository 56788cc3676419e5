/*
 * Plays an actor's states through a graph of playables: a state's clip, or a blend of several,
 * feeds a port of its layer's mixer, and the layers' mixers feed one layer mixer. A state whose
 * clips are all at hand is built at once; another waits in m_vPreparePlayableStates until the last
 * of them has been read. Request starts a built state, or leaves itself in m_pPreparePlay for
 * CheckAddTracks to carry out. Each frame PrepareFrame moves the fades on, turns weights into
 * mixer inputs and then updates isDone, which the next frame reads.
 */
#include "actor/model/GraphicAnimationPlayer.h"

#include "core/Logger.h"
#include "engine/scene/Clock.h"
#include "framework/filesystem/AssetOperiaon.h"
#include "framework/filesystem/FileSystemUtil.h"

namespace morvane {

// ---- The graph

void GraphicAnimationPlayer::OnPlayableCreate() {
    m_MixerLayer = &Graph().Add<LayerMixerPlayable>();
    m_MixerLayer->SetInputCount(LayerCount);
    for (int layer = 0; layer < LayerCount; ++layer) {
        m_Mixers[layer] = &Graph().Add<Playable>();
        m_Mixers[layer]->normalizesWeights = true;
        m_MixerLayer->Connect(layer, m_Mixers[layer]);
        m_MixerLayer->SetInputWeight(layer, 1);
    }

    SetInputCount(1);
    Connect(0, m_MixerLayer);
    SetInputWeight(0, 1);
}

// At speed 0 fades stand still. But a model that appears meanwhile takes its first step, or it would have no pose.
void GraphicAnimationPlayer::PrepareFrame() {
    const float step = m_fDeltaTime > 0 ? m_fDeltaTime : theClock.deltaTime;
    // isDone still holds the result of the last check. After a request to an idle player it is
    // true, so the first frame passes a real step even at speed 0; once UpdateDoneStatus has
    // cleared it, later frames pass 0.
    UpdateStates(speed == 0 && !isDone ? 0 : step);
    UpdateDoneStatus();
}

void GraphicAnimationPlayer::UpdateStates(float seconds) {
    std::array<float, LayerCount> sums{};
    bool hasNewWeights = false;
    for (ActionStatePlayAble* state : m_States.Active()) {
        state->UpdateFade(seconds);
        if (state->enabledDirty()) {
            if (state->enabled()) state->Play();
            else state->Pause();
        }

        // Weights are changed before weightDirty is read and the flags are reset, or the change
        // would miss this frame's mix. A finished state gives up its weight here, so the others in
        // its layer take over its share.
        if (state->weight() != 0) {
            if (state->isDone()) state->SetWeight(0);
            else if (state->BlendParameter()) state->UpdateThresholds(GetFloat(state->BlendParameter()));
        }

        hasNewWeights |= state->weightDirty();
        sums[state->layer()] += state->weight();
        state->ResetDirtyFlags();
    }
    // This needs a second pass, since a layer's sum is known only after all its states are
    // updated. Weights of 0.9 and 0.3 give inputs of 0.75 and 0.25, and a lone state at 0.3 gets
    // 1. A sum of 0 gives 0 instead of a division by zero.
    if (hasNewWeights)
        for (ActionStatePlayAble* state : m_States.Active()) {
            float sum = sums[state->layer()];
            m_Mixers[state->layer()]->SetInputWeight(state->index(), sum > 0 ? state->weight() / sum : 0);
        }
    m_States.RemoveResting();
}

void GraphicAnimationPlayer::UpdateDoneStatus() { isDone = !m_States.AnyStatePlaying(); }

void GraphicAnimationPlayer::OnGraphStop() {
    for (const auto& state : m_States)
        if (state->fadeSpeed() == 0 && state->targetWeight() == 0) state->SetTime(0);
}

void GraphicAnimationPlayer::OnPlayableDestroy() {
    constexpr float KeepSeconds = 60;
    for (auto& [file, asset] : m_vDynamicClips)
        if (asset) asset->Release(KeepSeconds);
    m_vDynamicClips.Clear();
    m_vLoading.Clear();
}

// Never drops a port: a state may be connected to it.
void GraphicAnimationPlayer::SetLayerStatesNum(int count) {
    for (Playable* mixer : m_Mixers) mixer->SetInputCount(std::max(count, m_States.Count()));
}

void GraphicAnimationPlayer::SetAvatarMask(uint32_t layer, const AvatarMask* mask) {
    if (mask) m_MixerLayer->SetLayerMask(static_cast<int>(layer), mask);
}

void GraphicAnimationPlayer::SetDeltaTime(float seconds) {
    m_fDeltaTime = seconds;
    if (m_UpdateMode == GraphUpdateMode::Manual) theClock.captureDeltaTime = seconds;
}

// ---- Starting and stopping

int GraphicAnimationPlayer::KeyOf(std::string_view name) const {
    if (const ActionStatePlayAble* state = m_States.FindState(name)) return state->actionID();
    return AnimatorUtil::ToHash(name);
}

bool GraphicAnimationPlayer::Request(PreparePlay request) {
    ActionStatePlayAble* state = GetState(request.actionId);
    if (!state) {
        // Stored before the load check, because that may build the state right away, and
        // CheckAddTracks then plays what is stored here. Only one request waits: a newer one
        // replaces it.
        m_pPreparePlay = request;
        DoLoadCheck(request.actionId);
        return false;
    }

    // Drops an older request that still waits for its clips, or it would start later and take over
    // from this one. request is a copy, so this doesn't change it even when CheckAddTracks passed
    // m_pPreparePlay itself.
    m_pPreparePlay = {};
    state->Enable();
    state->speed(request.speed);
    state->SetTime(0);
    state->Play();

    float weight = request.mode == EMode::Blend ? request.targetWeight : 1;
    if (!(request.time > 0)) {
        state->ForceWeight(weight);
    } else if (request.mode == EMode::Blend) {
        state->SetupLerp(weight, request.time);
    } else {
        // Outside Blend mode the state takes over its layer: it fades towards 1 while the layer's
        // other enabled states fade towards 0 in the same time. Other layers are left alone.
        for (const auto& other : m_States)
            if (other->enabled() && other->layer() == state->layer())
                other->SetupLerp(other.get() == state ? 1 : 0, request.time);
    }
    return true;
}

bool GraphicAnimationPlayer::StopFade(int actionId, float fFade) {
    // Without this, a state stopped while its clips are being read would start once they arrive.
    // The result says only whether the state is built.
    if (m_pPreparePlay.actionId == actionId) m_pPreparePlay = {};

    ActionStatePlayAble* state = GetState(actionId);
    if (state && !state->isDone()) state->SetupLerp(0, fFade);
    return state;
}

bool GraphicAnimationPlayer::StopAll() {
    for (const auto& state : m_States) state->Stop();
    isDone = true;
    m_pPreparePlay = {};
    m_vParameters.Clear();
    return true;
}

bool GraphicAnimationPlayer::IsPlaying(int actionId) const {
    const ActionStatePlayAble* state = GetState(actionId);
    return state && state->enabled() && !state->isDone();
}

void GraphicAnimationPlayer::SetTime(int actionId, float time, bool overTimeDone) {
    if (ActionStatePlayAble* state = GetState(actionId)) state->ShowTime(time, overTimeDone);
}

float GraphicAnimationPlayer::GetTime(int actionId) const {
    const ActionStatePlayAble* state = GetState(actionId);
    return state ? state->GetTime() : 0;
}

void GraphicAnimationPlayer::SetSpeed(float speed) {
    for (const auto& state : m_States) {
        if (!state->enabled() || state->isDone()) continue;

        // The speed also holds a state that was enabled in this frame, which the next evaluation unpauses.
        state->speed(std::max(speed, 0.0f));
        if (speed > 0) state->Play();
        else state->Pause();
    }
}

void GraphicAnimationPlayer::SetBlendWeight(int actionId, float fWeight) {
    if (ActionStatePlayAble* state = GetState(actionId)) state->SetWeight(fWeight);
    else if (m_pPreparePlay.actionId == actionId) m_pPreparePlay.targetWeight = fWeight; // for when it has loaded
}

float GraphicAnimationPlayer::GetFloat(int paramHashId) const {
    const float* value = m_vParameters.Find(paramHashId);
    return value ? *value : 0;
}

// ---- Building states

const AnimationClip* GraphicAnimationPlayer::ClipOf(const ActionClipTrack& track) const {
    if (track.clip) return track.clip.Get();

    const Ref<Asset>* loaded = m_vDynamicClips.Find(track.clipFile);
    return loaded && *loaded ? (*loaded)->GetOrigin<AnimationClip>() : nullptr;
}

ActionStatePlayAble* GraphicAnimationPlayer::AddClipTracks(
    const std::vector<ActionClipTrack>& tracks, const std::string& name, int actionID, uint32_t layer, bool) {
    m_vLoading.Remove(actionID);
    if (ActionStatePlayAble* known = GetState(actionID)) return known;

    const AnimationClip *mainClip = nullptr, *lastClip = nullptr;
    int clipCount = 0;
    for (const ActionClipTrack& track : tracks) {
        const AnimationClip* clip = ClipOf(track);
        if (track.main) mainClip = clip;
        if (!clip) continue;
        lastClip = clip;
        ++clipCount;
    }
    if (clipCount == 0) return nullptr;

    // If the main track has no clip, the last clip found leads instead. The leading clip alone
    // decides whether the state loops.
    const AnimationClip& clip = mainClip ? *mainClip : *lastClip;
    ActionStatePlayAble& state = m_States.InsertState(actionID);
    state.Initialize(name, &clip, clip.IsLooping() ? WrapMode::Loop : WrapMode::ClampForever);

    layer = std::min<uint32_t>(layer, LayerCount - 1);
    state.Connect(clipCount > 1 ? BuildBlend(state, tracks) : Graph().Add<ClipPlayable>(clip), *m_Mixers[layer], layer);
    UpdateDoneStatus();
    return &state;
}

Playable& GraphicAnimationPlayer::BuildBlend(ActionStatePlayAble& state, const std::vector<ActionClipTrack>& tracks) {
    Playable& mixer = Graph().Add<Playable>();
    mixer.SetInputCount(static_cast<int>(tracks.size()));

    std::vector<float> thresholds;
    for (int port = 0; port < mixer.InputCount(); ++port) {
        thresholds.push_back(tracks[port].threshold);
        // A track without a clip keeps its empty port, so that port numbers and thresholds still
        // match the tracks. At first only the leading clip has weight; state.clip() is taken to be
        // that clip, so Initialize must have run before.
        if (const AnimationClip* clip = ClipOf(tracks[port])) {
            mixer.Connect(port, &Graph().Add<ClipPlayable>(*clip));
            mixer.SetInputWeight(port, clip == state.clip() ? 1 : 0);
        }
    }
    state.Thresholds(std::move(thresholds));
    return mixer;
}

bool GraphicAnimationPlayer::Build(const PlayableState& authored) {
    ActionStatePlayAble* state =
        AddClipTracks(authored.clipTracks, authored.name, authored.Key(), authored.layer, authored.canClamp);
    if (state) state->BlendParameter(AnimatorUtil::ToHash(authored.blendParameter));
    return state;
}

void GraphicAnimationPlayer::AddClipTracks(const PlayableState& state) {
    int key = state.Key();
    if (GetState(key) || m_vPreparePlayableStates.Has(key) || state.clipTracks.empty()) return;

    if (!state.NeedLoad(m_vDynamicClips)) {
        Build(state);
        return;
    }
    // The load type decides when reading starts: now for LoadModelLoad, from ActorActive for
    // ActiveLoad. A request for the state starts it too, whatever the type.
    m_vPreparePlayableStates.Add(key, state);
    if (state.loadType == EAnimLoadType::LoadModelLoad) DoLoadCheck(key);
}

// ---- Loading clips

void GraphicAnimationPlayer::ActorActive(bool bActive) {
    if (!bActive) return;

    std::vector<int> keys; // loading may take a state off the list
    for (auto& [key, state] : m_vPreparePlayableStates)
        if (state.loadType == EAnimLoadType::ActiveLoad) keys.push_back(key);
    for (int key : keys) DoLoadCheck(key);
}

void GraphicAnimationPlayer::DoLoadCheck(int key) {
    const PlayableState* waiting = m_vPreparePlayableStates.Find(key);
    if (!waiting || m_vLoading.Has(key)) return;

    for (const ActionClipTrack& track : waiting->clipTracks) {
        if (!PlayableState::NeedLoad(track, m_vDynamicClips)) continue;

        AssetCallback onLoaded{this, &GraphicAnimationPlayer::LoadPlayableClipCallback};
        if (AssetOperiaon* request = FileSystemUtil::AsyncReadFile(track.clipFile, onLoaded)) {
            // Set after the call, so this relies on the callback not running before AsyncReadFile
            // returns: it takes the key and the file from here.
            request->userData = std::pair(key, track.clipFile);
            m_vLoading.Add(key);
        }
    }
    CheckAddTracks(key);
}

// After a failed read the state keeps waiting, and the next request for it tries again.
void GraphicAnimationPlayer::LoadPlayableClipCallback(AssetOperiaon& request) {
    auto [key, file] = request.userData.GetOr<std::pair<int, std::string>>();
    if (!request.GetOrigin<AnimationClip>()) {
        Logger::Warning("no animation clip in " + file);
        m_vLoading.Remove(key);
        return;
    }

    // Two states may read the same file. Only the first result is added and grabbed, which keeps
    // it to one reference for each file.
    if (m_vDynamicClips.Add(file, request.pAsset)) request.pAsset->Grab();
    CheckAddTracks(key);
}

void GraphicAnimationPlayer::CheckAddTracks(int key) {
    const PlayableState* waiting = m_vPreparePlayableStates.Find(key);
    // Each successful read leads here, and those before the last clip stop at this line: with
    // three clips missing, the third builds the state.
    if (!waiting || waiting->NeedLoad(m_vDynamicClips)) return;

    // Built before it is removed, because waiting points into the list. It is removed even when
    // the build fails.
    bool isBuilt = Build(*waiting);
    m_vPreparePlayableStates.Remove(key);
    if (isBuilt && m_pPreparePlay.actionId == key) Request(m_pPreparePlay);
}

}
