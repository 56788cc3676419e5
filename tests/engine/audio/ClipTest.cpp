/*
 * Compares what Waveform decodes and the mixer plays with values computed by formula. EncodeTone
 * lets libsndfile write a known tone, FromBytes decodes it, a Voice plays it, and theMixer.Step
 * appends the result to recording.samples. The mixer is shared by the tests, so a recording is
 * cleared before each playback. Damaged files are decoded as well, while the size of the
 * allocations is watched.
 */
#include "Allocations.h"
#include "engine/audio/Mixer.h"
#include "engine/audio/Voice.h"
#include "engine/base/Paths.h"
#include "engine/scene/Random.h"
#include "TempFolder.h"

#include <cmath>
#include <doctest/doctest.h>
#include <numbers>
#include <sndfile.h>

using namespace engine;

// libsndfile itself loses a few kilobytes when it rejects a damaged Ogg header.
extern "C" const char* __lsan_default_suppressions() { return "leak:vorbis_info_init"; }

namespace {

constexpr double Pitch = 440;

// A tone of amplitude 0.5, encoded by libsndfile. In stereo the channels have 0.75 and 0.25.
std::string EncodeTone(int format, int rate, int channels, double seconds) {
    std::vector<float> frames;
    for (int i = 0; i < std::lround(rate * seconds); ++i) {
        float sample = std::sin(2 * std::numbers::pi * Pitch * i / rate);
        if (channels == 1) frames.push_back(0.5f * sample);
        else frames.insert(frames.end(), {0.75f * sample, 0.25f * sample});
    }

    TempFolder folder;
    SF_INFO info{0, rate, channels, format, 0, 0};
    SNDFILE* file = sf_open((folder / "tone").c_str(), SFM_WRITE, &info);
    REQUIRE(file);
    // This function counts single samples, not frames, so the size of the vector is right for
    // stereo too.
    sf_write_float(file, frames.data(), frames.size());
    // Closing finishes the file, so it has to happen before the bytes are read back.
    sf_close(file);

    std::string bytes;
    REQUIRE(ReadFile(folder / "tone", bytes));
    return bytes;
}

constexpr int Wav = SF_FORMAT_WAV | SF_FORMAT_PCM_16, Ogg = SF_FORMAT_OGG | SF_FORMAT_VORBIS;

}

TEST_CASE("clips: pitch, level and length survive decoding and resampling") {
    struct Case {
        int format, rate, channels;
        double tolerance;
    };
    for (Case test :
        {Case{Wav, 22050, 2, 0.002}, {Wav, 48000, 1, 0.0001}, {Wav, 96000, 1, 0.0001}, {Ogg, 44100, 2, 0.02}}) {
        CAPTURE(test.rate);
        auto wave = std::make_shared<Waveform>();
        REQUIRE(wave->FromBytes(EncodeTone(test.format, test.rate, test.channels, 0.5)) == "");
        CHECK(wave->Seconds() == 0.5);

        theMixer.isRecording = true;
        theMixer.recording.samples.clear();
        Voice voice;
        voice.Play(wave);
        int frames = 0;
        // Half a second in steps of 0.02 seconds takes 25 steps, so the voice has to end exactly
        // with its last sample.
        for (; voice.IsActive(); ++frames) theMixer.Step(0.02);
        CHECK(frames == 25);

        double worst = 0;
        // The tone fills 24000 samples at the mixer's 48000 a second, so this range leaves out
        // 1000 at either end.
        for (int i = 1000; i < 23000; ++i) { // Ogg smears the two ends
            // Stereo channels of 0.75 and 0.25 average to 0.5, so one formula serves mono and
            // stereo.
            double expected = 0.5 * std::sin(2 * std::numbers::pi * Pitch * i / Mixer::Rate);
            worst = std::max(worst, std::abs(theMixer.recording.samples.at(i) - expected));
        }
        CHECK(worst < test.tolerance);
    }
}

