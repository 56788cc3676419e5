#pragma once

#include "battle/rules/level/Region.h"

namespace morvane {

class BinaryUtil;

// Reads the binary layout of a level's regions. Version 1 adds the enter events and the number of regions, version 2
// the battle box. `pack` writes the layout; see tools/RegionWriter.h.
class BattleRegionParser {
public:
    std::vector<int32_t> EnterEvents, StartBattleEvents, EndBattleEvents;
    FVector3 ActiveBattleRegion;
    std::vector<Region> vRegions;

    // `regionCnt` counts only in version 0. If the data ends early, that is logged, the rest of the record being read
    // is zero, and no further record is read.
    void LoadRegion(BinaryUtil& serializer, int regionCnt, uint8_t version);
    void Clear() { *this = {}; }
};

}
