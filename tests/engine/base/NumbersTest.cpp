/*
 * Tests the conversions between numbers and text and from floating point to integers, mostly at
 * their limits. Random values with fixed seeds, and so the same in each run, are checked against
 * the C library's strtod, strtof and snprintf. Tables cover rounding that differs from the C
 * library's and input that is refused.
 */
#include "engine/base/Numbers.h"

#include <cstdlib>
#include <cstring>
#include <doctest/doctest.h>
#include <random>

using namespace engine;

TEST_CASE("numbers: floats and doubles round-trip through text") {
    std::mt19937_64 random(1);
    for (int i = 0; i < 200'000; ++i) {
        // Random bits rather than random values spread over the whole range of exponents; NAN is
        // left out below because it never equals itself.
        uint64_t bits = random();
        double precise;
        float real;
        std::memcpy(&precise, &bits, sizeof precise);
        std::memcpy(&real, &bits, sizeof real);
        if (std::isfinite(precise)) {
            REQUIRE(std::strtod(FormatNumber(precise).c_str(), nullptr) == precise);
            REQUIRE(ParseNumber<double>(FormatNumber(precise)) == precise);
        }
        if (std::isfinite(real)) {
            REQUIRE(std::strtof(FormatNumber(real).c_str(), nullptr) == real);
            REQUIRE(ParseNumber<float>(FormatNumber(real)) == real);
        }
    }
}

TEST_CASE("numbers: parsing accepts only a complete number") {
    struct Case {
        const char* text;
        std::optional<int> number;
    };
    for (auto& [text, number] :
        {Case{"12", 12}, {" \t+12\r\n", 12}, {"-12", -12}, {"-2147483648", INT32_MIN}, {"2147483648", {}}, {"", {}},
            {" ", {}}, {"+", {}}, {"+-1", {}}, {"- 1", {}}, {"1 2", {}}, {"1x", {}}, {"0x10", {}}, {"1.0", {}}})
        CHECK_MESSAGE(ParseNumber<int>(text) == number, text);
    CHECK(ParseNumber<uint64_t>("18446744073709551615") == UINT64_MAX);
    // Refused, not wrapped around to 255.
    CHECK(!ParseNumber<uint8_t>("-1"));
    CHECK(ParseNumber<double>(" 1e3 ") == 1000);
    CHECK(!ParseNumber<double>("1,5"));
    CHECK(!ParseNumber<double>("1e999"));
    CHECK(!ParseNumber<float>("1e39"));
    CHECK(ParseNumber<float>("-1e-60") == 0.0f); // underflow is not an error
    CHECK(ParseNumber<double>("1e-999") == 0.0);
    CHECK(ParseNumber<double>("-inf") == -INFINITY);
}

TEST_CASE("numbers: FormatFixed rounds halves away from zero") {
    struct Case {
        double value;
        int decimals;
        const char* text;
    };
    // 1.005 is stored as slightly less, yet gives 1.01: halves are judged by the decimal digits,
    // not by the binary value.
    for (auto& [value, decimals, text] : {Case{0.125, 2, "0.13"}, {-0.125, 2, "-0.13"}, {0.145, 2, "0.15"},
             {1.005, 2, "1.01"}, {2.5, 0, "3"}, {-0.4, 0, "0"}, {-0.5, 0, "-1"}, {9.995, 2, "10.00"}, {0, 3, "0.000"},
             {1e21, 1, "1000000000000000000000.0"}, {1e-9, 2, "0.00"}, {99.99, 1, "100.0"}, {5, 0, "5"}})
        CHECK(FormatFixed(value, decimals) == text);
    // The product is about 1.2344999; seven digits make it 1.234500, which rounds up.
    CHECK(FormatFixed(12345 * 0.0001f, 3) == "1.235"); // floats are rounded to seven digits first

    // Except near halves, the result matches printf.
    std::mt19937_64 random(2);
    for (int i = 0; i < 100'000; ++i) {
        int decimals = static_cast<int>(random() % 8);
        double value = std::ldexp(static_cast<double>(random()) - 0x1p63, -static_cast<int>(random() % 80));
        double part = std::abs(value) * std::pow(10, decimals);
        // Doubles near 1e12 are about 0.0001 apart, so for much larger ones the distance to a half
        // would mean little.
        if (std::abs(part - std::floor(part) - 0.5) < 1e-3 || part > 1e12) continue;
        char expected[400];
        std::snprintf(expected, sizeof expected, "%.*f", decimals, value);
        std::string text = FormatFixed(value, decimals);
        // For -0.001 and two decimals printf writes -0.00 and FormatFixed 0.00, so a minus is put
        // in front before comparing.
        if (part < 0.5) REQUIRE("-" + text == (value < 0 ? expected : "-" + std::string(expected))); // no minus zero
        else REQUIRE(text == expected);
    }
}

TEST_CASE("numbers: ToInteger truncates and saturates") {
    CHECK(ToInteger<int>(2.9f) == 2);
    CHECK(ToInteger<int>(-2.9) == -2);
    CHECK(ToInteger<int>(NAN) == 0);
    CHECK(ToInteger<uint32_t>(0.0f) == 0);
    CHECK(ToInteger<int>(2147483648.0f) == INT32_MAX);
    CHECK(ToInteger<int>(2147483647.0) == INT32_MAX);
    CHECK(ToInteger<int>(-INFINITY) == INT32_MIN);
    // The largest float below 2 to the power of 31; it must convert exactly and not saturate.
    CHECK(ToInteger<int>(2147483520.0f) == 2147483520);
    CHECK(ToInteger<uint8_t>(-0.5f) == 0);
    CHECK(ToInteger<uint8_t>(255.9f) == 255);
    CHECK(ToInteger<uint8_t>(256.0f) == 255);
    CHECK(ToInteger<int64_t>(9223372036854775808.0) == INT64_MAX);
    CHECK(ToInteger<uint64_t>(1e30) == UINT64_MAX);
    // The largest double below 2 to the power of 64.
    CHECK(ToInteger<uint64_t>(18446744073709549568.0) == 18446744073709549568ull);
}
