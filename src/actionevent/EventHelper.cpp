/*
 * Turns authored text and XML into event records by walking their field tables, so that an event
 * class needs no parser of its own. For commands, ReadValue picks a reader by the kind of each
 * field, and the readers for records and lists call back into it. The Rules passed down decide
 * whether missing or malformed input ends the record, refuses it or is let through. XML finds
 * fields by name instead of order, but shares the number and key readers. The functions at the end
 * map an Outcome to what their callers expect.
 */
#include "actionevent/EventHelper.h"

#include "core/FQuaternion.h"

#include <cstring>
#include <pugixml.hpp>

namespace morvane {

namespace {

using V = ValueType;

// Splits a string at a separator; an empty string is one empty value.
class Tokens {
public:
    Tokens(std::string_view text, char separator) : rest(text), separator(separator) {}

    std::optional<std::string_view> Next() {
        if (isOver) return std::nullopt;

        std::string_view token = rest.substr(0, rest.find(separator));
        // Equal sizes mean that no separator is left, so this token is the last. "a," gives "a",
        // then an empty token, then nullopt.
        isOver = token.size() == rest.size();
        rest.remove_prefix(token.size() + !isOver);
        return token;
    }
    // Counts the values still to come, not those already taken.
    size_t Count() const { return isOver ? 0 : std::count(rest.begin(), rest.end(), separator) + 1; }

private:
    std::string_view rest;
    char separator;
    bool isOver = false;
};

// How reading a value ends.
enum class Outcome {
    Good,
    Skipped, // the value is malformed, and its list leaves it out
    Over,    // the record ends here and is valid
    Refused, // the record is invalid
};
using enum Outcome;

struct Rules {
    Outcome ifMissing, ifBad; // a malformed number reads as 0
};
// Lenient lets a command stop early and still be valid. Strict refuses a gap as well as a bad
// number. Forgiving refuses a gap but lets a bad number pass as 0.
constexpr Rules Lenient{Over, Over}, Strict{Refused, Refused}, Forgiving{Refused, Good};

// Overwrites the value even if parsing fails, so a field at which a lenient record ends holds 0
// and not its default.
template<class T> bool Store(std::string_view text, void* value) {
    std::optional<T> number = ParseNumber<T>(text);
    *static_cast<T*>(value) = number.value_or(T());
    return number.has_value();
}

template<class... Ts> bool StoreWhole(const V& type, std::string_view text, void* value) {
    // At most one of the types matches in size and sign, and only that one is stored. A width
    // outside the list, such as int64_t, gives false and writes nothing.
    return ((type.size == sizeof(Ts) && type.isSigned == std::is_signed_v<Ts> && Store<Ts>(text, value)) || ...);
}

bool ReadNumber(const V& type, std::string_view text, void* value) {
    if (type.kind == V::Real) return Store<float>(text, value);
    return StoreWhole<uint8_t, int16_t, uint16_t, int32_t, uint32_t>(type, text, value);
}

void ReadEnum(const V& type, std::string_view text, void* value) {
    // Malformed text leaves the enum as it was and is no error.
    if (auto number = ParseNumber<int32_t>(text)) std::memcpy(value, &*number, type.size);
}

Outcome ReadValue(Tokens& tokens, const V& type, void* value, Rules rules);

Outcome ReadFields(Tokens& tokens, const V& type, void* record, Rules rules) {
    for (const Field& field : type.fields().fields) {
        // With Forgiving, "1,x,3" gives a Vector3 of (1, 0, 3), but refuses a Vector3Int.
        Outcome ifBad = field.type->kind == V::Int ? Refused : rules.ifBad; // integer vectors are strict
        Outcome outcome = ReadValue(tokens, *field.type, field.In(record), {rules.ifMissing, ifBad});
        // Earlier fields are already written at this point, so after a failure the caller must
        // discard the record or accept it half-filled.
        if (outcome != Good) return outcome;
    }
    return Good;
}
template<class T> Outcome ReadFields(Tokens& tokens, T& record, Rules rules) {
    return ReadFields(tokens, valueType<T>, &record, rules);
}

size_t TokenCount(const V& type) {
    if (type.kind != V::Record) return 1;
    size_t count = 0;
    // Nested records are flattened: CurveKeyText needs 7 values, and CameraKeyText needs 1 + 4 * 3
    // + 1 = 14.
    for (const Field& field : type.fields().fields) count += TokenCount(*field.type);
    return count;
}

// Reads a record from one token; skips it unless the number of values matches.
template<class T> Outcome ReadKey(std::string_view text, T& key, Outcome ifBad, char separator = '@') {
    Tokens parts(text, separator);
    return parts.Count() == TokenCount(valueType<T>) ? ReadFields(parts, key, {Refused, ifBad}) : Skipped;
}

// Returns false if one of the keys is malformed.
template<class T> bool ReadPath(std::string_view text, std::vector<T>& path) {
    Tokens keys(text, '|');
    // The key is appended before it is read, so a failed path ends in an unusable key. A wrong
    // number of values fails the whole path here, whereas ReadCurve and ReadList only leave such a
    // key out.
    while (auto key = keys.Next())
        if (ReadKey(*key, path.emplace_back(), Good) != Good) return false;
    return true;
}

// Follows the order of the text, where inWeight comes before outTangent. The key built in
// ReadCurve takes both tangents first.
struct CurveKeyText {
    float time = 0, value = 0, inTangent = 0, inWeight = 0, outTangent = 0, outWeight = 0;
    int32_t weightedMode = 0;
    FIELDS(time, value, inTangent, inWeight, outTangent, outWeight, weightedMode)
};

struct CameraKeyText {
    float time = 0;
    Vector3 position, inTan, outTan, eulerAngle;
    float fov = 0;
    FIELDS(time, position, inTan, outTan, eulerAngle, fov)

