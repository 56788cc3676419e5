/*
 * Converts single values between memory and text, and builds the messages that locate a read
 * error. ReadPlain and WritePlain choose by the kind of a type and use its size and sign to treat
 * integers of different widths alike. FieldError collects the path to a bad value from the inside
 * out, while TextPlace tracks line and column.
 */
#include "engine/base/Drivers.h"

#include "engine/base/Numbers.h"

#include <bit>
#include <charconv>
#include <cstring>

namespace engine {

static_assert(std::endian::native == std::endian::little, "integers are narrowed by copying their first bytes");

// Integer is int64_t or uint64_t.
template<class Integer> static std::string ReadInteger(const ValueType& type, std::string_view text, void* value) {
    // Lets a bool in older or looser text fill an integer field.
    if (text == "true") text = "1";
    if (text == "false") text = "0";

    // Shifting the 64-bit limits gives those of the smaller type: for 2 signed bytes, 48 bits are
    // unused and the range is -32768 to 32767.
    int unused = 64 - 8 * static_cast<int>(type.size);
    Integer least = std::numeric_limits<Integer>::min() >> unused, most = std::numeric_limits<Integer>::max() >> unused;
    std::optional<Integer> number = ParseNumber<Integer>(text);
    if (!number) { // also accept 5.0 and 1e3
        std::optional<double> real = ParseNumber<double>(text);
        // Up to 2 to the power of 53 a double holds integers exactly. The bound also rejects
        // infinity, which equals its own truncation.
        bool isInteger = real && std::trunc(*real) == *real && std::abs(*real) <= 0x1p53;
        // Converting a negative double to an unsigned integer is undefined, so the sign is checked
        // first.
        if (isInteger && (type.isSigned || *real >= 0)) number = static_cast<Integer>(*real);
    }

    if (!number || *number < least || *number > most)
        return std::string(text) + " is not an integer from " + std::to_string(least) + " to " + std::to_string(most);

    // The range check above ensures that the bytes left out carry no information.
    std::memcpy(value, &*number, type.size);
    return {};
}

template<class T> static std::string ReadReal(std::string_view text, void* value) {
    std::optional<T> number = ParseNumber<T>(text);
    if (!number) return std::string(text) + " is not a number";
    *static_cast<T*>(value) = *number;
    return {};
}

std::string ReadPlain(const ValueType& type, std::string_view text, void* value, const LinkReference& link) {
    switch (type.kind) {
    case ValueType::Bool:
        if (text != "true" && text != "false" && text != "1" && text != "0")
            return std::string(text) + " is neither true nor false";
        *static_cast<bool*>(value) = text == "true" || text == "1";
        return {};
    case ValueType::Int:
    case ValueType::Enum:
        return type.isSigned ? ReadInteger<int64_t>(type, text, value) : ReadInteger<uint64_t>(type, text, value);
    case ValueType::Real:
        return type.size == sizeof(float) ? ReadReal<float>(text, value) : ReadReal<double>(text, value);
    // Without a link function the text is accepted and the reference stays unchanged.
    case ValueType::Reference: return link ? link(type, value, text) : std::string();
    default: *static_cast<std::string*>(value) = text; return {};
    }
}

template<class T> static void AppendNumber(T value, std::string& text) {
    char digits[32];
    // Without a precision, to_chars writes the shortest text that reads back as the same number.
    // That is at most 24 characters for a double, so the buffer suffices.
    text.append(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
}

void WritePlain(const ValueType& type, const void* value, std::string& text) {
    switch (type.kind) {
    case ValueType::Bool: text += *static_cast<const bool*>(value) ? "true" : "false"; break;
    case ValueType::Int:
    case ValueType::Enum: {
        uint64_t bits = 0;
        std::memcpy(&bits, value, type.size);
        int unused = 64 - 8 * static_cast<int>(type.size);
        // Moving the value to the top and back extends its sign: the single byte FE becomes -2
        // rather than 254.
        if (type.isSigned) AppendNumber(static_cast<int64_t>(bits << unused) >> unused, text);
        else AppendNumber(bits, text);
        break;
    }
    case ValueType::Real:
        if (type.size == sizeof(float)) AppendNumber(*static_cast<const float*>(value), text);
        else AppendNumber(*static_cast<const double*>(value), text);
        break;
    case ValueType::Reference: break;
    default: text += *static_cast<const std::string*>(value);
    }
}

bool FieldError::In(std::string_view field) {
    // Called from the innermost level outwards: "name" in entry [2] gives "[2].name", and "items"
    // then gives "items[2].name", with no point before a bracket.
    bool needsPoint = !path.empty() && path[0] != '[';
    path.insert(0, needsPoint ? "." : "").insert(0, field);
    // Returning false lets a reader add to the path and report failure in one statement.
    return false;
}

bool FieldError::InEntry(const ValueType& keyType, const void* key) {
    std::string text = "[";
    WritePlain(keyType, key, text);
    return In(text += ']');
}

std::string FieldError::Text(const std::string& place) const {
    // The path is empty if the problem concerns the outermost value itself.
    return place + ": " + path + (path.empty() ? "" : ": ") + problem;
}

void TextPlace::Pass(std::string_view text) {
    // The place carries over between calls, so text can be passed in pieces. A two-byte character
    // such as é moves the column by one.
    for (char c : text) {
        if (c == '\n') {
            ++line;
            column = 1;
        } else if ((c & 0xC0) != 0x80) { // skips UTF-8 continuation bytes
            ++column;
        }
    }
}

std::string TextPlace::Text() const { return "line " + std::to_string(line) + ", column " + std::to_string(column); }

}
