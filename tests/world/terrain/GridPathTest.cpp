/*
 * Compares path finding on grid maps with slow but simple reference versions, on small drawn maps
 * and on many random ones. AStarSearchMap must return the same cells as a search with plain lists,
 * and AStarSearch must find a way across maps and links exactly when a flood fill does. Further
 * tests sample straightened paths for walls and check GridRegions while its map changes. The
 * random engines start from fixed seeds, so a failure can be repeated. Several tests skip unusable
 * rounds and therefore count their successes, so that they can't pass by testing almost nothing.
 */
#include "Allocations.h"
#include "world/terrain/AStarSearch.h"

#include <doctest/doctest.h>
#include <list>
#include <random>

using namespace morvane;

namespace {
// The searches take a mask with one bit for each state value, not the state itself.
constexpr uint32_t Blocked = 1 << static_cast<int>(EGridState::Obstacle);

using Cells = std::vector<Vector2Int>;

// Each string is one row along z and each character one cell along x. The corner is counted in
// cells, and all rows must be as long as the first, which gives the width.
TerrainGrids::GridMapPtr MakeMap(int id, Vector2Int corner, const std::vector<std::string>& rows, int level = 0) {
    Vector2Int size{static_cast<int>(rows[0].size()), static_cast<int>(rows.size())};
    auto map = std::make_shared<TerrainGridMap>(id, level, corner * 100, (corner + size) * 100, Vector2Int{100, 100});
    map->Build(false, false);
    // SetGridState counts from the map's own corner, so the corner is not added here.
    for (int y = 0; y < size.y; ++y)
        for (int x = 0; x < size.x; ++x)
            if (rows[y][x] == '#') map->SetGridState({x, y}, EGridState::Obstacle);
    return map;
}

// The number of walls is the number of draws. A cell can be drawn twice, so there may be fewer
// walls than asked for.
std::vector<std::string> RandomRows(std::mt19937& random, int width, int height, int walls) {
    std::vector<std::string> rows(height, std::string(width, '.'));
    for (int i = 0; i < walls; ++i) rows[random() % height][random() % width] = '#';
    return rows;
}

// A straightforward implementation with plain lists, as a reference.
struct Node {
    Vector2Int pos;
    // Here g is the cost from the start and f is g plus the estimate for the rest of the way.
    int f = 0, g = 0;
    Node* parent = nullptr;
};
// Returns the cells from the goal back to the start, or nothing if there is no way. The test
// compares whole paths, so the order of the offsets and the handling of equal costs must stay in
// step with the real search.
Cells PlainSearch(const TerrainGridMap& map, Vector2Int start, Vector2Int end, ESearchDir dir) {
    // Owns every node. A std::list never moves its elements, so the pointers in the other lists
    // and in the parents stay valid.
    std::list<Node> all;
    std::list<Node*> open, closed;
    // Each step costs 14, also a straight one, but the estimate counts 10 per column and row. A
    // diagonal step lowers it by 20, so with eight directions the path found need not be the
    // shortest.
    auto heuristic = [&](Vector2Int cell) { return (std::abs(cell.x - end.x) + std::abs(cell.y - end.y)) * 10; };
    auto find = [](std::list<Node*>& list, Vector2Int cell) {
        return std::ranges::find(list, cell, [](Node* node) { return node->pos; });
    };
    auto insert = [&](Node* node) {
        // The list is kept sorted by f, and a new node goes in front of those with an equal f, so
        // the newest of them is expanded first.
        open.insert(std::ranges::find_if(open, [&](Node* other) { return other->f >= node->f; }), node);
    };
    Node* node = &all.emplace_back(Node{start, heuristic(start)});
    // A cell is expanded at most once, and the maps compared here have at most 15 * 15 = 225
    // cells, so this budget doesn't run out in the test.
    for (int budget = 1000; node->pos != end;) {
        for (Vector2Int offset : AStarSearchMap::Offsets(dir)) {
            Vector2Int cell = node->pos + offset;
            if (!map.IsFree(cell, Blocked)) continue;
            int g = node->g + 14;
            Node* next = &all.emplace_back(Node{cell, g + heuristic(cell), g, node});
            if (auto known = find(closed, cell); known != closed.end()) {
                // A cheaper way to a finished cell overwrites its node in place. Nodes that have
                // it as their parent then follow the new way back, but the cell is not expanded
                // again.
                if (g < (*known)->g) **known = *next;
            } else if (auto known = find(open, cell); known != open.end()) {
                if (g >= (*known)->g) continue;
                // The node is taken out and a new one inserted because its lower f may belong
                // further forward in the sorted list.
                open.erase(known);
                insert(next);
            } else insert(next);
        }
        closed.push_front(node);
        if (open.empty() || --budget == 0) return {};
        node = open.front();
        open.pop_front();
    }
    Cells way;
    for (; node; node = node->parent) way.push_back(node->pos);
    return way;
}

// The start counts as reached without being checked, so callers must make sure that it is free.
bool FloodReaches(const TerrainGridMap& map, Vector2Int start, Vector2Int end, ESearchDir dir) {
    // Serves as the queue and as the set of visited cells. The loop uses an index because
    // push_back may move the elements.
    Cells reached{start};
    for (size_t i = 0; i < reached.size(); ++i)
        for (Vector2Int offset : AStarSearchMap::Offsets(dir))
            if (Vector2Int next = reached[i] + offset;
                map.IsFree(next, Blocked) && std::ranges::find(reached, next) == reached.end())
                reached.push_back(next);
    return std::ranges::find(reached, end) != reached.end();
}
}

