// Path search: six walkers cross two grid maps joined by a jump, and a navigation mesh. Draws a map.
#include "engine/base/Paths.h"
#include "actionevent/Vector3Track.h"
#include "engine/base/Assign.h"
#include "engine/base/Json.h"
#include "engine/navigation/Navigation.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "Sketch.h"
#include "SmallGame.h"
#include "world/terrain/AStarSearch.h"
#include "world/terrain/ATerrainManager.h"
#include "world/terrain/NavMeshPathSearcher.h"

#include <cstdio>

using namespace morvane;

// ---- The records of paths.json

struct Island {
    int id = 0, column = 0, row = 0; // its lower left cell
    // The number of rows and the length of the first give the map its size, so there must be at
    // least one row and none shorter than the first.
    std::vector<std::string> rows;   // top row first; '#' is a wall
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

// Requests a path, follows it, and prints what it does.
class Walker : public Object, public IFUpdate {
    TYPE(Walker, Object)
public:
    static constexpr float Speed = 6;
    Journey journey;
    std::vector<RunPoint> path;
    // Also set when no way was found: main steps the engine until this is true for every walker.
    bool hasArrived = false;

    // The search runs on a job worker. Its callback comes on the main thread, in a later frame.
    template<class Search> void Ask(AFrameworkBase& game, std::unique_ptr<Search> search) {
        search->SetCallback({this, &Walker::OnPath});
        ATerrainLayers::FindPath(&game, std::move(search));
    }

    // Turns the path into a track with an arrival time for each point.
    void OnPath(IPathSearcher& search) {
        search.GetRunPath(path);
        Say(path.empty() ? "finds no way" : "has a path of " + std::to_string(path.size()) + " points");
        hasArrived = path.empty();

        FFloat arrival;
        for (size_t i = 0; i < path.size(); ++i) {
            // A point without a state counts as a run. Since `doing` starts as None, the first
            // state on the path is announced too.
            if (path[i].actionState == EActionStateType::None) path[i].actionState = EActionStateType::Run;
            track.AddKeyPoint(arrival, path[i]);
            // The stretch to the next point is timed with the scale of the point it leaves: 3
            // units at scale 1 take 3 / (6 * 1) = 0.5 seconds, at scale 0.5 a full second. The
            // last point adds nothing. A scale of 0 would divide by zero.
            if (i + 1 < path.size())
                arrival += (path[i + 1].position - path[i].position).magnitude() / (Speed * path[i].speedScale);
        }
    }

    void Update(FFloat fFrame) override {
        // The time stands still until the path is there, so the track starts at the first update
        // after OnPath, not at the request.
        if (path.empty() || hasArrived) return;

        FVector3 position;
        EActionStateType next;
        // A false result is taken as the end of the track. The position is not used: the walker
        // has no body, and only its state is reported.
        hasArrived = !track.Evaluate(time += fFrame, position, next);
        if (hasArrived) return Say("has arrived");
        if (Assign(doing, next)) Say(next == EActionStateType::JumpStartLeft ? "jumps" : "runs");
    }

private:
    void Say(const std::string& what) const {
        std::printf("%5.2f  %s %s\n", theClock.time, journey.name.c_str(), what.c_str());
    }

    // Neither the track nor the time is ever cleared, so a walker can follow one path only.
    Vector3Track track;
    FFloat time;
    EActionStateType doing = EActionStateType::None;
};

REGISTER(Walker)

// ---- The map

constexpr Color32 Water{196, 214, 224, 255}, Floor{248, 244, 230, 255}, Wall{120, 104, 90, 255},
    Link{222, 226, 214, 255};

// A view from above: the height y is dropped, and a unit is 20 pixels. The place {5, 1, -3} lands
// on {30 + 100, 370 - 60} = {130, 310}.
static Vector2 Pixel(const Vector3& place) { return {30 + place.x * 20, 370 + place.z * 20}; }

static void DrawGround(Sketch& sheet, const NavMeshData& mesh, AFrameworkBase& game) {
    constexpr float Cell = 1.5f, Gap = 0.05f;
    // The box is 1.45 units wide. At 20 pixels a unit it fills 29 of the cell's 30 pixels, which
    // leaves a thin line between neighbours.
    const Vector3 half{(Cell - Gap) / 2, 0, (Cell - Gap) / 2}; // a cell is centred on its grid point
    auto link = ATerrainLayers::GetTerrainGridLinkOffline(&game, 2, 1);
    sheet.Box(
        Pixel(link.GetLineEndFromWidth(0) - half), Pixel(link.GetLineStartFromWidth(link.lineWidth) + half), Link);

    for (auto& grid : ATerrainLayers::GetGridMaps(&game))
        for (int i = 0; i < grid->GetSize().x * grid->GetSize().y; ++i) {
            // The index counts within this map alone. The cell has to be converted to the world
            // grid before its place is known, as each island has its own corner.
            const Vector2Int cell = grid->IndexToMapGrid(i);
            const Vector3 center = ATerrainLayers::WorldGridToWorldPos(grid->MapGridToWorldGrid(cell));
            const bool isWall = grid->GetGrid(cell).IsState(EGridState::Obstacle);
            sheet.Box(Pixel(center - half), Pixel(center + half), isWall ? Wall : Floor);
        }

    for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
        Vector2 corners[3];
        for (int k = 0; k < 3; ++k) corners[k] = Pixel(mesh.vertices[mesh.triangles[i + k]]);
        sheet.Polygon(corners, Floor);
    }
}

