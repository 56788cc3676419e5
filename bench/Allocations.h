#pragma once

#include <cstdint>

// Counts every call of operator new, in the benchmarks for which CMakeLists.txt links Allocations.cpp.
extern int64_t allocations;
