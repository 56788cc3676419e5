/*
 * Reads and writes values as bytes by walking their type descriptions. BinaryReader takes bytes
 * off the front of its view as it descends, and the first problem ends the read; on the way back
 * out each level adds its field, index or key to the error's path. WriteBinary mirrors it case by
 * case, so the two must change together or stored data becomes unreadable.
 */
#include "engine/base/Binary.h"

#include <bit>
#include <cstring>

namespace engine {

static_assert(std::endian::native == std::endian::little, "numbers are copied in their memory layout");

namespace {

// Returns the smallest serialized size of a value of this type.
size_t LeastSize(const ValueType& type) {
    // ReadCount uses this to reject impossible counts, so the result may be too low but must not
    // be too high.
    switch (type.kind) {
    case ValueType::Bool:
    case ValueType::Int:
    case ValueType::Enum:
    case ValueType::Real: return type.size;
    // One byte is enough for an absent value. The element type is not visited, so a record that
    // holds itself through an optional or shared value does not recurse forever.
    case ValueType::Reference:
    case ValueType::Optional:
    case ValueType::Shared: return 1;
    // The sizes in memory give the number of elements: three floats are 12 / 4 = 3 elements of 4
    // bytes.
    case ValueType::Array: return type.size / type.element->size * LeastSize(*type.element);
    case ValueType::Record: {
        size_t sum = 0;
        for (auto& field : type.fields().fields)
            if (field.IsSaved()) sum += LeastSize(*field.type);
        return sum;
    }
    // Text, raw bytes, lists and maps may be empty, which leaves just their 32-bit count.
    default: return sizeof(uint32_t);
    }
}

class BinaryReader {
public:
    explicit BinaryReader(std::string_view bytes) : rest(bytes) {}

    bool Read(const ValueType& type, void* value, size_t depth = 0) {
        // Limits the recursion, so that deeply nested data cannot exhaust the stack. Plain values
        // are still read at the limit, since they do not descend further.
        if (depth == MaxNesting && !IsPlain(type)) return Fail("nested too deeply");

        switch (type.kind) {
        case ValueType::Bool: return ReadBool(*static_cast<bool*>(value));
        case ValueType::Int:
        case ValueType::Enum:
        case ValueType::Real: return Take(value, type.size);
        case ValueType::Text:
        case ValueType::Raw: {
            uint32_t count;
            if (!ReadCount(1, count)) return false;
            static_cast<std::string*>(value)->assign(rest, 0, count);
            rest.remove_prefix(count);
            return true;
        }
        case ValueType::Reference: {
            char placeholder;
            // The byte is skipped and the reference in the target stays as it was.
            return Take(&placeholder, 1);
        }
        case ValueType::Record:
            for (auto& field : type.fields().fields)
                if (field.IsSaved() && !Read(*field.type, field.In(value), depth + 1)) return error.In(field.name);
            return true;
        case ValueType::List: {
            uint32_t count;
            if (!ReadCount(LeastSize(*type.element), count) || !ReadElements(type, value, count, depth)) return false;
            type.Finish(value);
            return true;
        }
        case ValueType::Array: return ReadElements(type, value, ValueType::Keep, depth);
        case ValueType::Optional:
        case ValueType::Shared: {
            bool isThere;
            // The flag serves as the element count, 0 or 1.
            return ReadBool(isThere) && ReadElements(type, value, isThere, depth);
        }
        case ValueType::Map: return ReadMap(type, value, depth);
        }
        return false;
    }

    bool Fail(std::string_view problem) {
        error.problem = problem;
        return false;
    }

    std::string_view rest;
    FieldError error;

private:
    bool Take(void* value, size_t size) {
        if (rest.size() < size) return Fail("the data ends here");
        // Copied rather than cast, since the data may not be aligned for the type.
        std::memcpy(value, rest.data(), size);
        rest.remove_prefix(size);
        return true;
    }

    bool ReadBool(bool& value) {
        uint8_t byte;
        if (!Take(&byte, 1)) return false;
        // A bool must not hold any other byte, so this is checked before the assignment.
        if (byte > 1) return Fail("neither true nor false");
        value = byte;
        return true;
    }

