#include "engine/base/Json.h"

#include "engine/base/Scalars.h"

#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

namespace engine {

namespace {

constexpr size_t MaxJsonDepth = 200;

// Takes the parser's events and puts each value straight into its field.
class JsonReader {
public:
    JsonReader(const RawJson& origin, std::string_view text, const LinkReference& link)
        : text(text), copy(text), stream(copy.data()), link(link), line(origin.line), column(origin.column) {}

    std::string Read(const ValueType& type, void* target, const FieldTable* fields) {
        root = {&type, static_cast<char*>(target)};
        rootFields = fields;
        rapidjson::Reader reader;
        constexpr unsigned flags =
            rapidjson::kParseIterativeFlag | rapidjson::kParseInsituFlag | rapidjson::kParseNumbersAsStringsFlag;
        if (reader.Parse<flags>(stream, *this)) {
            // A zero byte ends the text for the parser.
            if (stream.Tell() < text.size()) Fail("a zero byte", stream.Tell());
        } else if (error.empty()) {
            Fail(rapidjson::GetParseError_En(reader.GetParseErrorCode()), reader.GetErrorOffset());
        }
        return std::move(error);
    }

    bool Null() {
        Place place;
        if (skipped || !Next(place)) return error.empty();
        if (!place.type) return true;
        if (place.type->kind == ValueType::Optional || place.type->kind == ValueType::Shared)
            place.type->elements(place.value, 0);
        else if (place.initial) CopyValue(*place.type, place.initial, place.value);
        return true;
    }
    bool Bool(bool value) { return Scalar(value ? "true" : "false", true); }
    bool RawNumber(const char* digits, rapidjson::SizeType length, bool) { return Scalar({digits, length}, false); }
    bool String(const char* text, rapidjson::SizeType length, bool) { return Scalar({text, length}, false); }

    bool Key(const char* text, rapidjson::SizeType length, bool) {
        if (skipped) return true;
        std::string_view name(text, length);
        Level& level = levels.back();
        if (level.type->kind == ValueType::Map) return MapKey(level, name);
        const Field* field = level.fields->Find(name, level.next);
        level.child = field && field->IsSaved() ? PlaceOf(level, *field) : Place();
        return true;
    }

    bool StartObject() { return Start(false); }
    bool StartArray() { return Start(true); }
    bool EndObject(rapidjson::SizeType) { return End(); }
    bool EndArray(rapidjson::SizeType) { return End(); }

    // The numbers come as text.
    bool Int(int) { return false; }
    bool Uint(unsigned) { return false; }
    bool Int64(int64_t) { return false; }
    bool Uint64(uint64_t) { return false; }
    bool Double(double) { return false; }

private:
    // Where a value belongs; without a type it is skipped.
    struct Place {
        const ValueType* type = nullptr;
        char* value = nullptr;
        const void* initial = nullptr; // a field's default
    };
    // An object or array under way.
    struct Level {
        const ValueType* type;
        char* value;
        bool isArray;
        const FieldTable* fields = nullptr; // of a record
        size_t next = 0;                    // the field or element that probably comes next
        Place child = {};                   // where the value under way belongs
    };

    static Place PlaceOf(const Level& level, const Field& field) {
        return {field.type, field.In(level.value), field.In(level.fields->sample)};
    }

    // Finds where the value that comes now belongs.
    bool Next(Place& place) {
        if (levels.empty()) return place = root, true;
        Level& level = levels.back();
        if (level.isArray && !NextElement(level)) return false;
        place = level.child;
        return true;
    }

    bool NextElement(Level& level) {
        level.child = {};
        if (level.type->kind == ValueType::Record) {
            auto& fields = level.fields->fields;
            while (level.next < fields.size() && !fields[level.next].IsSaved()) ++level.next;
            if (level.next == fields.size()) return Fail("more values than the record has fields");
            level.child = PlaceOf(level, fields[level.next++]);
            return true;
        }
        bool isList = level.type->kind == ValueType::List;
        auto elements = level.type->elements(level.value, isList ? level.next + 1 : ValueType::Keep);
        if (level.next == elements.count) return Fail("more than " + std::to_string(elements.count) + " values");
        level.child = {level.type->element, elements[level.next++]};
        return true;
    }

    bool MapKey(Level& level, std::string_view name) {
        std::string text;
        uint64_t number = 0;
        bool isText = level.type->key->kind == ValueType::Text;
        void* key = isText ? static_cast<void*>(&text) : &number;
        if (std::string problem = ReadScalar(*level.type->key, name, key); !problem.empty()) return Fail(problem);
        level.child = {level.type->element, static_cast<char*>(level.type->insert(level.value, key))};
        return true;
    }

