/*
 * Tests the tables that FIELDS builds and the functions that walk them to copy, compare, link and
 * visit members without knowing the class. Horse inherits through Bare from Animal and nests
 * references in a map and in arrays within a vector, so the walks must descend through containers
 * and not stop at the top level.
 */
#include "engine/base/Fields.h"

#include "engine/base/Pool.h"

#include <cmath>
#include <doctest/doctest.h>
#include <memory>

using namespace engine;

namespace {
struct Named2 { // member names must not clash with those inside FIELDS
    int table = 1, Table = 2, names = 3;
    FIELDS(table, Table, names)
};
struct Animal : Object {
    TYPE(Animal, Object)
    int legs = 4;
    Ref<Animal> leader;
    FIELDS(legs, leader)
};
struct Bare : Animal { // declares no FIELDS
    TYPE(Bare, Animal)
};
struct Horse : Bare {
    TYPE(Horse, Bare)
    std::string name = "Max";
    int speed = 1, cache = 0;
    std::map<int, Ref<Animal>> friends;
    std::vector<std::array<Ref<Animal>, 2>> pairs;
    std::shared_ptr<const Named2> shared;
    std::optional<Named2> rare;
    FIELDS(Named("m_Name", name), NotInContainer(speed), Unsaved(cache), friends, pairs, shared, rare)
};
REGISTER(Animal)
REGISTER(Bare)
REGISTER(Horse)
}

TEST_CASE("fields: inherited ones come first and marks wrap a member") {
    const FieldTable& fields = Horse::type.fields();
    std::string names;
    for (auto& field : fields.fields) names.append(field.name) += ' ';
    CHECK(names == "legs leader m_Name speed cache friends pairs shared rare ");
    CHECK(fields.inherited == 2);
    CHECK(Bare::type.fields().fields.size() == 2);
    CHECK(fields.Find("speed")->marks == IsOutsideContainers);
    CHECK(!fields.Find("cache")->IsSaved());
    // A member wrapped in Named is known by the given name alone.
    CHECK(!fields.Find("name"));
    CHECK(*reinterpret_cast<const int*>(fields.Find("legs")->In(fields.sample)) == 4);
    // next is where the search starts; afterwards it holds the place after the match, here 0 + 1.
    size_t next = 5;
    CHECK(fields.Find("legs", next) == &fields.fields[0]); // the search wraps around
    CHECK(next == 1);
    // Finding the second int, not the first, shows that names are case-sensitive.
    CHECK(FieldsOf<Named2>().Find("Table")->offset == sizeof(int));
}

TEST_CASE("fields: objects are copied, compared and searched for references") {
    std::unique_ptr<Horse> horse(Create<Horse>()), copy(Create<Horse>()), other(Create<Horse>());
    horse->legs = 3;
    horse->cache = 7;
    horse->leader = other.get();
    horse->friends = {{5, other.get()}, {-5, nullptr}};
    horse->pairs = {{other.get(), nullptr}, {}};
    horse->shared = std::make_shared<Named2>();
    horse->rare = Named2{4, 5, 6};
    CopyFields(Horse::type.fields(), horse.get(), copy.get());
    // Unsaved members are copied too, although the comparison below skips them.
    CHECK(copy->cache == 7);
    CHECK(copy->friends.at(5) == other.get());
    CHECK(copy->shared == horse->shared); // shared values are not duplicated
    CHECK(copy->rare->Table == 5);
    // The life belongs to the object and is not a field, so a copy keeps its own.
    CHECK(copy->Life() != horse->Life());

    const ValueType record{ValueType::Record, false, sizeof(Horse), Horse::type.fields};
    copy->cache = 8;
    CHECK(EqualValues(record, horse.get(), copy.get())); // the cache is not compared
    for (auto change :
        std::initializer_list<void (*)(Horse&)>{[](Horse& h) { h.friends[6]; }, [](Horse& h) { h.friends.erase(-5); },
            [](Horse& h) { h.pairs.pop_back(); }, [](Horse& h) { h.rare->names = 0; }, [](Horse& h) { h.rare.reset(); },
            [](Horse& h) { h.leader = &h; }, [](Horse& h) { h.name = ""; }, [](Horse& h) { h.shared = nullptr; }}) {
        // A fresh copy each round, so that one change alone has to make the values differ.
        std::unique_ptr<Horse> changed(Create<Horse>());
        CopyFields(Horse::type.fields(), horse.get(), changed.get());
        change(*changed);
        CHECK(!EqualValues(record, horse.get(), changed.get()));
    }

    int count = 0;
    VisitReferences(Horse::type.fields(), copy.get(), [&](AnyRef& reference) {
        ++count;
        // References to other are matched by life and then point to horse instead.
        if (reference.life == other->Life()) reference = {reinterpret_cast<char*>(horse.get()), horse->Life()};
    });
    // leader, two friends, and two pairs of two; null references count as well.
    CHECK(count == 1 + 2 + 4);
    CHECK(copy->leader == horse.get());
    CHECK(copy->friends.at(5).Get() == horse.get());
    CHECK(copy->pairs[0][0] == horse.get());
    CHECK(copy->pairs[0][1] == nullptr);
}

TEST_CASE("fields: linking a reference checks the target's class") {
    std::unique_ptr<Horse> horse(Create<Horse>()), other(Create<Horse>());
    std::unique_ptr<Object> stone(Create<Object>());
    const Field& leader = *Horse::type.fields().Find("leader");
    CHECK(leader.type->link(leader.In(horse.get()), other.get()));
    CHECK(horse->leader == other.get());
    CHECK(!leader.type->link(leader.In(horse.get()), stone.get()));
    // A refused link clears the reference; it does not keep its former target.
    CHECK(!horse->leader);
    CHECK(leader.type->link(leader.In(horse.get()), nullptr));
}

TEST_CASE("fields: numbers are compared bit for bit") {
    // The == operator would say the opposite in both cases: the zeros are equal and NAN differs
    // from itself.
    CHECK(!Equal(0.0f, -0.0f));
    CHECK(Equal(std::vector<double>{NAN}, std::vector<double>{NAN}));
}
