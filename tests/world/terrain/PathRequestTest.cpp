/*
 * Drives path searches through a small game with one 30 by 30 cell map and checks when results
 * arrive and what they contain. A Traveller asks for paths and logs each result, so one string
 * shows order, count and length. Searches run in JobUpdate or on a job thread, while callbacks run
 * in Update, or else inline after a set number of Updates. The later cases change the terrain
 * during searches and compare navigation mesh paths with worked coordinates.
 */
#include "core/Variables.h"
#include "engine/navigation/Navigation.h"
#include "framework/module/AsyncJobSystem.h"
#include "Ground.h"
#include "world/terrain/AStarSearch.h"
#include "world/terrain/NavMeshPathSearcher.h"

#include <doctest/doctest.h>
#include <functional>
#include <random>

// These also run under the thread sanitizer.
using namespace morvane;

namespace {
// Requests hold a callback into this object, so it has to outlive the requests that may still be
// delivered.
struct Traveller : Tracked {
    std::string log; // each result's number and point count: "1:12 "
    std::vector<RunPoint> path;
    std::function<void()> onPath = [] {};

    void OnPath(IPathSearcher& search) {
        path.clear();
        search.GetRunPath(path);
        log += std::to_string(search.GetUserData().GetOr<Variable1>().intVal) + ":" + std::to_string(path.size()) + " ";
        onPath();
    }
    // Empties the log as it returns it, so each check sees just the results since the previous
    // one.
    std::string TakeLog() { return std::exchange(log, {}); }

    Ref<IPathSearcher> Ask(GroundGame& game, const Vector3& from, const Vector3& to, int number = 0) {
        auto search = std::make_unique<AStarSearch>();
        search->SetStart(from);
        search->SetEnd(to);
        search->SetBlockFlags(1 << 2);
        search->SetCallback({this, &Traveller::OnPath});
        Variable1 data;
        data.intVal = number;
        search->SetUserData(data);
        // The reference is taken before the move, which leaves `search` null. It lets a test
        // cancel the request, and tell afterwards whether it is gone.
        Ref<IPathSearcher> asked = search.get();
        CHECK(ATerrainLayers::FindPath(&game, std::move(search)));
        return asked;
    }
};

// Maps are laid out in units of 100 per cell, while travellers use 1.5 per cell: a walk to x = 6
// crosses 4 cells and has 5 points. Column 40 starts at 4000, or x = 60 for a traveller.
void AddMap(GroundGame& game, int id, int column) {
    auto map = std::make_shared<TerrainGridMap>(
        id, 0, Vector2Int{column * 100, 0}, Vector2Int{column * 100 + 3000, 3000}, Vector2Int{100, 100});
    map->Build(false, false);
    ATerrainLayers::AddGridMap(&game, map);
}
std::unique_ptr<GroundGame> MakeGame() {
    auto game = MakeGroundGame();
    AddMap(*game, 1, 0);
    return game;
}
}