TEST_CASE("grid paths: match the reference search and exist whenever a flood fill reaches the goal") {
    std::mt19937 random(11);
    // One search object serves all rounds, so anything left over from an earlier map would show up
    // as a wrong path.
    AStarSearchMap search;
    int found = 0;
    for (int round = 0; round < 600; ++round) {
        Vector2Int size{2 + static_cast<int>(random() % 14), 2 + static_cast<int>(random() % 14)};
        // The corner away from the origin shows that the cells passed to the search count from the
        // map's corner, not from the world's.
        auto map = MakeMap(1, {-3, 5}, RandomRows(random, size.x, size.y, random() % (size.x * size.y)));
        auto anyCell = [&] {
            return Vector2Int{static_cast<int>(random() % size.x), static_cast<int>(random() % size.y)};
        };
        Vector2Int start = anyCell(), end = anyCell();
        if (!map->IsFree(start, Blocked) || !map->IsFree(end, Blocked)) continue;
        auto dir = random() % 2 ? ESearchDir::EightDir : ESearchDir::FourDir;
        Cells way;
        bool isFound = search.Search(*map, start, end, Blocked, dir, way) == ESearchResult::Reached;
        REQUIRE(isFound == FloodReaches(*map, start, end, dir));
        REQUIRE(way == PlainSearch(*map, start, end, dir));
        found += isFound;
    }
    CHECK(found > 100);
}

TEST_CASE("grid paths: a long search gives up and only the first search allocates") {
    TerrainGrids grids;
    std::vector<std::string> rows(40, std::string(40, '.'));
    // These three cells close off the corner (39, 39), diagonal included. The start can still
    // reach 40 * 40 - 4 = 1596 cells, so the search has plenty to do before it fails.
    rows[38][38] = rows[38][39] = rows[39][38] = '#'; // the goal is walled in
    grids.AddGridMap(MakeMap(1, {}, rows));
    AStarSearch search;
    search.SetStart({0, 0, 0});
    search.SetEnd({39 * 1.5f, 0, 39 * 1.5f});
    search.SetBlockFlags(Blocked);
    search.SetGrids(grids.Snapshot());
    search.StartSearch();
    CHECK(search.GetStatus() == AStarSearch::EStatus::FinishedNoReach);
    // The first call may allocate its buffers; repeating the search on the same object must manage
    // with those.
    CHECK(CountAllocations([&] { search.StartSearch(); }) == 0);
}

