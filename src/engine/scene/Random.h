#pragma once

#include <cstdint>

namespace engine {

// Random numbers for presentation, such as effects and hints. Battle logic must use its framework's generator instead,
// to stay deterministic.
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
extern Random theRandom;

}
