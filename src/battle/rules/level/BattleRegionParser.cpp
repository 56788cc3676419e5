/*
 * Decodes a level's binary region data into the parser's public fields. LoadRegion clears the
 * parser, reads the event lists and then the regions; each region reads its actors, and each actor
 * its own events and attributes. All these readers advance the same BinaryUtil, so the order of
 * the reads is the layout itself, and `pack` has to write in the same order.
 */
#include "battle/rules/level/BattleRegionParser.h"

#include "core/BinaryUtil.h"
#include "core/Logger.h"

namespace morvane {

// The count is a single byte, so a list holds at most 255 ids, each read as four bytes whatever
// type the list stores.
template<class Id> static void ReadEventIds(BinaryUtil& reader, std::vector<Id>& ids) {
    ids.resize(reader.ToByte());
    for (Id& id : ids) id = static_cast<Id>(reader.ToInt32());
}

// Gives null instead of an empty set when the count is 0.
static std::shared_ptr<const IAttrParam> ReadSpawnAttributes(BinaryUtil& reader) {
    const int count = reader.ToByte();
    if (count == 0) return nullptr;

    auto attributes = std::make_shared<ExternAttrParam>();
    for (int i = 0; i < count; ++i) {
        attributes->attrTypes.push_back(reader.ToByte());
        attributes->valueTypes.push_back(reader.ToByte());
        attributes->values.push_back(reader.ToInt32());
    }
    return attributes;
}

static SpawnActor ReadSpawnActor(BinaryUtil& reader) {
    SpawnActor actor;
    // The byte must still be consumed, or every later field would be read one byte too early.
    reader.ToByte(); // not used
    actor.nodeType = static_cast<EActorType>(reader.ToByte());
    actor.terrainHeightType = static_cast<ETerrainHeightType>(reader.ToByte());
    actor.position = reader.ToVec3();
    actor.rotate = reader.ToVec3();
    actor.scale = reader.ToVec3();

    actor.assignID = reader.ToInt32();
    actor.configID = reader.ToUint32();
    actor.attackGroup = reader.ToByte();
    actor.actived = reader.ToBool();
    ReadEventIds(reader, actor.events);
    actor.externLevel = reader.ToUshort();
    actor.externAttr = ReadSpawnAttributes(reader);
    return actor;
}

static Region ReadRegion(BinaryUtil& reader) {
    Region region;
    region.regionId = region.npcRegion = 0;
    region.activeRadius = reader.ToFloat();
    region.visibleRadius = reader.ToFloat();
    region.position = reader.ToVec3();

    // Testing for the end before each actor keeps a wrong count from adding up to 65535 empty
    // ones.
    for (int left = reader.ToUshort(); left > 0 && !reader.IsShort(); --left)
        region.actors.push_back(ReadSpawnActor(reader));
    return region;
}

void BattleRegionParser::LoadRegion(BinaryUtil& serializer, int regionCnt, uint8_t version) {
    Clear();

    if (version != 0) ReadEventIds(serializer, EnterEvents);
    ReadEventIds(serializer, StartBattleEvents);
    ReadEventIds(serializer, EndBattleEvents);
    if (version >= 2) ActiveBattleRegion = serializer.ToVec3();
    if (version != 0) regionCnt = serializer.ToInt32();

    for (; regionCnt > 0 && !serializer.IsShort(); --regionCnt) vRegions.push_back(ReadRegion(serializer));
    if (serializer.IsShort())
        Logger::Error("the region layout ends early, after " + std::to_string(serializer.GetCur()) + " bytes");
}

}
