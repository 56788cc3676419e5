/*
 * Tests the questions a game puts to its terrain: how high the ground is, whether a position or
 * step is allowed, and where a forbidden position is moved. Heights come from colliders until grid
 * maps are added, which then take over. Permission depends on the limit region, the polygon zones
 * and the cells of the grid maps together, and CheckInZooms answers 0 when nothing forbids the
 * position. Each test builds its own game and hands it to the static calls of ATerrainManager and
 * ATerrainLayers.
 */
#include "Ground.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "framework/instance/AInstanceAble.h"
#include "world/ETerrainHeightType.h"
#include "world/World.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;

namespace {
// A unit cube whose top is at `height`.
Collider& MakeBlock(SceneObject& block, float height) {
    block.layer = Layers::Index("PhysicLayer");
    // A transform gives the centre of the cube, which is half a unit below its top.
    block.GetTransform().SetPosition({0, height - 0.5f, 0});
    return block.Add<BoxCollider>();
}

struct Look {
    EPhyTerrain result;
    FVector3 terrain, normal;
    int mask = -1;
};
Look LookDown(GroundGame& game, FFloat y, const AInstanceAble* ignored = nullptr) {
    Look look;
    look.result =
        ATerrainManager::GetHeight(&game, {0, y, 0}, Vector3::Up, look.terrain, look.normal, look.mask, 100, ignored);
    return look;
}
}

TEST_CASE("ground: rays find the colliders below a position") {
    auto game = MakeGroundGame();
    Look look = LookDown(*game, 3);
    // Without any collider the height reported is 0.5 below the position.
    CHECK(look.result == EPhyTerrain::UnHitBelow);
    CHECK(look.terrain == FVector3{0, 2.5f, 0});

    MakeBlock(Scenes::Active().Add("floor"), 1);
    look = LookDown(*game, 3);
    CHECK(look.result == EPhyTerrain::Hit);
    CHECK(look.terrain == FVector3{0, 1, 0});
    CHECK(look.normal == FVector3::up);
    CHECK(look.mask == 1 << Layers::Index("PhysicLayer"));
    // It starts at 0.6 + 0.5 = 1.1, above the top at 1. In the next check it starts at 0.9, inside
    // the block, and finds nothing.
    CHECK(LookDown(*game, 0.6f).result == EPhyTerrain::Hit); // the ray starts 0.5 above
    CHECK(LookDown(*game, 0.4f).result == EPhyTerrain::UnHitBelow);

    // An instance with its own collider and a child collider.
    auto& self = Scenes::Active().Add("self").Add<AInstanceAble>();
    MakeBlock(self.Owner(), 3.2f);
    SceneObject& hat = self.Owner().AddChild("hat");
    MakeBlock(hat, 3.4f);
    // The ray starts at 3.5 and meets the hat at 3.4 and the instance at 3.2 before the floor.
    // Both belong to the ignored instance.
    look = LookDown(*game, 3, &self);
    CHECK(look.result == EPhyTerrain::UnHitBelow); // only two hits are considered
    CHECK(look.terrain == FVector3{0, 3, 0});
    // With the hat gone, the floor is the second hit and is considered again.
    hat.SetActive(false);
    look = LookDown(*game, 3, &self);
    CHECK(look.result == EPhyTerrain::Hit);
    CHECK(look.terrain == FVector3{0, 1, 0});
    CHECK(look.mask == -1);

    FVector3 place, up;
    // The floor is 2 below the position, out of reach for a length of 1 but not for the length of
    // 100 in the next check.
    CHECK(!ATerrainManager::IsPhysicHit(game.get(), {0, 3, 0}, FVector3::up, 1, &self));
    CHECK(ATerrainManager::IsPhysicHit(game.get(), {0, 3, 0}, FVector3::up, place, up, 100, &self));
    CHECK(place == FVector3{0, 1, 0});
}

