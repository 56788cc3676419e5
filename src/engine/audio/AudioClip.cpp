/*
 * Registers the clip type and wraps a decoded waveform as constant samples with shared ownership.
 */
#include "engine/audio/AudioClip.h"

namespace engine {

REGISTER(AudioClip)

AudioClip& AudioClip::Make(std::string name, Waveform wave) {
    AudioClip& clip = *Create<AudioClip>();
    clip.SetName(std::move(name));
    clip.wave = std::make_shared<const Waveform>(std::move(wave));
    return clip;
}

}
