#pragma once

namespace engine {

// What stands in a map under a key; null if there is nothing.
template<class Map, class Key> auto* FindIn(Map& map, const Key& key) {
    auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

}