TEST_CASE("ground: grid maps replace colliders") {
    auto game = MakeGroundGame();
    MakeBlock(Scenes::Active().Add("floor"), 20);
    // The levels also serve as ids. The maps are never built, so a height depends only on their
    // bounds and level, not on cells.
    for (int level : {2, 5, -1})
        ATerrainLayers::AddGridMap(game.get(),
            std::make_shared<TerrainGridMap>(level, level, Vector2Int{}, Vector2Int{500, 500}, Vector2Int{100, 100}));
    auto heightAt = [&](const FVector3& place) {
        FVector3 terrain, normal;
        CHECK(ATerrainManager::GetHeight(game.get(), place, FVector3::up, terrain, normal, 1) == EPhyTerrain::Hit);
        return terrain.y;
    };
    // Of the three maps the highest one counts, 5 * 1.5 = 7.5, and not the collider at 20.
    CHECK(heightAt({3, 100, 3}) == 7.5f);
    // Beside all maps the height is 0.
    CHECK(heightAt({-9, 100, 3}) == 0);
    ATerrainManager::SetTerrainLowerLimit(game.get(), 9);
    // Setting the limit has no effect until it is enabled; then 9 replaces the lower 7.5.
    CHECK(heightAt({3, 100, 3}) == 7.5f);
    ATerrainManager::EnableTerrainLowerLimit(game.get(), true);
    CHECK(heightAt({3, 100, 3}) == 9);

    game->terrain().Clear();
    CHECK(!ATerrainLayers::HasGridMaps(game.get()));
    FVector3 place{0, 30, 0};
    // TerrainH adds the height of the ground to the position, 30 + 20 = 50, while TerrainY puts
    // the position on the ground at 20. The collider counts again because the maps were cleared.
    ATerrainLayers::AdjustTerrainHeight(game.get(), place, FVector3::up, ETerrainHeightType::TerrainH);
    CHECK(place == FVector3{0, 50, 0});
    ATerrainLayers::AdjustTerrainHeight(game.get(), place, FVector3::up, ETerrainHeightType::TerrainY);
    CHECK(place == FVector3{0, 20, 0});
    place = {5, 30, 0}; // nothing there
    ATerrainLayers::AdjustTerrainHeight(game.get(), place, FVector3::up, ETerrainHeightType::TerrainH);
    CHECK(place == FVector3{5, 30, 0});
    ATerrainLayers::AdjustTerrainHeight(game.get(), place, FVector3::up, ETerrainHeightType::TerrainY);
    CHECK(place == FVector3{5, 0, 0});
}

TEST_CASE("ground: positions are tested against and projected onto the terrain plane") {
    auto game = MakeGroundGame();
    const FVector3 above{4, 3, 5}, on{4, 2, 5}, below{4, 1, 5};
    FVector3 place;
    // Starts with a value other than 0, so that the check shows that it is written even without a
    // game.
    FFloat height = 1;
    CHECK(!ATerrainManager::ProjTerrainHeight(nullptr, below, height));
    CHECK(height == 0);
    CHECK(ATerrainManager::ProjTerrain(nullptr, below) == below);

    ATerrainManager::SetTerrainPosition(game.get(), {0, 2, 0}, FVector3::up);
    CHECK(ATerrainManager::ProjTerrainHeight(game.get(), below, height));
    // The height is signed: 1 - 2 = -1 for a position under the plane.
    CHECK(height == -1);
    // A position exactly on the plane is not below it, but the projected place is filled in all
    // the same.
    CHECK(!ATerrainManager::IsTerrainBelowProj(game.get(), on, place));
    CHECK(place == on);
    CHECK(ATerrainManager::IsTerrainBelowProj(game.get(), below, place));
    CHECK(place == on);
    CHECK(ATerrainManager::ProjTerrain(game.get(), above) == on);          // projects from above too
    CHECK(ATerrainManager::ProjTerrain(on, FVector3::up, above) == above); // this overload only lifts
    CHECK(ATerrainManager::ProjTerrain(on, FVector3::up, below) == on);
}

