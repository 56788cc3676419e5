#pragma once

#include "config/sound/AudioManager.h"
#include "engine/audio/Mixer.h"
#include "Loader.h"

namespace morvane {

class SoundTestGame : public GameFramework {
    TYPE(SoundTestGame, GameFramework)
public:
    std::vector<IDSoundData> rows; // ids start at 1

    void Use(AudioManager& manager);
    IDSoundData GetSoundByID(uint32_t nId) override { return nId <= rows.size() ? rows[nId - 1] : IDSoundData::Null; }
};

// A game with a sound manager, whose clips and events are constant signals: a sample of the mix is the sum of the
// levels. Group 0 ducks to 0.2 below group 1. Clip tracks fade linearly over a second.
struct SoundScene {
    static constexpr float Frame = 0.05f;
    static inline const std::string Long = "Assets/Long.wav", Other = "Assets/Other.wav", Short = "Assets/Short.wav";
    static inline const std::string Music = "event:/Music", Loop = "event:/Loop", Shot = "event:/Shot";

    explicit SoundScene(bool hasMixers = false);

    float Step(int frames = 1); // returns the level at the end
    float Peak();               // returns the peak level since the last call
    void WaitUntilPlaying(const ISound& sound);
    int References(const std::string& file);

    TempFolder folder;
    log::Capture log;
    SmallGame game;
    AudioManager* manager = nullptr;
    AudioClip* clip = nullptr; // the clip of Short, for calls that take a clip
};

}
