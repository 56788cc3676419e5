#pragma once

#include "engine/audio/AudioClip.h"

namespace engine {

// A switch between the clips of an event, such as calm and tense music.
struct SoundParameter {
    struct Choice {
        float value = 0; // applies from this value up to that of the next choice
        std::string label;
        Ref<AudioClip> clip;
        FIELDS(value, label, clip)
    };

    std::string name;
    std::vector<Choice> choices;
    FIELDS(name, choices)
};

struct SoundEvent {
    std::string path; // "event:/UI/Click"
    Ref<AudioClip> clip;
    bool loop = false;
    float volume = 1;
    float fadeOut = 0; // seconds, for a stop that allows fading
    std::string bus;
    float maxDistance = 0; // where a placed instance falls silent; 0: equally loud everywhere
    std::vector<SoundParameter> parameters;
    FIELDS(path, clip, loop, volume, fadeOut, bus, maxDistance, parameters)
};

// A data asset of sound events. They can be played by path while the bank is loaded; unloading it stops them.
class SoundBank : public DataAsset {
    TYPE(SoundBank, DataAsset)
public:
    std::vector<SoundEvent> events; // must not change after OnEnable

    void OnEnable() override;

    // Searches the loaded banks, the newest first. Returns null if none has the event.
    static const SoundEvent* FindEvent(std::string_view path, SoundBank*& bank);

private:
    std::unordered_map<std::string_view, const SoundEvent*> eventsByPath;

    FIELDS(events)
};

}
