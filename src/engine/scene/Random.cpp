/*
 * Derives each number by mixing a 64-bit counter, so equal seeds give equal sequences.
 */
#include "engine/scene/Random.h"

namespace engine {

Random theRandom, thePresentationRandom;

uint32_t Random::Next() {
    uint64_t mixed = state += 0x9E3779B97F4A7C15ull;
    mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9ull;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EBull;
    return static_cast<uint32_t>((mixed ^ mixed >> 31) >> 32);
}

int Random::Range(int low, int high) {
    if (high <= low) return low;
    uint64_t count = static_cast<uint64_t>(static_cast<int64_t>(high) - low);
    // Scales 32 random bits to the range: for Range(0, 6), a draw of 2^31 gives 3.
    return static_cast<int>(low + static_cast<int64_t>(Next() * count >> 32));
}

float Random::Range(float low, float high) {
    // 24 bits fit a float exactly, and dividing by 2^24 - 1 lets t reach 1.
    float t = static_cast<float>(Next() >> 8) / 16777215.0f;
    return low + (high - low) * t;
}

}
