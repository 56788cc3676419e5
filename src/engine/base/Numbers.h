#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

// Cuts the fraction off; beyond the range the nearest end, not-a-number gives 0.
template<class Int, class Real> constexpr Int ToInteger(Real value) {
    static_assert(std::is_integral_v<Int> && std::is_floating_point_v<Real>);
    constexpr Real low = static_cast<Real>(std::numeric_limits<Int>::min());
    constexpr Real high = static_cast<Real>(std::numeric_limits<Int>::max() / 2 + 1) * 2; // the first that does not fit
    if (value != value) return 0;
    if (value <= low) return std::numeric_limits<Int>::min();
    if (value >= high) return std::numeric_limits<Int>::max();
    return static_cast<Int>(value);
}

// Reads the whole text as a number, whatever the locale: blanks around it and a leading + are fine, anything else
// answers nothing. A whole number out of its type's range answers nothing.
template<class T> std::optional<T> ParseNumber(std::string_view text);

// A fixed number of decimals, halves rounded away from zero: FormatFixed(0.125, 2) is "0.13". A float counts as the
// seven digits it can hold, so that 12345 * 0.0001f reads "1.235".
std::string FormatFixed(double value, int decimals);
std::string FormatFixed(float value, int decimals);

// The shortest text that reads back as the same value.
std::string FormatNumber(double value);
std::string FormatNumber(float value);

}
