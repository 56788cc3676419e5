/*
 * Decodes and encodes UTF-8 one code point at a time. ValidUtf8 chains the two directions, so
 * whatever fails to decode is encoded again as U+FFFD. Pure ASCII is copied without decoding.
 */
#include "engine/base/Utf8.h"

#include <algorithm>
#include <cstdint>

namespace engine {

char32_t TakeCharacter(std::string_view& text) {
    auto lead = static_cast<uint8_t>(text[0]);
    // Length 0 marks a byte that can't start a character. As `taken` is at least 1, that byte is
    // consumed alone and gives U+FFFD.
    size_t length = lead < 0x80 ? 1 : lead < 0xc2 ? 0 : lead < 0xe0 ? 2 : lead < 0xf0 ? 3 : lead < 0xf5 ? 4 : 0;
    char32_t character = length == 1 ? lead : lead & (0x7f >> length);

    // The range of the second byte rules out overlong forms, surrogates and values above U+10FFFF.
    uint8_t low = lead == 0xe0 ? 0xa0 : lead == 0xf0 ? 0x90 : 0x80;
    uint8_t high = lead == 0xed ? 0x9f : lead == 0xf4 ? 0x8f : 0xbf;

    size_t taken = 1;
    for (; taken < length && taken < text.size(); ++taken) {
        auto next = static_cast<uint8_t>(text[taken]);
        // The offending byte stays in the text: E2 82 41 gives one U+FFFD for two bytes, then "A".
        if (next < low || next > high) break;
        low = 0x80;
        high = 0xbf;
        character = character << 6 | (next & 0x3f);
    }

    text.remove_prefix(taken);
    return taken == length ? character : 0xfffd;
}

void AppendCharacter(std::string& text, char32_t character) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }

    int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    // For U+20AC `more` is 2: 0xff00 >> 3 leaves the prefix E0, and 0x20AC >> 12 adds 2, which
    // makes E2.
    text += static_cast<char>((0xff00 >> (more + 1) & 0xff) | character >> 6 * more);
    while (more-- > 0) text += static_cast<char>(0x80 | (character >> 6 * more & 0x3f));
}

std::string ValidUtf8(std::string_view text) {
    if (std::all_of(text.begin(), text.end(), [](char c) { return !(c & 0x80); })) return std::string(text); // ASCII

    std::string valid;
    valid.reserve(text.size());
    while (!text.empty()) AppendCharacter(valid, TakeCharacter(text));
    return valid;
}

}
