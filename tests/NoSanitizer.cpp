#include "Allocations.h"

#include <doctest/doctest.h>

// Lets tests link without a sanitizer. Those that count allocations then fail, instead of counting none.
int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t), void (*)(const volatile void*)) {
    FAIL("Counting allocations needs a sanitizer: use ./test");
    return 0;
}
