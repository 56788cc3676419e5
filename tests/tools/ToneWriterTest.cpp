/*
 * Renders tunes from JSON text, measures their pitch in the samples, and checks that faulty notes
 * give an error text instead of an empty string.
 */
#include "ToneWriter.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("tunes: notes have their pitch and length") {
    Waveform wave;
    REQUIRE(ToneWriter::Render(R"({"rate": 8000, "tempo": 120, "parts": [{"notes": "A4:2 -:2 C#5:2 Bb2:2"}]})", wave) ==
        "");
    REQUIRE(wave.Seconds() == 4);

    // At tempo 120 two beats last one second, so each of the four notes fills 8000 samples.
    const int hertz[] = {440, 0, 554, 117};
    for (int second = 0; second < 4; ++second) {
        int periods = 0;
        // Starting one sample late keeps samples[i - 1] inside the same note.
        for (int i = second * 8000 + 1; i < (second + 1) * 8000; ++i)
            periods += wave.samples[i - 1] <= 0 && wave.samples[i] > 0;
        CHECK(std::abs(periods - hertz[second]) <= 1);
    }
}

TEST_CASE("tunes: mistakes are errors") {
    for (std::string part : {R"("notes": "H4")", R"("notes": "C")", R"("notes": "C4:0")", R"("notes": "C4:x")",
             R"("notes": "C4:1e9")", R"("notes": "")", R"("notes": "C4", "wave": "flute")"}) {
        CAPTURE(part);
        Waveform wave;
        CHECK(ToneWriter::Render(R"({"parts": [{)" + part + "}]}", wave) != "");
    }
}