TEST_CASE("ground: positions are checked against and moved into the region and its zones") {
    auto game = MakeGroundGame();
    auto check = [&](const FVector3& place, bool bOnlyAxisX = false) {
        return ATerrainLayers::CheckInZooms(game.get(), place, bOnlyAxisX);
    };
    auto limited = [&](FVector3 place) {
        ATerrainLayers::LimitInZooms(game.get(), place);
        return place;
    };
    CHECK(check({1000000, 0, 1000000}) == 0); // no limits yet
    game->world()->SetLimitRegion({-50, 0, -40}, {50, 0, 40});
    CHECK(check({60, 0, 60}) == 3);
    // With only the x axis considered, the excess along z doesn't matter.
    CHECK(check({0, 0, 60}, true) == 0);
    // Each axis is limited by itself and the height is kept.
    CHECK(limited({60, 7, -60}) == FVector3{50, 7, -40});

    // Two wide zones, one behind the other.
    std::vector<Vector3> square{{-20, 0, -10}, {20, 0, -10}, {20, 0, 10}, {-20, 0, 10}};
    // The corners are relative to the centres, so the first zone covers x -20 to 20 and z -20 to
    // 0, the second x -10 to 30 and z 0 to 20.
    ATerrainLayers::AddTerrainZoom(game.get(), 1, square, {0, 0, -10}, true);
    ATerrainLayers::AddTerrainZoom(game.get(), 2, square, {10, 0, 10}, false);
    CHECK(check({-15, 0, -5}) == 0);
    // Past the first zone along z and left of the second along x, so in neither of them.
    CHECK(check({-15, 0, 5}) == 1);
    CHECK(check({60, 0, 30}) == 3);
    CHECK(limited({25, 3, 15}) == FVector3{25, 3, 15});
    // The way to the centre is 30 long in x and meets the border x = -20 after a third of it, so z
    // changes from -15 by 5 / 3 to -13.33.
    FVector3 moved = limited({-30, 3, -15}); // moves toward the first zone's centre (0, -10)
    CHECK((moved - FVector3{-20, 3, -13.3333f}).magnitude() < 0.02f);
    for (int degrees = 0; degrees < 360; ++degrees) { // on every side, including exactly on the border
        const FVector3 around = FVector2(30, 0).Rotate(degrees).ToInt3();
        // The clamp keeps z between -19 and -1, so a position leaves the first zone only along x.
        // Some are inside from the start and must be allowed too.
        const FVector3 outside{around.x, 0, FMath::Clamp(around.z, -9, 9) - 10};
        CHECK(check(limited(outside)) == 0);
        CHECK(check(limited({20, 0, outside.z})) == 0);
    }
    ATerrainLayers::RemoveTerrainZoom(game.get(), 1);
    // Only the second zone is left, and it begins at z = 0.
    CHECK(check({-15, 0, -5}) == 2);

    auto map = std::make_shared<TerrainGridMap>(1, 0, Vector2Int{}, Vector2Int{2000, 2000}, Vector2Int{100, 100});
    ATerrainLayers::AddGridMap(game.get(), map);
    // The position is inside the second zone, so it is the map that forbids it: being in a zone is
    // not enough once there are maps.
    CHECK(check({6, 0, 6}) == 3); // no cells yet
    ATerrainLayers::BuildGridMap(game.get(), false);
    CHECK(check({6, 0, 6}) == 0);
    map->SetGridStateByWorld({400, 0, 400}, EGridState::Obstacle);
    CHECK(check({6, 0, 6}) == 3);
}

