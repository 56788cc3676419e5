/*
 * Turns a region layout, given as an object or as JSON, into the binary form. Convert puts the
 * version byte in front; Write leaves it out and uses the version only to choose the fields. A
 * list that is too long doesn't stop the writing but is reported at the end, so the bytes are
 * usable only if the returned message is empty.
 */
#include "RegionWriter.h"

#include "core/BinaryUtil.h"
#include "engine/base/Json.h"

namespace morvane {

namespace {

struct LayoutWriter {
    BinaryUtil& out;
    std::string problem;

    // The limit is the highest count that the field in front of the list can hold. A list of 256
    // events would be stored with a count of 0, and what follows would be misread. A later problem
    // replaces an earlier one.
    void Check(size_t count, size_t limit, const char* what) {
        if (count > limit) problem = "more than " + std::to_string(limit) + " " + what + " in one list";
    }

    template<class Id> void WriteEvents(const std::vector<Id>& ids) {
        Check(ids.size(), UINT8_MAX, "events");
        out.WriteByte(static_cast<uint8_t>(ids.size()));
        for (Id id : ids) out.WriteInt32(static_cast<int32_t>(id));
    }

    void WriteActor(const RegionLayout::Actor& actor) {
        out.WriteByte(0); // not used
        out.WriteByte(actor.nodeType);
        out.WriteByte(actor.terrainHeightType);
        out.WriteVector3(actor.position);
        out.WriteVector3(actor.rotate);
        out.WriteVector3(actor.scale);

        out.WriteInt32(actor.assignID);
        out.WriteUint32(actor.configID);
        out.WriteByte(actor.attackGroup);
        out.WriteBool(actor.actived);
        WriteEvents(actor.events);
        out.WriteUshort(actor.externLevel);

        Check(actor.externAttr.size(), UINT8_MAX, "attributes");
        out.WriteByte(static_cast<uint8_t>(actor.externAttr.size()));
        for (const RegionLayout::Attribute& attribute : actor.externAttr) {
            out.WriteByte(attribute.attrType);
            out.WriteByte(attribute.valueType);
            out.WriteInt32(attribute.value);
        }
    }

    void WriteWave(const RegionLayout::Wave& wave) {
        out.WriteFloat(wave.activeRadius);
        out.WriteFloat(wave.visibleRadius);
        out.WriteVector3(wave.position);

        Check(wave.actors.size(), UINT16_MAX, "actors");
        out.WriteUshort(static_cast<uint16_t>(wave.actors.size()));
        for (const RegionLayout::Actor& actor : wave.actors) WriteActor(actor);
    }
};

}

std::string RegionWriter::Write(const RegionLayout& layout, uint8_t version, BinaryUtil& writer) {
    LayoutWriter file{writer, {}};
    // Version 0 has just the two battle event lists and the waves. Version 1 adds the enter events
    // and the wave count, version 2 the battle region. The order is part of the format.
    if (version >= 1) file.WriteEvents(layout.enterEvents);
    file.WriteEvents(layout.startBattleEvents);
    file.WriteEvents(layout.endBattleEvents);
    if (version >= 2) writer.WriteVector3(layout.activeBattleRegion);
    if (version >= 1) writer.WriteInt32(static_cast<int32_t>(layout.regions.size()));

    for (const RegionLayout::Wave& wave : layout.regions) file.WriteWave(wave);
    return file.problem;
}

std::string RegionWriter::Convert(std::string_view json, std::string& bytes, const std::string& origin) {
    RegionLayout layout;
    // Broken JSON returns here and leaves `bytes` untouched, whereas a list that is too long still
    // fills it.
    if (std::string problem = FromJson(json, layout, {origin}); !problem.empty()) return problem;

    BinaryUtil writer;
    writer.WriteByte(RegionLayout::LatestVersion);
    std::string problem = Write(layout, RegionLayout::LatestVersion, writer);
    bytes = writer.GetBuffer();
    return problem;
}

}
