/*
 * Compares OrderedMap with a plain list of pairs under random operations, then tests removal that
 * re-enters the map and the order of OrderedSet. The random numbers have a fixed seed, so a
 * failure can be repeated.
 */
#include "engine/base/OrderedMap.h"

#include <algorithm>
#include <doctest/doctest.h>
#include <memory>
#include <random>
#include <string>

using namespace engine;

TEST_CASE("ordered maps: agree with a plain list of pairs") {
    std::mt19937 random(1);
    OrderedMap<std::string, int> map;
    std::vector<std::pair<std::string, int>> list;
    for (int round = 0; round < 20000; ++round) {
        // Only 60 keys, so that over 20000 rounds each operation meets both present and missing
        // ones.
        std::string key = std::to_string(random() % 60);
        auto found = std::find_if(list.begin(), list.end(), [&](auto& item) { return item.first == key; });
        bool isThere = found != list.end();
        switch (random() % 5) {
        case 0:
            CHECK(map.Add(key, round) == !isThere);
            if (!isThere) list.emplace_back(key, round);
            break;
        case 1:
            map[key] = round;
            // Assigning to an existing key keeps its place in the order.
            if (isThere) found->second = round;
            else list.emplace_back(key, round);
            break;
        case 2:
            CHECK(map.Remove(key) == isThere);
            if (isThere) list.erase(found);
            break;
        case 3: {
            const int* value = map.Find(key);
            REQUIRE((value != nullptr) == isThere);
            if (value) CHECK(*value == found->second);
            break;
        }
        default:
            // True about 8 times in all: 20000 / 5 / 500.
            if (random() % 500 == 0) {
                map.Clear();
                list.clear();
            }
            CHECK(std::equal(map.begin(), map.end(), list.begin(), list.end()));
        }
    }
}

TEST_CASE("ordered maps: a removed value may remove others as it is destroyed") {
    struct Value {
        OrderedMap<int, std::shared_ptr<Value>>* map;
        int next;
        ~Value() { map->Remove(next); }
    };
    OrderedMap<int, std::shared_ptr<Value>> map;
    // 7 and 30 share no factor, so the chain 3, 10, 17, 24, 1 and so on passes through all 30
    // keys. The last value removes 3 again, which is already gone and must do nothing.
    for (int i = 0; i < 30; ++i) map.Add(i, std::make_shared<Value>(&map, (i + 7) % 30));

    map.Remove(3);
    CHECK(map.IsEmpty());
}

TEST_CASE("ordered sets: hold each key once, in insertion order") {
    struct Place {
        int x, y;
        bool operator==(const Place&) const = default;
    };
    OrderedSet<Place> set; // any struct without padding can be a key
    for (int i = 0; i < 100; ++i) {
        CHECK(set.Add({i, -i}));
        // i / 2 is never above i, so this place is already in the set.
        CHECK(!set.Add({i / 2, -(i / 2)}));
    }
    int i = 0;
    for (const Place& place : set) CHECK(place.x == i++);
    CHECK(set.Count() == 100);
}
