/*
 * Reads JSON text straight into typed memory that ValueType and FieldTable describe, and writes
 * such memory back as JSON. On the way in, RapidJSON's parser calls back into a stack of open
 * objects and arrays; a key or the position in an array selects the destination, and the value
 * that follows is stored there. Containers push a level when they open and pop it when they close,
 * while unwanted values are merely counted until they end. A callback that fails records its
 * message with path and position and returns false, which stops the parser. Writing is a plain
 * recursion over the type.
 */
#include "engine/base/Json.h"

#include "engine/base/Drivers.h"
#include "engine/base/Log.h"

#include <algorithm>
#include <rapidjson/error/en.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <set>

namespace engine {

namespace {

// A SAX handler that stores each value directly in its field.
class JsonReader {
public:
    // `origin` is the place where `text` begins, so that errors in an extracted piece can name a
    // position in its whole file. The parser overwrites its input while decoding strings, so it
    // works on `copy`, while `text` stays intact for counting lines and cutting out raw source.
    // `copy` must be declared before `stream`, which takes a pointer to its data.
    JsonReader(std::string_view text, const TextPlace& origin, const LinkReference& link, const KeyWarnings& warnings)
        : text(text), copy(text), stream(copy.data()), link(link), warnings(warnings), reached(origin) {}

    // If `fields` is not null, it replaces the field table of `type`.
    std::string Read(const ValueType& type, void* target, const FieldTable* fields) {
        root = {&type, static_cast<char*>(target)};
        rootFields = fields;

        rapidjson::Reader parser;
        constexpr unsigned flags = rapidjson::kParseIterativeFlag | rapidjson::kParseInsituFlag |
            rapidjson::kParseNumbersAsStringsFlag; // ReadPlain parses numbers exactly and checks their range
        // Parsing also stops when a callback returns false. `error` then already holds the precise
        // message, and the parser's general one must not replace it.
        if (!parser.Parse<flags>(stream, *this)) {
            if (error.empty()) Fail(rapidjson::GetParseError_En(parser.GetParseErrorCode()), parser.GetErrorOffset());
        } else if (stream.Tell() < text.size()) {
            Fail("a zero byte", stream.Tell()); // the parser takes it for the end of the input
        }
        return std::move(error);
    }

    // Empties an optional or shared value, and copies the default into a record's field. Elements
    // of lists and maps and the root have no `initial`, so null leaves them as they are. The early
    // return serves two cases: inside a skipped value there is no error and parsing goes on, but
    // after a failed Next it stops.
    bool Null() {
        Slot slot;
        if (skipped || !Next(slot)) return error.empty();
        if (!slot.type) return true;
        if (slot.type->kind == ValueType::Optional || slot.type->kind == ValueType::Shared)
            slot.type->elements(slot.value, 0);
        else if (slot.initial) CopyValue(*slot.type, slot.initial, slot.value);
        return true;
    }
    // Booleans, numbers and strings all reach ReadPlain as text, so 5 and "5" are treated alike.
    // The quoted inf and nan that WriteNumber produces rely on this.
    bool Bool(bool value) { return Plain(value ? "true" : "false"); }
    bool RawNumber(const char* digits, rapidjson::SizeType length, bool) { return Plain({digits, length}); }
    bool String(const char* value, rapidjson::SizeType length, bool) { return Plain({value, length}); }

    bool Key(const char* value, rapidjson::SizeType length, bool) {
        if (skipped) return true;

        std::string_view name(value, length);
        Level& level = levels.back();
        // A key that matches nothing leaves the slot without a type, which makes the following
        // value be skipped. A field that is not saved is treated like an unknown key.
        level.child = {};
        if (level.type->kind == ValueType::Map) return NextEntry(level, name);

        // Find must leave `next` one past the field that it returns, because PathTo names the
        // current field by `next - 1`.
        const Field* field = level.fields->Find(name, level.next);
        if (field && field->IsSaved()) level.child = SlotOf(level, *field);
        else if (!IsKnownElsewhere(name)) Warn("unknown key '", PathTo(name), "'");
        return true;
    }

    bool StartObject() { return Start(false); }
    bool StartArray() { return Start(true); }
    bool EndObject(rapidjson::SizeType) { return End(); }
    bool EndArray(rapidjson::SizeType) { return End(); }

    // The parser requires these but never calls them, because numbers arrive through RawNumber.
    bool Int(int) { return false; }
    bool Uint(unsigned) { return false; }
    bool Int64(int64_t) { return false; }
    bool Uint64(uint64_t) { return false; }
    bool Double(double) { return false; }

private:
    // The destination of a value. A slot without a type skips the value.
    struct Slot {
        const ValueType* type = nullptr;
        char* value = nullptr;
        const void* initial = nullptr; // the field's default value
    };
    // An object or array that is being read.
    struct Level {
        const ValueType* type;
        char* value;
        bool isArray;
        const FieldTable* fields = nullptr;    // records only
        size_t next = 0;                       // index of the field or element after `child`
        Slot child = {};                       // the destination of the current value
        std::set<std::string_view> names = {}; // maps only: the keys so far, if there are warnings
    };

