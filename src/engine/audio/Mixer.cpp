/*
 * Turns frame times into whole sample counts and moves the voices on by them, after their gains
 * are updated and before stopped sounds are reported.
 */
#include "engine/audio/Mixer.h"

#include "engine/audio/SoundEvents.h"
#include "engine/audio/Voice.h"

#include <algorithm>
#include <cmath>

namespace engine {

Mixer theMixer;

static constexpr double LongestMixStep = 3600; // seconds; keeps the voices' positions within 64 bits

void Mixer::Step(double seconds) {
    seconds = seconds > 0 ? std::min(seconds, LongestMixStep) : 0;
    samplesOwed += seconds * Rate;
    const int64_t count = std::max<int64_t>(std::llround(samplesOwed), 0);
    samplesOwed -= static_cast<double>(count);

    float* output = nullptr;
    if (isRecording) {
        size_t recorded = recording.samples.size();
        recording.samples.resize(recorded + count);
        output = recording.samples.data() + recorded;
    }

    SoundEvents::UpdateGains(static_cast<float>(seconds));
    for (Voice* voice : voices) voice->Advance(count, output);
    // Must precede CollectStopped: a notification may restart a voice that has ended, and Play
    // would then list it twice.
    std::erase_if(voices, [](const Voice* voice) { return !voice->IsActive(); });
    SoundEvents::CollectStopped();
}

}
