#pragma once

#include "core/Engine.h"
#include "engine/base/Fields.h"
#include "engine/math/Vector.h"

#include <string>
#include <vector>

namespace morvane {

class BinaryUtil;

// A level as it is authored in NAME.region.json. Its fields are those of BattleRegionParser, Region and SpawnActor.
struct RegionLayout {
    static constexpr uint8_t LatestVersion = 2;

    struct Attribute {
        uint8_t attrType = 0, valueType = 0;
        int32_t value = 0;
        FIELDS(attrType, valueType, value)
    };
    struct Actor {
        uint32_t configID = 0;
        Vector3 position, rotate{0, 180, 0}, scale{1, 1, 1};
        uint8_t nodeType = 1, terrainHeightType = 0, attackGroup = 1; // a monster of the enemy
        int32_t assignID = 0;
        bool actived = false;
        std::vector<uint32_t> events;
        uint16_t externLevel = 0;
        std::vector<Attribute> externAttr;
        FIELDS(configID, position, rotate, scale, nodeType, terrainHeightType, attackGroup, assignID, actived, events,
            externLevel, externAttr)
    };
    struct Wave {
        float activeRadius = 0, visibleRadius = 0;
        Vector3 position;
        std::vector<Actor> actors;
        FIELDS(activeRadius, visibleRadius, position, actors)
    };

    std::vector<int32_t> enterEvents, startBattleEvents, endBattleEvents;
    Vector3 activeBattleRegion;
    std::vector<Wave> regions;
    FIELDS(enterEvents, startBattleEvents, endBattleEvents, activeBattleRegion, regions)
};

// Writes the binary form that BattleRegionParser reads. Both return the problem, or an empty string.
struct RegionWriter {
    // Leaves out what that version does not have.
    [[nodiscard]] static std::string Write(const RegionLayout& layout, uint8_t version, BinaryUtil& writer);
    // A whole file: one byte with the latest version, then the layout. Unknown keys are logged if there is an `origin`,
    // the name of the file.
    [[nodiscard]] static std::string Convert(std::string_view json, std::string& bytes, const std::string& origin = {});
};

}