    // An optional or shared value is read as what it holds.
    static void Open(Place& place) {
        while (place.type->kind == ValueType::Optional || place.type->kind == ValueType::Shared)
            place = {place.type->element, place.type->elements(place.value, 1).first};
    }

    bool Scalar(std::string_view value, bool isBool) {
        Place place;
        if (skipped || !Next(place)) return error.empty();
        if (!place.type) return true;
        Open(place);
        std::string problem;
        switch (place.type->kind) {
        case ValueType::Bool:
        case ValueType::Text:
        case ValueType::Real: problem = ReadScalar(*place.type, value, place.value); break;
        case ValueType::Int:
        case ValueType::Enum:
            problem = ReadScalar(*place.type, isBool ? value == "true" ? "1" : "0" : value, place.value);
            break;
        case ValueType::Reference:
            if (link) problem = link(*place.type, place.value, value);
            break;
        default: problem = "expected " + Expected(*place.type);
        }
        return problem.empty() || Fail(problem);
    }

    static std::string Expected(const ValueType& type) {
        switch (type.kind) {
        case ValueType::Bool: return "true or false";
        case ValueType::Int:
        case ValueType::Enum: return "a whole number";
        case ValueType::Real: return "a number";
        case ValueType::Text: return "a text";
        case ValueType::List:
        case ValueType::Array: return "an array";
        default: return "an object";
        }
    }

    bool Start(bool isArray) {
        if (levels.size() + skipped == MaxJsonDepth) return Fail("nested too deeply");
        if (skipped) return ++skipped, true;
        Place place;
        if (!Next(place)) return false;
        if (!place.type || place.type->kind == ValueType::Reference) return skipped = 1, true;
        Open(place);
        const ValueType& type = *place.type;
        Level level{&type, place.value, isArray};
        bool isExpected = false;
        switch (type.kind) {
        case ValueType::Record:
            isExpected = true;
            level.fields = levels.empty() && rootFields ? rootFields : &type.fields();
            break;
        case ValueType::List:
            isExpected = isArray;
            if (isArray) type.elements(place.value, 0);
            break;
        case ValueType::Array: isExpected = isArray; break;
        case ValueType::Map:
            isExpected = !isArray;
            if (!isArray) type.clear(place.value);
            break;
        case ValueType::Raw:
            if (isArray) break;
            raw = reinterpret_cast<RawJson*>(place.value);
            rawBegin = stream.Tell();
            MoveTo(rawBegin);
            raw->line = line;
            raw->column = column;
            skipped = 1;
            return true;
        default: break;
        }
        if (!isExpected) return Fail("expected " + Expected(type));
        levels.push_back(level);
        return true;
    }

    bool End() {
        if (!skipped) return levels.pop_back(), true;
        if (--skipped == 0 && raw) {
            raw->text = text.substr(rawBegin, stream.Tell() + 1 - rawBegin);
            raw = nullptr;
        }
        return true;
    }

    // Leads `line` and `column` on to this offset.
    void MoveTo(size_t offset) {
        for (; counted < offset; ++counted) {
            if (text[counted] == '\n') ++line, column = 1;
            else if ((text[counted] & 0xC0) != 0x80) ++column; // the first byte of a character
        }
    }

    std::string Path() const {
        std::string path;
        for (const Level& level : levels) {
            if (!level.child.type) break;
            if (level.type->kind == ValueType::Record) {
                if (!path.empty()) path += '.';
                path += level.fields->fields[level.next - 1].name;
            } else if (level.type->kind == ValueType::Map) {
                const void *key = nullptr, *value = nullptr;
                while (value != level.child.value && level.type->next(level.value, key, value)) {}
                path += '[';
                WriteScalar(*level.type->key, key, path);
                path += ']';
            } else {
                path += '[' + std::to_string(level.next - 1) + ']';
            }
        }
        return path;
    }

    bool Fail(std::string_view problem) {
        size_t offset = stream.Tell();
        while (offset > 0 && text[offset - 1] >= 'a' && text[offset - 1] <= 'z') --offset; // true, false, null
        return Fail(problem, offset);
    }
    bool Fail(std::string_view problem, size_t offset) {
        MoveTo(std::min(offset, text.size()));
        error = "line " + std::to_string(line) + ", column " + std::to_string(column) + ": ";
        if (std::string path = Path(); !path.empty()) error += path + ": ";
        error += problem;
        return false;
    }

