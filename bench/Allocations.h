#pragma once

#include <cstdint>

extern int64_t allocations; // counts every call of operator new
