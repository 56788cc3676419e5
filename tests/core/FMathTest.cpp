/*
 * Checks the table-driven trigonometry, the integer square roots and the small helpers of FMath.
 * Checksums fix the contents of the lookup tables, sweeps bound the error against the double
 * functions of the standard library, and rows of exact raw values record what the tables give at
 * their edges. The square roots must be exact, so they are tried on squares and on their direct
 * neighbours. Fixed seeds make the random inputs repeat from run to run.
 */
#include "core/FVector.h"
#include "Print.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;

namespace {
template<class Table> uint64_t Checksum(const Table& table) {
    // This is the 64-bit FNV-1a hash. It takes the bytes by shifting, lowest first, so the byte
    // order of the machine doesn't matter.
    uint64_t hash = 14695981039346656037u;
    for (int32_t element : table)
        for (int shift = 0; shift < 32; shift += 8) hash = (hash ^ (element >> shift & 255)) * 1099511628211u;
    return hash;
}
}

TEST_CASE("the lookup tables are the same with every compiler") {
    CHECK(Checksum(LUTSin::table) == 0xe13db41d39119653);
    CHECK(Checksum(LUTCos::table) == 0xbd4803ac853ae55a);
    CHECK(Checksum(LUTAsin::table) == 0x1bd0a38f12bf5fc2);
    CHECK(Checksum(LUTAcos::table) == 0x7f70dd784fc08d68);
    CHECK(Checksum(LUTAtan2::_startIdx) == 0xc04b786ad0e84e30);
    CHECK(Checksum(LUTAtan2::_arySize) == 0xb28f4244f8cba484);
    CHECK(Checksum(LUTAtan2::_tblTbl) == 0x18bed6d7bc3422e8);
}

TEST_CASE("fixed-point trigonometry stays close to that of double") {
    auto error = [](FFloat found, double exact) { return std::abs(found._val / 10000.0 - exact); };
    for (int64_t raw = -100000; raw <= 100000; raw += 7) {
        FFloat angle = FFloat::Raw(raw), s, c;
        FMath::SinCos(s, c, angle);
        CAPTURE(raw);
        REQUIRE(s == FMath::Sin(angle));
        REQUIRE(c == FMath::Cos(angle));
        REQUIRE(error(s, std::sin(raw / 10000.0)) < 0.0017);
        REQUIRE(error(c, std::cos(raw / 10000.0)) < 0.0017);
        // Arcsine and arccosine exist only from -1 to 1. Their bound is about ten times wider
        // because both curves become infinitely steep at the ends.
        if (raw >= -10000 && raw <= 10000) {
            REQUIRE(error(FMath::Asin(angle), std::asin(raw / 10000.0)) < 0.0177);
            REQUIRE(error(FMath::Acos(angle), std::acos(raw / 10000.0)) < 0.0177);
        }
    }
    std::mt19937_64 random(2);
    for (int i = 0; i < 100000; ++i) {
        int64_t y = static_cast<int32_t>(random()), x = static_cast<int32_t>(random());
        CAPTURE(y);
        CAPTURE(x);
        REQUIRE(error(FMath::Atan2(y, x), std::atan2(y, x)) < 0.0013);
    }
}

TEST_CASE("fixed-point angles at the edges of the tables") {
    using namespace FMath;
    struct Row {
        FFloat found;
        int64_t raw;
    };
    // These are the exact outputs, errors included: Sin(PI) gives 8 while Sin(-PI) gives 0. Asin
    // and Acos clamp arguments beyond 1, so Asin(2) equals Asin(1).
    for (auto [found, raw] : {Row{Sin(PI), 8}, {Cos(PI), -9999}, {Sin(-PI), 0}, {Cos(-PI), -10000}, {Sin(PIHalf), 9999},
             {Cos(PIHalf), 8}, {Sin(-PIHalf), -10000}, {Cos(-PIHalf), 0}, {Sin(PIQuad), 7064}, {Cos(PIQuad), 7077},
             {Sin(PI2), 0}, {Sin(PI2 + PIHalf), 9999}, {Asin(1), 15707}, {Asin(2), 15707}, {Acos(0), 15707},
             {Acos(-3), 31415}, {Asin(FFloat::MinValue), -15707}, {Asin(FFloat::Raw(-4)), 0}, {Atan2(1, 1), 7853},
             {Atan2(1, -1), 23559}, {Atan2(-1, -1), -23559}, {Atan2(2, 1), 11071}, {Atan2(1, 2), 4635},
             {Atan2(1, 0), 15707}, {Atan2(-3, 0), -15707}, {Atan2(0, -5), 31415}, {Atan2(0, 0), 0},
             {Atan2(FFloat::Raw(1), 5000), -1}, {LutATan(FFloat::Raw(9999)), 15707}, {LutATan(1000), 15707}})
        CHECK(found._val == raw);
    // Atan2 stays accurate for large arguments.
    for (int64_t y : {INT64_MIN, INT64_MIN + 1, INT64_MAX, int64_t(-1), int64_t(1)})
        for (int64_t x : {INT64_MIN, INT64_MIN + 1, INT64_MAX, int64_t(-1), int64_t(1)}) CHECK(Abs(Atan2(y, x)) <= PI);
}

