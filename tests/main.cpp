#define DOCTEST_CONFIG_IMPLEMENT_WITH_MAIN
#include <doctest/doctest.h>

// Memory owned by a pool's idle records is not a leak, although the sanitizer has poisoned those records.
extern "C" const char* __lsan_default_options() { return "use_poisoned=1"; }
