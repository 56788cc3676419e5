#pragma once

#include "engine/base/Drivers.h"

#include <string>
#include <string_view>

namespace engine {

// JSON serialization through field lists.
//
// Reading: missing fields keep their value, null resets a field to its default, and unknown keys are skipped. A record
// may also be an array of its fields in order. A byte order mark is accepted.
//
// Writing: fields appear in declaration order and numbers round-trip exactly; inf and nan are quoted. `isBrief` omits
// fields that have their default value.
//
// References are not written. Reading passes their string to `link`, or skips them without it.

// Makes a reader warn of likely mistakes in an authored file: keys that match no field, and keys that a map has twice.
struct KeyWarnings {
    std::string file = {};                      // begins each warning; without it, there are none
    std::string_view owner = {};                // stands before the keys, if the file describes several objects
    std::vector<const FieldTable*> others = {}; // other records that are read from the same object
};

// The readers return an empty string, or an error with its position ("line 3, column 7: items[2].name: ..."). After an
// error the target may be partly read.
[[nodiscard]] std::string ReadJson(std::string_view text, const ValueType& type, void* target,
    const LinkReference& link = {}, const KeyWarnings& warnings = {});
[[nodiscard]] std::string ReadJsonFields(std::string_view text, const FieldTable& fields, void* owner,
    const LinkReference& link = {}, const KeyWarnings& warnings = {});
[[nodiscard]] std::string ReadJsonFields(const RawJson& json, const FieldTable& fields, void* owner,
    const LinkReference& link = {}, const KeyWarnings& warnings = {});

void WriteJson(
    const ValueType& type, const void* value, std::string& text, bool isPretty = false, bool isBrief = false);

// Like ReadJson, but leaves the target unchanged on failure.
template<class T> [[nodiscard]] std::string FromJson(std::string_view text, T& target, const KeyWarnings& warnings) {
    return ReadWhole(target, [&](T* copy) { return ReadJson(text, valueType<T>, copy, {}, warnings); });
}
template<class T> [[nodiscard]] std::string FromJson(std::string_view text, T& target) {
    return FromJson(text, target, {});
}

template<class T> std::string ToJson(const T& value, bool isPretty = false, bool isBrief = false) {
    std::string text;
    WriteJson(valueType<T>, &value, text, isPretty, isBrief);
    return text;
}

}