namespace {
// A position in a cell that is not the cell's path point, so that it is added to the path.
Vector3 NearCell(Vector2Int cell, int level) {
    // The shift of 0.2 is less than half a cell (0.75), so the position still rounds to the given
    // cell.
    return TerrainGridSpace::WorldGridToWorldPos(cell * 100, level) + Vector3{0.2f, 0, 0.2f};
}
// The cell in which the ground queries see a path point.
Vector2Int CellOf(const RunPoint& point) {
    // The conversion already rounds to a whole cell, so the division by 100 only changes the unit.
    return TerrainGridSpace::WorldPosToWorldGrid(static_cast<Vector3>(point.position)) / 100;
}

// Two maps with a gap of three cells between them, joined by a link that is three cells wide.
struct Yards {
    TerrainGrids grids;
    explicit Yards(const std::vector<std::string>& first, const std::vector<std::string>& second) {
        grids.AddGridMap(MakeMap(1, {0, 0}, first));
        // The first map covers columns 0 to 4 and the second 8 to 12, on level 2. Both drawings
        // must therefore be five columns wide.
        grids.AddGridMap(MakeMap(2, {8, 0}, second, 2));
        TerrainGridLinkOffline link;
        // The link is declared from map 2 to map 1 but Find walks from map 1 to map 2, so the
        // tests cross it against its declared direction.
        link.lineStart = {800, 2, 300};
        link.lineEnd = {400, 0, 300};
        link.startAction = EActionStateType::JumpStartLeft;
        link.endAction = EActionStateType::JumpEndLeft;
        // A percentage: it appears in the path as a speed scale of 1.5.
        link.speed = 150;
        // A width of 2 means three lines, at z 300, 400 and 500. The last one lies on the far
        // border and so belongs to row 4.
        link.lineWidth = 2;
        CHECK(grids.AddTerrainGridLinkOffline(2, 1, link));
    }

    // Returns "x,z" of each point in cells, followed by its action and speed unless they are the defaults.
    std::string Find(Vector2Int from, Vector2Int to, int around = 0) {
        AStarSearch search;
        search.SetStart(NearCell(from, 0));
        search.SetEnd(NearCell(to, 2));
        search.SetBlockFlags(Blocked);
        // Without diagonal steps the expected paths can be read as plain rows and columns.
        search.SetSearchDir(ESearchDir::FourDir);
        search.SetEndBlockFindNearlyExtern(around);
        search.SetGrids(grids.Snapshot());
        search.StartSearch();
        std::vector<RunPoint> path;
        search.GetRunPath(path);
        std::string text;
        // Written as i + 1 < size because size() - 1 would wrap around for an empty path.
        for (size_t i = 1; i + 1 < path.size(); ++i) { // without the exact start and end
            text += std::to_string(CellOf(path[i]).x) + "," + std::to_string(CellOf(path[i]).y);
            if (path[i].actionState != EActionStateType::None)
                text += " action " + std::to_string(static_cast<int>(path[i].actionState));
            if (path[i].speedScale != 1) text += " speed " + path[i].speedScale.ToString();
            text += "; ";
        }
        return text;
    }
};
}

TEST_CASE("grid paths: cross a link and carry its actions and speed") {
    // In the second drawing column 2 is closed except for row 4, so a path between the sides has
    // to make a detour through that row in each map.
    const std::vector<std::string> open(5, "....."), wall{"..#..", "..#..", "..#..", "..#..", "....."};
    // The link begins at row 3, so the path goes there first. The point before the gap carries the
    // speed and the first action, the point after it the second action.
    CHECK(Yards(open, open).Find({3, 1}, {9, 1}) ==
        "3,1; 3,2; 3,3; 4,3 action 16 speed 1.500; 8,3 action 19; 8,2; 8,1; 9,1; ");
    CHECK(Yards(open, open).Find({4, 3}, {8, 3}) == "4,3 action 16 speed 1.500; 8,3 action 19; ");
    CHECK(Yards(wall, wall).Find({1, 3}, {11, 3}) ==
        "1,3; 1,4; 2,4; 3,4; 4,4; 4,3 action 16 speed 1.500; 8,3 action 19; 9,3; 9,4; 10,4; 11,4; 11,3; ");

    // From the gap between the maps, and to there.
    CHECK(Yards(open, open).Find({6, 3}, {9, 1}) == "8,3; 8,2; 8,1; 9,1; ");
    // Column 6 belongs to neither map, so the path stops at 4,3, the last cell before the gap, and
    // uses no link.
    CHECK(Yards(open, open).Find({2, 3}, {6, 3}) == "2,3; 3,3; 4,3; ");

    // Only one cell of the link is free on each side. Then one map is cut in two, which must give no partial path.
    const std::vector<std::string> narrow{".....", ".....", ".....", "#...#", "....."}, cut(5, "..#..");
    CHECK(Yards(narrow, narrow).Find({3, 4}, {9, 4}) == "3,4; 4,4 action 16 speed 1.500; 8,4 action 19; 9,4; ");
    CHECK(Yards(cut, open).Find({1, 3}, {9, 3}) == "");
    CHECK(Yards(open, cut).Find({1, 3}, {11, 3}) == "");

    Yards apart(open, open);
    // The ids are given in the other order than when the link was added, which makes no
    // difference.
    apart.grids.RemoveTerrainGridLinkOffline(1, 2);
    CHECK(apart.Find({3, 1}, {9, 1}) == "");
}