    bool ReadCount(size_t elementSize, uint32_t& count) {
        if (!Take(&count, sizeof count)) return false;
        // Stops a damaged count before memory is set aside for it. With 100 bytes left and
        // elements of at least 4 bytes, a count of 26 fails. The 1 avoids a division by zero for
        // records without saved fields.
        if (count > rest.size() / std::max<size_t>(elementSize, 1)) return Fail("more values than the data holds");
        return true;
    }

    bool ReadElements(const ValueType& type, void* list, size_t count, size_t depth) {
        auto elements = type.elements(list, count);
        for (size_t i = 0; i < elements.count; ++i)
            if (!Read(*type.element, elements[i], depth + 1)) return error.In(i);
        return true;
    }

    bool ReadMap(const ValueType& type, void* map, size_t depth) {
        uint32_t count;
        if (!ReadCount(LeastSize(*type.key) + LeastSize(*type.element), count)) return false;

        // Entries the target had before must not mix with those read.
        type.clear(map);
        while (count--) {
            MapKey key(*type.key);
            // A failure here adds no entry to the path, since the key that would name it is
            // incomplete.
            if (!Read(*type.key, key.Get(), depth + 1)) return false;
            if (!Read(*type.element, type.insert(map, key.Get()), depth + 1))
                return error.InEntry(*type.key, key.Get());
        }
        return true;
    }
};

void Append(std::string& bytes, const void* value, size_t size) { bytes.append(static_cast<const char*>(value), size); }

void AppendCount(std::string& bytes, size_t count) {
    assert(count <= UINT32_MAX);
    // Copies the first four bytes of the size_t, which are its low half in little-endian order.
    Append(bytes, &count, sizeof(uint32_t));
}

}

std::string ReadBinary(std::string_view bytes, const ValueType& type, void* target) {
    BinaryReader reader(bytes);
    // Bytes left over are an error too, as they suggest that the data was written for another
    // type.
    if (reader.Read(type, target) && (reader.rest.empty() || reader.Fail("more data than the value has"))) return {};
    // The position is the number of bytes consumed: with 88 of 100 bytes left it is byte 12.
    return reader.error.Text("byte " + std::to_string(bytes.size() - reader.rest.size()));
}

void WriteBinary(const ValueType& type, const void* value, std::string& bytes) {
    switch (type.kind) {
    case ValueType::Bool:
    case ValueType::Int:
    case ValueType::Enum:
    case ValueType::Real: return Append(bytes, value, type.size);
    case ValueType::Text:
    case ValueType::Raw: {
        auto& text = *static_cast<const std::string*>(value);
        AppendCount(bytes, text.size());
        bytes += text;
        return;
    }
    case ValueType::Reference: bytes += '\0'; return;
    case ValueType::Record:
        for (auto& field : type.fields().fields)
            if (field.IsSaved()) WriteBinary(*field.type, field.In(value), bytes);
        return;
    case ValueType::Map: {
        // The entries are counted while they are written, so a zero holds the place and is
        // overwritten at the end. The start is kept as an offset because appending may move the
        // string's memory.
        size_t start = bytes.size(), count = 0;
        AppendCount(bytes, 0);
        const void *key = nullptr, *entry;
        for (; type.next(value, key, entry); ++count) {
            WriteBinary(*type.key, key, bytes);
            WriteBinary(*type.element, entry, bytes);
        }
        std::memcpy(&bytes[start], &count, sizeof(uint32_t));
        return;
    }
    case ValueType::List:
    case ValueType::Array:
    case ValueType::Optional:
    case ValueType::Shared: {
        auto elements = type.ElementsOf(value);
        // A list writes a 32-bit count and an optional or shared value one byte of 0 or 1. An
        // array writes none, since its type fixes the length.
        if (type.kind == ValueType::List) AppendCount(bytes, elements.count);
        else if (type.kind != ValueType::Array) bytes += static_cast<char>(elements.count);
        for (size_t i = 0; i < elements.count; ++i) WriteBinary(*type.element, elements[i], bytes);
    }
    }
}

}
