#pragma once

#include "engine/base/Fields.h"

namespace engine {

// What the drivers that read and write records by their field tables share. A driver is one `switch` over
// ValueType::Kind; every further form of a record is one more of them.

// Values that text forms write as one text: bools, numbers, enums, texts and references.
inline bool IsPlain(const ValueType& type) { return type.kind <= ValueType::Reference; }

// Answers an empty text, or why this is no such value ("300 is not a whole number from 0 to 255"); the value then stays
// as it was. true and false are good for numbers too. A reference is left to `link`, or alone if there is none.
std::string ReadPlain(const ValueType& type, std::string_view text, void* value, const LinkReference& link = {});
// Appends it: numbers so that they read back as the same value, nothing for a reference.
void WritePlain(const ValueType& type, const void* value, std::string& text);

// Room for the key of a map's entry while it is read.
class MapKey {
public:
    explicit MapKey(const ValueType& type) : isText(type.kind == ValueType::Text) {}
    void* Get() { return isText ? static_cast<void*>(&text) : &number; }

private:
    bool isText;
    std::string text;
    uint64_t number = 0;
};

// What went wrong inside nested records and where: each level adds itself on the way out.
struct FieldError {
    std::string path, problem; // "items[2].name"

    bool In(std::string_view field); // always false, as the reader returns it at once
    bool In(size_t index) { return In('[' + std::to_string(index) + ']'); }
    bool InEntry(const ValueType& keyType, const void* key);
    std::string Text(const std::string& place) const; // "line 3, column 7: items[2].name: ..."
};

// Deeper records are refused: reading, writing and copying call themselves for each level.
inline constexpr size_t MaxNesting = 200;

// Gives `read` a copy, which takes the target's place only if all went well.
template<class T, class Read> std::string ReadWhole(T& target, Read read) {
    T copy = target;
    std::string error = read(&copy);
    if (error.empty()) target = std::move(copy);
    return error;
}

}
