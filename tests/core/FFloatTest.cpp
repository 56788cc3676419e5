/*
 * Compares FFloat, a 64-bit count of ten-thousandths, with results found independently. Random
 * operands go through the operators and through 128-bit integers, which have room for the full
 * products, and both must agree bit for bit after wrapping. Tables of single values then pin down
 * conversion from floats, to integers and to text. The raw count in _val is compared where a unit
 * of 0.0001 matters.
 */
#include "core/FMath.h"
#include "Print.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;

namespace {
constexpr int64_t Lowest = std::numeric_limits<int64_t>::min(), Highest = std::numeric_limits<int64_t>::max();
constexpr float Infinity = std::numeric_limits<float>::infinity();

// Going through the unsigned type keeps the low 64 bits, which is how sums and products are
// expected to wrap.
int64_t Wrapped(__int128 value) { return static_cast<int64_t>(static_cast<unsigned __int128>(value)); }

// Returns values near zero and near both limits as often as any others.
int64_t AnyOperand(std::mt19937_64& random) {
    static constexpr int64_t edges[] = {0, 1, -1, 10000, -10000, Lowest, Highest, Lowest + 1, Highest / 10000};
    if (random() % 3 == 0) return edges[random() % std::size(edges)];
    // The shift by 0 to 63 bits spreads the operands over small and large magnitudes; without it
    // nearly all would be huge.
    return static_cast<int64_t>(random()) >> random() % 64;
}
}

TEST_CASE("fixed-point operators agree with 128-bit arithmetic that is cut to 64 bits") {
    std::mt19937_64 random(1);
    for (int i = 0; i < 300000; ++i) {
        int64_t a = AnyOperand(random), b = AnyOperand(random);
        FFloat x = FFloat::Raw(a), y = FFloat::Raw(b);
        __int128 wideA = a, wideB = b;
        // The dividend wraps before the division. Dividing in 128 bits lets Lowest / -1 yield
        // 2^63, which wraps back to Lowest, where a 64-bit division would overflow.
        auto quotient = [&](__int128 dividend) { return Wrapped(static_cast<__int128>(Wrapped(dividend)) / b); };
        CAPTURE(a);
        CAPTURE(b);
        REQUIRE((x + y)._val == Wrapped(wideA + wideB));
        REQUIRE((x - y)._val == Wrapped(wideA - wideB));
        REQUIRE((x * y)._val == Wrapped(wideA * wideB) / 10000);
        REQUIRE((x * b)._val == Wrapped(wideA * wideB));
        REQUIRE((x + b)._val == Wrapped(wideA + wideB * 10000));
        REQUIRE((x / y)._val == (b ? quotient(wideA * 10000) : a));
        REQUIRE((x / b)._val == (b ? quotient(wideA) : 0));
        // The factor is 10000 * 10000: one scales the integer a to fixed point, the other makes up
        // for the scale of the divisor.
        REQUIRE((a / y)._val == (b ? quotient(wideA * 100000000) : 0));
        REQUIRE((x % y)._val == (b ? Wrapped(wideA % b) : a));
        REQUIRE((x < y) == (a < b));
        REQUIRE(x.CompareTo(y) == (a > b) - (a < b));
    }
}

TEST_CASE("float conversion has a small upward bias and saturates") {
    struct Row {
        float value;
        int64_t raw;
    };
    // The bias is added before the fraction is cut off, so -1 lands just above -10000 and becomes
    // -9999. 123456.789f ends as 1234567936 since floats of that size are 128 apart.
    for (auto row : {Row{0.3f, 3000}, {1.5f, 15000}, {1, 10000}, {-1, -9999}, {-0.5f, -4999}, {-2.5f, -24999},
             {0.0001f, 1}, {0.00004f, 0}, {123456.789f, 1234567936}, {Infinity, Lowest}, {-Infinity, Lowest},
             {std::numeric_limits<float>::quiet_NaN(), 0}, {1e20f, Highest}, {-1e20f, Lowest}}) {
        CAPTURE(row.value);
        CHECK(FFloat(row.value)._val == row.raw);
    }
    CHECK(FFloat(-1)._val == -10000);
    CHECK(FFloat(-1.0)._val == -9999);
    CHECK(FFloat(123456.789)._val == 1234567890);
    CHECK(FFloat::FRAMEFPS30._val == 333);
    CHECK(FFloat::FRAMEFPS45._val == 222);
    CHECK(FFloat::FRAMEFPS60._val == 167);
}

TEST_CASE("numbers of other types mix with fixed point") {
    FFloat five = 5;
    // A zero divisor returns the dividend if both sides are FFloat, and 0 if one side is a plain
    // number.
    CHECK(five / FFloat(0) == 5);
    CHECK(five / 0 == 0);
    CHECK(five / 0.0f == 0);
    CHECK(5 / FFloat(0) == 0);
    CHECK(five / 2.0f == 2.5f);
    CHECK(1.0f / FFloat(3) == FFloat::Raw(3333));
    CHECK(FFloat(1.5f) * -1.0001f == FFloat::Raw(-15000));
    CHECK(1 / FFloat::Raw(3) == FFloat::Raw(33333333));
    CHECK(FFloat::MaxValue * FFloat(2) == FFloat::Raw(-2));
    CHECK(-1.0f > five * -1);
    five -= 1;
    five *= 0.5f;
    CHECK(five == 2);
}

TEST_CASE("fixed point converts to integers") {
    struct Row {
        int64_t raw;
        int floor, ceil, cut, rounded;
    };
    // Round takes ties toward zero: 1.5 gives 1 and -2.5 gives -2.
    for (auto row : {Row{0, 0, 0, 0, 0}, {1, 0, 1, 0, 0}, {-1, -1, 0, 0, 0}, {19999, 1, 2, 1, 2},
             {-19999, -2, -1, -1, -2}, {-10000, -1, -1, -1, -1}, {5000, 0, 1, 0, 0}, {-5000, -1, 0, 0, 0},
             {15000, 1, 2, 1, 1}, {25001, 2, 3, 2, 3}, {-25000, -3, -2, -2, -2}, {-25001, -3, -2, -2, -3}}) {
        FFloat value = FFloat::Raw(row.raw);
        CAPTURE(row.raw);
        CHECK(value.Floor() == row.floor);
        CHECK(value.Ceil() == row.ceil);
        CHECK(value.ToInt() == row.cut);
        CHECK(FMath::Round(value) == row.rounded);
    }
    CHECK(FFloat(int64_t(1) << 32 | 7).ToInt() == 7);
    CHECK(FFloat::Raw((int64_t(1) << 32) + 1).GetHashCode() == 1);
}

TEST_CASE("fixed point is formatted and parsed") {
    for (auto [raw, text] : {std::pair(12345, "1.235"), {0, "0.000"}, {15000, "1.500"}, {-12345, "-1.235"}})
        CHECK(FFloat::Raw(raw).ToString() == text);
    FFloat value = 3;
    CHECK(!FFloat::TryParse("abc", value));
    CHECK(value == 0);
    CHECK(FFloat::TryParse("1.5", value));
    CHECK(value._val == 15000);
    CHECK(static_cast<float>(value) == 1.5f);
}
