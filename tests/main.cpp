#define DOCTEST_CONFIG_IMPLEMENT_WITH_MAIN
#include <doctest/doctest.h>

// Idle records of a pool are poisoned; what they own is no leak.
extern "C" const char* __lsan_default_options() { return "use_poisoned=1"; }
