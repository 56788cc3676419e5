#pragma once

#include "battle/combat/actors/AObsElement.h"
#include "battle/rules/level/DropItem.h"

namespace morvane {

// One kind of chest, barrel or other thing on the field, as the game's table describes it.
struct PropRow : IContextData {
    uint32_t id = 0; // set from its key in the table
    std::string name;
    EObstacleType obstacleType = EObstacleType::Gold;
    std::string model; // the path of its prefab
    Vector3 size{1, 1, 1};
    int32_t hits = 1;            // the collisions and shots that break it
    int32_t gold = 0;            // for the actor that runs into it
    std::vector<uint32_t> drops; // keys of the table of drops; they fall when it breaks
    FIELDS(name, obstacleType, model, size, hits, gold, drops)
};

// A handful of coins.
struct DropRow : IContextData {
    uint32_t coins = 1, value = 1; // how many, and the gold that each is worth
    std::string model;
    EPickType pickType = EPickType::Line;
    float flightTime = 0.6f; // seconds to the player
    FIELDS(coins, value, model, pickType, flightTime)
};

}
