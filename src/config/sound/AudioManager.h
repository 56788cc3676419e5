#pragma once

#include "config/sound/AudioGroupMixer.h"
#include "config/sound/AudioUtil.h"
#include "config/sound/IAudioManager.h"
#include "config/sound/SoundRole.h"
#include "core/UserData.h"
#include "engine/audio/EventReference.h"
#include "engine/base/OrderedMap.h"
#include "engine/scene/Component.h"
#include "framework/module/ObjectPool.h"

namespace engine {
class AudioClip;
class EventInstance;
struct SoundBus;
}

namespace morvane {

namespace AT {
class AgentTree;
}
class AssetOperiaon;
struct IDSoundData;

// The sound system: plays clips and sound events as background tracks or as effects, fades them, ducks mixer groups by
// priority and applies the player's volumes. The game puts one into the scene and names it to its main framework; game
// code then plays through AudioUtil. The background operations are in AudioTracks.cpp, the effects in AudioEffects.cpp.
class AudioManager : public Component, public IAudioManager {
    TYPE(AudioManager, Component)
public:
    enum class EBusType : int { Ambient = 0, BGM = 1, UI = 20, Effect = 50 };

    struct BusData {
        EBusType type = EBusType::Ambient;
        std::string BusPath;

        bool IsValid() const { return !BusPath.empty(); }
        bool IsBGM() const { return type <= EBusType::BGM; }
        bool IsEffect() const { return type >= EBusType::Effect; }
        FIELDS(type, BusPath)
    };

    struct GroupMixerData {
        int group = 0;
        int order = 0;        // while a group has a track, all groups of a lower order are ducked
        AnimationCurve mixer; // see AudioGroupMixer
        FIELDS(group, order, mixer)
    };

    std::vector<BusData> FModBus;  // the buses that follow the global volumes
    Ref<SceneObject> BG, Effecter; // hold the audio sources of clip tracks and clip effects
    int MaxBGCnt = 4, MaxEffectCount = 50;
    float volumeDistanceFade = 300;   // a placed clip is silent from here on,
    float volumeMinDistanceFade = 10; // and at full volume up to here
    std::vector<GroupMixerData> mixerGroups;
    AnimationCurve BGFade;

    AudioManager();
    ~AudioManager() override;

    static AudioManager* getInstance() { return ms_pInstnace.Get(); }
    static Vector3 ListenerPosition();

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

    // ---- IAudioManager

    void StartUp() override;
    void Destroy() override;

    ISound* _PlayEffectSnd(const std::string& file) override;
    ISound* _PlayEffectVolume(const std::string& file, float volume) override;
    ISound* _PlayEffectVolume(const std::string& file, float volume, const Vector3& position) override;
    ISound* _Play3DEffectVolume(const std::string& file, float volume, Transform* transform) override;
    ISound* _PlayID(uint32_t nId, const Vector3& position, bool bMix) override;
    ISound* _PlayID(uint32_t nId, Transform* transform, bool bMix) override;
    void _StopEffect(const std::string& file) override;
    void _StopEffect(int id) override;
    void _PauseEffect(int id) override;
    void _ResumeEffect(int id) override;
    void _FadeOutEffect(int id, float seconds) override;
    void _FadeOutALLEffects(float seconds) override;
    void _SetEffectVolume(float volume) override;
    void StopAllEffect(bool isSetPermanent) override;

    ISound* _PlayBG(const std::string& file, bool bStopAllBG, bool bLoop, const std::string& fastName) override;
    ISound* _PlayBG(const std::string& file, const AnimationCurve* fade, bool bAllBGFadeStop, bool bLoop,
        const std::string& fastName) override;
    ISound* _MixBG(const std::string& file, bool bLoop, const std::string& fastName, int mixGroup) override;
    ISound* _MixBG(const std::string& file, const AnimationCurve* fade, bool bLoop, const std::string& fastName,
        int mixGroup) override;
    void _StopBG(int id) override;
    void _StopBG(const std::string& file) override;
    void _PauseBG(int id) override;
    void _ResumeBG(int id) override;
    void _FadeOutBG(int id, float seconds) override;
    void _FadeOutBG(const std::string& file, float seconds) override;
    void _FadeOutBGByName(const std::string& name, float seconds) override;
    void _FadeOutALLBGs(float seconds) override;
    void _SetBGVolume(int id, float volume) override;
    float _GetBGVolume(int id) override;
    void _SetBGVolume(float volume) override;
    void StopAllBG(bool isSetPermanent) override;

    // ---- The player's settings. A closed role and its buses are silent. Tracks go on unheard, but a clip effect that
    // is played meanwhile is lost.

