/*
 * Manages the life of sounds, the player's settings and the work of each frame. A new sound comes
 * from a pool, gets an id and joins the role for tracks or the one for effects, and FreeSnd
 * reverses this. Update steps the sounds of both roles, frees those that are done and counts
 * playing tracks into mixer groups, whose orders decide which groups are ducked. Changes to a
 * volume or to a role's closed state are written through to the buses.
 */
#include "config/sound/AudioManager.h"

#include "agenttree/AgentTreeManager.h"
#include "config/settings/ATModuleSetting.h"
#include "config/sound/AudioSound.h"
#include "config/sound/FmodSound.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/SoundEvents.h"
#include "engine/scene/Clock.h"
#include "engine/scene/SceneObject.h"
#include "framework/filesystem/AssetOperiaon.h"
#include "framework/module/ModuleManager.h"
#include "render/camera/CameraKit.h"

namespace morvane {

REGISTER(AudioManager)

static constexpr int SpareEventSounds = 64, SpareClipSounds = 32;
static constexpr int TriggerGroup = 0;

AudioManager::AudioManager()
    : m_vFModPools(SpareEventSounds, EPoolType::Discard), m_vPools(SpareClipSounds, EPoolType::Discard) {}

AudioManager::~AudioManager() = default;

Vector3 AudioManager::ListenerPosition() { return CameraKit::MainCameraPosition(); }

// An instance that exists without a main framework is withheld, so the static calls then do
// nothing.
AudioManager* AudioManager::InstanceInGame() { return ModuleManager::mainModule() ? getInstance() : nullptr; }

// ---- Life

void AudioManager::Awake() {
    ms_pInstnace = this;
    ms_nGUID = 0;
    SetName("SoundSystems");
    Owner().MakePersistent();

    WriteBusVolumes();
    SoundEvents::listener = &GetTransform();
    SoundEvents::Triggered().Add(this, &AudioManager::OnFmodEventTrigger);

    for (const GroupMixerData& data : mixerGroups) {
        // A group without curve keys gets no mixer: CountIntoGroup ignores it and GetGroupMixer
        // returns 1 for it.
        if (data.mixer.keys.empty()) continue;
        AudioGroupMixer& mixer = m_vGroupMixer[data.group];
        mixer.SetCurve(&data.mixer);
        mixer.SetOrder(data.order);
    }
}

void AudioManager::StartUp() {
    auto& trees = AT::AgentTreeManager::getInstance();
    // StartUp can run more than once, so the tree of the last run is unloaded before another one
    // is loaded.
    if (m_pAgentTree) trees.UnloadAT(m_pAgentTree.Get());

    m_pAgentTree = trees.LoadAT(ATModuleSetting::SoundAT());
    if (!m_pAgentTree) return;
    m_pAgentTree->AddOwnerClass(this);
    m_pAgentTree->Enable(true);
    m_pAgentTree->Enter();
}

// The sounds go before the roles open, so that the fade-out of a muted event stays silent.
void AudioManager::Destroy() {
    StopAllEffect(false);
    StopAllBG(false);
    ms_nGUID = 0;
    Close(m_Tracks, false);
    Close(m_Effects, false);
}

void AudioManager::OnDestroy() {
    if (m_pAgentTree) AT::AgentTreeManager::getInstance().UnloadAT(m_pAgentTree.Get());
    ReleaseAll(m_Effects);
    ReleaseAll(m_Tracks);
}

template<class Handler> void AudioManager::RunSoundTask(Handler handler, const UserData& parameter) {
    AudioManager* manager = InstanceInGame();
    if (manager && manager->m_pAgentTree) manager->m_pAgentTree->ExecuteCustom(handler, parameter);
}

void AudioManager::OnSoundATEvent(std::string_view name, const UserData& parameter) { RunSoundTask(name, parameter); }
void AudioManager::OnSoundATEvent(int id, const UserData& parameter) { RunSoundTask(id, parameter); }
void AudioManager::OnSoundATEvent(SceneObject* gameObject, const UserData& parameter) {
    RunSoundTask(gameObject, parameter);
}

// ---- The player's settings

void AudioManager::SyncConfig(int BGM, int SoundEffect, float BGVolumn, float SoundEffectVolumn) {
    // A setting of 0 closes the role and any other number opens it. The volumes follow and write
    // the buses once more, so the buses end up with the new values.
    Close(m_Tracks, BGM == 0);
    Close(m_Effects, SoundEffect == 0);
    _SetBGVolume(BGVolumn);
    _SetEffectVolume(SoundEffectVolumn);
}

// Without an instance both roles count as open.
bool AudioManager::BGMToggle() { return !ms_pInstnace || !ms_pInstnace->m_Tracks.IsClosed(); }
bool AudioManager::EffectToggle() { return !ms_pInstnace || !ms_pInstnace->m_Effects.IsClosed(); }

void AudioManager::BGMToggle(bool isOpen) {
    if (ms_pInstnace) ms_pInstnace->Close(ms_pInstnace->m_Tracks, !isOpen);
}

void AudioManager::EffectToggle(bool isOpen) {
    if (ms_pInstnace) ms_pInstnace->Close(ms_pInstnace->m_Effects, !isOpen);
}

void AudioManager::BGMVolume(float volume) {
    // Without an instance the call is dropped and the stored volume stays as it was.
    if (ms_pInstnace) ms_pInstnace->_SetBGVolume(volume);
}

void AudioManager::EffectVolume(float volume) {
    if (ms_pInstnace) ms_pInstnace->_SetEffectVolume(volume);
}

void AudioManager::_SetBGVolume(float volume) {
    m_BGVolume = ClampVolume(volume);
    WriteBusVolumes();
    if (BG) m_Tracks.SetClipVolumes(m_BGVolume);
}

void AudioManager::_SetEffectVolume(float volume) {
    m_SoundEffectVolume = ClampVolume(volume);
    WriteBusVolumes();
    m_Effects.SetClipVolumes(m_SoundEffectVolume);
}

// The buses of a closed role are silent as well, for the events that this manager does not track.
void AudioManager::WriteBusVolumes() {
    for (const BusData& bus : FModBus) {
        if (!bus.IsValid()) continue;
        float& volume = SoundEvents::Bus(bus.BusPath).volume;
        // Types 0 and 1 follow the background volume, and 50 and above the effect volume. A type
        // between them, such as UI with 20, matches neither test and its bus is left alone.
        if (bus.IsBGM()) volume = m_Tracks.IsClosed() ? 0 : m_BGVolume;
        if (bus.IsEffect()) volume = m_Effects.IsClosed() ? 0 : m_SoundEffectVolume;
    }
}

// A role's closed state is changed through here, so that its buses and the triggered events follow
// at once.
void AudioManager::Close(SoundRole& role, bool bClose) {
    role.SetClosed(bClose);
    WriteBusVolumes();
    WriteTriggerVolumes();
}

void AudioManager::StopAllEffect(bool isSetPermanent) {
    // Without the permanent flag only the present sounds go, and the role accepts new ones as
    // before.
    if (isSetPermanent) Close(m_Effects, true);
    ReleaseAll(m_Effects);
}

void AudioManager::StopAllBG(bool isSetPermanent) {
    if (isSetPermanent) Close(m_Tracks, true);
    ReleaseAll(m_Tracks);
}

// ---- Making and releasing sounds

FmodSound* AudioManager::MallocFmodSnd() {
    FmodSound* sound = m_vFModPools.Get();
    // FreeSnd can return a sound to the pool without destroying it, so leftovers are cleared when
    // it is taken out again.
    sound->Destroy(true);
    return sound;
}

AudioSound* AudioManager::MallocAudioSnd() {
    AudioSound* sound = m_vPools.Get();
    sound->Destroy(true);
    return sound;
}

// Releasing an asset calls the file system's listeners, so the sound leaves its role and expires first.
void AudioManager::FreeSnd(ISound* snd, bool bDestroy) {
    auto* sound = dynamic_cast<ASound*>(snd);
    if (!sound) return;

    if (sound->role) sound->role->Remove(*sound);
    sound->Expire();
    if (bDestroy) sound->Destroy(true);
    sound->role = nullptr;

    // Whatever is not an event is taken to be a clip sound. A third kind of ASound would need its
    // own branch, or the cast would be wrong.
    if (auto* event = dynamic_cast<FmodSound*>(sound)) m_vFModPools.Release(event);
    else m_vPools.Release(static_cast<AudioSound*>(sound));
}

void AudioManager::ReleaseAll(SoundRole& role) {
    while (!role.events.empty()) FreeSnd(role.events.front(), true);
    while (!role.clips.empty()) FreeSnd(role.clips.front(), true);
}

FmodSound* AudioManager::NewEventSound(SoundRole& role, const std::string& path) {
    // The instance comes first, so that a failure takes no sound from the pool and uses up no id.
    EventInstance* instance = SoundEvents::CreateInstance(path);
    if (!instance) return nullptr;

    FmodSound* sound = MallocFmodSnd();
    // The counter is raised before it is used, so the first id is 1 and 0 stays free to mean that
    // nothing plays.
    sound->Set(instance, ++ms_nGUID, path);
    role.Add(*sound);
    return sound;
}

AudioSound& AudioManager::NewClipSound(SoundRole& role, const std::string& key) {
    AudioSound& sound = *MallocAudioSnd();
    sound.id = ++ms_nGUID;
    sound.strKey = key;
    role.Add(sound);
    return sound;
}

AudioSound& AudioManager::NewHandedSound(SoundRole& role, const std::string& key, AudioSource& source, float volume) {
    AudioSound& sound = NewClipSound(role, key);
    sound.audioer = &source;
    sound.mixerGroup = NoMixerGroup;
    sound.SetVolume(volume);
    return sound;
}

// Returns the sound that waits for this read, now holding the clip's asset. Returns null if the sound is gone or the
// read brought no clip. The request is compared too, because ids start again after Destroy.
AudioSound* AudioManager::ClaimLoaded(SoundRole& role, int id, AssetOperiaon& request) {
    request.ReportFailure();
    Ref<Asset> asset = request.isValid() ? request.pAsset : nullptr;
    // The asset is held before the checks below. A sound that is claimed keeps this hold;
    // otherwise it is given back at the end.
    if (asset) asset->Grab();

    AudioSound* sound = role.FindClip(id);
    // A sound that waits for a different request is neither claimed nor freed by this one.
    if (sound && sound->pRequest.Get() != &request) sound = nullptr;
    if (sound && asset && asset->GetOrigin<AudioClip>() && !sound->HasLostTransform()) {
        sound->pRequest = nullptr;
        sound->pAsset = asset;
        return sound;
    }

    // The sound may be null here, which FreeSnd accepts. Otherwise it was waiting for this read
    // but got no clip or lost its transform.
    FreeSnd(sound, true);
    if (asset) asset->Release(AudioSound::AssetReleaseDelay);
    return nullptr;
}

void AudioManager::StartLoaded(AudioSound& sound, AudioSource* source, bool bLoop) {
    if (!source) return FreeSnd(&sound, true);

    sound.prepare = true;
    sound.audioer = source;
    // The source must be set before the refresh, and the refresh comes before StartSource begins
    // to play.
    sound.Refresh();
    StartSource(sound, *sound.pAsset->GetOrigin<AudioClip>(), bLoop);
}

// An effect that is not started is released in the next pass. Music must be there when the player switches it on again.
void AudioManager::StartSource(AudioSound& sound, AudioClip& clip, bool bLoop) {
    AudioSource& source = *sound.audioer;
    source.clip = &clip;
    source.SetLoops(bLoop);
    source.SetEnabled(true);

    if (sound.role == &m_Tracks || !sound.role->IsClosed()) source.Play();
    // The sound may have been paused while its clip was loading and it had no source, so the pause
    // is applied again after Play.
    if (sound.isPause) sound.Pause(true);
}

// ---- The frame

void AudioManager::Update() {
    // Awake made this transform the listener, so moving it to the camera moves the listener.
    GetTransform().SetPosition(ListenerPosition());
    const float dt = theClock.deltaTime;
    // Groups are counted afresh each frame. This turns every mixer to its way out, and the first
    // sound counted below turns it back in.
    for (auto& [group, mixer] : m_vGroupMixer) mixer.SetCounter(0);

    StepSounds(m_Effects.events, dt);
    StepSounds(m_Tracks.events, dt);
    StepSounds(m_Effects.clips, dt);
    StepSounds(m_Tracks.clips, dt);

    // References to instances that are gone must leave the list first, or they would be counted
    // into the group.
    std::erase(m_vFmodTriggers, nullptr);
    for (size_t i = 0; i < m_vFmodTriggers.size(); ++i) CountIntoGroup(TriggerGroup);
    // The mixers move before the trigger volumes are written, so those use this frame's factor.
    StepMixers(dt);
    WriteTriggerVolumes();
}

template<class Sound> void AudioManager::StepSounds(const std::vector<Sound*>& sounds, float fDeltaTime) {
    for (size_t i = 0; i < sounds.size();) {
        Sound& sound = *sounds[i];
        bool isPaused = sound.IsPause();
        if (isPaused ? sound.HasEnded() : !sound.Step(fDeltaTime)) {
            // FreeSnd takes the sound out of the role, and so out of this very list. The next
            // sound moves into slot i, which is why the index stays and the size is read again.
            FreeSnd(&sound, true);
            continue;
        }

        // Effects and paused tracks do not count, so they never duck another group.
        if (!isPaused && sound.role == &m_Tracks && sound.IsManaged() && sound.IsPlaying()) {
            sound.SetGlobalVolume(m_BGVolume);
            CountIntoGroup(sound.mixerGroup);
        }
        ++i;
    }
}

// ---- Mixer groups

float AudioManager::GetGroupMixer(int group) const {
    const AudioGroupMixer* mixer = m_vGroupMixer.Find(group);
    return mixer ? mixer->GetMixer() : 1;
}

void AudioManager::CountIntoGroup(int group) {
    // The test for negative numbers keeps sounds without a group away from the lookup.
    if (AudioGroupMixer* mixer = group >= 0 ? m_vGroupMixer.Find(group) : nullptr) mixer->AddCounter(1);
}

void AudioManager::StepMixers(float fDeltaTime) {
    // The highest order among the groups in use wins. If groups of order 1 and 5 both have tracks,
    // the top is 5 and the group of order 1 is ducked, while groups of equal order play side by
    // side. With no group in use the top stays at -1.
    int topOrder = -1;
    for (const auto& [group, mixer] : m_vGroupMixer)
        if (mixer.GetCounter() > 0) topOrder = std::max(topOrder, mixer.GetOrder());

    for (auto& [group, mixer] : m_vGroupMixer) {
        // Setting the count to 0 also turns the mixer to its way out, so this has to happen before
        // its Update.
        if (mixer.GetOrder() < topOrder) mixer.SetCounter(0);
        mixer.Update(fDeltaTime);
    }
}

void AudioManager::OnFmodEventTrigger(
    const std::string& mixGroup, EventInstance* instance, const EventReference& reference) {
    if (mixGroup != "BG" || !instance || reference.IsNull()) return;
    m_vFmodTriggers.push_back(instance);
    // The new instance gets its volume now instead of waiting for the next Update.
    WriteTriggerVolumes();
}

void AudioManager::WriteTriggerVolumes() {
    // A background volume of 0.8 and a group factor of 0.5 give 0.4. The list may hold expired
    // references between two frames, so each one is tested before it is written.
    float volume = m_Tracks.IsClosed() ? 0 : GetGroupMixer(TriggerGroup) * m_BGVolume;
    for (const Ref<EventInstance>& instance : m_vFmodTriggers)
        if (instance) instance->volume = volume;
}

}
