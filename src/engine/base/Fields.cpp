/*
 * Compares, copies and searches values whose type is known only at run time, by walking ValueType
 * descriptions and field tables. EqualValues, CopyValue and VisitReferencesIn each switch on the
 * kind and recurse into records, elements and map values until they reach plain data. The tables
 * they follow are built by Push, once per listed member. Nothing here keeps state between calls,
 * so the caller must pass pointers to constructed values that match the given type.
 */
#include "engine/base/Fields.h"

#include <cstring>

namespace engine {

using V = ValueType;

const Field* FieldTable::Find(std::string_view name, size_t& next) const {
    // Wraps around, so each field is tried once wherever the search starts. With 3 fields and
    // `next` at 3, the order is 0, 1, 2. A failed search leaves `next` as it was.
    for (size_t tried = 0; tried < fields.size(); ++tried) {
        size_t i = (next + tried) % fields.size();
        if (fields[i].name != name) continue;
        next = i + 1;
        return &fields[i];
    }
    return nullptr;
}

const Field* FieldTable::Find(std::string_view name) const {
    size_t next = 0;
    return Find(name, next);
}

// `names` is the stringified argument list of FIELDS. Consumes its first entry.
void FieldTable::Push(
    std::string_view& names, const void* member, uint8_t marks, std::string_view name, const ValueType& type) {
    size_t end = 0;
    // Only a comma outside parentheses ends an entry, so the one inside Named("m_Name", name) does
    // not split it.
    for (int depth = 0; end < names.size() && (depth || names[end] != ','); ++end)
        depth += (names[end] == '(') - (names[end] == ')');
    std::string_view own = names.substr(0, end);
    names.remove_prefix(std::min(end + 1, names.size()));

    // Unwraps a mark: Named("m_Name", name) is cut to its arguments, then to what follows the last
    // comma, and trimmed to name.
    if (size_t bracket = own.rfind('('); bracket != own.npos)
        own = own.substr(bracket + 1, own.find(')') - bracket - 1);
    if (size_t comma = own.rfind(','); comma != own.npos) own.remove_prefix(comma + 1);
    while (!own.empty() && own.front() == ' ') own.remove_prefix(1);
    while (!own.empty() && own.back() == ' ') own.remove_suffix(1);

    auto offset = static_cast<const char*>(member) - static_cast<const char*>(sample);
    fields.push_back({name.empty() ? own : name, static_cast<uint32_t>(offset), marks, &type});
}

static bool EqualElements(const V& type, V::Elements a, V::Elements b) {
    if (a.count != b.count) return false;
    for (size_t i = 0; i < a.count; ++i)
        if (!EqualValues(type, a[i], b[i])) return false;
    return true;
}

static bool EqualMaps(const V& type, const void* a, const void* b) {
    const void *keyA = nullptr, *keyB = nullptr, *valueA, *valueB;
    // Both maps iterate in key order, so equal maps yield the same keys in step.
    while (type.next(a, keyA, valueA))
        if (!type.next(b, keyB, valueB) || !EqualValues(*type.key, keyA, keyB) ||
            !EqualValues(*type.element, valueA, valueB))
            return false;
    // Catches extra entries in `b`. If `a` is empty, `keyB` is still null and this asks for the
    // first entry of `b`.
    return !type.next(b, keyB, valueB);
}

bool EqualValues(const V& type, const void* a, const void* b) {
    switch (type.kind) {
    case V::Text:
    case V::Raw: // RawJson starts with its string
        return *static_cast<const std::string*>(a) == *static_cast<const std::string*>(b);
    case V::Record:
        for (auto& field : type.fields().fields)
            if (field.IsSaved() && !EqualValues(*field.type, field.In(a), field.In(b))) return false;
        return true;
    case V::List:
    case V::Array:
    case V::Optional:
    // Shared elements are compared by content, so two separate but equal objects match.
    case V::Shared: return EqualElements(*type.element, type.ElementsOf(a), type.ElementsOf(b));
    case V::Map: return EqualMaps(type, a, b);
    case V::Reference: return static_cast<const AnyRef*>(a)->life == static_cast<const AnyRef*>(b)->life;
    default: return std::memcmp(a, b, type.size) == 0; // bitwise, as determinism checks need for floats
    }
}

void CopyFields(const FieldTable& table, const void* from, void* to) {
    for (auto& field : table.fields) CopyValue(*field.type, field.In(from), field.In(to));
}

void CopyValue(const V& type, const void* from, void* to) {
    switch (type.kind) {
    case V::Text: *static_cast<std::string*>(to) = *static_cast<const std::string*>(from); break;
    case V::Raw: *static_cast<RawJson*>(to) = *static_cast<const RawJson*>(from); break;
    case V::Record: CopyFields(type.fields(), from, to); break;
    case V::List:
    case V::Array:
    case V::Optional: {
        // Resizing first gives each source element a target to be copied into; an Array ignores
        // the count.
        V::Elements source = type.ElementsOf(from), target = type.elements(to, source.count);
        for (size_t i = 0; i < source.count; ++i) CopyValue(*type.element, source[i], target[i]);
        break;
    }
    case V::Shared:
        *static_cast<std::shared_ptr<const void>*>(to) = *static_cast<const std::shared_ptr<const void>*>(from);
        break;
    case V::Map: {
        // `from` and `to` must be different maps, or this would empty the source.
        type.clear(to);
        const void *key = nullptr, *value;
        while (type.next(from, key, value)) CopyValue(*type.element, value, type.insert(to, key));
        break;
    }
    // References also end up here, which copies their pointer and life together.
    default: std::memcpy(to, from, type.size);
    }
}

static void VisitReferencesIn(const V& type, void* value, const std::function<void(AnyRef&)>& visit) {
    switch (type.kind) {
    case V::Reference: visit(*static_cast<AnyRef*>(value)); break;
    case V::Record: VisitReferences(type.fields(), value, visit); break;
    case V::List:
    case V::Array:
    case V::Optional: {
        V::Elements elements = type.ElementsOf(value);
        for (size_t i = 0; i < elements.count; ++i) VisitReferencesIn(*type.element, elements[i], visit);
        break;
    }
    case V::Map: {
        const void *key = nullptr, *entry;
        while (type.next(value, key, entry)) VisitReferencesIn(*type.element, const_cast<void*>(entry), visit);
        break;
    }
    // Shared elements are not entered, so references inside them are not visited.
    default: break;
    }
}

void VisitReferences(const FieldTable& table, void* owner, const std::function<void(AnyRef&)>& visit) {
    // Unlike EqualValues, this includes fields marked Unsaved.
    for (auto& field : table.fields) VisitReferencesIn(*field.type, field.In(owner), visit);
}

}
