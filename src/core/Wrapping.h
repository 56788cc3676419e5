#pragma once

#include <concepts>
#include <cstdint>
#include <limits>
#include <type_traits>

namespace morvane {

// Integer arithmetic that wraps on overflow and never traps, for fixed-point numbers and hashes. Plain signed overflow
// would be undefined.
template<std::signed_integral T> constexpr T WrapAdd(T a, std::type_identity_t<T> b) {
    using Unsigned = std::make_unsigned_t<T>;
    return static_cast<T>(static_cast<Unsigned>(a) + static_cast<Unsigned>(b));
}

template<std::signed_integral T> constexpr T WrapSub(T a, std::type_identity_t<T> b) {
    using Unsigned = std::make_unsigned_t<T>;
    return static_cast<T>(static_cast<Unsigned>(a) - static_cast<Unsigned>(b));
}

template<std::signed_integral T> constexpr T WrapMul(T a, std::type_identity_t<T> b) {
    using Unsigned = std::make_unsigned_t<T>;
    static_assert(sizeof(T) >= sizeof(int), "smaller types are multiplied as int, which could overflow");
    return static_cast<T>(static_cast<Unsigned>(a) * static_cast<Unsigned>(b));
}

// Truncates toward zero. The divisor must not be 0. The minimum value divided by -1 wraps to itself.
template<std::signed_integral T> constexpr T WrapDiv(T a, std::type_identity_t<T> b) {
    return b == -1 ? WrapSub<T>(0, a) : static_cast<T>(a / b);
}

}
