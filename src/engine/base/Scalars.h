#pragma once

#include "engine/base/Fields.h"

namespace engine {

// The text form of bools, numbers, enums and texts, as all text drivers and the keys of maps use it.

// Answers an empty text, or why this is no such value ("300 is not a whole number from 0 to 255"); the value then stays
// as it was.
std::string ReadScalar(const ValueType& type, std::string_view text, void* value);
// Appends it: numbers so that they read back as the same value.
void WriteScalar(const ValueType& type, const void* value, std::string& text);

}
