/*
 * Measures one mixer step with 54 looping voices, with and without recording, beside a plain loop
 * that resamples and adds the same waves. MakeWaves supplies both, and the mixer is a shared
 * global, so MixVoices sets its recording flag on each run.
 */
#include "engine/audio/Mixer.h"
#include "engine/audio/Voice.h"

#include <benchmark/benchmark.h>
#include <cmath>

using namespace engine;

// The sound manager's limit of 50 effects and 4 tracks, for one frame at 30 frames per second.
static constexpr int Voices = 54, FrameSamples = Mixer::Rate / 30;

static std::vector<std::shared_ptr<const Waveform>> MakeWaves() {
    std::vector<std::shared_ptr<const Waveform>> waves;
    for (int voice = 0; voice < Voices; ++voice) {
        // Rates alternate and lengths run from 20000 to 25300 samples, so the voices do not all
        // wrap in the same frame.
        Waveform wave{voice % 2 ? 22050 : 44100, std::vector<float>(20000 + 100 * voice)};
        for (size_t i = 0; i < wave.samples.size(); ++i) wave.samples[i] = std::sin(0.001f * (voice + 1) * i);
        waves.push_back(std::make_shared<const Waveform>(std::move(wave)));
    }
    return waves;
}

static void MixVoices(benchmark::State& state, bool isRecording) {
    const auto waves = MakeWaves();
    std::vector<Voice> voices(Voices);
    for (int i = 0; i < Voices; ++i) {
        // 54 sines at this gain add up to 0.54 at most, which stays below full scale.
        voices[i].gain = 0.01f;
        voices[i].loops = true;
        voices[i].Play(waves[i]);
    }

    theMixer.isRecording = isRecording;
    for (auto _ : state) {
        // Emptied before each step, so that the recording does not grow with the number of
        // iterations.
        theMixer.recording.samples.clear();
        theMixer.Step(1 / 30.0);
    }
    // A voice that ended early would leave less work in the loop and make the result look too
    // fast.
    if (theMixer.VoiceCount() != Voices) state.SkipWithError("a voice ended");
}
BENCHMARK_CAPTURE(MixVoices, recorded, true)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(MixVoices, unheard, false)->Unit(benchmark::kMicrosecond);

// The reference: resample linearly and add. It wraps between frames only, so the inner loop has no test.
static void PlainResampleAndAdd(benchmark::State& state) {
    const auto waves = MakeWaves();
    std::vector<double> positions(Voices);
    std::vector<float> output(FrameSamples);

    for (auto _ : state) {
        std::fill(output.begin(), output.end(), 0.0f);
        for (int voice = 0; voice < Voices; ++voice) {
            const float* samples = waves[voice]->samples.data();
            const double step = static_cast<double>(waves[voice]->rate) / Mixer::Rate;
            // Starts again at 0 when the frame might read past the end. The test allows one sample
            // per output sample plus the neighbour at index + 1, so it holds only while step is at
            // most 1.
            double position = positions[voice] + FrameSamples + 1 < waves[voice]->samples.size() ? positions[voice] : 0;

            for (float& sum : output) {
                const int index = static_cast<int>(position);
                // Position 10.25 takes three quarters of sample 10 and one quarter of sample 11.
                const float fraction = static_cast<float>(position - index);
                sum += 0.01f * (samples[index] + (samples[index + 1] - samples[index]) * fraction);
                position += step;
            }
            positions[voice] = position;
        }
        benchmark::DoNotOptimize(output.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(PlainResampleAndAdd)->Unit(benchmark::kMicrosecond);
