/*
 * Checks the conversion between world positions and grid points, then single maps that are built,
 * written, extended and queried, and last the collection of maps with its links. A cell is 1.5
 * units wide and spans 100 grid points along x and z, while y counts levels of 1.5 units. The
 * early tests work on maps directly; the last one goes through the static calls of ATerrainLayers
 * with a running game. States are written as EGridState values but often tested as bit masks,
 * where 1 << 1 finds Road and 1 << 2 finds Obstacle.
 */
#include "Ground.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {
using Space = TerrainGridSpace;

// The same bounds serve both axes, so the default gives 10 by 10 cells with 100 points each.
TerrainGrids::GridMapPtr Square(int id, int level, int from = 0, int to = 1000) {
    auto map =
        std::make_shared<TerrainGridMap>(id, level, Vector2Int{from, from}, Vector2Int{to, to}, Vector2Int{100, 100});
    // The constructor only sets the bounds; the cells exist after Build.
    map->Build(false, false);
    return map;
}
}

TEST_CASE("grid maps: world positions convert to grid points and back") {
    // Along x and z a position goes to the nearest cell, so 0.76 / 1.5 gives point 100. Along y it
    // is cut toward zero, so 1.49 is still level 0 and -1.6 is level -1.
    struct {
        Vector3 position;
        Vector3Int worldGrid;
    } const places[] = {
        {{0.75f, 0, 2.25f}, {0, 0, 200}}, // halves go to the even cell
        {{0.76f, 1.49f, -0.76f}, {100, 0, -100}}, {{150, 1.5f, -3}, {10000, 1, -200}}, {{0, -1.6f, 0}, {0, -1, 0}},
        {{0, -1.4f, 0}, {0, 0, 0}}, {{0, -1.4999f, 0}, {0, -1, 0}}, // -1.5 in fixed point
    };
    for (auto& [position, worldGrid] : places) CHECK(Space::WorldPosToWorldGrid3D(position) == worldGrid);
    CHECK(Space::WorldGridToWorldPos({100, 2, -200}) == Vector3{1.5f, 3, -3});
    // Compared with the line above, a path point lies half a cell (0.75) further along x and z,
    // and the second argument is added to the height.
    CHECK(Space::PathWorldGridToWorldPos({100, 2, -200}, 0.5f) == Vector3{2.25f, 3.5f, -2.25f});
}

TEST_CASE("grid maps: a point on the far border is written and read and searched as the last cell") {
    // Five by five cells with indices 0 to 4, so a coordinate of 500 lies just past the last cell
    // and must be taken as index 4.
    TerrainGridMap map(1, 0, {}, {500, 500}, {100, 100});
    map.Build(false, false);
    for (Vector3Int point : {Vector3Int{500, 0, 200}, Vector3Int{200, 0, 500}, Vector3Int{500, 0, 500}}) {
        // The three points belong to the different cells (4, 2), (2, 4) and (4, 4), so each is
        // still untouched when its turn comes.
        CHECK(map.GetGridByWorld(point).IsState(EGridState::Wakeable));
        map.SetGridStateByWorld(point, EGridState::Obstacle);
        CHECK(map.GetGridByWorld(point).IsState(EGridState::Obstacle));
        CHECK(!map.IsFree(map.CellAt(point), 1 << 2));
        map.SetRegionGridState(point, {1, 1}, EGridState::Road);
        CHECK(map.GetGridByWorld(point).IsState(EGridState::Road));
    }
    // Taken as column 5 of row 2, the first point would have index 2 * 5 + 5 = 15 in a row by row
    // layout, which is column 0 of row 3. That cell must not have changed.
    CHECK(map.GetGridByWorld({0, 0, 300}).IsState(EGridState::Wakeable));
    CHECK(!map.GetGridByWorld({600, 0, 200}).IsValid());
}

