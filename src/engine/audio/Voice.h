#pragma once

#include <cstdint>
#include <memory>

namespace engine {

struct Waveform;

// Limits a volume to 0..1; NaN is silence.
inline float ClampVolume(float volume) { return volume > 0 ? (volume < 1 ? volume : 1) : 0; }

// One waveform being played. It is known to the mixer from Play until it ends, is stopped or is destroyed.
class Voice {
public:
    Voice() = default;
    ~Voice() { Stop(); }
    Voice(const Voice&) = delete;
    Voice& operator=(const Voice&) = delete;

    float gain = 1;
    bool loops = false;
    bool isPaused = false;

    // Starts from the beginning, after `delay` output samples. Without samples the voice just stops.
    void Play(std::shared_ptr<const Waveform> newWave, int64_t delay = 0);
    // Continues with another waveform at the same time offset.
    void Replace(std::shared_ptr<const Waveform> newWave);
    void Stop();

    bool IsActive() const { return wave != nullptr; } // also while paused or delayed
    bool IsDelayed() const { return delayLeft > 0; }

private:
    friend class Mixer;

    void Use(std::shared_ptr<const Waveform> newWave);
    void Advance(int64_t count, float* output); // adds `count` samples to `output` unless it is null
    void AddSamples(int64_t count, float* output) const;
    uint64_t End() const;

    std::shared_ptr<const Waveform> wave;
    uint64_t position = 0, step = 0; // in source samples, fixed point with 32 fraction bits
    int64_t delayLeft = 0;
};

}
