#pragma once

#include <cstdint>

namespace morvane {

// The random numbers of the game logic: two battles with the same seed and the same order of draws come out the same.
struct Random {
    uint64_t randSeed = 0;

    uint32_t Next();
    int Next(int max); // below max; for 0, any number
    // min <= result < max. Draws nothing if that leaves only `min`.
    int Range(int min, int max);
};

}
