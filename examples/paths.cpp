// Six people find their ways: over two islands and the jump between them, and through a corridor. Draws a map of it.
#include "engine/base/Paths.h"
#include "../tests/BattleGame.h"
#include "actionevent/Vector3Track.h"
#include "engine/base/Json.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/Image.h"
#include "engine/render/Rasterizer.h"
#include "engine/scene/Clock.h"
#include "framework/module/ModuleManager.h"
#include "world/terrain/AStarSearch.h"
#include "world/terrain/ATerrainManager.h"
#include "world/terrain/NavMeshPathSearcher.h"

#include <cstdio>

using namespace morvane;

// ---- What paths.json holds

struct Island {
    int id = 0, column = 0, row = 0; // its lower left cell
    std::vector<std::string> rows;   // from the top; '#' is a wall
    FIELDS(id, column, row, rows)
};
struct Journey {
    std::string name;
    Vector3 from, to;
    bool isOnMesh = false;
    FIELDS(name, from, to, isOnMesh)
};
struct Country {
    std::vector<Island> maps;
    TerrainGridLinkOffline link; // from the second island back to the first
    NavMeshData mesh;
    std::vector<Journey> journeys;
    FIELDS(maps, link, mesh, journeys)
};

// ---- A game with ground to walk on

class Land : public ATerrainLayers {
    TYPE(Land, ATerrainLayers)
protected:
    void OnAddTerrainZoom(int, const std::vector<Vector3>&, const Vector3&, bool) override {}
    void OnRemoveTerrainZoom(int) override {}
};
class LandManager : public ATerrainManager {
    TYPE(LandManager, ATerrainManager)
protected:
    void OnAwake() override { m_Terrains.reset(Create<Land>()); }
};
class Game : public BattleGame {
    TYPE(Game, BattleGame)
protected:
    bool OnAwake(IFrameworkCore* plusSetting) override {
        m_pTerrainManager = RegisterModule<LandManager>();
        return BattleGame::OnAwake(plusSetting);
    }
};

// Asks for a path, runs along it, and tells what he does.
class Walker : public Object, public IFUpdate {
    TYPE(Walker, Object)
public:
    static constexpr float Speed = 6;
    Journey journey;
    std::vector<RunPoint> path;
    bool hasArrived = false;

    template<class Search> void Ask(AFrameworkBase& game, std::unique_ptr<Search> search) {
        search->SetCallback({this, &Walker::OnPath});
        ATerrainLayers::FindPath(&game, std::move(search));
    }
    void OnPath(IPathSearcher& search) {
        search.GetRunPath(path);
        Say(path.empty() ? "finds no way" : "has a path of " + std::to_string(path.size()) + " points");
        hasArrived = path.empty();
        FFloat arrival;
        for (size_t i = 0; i < path.size(); ++i) {
            if (path[i].actionState == EActionStateType::None) path[i].actionState = EActionStateType::Run;
            track.AddKeyPoint(arrival, path[i]);
            if (i + 1 < path.size())
                arrival += (path[i + 1].position - path[i].position).magnitude() / (Speed * path[i].speedScale);
        }
    }
    void Update(FFloat fFrame) override {
        if (path.empty() || hasArrived) return;
        FVector3 position;
        EActionStateType next;
        hasArrived = !track.Evaluate(time += fFrame, position, next);
        if (hasArrived) return Say("has arrived");
        if (std::exchange(doing, next) != next) Say(next == EActionStateType::JumpStartLeft ? "jumps" : "runs");
    }

private:
    void Say(const std::string& what) const {
        std::printf("%5.2f  %s %s\n", theClock.time, journey.name.c_str(), what.c_str());
    }

    Vector3Track track;
    FFloat time;
    EActionStateType doing = EActionStateType::None;
};

REGISTER(BattleGame)
REGISTER(Land)
REGISTER(LandManager)
REGISTER(Game)
REGISTER(Walker)

// ---- The picture

class Map {
public:
    Map() { rasterizer.Begin(picture); }

    void Fill(const std::vector<Vector3>& places, const std::vector<int>& triangles, Color32 color) {
        std::vector<RasterVertex> corners;
        for (int index : triangles) corners.push_back({Pixel(places[index]), {}, color});
        std::vector<uint32_t> order;
        for (uint32_t i = 0; i < corners.size(); ++i) order.push_back(i);
        rasterizer.Draw(corners, order, rasterizer.PixelsToClip(), {});
    }
    void Fill(const Vector3& from, const Vector3& to, Color32 color) {
        Fill({from, {from.x, 0, to.z}, to, {to.x, 0, from.z}}, {0, 1, 2, 0, 2, 3}, color);
    }
    void Line(const Vector3& from, const Vector3& to, Color32 color, float width) {
        RasterVertex ends[] = {{Pixel(from), {}, color}, {Pixel(to), {}, color}};
        rasterizer.DrawLines(ends, rasterizer.PixelsToClip(), {}, width);
    }
    void Save(const std::string& file) const { WriteFile(file, picture.ToPng()); }

private:
    static Vector3 Pixel(const Vector3& place) { return {30 + place.x * 20, 350 + place.z * 20, 0}; }

