/*
 * Lets a fighter run past walls, over gaps and up stairs between grid maps, and checks that it
 * gets to its target. The ground is added first and its grid maps cleared, then come maps of the
 * test's own and last the links, since a link names its two maps by id. Terraces draws such a
 * level from a seed, and BuildStair makes a fixed one. The dummies start with 1000 hp, so a loss
 * of hp shows that the fighter has arrived.
 */
#include "../Spies.h"
#include "render/terrain/TerrainManager.h"
#include "Stories.h"
#include "world/terrain/AStarSearch.h"
#include "world/terrain/ATerrainLayers.h"

#include <random>

using namespace morvane;

namespace {

// A row of grid maps with random walls, each on a level of its own. Links lead over the gaps between them.
class Terraces {
public:
    Terraces(CombatGame& game, int seed) : m_Game(game), m_Random(seed) {
        game.AddGround().GetTerrains()->SetInlineSearch(1);
        ATerrainLayers::ClearGridMaps(&game);

        int column = 0;
        for (int count = 1 + Any(3); count > 0; --count) {
            // The pointer stays valid while AddMap lets m_Maps grow, because the vector moves the
            // shared pointers and not the maps.
            const TerrainGridMap* last = m_Maps.empty() ? nullptr : m_Maps.back().get();
            AddMap(column, 3 + Any(8));
            if (last) Link(*last, *m_Maps.back());
            // StandMax lies one cell past the last column, as Link also assumes. A map over
            // columns 0 to 4 ends at 5, so the next begins at 6 to 9, after a gap of one to four
            // cells.
            column = m_Maps.back()->GetStandMax().x / Cell + 1 + Any(4);
        }
    }

    // Gives 0 to count - 1, so count must be positive. The plain modulo keeps a seed's level the
    // same with any standard library, which the standard distributions do not promise.
    int Any(int count) { return static_cast<int>(m_Random() % count); }

    // A place in a free cell.
    FVector3 AnyPlace() {
        // This ends because AddMap walls up less than a third of the cells: a map of 3 columns has
        // 27 cells and at most 8 walls.
        for (;;) {
            const TerrainGridMap& map = *m_Maps[Any(static_cast<int>(m_Maps.size()))];
            const Vector2Int cell = AnyCell(map);
            if (!map.IsFree(cell, Blocked)) continue;

            // At most 0.7 to each side of the centre. A cell is 1.5 wide, so the place stays
            // within the one that was found free.
            auto offset = [&] { return static_cast<float>(Any(141) - 70) * 0.01f; };
            return TerrainGridSpace::WorldGridToWorldPos(map.MapGridToWorldGrid2D(cell), map.GetPositionY()) +
                Vector3{offset(), 0, offset()};
        }
    }

    bool IsReachable(const FVector3& from, const FVector3& to) {
        AStarSearch search;
        search.SetFramework(&m_Game);
        search.SetStart(static_cast<Vector3>(from));
        search.SetEnd(static_cast<Vector3>(to));
        search.SetBlockFlags(Blocked);
        search.StartSearch();
        std::vector<RunPoint> path;
        search.GetRunPath(path);
        return !path.empty();
    }

private:
    static constexpr int Cell = TerrainGridSpace::WholeCell, Rows = 9;
    static constexpr uint32_t Blocked = 4; // an EGridState bit

    Vector2Int AnyCell(const TerrainGridMap& map) { return {Any(map.GetSize().x), Any(map.GetSize().y)}; }

    void AddMap(int column, int columns) {
        const int id = static_cast<int>(m_Maps.size()) + 1;
        auto map = std::make_shared<TerrainGridMap>(id, Any(3), Vector2Int{column, 0} * Cell,
            Vector2Int{column + columns, Rows} * Cell, Vector2Int{Cell, Cell});
        map->Build(false, false);
        for (int walls = Any(columns * Rows / 3); walls > 0; --walls)
            map->SetGridState(AnyCell(*map), EGridState::Obstacle);
        ATerrainLayers::AddGridMap(&m_Game, map);
        m_Maps.push_back(map);
    }

