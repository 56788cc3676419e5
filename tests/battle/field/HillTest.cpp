/*
 * Checks movement and fights on ground that is not level: a whole level over random hills, arrows
 * shot up and down a slope, a rolling barrel and the tilt of bodies. The ground is a height
 * collider in the shared active scene, with the flat terrain sunk to -100 below it, so each test
 * has to destroy its collider before another ground is built. For the hill level two action graphs
 * are patched as well, so that the fights throw heroes into the air.
 */
#include "../Spies.h"
#include "battle/actors/Prop.h"
#include "battle/rules/Arena.h"
#include "engine/physics/HeightCollider.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "render/terrain/TerrainManager.h"
#include "Stories.h"

#include <cmath>
#include <random>

using namespace morvane;

namespace {

// A road that begins flat and goes on over hills of random height, length and tilt.
class Hills {
public:
    explicit Hills(std::mt19937& random) : m_Random(random) {
        constexpr int Columns = 40, Rows = 320;
        constexpr float Cell = 0.5f, Left = -10, Start = -20;

        // Heights go row by row with x running fastest, 41 to a row, from x = -10 to 10 and z =
        // -20 to 140. The last wave stands at z = 103 at most, so it is still on the hills.
        std::vector<float> heights;
        for (int row = 0; row <= Rows; ++row)
            for (int column = 0; column <= Columns; ++column)
                heights.push_back(HeightAt(Left + column * Cell, Start + row * Cell));
        m_Ground->layer = Layers::Index("PhysicLayer");
        m_Ground->GetTransform().SetPosition({Left, 0, Start});
        m_Ground->Add<HeightCollider>().SetHeights(Columns + 1, heights, {Cell, Cell});
    }
    ~Hills() { DestroyNow(m_Ground.Get()); }

    float HeightAt(float x, float z) const {
        // The hills fade in over 4 units to avoid a step at z = 5: at z = 7 the way is 2 and half
        // of the height counts, and from z = 9 the whole of it.
        const float way = std::max(z - 5, 0.0f), start = std::min(way / 4, 1.0f);
        return start * (m_Along * (1 - std::cos(way / m_Length)) + m_Across * std::cos(x / 5) + m_Tilt * way);
    }

private:
    float Any(float least, float most) {
        // Uses the generator's raw numbers, which the standard fixes, where a distribution may
        // differ between libraries. A seed then means the same draws with each of them.
        return std::lerp(least, most, static_cast<float>(m_Random() % 1001) * 0.001f);
    }

    // Declared first because the members below draw from it as they are initialized, in this
    // order; moving them changes the hills of a seed.
    std::mt19937& m_Random;
    float m_Along = Any(0, 2), m_Length = Any(4, 9), m_Across = Any(0, 1), m_Tilt = Any(-0.3f, 0.3f);
    Ref<SceneObject> m_Ground = &Scenes::Active().Add("hills");
};

}

// Has the actors of this id play a changed copy of their graph.
static void ChangeGraph(
    Arena& arena, Arena::ActorID id, std::initializer_list<std::pair<std::string, std::string>> changes) {
    std::string& name = arena.game.tables.actors.at(id).graph;
    std::string graph = ReadFileOrThrow("game/content/Assets/Datas/Config/ActionGraphs/" + name + ".json");
    for (const auto& [from, to] : changes) {
        REQUIRE(graph.find(from) != graph.npos);
        // Replaces the first match alone, so the text must be specific: the closing quote after
        // target_action_hit_ground keeps it from matching the entry that ends in _back.
        graph.replace(graph.find(from), from.size(), to);
    }
    // The name is a reference into the arena's table, so this line switches the actors to the
    // copy. A second call for the same actor would look for a file of the new name, so its changes
    // have to go into one call.
    name += "OnHills";
    AddGraphFromJson(name, graph);
}

// The Ogre's slam then throws Knights into the air instead of to the ground.
static void LetOgresThrow(Arena& arena) {
    const std::string hurt = R"({"id": 3, "name": "hurt")";
    ChangeGraph(arena, Arena::Knight, {{hurt, R"({"id": 20, "name": "flung", "type": 60, "duration": 0.6}, )" + hurt}});
    ChangeGraph(arena, Arena::Ogre,
        {{R"("target_action_hit_ground": 65)", R"("target_action_hit_ground": 60)"},
            {R"("target_action_hit_ground_back": 65)", R"("target_action_hit_ground_back": 60)"},
            {R"("fDeepSpeed": 13)", R"("fDeepSpeed": 9, "bUseVerSpeed": true, "fVerSpeed": 5)"}});
}