    Image picture{910, 740, {196, 214, 224, 255}};
    Rasterizer rasterizer;
};

static void Draw(const Country& country, const std::vector<std::unique_ptr<Walker>>& walkers, AFrameworkBase& game) {
    Map map;
    const float cell = 1.5f;
    auto link = ATerrainLayers::GetTerrainGridLinkOffline(&game, 2, 1);
    map.Fill(link.GetLineEndFromWidth(0), link.GetLineStartFromWidth(link.lineWidth) + Vector3{0, 0, cell},
        {222, 226, 214, 255});
    for (auto& grid : ATerrainLayers::GetGridMaps(&game))
        for (int i = 0; i < grid->GetSize().x * grid->GetSize().y; ++i) {
            Vector2Int place = grid->IndexToMapGrid(i);
            Vector3 corner = ATerrainLayers::WorldGridToWorldPos(grid->MapGridToWorldGrid(place));
            bool isWall = grid->GetGrid(place).IsState(EGridState::Obstacle);
            Color32 color = isWall ? Color32{120, 104, 90, 255} : Color32{248, 244, 230, 255};
            map.Fill(corner, corner + Vector3{cell, 0, cell} - Vector3{0.05f, 0, 0.05f}, color);
        }
    map.Fill(country.mesh.vertices, country.mesh.triangles, {248, 244, 230, 255});

    constexpr Color32 run{40, 110, 190, 255}, jump{226, 92, 30, 255}, end{30, 30, 30, 255};
    for (auto& walker : walkers) {
        for (size_t i = 1; i < walker->path.size(); ++i) {
            const RunPoint &from = walker->path[i - 1], &to = walker->path[i];
            bool isJump = from.actionState == EActionStateType::JumpStartLeft;
            map.Line(static_cast<Vector3>(from.position), static_cast<Vector3>(to.position), isJump ? jump : run, 3);
        }
        map.Fill(walker->journey.from - Vector3{0.3f, 0, 0.3f}, walker->journey.from + Vector3{0.3f, 0, 0.3f}, run);
        map.Fill(walker->journey.to - Vector3{0.3f, 0, 0.3f}, walker->journey.to + Vector3{0.3f, 0, 0.3f}, end);
    }
    map.Save(".run/paths.png");
    std::puts("the ways: .run/paths.png; blue runs, orange jumps");
}

// ---- The game

static void AddGround(AFrameworkBase& game, const Country& country) {
    for (const Island& island : country.maps) {
        Vector2Int corner{island.column, island.row},
            size{static_cast<int>(island.rows[0].size()), static_cast<int>(island.rows.size())};
        auto grid =
            std::make_shared<TerrainGridMap>(island.id, 0, corner * 100, (corner + size) * 100, Vector2Int{100, 100});
        grid->Build(false, false);
        for (int y = 0; y < size.y; ++y)
            for (int x = 0; x < size.x; ++x)
                if (island.rows[size.y - 1 - y][x] == '#') grid->SetGridState({x, y}, EGridState::Obstacle);
        ATerrainLayers::AddGridMap(&game, grid);
    }
    ATerrainLayers::AddTerrainGridLinkOffline(&game, 2, 1, country.link);
    Navigation::Add(country.mesh);
}

int main() {
    std::string text;
    Country country;
    std::string error = ReadFile("examples/paths.json", text) ? FromJson(text, country) : "there is no paths.json";
    if (!error.empty()) return std::puts(error.c_str()), 1;

    AsyncJobSystem& jobs = ModuleManager::getInstance().GetJobSystem();
    jobs.StartUp(1); // the thread that searches
    std::unique_ptr<Game> game(Create<Game>());
    game->Awake(nullptr);
    AddGround(*game, country);

    std::vector<std::unique_ptr<Walker>> walkers;
    for (const Journey& journey : country.journeys) {
        Walker& walker = *walkers.emplace_back(Create<Walker>());
        walker.journey = journey;
        game->RegisterFunction(&walker);
        if (journey.isOnMesh) {
            auto search = std::make_unique<NavMeshPathSearcher>();
            search->start = journey.from;
            search->end = journey.to;
            search->edge_offset = 0.3f;
            walker.Ask(*game, std::move(search));
        } else {
            auto search = std::make_unique<AStarSearch>();
            search->SetStart(journey.from);
            search->SetEnd(journey.to);
            search->SetBlockFlags(1 << static_cast<int>(EGridState::Obstacle));
            walker.Ask(*game, std::move(search));
        }
    }
    while (!std::ranges::all_of(walkers, [](auto& walker) { return walker->hasArrived; })) {
        theClock.Advance(1 / 30.0);
        game->Update(1 / 30.0f);
        jobs.Update(1 / 30.0f);
    }
    Draw(country, walkers, *game);
    game->ShutDown();
    ModuleManager::getInstance().ShutDown();
}
