/*
 * Replaces the global operator new with a counting malloc, and both deletes with a matching free.
 */
#include "Allocations.h"

#include <cstdlib>

int64_t allocations = 0;

void* operator new(size_t size) {
    ++allocations;
    return std::malloc(size);
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
