#pragma once

#include "engine/base/Drivers.h"

namespace engine {

// Bytes by the field lists: the saved fields in their declared order, without names, little-endian. Numbers, enums and
// bools take their own size; texts, lists and maps begin with a count of 32 bits, optional and shared values with a
// byte of 0 or 1. A reference is not written: one byte keeps its place.

// Untyped forms. Reading answers an empty text, or what is wrong and where ("byte 12: items[2].name: ..."); the target
// may then be half read.
std::string ReadBinary(std::string_view bytes, const ValueType& type, void* target);
void WriteBinary(const ValueType& type, const void* value, std::string& bytes);

// Leaves the target as it was if anything is wrong.
template<class T> std::string FromBinary(std::string_view bytes, T& target) {
    return ReadWhole(target, [&](T* copy) { return ReadBinary(bytes, valueType<T>, copy); });
}

template<class T> std::string ToBinary(const T& value) {
    std::string bytes;
    WriteBinary(valueType<T>, &value, bytes);
    return bytes;
}

}
