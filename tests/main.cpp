#define DOCTEST_CONFIG_IMPLEMENT_WITH_MAIN
#include <doctest/doctest.h>

// What idle records of a pool own is no leak, though nobody may look at them.
extern "C" const char* __lsan_default_options() { return "use_poisoned=1"; }
