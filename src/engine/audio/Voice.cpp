/*
 * Resamples a waveform to the mixer's rate and adds it to the output. Play enters the voice in the
 * mixer's list; on each mixer step Advance uses up the delay, adds samples if there is an output,
 * and moves the position. A set wave marks the voice as active.
 */
#include "engine/audio/Voice.h"

#include "engine/audio/Mixer.h"

#include <algorithm>

namespace engine {

static constexpr int PositionBits = 32;

static bool HasSamples(const Waveform* wave) { return wave && wave->rate > 0 && !wave->samples.empty(); }

// The top 24 fraction bits, which a float holds exactly.
static float FractionOf(uint64_t position) {
    return static_cast<float>(static_cast<int32_t>(static_cast<uint32_t>(position) >> 8)) * 0x1p-24f;
}

void Voice::Play(std::shared_ptr<const Waveform> newWave, int64_t delay) {
    Stop();
    if (!HasSamples(newWave.get())) return;

    Use(std::move(newWave));
    position = 0;
    delayLeft = std::max<int64_t>(delay, 0);
    theMixer.voices.push_back(this);
}

void Voice::Replace(std::shared_ptr<const Waveform> newWave) {
    if (!wave || wave == newWave) return;
    if (!HasSamples(newWave.get())) return Stop();

    // Converts the position to output samples and back with the new step. One second into a 48 kHz
    // wave is 48000 output samples, which is source sample 24000 in a 24 kHz wave. The product
    // needs 128 bits, and the remainder keeps the position inside a shorter wave.
    uint64_t outputSamples = position / step;
    Use(std::move(newWave));
    position = static_cast<uint64_t>(static_cast<__uint128_t>(outputSamples) * step % End());
}

void Voice::Stop() {
    // A voice that ended in Advance has no wave and is removed by Mixer::Step instead.
    if (wave) std::erase(theMixer.voices, this);
    wave = nullptr;
    delayLeft = 0;
}

// The step is rounded up, so that a clip never lasts a sample longer than its exact length.
void Voice::Use(std::shared_ptr<const Waveform> newWave) {
    wave = std::move(newWave);
    // For 44100 Hz the exact step is 3946001203.2, which becomes 3946001204.
    step = ((static_cast<uint64_t>(wave->rate) << PositionBits) + Mixer::Rate - 1) / Mixer::Rate;
}

uint64_t Voice::End() const { return static_cast<uint64_t>(wave->samples.size()) << PositionBits; }

// The position moves in the same way whether samples are made or not.
void Voice::Advance(int64_t count, float* output) {
    if (isPaused) return;

    int64_t skipped = std::min(delayLeft, count);
    delayLeft -= skipped;
    count -= skipped;
    // Runs before the position moves, as it mixes from the current one. With 100 samples of delay
    // left and a count of 960, it adds 860 samples from output + 100.
    if (output && gain != 0) AddSamples(count, output + skipped);

    position += count * step;
    if (position < End()) return;
    // The remainder keeps the overshoot, so a loop stays in time even if one step spans several
    // rounds.
    if (loops) position %= End();
    else wave = nullptr;
}

void Voice::AddSamples(int64_t count, float* output) const {
    const float* samples = wave->samples.data();
    // From the last sample on there is no right neighbour to read, so the second loop below blends
    // towards the first sample, or towards silence if the voice does not loop.
    const uint64_t end = End(), last = end - (uint64_t{1} << PositionBits), stride = step;
    const float level = gain, lastSample = wave->samples.back(), afterLast = loops ? samples[0] : 0;
    float* const outputEnd = output + count;

    for (uint64_t at = position; output < outputEnd; at %= end) {
        for (; at < last && output < outputEnd; at += stride) {
            const float* pair = samples + (at >> PositionBits);
            *output++ += level * (pair[0] + (pair[1] - pair[0]) * FractionOf(at));
        }
        for (; at < end && output < outputEnd; at += stride)
            *output++ += level * (lastSample + (afterLast - lastSample) * FractionOf(at));
        if (!loops) return;
    }
}

}
