// The background tracks of the sound manager.

#include "config/sound/AudioManager.h"
#include "config/sound/AudioSound.h"
#include "config/sound/FmodSound.h"
#include "core/Logger.h"
#include "core/Variables.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/EventInstance.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/module/ModuleManager.h"

namespace morvane {

// These serve event tracks only; clip tracks default to the BGFade curve.
static constexpr float EventTrackFadeSeconds = 0.5f, EventTrackStopSeconds = 1;
static constexpr std::string_view TrackParameter = "Parameter";

// The four ways to play a track from a file differ only in these values.
struct AudioManager::TrackRequest {
    // Both names are references, so a request must not outlive the strings of the call that built
    // it. The callers here pass it as a temporary.
    const std::string& file;
    const std::string& fastName;
    bool loops = false;
    bool stopsOthers = false; // those of the same kind only
    bool isMix = false;
    std::optional<const AnimationCurve*> fade = {}; // set if the caller gives the curve, even a null one

    const std::string& Name() const { return fastName.empty() ? file : fastName; }
};

// Brings `track` back if it is paused, is fading out, or is to end while it is still silent. `fade` is called with a
// sound, the start and end levels and the clear flag.
template<class Sound, class Fade>
static void CrossFade(const std::vector<Sound*>& tracks, Sound* track, bool stopsOthers, Fade fade) {
    if (track && track->IsPause()) track->Pause(false);
    // The fade begins at the current level, so a track caught at 0.3 on its way out rises from 0.3
    // to 1 without a jump.
    if (track && (track->IsFadeingOut() || track->Fade.IsOverClear())) fade(*track, track->GetFadeLevel(), 1, false);
    if (!stopsOthers) return;
    // With a null `track`, this fades out the whole list. Each sound goes from its own level to 0
    // with the clear flag set.
    for (Sound* other : tracks)
        if (other != track) fade(*other, other->GetFadeLevel(), 0, true);
}

template<class Sound>
static void FadeOutByKey(const std::vector<Sound*>& tracks, const std::string& key, float seconds) {
    // Does not stop at the first match, because keys can repeat: PlayHandedTrack with bStopAllBG
    // adds a track without looking for one of the same name.
    for (Sound* track : tracks)
        if (track->Key() == key) track->FadeOut(seconds);
}

// ---- Playing

ISound* AudioManager::_PlayBG(const std::string& file, bool bStopAllBG, bool bLoop, const std::string& fastName) {
    return PlayTrack({.file = file, .fastName = fastName, .loops = bLoop, .stopsOthers = bStopAllBG});
}

ISound* AudioManager::_PlayBG(
    const std::string& file, const AnimationCurve* fade, bool bAllBGFadeStop, bool bLoop, const std::string& fastName) {
    // Passing `fade` fills the optional even when the curve is null. The play then needs a main
    // module, and a clip track is no longer held to the track limit.
    return PlayTrack({.file = file, .fastName = fastName, .loops = bLoop, .stopsOthers = bAllBGFadeStop, .fade = fade});
}

static ISound* InGroup(ISound* track, int mixGroup) {
    // A reused track gets the group as well, so mixing it again moves it to the new one.
    if (track) track->SetGroup(mixGroup);
    return track;
}

ISound* AudioManager::_MixBG(const std::string& file, bool bLoop, const std::string& fastName, int mixGroup) {
    return InGroup(PlayTrack({.file = file, .fastName = fastName, .loops = bLoop, .isMix = true}), mixGroup);
}

ISound* AudioManager::_MixBG(
    const std::string& file, const AnimationCurve* fade, bool bLoop, const std::string& fastName, int mixGroup) {
    return InGroup(
        PlayTrack({.file = file, .fastName = fastName, .loops = bLoop, .isMix = true, .fade = fade}), mixGroup);
}

ISound* AudioManager::PlayTrack(const TrackRequest& play) {
    // Only a play with neither mixing nor a curve argument works without a main module.
    bool needsFramework = play.isMix || play.fade;
    if (play.file.empty() || (needsFramework && !ModuleManager::mainModule())) return nullptr;

    return IsEventPath(play.file) ? PlayEventTrack(play) : PlayClipTrack(play);
}

// A new event track starts without a fade, and is known by its path whatever the short name.
ISound* AudioManager::PlayEventTrack(const TrackRequest& play) {
    FmodSound* track = m_Tracks.FindEvent(play.Name());
    // This runs before the new event is made, so on a first play with stopsOthers it fades out the
    // older tracks and cannot reach the new one.
    CrossFade(m_Tracks.events, track, play.stopsOthers, [&](FmodSound& sound, float from, float to, bool clears) {
        // A missing curve and a null curve come to the same here: both fade over
        // EventTrackFadeSeconds.
        if (play.fade.value_or(nullptr)) sound.Start(*play.fade, from, to, clears);
        else sound.Start(EventTrackFadeSeconds, from, to, clears);
    });
    if (track) {
        if (play.isMix && play.fade) track->eventPath = play.file;
        return track;
    }

    track = NewEventSound(m_Tracks, play.file);
    if (!track) return nullptr;
    // Set before StartEvent, so that the ratio is in place when the event begins.
    track->SetVolumnRatio(m_BGVolume);
    track->StartEvent();
    return track;
}

ISound* AudioManager::PlayClipTrack(const TrackRequest& play) {
    if (!m_Tracks.HasHolder()) return nullptr;
    // A play that brings a curve or replaces the other tracks may go past the limit; a mix never
    // may. The check comes before the lookup, so in a full set a limited play returns null
    // whatever its name.
    bool isLimited = play.isMix || (!play.fade && !play.stopsOthers);
    if (isLimited && m_Tracks.IsFull()) {
        if (play.isMix) Logger::Warning("已达背景音乐最大可播放数");
        return nullptr;
    }

    // BGFade steps in only if no curve argument was given; a null curve from the caller stays
    // null. The lambda captures `curve` by reference, so a later change to it counts in every fade
    // below.
    const AnimationCurve* curve = play.fade.value_or(&BGFade);
    auto fade = [&](AudioSound& sound, float from, float to, bool clears) { sound.Start(curve, from, to, clears); };

    AudioSound* track = m_Tracks.FindClip(play.Name());
    if (!track) {
        // The track is created only once the request exists, so a file that cannot be requested
        // leaves the track list and the other tracks as they were.
        AssetOperiaon* request = FileSystemUtil::AsyncReadFile(play.file, {this, &AudioManager::OnLoadBG});
        if (!request) return nullptr;

        track = &NewClipSound(m_Tracks, play.Name());
        // Until a source is there, this request is what makes HasEnded false and lets Step report
        // the sound as alive.
        track->pRequest = request;
        track->SetVolume(m_BGVolume);
        track->SetVolumnRatio(m_BGVolume);
        Variable2 loadData;
        // The request carries the id and not a pointer, so OnLoadBG has to claim the track from
        // m_Tracks again and gives up if that yields null.
        loadData.intVal0 = track->id;
        loadData.intVal1 = play.loops;
        request->userData = loadData;

        // For a new mixed track a null or empty curve is replaced as well, so its fade in has keys
        // to follow. Other plays use the caller's curve as it is.
        if (play.isMix && (!curve || curve->keys.empty())) curve = &BGFade;
        fade(*track, 0, 1, false);
    }
    // A reused track is brought back here. With stopsOthers the other clip tracks begin to fade
    // out now, even if the new file is still loading.
    CrossFade(m_Tracks.clips, track, play.stopsOthers, fade);
    return track;
}

// Second half of PlayClipTrack: finds the waiting track by the id in the request, then gives it a
// source and starts it with the loop flag that was stored as 0 or 1.
void AudioManager::OnLoadBG(AssetOperiaon& request) {
    const auto* loadData = request.userData.Get<Variable2>();
    AudioSound* track = loadData ? ClaimLoaded(m_Tracks, loadData->intVal0, request) : nullptr;
    if (!track) return;

    // m_BGVolume is read again, since it may have changed while the file was loading.
    track->SetVolumnRatio(m_BGVolume);
    StartLoaded(*track, NewBGAudioSource(), loadData->intVal1 != 0);
}

ISound* AudioManager::_PlayBG(AudioClip* clip, bool bStopAllBG, bool bLoop, const std::string& fastName) {
    return PlayHandedTrack(clip, bStopAllBG, bLoop, fastName, 0);
}

int AudioManager::PlayBG(AudioClip* clip, bool bStopAllBG, bool bLoop, const std::string& fastName) {
    // Hands back an id instead of the sound, and 0 without a manager. It passes a volume of 1
    // where _PlayBG passes 0.
    AudioManager* manager = InstanceInGame();
    return manager ? IdOf(manager->PlayHandedTrack(clip, bStopAllBG, bLoop, fastName, 1)) : 0;
}

AudioSound* AudioManager::PlayHandedTrack(
    AudioClip* clip, bool bStopAllBG, bool bLoop, const std::string& fastName, float volume) {
    if (!clip) return nullptr;
    const std::string& name = fastName.empty() ? clip->Name() : fastName;
    auto fade = [&](AudioSound& sound, float from, float to, bool clears) { sound.Start(&BGFade, from, to, clears); };
    // With bStopAllBG neither the limit nor the name is checked. A clip that is already playing
    // then starts again as a new sound, and the older one fades out among the others.
    if (!bStopAllBG) {
        if (m_Tracks.IsFull()) return nullptr;
        if (AudioSound* playing = m_Tracks.FindClip(name)) {
            CrossFade(m_Tracks.clips, playing, false, fade);
            return playing;
        }
    }

    // The source is fetched before any track is changed, so if there is none the other tracks play
    // on.
    AudioSource* source = NewBGAudioSource();
    if (!source) return nullptr;

    AudioSound& track = NewHandedSound(m_Tracks, name, *source, volume);
    StartSource(track, *clip, bLoop);
    CrossFade(m_Tracks.clips, &track, bStopAllBG, fade);
    return &track;
}

// ---- Stopping and fading out

void AudioManager::_StopBG(int id) { FreeSnd(m_Tracks.Find(id), true); }

void AudioManager::_StopBG(const std::string& file) {
    if (file.empty()) return;
    // An event track fades out over EventTrackStopSeconds, while a clip track is freed directly. A
    // short name is not an event path, so it is looked up among the clips.
    if (!IsEventPath(file)) FreeSnd(m_Tracks.FindClip(file), true);
    else if (FmodSound* track = m_Tracks.FindEvent(file)) track->FadeOut(EventTrackStopSeconds);
}

void AudioManager::_FadeOutBG(int id, float seconds) {
    // Written as a negated comparison so that a NaN time also stops the track instead of starting
    // a fade.
    if (!(seconds > 0)) _StopBG(id);
    else if (ASound* track = m_Tracks.Find(id)) track->FadeOut(seconds);
}

void AudioManager::_FadeOutBG(const std::string& file, float seconds) {
    if (file.empty() || !(seconds > 0)) _StopBG(file);
    else if (IsEventPath(file)) FadeOutByKey(m_Tracks.events, file, seconds);
    else FadeOutByKey(m_Tracks.clips, file, seconds);
}

void AudioManager::_FadeOutBGByName(const std::string& name, float seconds) {
    // An empty name does nothing, because _StopBG returns at once for it.
    if (name.empty() || !(seconds > 0)) return _StopBG(name);
    // A name does not tell which kind of track it belongs to, so both lists are searched.
    FadeOutByKey(m_Tracks.events, name, seconds);
    FadeOutByKey(m_Tracks.clips, name, seconds);
}

void AudioManager::_FadeOutALLBGs(float seconds) { m_Tracks.FadeOutAll(seconds); }

// ---- Controlling tracks

void AudioManager::_PauseBG(int id) { m_Tracks.Pause(id, true); }
void AudioManager::_ResumeBG(int id) { m_Tracks.Pause(id, false); }
float AudioManager::_GetBGVolume(int id) { return m_Tracks.GetVolume(id); }

void AudioManager::_SetBGVolume(int id, float volume) {
    if (ASound* track = m_Tracks.Find(id)) track->SetVolume(volume);
}

void AudioManager::SetBGParameter(int parameter) {
    AudioManager* manager = InstanceInGame();
    if (!manager) return;
    // Clip tracks have no parameters and are left out. IsValid also makes sure that eventInstance
    // is set before it is used.
    for (FmodSound* track : manager->m_Tracks.events)
        if (track->IsValid()) track->eventInstance->SetParameter(TrackParameter, static_cast<float>(parameter));
}

void AudioManager::SetBGParameterLabel(const std::string& label) {
    AudioManager* manager = InstanceInGame();
    if (!manager) return;
    for (FmodSound* track : manager->m_Tracks.events)
        if (track->IsValid()) track->eventInstance->SetParameterLabel(TrackParameter, label);
}

}
