#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/audio/Voice.h"
#include "engine/scene/Component.h"

namespace engine {

// Plays one clip at a time. It has no position: distance and ducking are up to the code that sets its volume.
class AudioSource : public Component {
    TYPE(AudioSource, Component)
public:
    Ref<AudioClip> clip; // read by Play

    float Volume() const { return ClampVolume(volume); }
    void SetVolume(float value);
    bool Loops() const { return loop; }
    void SetLoops(bool value);

    void Play(); // from the beginning; nothing while it is disabled or has no clip
    void Stop() { voice.Stop(); }
    void Pause() { voice.isPaused = true; }
    void UnPause() { voice.isPaused = false; }
    bool IsPlaying() const { return voice.IsActive() && !voice.isPaused; }
    bool IsPaused() const { return voice.IsActive() && voice.isPaused; }

    void OnDisable() override { Stop(); }

private:
    float volume = 1;
    bool loop = false;
    Voice voice;

    FIELDS(clip, volume, loop)
};

}