TEST_CASE("grid maps: Clear leaves no bridges for the next battle") {
    TerrainGrids grids;
    for (int id : {1, 2})
        grids.AddGridMap(std::make_shared<TerrainGridMap>(id, 0, Vector2Int{}, Vector2Int{}, Vector2Int{}));
    TerrainGridLinkOffline link;
    // One differing end is enough to make the link acceptable; a default link, whose ends
    // coincide, is refused.
    link.lineEnd = {100, 0, 0};
    REQUIRE(grids.AddTerrainGridLinkOffline(1, 2, link));
    grids.Clear();
    CHECK(grids.GetBridgeTerrainGridMaps(1).empty());
}

TEST_CASE("grid maps: a rebuild keeps obstacles at their world positions") {
    auto map = Square(1, 3);
    map->SetGridStateByWorld({200, 3, 300}, EGridState::Obstacle);
    map->SetGridStateByWorld({400, 2, 300}, EGridState::Obstacle); // wrong level
    CHECK(map->GetGrid(Vector2Int{2, 3}).IsState(EGridState::Obstacle));
    CHECK(map->GetGrid(Vector2Int{4, 3}).IsState(EGridState::Wakeable));

    CHECK(!map->Extern({-100, 3, 100}, {2000, 3, 2000}, true, true)); // does not enclose the map
    // The new corner is one cell lower on both axes, so cell (2, 3) becomes (3, 4) while its world
    // point stays the same. The size is (2000 + 100) / 100 = 21.
    CHECK(map->Extern({-100, 3, -100}, {2000, 3, 2000}, true, true));
    CHECK(map->GetSize() == Vector2Int{21, 21});
    CHECK(map->GetGrid(Vector2Int{3, 4}).IsState(EGridState::Obstacle));
    CHECK(map->CheckGridByWorld({200, 3, 300}, 1 << 2));
    // With true as the first argument a rebuild forgets the written states.
    map->Build(true, false);
    CHECK(!map->CheckGridByWorld({200, 3, 300}, 1 << 2));
}

TEST_CASE("grid maps: rectangles of cells are written and tested") {
    auto map = Square(1, 0);
    // The size is in cells: columns 8 to 11 and rows 1 and 2, of which only columns 8 and 9 exist,
    // which leaves four cells.
    map->SetRegionGridState({800, 0, 100}, {4, 2}, EGridState::Road); // two columns are outside the map
    auto count = [&](uint32_t state) {
        int cells = 0;
        for (int i = 0; i < 100; ++i) cells += map->GetGrid(map->IndexToMapGrid(i)).IsState(state);
        return cells;
    };
    CHECK(count(1 << 1) == 4);
    CHECK(map->CheckGridByWorld({900, 0, 200}, 1 << 1));

    OrderedSet<Vector3Int> ignored;
    // One matching cell in the rectangle is enough. Here column 8 holds the only Road cells, so
    // ignoring its two points makes the answer false.
    CHECK(map->CheckRegionGrid({500, 0, 100}, {900, 0, 300}, 1 << 1));
    for (int z : {100, 200}) ignored.Add({800, 0, z});
    CHECK(!map->CheckRegionGrid({500, 0, 100}, {900, 0, 300}, 1 << 1, &ignored));
    CHECK(!map->CheckRegionGrid({500, 0, 100}, {800, 0, 300}, 1 << 1)); // the far border is excluded

    // The start is rounded down to column -2, so the four columns are -2 to 1 and two of them are
    // written. Rounding toward zero would write three.
    map->SetRegionGridState({-150, 0, 500}, {4, 1}, EGridState::Obstacle); // begins outside the map
    CHECK(count(1 << 2) == 2);
    // Columns -1 to 10 cover the whole of row 7, which adds ten cells to the two from before.
    map->SetRegionGridState({-100, 0, 700}, {12, 1}, EGridState::Obstacle); // crosses it
    CHECK(count(1 << 2) == 12);
    CHECK(map->CheckRegionGrid({-100, 0, 700}, {1200, 0, 900}, 1 << 2));
    CHECK(!map->CheckRegionGrid({-100, 0, 800}, {1200, 0, 900}, 1 << 2));
}

