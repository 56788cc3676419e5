#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace engine {

// Returns the MD5 digest of any number of bytes, as 32 lower-case hexadecimal digits. Safe on any thread.
std::string Md5Hex(std::span<const uint8_t> bytes);

}
