#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

// Truncates toward zero and saturates at the limits of Int. NaN gives 0.
template<class Int, class Real> constexpr Int ToInteger(Real value) {
    static_assert(std::is_integral_v<Int> && std::is_floating_point_v<Real>);
    constexpr Real low = static_cast<Real>(std::numeric_limits<Int>::min());
    constexpr Real high = static_cast<Real>(std::numeric_limits<Int>::max() / 2 + 1) * 2; // the first value above max

    if (value > low && value < high) return static_cast<Int>(value);
    if (value != value) return 0;
    return value <= low ? std::numeric_limits<Int>::min() : std::numeric_limits<Int>::max();
}

// Parses the whole string as a number, independently of the locale. Surrounding whitespace and a leading + are allowed.
// Returns nullopt for anything else, and for a value outside the range of T.
template<class T> [[nodiscard]] std::optional<T> ParseNumber(std::string_view text);

// Formats with a fixed number of decimals, rounding halves away from zero: FormatFixed(0.125, 2) is "0.13". A float is
// first rounded to seven significant digits, so that 12345 * 0.0001f gives "1.235".
std::string FormatFixed(double value, int decimals);
std::string FormatFixed(float value, int decimals);

// Returns the shortest string that parses back to the same value.
std::string FormatNumber(double value);
std::string FormatNumber(float value);

}
