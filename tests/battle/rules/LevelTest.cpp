/*
 * Plays levels from the preview of the first wave to the result and checks what the battle reports
 * on the way. Waves come straight from AddWave, or from a layout that RecordHook writes to bytes
 * and has the regions load. Prepare already creates the first wave, so whatever shapes it has to
 * be set before. Join and Start usually follow, and the arena is then stepped until the fight
 * begins or the battle is over.
 */
#include "Arena.h"
#include "battle/rules/BattleSvrData.h"
#include "core/BinaryUtil.h"
#include "RegionWriter.h"

#include <random>

using namespace morvane;
using Call = Arena::Call;

// Takes a layout through its binary form. While the regions load it, they call Fill for a record,
// which adds the pointer to its config. Returning false leaves the record out, as for id 0. The
// event holds the hook's address, so the hook must live for as long as the regions may call it.
struct RecordHook : Tracked {
    Arena& arena;
    bool replacesAttributes = false;
    explicit RecordHook(Arena& arena) : arena(arena) {}

    bool Fill(SpawnActor& record) const {
        if (record.configID == 0) return false;
        record.configData = &arena.game.tables.actors.at(record.configID);
        record.bReplaceBaseAttr = replacesAttributes;
        return true;
    }
    void Load(const RegionLayout& layout) {
        BinaryUtil writer;
        REQUIRE(RegionWriter::Write(layout, 2, writer) == "");
        BinaryUtil reader(writer.GetBuffer());
        arena.regions.OnSeralizeSpawnActorEvent = {this, &RecordHook::Fill};
        arena.regions.LoadRegion(reader, 0, 2);
    }
};

static RegionLayout::Actor At(uint32_t id, float z, EActorType kind = EActorType::Monster) {
    RegionLayout::Actor actor;
    actor.configID = id;
    actor.position.z = z;
    actor.nodeType = static_cast<uint8_t>(kind);
    return actor;
}

TEST_CASE("level: loading numbers the waves and splits each into rows") {
    Arena arena;
    RecordHook hook(arena);
    const RegionLayout::Wave scenery{0, 0, {}, {At(Arena::Grunt, 60, EActorType::Element)}};
    hook.Load({{}, {}, {}, {},
        {{0, 0, {}, {At(Arena::Grunt, 10), At(Arena::Grunt, 19), At(Arena::Grunt, 21), At(0, 30)}}, scenery, scenery,
            {0, 0, {}, {At(0, 500)}}, {0, 0, {}, {At(Arena::Ogre, 90.9f)}}}});

    std::vector<int> waves, rows;
    for (const Region& region : arena.regions.GetRegions()) waves.push_back(region.npcRegion);
    for (const SpawnActor& actor : arena.regions.GetRegions()[0].actors) rows.push_back(actor.teamRow);
    // The wave whose one record is left out makes no region, yet it uses up number 2. Scenery
    // stays in the list with number 0.
    CHECK(waves == std::vector{1, 0, 0, 3});
    // The middle of 10, 19, 21 and 30 is 20, so row 1 begins with 21. Without the 30 it would fall
    // below 19.
    CHECK(rows == std::vector{0, 0, 1}); // the actor that was left out still sets the middle
    // The ogre's 90.9 is cut to 90, and the record at 500 adds nothing because it was left out.
    CHECK(arena.regions.GetLength() == 90);
}