TEST_CASE("grid maps: are registered with a framework and linked") {
    auto game = MakeGroundGame();
    CHECK(!ATerrainLayers::IsTerrainBlock(game.get(), {5, 0, 5})); // no maps yet
    CHECK(ATerrainLayers::IsTerrainBlock(nullptr, {5, 0, 5}));
    CHECK(!ATerrainLayers::AddGridMap(nullptr, Square(1, 1)));

    auto low = Square(1, 1), high = Square(2, 3);
    // Adding the map with the duplicate id also returns true, but the map that came first keeps
    // its place.
    for (auto& map : {low, high, Square(2, 9)}) CHECK(ATerrainLayers::AddGridMap(game.get(), map));
    CHECK(ATerrainLayers::GetGridMaps(game.get()).size() == 2);                       // the third had a duplicate id
    CHECK(ATerrainLayers::GetGridMap(game.get(), {500, 2, 500}, true) == high.get()); // a tie goes to the later map
    CHECK(ATerrainLayers::GetGridMap(game.get(), {500, 1, 500}, true) == low.get());
    // With false as the last argument, a map on another level is not offered instead.
    CHECK(ATerrainLayers::GetGridMap(game.get(), {500, 2, 500}, false) == nullptr);

    // Only the map on level 1 is changed, so the same column is blocked at height 1.5 and free at
    // height 4.5, which is level 3.
    ATerrainLayers::SetGridStateByWorld(game.get(), {300, 1, 300}, EGridState::Obstacle);
    CHECK(ATerrainLayers::IsTerrainBlock(game.get(), {4.5f, 1.5f, 4.5f}));
    CHECK(!ATerrainLayers::IsTerrainBlock(game.get(), {4.5f, 4.5f, 4.5f}));
    // Once there are maps, a position outside all of them counts as blocked.
    CHECK(ATerrainLayers::IsTerrainBlock(game.get(), {30, 1.5f, 4.5f}));
    CHECK(ATerrainLayers::SimpleMove(game.get(), {0, 1.5f, 4.5f}, {3, 0, 0}, 0));
    CHECK(!ATerrainLayers::SimpleMove(game.get(), {0, 1.5f, 4.5f}, {3, 0, 0}, 1)); // too wide to fit

    TerrainGridLinkOffline link;
    CHECK(!ATerrainLayers::AddTerrainGridLinkOffline(game.get(), 1, 2, link));
    link.lineStart = {500, 1, 500};
    link.lineEnd = {500, 3, 900};
    link.startAction = EActionStateType::Run;
    link.lineWidth = 3;
    // Adding the same link twice succeeds both times, and map 2 is still listed only once as a
    // neighbour.
    for (int i = 0; i < 2; ++i) CHECK(ATerrainLayers::AddTerrainGridLinkOffline(game.get(), 1, 2, link));
    CHECK(ATerrainLayers::GetBridgeTerrainGridMaps(game.get(), 1) == std::vector{2});
    // Asking with the ids swapped gives the link turned round, with its ends and actions
    // exchanged.
    auto back = ATerrainLayers::GetTerrainGridLinkOffline(game.get(), 2, 1);
    CHECK(back.lineStart == link.lineEnd);
    CHECK(back.endAction == EActionStateType::Run);
    CHECK(back.GetLineGridEndFromWidth(2) == Vector3Int{700, 1, 500}); // to the right of the original direction
    // An offset beyond lineWidth is limited to it, so 9 acts as 3.
    CHECK(back.GetLineGridEndFromWidth(9) == Vector3Int{800, 1, 500});

    CHECK(ATerrainLayers::RemoveGridMap(game.get(), 2));
    CHECK(!ATerrainLayers::RemoveGridMap(game.get(), 2));
    CHECK(ATerrainLayers::GetBridgeTerrainGridMaps(game.get(), 1).empty());
    // Removing a map keeps the link itself; it is merely no longer listed as a bridge.
    CHECK(ATerrainLayers::GetTerrainGridLinkOffline(game.get(), 1, 2).IsValid());
}