TEST_CASE("path requests: searched in the background, delivered in order") {
    auto game = MakeGame();
    GroundManager& terrain = game->terrain();
    Traveller traveller;
    CHECK(!ATerrainLayers::FindPath(game.get(), nullptr));
    CHECK(!ATerrainLayers::FindPath(nullptr, std::make_unique<AStarSearch>()));

    for (int number : {1, 2, 3}) traveller.Ask(*game, {}, {6, 0, 6.0f * number}, number);
    traveller.Ask(*game, {3, 0, 3}, {3, 0, 3}, 4); // start equals end: no callback
    // The first delivery asks for a further path from within its callback, then replaces the
    // callback so that this happens once.
    traveller.onPath = [&] {
        traveller.Ask(*game, {}, {6, 0, 0}, 5);
        traveller.onPath = [] {};
    };
    terrain.Update(0.1f);
    CHECK(traveller.TakeLog() == "");
    terrain.JobUpdate(0, {});
    CHECK(traveller.TakeLog() == "");
    terrain.Update(0.1f);
    // Diagonal steps count as one, so the longer axis decides: {6, 0, 12} is 4 by 8 cells, which
    // makes 8 steps and 9 points. Request 4 leaves no entry.
    CHECK(traveller.TakeLog() == "1:5 2:9 3:13 ");
    terrain.Update(0.1f);
    terrain.JobUpdate(0, {});
    terrain.Update(0.1f);
    CHECK(traveller.TakeLog() == "5:5 ");

    for (int number : {6, 7}) traveller.Ask(*game, {}, {6, 0, 0}, number);
    terrain.JobUpdate(0, {});
    // Delivering 6 runs a nested Update that delivers 7, and both callbacks then throw. Each
    // result must still be logged exactly once, and no exception may leave Update, or the test
    // case would end here.
    traveller.onPath = [&] {
        terrain.Update(0); // delivers the rest
        throw std::runtime_error("faulty traveller");
    };
    log::Capture log;
    for (int frame = 0; frame < 3; ++frame) terrain.Update(0.1f);
    CHECK(traveller.TakeLog() == "6:5 7:5 ");
    traveller.onPath = [] {};

    Ref<IPathSearcher> asked = traveller.Ask(*game, {}, {6, 0, 0});
    asked->Destroy(); // cancels it
    terrain.JobUpdate(0, {});
    terrain.Update(0.1f);
    CHECK(traveller.TakeLog() == "");
    CHECK(!asked);
    traveller.Ask(*game, {}, {6, 0, 0});
    // Clearing the terrain drops a waiting request, so neither the job nor the next Update calls
    // back.
    terrain.Clear();
    terrain.JobUpdate(0, {});
    terrain.Update(0.1f);
    CHECK(traveller.TakeLog() == "");
}

TEST_CASE("path requests: inline searches arrive after a fixed number of logic steps") {
    auto game = MakeGame();
    GroundManager& terrain = game->terrain();
    Traveller traveller;
    traveller.Ask(*game, {}, {20, 0, 9});
    terrain.JobUpdate(0, {});
    terrain.Update(0.1f);
    std::vector<RunPoint> path = traveller.path;
    traveller.TakeLog();

    // No JobUpdate follows. The result is due at the second Update that advances time, and the
    // paused one does not count.
    terrain.GetTerrains()->SetInlineSearch(2);
    traveller.Ask(*game, {}, {20, 0, 9});
    terrain.Update(0.1f);
    terrain.Update(0); // the game is paused
    CHECK(traveller.TakeLog() == "");
    terrain.Update(0.1f);
    REQUIRE(traveller.path.size() == path.size());
    for (size_t i = 0; i < path.size(); ++i) CHECK(traveller.path[i].position == path[i].position);
}