    void Link(const TerrainGridMap& west, const TerrainGridMap& east) {
        // The row is picked without a look at the walls, so a link may begin or end at one.
        // Sorting out such levels is left to IsReachable.
        const int row = Any(Rows) * Cell;
        TerrainGridLinkOffline link;
        link.lineStart = {east.GetStandMin().x, east.GetPositionY(), row};
        link.lineEnd = {west.GetStandMax().x - Cell, west.GetPositionY(), row};
        link.startAction = link.endAction = EActionStateType::Run;
        link.lineWidth = Any(3);
        REQUIRE(ATerrainLayers::AddTerrainGridLinkOffline(&m_Game, east.GetID(), west.GetID(), link));
    }

    CombatGame& m_Game;
    std::mt19937 m_Random;
    std::vector<std::shared_ptr<TerrainGridMap>> m_Maps;
};

}

TEST_CASE("runner: it reaches its target through mazes, onto terraces and over gaps, at any frame rate") {
    constexpr int MaxSeconds = 60;
    constexpr float FrameLengths[] = {1 / 60.0f, 1 / 30.0f, 1 / 20.0f};
    Battlefield field;
    for (int seed = 1; seed <= StoryCount(60); ++seed) {
        CAPTURE(seed);
        field.Restart(seed);
        Terraces terraces(field.game, seed);
        const FVector3 from = terraces.AnyPlace(), to = terraces.AnyPlace();
        // A random level may have no way through. Its seed is skipped, so that a failure below
        // speaks of the running and not of the level.
        if (!terraces.IsReachable(from, to)) continue;

        Actor& fighter = *field.game.Spawn(terraces.Any(3) ? Battlefield::Knight : Battlefield::Ogre, from, 0);
        Actor& target = field.Dummy(1, to);
        const float lengths[] = {FrameLengths[terraces.Any(3)], FrameLengths[terraces.Any(3)]}; // in turn
        float seconds = 0;
        for (int frame = 0; seconds < MaxSeconds && Pools(target).hp == 1000; ++frame) {
            field.Run(1, lengths[frame % 2]);
            seconds += lengths[frame % 2];
        }
        CAPTURE(fighter.GetPosition().ToString());
        CHECK(Pools(target).hp < 1000);
    }
}

// Two walls touch at a corner, where the only way leads through.
TEST_CASE("runner: one that is pushed aside before a gap goes on at once") {
    constexpr int Cells = 10, Middle = Cells / 2;
    // Cell centres lie at multiples of 1.5, so the border between columns 4 and 5 is at 4.5 * 1.5
    // = 6.75.
    constexpr float Corner = (Middle - 0.5f) * 1.5f;
    Battlefield field;
    field.game.AddGround().GetTerrains()->SetInlineSearch(1);
    ATerrainLayers::ClearGridMaps(&field.game);
    auto map = std::make_shared<TerrainGridMap>(
        1, 0, Vector2Int{}, Vector2Int{Cells, Cells} * TerrainGridSpace::WholeCell, Vector2Int{100, 100});
    map->Build(false, false);
    // Columns 0 to 4 are walled in row 5, columns 5 to 9 in row 4. That leaves just the diagonal
    // step from cell (4, 4) to (5, 5).
    for (int column = 0; column < Cells; ++column)
        map->SetGridState({column, column < Middle ? Middle : Middle - 1}, EGridState::Obstacle);
    ATerrainLayers::AddGridMap(&field.game, map);

    Actor& fighter = *field.game.Spawn(Battlefield::Knight, {3, 0, 3}, 0);
    field.Dummy(1, {12, 0, 12});
    while (fighter.GetPosition().x < Corner - 0.2f) field.Run(1);
    // The push goes along x alone, so the fighter leaves the diagonal through the corner and has
    // to aim anew.
    fighter.SetPosition(fighter.GetPosition() - FVector3(0.3f, 0, 0));

    int framesHeldUp = 0;
    for (int frame = 0; frame < 120 && !fighter.IsAttacking(); ++frame) {
        const FVector3 before = fighter.GetPosition();
        field.Run(1);
        framesHeldUp += !fighter.IsAttacking() && (fighter.GetPosition() - before).magnitude() < 0.02f;
    }
    CHECK(fighter.IsAttacking());
    CHECK(framesHeldUp < 10);
}

