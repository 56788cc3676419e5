/*
 * Checks that ValidUtf8 repairs broken input and that AppendCharacter and TakeCharacter are
 * inverses.
 */
#include "engine/base/Utf8.h"

#include <doctest/doctest.h>

using namespace engine;

TEST_CASE("utf8: invalid sequences are replaced by U+FFFD") {
    struct Row {
        std::string_view given, valid;
    };
    // A sequence cut short becomes one U+FFFD, but an overlong form, a surrogate or a value above
    // U+10FFFF becomes one per byte.
    for (auto [given, valid] : {Row{"plain", "plain"}, {"\xc3\xa9\xe4\xb8\xad\xf0\x9f\x98\x80", "é中😀"},
             {"a\xff"
              "b",
                 "a\ufffdb"},
             {"\xe4\xb8", "\ufffd"}, {"\xc0\xaf", "\ufffd\ufffd"}, {"\xed\xa0\x80", "\ufffd\ufffd\ufffd"},
             {"\xf4\x90\x80\x80", "\ufffd\ufffd\ufffd\ufffd"}, {"\x80x", "\ufffdx"}})
        CHECK(ValidUtf8(given) == valid);
}

TEST_CASE("utf8: every code point survives a round trip") {
    for (char32_t character = 1; character < 0x110000; ++character) {
        // Surrogates are skipped because UTF-8 cannot encode them.
        if (character >= 0xd800 && character < 0xe000) continue;
        std::string text;
        AppendCharacter(text, character);
        std::string_view rest = text;
        REQUIRE(TakeCharacter(rest) == character);
        REQUIRE(rest.empty());
    }
}
