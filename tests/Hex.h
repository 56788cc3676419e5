/*
 * Turns pairs of hexadecimal digits into bytes: "0A ff" gives 0x0A and 0xFF. Spaces may stand only
 * between pairs.
 */
#pragma once

#include <string>
#include <string_view>

// Decodes hexadecimal digits to bytes, skipping spaces.
inline std::string FromHex(std::string_view text) {
    std::string bytes;
    while (!text.empty()) {
        size_t length = text[0] == ' ' ? 1 : 2;
        if (length == 2) bytes += static_cast<char>(std::stoi(std::string(text.substr(0, 2)), nullptr, 16));
        text.remove_prefix(length);
    }
    return bytes;
}
