// Local avoidance: sixty walkers cross a square between four houses without colliding. Draws their tracks.
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "Sketch.h"
#include "SmallGame.h"
#include "world/World.h"

#include <cstdio>
#include <random>

using namespace morvane;

// A world node that walks to its goal. Each frame, the world turns the velocity it wants into a safe one.
class Pedestrian : public AWorldNode {
    TYPE(Pedestrian, AWorldNode)
public:
    static constexpr FFloat MaxSpeed = 4, LookAheadSeconds = 5;
    FVector3 goal;

    bool HasArrived() const { return (goal - position).sqrMagnitude() < 1; }

    // Avoidance reads these three from the node and from its neighbours.
    FVector3 GetPosition() const override { return position; }
    FVector3 GetSpeed() const override { return velocity; }
    FFloat GetPhysicRadius() const override { return FFloat::half; }

    void SetPosition(const FVector3& vPos) override {
        position = vPos;
        AWorldNode::SetPosition(vPos);
    }

    uint32_t GetConfigID() const override { return 1; }
    uint32_t GetElementFlags() const override { return 0; }
    void SetElementFlags(uint32_t) override {}
    void OnDestroy() override {}

protected:
    // The bounding box decides how far the node looks for neighbours.
    void InnerCreated() override { m_BoundBox.Set({-1.5f, 0, -1.5f}, {1.5f, 2, 1.5f}); }

    void InnerUpdate(FFloat fFrame) override {
        SetSpatial(!HasArrived()); // the others no longer avoid a walker that has arrived

        const FVector3 wanted = (goal - position).normalized() * MaxSpeed;
        velocity = HasArrived()
            ? FVector3()
            : GetWorld()->ComputerNewVelocity(this, wanted, MaxSpeed, LookAheadSeconds, LookAheadSeconds);
        SetPosition(position + velocity * fFrame);
    }

private:
    FVector3 position, velocity; // kept here because the node's transform ignores very small steps
};
REGISTER(Pedestrian)

// The world asks the game's framework for a new node whenever its pool is empty.
class SquareGame : public GameFramework {
    TYPE(SquareGame, GameFramework)
public:
    AWorldNode* ExcudeWorldNodeMalloc(EActorType) override { return Create<Pedestrian>(); }
};
REGISTER(SquareGame)

constexpr int WalkerCount = 60, FramesPerSecond = 30;
constexpr float HalfHouse = 9;
constexpr Vector3 Houses[] = {{-17, 0, -17}, {17, 0, -17}, {17, 0, 17}, {-17, 0, 17}};

// Fifteen walkers start in each street. Their places vary a little: a symmetric crowd would block itself.
static std::vector<Ref<Pedestrian>> AddWalkers(World& world) {
    static const IContextData row; // a game passes the node's row of its table here
    std::mt19937 random(2024);
    auto about = [&](int value) { return value + FFloat::Raw(random() % 6000) - 0.3f; };

    std::vector<Ref<Pedestrian>> walkers;
    for (int i = 0; i < WalkerCount; ++i) {
        const FFloat along = about(12 + i / 20 * 3), aside = about(i / 4 % 5 * 3 - 6);
        FVector3 start{along, 0, aside}, goal{along - 30, 0, aside};
        for (int turn = 0; turn < i % 4; ++turn) {
            start = {-start.z, 0, start.x};
            goal = {-goal.z, 0, goal.x};
        }

        auto* walker = world.CreateNode<Pedestrian>(EActorType::Monster, &row);
        walker->SetPosition(start);
        walker->goal = goal;
        walkers.push_back(walker);
    }
    return walkers;
}

static void Draw(const std::vector<std::vector<FVector3>>& tracks) {
    constexpr Color32 Wall{200, 190, 175, 255}, Colors[] = {Sketch::Red, Sketch::Blue, Sketch::Green, Sketch::Orange};
    auto pixel = [](const Vector3& place) { return Vector2{450 + place.x * 16, 465 + place.z * 16}; };

    Sketch sheet(900, 900);
    const Vector3 half{HalfHouse, 0, HalfHouse};
    for (const Vector3& house : Houses) sheet.Box(pixel(house - half), pixel(house + half), Wall);

    // A track starts faint and ends in full colour, which shows its direction.
    for (size_t walker = 0; walker < tracks.size(); ++walker) {
        const auto& track = tracks[walker];
        Color32 color = Colors[walker % 4];
        for (size_t i = 1; i < track.size(); ++i) {
            color.a = static_cast<uint8_t>(60 + 195 * i / track.size());
            sheet.Line(pixel(static_cast<Vector3>(track[i - 1])), pixel(static_cast<Vector3>(track[i])), color, 2);
        }
    }

    sheet.Legend({34, 16},
        {{"from the east", Colors[0]}, {"from the north", Colors[1]}, {"from the west", Colors[2]},
            {"from the south", Colors[3]}, {"house", Wall}});
    sheet.Save(".run/avoidance.png");
    std::puts("tracks: .run/avoidance.png");
}

int main() {
    // Start the framework, which creates the world. The host steps it in every engine frame.
    auto& manager = ModuleManager::getInstance();
    auto* game = manager.RegisterModule<SquareGame>();
    ModuleManager::mainFramework(game);
    auto& host = Scenes::Active().Add("System").Add<SmallHost>();
    if (!manager.Awake(&host) || !manager.StartUp(&host)) return 1;

    // A static obstacle is a polygon around a position.
    constexpr float H = HalfHouse;
    for (const Vector3& house : Houses)
        game->world()->AddStaticObstacle(house, {{-H, 0, -H}, {H, 0, -H}, {H, 0, H}, {-H, 0, H}});
    const auto walkers = AddWalkers(*game->world());

    // Step until all have arrived.
    std::vector<std::vector<FVector3>> tracks(WalkerCount);
    for (int frame = 0, arrived = 0; arrived < WalkerCount; ++frame) {
        if (frame % FramesPerSecond == 0)
            std::printf("after %2d s: %2d of %d have arrived\n", frame / FramesPerSecond, arrived, WalkerCount);
        Engine::Step(1.0 / FramesPerSecond);

        arrived = 0;
        for (int i = 0; i < WalkerCount; ++i) {
            tracks[i].push_back(walkers[i]->GetPosition());
            arrived += walkers[i]->HasArrived();
        }
    }
    std::puts("all have arrived");

    Draw(tracks);
    manager.ShutDown();
    Engine::ShutDown();
}
