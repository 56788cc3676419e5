/*
 * Writes region layouts with RegionWriter and reads them back with BattleRegionParser, in the
 * three versions of the format. The round trip compares sizes and fields, and expects defaults for
 * what an older version does not store. The other cases feed the parser files cut off at each
 * length or overwritten at random, with a bound on the largest allocation, and check that the
 * writer reports what it cannot store.
 */
#include "Allocations.h"
#include "battle/rules/level/BattleRegionParser.h"
#include "core/BinaryUtil.h"
#include "engine/base/Log.h"
#include "RegionWriter.h"

#include <doctest/doctest.h>

#include <random>

using namespace morvane;

static RegionLayout FullLayout() {
    RegionLayout layout{{1, 2}, {3}, {4, 5, -6}, {7, 8, 9}, {}};
    const RegionLayout::Actor ogre{
        201, {1, 2, 3.5f}, {0, 90, 0}, {2, 2, 2}, 1, 2, 3, 77, true, {10, 11}, 600, {{0, 1, 50}, {2, 2, -7}}};
    layout.regions = {{1.2346f, 2.5f, {1.2346f, 0, 40}, {ogre, {}}}, {0, 0, {}, {}}};
    return layout;
}

static std::string BytesOf(const RegionLayout& layout, uint8_t version) {
    BinaryUtil writer;
    REQUIRE(RegionWriter::Write(layout, version, writer) == "");
    return std::string(writer.GetBuffer());
}

TEST_CASE("region file: round-trips in each version") {
    // From the format's field widths: the events, two regions, two actors, and the first actor's lists.
    constexpr size_t Common = 5 + 13 + 2 * 22 + 2 * 53 + 8 + 12;
    // Version 1 adds the enter events, a count byte and two of 4 bytes, and a region count of 4
    // bytes. Version 2 adds the 12 bytes of ActiveBattleRegion. That makes 188, 201 and 213 bytes.
    constexpr size_t Sizes[] = {Common, Common + 9 + 4, Common + 9 + 4 + 12};

    BattleRegionParser parser;
    // One parser reads the newest version first, so what version 2 filled in must be reset when an
    // older file lacks the field.
    for (uint8_t version : {2, 1, 0}) {
        CAPTURE(version);
        const std::string bytes = BytesOf(FullLayout(), version);
        CHECK(bytes.size() == Sizes[version]);

        BinaryUtil reader(bytes);
        // Version 0 does not store its number of regions, so the caller's 2 counts. From version 1
        // on, the file's own count must win over the 99.
        parser.LoadRegion(reader, version == 0 ? 2 : 99, version);
        CHECK(reader.GetCur() == bytes.size());
        CHECK(parser.EnterEvents == (version == 0 ? std::vector<int>() : std::vector{1, 2}));
        CHECK(parser.StartBattleEvents == std::vector{3});
        CHECK(parser.EndBattleEvents == std::vector{4, 5, -6});
        CHECK(parser.ActiveBattleRegion == (version == 2 ? FVector3(7, 8, 9) : FVector3::zero));
        REQUIRE(parser.vRegions.size() == 2);

        const Region& region = parser.vRegions[0];
        // The float nearest to 1.2346 lies slightly below it, so scaled by 10000 it falls just
        // short of 12346.
        CHECK(region.activeRadius._val == 12346); // rounded, while vectors are truncated
        CHECK(region.position.x._val == 12345);
        CHECK(region.visibleRadius._val == 25000);
        REQUIRE(region.actors.size() == 2);
        CHECK(!region.actors[1].externAttr);

        const SpawnActor& ogre = region.actors[0];
        CHECK(std::tuple(ogre.configID, ogre.assignID, ogre.attackGroup, ogre.actived, ogre.externLevel) ==
            std::tuple(201u, 77, 3, true, 600));
        CHECK(std::tuple(ogre.nodeType, ogre.terrainHeightType) ==
            std::tuple(EActorType::Monster, ETerrainHeightType::TerrainH));
        CHECK(std::tuple(ogre.position, ogre.rotate, ogre.scale) ==
            std::tuple(FVector3(1, 2, 3.5f), FVector3(0, 90, 0), FVector3(2, 2, 2)));
        CHECK(ogre.events == std::vector<uint32_t>{10, 11});

        const auto& attributes = dynamic_cast<const ExternAttrParam&>(*ogre.externAttr);
        CHECK(attributes.attrTypes == std::vector<uint32_t>{0, 2});
        CHECK(attributes.valueTypes == std::vector<uint32_t>{1, 2});
        CHECK(attributes.values == std::vector{50, -7});
    }
}

TEST_CASE("region file: truncated and damaged files are read within bounds") {
    log::Capture quiet;
    std::mt19937 random(1);
    auto read = [&](const std::string& bytes, uint8_t version) {
        quiet.Clear();
        BattleRegionParser parser;
        BinaryUtil reader(bytes);
        // Neither a damaged count nor the INT32_MAX regions asked for here may size an allocation
        // before the data is there.
        CHECK(WatchAllocations([&] { parser.LoadRegion(reader, INT32_MAX, version); }).largest < 64 * 1024);
        return reader.IsShort();
    };

    for (uint8_t version : {0, 1, 2}) {
        const std::string good = BytesOf(FullLayout(), version);
        for (size_t size = 0; size < good.size(); ++size) CHECK(read(good.substr(0, size), version));

        for (int round = 0; round < 500; ++round) {
            std::string damaged = good;
            // About half of the overwritten bytes become 0xFF, which makes counts as large as they
            // can be, or negative. Such a file need not come out short, so the result is ignored;
            // the bound on allocations in read still applies.
            for (int i = 0; i < 8; ++i)
                damaged[random() % good.size()] = static_cast<char>(random() % 2 ? 0xFF : random());
            read(damaged, version);
        }
    }
}

TEST_CASE("region file: the writer refuses what the format cannot hold") {
    RegionLayout layout;
    layout.endBattleEvents.resize(256);
    BinaryUtil writer;
    CHECK(RegionWriter::Write(layout, 2, writer) == "more than 255 events in one list");

    std::string bytes;
    CHECK(RegionWriter::Convert("{\"regions\": [", bytes) != "");
}
