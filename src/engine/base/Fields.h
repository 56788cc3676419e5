#pragma once

#include "engine/base/Type.h"

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace engine {

// Describes how a value is stored, so that code which reads, writes, copies or compares values need not be a template.
struct ValueType {
    enum Kind : uint8_t {
        // Plain values, written as a single token in text formats:
        Bool,
        Int,
        Enum,
        Real,
        Text,
        Raw,       // a RawJson
        Reference, // a Ref<T>: copied but never written; the loader links it by name
        // Composite values:
        Record,   // has a field table
        List,     // std::vector
        Array,    // std::array, of fixed length
        Optional, // std::optional or std::unique_ptr, handled as a list of at most one element
        Shared,   // std::shared_ptr, handled like Optional; copies share the element
        Map,      // std::map with string or integer keys
    };
    static constexpr size_t Keep = -1;

    struct Elements {
        char* first;
        size_t count;
        uint32_t size;
        char* operator[](size_t i) const { return first + i * size; }
    };

    Kind kind;
    bool isSigned;                           // Int, Enum
    uint32_t size;                           // sizeof the value
    const FieldTable& (*fields)() = nullptr; // Record
    const ValueType* element = nullptr;      // List, Array, Optional, Shared, Map
    // List, Array, Optional, Shared: resizes to `newCount`, unless that is Keep, and returns the elements.
    Elements (*elements)(void* list, size_t newCount) = nullptr;
    const ValueType* key = nullptr;                        // Map
    void* (*insert)(void* map, const void* key) = nullptr; // Map: returns the value for `key`, creating it if needed
    // Map: advances to the entry after `key`, or to the first if `key` is null. Returns false at the end.
    bool (*next)(const void* map, const void*& key, const void*& value) = nullptr;
    void (*clear)(void* map) = nullptr;
    // Reference: points it at `target`, which may be null. Returns false if the target has the wrong class.
    bool (*link)(void* reference, Object* target) = nullptr;
    void (*finish)(void* list) = nullptr; // List: set only for a ListSet

    // Readers call this once they have filled a list.
    void Finish(void* list) const {
        if (finish) finish(list);
    }

    Elements ElementsOf(const void* list) const { return elements(const_cast<void*>(list), Keep); }
};

struct TextPlace {
    int line = 1, column = 1;
    void Pass(std::string_view text); // advances past `text`
    std::string Text() const;         // "line 3, column 7"
};

// A JSON object kept as text, to be read once its type is known: {"type": "Health", "points": 5}
struct RawJson {
    std::string text;
    TextPlace place = {}; // position in the source file, for later error messages
};

enum FieldMark : uint8_t {
    IsUnsaved = 1,           // copied, but never written, read or compared
    IsOutsideContainers = 2, // left out of compact binary containers
    IsRequired = 4,          // reading a compact text fails if the field is missing
};

struct Field {
    std::string_view name; // as spelled in files
    uint32_t offset;
    uint8_t marks;
    const ValueType* type;

    bool IsSaved() const { return !(marks & IsUnsaved); }
    char* In(void* owner) const { return static_cast<char*>(owner) + offset; }
    const char* In(const void* owner) const { return static_cast<const char*>(owner) + offset; }
};

// A mark wraps a member inside the list:  FIELDS(id, Unsaved(cache), Named("m_Name", name))
template<class T> struct MarkedField {
    T& member;
    uint8_t marks;
    std::string_view name;
};
template<class T> MarkedField<T> Unsaved(T& member) { return {member, IsUnsaved, {}}; }
template<class T> MarkedField<T> NotInContainer(T& member) { return {member, IsOutsideContainers, {}}; }
template<class T> MarkedField<T> Required(T& member) { return {member, IsRequired, {}}; }
template<class T> MarkedField<T> Named(std::string_view name, T& member) { return {member, 0, name}; }

// Lists the serialized fields of a record or component. Place it after the members:   FIELDS(id, name, speed)
// Names, types and defaults come from the members. If the class has a `Base`, its fields come first.
// The macro's own identifiers end in _ so that they cannot shadow a member.
#define FIELDS(...)                                                                                                    \
public:                                                                                                                \
    template<class Table_> void ListFields([[maybe_unused]] Table_& table_) {                                          \
        table_.Add(#__VA_ARGS__ __VA_OPT__(, ) __VA_ARGS__);                                                           \
    }

template<class T> constexpr ValueType DescribeValue();
template<class T> inline constexpr ValueType valueType = DescribeValue<T>();

struct FieldTable {
    std::vector<Field> fields;
    size_t inherited = 0;         // the number of fields that come from the base class
    const void* sample = nullptr; // a default-constructed owner, for offsets and default values

    // Starts searching at `next` and moves it past the field found, which is fast for files in declaration order.
    const Field* Find(std::string_view name, size_t& next) const;
    const Field* Find(std::string_view name) const;

    template<class... Members> void Add([[maybe_unused]] std::string_view names, Members&&... members) {
        (AddOne(names, members), ...);
    }

private:
    template<class T> void AddOne(std::string_view& names, T& member) { Push(names, &member, 0, {}, valueType<T>); }
    template<class T> void AddOne(std::string_view& names, MarkedField<T>& field) {
        Push(names, &field.member, field.marks, field.name, valueType<T>);
    }
    void Push(std::string_view& names, const void* member, uint8_t marks, std::string_view name, const ValueType& type);
};

template<class T>
concept IsRecord = requires(T& value, FieldTable& table) {
    value.ListFields(table);
};

template<class T, class Root> void CollectFields(FieldTable& table, Root& sample) {
    table.inherited = 0;
    if constexpr (requires { typename T::Base; }) {
        CollectFields<typename T::Base>(table, sample);
        table.inherited = table.fields.size();
    }
    if constexpr (IsRecord<T>)
        if constexpr (std::is_same_v<decltype(&T::template ListFields<FieldTable>), void (T::*)(FieldTable&)>)
            static_cast<T&>(sample).ListFields(table); // only if T declares FIELDS itself
}

// The field table of a record or Object class; empty for abstract classes.
template<class T> const FieldTable& FieldsOf() {
    static const FieldTable table = [] {
        FieldTable result;
        if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>) {
            T* sample = New<T>();
            result.sample = sample;
            CollectFields<T>(result, *sample);
        }
        return result;
    }();
    return table;
}

template<class T> struct MapParts : std::false_type {};
template<class K, class V, class C> struct MapParts<std::map<K, V, C>> : std::true_type {};
template<class T> struct SharedPart : std::false_type {};
template<class T> struct SharedPart<std::shared_ptr<T>> : std::true_type { using Type = std::remove_const_t<T>; };
template<class T> struct OptionalPart : std::false_type {};
template<class T> struct OptionalPart<std::optional<T>> : std::true_type {};
template<class T> struct ArrayPart : std::false_type {};
template<class T, size_t N> struct ArrayPart<std::array<T, N>> : std::true_type {};

template<class T> constexpr ValueType DescribeValue() {
    using V = ValueType;
    constexpr uint32_t size = sizeof(T);
    if constexpr (std::is_same_v<T, bool>) return {V::Bool, false, size};
    else if constexpr (std::is_enum_v<T>) return {V::Enum, std::is_signed_v<std::underlying_type_t<T>>, size};
    else if constexpr (std::is_integral_v<T>) return {V::Int, std::is_signed_v<T>, size};
    else if constexpr (std::is_same_v<T, float> || std::is_same_v<T, double>) return {V::Real, true, size};
    else if constexpr (std::is_same_v<T, std::string>) return {V::Text, false, size};
    else if constexpr (std::is_same_v<T, RawJson>) return {V::Raw, false, size};
    else if constexpr (requires(T value) {
                           value.Life();
                           value.Get();
                       }) {
        ValueType type{V::Reference, false, size};
        type.link = [](void* reference, Object* target) { // the target class must be complete at REGISTER
            T& ref = *static_cast<T*>(reference);
            ref = As<typename T::Target>(target);
            return !target || ref;
        };
        return type;
    } else if constexpr (IsRecord<T>) return {V::Record, false, size, &FieldsOf<T>};
    else if constexpr (ArrayPart<T>::value)
        return {V::Array, false, size, nullptr, &valueType<typename T::value_type>, [](void* value, size_t) {
                    T& array = *static_cast<T*>(value);
                    return V::Elements{reinterpret_cast<char*>(array.data()), array.size(), sizeof(array[0])};
                }};
    else if constexpr (OptionalPart<T>::value)
        return {
            V::Optional, false, size, nullptr, &valueType<typename T::value_type>, [](void* value, size_t newCount) {
                T& option = *static_cast<T*>(value);
                if (newCount == 0) option.reset();
                else if (newCount != V::Keep) option.emplace();
                using Element = typename T::value_type;
                return V::Elements{
                    option ? reinterpret_cast<char*>(&*option) : nullptr, option.has_value(), sizeof(Element)};
            }};
    else if constexpr (requires(T value) { value.reset(value.release()); })
        return {
            V::Optional, false, size, nullptr, &valueType<typename T::element_type>, [](void* value, size_t newCount) {
                using Element = typename T::element_type;
                T& owner = *static_cast<T*>(value);
                if (newCount == 0) owner.reset();
                else if (newCount != V::Keep) owner.reset(New<Element>());
                return V::Elements{reinterpret_cast<char*>(owner.get()), owner ? 1u : 0u, sizeof(Element)};
            }};
    else if constexpr (SharedPart<T>::value)
        return {V::Shared, false, size, nullptr, &valueType<typename SharedPart<T>::Type>,
            [](void* value, size_t newCount) {
                using Element = typename SharedPart<T>::Type;
                T& shared = *static_cast<T*>(value);
                if (newCount == 0) shared = nullptr;
                else if (newCount != V::Keep) shared = std::make_shared<Element>(); // never modify a shared element
                auto* first = reinterpret_cast<char*>(const_cast<Element*>(shared.get()));
                return V::Elements{first, shared ? 1u : 0u, sizeof(Element)};
            }};
    else if constexpr (MapParts<T>::value) {
        using Key = typename T::key_type;
        static_assert(
            std::is_same_v<Key, std::string> || std::is_integral_v<Key>, "map keys must be strings or integers");
        ValueType type{V::Map, false, size, nullptr, &valueType<typename T::mapped_type>};
        type.key = &valueType<Key>;
        type.insert = [](void* map, const void* key) -> void* {
            return &(*static_cast<T*>(map))[*static_cast<const Key*>(key)];
        };
        type.next = [](const void* map, const void*& key, const void*& value) {
            const T& entries = *static_cast<const T*>(map);
            auto entry = key ? entries.upper_bound(*static_cast<const Key*>(key)) : entries.begin();
            if (entry == entries.end()) return false;
            key = &entry->first;
            value = &entry->second;
            return true;
        };
        type.clear = [](void* map) { static_cast<T*>(map)->clear(); };
        return type;
    } else if constexpr (requires(T value) {
                             value.resize(1);
                             value.data();
                         }) {
        ValueType type{V::List, false, size, nullptr, &valueType<typename T::value_type>};
        type.elements = [](void* value, size_t newCount) {
            T& list = *static_cast<T*>(value);
            if (newCount != V::Keep) list.resize(newCount);
            return V::Elements{reinterpret_cast<char*>(list.data()), list.size(), sizeof(typename T::value_type)};
        };
        if constexpr (requires(T value) { value.RemoveDuplicates(); })
            type.finish = [](void* value) { static_cast<T*>(value)->RemoveDuplicates(); };
        return type;
    } else
        static_assert(!sizeof(T),
            "a field is a number, bool, enum, string, Ref, a type with its own FIELDS, or a vector, "
            "array, optional, unique_ptr, shared_ptr or map of these (vector<uint8_t> for vector<bool>)");
}

// Returns true if `type` is the record T. For drivers that treat one record type specially.
template<class T> bool IsRecordOf(const ValueType& type) {
    return type.kind == ValueType::Record && &type.fields() == &FieldsOf<T>();
}

// Compares bit for bit, ignoring fields marked Unsaved.
bool EqualValues(const ValueType& type, const void* a, const void* b);
template<class T> bool Equal(const T& a, const T& b) { return EqualValues(valueType<T>, &a, &b); }

// Copies values of the same type, fields marked Unsaved included.
void CopyValue(const ValueType& type, const void* from, void* to);
void CopyFields(const FieldTable& table, const void* from, void* to);

// The memory layout of every Ref<T>.
struct AnyRef {
    char* object;
    LifeId life;
};
// Called by a driver to resolve a reference that a file names as `path`. The `reference` pointer is valid only during
// the call. Returns an error message, or an empty string on success.
using LinkReference = std::function<std::string(const ValueType& type, void* reference, std::string_view path)>;
// Calls `visit` for every Ref inside the fields, nested records and lists included.
void VisitReferences(const FieldTable& table, void* owner, const std::function<void(AnyRef& reference)>& visit);

}