TEST_CASE("level: two waves run from the preview to the victory") {
    Arena arena;
    RecordHook hook(arena);
    RegionLayout::Actor grunt = At(Arena::Grunt, 41);
    grunt.assignID = INT32_MAX;
    grunt.externAttr = {{0, 1, 50}, {255, 1, 50}};
    hook.Load(
        {{1}, {2}, {3}, {10, 20, 8}, {{12, 40, {0, 0, 40}, {grunt}}, {12, 40, {0, 0, 80}, {At(Arena::Ogre, 80)}}}});

    arena.battle.Prepare();
    Actor& hero = arena.Join();
    Sheet(hero).SetBasseAttr(EAttrType::Attack, 1000);
    const Ref<Actor> first = As<Actor>(arena.regions.GetNodes()[0].Get());
    // The entry for attribute 0 adds 50 to the grunt's 200, while the one for 255 leaves its
    // health alone.
    CHECK(Pools(*first).hp == 250);
    // The grunt's assigned id of INT32_MAX does not push the numbering along, so the hero still
    // gets 1.
    CHECK(hero.GetInstanceID() == 1);
    arena.Run(3);
    // The preview puts the middle of the wave at z = 280 and keeps the offsets within it: 280 +
    // (41 - 40) = 281. Start brings the same actor back to 41.
    CHECK(ZOf(*first) == doctest::Approx(281));

    arena.battle.Start();
    CHECK(ZOf(*first) == doctest::Approx(41));
    REQUIRE(arena.RunUntil([&] { return arena.regions.IsVisibleInRegion(); }, 10));
    CHECK(ZOf(hero) == doctest::Approx(20).epsilon(0.03));
    CHECK(!first->IsActived());

    REQUIRE(arena.RunUntil([&] { return arena.battle.IsStartingAndActive(); }, 10));
    const FVector3 middle = arena.regions.GetRegionPosition();
    CHECK(first->IsCanLogic());
    CHECK(ZOf(*first) - ZOf(hero) == doctest::Approx(7.5).epsilon(0.12));
    // The layout's 10, 20 and 8 become the bounds: 10 behind the middle, 20 ahead of it and half
    // of 8 to each side.
    CHECK(arena.game.world()->GetMinLimitRegion() == middle + FVector3(-4, 0, -10));
    CHECK(arena.game.world()->GetMaxLimitRegion() == middle + FVector3(4, 0, 20));

    REQUIRE(arena.RunUntil([&] { return arena.battle.IsOvered(); }, 30));
    // These frames run past the end so that a second result or a late event would show up in the
    // lists.
    arena.Run(10);
    using enum EBattleWorldCallbackType;
    CHECK(arena.calls ==
        std::vector{AddActor, StartRegion, PrepareBattle, AddActor, StartBattle, ActiveBattle, UnActiveBattle,
            EndRegion, AddActor, StartRegion, ActiveBattle, UnActiveBattle, EndRegion, VictoryBattle});
    CHECK(As<ArenaGame>(&arena.game)->events == std::vector{1, 2, 3});
    CHECK(arena.regions.GetMonsterTotalCounts() == std::array{1, 0, 0, 1});
    CHECK(hero.GetCurrentActionStateType() == EActionStateType::Victory);
}

TEST_CASE("level: the buffs that a side is given strengthen its waves") {
    Arena arena;
    arena.Tables(R"({"buffs": {"1": {"buffType": 3, "duration": 1000,
        "attributes": [{"type": 0, "value": 500}, {"type": 2, "value": 500}]}}})");
    arena.battle.GetLogic<BattleSvrData>()->AddAttackGroupBuff(1, 1, 1, false);
    arena.AddWave(40, 40, 12);
    arena.battle.Prepare();
    Actor& grunt = *As<Actor>(arena.regions.GetNodes()[0].Get());
    // The buff has to be there as soon as the wave is, and later frames must not add it again: 40
    // + 500 = 540 and 200 + 500 = 700.
    for (int frames : {0, 1, 30}) {
        arena.Run(frames);
        CHECK(Sheet(grunt).GetAttr(EAttrType::Attack) == 540);
        CHECK(Pools(grunt).hp == 700);
    }
}

TEST_CASE("level: a wave meets the team at the same place at any battle speed") {
    // A frame at 3.0 covers six times the way of one at 0.5, so a fight that began wherever a
    // frame happens to end would drift with the scale. The tolerance for the hero is about 0.28.
    for (const float scale : {0.5f, 1.0f, 2.0f, 3.0f}) {
        CAPTURE(scale);
        Arena arena;
        arena.AddWave(40, 40, 12, 2);
        arena.AddWave(90, 40, 12, 2);
        arena.battle.Prepare();
        Actor& hero = arena.Join();
        arena.battle.Start();
        arena.game.TimeScale(scale);
        REQUIRE(arena.RunUntil([&] { return arena.battle.IsStartingAndActive(); }, 10));
        CHECK(ZOf(hero) == doctest::Approx(26.6).epsilon(0.01));
        CHECK(ZOf(*arena.regions.GetNodes()[0]) == doctest::Approx(33.5).epsilon(0.01));
    }
}