// Two terraces, and a stair that leads up from z = 19.5 to 24. It is one cell broad, and `more` towards +x.
static void BuildStair(CombatGame& game, int more = 0) {
    constexpr int Cell = TerrainGridSpace::WholeCell;
    game.AddGround().GetTerrains()->SetInlineSearch(1);
    ATerrainLayers::ClearGridMaps(&game);
    // Map 1 covers rows 0 to 13 at level 0, map 2 rows 16 to 29 at level 1. Rows 14 and 15 belong
    // to neither, so the way up is the stair.
    for (const auto& [id, start] : {std::pair(1, 0), std::pair(2, 16)}) {
        auto map = std::make_shared<TerrainGridMap>(
            id, id - 1, Vector2Int{-7, start} * Cell, Vector2Int{7, start + 14} * Cell, Vector2Int{Cell, Cell});
        map->Build(false, false);
        ATerrainLayers::AddGridMap(&game, map);
    }
    TerrainGridLinkOffline stair;
    stair.lineStart = {0, 0, 13 * Cell};
    stair.lineEnd = {0, 1, 16 * Cell};
    stair.lineWidth = more;
    stair.startAction = stair.endAction = EActionStateType::Run;
    REQUIRE(ATerrainLayers::AddTerrainGridLinkOffline(&game, 1, 2, stair));
}

TEST_CASE("runner: it climbs a stair also while its target runs about above") {
    constexpr int MaxFrames = 150;
    constexpr float Terrace = 24, Reach = 4, Speed = 8;
    Battlefield field;
    BuildStair(field.game);

    Actor &fighter = *field.game.Spawn(Battlefield::Knight, {0, 0, 12}, 0), &target = field.Dummy(1, {0, 1.5f, 36});
    for (int frame = 0; frame < MaxFrames && fighter.GetPosition().z <= Terrace; ++frame) {
        // The value grows from 0 to 16 within 60 frames and starts over. |way - 8| - 4 turns it
        // into a run from x = 4 to -4 and back.
        const float way = std::fmod(static_cast<float>(frame) * Speed / 30, 4 * Reach); // to and fro
        target.SetFinalPosition({std::abs(way - 2 * Reach) - Reach, 1.5f, 36});
        field.Run(1);
    }
    CHECK(fighter.GetPosition().z > Terrace);
}

TEST_CASE("runner: one that a blow has left on a stair goes on to a target at its end") {
    Battlefield field;
    BuildStair(field.game);
    // At z = 24.7 the target is in the cell where the stair ends, while the fighter at z = 22
    // stands between the maps, on a row that neither covers.
    Actor& target = field.Dummy(1, {0, 1.5f, 24.7f});
    field.game.Spawn(Battlefield::Knight, {0, 1, 22}, 0);
    field.Run(60);
    CHECK(Pools(target).hp < 1000);
}

TEST_CASE("runner: two that meet on a broad stair do not run to its edge") {
    constexpr float Side = 7.5f;
    const FVector3 onStair(Side, 1, 22.5f), above(Side, 1.5f, 33);
    for (const auto& [from, to] : {std::pair(onStair, above), std::pair(above, onStair)}) {
        Battlefield field;
        BuildStair(field.game, 5);
        const Actor& fighter = *field.game.Spawn(Battlefield::Knight, from, 0);
        Actor& target = field.Dummy(1, to);
        for (int frame = 0; frame < 120 && Pools(target).hp == 1000; ++frame) {
            field.Run(1);
            // The link's own line is at x = 0, its outermost column at 5 * 1.5 = 7.5. A fighter
            // that made for the line would drop below 6.5 on the way, so this is asked in each
            // frame and not just at the end.
            REQUIRE(fighter.GetPosition().x > Side - 1);
        }
        CHECK(Pools(target).hp < 1000);
    }
}
