/*
 * Lists the FMOD events and audio clips of one role and manages the audio sources that its clips
 * can use. Add links a sound to its role and lists it until Remove. The lists hold plain pointers,
 * so a sound must be removed before it is freed. Closing, fading and volume changes loop over
 * these lists directly, so nothing they call may add or remove a sound. NewSource takes a source
 * out of the spares, and RecycleSource resets it and puts it back.
 */
#include "config/sound/SoundRole.h"

#include "config/sound/AudioSound.h"
#include "config/sound/FmodSound.h"
#include "core/Logger.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Assign.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

template<class Sound> static Sound* FindSound(const std::vector<Sound*>& sounds, int id) {
    for (Sound* sound : sounds)
        if (sound->id == id) return sound;
    return nullptr;
}

// Skips ended sounds that are still listed. The search by id above returns those too.
template<class Sound> static Sound* FindSound(const std::vector<Sound*>& sounds, const std::string& key) {
    for (Sound* sound : sounds)
        if (sound->Key() == key && !sound->HasEnded()) return sound;
    return nullptr;
}

void SoundRole::Add(FmodSound& sound) {
    sound.role = this;
    events.push_back(&sound);
}

void SoundRole::Add(AudioSound& sound) {
    sound.role = this;
    clips.push_back(&sound);
}

bool SoundRole::HasHolder() const {
    if (!holder && Assign(isHolderMissed, true))
        Logger::Warning("AudioManager: clips need the objects BG (for music) and Effecter (for effects)");
    return holder.Get() != nullptr;
}

// Works for either kind of sound, since the list that lacks this address stays unchanged.
void SoundRole::Remove(const ASound& sound) {
    std::erase(events, &sound);
    std::erase(clips, &sound);
}

FmodSound* SoundRole::FindEvent(int id) const { return FindSound(events, id); }
AudioSound* SoundRole::FindClip(int id) const { return FindSound(clips, id); }
FmodSound* SoundRole::FindEvent(const std::string& key) const { return FindSound(events, key); }
AudioSound* SoundRole::FindClip(const std::string& key) const { return FindSound(clips, key); }

ASound* SoundRole::Find(int id) const {
    if (FmodSound* event = FindEvent(id)) return event;
    return FindClip(id);
}

void SoundRole::SetClosed(bool closed) {
    // The flag changes before the refresh, so a sound that asks its role meanwhile gets the new
    // state.
    if (!Assign(isClosed, closed)) return;
    for (FmodSound* event : events) event->Refresh();
    for (AudioSound* clip : clips) clip->Refresh();
}

void SoundRole::Pause(int id, bool bPause) {
    if (ASound* sound = Find(id)) sound->Pause(bPause);
}

void SoundRole::FadeOutAll(float seconds) {
    for (FmodSound* event : events) event->FadeOut(seconds);
    for (AudioSound* clip : clips) clip->FadeOut(seconds);
}

void SoundRole::SetClipVolumes(float volume) {
    for (AudioSound* clip : clips) clip->SetVolume(volume);
}

float SoundRole::GetVolume(int id) const {
    if (const FmodSound* event = FindEvent(id)) return event->IsValid() ? event->GetVolume() : 0;
    const AudioSound* clip = FindClip(id);
    return clip ? clip->SourceVolume() : 0;
}

AudioSource* SoundRole::NewSource(bool mayAdd) {
    // A spare whose source was destroyed meanwhile reads null and must not be handed out.
    std::erase(spareSources, nullptr);
    if (spareSources.empty()) return mayAdd && holder ? &holder->Add<AudioSource>() : nullptr;

    AudioSource* source = spareSources.front().Get();
    spareSources.erase(spareSources.begin());
    return source;
}

void SoundRole::RecycleSource(AudioSource* source) {
    if (!source) return;
    // The source stays disabled as a spare, and NewSource doesn't enable it again.
    source->SetEnabled(false);
    source->SetLoops(false);
    source->SetVolume(1);

    if (std::ssize(spareSources) < maxClips) spareSources.push_back(source);
    else DestroyLater(source);
}

}
