#pragma once

#include <cstdint>

namespace morvane {

// The game logic's random number generator. The same seed and order of draws give the same battle.
struct Random {
    uint64_t randSeed = 0;

    uint32_t Next();
    int Next(int max); // returns a number below `max`, or any number if `max` is 0

    int Range(int min, int max); // in [min, max); does not advance the generator if `min` is the only choice
};

}
