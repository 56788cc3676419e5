#include "ToneWriter.h"

#include "engine/base/Json.h"
#include "engine/base/Numbers.h"
#include "engine/scene/Random.h"

#include <numbers>
#include <span>
#include <sstream>

namespace morvane {

namespace {

constexpr double LongestTune = 600; // Seconds.
constexpr int HighestRate = 192000;
constexpr double Turn = 2 * std::numbers::pi;

// One period of a wave, for a phase from 0 to 1. Noise has none.
using Shape = double (*)(double phase);
const std::map<std::string, Shape> Shapes = {
    {"sine", [](double phase) { return std::sin(Turn * phase); }},
    {"triangle", [](double phase) { return 4 * std::abs(phase - 0.5) - 1; }},
    {"square", [](double phase) { return phase < 0.5 ? 1.0 : -1.0; }},
    {"saw", [](double phase) { return 2 * phase - 1; }},
    {"noise", nullptr},
};

// In hertz, with A4 at 440; 0 for a rest.
std::optional<double> PitchOf(std::string_view name) {
    if (name == "-") return 0;

    constexpr std::string_view Scale = "C D EF G A B";
    const size_t semitone = name.size() < 2 ? Scale.npos : Scale.find(name[0]);
    if (semitone == Scale.npos) return {};

    const int accidental = name[1] == '#' ? 1 : name[1] == 'b' ? -1 : 0;
    const std::optional<int> octave = ParseNumber<int>(name.substr(accidental ? 2 : 1));
    if (!octave || *octave < 0 || *octave > 9) return {};
    return 440 * std::exp2(*octave - 4 + (static_cast<int>(semitone) + accidental - 9) / 12.0);
}

void AddNote(const ToneWriter::Part& part, Shape shape, double pitch, int rate, std::span<float> samples) {
    engine::Random random;
    const double smoothing = 1 - std::exp(-Turn * pitch / rate), seconds = static_cast<double>(samples.size()) / rate;
    double noise = 0;

    for (size_t i = 0; i < samples.size(); ++i) {
        const double time = static_cast<double>(i) / rate;
        double level = part.volume * std::exp(-part.decay * time);
        if (time < part.attack) level *= time / part.attack;
        if (seconds - time < part.release) level *= (seconds - time) / part.release;

        if (!shape) noise += (random.Range(-1.0f, 1.0f) - noise) * smoothing;
        samples[i] += static_cast<float>(level * (shape ? shape(std::fmod(time * pitch, 1.0)) : noise));
    }
}

}

std::string ToneWriter::AddPart(const Part& part, std::vector<float>& samples) const {
    auto shape = Shapes.find(part.wave);
    if (shape == Shapes.end()) return "unknown wave '" + part.wave + "'";

    std::istringstream notes(part.notes);
    double time = 0;
    for (std::string note; notes >> note;) {
        const size_t colon = note.find(':');
        const std::optional<double> pitch = PitchOf(note.substr(0, colon));
        const double beats = colon == note.npos ? 1 : ParseNumber<double>(note.substr(colon + 1)).value_or(0);
        if (!pitch || !(beats > 0)) return "'" + note + "' is not a note";

        const size_t first = std::llround(time * rate);
        time += beats * 60 / tempo;
        if (!(time <= LongestTune)) return "the tune is too long";

        const size_t end = std::llround(time * rate);
        if (samples.size() < end) samples.resize(end);
        if (*pitch > 0) AddNote(part, shape->second, *pitch, rate, std::span(samples).subspan(first, end - first));
    }
    return {};
}

std::string ToneWriter::Render(std::string_view json, Waveform& wave, const std::string& origin) {
    ToneWriter tune;
    if (std::string error = FromJson(json, tune, {origin}); !error.empty()) return error;
    if (tune.rate < 1 || tune.rate > HighestRate || !(tune.tempo > 0)) return "the rate or the tempo is out of range";

    wave = {tune.rate, {}};
    for (const Part& part : tune.parts)
        if (std::string error = tune.AddPart(part, wave.samples); !error.empty()) return error;
    return wave.samples.empty() ? "the tune has no notes" : "";
}

}
