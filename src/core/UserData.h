#pragma once

#include "core/Engine.h"
#include "engine/base/Type.h"

#include <atomic>
#include <cstddef>
#include <cstring>
#include <memory>
#include <string>
#include <variant>

namespace morvane {

// The base of objects passed as user data. A holder calls `Destroy` when it has finished with one.
using IUserData = Object;

// The payload that requests, events, callbacks and scripts carry for their callers: nothing, a copy of a record, or a
// weak reference to an object. A record must be read back as exactly the type it was stored as.
//
//     timer.userData = HitInfo{5, true};        if (auto* hit = userData.Get<HitInfo>()) ...
//     timer.userData = actor;                   if (auto* actor = userData.As<Actor>()) ...
class UserData {
public:
    UserData() = default;
    UserData(std::nullptr_t) {}
    UserData(Object* object) : value(Ref<Object>(object)) {}
    template<class T> UserData(const Ref<T>& object) : UserData(ObjectOf(object.Get())) {}
    template<class T>
        requires((std::is_class_v<T> || std::is_union_v<T>)&&!std::derived_from<T, Object>)
    UserData(const T& record) : value(Pack(record)), key(KeyOf<T>()), identity(++lastIdentity) {}

    // Stores a record as assignment does, but reuses the memory of a large one of the same type if no copy shares it.
    // For a sender that passes a record in every frame.
    template<class T> const UserData& Refill(const T& record) {
        auto* box = std::get_if<std::shared_ptr<const void>>(&value);
        if (key != KeyOf<T>() || !box || box->use_count() > 1) return *this = record;

        *const_cast<T*>(Get<T>()) = record;
        identity = ++lastIdentity;
        return *this;
    }

    // Returns the record if it is exactly a T, otherwise null.
    template<class T> const T* Get() const {
        if (key != KeyOf<T>()) return nullptr;
        if (auto* cells = std::get_if<Cells>(&value)) return reinterpret_cast<const T*>(cells->bytes);
        return static_cast<const T*>(std::get<std::shared_ptr<const void>>(value).get());
    }

    // Returns the record if it is exactly a T, otherwise `missing`.
    template<class T> T GetOr(const T& missing = T()) const {
        const T* record = Get<T>();
        return record ? *record : missing;
    }

    // Returns the object if it is alive and a T, otherwise null.
    template<class T> T* As() const {
        auto* ref = std::get_if<Ref<Object>>(&value);
        return ref ? engine::As<T>(ref->Get()) : nullptr;
    }
    Object* GetObject() const { return As<Object>(); }

    // False if empty, or if the object has been destroyed.
    explicit operator bool() const { return key != 0 || GetObject(); }

    // Compares identity, not contents: true for the same object, and for copies of the UserData that stored a record. A
    // destroyed object equals empty user data.
    bool operator==(const UserData& other) const {
        if (key != other.key) return false;
        return key == 0 ? GetObject() == other.GetObject() : identity == other.identity;
    }

    // Returns a hash of the object's class or the record's type, or 0 if empty.
    uint32_t TypeHash() const {
        const Object* object = GetObject();
        return object ? object->Type().hash : key;
    }

private:
    struct alignas(8) Cells { // small records are stored inline
        std::byte bytes[16];
    };
    using Value = std::variant<std::monostate, Cells, Ref<Object>, std::shared_ptr<const void>>;

    template<class T> static Object* ObjectOf(T* object) {
        static_assert(std::is_polymorphic_v<T>, "wrap a Ref to anything but an Object in a record");
        return dynamic_cast<Object*>(object);
    }

    template<class T> static consteval uint32_t KeyOf() { return HashName(__PRETTY_FUNCTION__); }
    template<class T> static Value Pack(const T& record) {
        if constexpr (std::is_trivially_copyable_v<T> && sizeof(T) <= sizeof(Cells) && alignof(T) <= 8) {
            Cells cells{};
            std::memcpy(cells.bytes, &record, sizeof(T));
            return cells;
        } else return std::shared_ptr<const void>(std::make_shared<T>(record));
    }

    static inline std::atomic<uint32_t> lastIdentity = 0;

    Value value;
    uint32_t key = 0;      // the record's type; 0 for an object
    uint32_t identity = 0; // shared by the copies of one stored record
};

}
