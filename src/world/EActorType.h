#pragma once

#include <cstdint>

namespace morvane {

// The kinds of world nodes. Filters are bit sets: bit 1 << kind.
enum class EActorType : int32_t {
    Player = 0,
    Monster = 1,
    Element = 2,
    Summon = 3,
    Mecha = 4,
    Projectile = 5,
    Scene = 6,
    Wingman = 7,
    PreviewActor = 8,
    Count = 9,
    None = Count,
};

}
