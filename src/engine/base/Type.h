#pragma once

#include "engine/base/Hash.h"
#include "engine/base/Ref.h"

#include <string>
#include <string_view>
#include <typeinfo>
#include <unordered_map>
#include <vector>

namespace engine {

class Object;
struct FieldTable;
template<class T> const FieldTable& FieldsOf();

// Run-time type information. Classes are compared by the hash of their name, never by address.
struct TypeInfo {
    static constexpr int MaxDepth = 12;

    const char* name;
    uint32_t hash;
    uint32_t lineage[MaxDepth]; // class hashes by depth, from Object to this class; the rest is 0
    const TypeInfo* base;       // null for Object
    Object* (*create)();        // null for abstract classes
    const FieldTable& (*fields)();
    uint32_t hooks; // what the class's HooksOf returns: a bit for each hook that it overrides

    template<class T> static constexpr TypeInfo Of(const char* name);
    static const TypeInfo* Find(std::string_view name); // null if there is no such class
    static const TypeInfo* Find(uint32_t hash);
    static bool Register(const TypeInfo& type); // aborts if two names share a hash

    bool IsA(const TypeInfo& other) const;
};

// The first line in the body of every Object class:   TYPE(Button, Widget)
#define TYPE(Self, BaseClass)                                                                                          \
public:                                                                                                                \
    using ThisType = Self;                                                                                             \
    using Base = BaseClass;                                                                                            \
    static constexpr uint32_t TypeHash = ::engine::HashName(#Self);                                                    \
    static constexpr uint32_t TypeDepth = BaseClass::TypeDepth + 1;                                                    \
    static_assert(TypeDepth < ::engine::TypeInfo::MaxDepth);                                                           \
    static const ::engine::TypeInfo type;

// Goes in the .cpp of every Object class, and registers the class by name:   REGISTER(Button)
#define REGISTER(Self)                                                                                                 \
    constinit const ::engine::TypeInfo Self::type = ::engine::TypeInfo::Of<Self>(#Self);                               \
    [[maybe_unused]] static const bool Self##Registered = ::engine::TypeInfo::Register(Self::type);

template<class T> T* Create();

// Root of all engine and framework classes.
class Object : public Tracked {
public:
    using ThisType = Object;
    static constexpr uint32_t TypeHash = HashName("Object"), TypeDepth = 0;
    static const TypeInfo type;

    virtual ~Object() = default;
    // Called when user data that holds this object is released. Most objects are owned elsewhere and do nothing.
    virtual void Destroy() {}

    const TypeInfo& Type() const { return *dynamicType; }
    template<class T> bool Is() const {
        static_assert(std::is_same_v<typename T::ThisType, T>, "this class lacks its TYPE(Class, Base) line");
        return dynamicType->lineage[T::TypeDepth] == T::TypeHash;
    }

    static void* operator new(size_t) = delete; // use Create<T>(), which also sets the dynamic type
    static void operator delete(void* memory) { ::operator delete(memory); }

    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

protected:
    Object() = default;

private:
    template<class T> friend T* Create();
    const TypeInfo* dynamicType = &type;
};

template<class T> T* Create() {
    static_assert(std::is_same_v<typename T::ThisType, T>, "this class lacks its TYPE(Class, Base) line");
    T* object = ::new T;
    assert(static_cast<void*>(object) == static_cast<Object*>(object) &&
        "interfaces follow the Object class in the bases");
    object->dynamicType = &T::type;
    return object;
}
// Like Create, but also accepts plain records.
template<class T> T* New() {
    if constexpr (std::is_base_of_v<Object, T>) return Create<T>();
    else return new T();
}

template<class T> constexpr TypeInfo TypeInfo::Of(const char* name) {
    static_assert(std::is_same_v<typename T::ThisType, T>, "this class lacks its TYPE(Class, Base) line");
    TypeInfo info{name, T::TypeHash, {}, nullptr, nullptr, &FieldsOf<T>, 0};
    if constexpr (T::TypeDepth > 0) {
        info.base = &T::Base::type;
        auto inherit = [&]<class Level>(auto self, std::type_identity<Level>) -> void {
            info.lineage[Level::TypeDepth] = Level::TypeHash;
            if constexpr (Level::TypeDepth > 0) self(self, std::type_identity<typename Level::Base>());
        };
        inherit(inherit, std::type_identity<T>());
    } else {
        info.lineage[0] = T::TypeHash;
    }

    if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
        info.create = [] { return static_cast<Object*>(Create<T>()); };
    if constexpr (requires { T::template HooksOf<T>(); }) info.hooks = T::template HooksOf<T>();
    return info;
}

inline bool TypeInfo::IsA(const TypeInfo& other) const {
    for (const TypeInfo* level = this; level; level = level->base)
        if (level->hash == other.hash) return true;
    return false;
}

// Casts down, or to an interface. Returns null if the object is null or of another type.
template<class T> T* As(Object* object) {
    if (!object) return nullptr;
    if constexpr (std::is_base_of_v<Object, T>) return object->Is<T>() ? static_cast<T*>(object) : nullptr;
    else {
        // The offset of an interface depends only on the object's class, so dynamic_cast runs once per class. It is not
        // kept by name, because an updated script module may bring another class of the same name.
        struct HashOfName {
            size_t operator()(const TypeInfo* type) const { return type->hash; } // small, and so divided faster
        };
        static std::unordered_map<const TypeInfo*, ptrdiff_t, HashOfName> offsets; // 0: none; offset 0 is always Object
        auto [found, isNew] = offsets.try_emplace(&object->Type());
        if (isNew)
            if (T* target = dynamic_cast<T*>(object))
                found->second = reinterpret_cast<char*>(target) - reinterpret_cast<char*>(object);

        return found->second ? reinterpret_cast<T*>(reinterpret_cast<char*>(object) + found->second) : nullptr;
    }
}
template<class T> const T* As(const Object* object) { return As<T>(const_cast<Object*>(object)); }
template<class T, class U> T* As(const Ref<U>& ref) { return As<T>(ref.Get()); }

std::string Demangled(const std::type_info& type);

// Returns the name of an object's class, for messages. Without an object, it is the name of T.
template<class T> std::string ClassName(const T* object) {
    if constexpr (std::is_polymorphic_v<T>) {
        if (auto* typed = dynamic_cast<const Object*>(object)) return typed->Type().name;
        if (object) return Demangled(typeid(*object));
    }
    return Demangled(typeid(T));
}

}