    void Fill(CurveData& key) const {
        auto rotation = static_cast<Quaternion>(FQuaternion::Euler(eulerAngle));
        // Set by position, so it depends on the order of CurveData's members; the empty braces are
        // lookat.
        key = {time, position, inTan, outTan, rotation, {}, fov};
    }
};

Outcome ReadText(std::string_view text, CurveData& key, char separator = '@') {
    CameraKeyText read;
    Outcome outcome = ReadKey(text, read, Refused, separator);
    // Runs after a failure too. ReadList then reuses the slot for the next key or cuts it off.
    read.Fill(key);
    return outcome;
}

Outcome ReadText(std::string_view text, ActionStatePropertyData& motion, char separator = '/') {
    Tokens parts(text, separator);
    motion = {};
    // The outcomes of both flags can be ignored: if a flag is missing, so are the physic values
    // after it, and their reading refuses the record.
    ReadValue(parts, valueType<bool>, &motion.bUseFrame, Forgiving);
    ReadValue(parts, valueType<bool>, &motion.bUseEnd, Forgiving);
    motion.Frames = EventHelper::ReadSplineTracker(parts.Next().value_or(""));
    // Takes 15 values, parts 4 to 18 of the text. Only part 19, the flags, may be absent.
    if (ReadFields(parts, motion.physic, Forgiving) != Good) return Refused;

    if (auto flags = parts.Next()) Store<uint8_t>(*flags, &motion.propertyFlags);
    return Good;
}

Outcome ReadText(std::string_view text, SharedCurve& curve) {
    auto read = EventHelper::ReadCurve(text);
    if (read) curve = *read;
    return read ? Good : Refused;
}

Outcome ReadText(std::string_view text, SpawnSplineData& flight) {
    Tokens parts(text, '/');
    flight = {};
    // Three action names and the path are required, and the speed curve is an optional fifth part.
    // The calls of Next below are dereferenced unchecked because of this test.
    if (parts.Count() < 4) return Refused;

    for (std::string* action : {&flight.startAction, &flight.loopAction, &flight.endAction}) *action = *parts.Next();
    if (!ReadPath(*parts.Next(), flight.Frames)) return Refused;
    return ReadText(parts.Next().value_or(""), flight.speedCurve);
}

template<class T> Outcome ReadPacked(Tokens& tokens, void* value, Rules rules) {
    // The whole value is one token of the outer text, with other separators inside; the type T
    // selects the ReadText overload.
    auto token = tokens.Next();
    return token ? ReadText(*token, *static_cast<T*>(value)) : rules.ifMissing;
}

Outcome ReadList(Tokens& tokens, const V& type, void* list, Rules rules) {
    auto token = tokens.Next();
    if (!token) return rules.ifMissing;
    auto count = ParseNumber<int32_t>(*token);
    // Refused whatever the rules are, because without the count nobody knows where the next field
    // starts.
    if (!count) return Refused;
    // The list keeps what it holds.
    if (*count <= 0) return Good;

    size_t kept = 0;
    for (int32_t i = 0; i < *count; ++i) { // grows as it reads, since the count is untrusted
        // Elements are fetched anew each time, since growing the list may move them. A skipped
        // element does not advance kept, so the next one overwrites its slot.
        Outcome outcome = ReadValue(tokens, *type.element, type.elements(list, kept + 1)[kept], Strict);
        if (outcome == Refused) return Refused;
        kept += outcome == Good;
    }
    // Cuts off the slot of a skipped last element: if the third of three is skipped, the list has
    // grown to 3 but kept is 2.
    type.elements(list, kept);
    type.Finish(list);
    return Good;
}

Outcome ReadRecord(Tokens& tokens, const V& type, void* record, Rules rules) {
    // These three are packed into one token each and must be caught before ReadFields, which would
    // take a token for every member.
    if (IsRecordOf<CurveData>(type)) return ReadPacked<CurveData>(tokens, record, rules);
    if (IsRecordOf<SpawnSplineData>(type)) return ReadPacked<SpawnSplineData>(tokens, record, rules);
    if (IsRecordOf<ActionStatePropertyData>(type)) return ReadPacked<ActionStatePropertyData>(tokens, record, rules);
    return ReadFields(tokens, type, record, rules);
}

// A strict flag is a number; a lenient one is true only for "1".
Outcome ReadFlag(std::string_view token, bool& value, Rules rules) {
    uint8_t flag = token == "1";
    // "2" is true if strict and false if lenient; "x" is refused if strict and false if lenient.
    const bool isGood = rules.ifBad != Refused || Store<uint8_t>(token, &flag);
    value = flag;
    return isGood ? Good : Refused;
}

Outcome ReadValue(Tokens& tokens, const V& type, void* value, Rules rules) {
    if (type.kind == V::Record) return ReadRecord(tokens, type, value, rules);
    if (type.kind == V::List) return ReadList(tokens, type, value, rules);
    if (type.kind == V::Shared) return ReadPacked<SharedCurve>(tokens, value, rules);

    // Taken only now, because the readers above take their tokens themselves, and a record or list
    // may need several.
    auto token = tokens.Next();
    if (!token) return rules.ifMissing;

    switch (type.kind) {
    case V::Text: *static_cast<std::string*>(value) = *token; return Good;
    case V::Enum: ReadEnum(type, *token, value); return Good;
    case V::Bool: return ReadFlag(*token, *static_cast<bool*>(value), rules);
    default: return ReadNumber(type, *token, value) ? Good : rules.ifBad;
    }
}

// ---- XML

bool IsVector(const V& type) {
    if (type.kind != V::Record) return false;
    auto isNumber = [](const Field& field) { return field.type->kind == V::Real || field.type->kind == V::Int; };
    auto& fields = type.fields().fields;
    return std::all_of(fields.begin(), fields.end(), isNumber);
}

bool ReadXmlNumbers(std::string_view text, const V& type, void* value) {
    Tokens tokens(text, ',');
    // A wrong number of values is no error and leaves the vector unchanged. With the right number,
    // one malformed value refuses the event.
    if (type.kind == V::Record)
        return tokens.Count() != TokenCount(type) || ReadFields(tokens, type, value, Strict) == Good;

    // Must be taken before the loop, as each Next lowers the count.
    size_t count = tokens.Count();
    auto elements = type.elements(value, count);
    for (size_t i = 0; i < count; ++i)
        if (!ReadNumber(*type.element, *tokens.Next(), elements[i])) return false;
    type.Finish(value);
    return true;
}

bool ReadXmlValue(const char* text, const V& type, void* value, bool isBase) {
    switch (type.kind) {
    // A base flag is off only for "0" and an own flag is on only for "1", so "true" switches the
    // first on and the second off.
    case V::Bool:
        *static_cast<bool*>(value) = isBase ? text != std::string_view("0") : text == std::string_view("1");
        return true;
    case V::Text: *static_cast<std::string*>(value) = text; return true;
    case V::Enum: ReadEnum(type, text, value); return true;
    case V::Int:
    // In a base field a malformed number is accepted as 0; in an own field it refuses the event.
    case V::Real: return ReadNumber(type, text, value) || isBase;
    case V::List: return ReadXmlNumbers(text, type, value);
    default: return !IsVector(type) || ReadXmlNumbers(text, type, value);
    }
}

// Every number has an attribute: "time", "positionX", ...
bool ReadXmlCameraKey(const pugi::xml_node& xml, CurveData& key) {
    CameraKeyText read;
    auto readNumber = [&](const std::string& name, void* number) {
        return ReadNumber(valueType<float>, xml.attribute(name.c_str()).value(), number);
    };
    for (const Field& field : valueType<CameraKeyText>.fields().fields) {
        std::string name(field.name);
        if (field.type->kind == V::Real) {
            if (!readNumber(name, field.In(&read))) return false;
            continue;
        }
        // For the axis x of position, 'x' - 'x' + 'X' is 'X', which gives "positionX".
        for (const Field& axis : field.type->fields().fields)
            if (!readNumber(name + static_cast<char>(axis.name[0] - 'x' + 'X'), axis.In(field.In(&read)))) return false;
    }
    // Reached only when all numbers were good, so a refused key is not touched.
    read.Fill(key);
    return true;
}

bool ReadXmlItem(const pugi::xml_node& xml, const V& type, void* item) {
    if (IsRecordOf<CurveData>(type)) return ReadXmlCameraKey(xml, *static_cast<CurveData*>(item));
    Tokens tokens(xml.attribute("value").value(), ',');
    // With too few values the item keeps its defaults, and surplus values are ignored.
    return tokens.Count() < TokenCount(type) || ReadFields(tokens, type, item, Forgiving) == Good;
}

// Records of a list are the children of an element that has its name.
bool ReadXmlList(const pugi::xml_node& xml, const char* name, const V& type, void* list) {
    size_t count = 0;
    for (pugi::xml_node element : xml.children(name)) {
        // Camera keys are the exception: those of several elements with this name are joined in
        // one list.
        if (!IsRecordOf<CurveData>(*type.element)) type.elements(list, count = 0); // the last element counts
        for (pugi::xml_node item : element.children()) {
            if (item.type() != pugi::node_element) continue;
            ++count;
            if (!ReadXmlItem(item, *type.element, type.elements(list, count)[count - 1])) return false;
        }
    }
    return true;
}

template<class Record> Record ReadAttribute(const pugi::xml_node& node, const char* name) {
    Record record;
    Tokens tokens(node.attribute(name).value(), ',');
    // Returns a fresh record on failure, since this one may be half-filled. For a Vector2, "5"
    // gives the default but "5,x" gives (5, 0).
    return ReadFields(tokens, record, Forgiving) == Good ? record : Record();
}

template<class Record> std::optional<Record> ReadListed(const std::vector<std::string>& values, int offset) {
    Record record;
    const std::vector<Field>& fields = FieldsOf<Record>().fields;
    // Too few values give the default record; nullopt is kept for malformed ones. The sign is
    // tested first because the sum is unsigned.
    if (offset < 0 || offset + fields.size() > values.size()) return record;

    for (const Field& field : fields) {
        // Splitting at a null character makes the whole string one token, commas included.
        Tokens whole(values[offset++], '\0');
        if (ReadValue(whole, *field.type, field.In(&record), Strict) != Good) return std::nullopt;
    }
    return record;
}

}

std::vector<std::string> BaseEventParameter::CheckParameter(std::string_view values) {
    std::vector<std::string> result;
    for (Tokens tokens(values, ','); auto token = tokens.Next();) result.emplace_back(*token);
    return result;
}

bool EventHelper::ReadCommand(std::string_view strCmd, BaseEventParameter& event) {
    Tokens tokens(strCmd, ',');
    const FieldTable& table = event.Type().fields();
    for (const Field& field : table.fields) {
        if (!field.IsSaved()) continue;
        // Inherited fields stand first in the table, so comparing addresses tells them from the
        // class's own. "6:0.5" is refused because base values are missing, while a buff command
        // that ends after the six base values is valid.
        bool isStrict = &field < &table.fields[table.inherited] || field.marks & IsRequired;
        Outcome outcome = ReadValue(tokens, *field.type, field.In(&event), isStrict ? Strict : Lenient);
        if (outcome != Good) return outcome == Over;
    }
    return true;
}

bool EventHelper::ReadXml(const pugi::xml_node& xml, BaseEventParameter& event) {
    const FieldTable& table = event.Type().fields();
    for (const Field& field : table.fields) {
        if (!field.IsSaved()) continue;
        std::string name(field.name);
        if (name == "type") continue; // in XML this attribute holds the event's type code
        if (field.type->kind == V::List && field.type->element->kind == V::Record) {
            if (!ReadXmlList(xml, name.c_str(), *field.type, field.In(&event))) return false;
            continue;
        }

        pugi::xml_attribute attribute = xml.attribute(name.c_str());
        if (name == "totalTriggertCount") { // has two other names in XML
            attribute = xml.attribute("totalTriCount");
            if (!attribute) attribute = xml.attribute("triggerCnt");
        }

        bool isBase = &field < &table.fields[table.inherited];
        // An absent attribute is no error and leaves the field's default.
        if (attribute && !ReadXmlValue(attribute.value(), *field.type, field.In(&event), isBase)) return false;
    }
    return true;
}

std::optional<SharedCurve> EventHelper::ReadCurve(std::string_view strData) {
    if (strData.empty()) return SharedCurve();

    auto curve = std::make_shared<AnimationCurve>();
    // Only a '#' in the first part, before any '|', separates the wrap modes from the keys.
    size_t mark = strData.substr(0, strData.find('|')).find('#');
    if (mark != strData.npos && mark > 0) {
        if (auto modes = ParseNumber<int32_t>(strData.substr(0, mark))) {
            // The upper 16 bits are the mode after the last key and the lower 16 the one before
            // the first: 131073 is 2 * 65536 + 1, so post is 2 and pre is 1.
            curve->postWrapMode = static_cast<WrapMode>(*modes >> 16);
            curve->preWrapMode = static_cast<WrapMode>(*modes & 0xFFFF);
        }
        // The prefix goes even if it is not a number; the curve then keeps its default modes.
        strData.remove_prefix(mark + 1);
    }

    Tokens parts(strData, '|');
    while (auto part = parts.Next()) {
        CurveKeyText key;
        Outcome outcome = ReadKey(*part, key, Refused);
        // A malformed number refuses the whole curve, but a key without exactly 7 values is just
        // left out.
        if (outcome == Refused) return std::nullopt;
        if (outcome == Good)
            curve->AddKey({key.time, key.value, key.inTangent, key.outTangent, key.inWeight, key.outWeight,
                static_cast<WeightedMode>(key.weightedMode & 3)});
    }
    // Not null even if every key was left out; only empty text gives a null curve.
    return curve;
}

bool EventHelper::ReadSplineCurveData(std::string_view data, CurveData& keyF, char split) {
    return ReadText(data, keyF, split) == Good;
}

bool EventHelper::ReadSplineCurveData(const pugi::xml_node& childKey, CurveData& keyF) {
    // Cleared first, so that a failure leaves a default key and not the old one.
    keyF = {};
    return ReadXmlCameraKey(childKey, keyF);
}

bool EventHelper::ReadActionProperty(std::string_view strCmd, ActionStatePropertyData& property, char strPlit) {
    return ReadText(strCmd, property, strPlit) == Good;
}

bool EventHelper::ReadSpawnSplineTracker(std::string_view strContext, SpawnSplineData& spawnSpline) {
    return ReadText(strContext, spawnSpline) == Good;
}

std::vector<SplineTracker::KeyFrame> EventHelper::ReadSplineTracker(std::string_view strContext) {
    std::vector<SplineTracker::KeyFrame> frames;
    // Removes the keys that ReadPath had read before it failed, so callers see a whole path or
    // none.
    if (!ReadPath(strContext, frames)) frames.clear();
    return frames;
}

KeyValueParam EventHelper::ReadKV(const pugi::xml_node& node, const char* strProperty) {
    return ReadAttribute<KeyValueParam>(node, strProperty);
}

Vector2 EventHelper::ReadVec2(const pugi::xml_node& node, const char* strProperty) {
    return ReadAttribute<Vector2>(node, strProperty);
}

Vector3 EventHelper::ReadVec3(const pugi::xml_node& node, const char* strProperty) {
    return ReadAttribute<Vector3>(node, strProperty);
}

KeyValueParam EventHelper::ReadKV(const std::vector<std::string>& vParams, int offset) {
    // DEF replaces malformed values only; if the list is too short, the result is a
    // default-constructed record.
    return ReadListed<KeyValueParam>(vParams, offset).value_or(KeyValueParam::DEF);
}

std::optional<Vector2> EventHelper::ReadVec2(const std::vector<std::string>& vParams, int offset) {
    return ReadListed<Vector2>(vParams, offset);
}

std::optional<Vector3> EventHelper::ReadVec3(const std::vector<std::string>& vParams, int offset) {
    return ReadListed<Vector3>(vParams, offset);
}

}