    // The default comes from the same field of the table's sample record.
    static Slot SlotOf(const Level& level, const Field& field) {
        return {field.type, field.In(level.value), field.In(level.fields->sample)};
    }

    // Finds the destination of the next value.
    bool Next(Slot& slot) {
        if (levels.empty()) {
            slot = root;
            return true;
        }

        Level& level = levels.back();
        // In an array, the arrival of a value is what advances the position. In an object, Key has
        // already chosen the child.
        if (level.isArray && !NextElement(level)) return false;
        slot = level.child;
        return true;
    }

    // Advances to the next element. `child` is cleared first, so the error for a surplus value
    // names the container and not its last element. A record written as an array takes its saved
    // fields in order: if the second of three is not saved, [1, 2] fills the first and the third.
    bool NextElement(Level& level) {
        level.child = {};
        if (level.type->kind == ValueType::Record) {
            auto& fields = level.fields->fields;
            while (level.next < fields.size() && !fields[level.next].IsSaved()) ++level.next;
            if (level.next == fields.size()) return Fail("more values than the record has fields");
            level.child = SlotOf(level, fields[level.next++]);
            return true;
        }

        bool isList = level.type->kind == ValueType::List;
        // A list grows by one per value: for the third, `next` is 2, the list is resized to 3 and
        // the child is element 2. A fixed array keeps its size, so a third value for an array of
        // two finds `next` equal to the count and fails. The elements are fetched anew each time,
        // so no pointer to an earlier one is used after growth.
        auto elements = level.type->elements(level.value, isList ? level.next + 1 : ValueType::Keep);
        if (level.next == elements.count) return Fail("too many values: at most " + std::to_string(elements.count));
        level.child = {level.type->element, elements[level.next++]};
        return true;
    }

    bool NextEntry(Level& level, std::string_view name) {
        MapKey key(*level.type->key);
        // Map keys are text in JSON, so they are parsed into the map's own key type, and a key
        // that does not fit it is an error.
        std::string problem = ReadPlain(*level.type->key, name, key.Get());
        if (!problem.empty()) return Fail(problem);
        // This must come before the warning, because PathTo finds the key by searching for the
        // entry whose value is at `child.value`. The names are views into `copy`, which lives as
        // long as the reader.
        level.child = {level.type->element, static_cast<char*>(level.type->insert(level.value, key.Get()))};
        if (!warnings.file.empty() && !level.names.emplace(name).second)
            Warn("'", PathTo({}), "' occurs twice, and the last one counts");
        return true;
    }

    // The other tables describe the same outermost object, so a key counts as known through them
    // only while that object is the sole open level.
    bool IsKnownElsewhere(std::string_view name) const {
        return levels.size() == 1 &&
            std::ranges::any_of(warnings.others, [&](const FieldTable* fields) { return fields->Find(name); });
    }
    void Warn(const char* problem, const std::string& path, const char* rest) {
        if (warnings.file.empty()) return;
        std::string text = warnings.file + ": " + PlaceOf(stream.Tell()).Text() + ": " + problem;
        if (!warnings.owner.empty()) text.append(warnings.owner) += '.';
        log::Warning(text + path + rest);
    }

    // Creates the element of an optional or shared value and points the slot at it.
    static void Open(Slot& slot) {
        // A loop, because an optional value may itself hold a shared one. The slot ends at the
        // innermost type, without a default.
        while (slot.type->kind == ValueType::Optional || slot.type->kind == ValueType::Shared)
            slot = {slot.type->element, slot.type->elements(slot.value, 1).first};
    }

    // Stores a single value. A raw field accepts only an object, so it is refused here even if
    // IsPlain counts it as plain. Reference strings pass through ReadPlain together with `link`.
    bool Plain(std::string_view value) {
        Slot slot;
        if (skipped || !Next(slot)) return error.empty();
        if (!slot.type) return true;

        Open(slot);
        if (!IsPlain(*slot.type) || slot.type->kind == ValueType::Raw) return FailFor(*slot.type);
        std::string problem = ReadPlain(*slot.type, value, slot.value, link);
        return problem.empty() || Fail(problem);
    }

