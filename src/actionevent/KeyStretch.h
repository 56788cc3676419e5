#pragma once

#include <algorithm>
#include <vector>

namespace morvane {

// The two keys around a time, and the fraction of the way between them. Before the first key and after the last, both
// are that key.
template<class Time> struct KeyStretch {
    size_t from, to;
    Time fraction = 0;
    bool isOver = false; // the last key has been reached
};

// `keys` must be sorted by time and not empty.
template<class Key, class Time = decltype(Key::time)>
KeyStretch<Time> FindStretch(const std::vector<Key>& keys, std::type_identity_t<Time> time) {
    if (time <= keys.front().time) return {0, 0};
    size_t last = keys.size() - 1;
    if (time >= keys[last].time) return {last, last, 0, true};

    auto later = std::ranges::upper_bound(keys, time, {}, &Key::time);
    size_t next = std::min(static_cast<size_t>(later - keys.begin()), last); // damaged data may be unsorted
    const Key &from = keys[next - 1], &to = keys[next];
    return {next - 1, next, (time - from.time) / (to.time - from.time)};
}

// Returns the greatest key time, at least 0. The keys need not be sorted.
template<class Key> auto LatestTime(const std::vector<Key>& keys) {
    decltype(Key::time) latest = 0;
    for (const Key& key : keys) latest = std::max(latest, key.time);
    return latest;
}

}
