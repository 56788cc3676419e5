#pragma once

#include <cstddef>

extern "C" int __sanitizer_install_malloc_and_free_hooks(
    void (*onAllocate)(const volatile void*, size_t), void (*onFree)(const volatile void*));

// How many times `work` allocates memory. Tests are always built with a sanitizer, which does the counting.
template<class Work> int CountAllocations(Work work) {
    static int count;
    [[maybe_unused]] static int installed = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, size_t) { ++count; }, [](const volatile void*) {});
    count = 0;
    work();
    return count;
}