TEST_CASE("ground: over grid maps, the cell on the next level below a position counts, and between them the links") {
    auto game = MakeGroundGame();
    // The column moves the map along x; each map is ten cells wide and deep.
    auto add = [&](int id, int level, int column) {
        auto map = std::make_shared<TerrainGridMap>(
            id, level, Vector2Int{column * 100, 0}, Vector2Int{column * 100 + 1000, 1000}, Vector2Int{100, 100});
        map->Build(false, false);
        ATerrainLayers::AddGridMap(game.get(), map);
    };
    add(1, 0, 0);
    add(2, 2, 5); // a terrace that is 3 high, partly above the first map
    add(3, 0, 25);
    TerrainGridLinkOffline link; // along z = 7.5
    // Point 1500 is the far border of the second map, which covers columns 5 to 14, and 2500 is
    // where the third map begins. The link bridges the gap between them.
    link.lineStart = {1500, 2, 500};
    link.lineEnd = {2500, 0, 500};
    link.lineWidth = 1; // it also covers the line along z = 6
    ATerrainLayers::AddTerrainGridLinkOffline(game.get(), 2, 3, link);
    ATerrainLayers::SetGridStateByWorld(game.get(), {200, 0, 200}, EGridState::Obstacle);
    ATerrainLayers::SetGridStateByWorld(game.get(), {800, 2, 200}, EGridState::Obstacle);

    // Heights above or below all levels still find a map, as at 40 and -4. Position (12, 3) is
    // free on the ground but blocked on the terrace. At x = 20 only the terrace exists, so height
    // 0 is forbidden, while 2.98 is near enough to 3. At x = 30 only the link helps: 0.5 beside
    // its outer line is still on it, 1 is not.
    const struct {
        FVector3 position;
        bool isFree;
    } places[] = {{{6, 0, 6}, true}, {{6, 40, 6}, true}, {{6, -4, 6}, true}, {{3, 0, 3}, false}, {{3, 40, 3}, false},
        {{12, 0, 3}, true}, {{12, 3, 3}, false}, {{20, 0, 3}, false}, {{20, 2.98f, 3}, true}, {{30, 0, 3}, false},
        {{30, 0, 7.5f}, true}, {{30, 0, 5.5f}, true}, {{30, 0, 8.5f}, false}, {{24, 2, 6.5f}, true}};
    for (const auto& place : places) {
        CAPTURE(static_cast<Vector3>(place.position));
        CHECK((ATerrainLayers::CheckInZooms(game.get(), place.position, false) == 0) == place.isFree);
    }
}

TEST_CASE("ground: a mover that is outside may step back, but not farther away") {
    auto game = MakeGroundGame();
    // The zone reaches to 6 along x and to 20 along z.
    ATerrainLayers::AddTerrainZoom(game.get(), 1, {{-6, 0, -20}, {6, 0, -20}, {6, 0, 20}, {-6, 0, 20}}, {}, true);
    // In these cases 1 marks a forbidden step along x and 2 one along z. From x = 6.1, a step
    // along z is allowed because it leads no farther away, and from 8 to 7.8 because it leads
    // back, although it still ends outside. The last mover is already too far along z, but only
    // its step over the x border is held against it.
    const struct {
        FVector3 from, step;
        int forbidden;
    } steps[] = {{{5.9f, 0, 0}, {0.2f, 0, 0}, 1}, {{6.1f, 0, 0}, {0.2f, 0, 0}, 1}, {{6.1f, 0, 0}, {0, 0, 0.2f}, 0},
        {{8, 0, 0}, {-0.2f, 0, 0}, 0}, {{0, 0, 19.9f}, {0, 0, 0.2f}, 2}, {{0, 0, 20.0001f}, {0, 0, 0.2f}, 2},
        {{0, 0, 22}, {0, 0, -0.2f}, 0}, {{5.9f, 0, 20.1f}, {0.2f, 0, 0}, 1}};
    for (const auto& test : steps) {
        CAPTURE(static_cast<Vector3>(test.from));
        CAPTURE(static_cast<Vector3>(test.step));
        CHECK(ATerrainLayers::CheckStepInZooms(game.get(), test.from, test.from + test.step) == test.forbidden);
    }
}

