/*
 * Checks how Ref<T> tracks an object's life and how Pool<T> ends it. A Ref holds the identity of
 * one life of a Tracked object, not just its address. It turns null once that life ends, whether
 * through destruction, Expire() or a return to the pool, yet it still compares and hashes as
 * before. The tests therefore reuse the same memory on purpose and expect old Refs to stay null.
 */
#include "engine/base/Ref.h"
#include "engine/base/Pool.h"

#include <doctest/doctest.h>
#include <map>
#include <memory>
#include <unordered_set>
#include <vector>

using namespace engine;

namespace {
struct IHurt {
    virtual ~IHurt() = default;
    virtual void Hurt() = 0;
};
struct Creature : Tracked {
    int health = 3;
};
struct Wolf : Creature, IHurt {
    void Hurt() override { --health; }
};
}

TEST_CASE("references: become null when the object is destroyed or expired") {
    Ref<Creature> empty, dead, pooled;
    {
        Wolf wolf;
        dead = &wolf;
        // The Ref is built from a pointer to a type that does not derive from Tracked, so the life
        // has to be found through the object's dynamic type.
        Ref<IHurt> hurt = static_cast<IHurt*>(&wolf); // only the interface is known
        hurt->Hurt();
        CHECK(dead->health == 2);
        CHECK(hurt.Life() == wolf.Life());
        Ref<Tracked> base = dead;
        CHECK(base.Get() == &wolf);

        // A copy must not inherit the life of its source, neither by construction nor by
        // assignment, or Refs to the two wolves would compare equal.
        Wolf copy = wolf;
        CHECK(Ref<Creature>(&copy) != dead);
        copy = wolf;
        CHECK(Ref<Creature>(&copy) != dead);

        pooled = &copy;
        copy.Expire();
        CHECK(!pooled);
        // Expire() ends the Refs taken so far but leaves the object usable, so a new Ref to the
        // same address is valid and differs from the old one.
        CHECK(Ref<Creature>(&copy));
        CHECK(Ref<Creature>(&copy) != pooled);
    }
    CHECK(!dead);
    CHECK(dead == nullptr);
    CHECK(dead != empty); // a dead Ref keeps its identity
    CHECK(Ref<Creature>(dead) == dead);
    // Only a Ref of the same type carries over a dead identity. Converting a dead Ref to another
    // type gives plain null.
    CHECK(Ref<Tracked>(dead) == nullptr);
    CHECK(Ref<Creature>(nullptr) == empty);

    Wolf next; // may reuse the slot
    CHECK(!dead);
}

TEST_CASE("references: stay valid map keys after the object is destroyed") {
    std::map<Ref<Creature>, int> ordered;
    std::unordered_set<Ref<Creature>> hashed;
    std::vector<Ref<Creature>> refs;
    for (int i = 0; i < 1000; ++i) { // each dies at once, so all share one slot
        auto wolf = std::make_unique<Wolf>();
        refs.push_back(wolf.get());
        ordered[wolf.get()] = i;
        hashed.insert(wolf.get());
    }
    CHECK(hashed.size() == 1000);
    for (int i = 0; i < 1000; ++i) {
        CHECK(ordered.at(refs[static_cast<size_t>(i)]) == i);
        CHECK(hashed.contains(refs[static_cast<size_t>(i)]));
    }
}

TEST_CASE("pools: keep records up to their cap and expire returned ones") {
    Pool<Wolf> pool(1);
    Wolf &first = pool.Take(), &second = pool.Take();
    Ref<Wolf> ref = &first, other = &second;
    first.health = 1;
    pool.Return(first);
    CHECK(!ref);
    pool.Return(second); // above the cap: freed
    CHECK(!other);
    CHECK(pool.IdleCount() == 1);
    Wolf& again = pool.Take();
    CHECK(&again == &first);
    CHECK(again.health == 1); // the pool does not reset records
    CHECK(!ref);
    CHECK(Ref<Wolf>(&again));
    // Puts one idle record back, so that Clear() has something to remove.
    pool.Return(again);
    pool.Clear();
    CHECK(pool.IdleCount() == 0);
}