// Heroes that nothing kills. They are in the air when waves end, and come to slopes of up to 45°.
TEST_CASE("level: one over random hills is won, with monsters that throw heroes into the air") {
    constexpr int MaxSeconds = 120;
    Arena arena;
    LetOgresThrow(arena);
    int flights = 0; // in frames
    for (int seed = 1; seed <= StoryCount(4); ++seed) {
        CAPTURE(seed);
        std::mt19937 random(seed);
        arena.Open(false);
        arena.game.AddGround().GetTerrains()->SetInlineSearch(1);
        const Hills hills(random);
        ATerrainManager::SetTerrainPosition(&arena.game, {0, -100, 0}, FVector3::up); // where shots end

        for (int z = 25, wave = 0; wave < 3; ++wave, z += 25 + static_cast<int>(random() % 15)) {
            Region region;
            region.position = {0, hills.HeightAt(0, z), z};
            region.visibleRadius = 40;
            region.activeRadius = 14;
            for (const auto& [id, x] : {std::pair(Arena::Ogre, -2), {Arena::Grunt, 2}})
                region.actors.push_back(arena.Record(id, {x, hills.HeightAt(x, z), z}));
            arena.regions.AddRegion(region);
        }

        arena.battle.Prepare();
        std::vector<Actor*> heroes;
        for (int i = 0; i < 3; ++i) {
            heroes.push_back(&arena.Join());
            Pools(*heroes.back()).hp = Pools(*heroes.back()).max_hp = 1000000;
            Sheet(*heroes.back()).SetBasseAttr(EAttrType::Attack, 1000);
        }
        arena.battle.Start();
        auto isOver = [&] {
            // Counts as a side effect of the polling, one for each hero in the air at each call.
            for (const Actor* hero : heroes) flights += hero->GetGroundType() == EActorGroundType::Air;
            return arena.battle.IsOvered();
        };
        CHECK(arena.RunUntil(isOver, MaxSeconds));
        CHECK(arena.battle.GetStatus() == EBattleResultStatus::Victory);
        CHECK(arena.Results() == 1);
    }
    // Guards the purpose of the test: if the patched graphs threw nobody, the levels could still
    // be won.
    CHECK(flights > 0);
}

// Ground that leads from y = 0 at z = 0 to this height at z = 10.
static Ref<SceneObject> AddSlope(Arena& arena, float height) {
    arena.game.AddGround();
    ATerrainManager::SetTerrainPosition(&arena.game, {0, -100, 0}, FVector3::up);
    SceneObject& slope = Scenes::Active().Add("slope");
    slope.layer = Layers::Index("PhysicLayer");
    slope.GetTransform().SetPosition({-10, 0, 0});
    // One cell, 20 wide and 10 long, with two corners at 0 and the two at z = 10 at the height.
    // For a height of 5 the ground at z = 9 is at 4.5, hence the factors 0.1 and 0.9 in the archer
    // test.
    slope.Add<HeightCollider>().SetHeights(2, {0, 0, height, height}, {20, 10});
    return &slope;
}

TEST_CASE("archer: its arrows hit a target that stands higher or lower, and is thrown up again and again") {
    constexpr uint32_t Archer = 2;
    constexpr int Throws = 8, FramesPerThrow = 45, LeastHits = 9; // of 10 arrows
    for (float height : {-5.0f, 0.0f, 5.0f}) {
        CAPTURE(height);
        Arena arena;
        AddGraphFromJson("Shooter", ReadFileOrThrow("game/content/Assets/Datas/Config/ActionGraphs/Shooter.json"));
        arena.Restart();
        const Ref<SceneObject> slope = AddSlope(arena, height);
        const DamageSpy spy(arena.damager);

        arena.game.Spawn(Archer, {0, height * 0.1f, 1}, 0);
        Actor& target = arena.Dummy(1, {0, height * 0.9f, 9});
        target.EnableAI(false);
        for (int i = 0; i < Throws; ++i) {
            target.SetGroundType(EActorGroundType::Air);
            target.SetSpeed({0, 6, 0});
            arena.Run(FramesPerThrow);
        }
        CHECK(spy.hits.size() >= LeastHits);
        DestroyNow(slope.Get());
    }
}

TEST_CASE("props: a barrel rolls downhill on the ground") {
    constexpr uint32_t Barrel = 302;
    Arena arena;
    arena.Restart();
    const Ref<SceneObject> slope = AddSlope(arena, -5);
    Prop& barrel = *arena.game.Place(Barrel, {0, -0.5f, 1});
    barrel.SetSpeedXZ({0, 0, 3});
    arena.Run(60);
    CHECK(barrel.GetPosition().z > 5);
    // With a height of -5 the ground is y = -z / 2, so this sum is how far the barrel is above or
    // below it.
    CHECK(FMath::Abs(barrel.GetPosition().y + barrel.GetPosition().z / 2) < 0.01f);
    DestroyNow(slope.Get());
}

TEST_CASE("fighters: the dead and the thrown lie on the slope, not in it, and stand upright again") {
    Arena arena;
    arena.Restart();
    const Ref<SceneObject> slope = AddSlope(arena, 5);
    Actor& hero = arena.Dummy(0, {0, 2.5f, 5});
    // True when the hero's direction is at right angles to the given up. On this slope a level
    // direction along z gives 0.45 against the ground's normal, so it could not pass for both.
    auto isAlong = [&](const FVector3& up) { return FMath::Abs(FVector3::Dot(hero.GetDirection(), up)) < 0.01f; };

    hero.StartActionByType(EActionStateType::BackHurt);
    arena.Run(14);
    CHECK(isAlong(hero.GetTerrainUp()));
    arena.Run(30);
    CHECK(isAlong(FVector3::up));

    hero.SetKilled(true);
    arena.Run(15);
    CHECK(isAlong(hero.GetTerrainUp()));
    hero.SetKilled(false);
    arena.Run(15);
    CHECK(isAlong(FVector3::up));
    DestroyNow(slope.Get());
}