static void Draw(const Country& country, const std::vector<std::unique_ptr<Walker>>& walkers, AFrameworkBase& game) {
    Sketch sheet(910, 760, Water);
    DrawGround(sheet, country.mesh, game);

    for (auto& walker : walkers) {
        for (size_t i = 1; i < walker->path.size(); ++i) {
            const RunPoint &from = walker->path[i - 1], &to = walker->path[i];
            const bool isJump = from.actionState == EActionStateType::JumpStartLeft;
            sheet.Line(Pixel(static_cast<Vector3>(from.position)), Pixel(static_cast<Vector3>(to.position)),
                isJump ? Sketch::Orange : Sketch::Blue, 3);
        }
        sheet.Dot(Pixel(walker->journey.from), 6, Sketch::Green);
        sheet.Dot(Pixel(walker->journey.to), 6, Sketch::Ink);
        sheet.Text(Pixel(walker->journey.from) + Vector2{8, 6}, walker->journey.name);
    }

    sheet.Legend({30, 12},
        {{"start", Sketch::Green}, {"goal", Sketch::Ink}, {"run", Sketch::Blue}, {"jump", Sketch::Orange},
            {"wall", Wall}});
    sheet.Save(".run/paths.png");
    std::puts("map: .run/paths.png");
}

// ---- The game

// Adds a grid map for each island, the link between them, and the navigation mesh.
static void AddGround(AFrameworkBase& game, const Country& country) {
    for (const Island& island : country.maps) {
        Vector2Int corner{island.column, island.row},
            size{static_cast<int>(island.rows[0].size()), static_cast<int>(island.rows.size())};
        // Cells are turned into map units, 100 to a cell: an island of 10 by 8 cells at column 4,
        // row 2 reaches from {400, 200} to {1400, 1000}.
        auto grid =
            std::make_shared<TerrainGridMap>(island.id, 0, corner * 100, (corner + size) * 100, Vector2Int{100, 100});
        grid->Build(false, false);
        // The file has the top row first while y counts from the bottom, so the rows are read from
        // the end: of 8 rows, y = 0 takes rows[7] and y = 7 takes rows[0].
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
    if (!error.empty()) {
        std::puts(error.c_str());
        return 1;
    }

    // Start the framework and the job system. The host steps both in every engine frame.
    auto& manager = ModuleManager::getInstance();
    auto* game = manager.RegisterModule<GameFramework>();
    ModuleManager::mainFramework(game);
    auto& host = Scenes::Active().Add("System").Add<SmallHost>();
    if (!manager.Awake(&host) || !manager.StartUp(&host)) return 1;
    AddGround(*game, country);

    // Each walker registers for updates and requests its path.
    std::vector<std::unique_ptr<Walker>> walkers;
    for (const Journey& journey : country.journeys) {
        // The vector holds pointers, so a walker keeps its address when the vector grows. The
        // framework and the search callback both rely on that.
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
            // One bit stands for each grid state: a state of value 3 would give 8. This is the
            // state that AddGround sets for '#'.
            search->SetBlockFlags(1 << static_cast<int>(EGridState::Obstacle));
            walker.Ask(*game, std::move(search));
        }
    }

    while (!std::ranges::all_of(walkers, [](auto& walker) { return walker->hasArrived; })) Engine::Step(1 / 30.0);

    // Draw asks the framework for the grids and the link, so it comes before the shutdown. The
    // walkers, registered by pointer, live until main returns.
    Draw(country, walkers, *game);
    manager.ShutDown();
    Engine::ShutDown();
}
