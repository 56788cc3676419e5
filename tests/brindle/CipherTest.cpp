/*
 * Checks the cipher, LZ4 and MD5 behind GameDelegate against results known from elsewhere. The raw
 * encrypt function is imported to compare its keystream with published bytes. The wrapper is then
 * tested for what package reading relies on: a stretch of a buffer can be deciphered without the
 * bytes in front of it, and ranges outside the buffer are refused.
 */
#include "brindle/Brindle.h"
#include "startup/native/GameDelegate.h"
#include "startup/native/NativeLibrary.h"

#include <doctest/doctest.h>
#include <lz4.h>
#include <numeric>
#include <vector>

namespace morvane {

IMPORT(Brindle_EncryptBuffer)

static std::vector<uint8_t> Counting(size_t size) {
    std::vector<uint8_t> bytes(size);
    // The counter is one byte wide, so it wraps: byte 255 is 255 and byte 256 is 0 again.
    std::iota(bytes.begin(), bytes.end(), uint8_t());
    return bytes;
}

TEST_CASE("cipher: matches the published ChaCha20 keystream") {
    const uint32_t keys[8] = {};
    // The cipher XORs its keystream into the buffer, so enciphering zeros leaves the bare
    // keystream.
    std::vector<uint8_t> zeros(32);
    REQUIRE(Brindle_EncryptBuffer(zeros.data(), 32, keys, 1));
    const std::vector<uint8_t> expected = {0x76, 0xb8, 0xe0, 0xad, 0xa0, 0xf1, 0x3d, 0x90, 0x40, 0x5d, 0x6a, 0xe5, 0x53,
        0x86, 0xbd, 0x28, 0xbd, 0xd2, 0x19, 0xb8, 0xa0, 0x8d, 0xed, 0x1a, 0xa8, 0x36, 0xef, 0xcc, 0x8b, 0x77, 0x0d,
        0xc7};
    CHECK(zeros == expected);
}

TEST_CASE("cipher: any range can be deciphered on its own") {
    const std::vector<uint8_t> plain = Counting(300), key = {1, 2, 3};
    for (std::span<const uint8_t> keys : {std::span<const uint8_t>(), std::span<const uint8_t>(key)}) {
        std::vector<uint8_t> whole = plain;
        REQUIRE(GameDelegate::EncryptBuffer1(whole, 0, 300, keys));
        for (int begin = 0; begin < 300; begin += 7)
            for (int end = begin; end <= 300; end += 31) {
                std::vector<uint8_t> part = whole;
                REQUIRE(GameDelegate::DecodeBuffer1(part, begin, end - begin, keys));
                for (int i = 0; i < 300; ++i) REQUIRE(part[i] == (i >= begin && i < end ? plain : whole)[i]);
            }
        // 1 + 300 passes the end of the 300 bytes by one.
        CHECK(!GameDelegate::DecodeBuffer1(whole, 1, 300, keys));
        CHECK(!GameDelegate::DecodeBuffer1(whole, -1, 1, keys));
    }
}

TEST_CASE("cipher: the bytes after the last full block can stay plain") {
    std::vector<uint8_t> bytes = Counting(100);
    REQUIRE(GameDelegate::EncryptBuffer(bytes, 0));
    // 100 bytes hold one full block of 64, so the other 36 stay as they were.
    CHECK(std::equal(bytes.begin() + 64, bytes.end(), Counting(100).begin() + 64));
    CHECK(!std::equal(bytes.begin(), bytes.begin() + 64, Counting(64).begin()));
    REQUIRE(GameDelegate::DecodeBuffer(bytes, 0));
    CHECK(bytes == Counting(100));
}

TEST_CASE("LZ4 and MD5 match their references, and LZ4 rejects bad sizes") {
    std::vector<uint8_t> plain(1000, 'x'), packed(LZ4_compressBound(1000)), unpacked(1000);
    packed.resize(LZ4_compress_default(reinterpret_cast<char*>(plain.data()), reinterpret_cast<char*>(packed.data()),
        1000, static_cast<int>(packed.size())));
    CHECK(GameDelegate::DecompressLZ4(packed, unpacked) == 1000);
    CHECK(unpacked == plain);
    // One byte too little room, then one byte of input missing: both must give a negative result
    // instead of a partial one.
    CHECK(GameDelegate::DecompressLZ4(packed, std::span(unpacked).first(999)) < 0);
    CHECK(GameDelegate::DecompressLZ4(std::span(packed).first(packed.size() - 1), unpacked) < 0);

    const uint8_t text[] = {'a', 'b', 'c'};
    CHECK(GameDelegate::Md5(text) == "900150983cd24fb0d6963f7d28e17f72");
    CHECK(GameDelegate::Md5({}) == "d41d8cd98f00b204e9800998ecf8427e");
}

}
