/*
 * Converts between numbers and text with std::from_chars and std::to_chars, which ignore the
 * locale. Fixed decimals are rounded by hand on the shortest decimal digits, and floats are first
 * brought to a double with few digits.
 */
#include "engine/base/Numbers.h"

#include "engine/base/Trim.h"

#include <charconv>

namespace engine {

template<class T> std::optional<T> ParseNumber(std::string_view text) {
    text = Trim(text);
    // from_chars rejects a plus sign. In "+-5" it is left in place, so that the text fails.
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);

    T value;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if constexpr (std::is_floating_point_v<T>)
        if (error == std::errc::result_out_of_range) { // underflow is not an error
            // from_chars reports overflow and underflow alike, so the wider range of long double
            // tells them apart: 1e-50 as a float becomes 0. If even that range is exceeded, `wide`
            // stays 1 and the text is rejected.
            long double wide = 1;
            std::from_chars(text.data(), end, wide);
            if (std::abs(wide) < 1) {
                value = static_cast<T>(wide);
                error = {};
            }
        }

    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}
template std::optional<int8_t> ParseNumber(std::string_view);
template std::optional<uint8_t> ParseNumber(std::string_view);
template std::optional<int16_t> ParseNumber(std::string_view);
template std::optional<uint16_t> ParseNumber(std::string_view);
template std::optional<int32_t> ParseNumber(std::string_view);
template std::optional<uint32_t> ParseNumber(std::string_view);
template std::optional<int64_t> ParseNumber(std::string_view);
template std::optional<uint64_t> ParseNumber(std::string_view);
template std::optional<float> ParseNumber(std::string_view);
template std::optional<double> ParseNumber(std::string_view);

template<class T> static std::string Shortest(T value) {
    char text[64];
    return {text, std::to_chars(text, text + sizeof text, value).ptr};
}
std::string FormatNumber(double value) { return Shortest(value); }
std::string FormatNumber(float value) { return Shortest(value); }

// Rounds the decimal string, not the binary value: 0.145 is stored as slightly less, but must round up.
std::string FormatFixed(double value, int decimals) {
    if (!std::isfinite(value)) return Shortest(value);

    char buffer[800];
    std::string_view text(
        buffer, std::to_chars(buffer, buffer + sizeof buffer, std::abs(value), std::chars_format::fixed).ptr - buffer);
    size_t point = std::min(text.find('.'), text.size());
    std::string digits = "0" + std::string(text.substr(0, point)); // room for a carry
    size_t whole = digits.size();
    if (point < text.size()) digits += text.substr(point + 1);

    // For 0.145 with two decimals, `digits` is "00145" and `kept` is 4. The '5' there rounds
    // "0014" up to "0015", which becomes "0.15". For 9.99 with one decimal, the carry reaches the
    // spare zero and gives "10.0".
    size_t kept = whole + decimals;
    bool roundsUp = digits.size() > kept && digits[kept] >= '5';
    digits.resize(kept, '0');
    for (size_t i = kept; roundsUp && i-- > 0;) {
        roundsUp = digits[i] == '9';
        digits[i] = roundsUp ? '0' : digits[i] + 1;
    }

    bool isZero = digits.find_first_not_of('0') == digits.npos;
    if (decimals > 0) digits.insert(whole, ".");
    if (digits[0] == '0') digits.erase(0, 1);
    // A negative value that rounds to zero loses its sign: -0.001 with two decimals gives "0.00".
    return value < 0 && !isZero ? "-" + digits : digits;
}

std::string FormatFixed(float value, int decimals) {
    char digits[32];
    // Widened directly, 0.145f would be 0.14499999... and round down to "0.14"; seven digits
    // restore 0.145.
    auto end = std::to_chars(digits, digits + sizeof digits, value, std::chars_format::scientific, 6).ptr;
    double rounded = value;
    std::from_chars(digits, end, rounded);
    return FormatFixed(rounded, decimals);
}

}
