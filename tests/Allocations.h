/*
 * Watches allocations through the sanitizer's malloc hook. The hook writes to one shared record,
 * which WatchAllocations clears after installing it and just before the work, then returns as a
 * copy. Work that calls WatchAllocations itself would therefore clear the outer call's record.
 */
#pragma once

#include <algorithm>
#include <cstddef>

extern "C" int __sanitizer_install_malloc_and_free_hooks(
    void (*onAllocate)(const volatile void*, size_t), void (*onFree)(const volatile void*));

struct Allocations {
    int count = 0;
    size_t largest = 0; // In bytes.
};
inline Allocations theAllocations;

// Returns what `work` allocates. Relies on the sanitizer that tests are always built with.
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
