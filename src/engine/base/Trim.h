#pragma once

#include <string_view>

namespace engine {

inline constexpr std::string_view Whitespace = " \t\r\n\v\f";

// Returns the part of `text` between its leading and its trailing whitespace.
constexpr std::string_view Trim(std::string_view text) {
    const size_t first = text.find_first_not_of(Whitespace);
    return first == text.npos ? text.substr(0, 0) : text.substr(first, text.find_last_not_of(Whitespace) + 1 - first);
}

}