    void SyncConfig(int BGM, int SoundEffect, float BGVolumn, float SoundEffectVolumn);
    static bool BGMToggle();
    static void BGMToggle(bool isOpen);
    static bool EffectToggle();
    static void EffectToggle(bool isOpen);
    static float BGMVolume() { return m_BGVolume; }
    static void BGMVolume(float volume);
    static float EffectVolume() { return m_SoundEffectVolume; }
    static void EffectVolume(float volume);

    // ---- Mixer groups

    float GetGroupMixer(int group) const;                                    // 1 for a group without a mixer
    void SetGroupMixCurve(int /*group*/, const AnimationCurve* /*curve*/) {} // mixers keep their authored curves
    // Keeps an event that an emitter started in the channel "BG" at the background volume, in group 0.
    void OnFmodEventTrigger(const std::string& mixGroup, EventInstance* instance, const EventReference& reference);

    // ---- Clips handed over by the caller. They do not fade in, and belong to no mixer group.

    ISound* _PlayBG(AudioClip* clip, bool bStopAllBG, bool bLoop, const std::string& fastName); // silent at first
    static int PlayBG(AudioClip* clip, bool bStopAllBG, bool bLoop, const std::string& fastName = {});
    static int PlayEffect(AudioClip* clip);

    // ---- Sound events

    // With a mix channel the event fades in, and StopEvent fades it out.
    static ISound* PlayEvent(const EventReference& eventRef, float fDelay = 0, const std::string& mixChangel = {});
    static void StopEvent(const EventReference& eventRef, const std::string& mixChangel = {});
    static void PlayFMOD3D(const std::string& strEvent, SceneObject* gameObject); // not tracked by the manager
    // Set the parameter "Parameter" of every event track.
    static void SetBGParameter(int parameter);
    static void SetBGParameterLabel(const std::string& label);

    // ---- Custom tasks of the sound agent tree

    static void OnSoundATEvent(std::string_view name, const UserData& parameter = {});
    static void OnSoundATEvent(int id, const UserData& parameter = {});
    static void OnSoundATEvent(SceneObject* gameObject, const UserData& parameter = {});

    // ---- AudioUtil with sound ids in place of handles, for scripts; 0 if nothing is played

    static int PlayEffectSnd(const std::string& file) { return IdOf(AudioUtil::PlayEffectSnd(file)); }
    static int PlayEffect(const std::string& file) { return PlayEffectVolume(file, 1); }
    static int Play3DEffect(const std::string& file, Transform* transform) {
        return Play3DEffectVolume(file, 1, transform);
    }
    static int PlayEffectVolume(const std::string& file, float volume) {
        return IdOf(AudioUtil::PlayEffectVolume(file, volume));
    }
    static int PlayEffectVolume(const std::string& file, float volume, const Vector3& position) {
        return IdOf(AudioUtil::PlayEffectVolume(file, volume, position));
    }
    static int Play3DEffectVolume(const std::string& file, float volume, Transform* transform) {
        return IdOf(AudioUtil::Play3DEffectVolume(file, volume, transform));
    }
    static int PlayID(uint32_t nId, Transform* transform, bool bMix = false) {
        return IdOf(AudioUtil::PlayID(nId, transform, bMix));
    }
    static int PlayID(uint32_t nId, const Vector3& position, bool bMix = false) {
        return IdOf(AudioUtil::PlayID(nId, position, bMix));
    }
    static float GetEffectVolume(int id);
    static void StopEffect(int id) { AudioUtil::StopEffect(id); }
    static void PauseEffect(int id) { AudioUtil::PauseEffect(id); }
    static void ResumeEffect(int id) { AudioUtil::ResumeEffect(id); }
    static void FadeOutEffect(int id, float seconds) { AudioUtil::FadeOutEffect(id, seconds); }
    static void FadeOutALLEffects(float seconds) { AudioUtil::FadeOutALLEffects(seconds); }

