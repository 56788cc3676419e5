/*
 * Draws repeatable numbers from a 64-bit linear congruential generator, returning bits 16 to 47 of
 * the seed.
 */
#include "framework/module/Random.h"

namespace morvane {

uint32_t Random::Next() {
    randSeed = randSeed * 1103515245 + 36153;
    return static_cast<uint32_t>(randSeed >> 16);
}

int Random::Next(int max) {
    uint32_t number = Next();
    return static_cast<int>(max == 0 ? number : static_cast<int64_t>(number) % max);
}

int Random::Range(int min, int max) {
    // Counted in 64 bits, since the distance between two ints can overflow an int.
    int64_t count = static_cast<int64_t>(max) - min;
    if (count <= 1) return min;
    return static_cast<int>(min + static_cast<int64_t>(Next()) % count);
}

}
