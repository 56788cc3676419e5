#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace engine {

// Views of the same memory as bytes or as characters. Nothing is copied.
inline std::span<const uint8_t> AsBytes(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
inline std::span<uint8_t> AsBytes(std::string& text) { return {reinterpret_cast<uint8_t*>(text.data()), text.size()}; }
inline std::string_view AsText(std::span<const uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}
