#pragma once

#include "engine/audio/Waveform.h"

#include <cstdint>

namespace engine {

class Voice;

// Sums all voices to mono at 48 kHz, with linear resampling and one gain per voice and frame. Voices always advance, in
// unscaled time; samples are made only while recording.
//
//     theMixer.isRecording = true;
//     Engine::Step(0.02);
//     WriteFile("out.wav", theMixer.recording.ToWav());
class Mixer {
public:
    static constexpr int Rate = 48000;

    bool isRecording = false;
    Waveform recording{Rate, {}}; // grows while recording; the caller may clear it

    void Step(double seconds); // once a frame, after LateUpdate
    size_t VoiceCount() const { return voices.size(); }

private:
    friend class Voice;

    std::vector<Voice*> voices;
    double samplesOwed = 0; // the rounding error of the frames so far
};
extern Mixer theMixer;

}
