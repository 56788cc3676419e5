#pragma once

#include "core/Engine.h"
#include "engine/audio/Waveform.h"
#include "engine/base/Fields.h"

namespace morvane {

// Synthesizes a clip from notes written as JSON, the contents of a .tune file. docs/content.md has an example.
class ToneWriter {
public:
    struct Part {
        std::string wave = "sine"; // Or "triangle", "square", "saw", or "noise", which the note's pitch darkens.
        float volume = 0.3f;
        float attack = 0.005f, release = 0.01f; // Seconds of fading at the two ends of each note.
        float decay = 0;                        // How fast a note dies away, per second.
        std::string notes;                      // "C4 F#4:0.5 -:2" is one beat of C, half a beat of F sharp, a rest.
        FIELDS(wave, volume, attack, release, decay, notes)
    };

    int rate = 22050;
    float tempo = 60;        // Beats per minute.
    std::vector<Part> parts; // They play together; the longest sets the length.
    FIELDS(rate, tempo, parts)

    // Returns an error message, empty on success. Unknown keys are logged if there is an `origin`, the name of the
    // file.
    [[nodiscard]] static std::string Render(std::string_view json, Waveform& wave, const std::string& origin = {});

private:
    std::string AddPart(const Part& part, std::vector<float>& samples) const;
};

}