TEST_CASE("square roots are exact around every kind of square") {
    // The roots sit at limits: 65535 is the largest whose square fits 32 bits, 94906265 the
    // largest whose square stays below 2^53, where double stops holding every integer, 3037000499
    // the largest for int64_t and 4294967295 the largest for uint64_t.
    std::vector<uint64_t> roots{1, 2, 3, 65535, 65536, 67108864, 67108865, 94906265, 94906266, 3037000499, 4294967295};
    std::mt19937_64 random(3);
    // The shift by 0 to 31 bits gives small roots their share, and the minimum of 1 keeps square -
    // 1 from wrapping below zero.
    for (int i = 0; i < 100000; ++i) roots.push_back(std::max<uint64_t>(static_cast<uint32_t>(random()) >> i % 32, 1));
    for (uint64_t root : roots) {
        uint64_t square = root * root;
        CAPTURE(root);
        REQUIRE(FMath::Sqrt64(square) == root);
        REQUIRE(FMath::Sqrt64(square - 1) == root - 1);
        // For the root 4294967295 this sum is 2^64 - 1, which just fits.
        REQUIRE(FMath::Sqrt64(square + 2 * root) == root); // the last before the next square
        if (root <= 3037000499) {
            REQUIRE(FMath::Sqrt(static_cast<int64_t>(square)) == static_cast<int64_t>(root));
            REQUIRE(FMath::Sqrt(static_cast<int64_t>(square - 1)) == static_cast<int64_t>(root - 1));
        }
        if (root < 65536) REQUIRE(FMath::Sqrt32(static_cast<uint32_t>(square - 1)) == root - 1);
    }
    CHECK(FMath::Sqrt(INT64_MAX) == 3037000499);
    CHECK(FMath::Sqrt(int64_t(-7)) == 0);
    CHECK(FMath::Sqrt(-7) == 0);
    CHECK(FMath::Sqrt(FFloat(2)) == FFloat::Raw(14142));
    CHECK(FMath::Sqrt(FFloat::Raw(1)) == FFloat::Raw(100));
    CHECK(FMath::Sqrt(FFloat(-4)) == 0);
    CHECK(FMath::Sqrt(FFloat::Raw(INT64_MIN + 1)) == 0); // though its full product wraps to a positive number
}

TEST_CASE("fixed-point values are interpolated and clamped") {
    using namespace FMath;
    // The raw step of 3000000000 less 2^32 is -1294967296.
    CHECK(FMath::Lerp(0, 300000, 1) == FFloat::Raw(-1294967296)); // steps are cut to 32 bits
    CHECK(FMath::Lerp(1, 3, 2) == 5);
    CHECK(InverseLerp(1, 1, 5) == 0);
    CHECK(InverseLerp(0, 2, 3) == 1);
    CHECK(InverseLerp(0, 2, -1) == 0);
    CHECK(InverseLerp(2, 0, 0.5f) == 0.75f);
    // With the limits swapped, the lower one is tested first and returned without a look at the
    // upper one, so 5 gives 10.
    CHECK(Clamp(5, 10, 0) == 10);
    CHECK(Clamp(20, 10, 0) == 0);
    CHECK(Clamp(FFloat(0.5f), 0, 1) == 0.5f);
    CHECK(Min(FFloat(1), 0.5f) == 0.5f);
    CHECK(Max(std::vector<FFloat>{1, 3, 2}) == 3);
    CHECK(Min(std::vector<int>()) == 0);
}

TEST_CASE("integers round up to powers of two") {
    CHECK(FMath::RoundPowOfTwo(0u) == 1);
    CHECK(FMath::RoundPowOfTwo(5u) == 8);
    CHECK(FMath::RoundPowOfTwo(1u << 31) == 1u << 31);
    CHECK(FMath::RoundPowOfTwo((1u << 31) + 1) == 0);
    CHECK(FMath::CeilPowerOfTwo(0) == 0);
    CHECK(FMath::CeilPowerOfTwo(5) == 8);
    CHECK(FMath::IsPowerOfTwo(0));
    CHECK(!FMath::IsPowerOfTwo(6));
}