    static int PlayBG(const std::string& file, bool bStopAllBG, bool bLoop, const std::string& fastName = {}) {
        return IdOf(AudioUtil::PlayBG(file, bStopAllBG, bLoop, fastName));
    }
    static int PlayBG(const std::string& file, const AnimationCurve* fade, bool bAllBGFadeStop, bool bLoop,
        const std::string& fastName = {}) {
        return IdOf(AudioUtil::PlayBG(file, fade, bAllBGFadeStop, bLoop, fastName));
    }
    static int MixBG(const std::string& file, bool bLoop, const std::string& fastName, int mixGroup) {
        return IdOf(AudioUtil::MixBG(file, bLoop, fastName, mixGroup));
    }
    static int MixBG(
        const std::string& file, const AnimationCurve* fade, bool bLoop, const std::string& fastName, int mixGroup) {
        return IdOf(AudioUtil::MixBG(file, fade, bLoop, fastName, mixGroup));
    }
    static void SetBGVolume(int id, float volume) { AudioUtil::SetBGVolume(id, volume); }
    static float GetBGVolume(int id) { return AudioUtil::GetBGVolume(id); }
    static void StopBG(int id) { AudioUtil::StopBG(id); }
    static void StopBG(const std::string& file) { AudioUtil::StopBG(file); }
    static void PauseBG(int id) { AudioUtil::PauseBG(id); }
    static void ResumeBG(int id) { AudioUtil::ResumeBG(id); }
    static void FadeOutBG(int id, float seconds) { AudioUtil::FadeOutBG(id, seconds); }
    static void FadeOutBG(const std::string& file, float seconds) { AudioUtil::FadeOutBG(file, seconds); }
    static void FadeOutBGByName(const std::string& name, float seconds) { AudioUtil::FadeOutBGByName(name, seconds); }
    static void FadeOutALLBGs(float seconds) { AudioUtil::FadeOutALLBGs(seconds); }

    static void StopAll(bool bBG, bool bEffect) { AudioUtil::StopAll(bBG, bEffect); }
    static void FadeOutAll(float fadeOutBG, float fadeOutEffect) { AudioUtil::FadeOutAll(fadeOutBG, fadeOutEffect); }

    // ---- Pools, and the callbacks of file reads

    FmodSound* MallocFmodSnd();
    AudioSound* MallocAudioSnd();
    void FreeSnd(ISound* snd, bool bDestroy); // also takes the sound out of its role; Refs to it expire
    AudioSource* NewAudioSource() { return m_Effects.NewSource(!m_Effects.IsFull()); }
    AudioSource* NewBGAudioSource() { return m_Tracks.NewSource(MaxBGCnt > 0); }
    void RecycleAudioSource(AudioSource* source) { m_Effects.RecycleSource(source); }
    void RecycleBGAudioSource(AudioSource* source) { m_Tracks.RecycleSource(source); }
    void OnLoad(AssetOperiaon& request);
    void OnLoadBG(AssetOperiaon& request);

private:
    struct TrackRequest;

    static int IdOf(const ISound* sound) { return sound ? sound->GetID() : 0; }
    static bool IsEventPath(const std::string& file) { return file.starts_with("event:/"); }
    static AudioManager* InstanceInGame(); // null without a main framework
    template<class Handler> static void RunSoundTask(Handler handler, const UserData& parameter);

    FmodSound* NewEventSound(SoundRole& role, const std::string& path); // not started yet
    AudioSound& NewClipSound(SoundRole& role, const std::string& key);
    AudioSound& NewHandedSound(SoundRole& role, const std::string& key, AudioSource& source, float volume);
    AudioSound* ClaimLoaded(SoundRole& role, int id, AssetOperiaon& request);
    void StartLoaded(AudioSound& sound, AudioSource* source, bool bLoop);
    void StartSource(AudioSound& sound, AudioClip& clip, bool bLoop);
    void ReleaseAll(SoundRole& role);
    void WriteBusVolumes();
    void Close(SoundRole& role, bool bClose);

    template<class Sound> void StepSounds(const std::vector<Sound*>& sounds, float fDeltaTime);
    void CountIntoGroup(int group);
    void StepMixers(float fDeltaTime);
    void WriteTriggerVolumes();

    ISound* PlayEventTrack(const TrackRequest& play);
    ISound* PlayClipTrack(const TrackRequest& play);
    ISound* PlayTrack(const TrackRequest& play);
    AudioSound* PlayHandedTrack(
        AudioClip* clip, bool bStopAllBG, bool bLoop, const std::string& fastName, float volume);

    ASound* StartEffect(const std::string& file);
    ASound* StartPlacedEffect(const std::string& file);
    template<class PlayEffectRow> ISound* PlayRow(uint32_t nId, bool bMix, PlayEffectRow playEffect);

    static constexpr int NoMixerGroup = -1;

    static inline Ref<AudioManager> ms_pInstnace;
    static inline float m_BGVolume = 1, m_SoundEffectVolume = 1;
    static inline int ms_nGUID = 0; // the last sound id

    SoundRole m_Tracks{BG, MaxBGCnt}, m_Effects{Effecter, MaxEffectCount};
    ObjectStackPool<FmodSound> m_vFModPools;
    ObjectPool<AudioSound> m_vPools;
    OrderedMap<int, AudioGroupMixer> m_vGroupMixer;
    std::vector<Ref<EventInstance>> m_vFmodTriggers;
    Ref<AT::AgentTree> m_pAgentTree;

    FIELDS(
        FModBus, BG, Effecter, MaxBGCnt, MaxEffectCount, volumeDistanceFade, volumeMinDistanceFade, mixerGroups, BGFade)
};

}