TEST_CASE("level: a wave that has run past its team is fought all the same") {
    for (const bool isLate : {false, true}) {
        CAPTURE(isLate);
        Arena arena;
        arena.AddWave(60, 90, 4);
        arena.battle.Prepare();
        if (!isLate) arena.Join();
        arena.battle.Start();
        REQUIRE(arena.RunUntil([&] { return arena.regions.IsVisibleInRegion(); }, 10));

        arena.Run(1, 10); // one very long frame
        if (isLate) arena.Join();
        arena.Run(2);
        CHECK(arena.battle.IsStartingAndActive());
    }
}

TEST_CASE("level: a wave goes on while a buff will revive its last monster") {
    Arena arena;
    arena.Tables(R"({"buffs": {"1": {"dieKeep": true, "effects": [5]}}})");
    arena.AddWave(20, 0, 0);
    arena.battle.Prepare();
    arena.Join();
    arena.battle.Start();
    arena.Run(2);
    Actor& grunt = *As<Actor>(arena.regions.GetNodes()[0].Get());
    grunt.BeginBuffer(1, 1, nullptr, nullptr);

    grunt.SetKilled(true);
    // Two seconds pass without a result, although the wave's one monster has died. Its second
    // death finds no revival left and ends the wave.
    arena.Run(60);
    CHECK(!grunt.IsKilled());
    CHECK(arena.Results() == 0);
    grunt.SetKilled(true);
    arena.Run(1);
    CHECK(arena.Count(Call::VictoryBattle) == 1);
}

TEST_CASE("level: monsters that a trigger summons belong to the wave, and the fight begins with those ahead of it") {
    constexpr int Plate = 9, Wave = 40;
    for (const bool isAhead : {true, false}) {
        CAPTURE(isAhead);
        Arena arena;
        arena.AddWave(Wave, 40, 12);
        arena.battle.Prepare();
        Actor& hero = arena.Join();
        WorldTriggerParamter plate;
        plate.typeFlags = 1;
        plate.position = {0, 0, Plate};
        plate.aabb_min = {-1, -1, -1};
        plate.aabb_max = {1, 1, 1};
        plate.triggetCnt = 1;
        // The last number is the distance from the plate: 6 puts the monster at z = 15, and 40 - 9
        // = 31 puts it level with the wave. In the first case the fight begins before the hero has
        // passed z = 10, the far side of the plate.
        plate.events = {"7:0,-1,1,61440,2,1,6,101,1,0,0," + std::to_string(isAhead ? 6 : Wave - Plate)};
        arena.game.world()->AddTrigger(nullptr, plate);
        arena.battle.Start();

        REQUIRE(arena.RunUntil([&] { return arena.battle.IsStartingAndActive(); }, 5));
        CHECK((ZOf(hero) < Plate + 1) == isAhead);
        REQUIRE(arena.regions.GetNodes().size() == 2);
        const AWorldNode& monster = *arena.regions.GetNodes()[1];
        CHECK(monster.GetAttackGroup() == 1);
        CHECK(ZOf(monster) > ZOf(hero));
    }
}

TEST_CASE("level: before a region of scenery, the next wave is previewed") {
    Arena arena;
    Region scenery;
    scenery.activeRadius = 10;
    scenery.actors = {arena.Record(Arena::Grunt, {}, EActorType::Element)};
    scenery.actors[0].configData = nullptr;
    arena.regions.AddRegion(scenery);
    arena.AddWave(70, 10, 10, 2);

    arena.battle.Prepare();
    arena.Run(30);
    // This is the second grunt, the one at x = 2. The Ref keeps it at hand, so that it can still
    // be asked after Start has destroyed it.
    const Ref<AWorldNode> preview = arena.game.world()->GetRootNode()->GetNext();
    REQUIRE(preview);
    CHECK(preview->GetPosition() == FVector3(2, 0, 280));
    CHECK(preview->GetDirection().z < -0.99f);

    arena.battle.Start();
    // The level opens with the scenery, so this preview is dropped. In a level that opens with a
    // wave, the previewed actors stay and move into place.
    CHECK(preview->IsDestroy());
}