    // Opens an object or array. Each open container counts once toward the nesting limit, either
    // as a level or in `skipped`, so ignored content is limited too. Types that cannot hold this
    // kind of container fail before a level is pushed, so PathTo still points at the value in its
    // parent.
    bool Start(bool isArray) {
        if (levels.size() + skipped == MaxNesting) return Fail("nested too deeply");
        if (skipped) {
            ++skipped;
            return true;
        }

        Slot slot;
        if (!Next(slot)) return false;
        if (!slot.type || slot.type->kind == ValueType::Reference) {
            // The container itself counts as 1, so End reaches 0 exactly at its closing bracket.
            skipped = 1;
            return true;
        }

        Open(slot);
        const ValueType& type = *slot.type;
        Level level{&type, slot.value, isArray};
        switch (type.kind) {
        // The outermost record may use the caller's table in place of its type's. Records inside
        // it have a level below them and use their own.
        case ValueType::Record: level.fields = levels.empty() && rootFields ? rootFields : &type.fields(); break;
        case ValueType::List:
        case ValueType::Array:
            if (!isArray) return FailFor(type);
            // Values in the file replace the list instead of being appended to it. A fixed array
            // is not reset, so elements beyond the given values keep what they had. Maps are
            // cleared like lists.
            if (type.kind == ValueType::List) type.elements(slot.value, 0);
            break;
        case ValueType::Map:
            if (isArray) return FailFor(type);
            type.clear(slot.value);
            break;
        case ValueType::Raw:
            if (isArray) return FailFor(type);
            // A raw object is skipped like an unknown one, but its start is remembered so that End
            // can cut out its source. The place is stored with it for later errors.
            raw = reinterpret_cast<RawJson*>(slot.value);
            rawBegin = stream.Tell();
            raw->place = PlaceOf(rawBegin);
            skipped = 1;
            return true;
        default: return FailFor(type);
        }
        levels.push_back(level);
        return true;
    }

    // Closes the innermost container. Finish runs once its contents are read, so inner values are
    // finished before the outer ones.
    bool End() {
        if (!skipped) {
            levels.back().type->Finish(levels.back().value);
            levels.pop_back();
            return true;
        }

        if (--skipped == 0 && raw) {
            // The stream still stands on the closing brace, hence the + 1: an object from offset
            // 10 to a brace at 25 has 16 bytes. The source comes from `text`, because strings in
            // `copy` are already decoded.
            raw->text = text.substr(rawBegin, stream.Tell() + 1 - rawBegin);
            raw = nullptr;
        }
        return true;
    }

    // Offsets must not decrease between calls, so that the text is scanned only once.
    const TextPlace& PlaceOf(size_t offset) {
        reached.Pass(text.substr(passed, offset - passed));
        passed = offset;
        return reached;
    }

    bool FailFor(const ValueType& type) {
        bool isList = type.kind == ValueType::List || type.kind == ValueType::Array;
        return Fail(isList                                     ? "expected an array"
                : IsPlain(type) && type.kind != ValueType::Raw ? "expected a single value"
                                                               : "expected an object");
    }
    bool Fail(std::string_view problem) {
        size_t offset = stream.Tell();
        // After true, false or null, the stream is already past the token.
        while (offset > 0 && text[offset - 1] >= 'a' && text[offset - 1] <= 'z') --offset;
        return Fail(problem, offset);
    }
    bool Fail(std::string_view problem, size_t offset) {
        error = FieldError{PathTo({}), std::string(problem)}.Text(PlaceOf(std::min(offset, text.size())).Text());
        return false;
    }

    // Returns the path of the current value, followed by `name` if that is not empty.
    std::string PathTo(std::string_view name) const {
        FieldError found{std::string(name), {}};
        // Walks from the innermost level outward. A level without a current child adds nothing.
        // For items[2].name, the inner record gives name, the list with `next` at 3 gives 2, and
        // the outer record gives items.
        for (size_t i = levels.size(); i-- > 0;) {
            const Level& level = levels[i];
            if (!level.child.type) continue;
            if (level.type->kind == ValueType::Record) found.In(level.fields->fields[level.next - 1].name);
            else if (level.type->kind != ValueType::Map) found.In(level.next - 1);
            else {
                const void *key = nullptr, *value = nullptr;
                // A level does not store its map key, so the entry is recognized by the address of
                // its value.
                while (value != level.child.value && level.type->next(level.value, key, value)) {}
                found.InEntry(*level.type->key, key);
            }
        }
        return found.path;
    }

