#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Mono samples from -1 to 1: a decoded clip, or what the mixer recorded.
struct Waveform {
    int rate = 48000; // samples per second
    std::vector<float> samples;

    double Seconds() const { return static_cast<double>(samples.size()) / rate; }

    // Decodes a WAV or Ogg file and averages its channels. Returns an error message, empty on success.
    [[nodiscard]] std::string FromBytes(std::string_view bytes);
    // A 16-bit WAV file. Samples outside the range are clipped.
    std::string ToWav() const;
};

}