TEST_CASE("level: generated levels end with exactly one result") {
    Arena arena;
    std::mt19937 random(5);
    int victories = 0;
    for (int round = 0; round < 16; ++round) {
        CAPTURE(round);
        arena.Open(false);
        for (int wave = 1, waves = 1 + random() % 2; wave <= waves; ++wave)
            arena.AddWave(25 * wave, (round + wave) & 1 ? 0 : 24 + random() % 20, round & 2 ? 0 : 2 + random() % 12,
                1 + random() % 2);

        arena.battle.Prepare();
        // In every third round the heroes have just 10 hp, so that defeats occur too. The checks
        // after the loop make sure that the rounds still cover both results.
        for (int heroes = 1 + random() % 2; heroes > 0; --heroes) Pools(arena.Join()).hp = round % 3 ? 600 : 10;
        arena.battle.Start();
        CHECK(arena.RunUntil([&] { return arena.battle.IsOvered(); }, 60));
        arena.Run(5);
        CHECK(arena.Results() == 1);
        victories += arena.Count(Call::VictoryBattle);
    }
    CHECK(victories > 0);
    CHECK(victories < 16);
}

TEST_CASE("level: any callback may begin the next battle") {
    Arena arena;
    auto begin = [&] {
        arena.Open(false);
        arena.AddWave(4, 0, 0, 2);
        arena.AddWave(8, 0, 0);
        arena.battle.Prepare();
        if (arena.battle.GetStatus() != EBattleResultStatus::Prepare) return; // a nested call has started its own
        Sheet(arena.Join()).SetBasseAttr(EAttrType::Attack, 1000);
        arena.battle.Start();
    };

    for (Call trigger : {Call::AddActor, Call::StartRegion, Call::ActiveBattle, Call::UnActiveBattle, Call::EndRegion,
             Call::VictoryBattle}) {
        CAPTURE(trigger);
        begin();
        bool hasRestarted = false;
        // The flag is set before begin runs, since begin can set off the same call again and would
        // then restart without end.
        arena.onCall = [&](Call call, const UserData&) {
            if (call == trigger && !std::exchange(hasRestarted, true)) begin();
        };

        CHECK(arena.RunUntil([&] { return hasRestarted && arena.battle.IsOvered(); }, 30));
        // Open has emptied the list, so these counts belong to the second battle alone: two waves
        // with 2 + 1 kills. Leftovers of the first battle would raise them.
        CHECK(arena.Count(Call::EndRegion) == 2);
        CHECK(arena.Count(Call::VictoryBattle) == 1);
        CHECK(arena.stats.GetKillMonsterCount() == 3);
        // The lambda refers to locals of this round, so it must be gone before the next begin.
        arena.onCall = nullptr;
    }
}

TEST_CASE("level: enemy players that are added to a fight take part in it") {
    Arena arena;
    arena.AddWave(30, 0, 0);
    arena.battle.Prepare();
    Actor& hero = arena.Join();
    arena.battle.Start();
    arena.Run(2);

    // This overload creates the actors itself, here two knights beside the grunt, hence the 3
    // nodes. The grunt is then removed, so that the knights have to be the ones who fight the
    // hero.
    CHECK(arena.battle.AddPlayer(1, &arena.game.tables.actors.at(Arena::Knight), 2, 0));
    CHECK(arena.regions.GetNodes().size() == 3);
    arena.regions.DestroyNodeByConfigID(Arena::Grunt);
    CHECK(arena.regions.GetNodes().size() == 2);
    CHECK(arena.RunUntil([&] { return Pools(hero).hp < 600; }, 5));
}

TEST_CASE("level: a record that replaces the base attributes does not add its own") {
    for (const bool replaces : {false, true}) {
        Arena arena;
        RecordHook hook(arena);
        hook.replacesAttributes = replaces;
        RegionLayout::Actor grunt = At(Arena::Grunt, 41);
        grunt.externAttr = {{0, 1, 50}};
        hook.Load({{}, {}, {}, {}, {{12, 40, {0, 0, 40}, {grunt}}}});

        arena.battle.Prepare();
        Actor& spawned = *As<Actor>(arena.regions.GetNodes()[0].Get());
        // With bReplaceBaseAttr set, the record's 50 is not added and the grunt keeps 200.
        // Otherwise it gets 200 + 50.
        CHECK(Sheet(spawned).GetAttr(EAttrType::MaxHp) == (replaces ? 200 : 250));
    }
}
