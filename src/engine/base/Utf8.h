#pragma once

#include <string>
#include <string_view>

namespace engine {

// Takes the next character off a text that is not empty. What is not valid UTF-8 reads as U+FFFD.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

// The same text with U+FFFD in place of what is not valid.
std::string ValidUtf8(std::string_view text);

}
