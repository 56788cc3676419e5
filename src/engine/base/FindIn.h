#pragma once

namespace engine {

// Returns a pointer to the value for `key`, or null if the map has no such key.
template<class Map, class Key> auto* FindIn(Map& map, const Key& key) {
    auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

}
