#pragma once

#include "core/BinaryUtil.h"

namespace morvane {

// Records as bytes, by their field lists. Enums take 16 bits, lists begin with a count of 16 bits.
enum class RecordForm : uint8_t {
    Event,     // a single event: inherited fields come first
    Container, // in a container of action graphs: they come last, and fields marked so are left out
};

// What is no longer there reads as zero, and lists end where the bytes end; the reader then says that it is short. A
// list of no elements leaves the field as it is.
void ReadBytes(BinaryUtil& reader, RecordForm form, const ValueType& type, void* value);
void ReadBytes(BinaryUtil& reader, RecordForm form, const FieldTable& fields, void* record);
template<class T> void ReadBytes(BinaryUtil& reader, RecordForm form, T& value) {
    ReadBytes(reader, form, valueType<T>, &value);
}

// The form of containers.
void WriteBytes(BinaryUtil& writer, const ValueType& type, const void* value);
template<class T> void WriteBytes(BinaryUtil& writer, const T& value) { WriteBytes(writer, valueType<T>, &value); }

}