TEST_CASE("path requests: the terrain may change during a search") {
    auto game = MakeGame();
    GroundManager& terrain = game->terrain();
    AddMap(*game, 2, 40);
    TerrainGridLinkOffline link;
    // Joins the last column of map 1 (2900) to the first of map 2 (4000), across a gap where there
    // is no map.
    link.lineStart = {2900, 0, 1500};
    link.lineEnd = {4000, 0, 1500};
    ATerrainLayers::AddTerrainGridLinkOffline(game.get(), 1, 2, link);
    NavMeshData square{{{0, 0, 0}, {45, 0, 0}, {45, 0, 45}, {0, 0, 45}}, {0, 1, 2, 0, 2, 3}};
    int piece = Navigation::Add(square);

    AsyncJobSystem jobs;
    jobs.runsFree = true;
    jobs.StartUp(1);
    jobs.AddJob(&terrain, 0);
    // A fixed seed keeps the random sequence the same from run to run.
    std::mt19937 random(2);
    auto cell = [&] { return static_cast<int>(random() % 30); };
    Traveller traveller;
    int asked = 0;
    for (int round = 0; round < 3000; ++round) {
        ATerrainLayers::SetGridStateByWorld(
            game.get(), {cell() * 100, 0, cell() * 100}, random() % 3 ? EGridState::Wakeable : EGridState::Obstacle);
        Vector3 from{cell() * 1.5f, 0, cell() * 1.5f}, to{cell() * 1.5f, 0, cell() * 1.5f};
        // Equal ends would bring no callback, and `asked` would then never be matched by the
        // deliveries.
        if (round % 10 == 0 && from != to) {
            ++asked;
            traveller.Ask(*game, from, to);
        }
        if (round % 10 == 2) { // on the other map
            ++asked;
            traveller.Ask(*game, from, to + Vector3{60, 0, 0});
        }
        if (round % 10 == 5 && from != to) {
            auto search = std::make_unique<NavMeshPathSearcher>();
            search->start = from;
            search->end = to;
            search->SetCallback({&traveller, &Traveller::OnPath});
            ++asked;
            ATerrainLayers::FindPath(game.get(), std::move(search));
        }
        if (round % 100 == 0) {
            Navigation::Remove(piece);
            piece = Navigation::Add(square);
        }
        terrain.Update(0.1f);
    }
    // Each result adds one colon to the log. Only deliveries are counted, not lengths, because
    // random obstacles may leave no way through.
    auto delivered = [&] { return std::ranges::count(traveller.log, ':'); };
    for (int i = 0; i < 10000 && delivered() < asked; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        terrain.Update(0.1f);
    }
    CHECK(delivered() == asked);
    // The job is removed while the terrain and the mesh that it works on still exist.
    jobs.RemoveJob(&terrain);
    Navigation::Remove(piece);
}

TEST_CASE("path requests: over the navigation mesh, clear of its borders") {
    // Three sides of a square, 2 wide.
    Navigation::Add({{{0, 0, 0}, {2, 0, 2}, {0, 0, 10}, {2, 0, 8}, {10, 0, 10}, {8, 0, 8}, {10, 0, 0}, {8, 0, 2}},
        {0, 2, 1, 1, 2, 3, 2, 4, 3, 3, 4, 5, 4, 6, 5, 5, 6, 7}});
    auto game = MakeGame();
    game->terrain().GetTerrains()->SetInlineSearch(1);
    Traveller traveller;
    auto find = [&](const Vector3& from, const Vector3& to, float edge_offset) {
        auto search = std::make_unique<NavMeshPathSearcher>();
        search->start = from;
        search->end = to;
        search->edge_offset = edge_offset;
        search->SetCallback({&traveller, &Traveller::OnPath});
        ATerrainLayers::FindPath(game.get(), std::move(search));
        // Without this, a search that finds nothing would seem to return the previous path.
        traveller.path.clear();
        game->terrain().Update(0.1f);
        std::vector<Vector3> places;
        for (const RunPoint& point : traveller.path) places.push_back(static_cast<Vector3>(point.position));
        return places;
    };
    // The straight line between these points crosses the open middle, so the path has to go round
    // the inner corners at z = 8.
    Vector3 from{1, 0, 2}, to{9, 0, 2};
    CHECK(find(from, to, 0) == std::vector<Vector3>{from, {2, 0, 8}, {8, 0, 8}, to});
    auto clear = find(from, to, 0.25f);
    REQUIRE(clear.size() == 4);
    // An edge offset of 0.25 moves this corner by 0.5, twice the offset.
    CHECK(std::abs(Distance(clear[1], {2, 0, 8}) - 0.5f) < 0.001f);
    CHECK(clear[2] == Vector3{8, 0, 8}); // the next-to-last corner never moves
    CHECK(find(from, {50, 0, 2}, 0).empty());

    FVector3 place;
    // The nearest point is 1 away in z and 0.5 in height, about 1.12 in all and within the radius
    // of 2. The middle of the square, below, is 3 away from the mesh.
    CHECK(game->terrain().GetTerrains()->SampleNavPoition({1, 0.5f, 11}, place, 2));
    CHECK((place - FVector3{1, 0, 10}).magnitude() < 0.001f);
    CHECK(!game->terrain().GetTerrains()->SampleNavPoition({5, 0, 5}, place, 2));
}
