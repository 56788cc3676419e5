#include "../skill/Allocations.cpp"
