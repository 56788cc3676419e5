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

extern const Key BuildKey; // given or made up when the build was configured

// ChaCha20, in place; a second time gives the plain bytes back. `position` is that of the first byte in the whole text,
// so any part can be treated by itself. Texts under one key need different nonces to hide what they share.
void Encipher(std::span<uint8_t> bytes, uint64_t position, const Key& key = BuildKey, uint64_t nonce = 0);
Key KeyFrom(std::span<const uint8_t> text); // of any length

Md5 Digest(std::initializer_list<std::span<const uint8_t>> pieces);
std::string Hex(const Md5& digest);

}
