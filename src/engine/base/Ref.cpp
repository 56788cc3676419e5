#include "engine/base/Ref.h"

#include <cstdio>
#include <cstdlib>
#include <vector>

namespace engine::lives {

uint32_t generation[Capacity];

namespace {
uint32_t used = 1; // slot 0 is reserved for the null Ref
// Never destroyed, because static objects release their slots during program exit.
std::vector<uint32_t>& FreeSlots() {
    static auto& slots = *new std::vector<uint32_t>;
    return slots;
}
}

LifeId Begin() {
    auto& freeSlots = FreeSlots();
    uint32_t slot;
    if (freeSlots.empty()) {
        if (used == Capacity) {
            std::fprintf(stderr, "more than %u objects exist at once\n", Capacity - 1);
            std::abort();
        }
        slot = used++;
    } else {
        slot = freeSlots.back();
        freeSlots.pop_back();
    }
    return {slot, generation[slot]};
}

void End(LifeId life) {
    ++generation[life.slot];
    FreeSlots().push_back(life.slot);
}

}