namespace {
// A row of maps with random walls and links. Cells are addressed in world grid cells.
struct Labyrinth {
    // Maps are 6 cells wide but start 8 apart, so two empty columns separate them and a link is
    // the only way from one to the next. A map's id is its index, so dividing a column by Step
    // gives the id.
    static constexpr int Yards = 4, Width = 6, Step = 8;
    TerrainGrids grids;

    explicit Labyrinth(std::mt19937& random) {
        for (int id = 0; id < Yards; ++id)
            grids.AddGridMap(MakeMap(id, {id * Step, 0}, RandomRows(random, Width, Width, 8 + random() % 16)));
        // The ends are drawn without regard to walls, and both may fall into the same map, so
        // neither success nor usefulness of a link is assumed.
        for (int i = 0; i < 5; ++i) {
            int from = random() % Yards, to = random() % Yards;
            TerrainGridLinkOffline link;
            Vector2Int start = AnyCell(random, from) * 100, end = AnyCell(random, to) * 100;
            link.lineStart = {start.x, 0, start.y};
            link.lineEnd = {end.x, 0, end.y};
            // Widths 0 to 2 stand for one to three parallel lines.
            link.lineWidth = random() % 3;
            link.speed = 150;
            grids.AddTerrainGridLinkOffline(from, to, link);
        }
    }
    static Vector2Int AnyCell(std::mt19937& random, int yard) {
        return {yard * Step + static_cast<int>(random() % Width), static_cast<int>(random() % Width)};
    }
    const TerrainGridMap* YardOf(Vector2Int cell) const {
        // The sign is tested first because -1 / 8 is 0 in C++, which would put a cell left of the
        // first map into map 0. As an example of a valid cell, column 13 is column 5 of map 1.
        const TerrainGridMap* yard = cell.x < 0 ? nullptr : grids.GetGridMapByID(cell.x / Step);
        return yard && yard->IsFree({cell.x % Step, cell.y}, Blocked) ? yard : nullptr; // null in a wall
    }

    // Returns the cells reachable in one step: the neighbours, and the far ends of links.
    Cells After(Vector2Int cell, ESearchDir dir) const {
        // The given cell must be free, since its map is used below without a test for null.
        Cells next;
        const TerrainGridMap* yard = YardOf(cell);
        for (Vector2Int offset : AStarSearchMap::Offsets(dir))
            if (YardOf(cell + offset) == yard) next.push_back(cell + offset);
        for (int id : grids.GetBridgeTerrainGridMaps(yard->GetID())) {
            TerrainGridLinkOffline link = grids.GetTerrainGridLinkOffline(yard->GetID(), id);
            // CellAt counts from the map's own corner; adding the map's offset gives the shared
            // numbering again.
            auto cellOf = [&](int yard, const Vector3Int& place) {
                return grids.GetGridMapByID(yard)->CellAt(place) + Vector2Int{yard * Step, 0};
            };
            // Every line of the near side is combined with every line of the far side, because a
            // crossing may land on a different line than the one it left from.
            for (int i = 0; i <= link.lineWidth; ++i)
                for (int j = 0; j <= link.lineWidth; ++j)
                    if (Vector2Int end = cellOf(id, link.GetLineGridEndFromWidth(j));
                        cellOf(yard->GetID(), link.GetLineGridStartFromWidth(i)) == cell && YardOf(end))
                        next.push_back(end);
        }
        return next;
    }
    // Follows links as well as neighbours, so it also answers for goals on other maps.
    bool FloodReaches(Vector2Int start, Vector2Int end, ESearchDir dir) const {
        Cells reached{start};
        for (size_t i = 0; i < reached.size(); ++i)
            for (Vector2Int next : After(reached[i], dir))
                if (std::ranges::find(reached, next) == reached.end()) reached.push_back(next);
        return std::ranges::find(reached, end) != reached.end();
    }
};
}