    std::string_view text;
    std::string copy; // the parser decodes texts in place
    // Stands at the beginning of a token during its event.
    rapidjson::InsituStringStream stream;
    const LinkReference& link;
    Place root;
    const FieldTable* rootFields = nullptr;
    std::vector<Level> levels;
    size_t skipped = 0;     // levels of objects and arrays that nobody wants
    RawJson* raw = nullptr; // gets the text of what is skipped
    size_t rawBegin = 0;
    size_t counted = 0; // where `line` and `column` are
    int line, column;
    std::string error;
};

class JsonWriter {
public:
    JsonWriter(std::string& text, bool isPretty) : text(text), isPretty(isPretty) {}

    void Write(const ValueType& type, const void* value) {
        switch (type.kind) {
        case ValueType::Text: return Quote(*static_cast<const std::string*>(value));
        case ValueType::Raw: {
            auto& json = static_cast<const RawJson*>(value)->text;
            text += json.empty() ? "null" : json;
            return;
        }
        case ValueType::Reference: text += "null"; return;
        case ValueType::Optional:
        case ValueType::Shared: {
            auto elements = type.ElementsOf(value);
            if (elements.count) Write(*type.element, elements.first);
            else text += "null";
            return;
        }
        case ValueType::Record:
            text += '{';
            for (auto& field : type.fields().fields) {
                if (!field.IsSaved() || field.type->kind == ValueType::Reference) continue;
                Name(field.name);
                Write(*field.type, field.In(value));
            }
            return Close('{', '}');
        case ValueType::List:
        case ValueType::Array: {
            text += '[';
            auto elements = type.ElementsOf(value);
            for (size_t i = 0; i < elements.count; ++i) {
                Separate('[');
                Write(*type.element, elements[i]);
            }
            return Close('[', ']');
        }
        case ValueType::Map: {
            text += '{';
            const void *key = nullptr, *entry;
            while (type.next(value, key, entry)) {
                std::string name;
                WriteScalar(*type.key, key, name);
                Name(name);
                Write(*type.element, entry);
            }
            return Close('{', '}');
        }
        case ValueType::Real: {
            size_t begin = text.size();
            WriteScalar(type, value, text);
            if (text.back() <= '9') return;
            text.insert(begin, 1, '"'); // inf, -inf, nan
            text += '"';
            return;
        }
        default: WriteScalar(type, value, text);
        }
    }

private:
    // Between two values of a list or object, and before the first.
    void Separate(char bracket) {
        if (text.back() == bracket) ++depth;
        else text += ',';
        BreakLine();
    }
    void Name(std::string_view name) {
        Separate('{');
        Quote(name);
        text += isPretty ? ": " : ":";
    }
    void Close(char opening, char closing) {
        if (text.back() != opening) {
            --depth;
            BreakLine();
        }
        text += closing;
    }
    void BreakLine() {
        if (isPretty) text.append(1, '\n').append(4 * depth, ' ');
    }

    void Quote(std::string_view value) {
        text += '"';
        for (size_t begin = 0;;) {
            size_t end = begin;
            while (end < value.size() && value[end] != '"' && value[end] != '\\' && (value[end] & 0xE0)) ++end;
            text += value.substr(begin, end - begin);
            if (end == value.size()) break;
            Escape(value[end]);
            begin = end + 1;
        }
        text += '"';
    }
    void Escape(char c) {
        text += '\\';
        if (c == '"' || c == '\\') text += c;
        else if (c == '\n') text += 'n';
        else if (c == '\t') text += 't';
        else if (c == '\r') text += 'r';
        else text.append("u00").append(1, c < 16 ? '0' : '1').append(1, "0123456789abcdef"[c & 15]);
    }

    std::string& text;
    bool isPretty;
    size_t depth = 0;
};

std::string ReadJsonText(std::string_view text, const ValueType& type, void* target, const LinkReference& link,
    const FieldTable* fields = nullptr, const RawJson& origin = {}) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    return JsonReader(origin, text, link).Read(type, target, fields);
}

constexpr ValueType AnyRecord{ValueType::Record, false, 0};

}

std::string ReadJson(std::string_view text, const ValueType& type, void* target, const LinkReference& link) {
    return ReadJsonText(text, type, target, link);
}

std::string ReadJsonFields(std::string_view text, const FieldTable& fields, void* owner, const LinkReference& link) {
    return ReadJsonText(text, AnyRecord, owner, link, &fields);
}

std::string ReadJsonFields(const RawJson& json, const FieldTable& fields, void* owner, const LinkReference& link) {
    return ReadJsonText(json.text, AnyRecord, owner, link, &fields, json);
}

void WriteJson(const ValueType& type, const void* value, std::string& text, bool isPretty) {
    JsonWriter(text, isPretty).Write(type, value);
}

}
