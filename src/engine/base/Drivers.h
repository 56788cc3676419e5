#pragma once

#include "engine/base/Fields.h"

namespace engine {

// Helpers shared by the drivers, which read and write records through their field tables (JSON, XML, binary). A driver
// is one `switch` over ValueType::Kind.

// Plain values are written as a single token in text formats: bools, numbers, enums, strings and references.
inline bool IsPlain(const ValueType& type) { return type.kind <= ValueType::Reference; }

// Parses a plain value. Returns an empty string, or an error ("300 is not an integer from 0 to 255") and leaves the
// value unchanged. Integers also accept true and false. References go to `link`, or are skipped without it.
[[nodiscard]] std::string ReadPlain(
    const ValueType& type, std::string_view text, void* value, const LinkReference& link = {});
// Appends a plain value to `text`. Numbers round-trip exactly; a reference appends nothing.
void WritePlain(const ValueType& type, const void* value, std::string& text);

// Temporary storage for a map key while its entry is read.
class MapKey {
public:
    explicit MapKey(const ValueType& type) : isText(type.kind == ValueType::Text) {}
    void* Get() { return isText ? static_cast<void*>(&text) : &number; }

private:
    bool isText;
    std::string text;
    uint64_t number = 0;
};

// An error inside nested records. Each level prepends itself to `path` as the reader unwinds.
struct FieldError {
    std::string path, problem; // "items[2].name"

    bool In(std::string_view field); // always returns false, so that a reader can `return error.In(name)`
    bool In(size_t index) { return In('[' + std::to_string(index) + ']'); }
    bool InEntry(const ValueType& keyType, const void* key);
    std::string Text(const std::string& place) const; // "line 3, column 7: items[2].name: ..."
};

// Deeper nesting is rejected, because reading, writing and copying recurse once per level.
inline constexpr size_t MaxNesting = 200;

// Runs `read` on a copy, and replaces the target with it only on success.
template<class T, class Read> std::string ReadWhole(T& target, Read read) {
    T copy = target;
    std::string error = read(&copy);
    if (error.empty()) target = std::move(copy);
    return error;
}

}