TEST_CASE("mixer: loops wrap without a seam, at frame lengths that are a fractional number of samples") {
    // The rates lie below and far above the mixer's. At 200000 one output sample advances by more
    // than four source samples, which is more than the whole clip of three, and the clip of a
    // single sample has only itself as neighbour.
    for (const Waveform& wave :
        {Waveform{7001, {0.1f, -0.4f, 0.9f, 0.3f, -1}}, {200000, {0.5f, -0.5f, 0.25f}}, {8000, {0.5f}}}) {
        CAPTURE(wave.rate);
        theMixer.isRecording = true;
        theMixer.recording.samples.clear();
        Voice voice;
        voice.loops = true;
        voice.Play(std::make_shared<Waveform>(wave));
        // A step covers 48000 / 700 = 68.57 samples. The fractions have to be carried over for 70
        // steps to give exactly 4800.
        for (int frame = 0; frame < 70; ++frame) theMixer.Step(1 / 700.0);
        REQUIRE(theMixer.recording.samples.size() == 4800);

        double worst = 0;
        for (size_t i = 0; i < 4800; ++i) {
            double position = static_cast<double>(i) * wave.rate / Mixer::Rate;
            size_t index = static_cast<size_t>(position), count = wave.samples.size();
            // Interpolates between two neighbours, where the last sample is followed by the first.
            // At rate 7001, output sample 34 lies at position 4.959, so it blends samples 4 and 0
            // of the five.
            double expected =
                std::lerp(wave.samples[index % count], wave.samples[(index + 1) % count], position - index);
            worst = std::max(worst, std::abs(theMixer.recording.samples[i] - expected));
        }
        CHECK(worst < 1e-5);
    }
}

TEST_CASE("clips: a written WAV reads back, clipped to the range") {
    Waveform read;
    REQUIRE(read.FromBytes(Waveform{11025, {0, 0.5f, -0.25f, -3, 3}}.ToWav()) == "");
    CHECK(read.rate == 11025);
    // 16-bit samples reach from -1 to 32767 / 32768, so -3 and 3 end at those limits. The other
    // values are exact multiples of 1 / 32768 and come back unchanged.
    CHECK(read.samples == std::vector<float>{0, 0.5f, -0.25f, -1, 32767 / 32768.0f});
}

TEST_CASE("clips: cut or damaged files give an error or finite samples, and never a huge allocation") {
    Waveform wave;
    CHECK(wave.FromBytes("") != "");
    CHECK(wave.FromBytes("RIFF and then nothing of use") != "");
    // A well-formed WAV without any samples counts as an error too.
    CHECK(wave.FromBytes(Waveform().ToWav()) != "");

    Random random;
    for (int format : {Wav, SF_FORMAT_WAV | SF_FORMAT_FLOAT, Ogg}) {
        const std::string good = EncodeTone(format, 8000, 1, 0.02);
        std::vector<std::string> files;
        for (size_t size = 0; size < good.size(); size += format == Ogg ? 13 : 1) files.push_back(good.substr(0, size));
        // The first four bytes are spared, so the file is still recognised by its signature. Odd
        // rounds aim at the start, where the headers are, and even rounds at the whole file.
        for (int i = 0; i < 200; ++i) {
            files.push_back(good);
            for (int hit = 0; hit < 3; ++hit)
                files.back()[random.Range(4, i % 2 ? 60 : int(good.size()))] = char(random.Next());
        }

        for (const std::string& file : files) {
            std::string error;
            // A damaged length field may claim gigabytes, which must not be allocated on its word.
            CHECK(WatchAllocations([&] { error = wave.FromBytes(file); }).largest < 20'000'000);
            // Damage can go unnoticed, for example within the samples. Then the result must still
            // be usable, which matters most for the float format, where random bits can form a NaN
            // or an infinity.
            if (!error.empty()) continue;
            CHECK(!wave.samples.empty());
            CHECK(std::ranges::all_of(wave.samples, [](float sample) { return std::isfinite(sample); }));
        }
    }
}
