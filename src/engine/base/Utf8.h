#pragma once

#include <string>
#include <string_view>

namespace engine {

// Removes and returns the first code point of a non-empty string. Invalid UTF-8 decodes as U+FFFD.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

// Returns a copy with each invalid sequence replaced by U+FFFD.
std::string ValidUtf8(std::string_view text);

}
