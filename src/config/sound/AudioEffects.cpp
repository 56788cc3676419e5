// The sound effects of the sound manager.

#include "config/sound/AudioManager.h"
#include "config/sound/AudioSound.h"
#include "config/sound/FmodSound.h"
#include "config/sound/SoundData.h"
#include "core/Variables.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/SoundEvents.h"
#include "engine/scene/Random.h"
#include "engine/scene/Transform.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/module/ModuleManager.h"
#include "startup/host/GameFramework.h"

namespace morvane {

// ---- Playing files

ASound* AudioManager::StartEffect(const std::string& file) {
    // Null is a normal result here: no file, no main framework, an event that cannot be created or
    // a read that is refused. Callers check for it before they touch the sound.
    if (file.empty() || !ModuleManager::mainModule()) return nullptr;

    ASound* effect = nullptr;
    if (IsEventPath(file)) {
        // An event can start at once, while a clip only enters the list here and starts in OnLoad
        // when its file has been read.
        FmodSound* event = NewEventSound(m_Effects, file);
        if (!event) return nullptr;
        event->StartEvent();
        effect = event;
    } else {
        AssetOperiaon* request = FileSystemUtil::AsyncReadFile(file, {this, &AudioManager::OnLoad});
        if (!request) return nullptr;

        // The sound joins the role before its clip is there, so a pending read already takes up
        // one place in the list. OnLoad finds the sound by the id in userData, and ClaimLoaded
        // compares pRequest, so both must be set before the read reports back.
        AudioSound& clip = NewClipSound(m_Effects, file);
        clip.pRequest = request;
        Variable1 loadData;
        loadData.intVal = clip.id;
        request->userData = loadData;
        effect = &clip;
    }

    // Group -1 is skipped by CountIntoGroup. The ratio carries the player's effect volume, apart
    // from the volume that a caller sets on the sound afterwards.
    effect->mixerGroup = NoMixerGroup;
    effect->SetVolumnRatio(m_SoundEffectVolume);
    return effect;
}

// The limit is checked for clips only; an event path goes through even when there is no room for
// another clip.
ASound* AudioManager::StartPlacedEffect(const std::string& file) {
    return IsEventPath(file) || m_Effects.HasRoomForClip() ? StartEffect(file) : nullptr;
}

ISound* AudioManager::_PlayEffectSnd(const std::string& file) { return StartEffect(file); }

// The effect volume counts twice here: in the sound's own volume and in its ratio.
ISound* AudioManager::_PlayEffectVolume(const std::string& file, float volume) {
    // Unlike StartPlacedEffect, this refuses event paths too when there is no room. With an effect
    // volume of 0.5 and a volume of 0.8, the sound's own volume becomes 0.4 and its ratio stays
    // 0.5.
    ASound* effect = m_Effects.HasRoomForClip() ? StartEffect(file) : nullptr;
    if (effect) effect->SetVolume(m_SoundEffectVolume * volume);
    return effect;
}

ISound* AudioManager::_PlayEffectVolume(const std::string& file, float volume, const Vector3& position) {
    ASound* effect = StartPlacedEffect(file);
    if (!effect) return nullptr;

    // A clip has no audio source yet at this point. It gets one in StartLoaded, which refreshes
    // the sound before playing it.
    effect->SetPosition(position);
    effect->SetVolume(volume);
    return effect;
}

ISound* AudioManager::_Play3DEffectVolume(const std::string& file, float volume, Transform* transform) {
    ASound* effect = StartPlacedEffect(file);
    if (!effect) return nullptr;

    // If the transform is gone by the time a clip has been read, ClaimLoaded frees the sound and
    // it is never heard.
    effect->Follow(transform);
    effect->SetVolume(volume);
    return effect;
}

void AudioManager::OnLoad(AssetOperiaon& request) {
    // Without the id in userData the read cannot be matched to a sound, and nothing is started.
    const auto* loadData = request.userData.Get<Variable1>();
    AudioSound* effect = loadData ? ClaimLoaded(m_Effects, loadData->intVal, request) : nullptr;
    if (!effect) return;

    // The effect is in the list already, and must not count against the limit itself.
    bool hasPlace = std::ssize(m_Effects.clips) <= MaxEffectCount;
    // The player may have changed the effect volume while the file was being read, so the ratio is
    // set to the present value.
    effect->SetVolumnRatio(m_SoundEffectVolume);
    // With a limit of 50, a list of 50 clips that includes this one still gives it a place, but a
    // list of 51 does not. If there is no source, StartLoaded frees the effect.
    StartLoaded(*effect, m_Effects.NewSource(hasPlace), false);
}

// The clip is in memory already, so there is no read to wait for and the sound is handed straight
// to StartSource. A result of 0 means that nothing was played.
int AudioManager::PlayEffect(AudioClip* clip) {
    AudioManager* manager = InstanceInGame();
    if (!clip || !manager || !manager->m_Effects.HasRoomForClip()) return 0;

    AudioSource* source = manager->NewAudioSource();
    AudioSound& effect = manager->NewHandedSound(manager->m_Effects, clip->Name(), *source, 1);
    manager->StartSource(effect, *clip, false);
    return effect.id;
}

// ---- Playing rows of the sound table

template<class PlayEffectRow> ISound* AudioManager::PlayRow(uint32_t nId, bool bMix, PlayEffectRow playEffect) {
    auto* game = ModuleManager::GetMainFramework<GameFramework>();
    // The room for effects is checked before the row's type is known, so a background row is
    // refused as well when the effects are full.
    if (nId == 0 || !game || !m_Effects.HasRoomForClip()) return nullptr;

    const IDSoundData& row = game->GetSoundByID(nId);
    if (!row.IsValid()) return nullptr;

    // The row gives its volume as a percent range, with the two ends in either order. For 80 and
    // 60, low is 60 and high is 80, and a draw of 70 becomes 0.7.
    auto [low, high] = std::minmax(row.volume.x, row.volume.y);
    static engine::Random volumes; // a battle must go the same way with and without sound
    float volume = volumes.Range(low, high) * 0.01f;
    // Written as a negation so that NaN is turned away together with zero and negative volumes.
    if (!(volume > 0)) return nullptr;

    ISound* sound = nullptr;
    // Only an effect row passes the drawn volume on; a background row needs it just to get past
    // the check above. A row of another type leaves the sound null.
    if (row.type == IDSoundData::EffectType) sound = playEffect(row, volume);
    else if (row.type == IDSoundData::BackgroundType) {
        if (bMix) _MixBG(row.location, true, {}, 0);
        sound = _PlayBG(row.location, true, true, {});
    }

    if (sound) sound->SetGroup(row.group);
    return sound;
}

ISound* AudioManager::_PlayID(uint32_t nId, const Vector3& position, bool bMix) {
    // bMix has an effect on background rows only, because PlayRow does not pass it to this
    // callback.
    return PlayRow(nId, bMix,
        [&](const IDSoundData& row, float volume) { return _PlayEffectVolume(row.location, volume, position); });
}

ISound* AudioManager::_PlayID(uint32_t nId, Transform* transform, bool bMix) {
    return PlayRow(nId, bMix, [&](const IDSoundData& row, float volume) {
        // A row that is not 3D, or a call without a transform, falls through to the version
        // without a position.
        if (row.b3D && transform) return _Play3DEffectVolume(row.location, volume, transform);
        return _PlayEffectVolume(row.location, volume);
    });
}

// ---- Playing events by reference

// The ratio stays 1: the effect volume reaches such events through their bus only.
ISound* AudioManager::PlayEvent(const EventReference& eventRef, float fDelay, const std::string& mixChangel) {
    AudioManager* manager = InstanceInGame();
    if (!manager || eventRef.IsNull()) return nullptr;
    FmodSound* effect = manager->NewEventSound(manager->m_Effects, eventRef.path);
    if (!effect) return nullptr;

    // From here on the event is known by its GUID instead of its path, and StopEvent looks for
    // that GUID.
    effect->eventPath.clear();
    effect->fmodGUID = eventRef.Guid();
    effect->mixerGroup = NoMixerGroup;
    // The delay must be on the instance before StartEvent runs. It is given in seconds and
    // converted to the instance's own units.
    if (fDelay > 0) effect->eventInstance->scheduleDelay = fDelay * EventInstance::DelayUnitsPerSecond;
    effect->StartEvent();

    if (!mixChangel.empty()) {
        // The sound starts silent and the channel's fade then raises it towards 1.
        effect->SetVolume(0);
        effect->eventInstance->FadeChannel(mixChangel, 1);
    }
    return effect;
}

void AudioManager::StopEvent(const EventReference& eventRef, const std::string& mixChangel) {
    AudioManager* manager = InstanceInGame();
    if (!manager || eventRef.IsNull()) return;

    const EventGuid guid = eventRef.Guid();
    for (FmodSound* effect : manager->m_Effects.events) {
        // Events that have ended can still be in the list until the next Update, so they are
        // passed over. The first live match is stopped or faded and the search ends, so one call
        // handles one instance even if the event plays several times.
        if (effect->fmodGUID != guid || effect->HasEnded()) continue;
        if (mixChangel.empty()) effect->Stop();
        else effect->eventInstance->FadeChannel(mixChangel, 0);
        return;
    }
}

void AudioManager::PlayFMOD3D(const std::string& strEvent, SceneObject* gameObject) {
    if (strEvent.empty()) return;
    // An object may be absent or not come from a pool; in both cases no use is passed along.
    const AInstanceAble* instance = gameObject ? AInstanceAble::PooledInstanceOf(*gameObject) : nullptr;
    SoundEvents::PlayOneShotAttached(strEvent, gameObject, instance ? &instance->CurrentUse() : nullptr);
}

// ---- Controlling effects

void AudioManager::_StopEffect(int id) { FreeSnd(m_Effects.Find(id), true); }

void AudioManager::_StopEffect(const std::string& file) {
    if (file.empty()) return;
    // The same name is looked up among events and clips, and at most one of each is stopped. The
    // version that takes an id frees its sound at once instead.
    if (FmodSound* event = m_Effects.FindEvent(file)) event->Stop();
    if (AudioSound* clip = m_Effects.FindClip(file)) clip->Stop();
}

void AudioManager::_PauseEffect(int id) { m_Effects.Pause(id, true); }
void AudioManager::_ResumeEffect(int id) { m_Effects.Pause(id, false); }

void AudioManager::_FadeOutEffect(int id, float seconds) {
    // Zero, negative and NaN times all end in an immediate stop.
    if (!(seconds > 0)) _StopEffect(id);
    else if (ASound* effect = m_Effects.Find(id)) effect->FadeOut(seconds);
}

void AudioManager::_FadeOutALLEffects(float seconds) { m_Effects.FadeOutAll(seconds); }

float AudioManager::GetEffectVolume(int id) {
    AudioManager* manager = InstanceInGame();
    return manager ? manager->m_Effects.GetVolume(id) : 0;
}

}