TEST_CASE("grid paths: lead through walls and links whenever a flood fill reaches the goal") {
    std::mt19937 random(4);
    int found = 0, crossed = 0;
    for (int round = 0; round < 3000; ++round) {
        Labyrinth labyrinth(random);
        Vector2Int start = Labyrinth::AnyCell(random, random() % 4), end = Labyrinth::AnyCell(random, random() % 4);
        auto dir = random() % 2 ? ESearchDir::EightDir : ESearchDir::FourDir;
        // A start in a wall has to be skipped, because After needs a free cell.
        if (start == end || !labyrinth.YardOf(start) || !labyrinth.YardOf(end)) continue;

        AStarSearch search;
        search.SetStart(NearCell(start, 0));
        search.SetEnd(NearCell(end, 0));
        search.SetBlockFlags(Blocked);
        search.SetSearchDir(dir);
        search.SetGrids(labyrinth.grids.Snapshot());
        search.StartSearch();
        std::vector<RunPoint> path;
        search.GetRunPath(path);
        // Both directions matter: no way may be missed, and none may be invented.
        REQUIRE(!path.empty() == labyrinth.FloodReaches(start, end, dir));

        // The last cell that was checked. The first inner point must be the start cell, and each
        // later one must be a single step or one link away from the cell before it.
        Vector2Int cell = start;
        for (size_t i = 1; i + 1 < path.size(); ++i) { // without the exact start and end
            Vector2Int next = CellOf(path[i]);
            Cells after = labyrinth.After(cell, dir);
            if (i == 1) REQUIRE(next == start);
            else REQUIRE(std::ranges::find(after, next) != after.end());
            bool isPassage = labyrinth.YardOf(next) != labyrinth.YardOf(cell);
            // The speed belongs to the point where a passage begins, which is the previous one.
            REQUIRE(path[i - 1].speedScale == (isPassage ? 1.5f : 1));
            crossed += isPassage;
            cell = next;
        }
        if (!path.empty()) REQUIRE(cell == end);
        found += !path.empty();
    }
    CHECK(found > 500);
    CHECK(crossed > 400);
}

TEST_CASE("grid paths: the ground queries see every point as free whatever the layout of the map") {
    std::mt19937 random(5);
    int points = 0;
    for (int round = 0; round < 200; ++round) {
        // The corner may be any point from -300 to 299, so the cell borders usually don't fall on
        // whole hundreds. Queries round a position to whole hundreds: with a corner at 37 and a
        // cell size of 100, the first cell spans 37 to 136, and only what rounds to 100 is seen
        // inside it.
        const int cellSize = round % 2 ? 100 : 250, corner = static_cast<int>(random() % 600) - 300;
        auto map = std::make_shared<TerrainGridMap>(1, 0, Vector2Int{corner, corner},
            Vector2Int{corner + 8 * cellSize, corner + 8 * cellSize}, Vector2Int{cellSize, cellSize});
        map->Build(false, false);
        for (int i = 0; i < 15; ++i) map->SetGridState(map->IndexToMapGrid(random() % 64), EGridState::Obstacle);
        TerrainGrids grids;
        grids.AddGridMap(map);

        AStarSearch search;
        search.SetStart(TerrainGridSpace::WorldGridToWorldPos(map->MapGridToWorldGrid2D({1, 1}), 0));
        search.SetEnd(TerrainGridSpace::WorldGridToWorldPos(map->MapGridToWorldGrid2D({7, 6}), 0));
        search.SetBlockFlags(Blocked);
        search.SetGrids(grids.Snapshot());
        search.StartSearch();
        std::vector<RunPoint> path;
        search.GetRunPath(path);
        // Index 0 is the exact start and index 1 its cell. A goal in a wall gives an empty path,
        // since no replacement nearby is allowed here, and the loop then does nothing.
        for (size_t i = 2; i < path.size(); ++i, ++points) { // the start itself may be in a wall
            const Vector3Int seen = TerrainGridSpace::WorldPosToWorldGrid3D(static_cast<Vector3>(path[i].position));
            REQUIRE(map->GetGridByWorld(seen).IsState(EGridState::Wakeable));
        }
    }
    CHECK(points > 500);
}

