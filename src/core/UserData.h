#pragma once

#include "core/Engine.h"
#include "engine/base/Type.h"

#include <cstddef>
#include <cstring>
#include <memory>
#include <string>
#include <variant>

namespace morvane {

// Objects that travel as user data; `Destroy` is what a holder calls when it is done with one.
using IUserData = Object;

// What requests, events, callbacks and scripts carry for their callers: nothing, a copy of a record, or an object held
// weakly. A record is read back by exactly the type it was given as.
//
//     timer.userData = HitInfo{5, true};        if (auto* hit = userData.Get<HitInfo>()) ...
//     timer.userData = actor;                   if (auto* actor = userData.As<Actor>()) ...
class UserData {
public:
    UserData() = default;
    UserData(std::nullptr_t) {}
    UserData(Object* object) : value(Ref<Object>(object)) {}
    template<class T>
        requires((std::is_class_v<T> || std::is_union_v<T>)&&!std::derived_from<T, Object>)
    UserData(const T& record) : value(Pack(record)), key(KeyOf<T>()) {}

    // The record, if it is exactly a T; else null.
    template<class T> const T* Get() const {
        if (key != KeyOf<T>()) return nullptr;
        if (auto* cells = std::get_if<Cells>(&value)) return reinterpret_cast<const T*>(cells->bytes);
        return static_cast<const T*>(std::get<std::shared_ptr<const void>>(value).get());
    }
    // The record, or a default one if there is none of that type.
    template<class T> T GetOr(const T& missing = T()) const {
        const T* record = Get<T>();
        return record ? *record : missing;
    }

    // The object while it lives, if it is a T; else null.
    template<class T> T* As() const {
        auto* ref = std::get_if<Ref<Object>>(&value);
        return ref ? engine::As<T>(ref->Get()) : nullptr;
    }
    Object* GetObject() const { return As<Object>(); }

    // False once the object died.
    explicit operator bool() const { return key != 0 || GetObject(); }

    // The same object, or copies of the same record. An object that died is the same as nothing.
    bool operator==(const UserData& other) const {
        if (key != other.key) return false;
        if (key == 0) return GetObject() == other.GetObject();
        if (auto* cells = std::get_if<Cells>(&value))
            return std::memcmp(cells, std::get_if<Cells>(&other.value), sizeof(Cells)) == 0;
        using Record = std::shared_ptr<const void>;
        return std::get<Record>(value) == std::get<Record>(other.value);
    }

    // Tells the types of objects and records apart; of an object the hash of its class, 0 for nothing.
    uint32_t TypeHash() const {
        const Object* object = GetObject();
        return object ? object->Type().hash : key;
    }

private:
    struct alignas(8) Cells { // small records stay in place
        std::byte bytes[16];
    };
    using Value = std::variant<std::monostate, Cells, Ref<Object>, std::shared_ptr<const void>>;

    template<class T> static constexpr uint32_t KeyOf() { return HashName(__PRETTY_FUNCTION__); }
    template<class T> static Value Pack(const T& record) {
        if constexpr (std::is_trivially_copyable_v<T> && sizeof(T) <= sizeof(Cells) && alignof(T) <= 8) {
            Cells cells{};
            std::memcpy(cells.bytes, &record, sizeof(T));
            return cells;
        } else return std::shared_ptr<const void>(std::make_shared<T>(record));
    }

    Value value;
    uint32_t key = 0;
};

}
