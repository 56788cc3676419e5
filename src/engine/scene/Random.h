#pragma once

#include <cstdint>

namespace engine {

// A seedable source of random numbers.
class Random {
public:
    explicit Random(uint64_t seed = 1) : state(seed) {}
    void Seed(uint64_t seed) { state = seed; }

    uint32_t Next();
    int Range(int low, int high);       // low <= result < high; returns `low` for an empty range
    float Range(float low, float high); // both ends included
    float Value() { return Range(0.0f, 1.0f); }

private:
    uint64_t state;
};

// Seeded with each battle, whose wandering monsters, successor states and agent trees draw from it.
extern Random theRandom;
// For whatever is only shown, so that showing it or not cannot change a battle.
extern Random thePresentationRandom;

}
