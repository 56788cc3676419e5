#pragma once

#include <cstdint>

namespace engine {

// The engine's random numbers: for effects, hints and whatever need not be the same in two battles. Battle logic draws
// from its framework instead.
class Random {
public:
    explicit Random(uint64_t seed = 1) : state(seed) {}
    void Seed(uint64_t seed) { state = seed; }

    uint32_t Next();
    int Range(int low, int high);       // low <= result < high; `low` if there is nothing between
    float Range(float low, float high); // both ends included
    float Value() { return Range(0.0f, 1.0f); }

private:
    uint64_t state;
};
extern Random theRandom;

}
