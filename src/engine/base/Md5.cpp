/*
 * Computes an MD5 digest with OpenSSL and spells it in hexadecimal, high half of each byte first:
 * 0xAF becomes "af".
 */
#include "engine/base/Md5.h"

#include <cstdlib>
#include <openssl/evp.h>

namespace engine {

std::string Md5Hex(std::span<const uint8_t> bytes) {
    uint8_t digest[16];
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, nullptr, EVP_md5(), nullptr)) std::abort(); // Out of memory.

    constexpr char Digits[] = "0123456789abcdef";
    std::string text;
    for (uint8_t byte : digest) text += {Digits[byte >> 4], Digits[byte & 15]};
    return text;
}

}