TEST_CASE("ground: a position is moved to the nearest end of a zone and the nearest free cell") {
    auto game = MakeGroundGame();
    auto map =
        std::make_shared<TerrainGridMap>(1, 0, Vector2Int{-1000, -1000}, Vector2Int{1000, 1000}, Vector2Int{100, 100});
    map->Build(false, false);
    std::mt19937 random(3);
    auto within = [&](int range) { return FFloat::Raw(random() % (range * 20000)) - range; };
    // Points up to 1000 include the far border, which counts as the last cell. Repeated draws
    // leave fewer than 300 obstacles.
    for (int i = 0; i < 300; ++i)
        map->SetGridStateByWorld(
            {static_cast<int>(random() % 21) * 100 - 1000, 0, static_cast<int>(random() % 21) * 100 - 1000},
            EGridState::Obstacle);

    bool hasZone = false;
    auto isAllowed = [&](const FVector3& place) { return ATerrainLayers::CheckInZooms(game.get(), place, false) == 0; };
    // Doctest runs the whole test case once for each subcase, so each starts with a new game and
    // the same random numbers.
    SUBCASE("cells") { ATerrainLayers::AddGridMap(game.get(), map); }
    SUBCASE("a zone") { hasZone = true; }
    SUBCASE("both") {
        ATerrainLayers::AddGridMap(game.get(), map);
        hasZone = true;
    }
    if (hasZone)
        ATerrainLayers::AddTerrainZoom(game.get(), 1, {{-6, 0, -10}, {6, 0, -10}, {6, 0, 10}, {-6, 0, 10}}, {}, true);

    for (int i = 0; i < 500; ++i) {
        const FVector3 wish{within(25), within(2), within(25)};
        FVector3 place = wish;
        ATerrainLayers::LimitInZooms(game.get(), place);
        CHECK(isAllowed(place));
        // An allowed position must not be moved at all.
        if (isAllowed(wish)) CHECK(place == wish);
        // The comparison with every cell below holds only for cells alone, not together with a
        // zone.
        if (hasZone || isAllowed(wish)) continue;

        // Distances are measured from the wish after it is brought into the square of the map, 10
        // * 1.5 = 15 to each side, not from the wish itself.
        const FVector3 nearest{FMath::Clamp(wish.x, -15, 15), wish.y, FMath::Clamp(wish.z, -15, 15)};
        // No allowed cell may be nearer than the place chosen, apart from a small tolerance for
        // rounding.
        for (int x = -10; x <= 10; ++x)
            for (int z = -10; z <= 10; ++z)
                if (const FVector3 cell{x * 1.5f, wish.y, z * 1.5f}; isAllowed(cell))
                    CHECK((place - nearest).magnitude() <= (cell - nearest).magnitude() + 0.001f);
    }
}

TEST_CASE("zones: a polygon measures the way to its border along the line from its centre") {
    const ATerrainLayers::Polygon square{{{-2, 0, -2}, {2, 0, -2}, {2, 0, 2}, {-2, 0, 2}}};
    FVector3 crossing;
    // The line from (6, 3) to the centre meets the border at (2, 1). The result is the square of
    // the distance: 4 * 4 + 2 * 2 = 20.
    CHECK(square.TestPolygonInsection({6, 0, 3}, true, crossing).ToFloat() == doctest::Approx(20).epsilon(0.01));
    CHECK((crossing - FVector3{2, 0, 1}).magnitude() < 0.02f);
    // Inside the polygon the distance is 0.
    CHECK(square.TestPolygonInsection({1, 0, 1}, true, crossing) == 0);

    // Two corners enclose no area, so the distance is the largest value and the crossing is the
    // position itself.
    const ATerrainLayers::Polygon line{{{-2, 0, -2}, {2, 0, -2}}};
    CHECK(line.TestPolygonInsection({6, 0, 3}, true, crossing) == FFloat::MaxValue);
    CHECK(crossing == FVector3{6, 0, 3});
}
