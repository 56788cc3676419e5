#pragma once

#include "engine/base/Drivers.h"

#include <string>
#include <string_view>

namespace engine {

// JSON by the field lists. Reading: fields missing in the text keep what they have, null sets a field back to its
// default, unknown keys are skipped, a record may be written as an array of its fields in order, a byte order mark is
// accepted. Writing: fields in their declared order, numbers so that they read back as the same value; infinite ones
// and "nan" stand in quotes; a brief text leaves out the fields that have their default.
//
// References are not written. Reading hands their text to `link`, or skips them if there is none.

// Untyped forms. They answer an empty text, or what is wrong and where ("line 3, column 7: items[2].name: ..."); the
// target may then be half read.
std::string ReadJson(std::string_view text, const ValueType& type, void* target, const LinkReference& link = {});
std::string ReadJsonFields(
    std::string_view text, const FieldTable& fields, void* owner, const LinkReference& link = {});
std::string ReadJsonFields(const RawJson& json, const FieldTable& fields, void* owner, const LinkReference& link = {});
void WriteJson(
    const ValueType& type, const void* value, std::string& text, bool isPretty = false, bool isBrief = false);

// Leaves the target as it was if anything is wrong.
template<class T> std::string FromJson(std::string_view text, T& target) {
    return ReadWhole(target, [&](T* copy) { return ReadJson(text, valueType<T>, copy); });
}

template<class T> std::string ToJson(const T& value, bool isPretty = false, bool isBrief = false) {
    std::string text;
    WriteJson(valueType<T>, &value, text, isPretty, isBrief);
    return text;
}

}