TEST_CASE("grid paths: a straightened one leads past every corner, and has a point only where it must turn") {
    std::mt19937 random(6);
    size_t before = 0, after = 0;
    for (int round = 0; round < 500; ++round) {
        TerrainGrids grids;
        grids.AddGridMap(MakeMap(1, {}, RandomRows(random, 12, 12, static_cast<int>(random() % 50))));
        const TerrainGridMap& map = *grids.GetGridMapByID(1);
        // The map has 12 * 12 = 144 cells.
        auto anyCell = [&] { return map.IndexToMapGrid(static_cast<int>(random() % 144)); };
        const Vector2Int from = anyCell(), to = anyCell();
        if (!map.IsFree(from, Blocked) || !map.IsFree(to, Blocked)) continue;

        AStarSearch search;
        search.SetStart(NearCell(from, 0));
        search.SetEnd(NearCell(to, 0));
        search.SetBlockFlags(Blocked);
        search.SetGrids(grids.Snapshot());
        search.StartSearch();
        std::vector<RunPoint> path;
        search.GetRunPath(path);
        if (path.empty()) continue;

        // Kept before the call because StraightenPath changes the path in place.
        const FVector3 start = path.front().position, end = path.back().position;
        before += path.size();
        grids.StraightenPath(path);
        after += path.size();
        REQUIRE(path.front().position == start);
        REQUIRE(path.back().position == end);
        for (size_t i = 1; i < path.size(); ++i) {
            const FVector3 way = path[i].position - path[i - 1].position;
            const Vector2Int first = CellOf(path[i - 1]), last = CellOf(path[i]);
            // A diagonal step between two walls, such as (3, 3) to (4, 4) with (3, 4) and (4, 3)
            // blocked. The line touches the corner of both walls, where sampling can't give a
            // clear answer, so it is left out.
            const bool isGap = std::abs(first.x - last.x) == 1 && std::abs(first.y - last.y) == 1 &&
                !map.IsFree({first.x, last.y}, Blocked) && !map.IsFree({last.x, first.y}, Blocked);
            // Samples each line at every hundredth of its length and expects a free cell at each
            // sample.
            for (float part = 0; part < 1 && !isGap; part += 0.01f)
                REQUIRE(map.IsFree(CellOf(path[i - 1].position + way * part), Blocked));
        }
    }
    // Compares the sums of all rounds: straightening has to remove more than half of the points,
    // though a single path may keep them all.
    CHECK(after * 2 < before);
}

TEST_CASE("grid regions: agree with a flood fill while the map changes") {
    std::mt19937 random(8);
    auto map = MakeMap(1, {}, RandomRows(random, 10, 10, 60));
    GridRegions regions;
    for (int round = 0; round < 2000; ++round) {
        auto anyCell = [&] { return map->IndexToMapGrid(random() % 100); };
        // One cell changes every 20 rounds, so most queries meet an unchanged map and some the
        // first state after a change.
        if (round % 20 == 0) map->SetGridState(anyCell(), random() % 2 ? EGridState::Obstacle : EGridState::Wakeable);
        // The direction changes every 50 rounds. At round 50 the map stays as it is, so the
        // regions have to notice the new direction by itself.
        const auto dir = round / 50 % 2 ? ESearchDir::EightDir : ESearchDir::FourDir;
        // Has to come before the queries of each round, since map and direction may have changed.
        regions.Use(*map, Blocked, dir);

        const Vector2Int a = anyCell(), b = anyCell();
        const int region = regions.RegionAt(a);
        // Region 0 stands for cells that are not free.
        REQUIRE((region != 0) == map->IsFree(a, Blocked));
        // Asked only for a free first cell, because the flood fill takes its start as reached even
        // inside a wall.
        if (region != 0) REQUIRE((region == regions.RegionAt(b)) == FloodReaches(*map, a, b, dir));
    }
}

TEST_CASE("grid paths: a blocked start or end is replaced by a free cell nearby") {
    // A block of three by three walls, whose centre (2, 2) has only walls as neighbours.
    const std::vector<std::string> block{".....", ".###.", ".###.", ".###.", "....."};
    CHECK(Yards(block, block).Find({4, 0}, {2, 2}) == "");
    // One cell around the centre there are only walls; free cells begin at a distance of two.
    CHECK(Yards(block, block).Find({4, 0}, {2, 2}, 1) == "");
    CHECK(Yards(block, block).Find({4, 0}, {2, 2}, 2) == "4,0; 4,1; 4,2; "); // 2,0 is as near but is tried earlier
    CHECK(Yards(block, block).Find({3, 2}, {4, 1}) == "3,2; 4,2; 4,1; ");    // a blocked start can be left
}
