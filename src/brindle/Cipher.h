#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>

namespace brindle {

using Key = std::array<uint8_t, 32>;
using Md5 = std::array<uint8_t, 16>;

extern const Key BuildKey; // Set when the build is configured.

// Applies ChaCha20 in place; applying it again restores the bytes. `position` is the offset of the first byte in the
// whole message, so any range can be processed on its own. Messages under one key need different nonces.
void Encipher(std::span<uint8_t> bytes, uint64_t position, const Key& key = BuildKey, uint64_t nonce = 0);
Key KeyFrom(std::span<const uint8_t> text); // Derives a key from bytes of any length.

Md5 Digest(std::initializer_list<std::span<const uint8_t>> pieces);
std::string Hex(const Md5& digest);

}
