#pragma once

#include <algorithm>
#include <cstddef>

extern "C" int __sanitizer_install_malloc_and_free_hooks(
    void (*onAllocate)(const volatile void*, size_t), void (*onFree)(const volatile void*));

struct Allocations {
    int count = 0;
    size_t largest = 0; // in bytes
};
inline Allocations theAllocations;

// What `work` allocates. Tests are always built with a sanitizer, which does the counting.
template<class Work> Allocations WatchAllocations(Work work) {
    [[maybe_unused]] static int installed = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, size_t size) {
            ++theAllocations.count;
            theAllocations.largest = std::max(theAllocations.largest, size);
        },
        [](const volatile void*) {});
    theAllocations = {};
    work();
    return theAllocations;
}
template<class Work> int CountAllocations(Work work) { return WatchAllocations(work).count; }
