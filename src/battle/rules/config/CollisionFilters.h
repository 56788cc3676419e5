#pragma once

#include "framework/data/CurrentAsset.h"

namespace morvane {

// The game's bit sets for collisions with obstacles. The queries return 0 or null without a current asset.
class CollisionFilters : public CurrentAsset<CollisionFilters> {
    TYPE(CollisionFilters, DataAsset)
public:
    std::vector<uint16_t> bitObstacleIgnoreFilter; // by obstacle type
    uint32_t magentFlilter = 0;                    // what a magnet collects
    FIELDS(bitObstacleIgnoreFilter, magentFlilter)

    static const std::vector<uint16_t>* GetObstacleFilters() {
        return Instance() ? &Instance()->bitObstacleIgnoreFilter : nullptr;
    }
    static uint16_t GetObstacleFilter(int type);
    static uint32_t GetMagentFilter() { return Read(&CollisionFilters::magentFlilter, 0); }
};

}
