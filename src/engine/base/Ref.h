#pragma once

#include <cassert>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>

namespace engine {

// Identifies one lifetime of a Tracked object: a slot in a global table, and the generation of that slot. The
// generation advances when the object dies.
struct LifeId {
    uint32_t slot = 0, generation = 0;
    auto operator<=>(const LifeId&) const = default;
};

namespace lives {
inline constexpr uint32_t Capacity = 1u << 21; // the most objects alive at once; untouched pages cost no memory
extern uint32_t generation[Capacity];
LifeId Begin();
void End(LifeId life);
}

// Base of everything a Ref can point to. Main thread only.
class Tracked {
public:
    Tracked() : life(lives::Begin()) {}
    // A copy gets a new identity; assignment keeps the target's.
    Tracked(const Tracked&) : Tracked() {}
    Tracked& operator=(const Tracked&) { return *this; }
    ~Tracked() { lives::End(life); }

    // Makes every existing Ref to this object null. Pools call it when the object is returned; owners call it before
    // `delete`, so that no Ref can reach a half-destroyed object.
    void Expire() { life.generation = ++lives::generation[life.slot]; }

    LifeId Life() const { return life; }

private:
    LifeId life;
};

template<class U, class T>
concept PointsAs = std::convertible_to<U*, T*>;

// A weak reference that becomes null when the object is destroyed or returned to its pool. T may be an interface.
template<class T> class Ref {
public:
    using Target = T;

    Ref() = default;
    Ref(std::nullptr_t) {}
    template<PointsAs<T> U> Ref(U* object) : object(object), life(object ? LifeOf(*object) : LifeId{}) {}
    template<PointsAs<T> U> Ref(const Ref<U>& other) : Ref(other.Get()) {}

    T* Get() const { return lives::generation[life.slot] == life.generation ? object : nullptr; }
    T* operator->() const { // yields null rather than a dangling pointer if assertions are off
        T* target = Get();
        assert(target);
        return target;
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return Get() != nullptr; }

    // Compares identities, so a dead Ref remains a valid, unique map key.
    bool operator==(const Ref& other) const { return life == other.life; }
    bool operator==(std::nullptr_t) const { return !Get(); }
    auto operator<=>(const Ref& other) const { return life <=> other.life; }

    LifeId Life() const { return life; }

private:
    template<class U> static LifeId LifeOf(const U& target) {
        if constexpr (std::derived_from<U, Tracked>) return static_cast<const Tracked&>(target).Life();
        else return dynamic_cast<const Tracked&>(target).Life(); // U is an interface
    }

    T* object = nullptr;
    LifeId life; // slot 0 is reserved for the null Ref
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