    std::string_view text;
    std::string copy;                     // the parser decodes strings in place here
    rapidjson::InsituStringStream stream; // during a callback, it points at the start of the token
    const LinkReference& link;
    const KeyWarnings& warnings;
    // The destination while no level is open, which is the outermost value.
    Slot root;
    const FieldTable* rootFields = nullptr;
    std::vector<Level> levels;
    size_t skipped = 0;     // nesting depth inside a value that is being skipped
    RawJson* raw = nullptr; // receives the source text of the skipped value
    size_t rawBegin = 0;
    TextPlace reached;
    size_t passed = 0; // the offset of `reached`
    std::string error;
};

// `Output` is one of RapidJSON's writers.
template<class Output> class JsonWriter {
public:
    JsonWriter(rapidjson::StringBuffer& text, bool isBrief) : output(text), isBrief(isBrief) {}

    void Write(const ValueType& type, const void* value) {
        switch (type.kind) {
        case ValueType::Text: return Text(*static_cast<const std::string*>(value));
        case ValueType::Raw: return Raw(static_cast<const RawJson*>(value)->text);
        // A reference becomes null where it cannot be left out, such as in a list. WriteRecord
        // omits it together with its name.
        case ValueType::Reference: return Raw({});
        case ValueType::Optional:
        case ValueType::Shared: {
            auto elements = type.ElementsOf(value);
            return elements.count ? Write(*type.element, elements.first) : Raw({});
        }
        case ValueType::Record: return WriteRecord(type.fields(), value);
        case ValueType::List:
        case ValueType::Array: {
            output.StartArray();
            auto elements = type.ElementsOf(value);
            for (size_t i = 0; i < elements.count; ++i) Write(*type.element, elements[i]);
            output.EndArray();
            return;
        }
        case ValueType::Map: return WriteMap(type, value);
        default: return WriteNumber(type, value);
        }
    }

private:
    void WriteRecord(const FieldTable& table, const void* record) {
        output.StartObject();
        for (const Field& field : table.fields) {
            if (!field.IsSaved() || field.type->kind == ValueType::Reference) continue;
            // Missing fields keep their value on reading, so brief output restores the record only
            // if the target starts with its defaults. Nested records are shortened in the same
            // way.
            if (isBrief && EqualValues(*field.type, field.In(record), field.In(table.sample))) continue;
            Text(field.name);
            Write(*field.type, field.In(record));
        }
        output.EndObject();
    }

    // Starts from a null key and lets `next` step through the entries. JSON requires string keys,
    // so each is written as its plain text, which NextEntry parses back.
    void WriteMap(const ValueType& type, const void* map) {
        output.StartObject();
        const void *key = nullptr, *entry;
        while (type.next(map, key, entry)) {
            std::string name;
            WritePlain(*type.key, key, name);
            Text(name);
            Write(*type.element, entry);
        }
        output.EndObject();
    }

    // WritePlain's digits round-trip exactly. JSON has no inf and nan, so they are quoted.
    void WriteNumber(const ValueType& type, const void* value) {
        std::string digits;
        WritePlain(type, value, digits);
        // The text of inf and nan ends in a letter, which sorts after '9', while a finite number
        // such as 1e+20 ends in a digit.
        if (type.kind == ValueType::Real && digits.back() > '9') Text(digits);
        else Raw(digits);
    }

    void Text(std::string_view value) { output.String(value.data(), static_cast<rapidjson::SizeType>(value.size())); }
    void Raw(std::string_view json) {
        if (json.empty()) output.Null();
        else output.RawValue(json.data(), json.size(), rapidjson::kObjectType);
    }

    Output output;
    bool isBrief;
};

// The mark is removed before the reader sees the text, so offsets and columns count from the
// character after it.
std::string_view WithoutMark(std::string_view text) {
    return text.starts_with("\xEF\xBB\xBF") ? text.substr(3) : text; // the byte order mark
}

// Tells Start that the root is a record. It carries no field table of its own, so it must be used
// with a table passed to Read.
constexpr ValueType AnyRecord{ValueType::Record, false, 0};

}

std::string ReadJson(std::string_view text, const ValueType& type, void* target, const LinkReference& link,
    const KeyWarnings& warnings) {
    return JsonReader(WithoutMark(text), {}, link, warnings).Read(type, target, nullptr);
}

std::string ReadJsonFields(std::string_view text, const FieldTable& fields, void* owner, const LinkReference& link,
    const KeyWarnings& warnings) {
    return JsonReader(WithoutMark(text), {}, link, warnings).Read(AnyRecord, owner, &fields);
}

std::string ReadJsonFields(const RawJson& json, const FieldTable& fields, void* owner, const LinkReference& link,
    const KeyWarnings& warnings) {
    // Starts counting at the stored place, so errors give the position in the file from which the
    // raw object was taken.
    return JsonReader(json.text, json.place, link, warnings).Read(AnyRecord, owner, &fields);
}

// Appends to `text` and leaves its earlier contents in place.
void WriteJson(const ValueType& type, const void* value, std::string& text, bool isPretty, bool isBrief) {
    rapidjson::StringBuffer written;
    if (isPretty) JsonWriter<rapidjson::PrettyWriter<rapidjson::StringBuffer>>(written, isBrief).Write(type, value);
    else JsonWriter<rapidjson::Writer<rapidjson::StringBuffer>>(written, isBrief).Write(type, value);
    text.append(written.GetString(), written.GetSize());
}

}
