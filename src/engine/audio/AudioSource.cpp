/*
 * Passes the volume and loop settings on to the voice, both when they change and when playback
 * starts.
 */
#include "engine/audio/AudioSource.h"

namespace engine {

REGISTER(AudioSource)

void AudioSource::SetVolume(float value) {
    volume = ClampVolume(value);
    voice.gain = volume;
}

void AudioSource::SetLoops(bool value) {
    loop = value;
    voice.loops = value;
}

void AudioSource::Play() {
    if (!IsActiveAndEnabled() || !clip) return;

    // Fields filled in by deserialization bypass the setters, so the voice takes them here.
    voice.gain = Volume();
    voice.loops = loop;
    voice.isPaused = false;
    voice.Play(clip->wave);
}

}
