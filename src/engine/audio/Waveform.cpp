/*
 * Decodes WAV and Ogg bytes to mono samples through libsndfile, and writes samples as a 16-bit WAV
 * file. FromBytes checks the file's signature, opens the bytes through the callbacks of MemoryFile
 * and lets ReadAsMono collect the samples. Errors are returned as text, and an empty text means
 * success.
 */
#include "engine/audio/Waveform.h"

#include "engine/base/Numbers.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <numeric>
#include <sndfile.h>

namespace engine {

namespace {

constexpr int HighestSampleRate = 384000;
constexpr size_t MostClipSamples = size_t{1} << 26; // 23 minutes at 48 kHz: a small Ogg file can decode to gigabytes
constexpr int FramesPerRead = 4096;

// Presents bytes in memory to libsndfile as a file.
struct MemoryFile {
    std::string_view bytes;
    sf_count_t position = 0;

    static MemoryFile& Of(void* file) { return *static_cast<MemoryFile*>(file); }
    static sf_count_t Length(void* file) { return static_cast<sf_count_t>(Of(file).bytes.size()); }
    static sf_count_t Tell(void* file) { return Of(file).position; }

    static sf_count_t Seek(sf_count_t offset, int from, void* file) {
        sf_count_t origin = from == SEEK_SET ? 0 : from == SEEK_CUR ? Tell(file) : Length(file);
        // Keeps the position from 0 to the length: in a file of 100 bytes, seeking 10 past the end
        // stays at 100.
        Of(file).position = origin + std::clamp(offset, -origin, Length(file) - origin);
        return Tell(file);
    }

    static sf_count_t Read(void* target, sf_count_t count, void* file) {
        // Returns fewer bytes than asked for near the end, and 0 at the end.
        count = std::clamp<sf_count_t>(count, 0, Length(file) - Tell(file));
        std::memcpy(target, Of(file).bytes.data() + Tell(file), count);
        Of(file).position += count;
        return count;
    }
};

// Reads in pieces until the data ends, since the length in the header may be wrong.
std::string ReadAsMono(SNDFILE* file, int channels, std::vector<float>& samples) {
    std::vector<float> piece(FramesPerRead * channels);
    while (sf_count_t frames = sf_readf_float(file, piece.data(), FramesPerRead)) {
        if (frames < 0 || sf_error(file) != SF_ERR_NO_ERROR) return "damaged sound data";
        // Checked for each piece before it is added, so memory use stays bounded whatever length
        // the header claims.
        if (samples.size() + frames > MostClipSamples) return "the sound is too long";

        for (const float* frame = piece.data(); frames > 0; --frames, frame += channels) {
            // A stereo frame of 0.5 and -0.1 becomes 0.2.
            float sample = std::accumulate(frame, frame + channels, 0.0f) / channels;
            // One NaN or infinity would spoil the sum of all voices in the mixer.
            if (!std::isfinite(sample)) return "damaged sound data";
            samples.push_back(sample);
        }
    }
    return samples.empty() ? "the sound has no samples" : "";
}

// Appends the lowest byte first: 48000 in 4 bytes is 80 BB 00 00 in hexadecimal.
void AppendLittleEndian(std::string& bytes, uint32_t value, int size) {
    for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * i);
}

}

std::string Waveform::FromBytes(std::string_view bytes) {
    // libsndfile reads many more formats; only these two get as far as its parsers.
    if (!bytes.starts_with("RIFF") && !bytes.starts_with("OggS")) return "not a WAV or Ogg file";

    MemoryFile memory{bytes};
    // The null is the write callback, which a file opened for reading does not need.
    SF_VIRTUAL_IO access{MemoryFile::Length, MemoryFile::Seek, MemoryFile::Read, nullptr, MemoryFile::Tell};
    SF_INFO info{};
    // Declared after memory and access, so that it is closed before they are destroyed.
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open_virtual(&access, SFM_READ, &info, &memory), sf_close);
    if (!file) return std::string("damaged sound file: ") + sf_strerror(nullptr);
    if (info.samplerate < 1 || info.samplerate > HighestSampleRate) return "unsupported sample rate";

    // Decoded aside, so that a failure leaves the rate and samples of this waveform unchanged.
    std::vector<float> decoded;
    if (std::string error = ReadAsMono(file.get(), info.channels, decoded); !error.empty()) return error;

    rate = info.samplerate;
    samples = std::move(decoded);
    return {};
}

std::string Waveform::ToWav() const {
    // HeaderRest counts what follows the size field before the samples: 4 bytes for WAVE, 8 + 16
    // for the format chunk and 8 for the head of the data chunk.
    constexpr uint32_t SampleSize = 2, FormatSize = 16, HeaderRest = 36, Pcm = 1, Channels = 1;
    const uint32_t dataSize = static_cast<uint32_t>(samples.size()) * SampleSize;

    std::string wav = "RIFF";
    // One second at 48 kHz has 96000 bytes of samples, so 96036 is written here.
    AppendLittleEndian(wav, HeaderRest + dataSize, 4);
    wav += "WAVEfmt ";
    AppendLittleEndian(wav, FormatSize, 4);
    AppendLittleEndian(wav, Pcm, 2);
    AppendLittleEndian(wav, Channels, 2);
    AppendLittleEndian(wav, rate, 4);
    AppendLittleEndian(wav, rate * SampleSize, 4);
    AppendLittleEndian(wav, SampleSize, 2);
    AppendLittleEndian(wav, SampleSize * 8, 2);

    wav += "data";
    AppendLittleEndian(wav, dataSize, 4);
    // 0.5 becomes 16384. 1.0 gives 32768, one more than 16 bits can hold, and is clipped to 32767.
    for (float sample : samples) AppendLittleEndian(wav, ToInteger<int16_t>(std::round(sample * 32768)), SampleSize);
    return wav;
}

}
