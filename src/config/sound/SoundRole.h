#pragma once

#include "core/Engine.h"
#include "engine/base/Ref.h"

#include <string>
#include <vector>

namespace engine {
class AudioSource;
class SceneObject;
}

namespace morvane {

class ASound;
class AudioSound;
class FmodSound;

// The sounds of one role in the sound manager, background tracks or effects, with their spare audio sources.
class SoundRole {
public:
    // Both refer to authored fields of the manager.
    SoundRole(const Ref<SceneObject>& holder, const int& maxClips) : holder(holder), maxClips(maxClips) {}

    std::vector<FmodSound*> events; // in start order
    std::vector<AudioSound*> clips;

    void Add(FmodSound& sound);
    void Add(AudioSound& sound);
    void Remove(const ASound& sound);

    FmodSound* FindEvent(int id) const;
    AudioSound* FindClip(int id) const;
    ASound* Find(int id) const;
    // The first with that key that has not ended.
    FmodSound* FindEvent(const std::string& key) const;
    AudioSound* FindClip(const std::string& key) const;

    bool IsFull() const { return std::ssize(clips) >= maxClips; }
    bool HasRoomForClip() const { return HasHolder() && !IsFull(); }
    bool HasHolder() const; // logs once if not

    bool IsClosed() const { return isClosed; }
    void SetClosed(bool closed); // takes effect on the sounds at once

    void Pause(int id, bool bPause);
    void FadeOutAll(float seconds);
    void SetClipVolumes(float volume);
    float GetVolume(int id) const; // 0 if there is no such sound

    // A spare source, or else a new one on the holder if `mayAdd`; null if neither.
    AudioSource* NewSource(bool mayAdd);
    void RecycleSource(AudioSource* source);

private:
    const Ref<SceneObject>& holder;
    const int& maxClips;
    std::vector<Ref<AudioSource>> spareSources;
    bool isClosed = false;
    mutable bool isHolderMissed = false;
};

}
