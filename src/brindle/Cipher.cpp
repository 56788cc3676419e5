#include "brindle/Cipher.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <openssl/evp.h>

namespace brindle {

static constexpr char HexDigits[] = "0123456789abcdef";

static consteval Key ParseKey(const char* digits) {
    auto value = [](char c) { return c <= '9' ? c - '0' : (c | 32) - 'a' + 10; };
    Key key{};
    for (size_t i = 0; i < key.size(); ++i)
        key[i] = static_cast<uint8_t>(value(digits[2 * i]) * 16 + value(digits[2 * i + 1]));
    return key;
}
constinit const Key BuildKey = ParseKey(BRINDLE_KEY);

// These calls fail only when out of memory or with a broken libcrypto. Continuing would write wrong bytes.
static void Require(int isDone) {
    if (!isDone) std::abort();
}

void Encipher(std::span<uint8_t> bytes, uint64_t position, const Key& key, uint64_t nonce) {
    constexpr int BlockSize = 64;
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    const uint64_t counterAndNonce[] = {position / BlockSize, nonce};
    Require(EVP_EncryptInit_ex(
        context.get(), EVP_chacha20(), nullptr, key.data(), reinterpret_cast<const uint8_t*>(counterAndNonce)));

    // Advance the keystream to the position within the block.
    uint8_t skipped[BlockSize] = {};
    int written;
    Require(EVP_EncryptUpdate(context.get(), skipped, &written, skipped, static_cast<int>(position % BlockSize)));

    while (!bytes.empty()) {
        auto piece = bytes.first(std::min<size_t>(bytes.size(), 1 << 30));
        Require(EVP_EncryptUpdate(context.get(), piece.data(), &written, piece.data(), static_cast<int>(piece.size())));
        bytes = bytes.subspan(piece.size());
    }
}

template<size_t Size>
static std::array<uint8_t, Size> DigestWith(
    const EVP_MD* algorithm, std::initializer_list<std::span<const uint8_t>> pieces) {
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    Require(EVP_DigestInit_ex(context.get(), algorithm, nullptr));
    for (auto piece : pieces) Require(EVP_DigestUpdate(context.get(), piece.data(), piece.size()));

    std::array<uint8_t, Size> digest;
    Require(EVP_DigestFinal_ex(context.get(), digest.data(), nullptr));
    return digest;
}

Key KeyFrom(std::span<const uint8_t> text) { return DigestWith<32>(EVP_sha256(), {text}); }
Md5 Digest(std::initializer_list<std::span<const uint8_t>> pieces) { return DigestWith<16>(EVP_md5(), pieces); }

std::string Hex(const Md5& digest) {
    std::string text;
    for (uint8_t byte : digest) text.append({HexDigits[byte >> 4], HexDigits[byte & 15]});
    return text;
}

}
