#pragma once

#include "engine/base/Drivers.h"

namespace engine {

// Binary serialization through field lists: the saved fields in declaration order, without names, little-endian.
// Numbers, enums and bools take their own size. Strings, lists and maps start with a 32-bit count, optional and shared
// values with a byte of 0 or 1. A reference is written as one placeholder byte.

// Returns an empty string, or an error with its position ("byte 12: items[2].name: ..."). After an error the target may
// be partly read.
[[nodiscard]] std::string ReadBinary(std::string_view bytes, const ValueType& type, void* target);
void WriteBinary(const ValueType& type, const void* value, std::string& bytes);

// Like ReadBinary, but leaves the target unchanged on failure.
template<class T> [[nodiscard]] std::string FromBinary(std::string_view bytes, T& target) {
    return ReadWhole(target, [&](T* copy) { return ReadBinary(bytes, valueType<T>, copy); });
}

template<class T> std::string ToBinary(const T& value) {
    std::string bytes;
    WriteBinary(valueType<T>, &value, bytes);
    return bytes;
}

}
