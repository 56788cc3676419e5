#pragma once

#include "engine/audio/Waveform.h"
#include "engine/scene/EngineObject.h"

namespace engine {

// A sound file of the content, decoded. Voices share the samples, so a clip may be unloaded while it plays.
class AudioClip : public NamedObject {
    TYPE(AudioClip, NamedObject)
public:
    static AudioClip& Make(std::string name, Waveform wave); // the caller destroys it

    std::shared_ptr<const Waveform> wave;
};

}
