#pragma once

#include <cassert>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>

namespace engine {

// A life has a number: every tracked object holds a slot of one global table, and the slot's generation tells which
// life runs in it now.
struct LifeId {
    uint32_t slot = 0, generation = 0;
    auto operator<=>(const LifeId&) const = default;
};

namespace lives {
inline constexpr uint32_t Capacity = 1u << 21; // so many objects can live at once; untouched pages cost no memory
extern uint32_t generation[Capacity];
LifeId Begin();
void End(LifeId life);
}

// Base of everything a Ref can point to. Main thread only.
class Tracked {
public:
    Tracked() : life(lives::Begin()) {}
    Tracked(const Tracked&) : Tracked() {}               // a copy is somebody else,
    Tracked& operator=(const Tracked&) { return *this; } // and assignment does not change who you are
    ~Tracked() { lives::End(life); }

    // Ends this life and begins another: every Ref to the object reads null from now on. A pool calls it when the
    // object comes back; an owner calls it right before `delete`, so that nobody meets a half-destroyed object.
    void Expire() { life.generation = ++lives::generation[life.slot]; }

    LifeId Life() const { return life; }

private:
    LifeId life;
};

template<class U, class T>
concept PointsAs = std::convertible_to<U*, T*>;

// The weak reference: null once the object died or went back to its pool. T may be an interface.
template<class T> class Ref {
public:
    using Target = T;

    Ref() = default;
    Ref(std::nullptr_t) {}
    template<PointsAs<T> U> Ref(U* object) : object(object), life(object ? LifeOf(*object) : LifeId{}) {}
    template<PointsAs<T> U> Ref(const Ref<U>& other) : Ref(other.Get()) {}

    T* Get() const { return lives::generation[life.slot] == life.generation ? object : nullptr; }
    T* operator->() const { // null too: a mistake never touches what died
        T* target = Get();
        assert(target);
        return target;
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return Get() != nullptr; }

    // Same life; a dead Ref stays a valid, unique map key.
    bool operator==(const Ref& other) const { return life == other.life; }
    bool operator==(std::nullptr_t) const { return !Get(); }
    auto operator<=>(const Ref& other) const { return life <=> other.life; }

    LifeId Life() const { return life; }

private:
    template<class U> static LifeId LifeOf(const U& target) {
        if constexpr (std::derived_from<U, Tracked>) return target.Life();
        else
            return dynamic_cast<const Tracked&>(target).Life(); // only the interface is known: ask the object behind it
    }

    T* object = nullptr;
    LifeId life; // slot 0 never lives: its generation stays 0, and `object` is null there
};

}

template<> struct std::hash<engine::LifeId> {
    size_t operator()(engine::LifeId life) const noexcept {
        return (static_cast<uint64_t>(life.generation) << 32 | life.slot) * 0x9E3779B97F4A7C15ull >> 20;
    }
};
template<class T> struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& ref) const noexcept { return std::hash<engine::LifeId>()(ref.Life()); }
};
