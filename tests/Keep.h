#pragma once

#include <vector>

// Keeps an object that has no owner reachable until the test's process ends, so that it is not reported as a leak.
template<class T> T& Keep(T& object) {
    static auto& kept = *new std::vector<const void*>;
    kept.push_back(&object);
    return object;
}
