#pragma once

#include "core/BinaryUtil.h"

namespace morvane {

// The binary forms of records, by their field lists. Enums take 16 bits, and lists begin with a 16-bit count.
enum class RecordForm : uint8_t {
    Event,     // a single event: inherited fields come first
    Container, // in an action-graph container: they come last, and NotInContainer fields are left out
};

// Past the end of the bytes, values read as zero and lists stop; the reader then reports IsShort. An empty list leaves
// its field unchanged.
void ReadBytes(BinaryUtil& reader, RecordForm form, const ValueType& type, void* value);
void ReadBytes(BinaryUtil& reader, RecordForm form, const FieldTable& fields, void* record);
template<class T> void ReadBytes(BinaryUtil& reader, RecordForm form, T& value) {
    ReadBytes(reader, form, valueType<T>, &value);
}

// Writes the container form.
void WriteBytes(BinaryUtil& writer, const ValueType& type, const void* value);
template<class T> void WriteBytes(BinaryUtil& writer, const T& value) { WriteBytes(writer, valueType<T>, &value); }

}
