/*
 * Checks the boxes in the world that fire events when a node touches them. The stage swaps in a
 * battle whose nodes are all crates with a freely chosen box, and records each firing as a pair of
 * node and trigger number. Cases place triggers and crates, run some frames and count the firings.
 * The large random case compares the pairs with a separate overlap test written in plain floats.
 */
#include "actionevent/trigger/EventStage.h"
#include "Allocations.h"
#include "world/Crowd.h"

#include <random>

using namespace morvane;

namespace {

// A node with any box, which may refuse triggers.
class Crate : public Element {
    TYPE(Crate, Element)
public:
    // Both are read at each touch, so a case can change them after the crate was created.
    bool accepts = true, throws = false;

    void SetBox(const Vector3& min, const Vector3& max) { m_BoundBox.Set(min, max); }
    bool OnWorldTrigger(AWorldNode*, const WorldTriggerParamter&) override {
        if (throws) throw std::runtime_error("faulty crate");
        return accepts;
    }
};
REGISTER(Crate)

class CrateGame : public BattleFramework {
    TYPE(CrateGame, BattleFramework)
public:
    // Ignores the kind asked for, so that CreateNode<Crate> also works for scene nodes.
    AWorldNode* ExcudeWorldNodeMalloc(EActorType) override { return Create<Crate>(); }
};
REGISTER(CrateGame)

struct TriggerStage : EventStage {
    std::vector<std::pair<int, int>> firings; // the node's id and the trigger's number
    std::function<void()> onFiring;

    TriggerStage() : EventStage(CrateGame::type) {
        // Recording a firing must not make the vector grow, as one case counts allocations.
        // Clearing it later keeps this capacity.
        firings.reserve(1000);
        trigger.executing.Add(this, [this](const BaseEventParameter& event) {
            firings.emplace_back(trigger.nTriggerActorID, As<TriggerEventParameter>(&event)->idValue);
            if (onFiring) onFiring();
        });
        AddCrate({0, 900, 0}); // takes the check that is skipped after a change of the list
    }

    Crate& AddCrate(const FVector3& position, EActorType kind = EActorType::Element) {
        Crate& crate = *world.CreateNode<Crate>(kind, &row);
        crate.SetBox({-0.25f, -0.25f, -0.25f}, {0.25f, 0.25f, 0.25f});
        crate.SetPosition(position);
        return crate;
    }
    static WorldTriggerParamter Box(Vector3 position, Vector3 half, int16_t limit = 0, int number = 0) {
        WorldTriggerParamter box;
        // Only element nodes match. Crates made as scene nodes therefore never fire these boxes.
        box.typeFlags = 1 << static_cast<int>(EActorType::Element);
        box.triggetCnt = limit;
        box.position = position;
        box.aabb_min = -half;
        box.aabb_max = half;
        // The last field is the trigger's number, which comes back as idValue when the event
        // fires.
        box.events = {"19:0,-1,1,61440,2,1,0," + std::to_string(number)};
        return box;
    }
    size_t FiringsIn(int frames) {
        firings.clear();
        game.Run(frames);
        return firings.size();
    }
};

// A turned box in floats, as its eight corners.
std::array<Vector3, 8> CornersOf(Vector3 position, Vector3 euler, Vector3 min, Vector3 max) {
    std::array<Vector3, 8> corners;
    // The bits of the index choose max over min for x, y and z: corner 5 has max x, min y and max
    // z. Corners 1, 2 and 4 thus differ from corner 0 along one edge each, which GapBetween relies
    // on.
    for (int i = 0; i < 8; ++i)
        corners[i] = position +
            Quaternion::Euler(euler) * Vector3{i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z};
    return corners;
}

// The widest gap between two boxes along the normal of any two edges; negative if they overlap.
float GapBetween(const std::array<Vector3, 8>& a, const std::array<Vector3, 8>& b) {
    // Two boxes are apart exactly if some normal separates them. Edges of the same box give its
    // face normals, and edges of different boxes give the remaining candidates.
    const Vector3 edges[] = {a[1] - a[0], a[2] - a[0], a[4] - a[0], b[1] - b[0], b[2] - b[0], b[4] - b[0]};
    float gap = -1e9f;
    for (const Vector3& first : edges) {
        for (const Vector3& second : edges) {
            const Vector3 normal = Cross(first, second);
            // Parallel edges, and an edge with itself, have no normal.
            if (Length(normal) < 1e-3f) continue;

            float endOfA = -1e9f, startOfB = 1e9f;
            for (const Vector3& corner : a) endOfA = std::max(endOfA, Dot(corner, normal));
            for (const Vector3& corner : b) startOfB = std::min(startOfB, Dot(corner, normal));
            // Measures only from the end of a to the start of b. The other side is covered too,
            // because each pair of edges also comes in reverse order, which flips the normal.
            // Dividing by the length gives the gap in world units.
            gap = std::max(gap, (startOfB - endOfA) / Length(normal));
        }
    }
    return gap;
}

}

TEST_CASE_FIXTURE(TriggerStage, "world triggers: touches of turned, off-centre boxes equal brute force") {
    std::mt19937 random(4);
    auto within = [&](float low, float high) {
        std::uniform_real_distribution<float> number(low, high);
        return Vector3{number(random), number(random), number(random)};
    };

    std::vector<std::array<Vector3, 8>> volumes;
    for (int number = 0; number < 20; ++number) {
        WorldTriggerParamter box = Box(within(-3, 3), {}, 0, number);
        box.eulerAngle = within(0, 360);
        box.aabb_min = within(-5, 5);
        box.aabb_max = box.aabb_min + within(0.5f, 4);
        REQUIRE(world.AddTrigger(nullptr, box) == number + 1);
        volumes.push_back(CornersOf(box.position, box.eulerAngle, box.aabb_min, box.aabb_max));
    }

    std::map<int, std::array<Vector3, 8>> crates;
    for (int i = 0; i < 200; ++i) {
        const Vector3 position = within(-3, 3), euler = within(0, 360), min = within(-5, 5),
                      max = min + within(0.5f, 3);
        Crate& crate = AddCrate(position);
        crate.SetEulerAngle(euler);
        crate.SetBox(min, max);
        crates[crate.GetInstanceID()] = CornersOf(position, euler, min, max);
    }

    // Makes sure that the comparison below also has plenty of real touches to judge.
    CHECK(FiringsIn(1) > 100);
    for (auto& [id, corners] : crates) {
        for (int number = 0; number < 20; ++number) {
            const float gap = GapBetween(corners, volumes[number]);
            // Near-contacts are skipped, since rounding may decide them either way. Otherwise one
            // frame gives exactly one firing for an overlap and none for a gap.
            if (std::abs(gap) > 0.05f) CHECK(std::ranges::count(firings, std::pair{id, number}) == (gap < 0));
        }
    }
}

TEST_CASE_FIXTURE(
    TriggerStage, "world triggers: a limit holds across the nodes of a frame, and refusals do not count") {
    WorldTriggerParamter flat = Box({}, {}), broken = Box({}, {1, 1, 1});
    broken.events = {"nonsense"};
    // A box without volume and an event that cannot be parsed are both refused with id 0; valid
    // ids start at 1.
    CHECK(world.AddTrigger(nullptr, flat) == 0);
    CHECK(world.AddTrigger(nullptr, broken) == 0);

    world.AddTrigger(nullptr, Box({}, {1, 1, 1}, 3));
    AddCrate({}, EActorType::Scene);
    AddCrate({}).accepts = false;
    // Neither the wrong kind nor the refusing crate may use up the limit of 3.
    CHECK(FiringsIn(5) == 0);

    AddCrate({}).throws = true; // counts as accepted
    AddCrate({});
    CHECK(FiringsIn(1) == 2);
    // Two crates would fire again, but only one of the three firings is left, so the limit cuts
    // off within the frame.
    CHECK(FiringsIn(5) == 1);
}

TEST_CASE_FIXTURE(
    TriggerStage, "world triggers: a gate fires once for a dash through it, never for standing beside it") {
    world.AddTrigger(nullptr, Box({0, 0, 5}, {4, 4, 0.05f}));
    Crate& placed = AddCrate({0, 0, 7}); // the gate lies between the origin and the crate
    Crate& late = *world.CreateNode<Crate>(EActorType::Element, &row);
    CHECK(FiringsIn(3) == 0);

    // The first placement of a node that has already lived some frames is no movement either,
    // although the gate lies between.
    late.SetPosition({1, 0, 7});
    CHECK(FiringsIn(3) == 0);

    // From z = 7 to -30 in one step. Neither end touches the thin gate at z = 5, so the path
    // between them has to be checked.
    placed.SetPosition({0, 0, -30});
    CHECK(FiringsIn(10) == 1);
}

TEST_CASE_FIXTURE(TriggerStage, "world triggers: a plate fires for a node of any size that stands on it") {
    world.AddTrigger(nullptr, Box({}, {0.5f, 0.1f, 0.5f}));
    Crate& crate = AddCrate({});
    crate.SetBox({-0.4f, 0, -0.4f}, {0.4f, 2, 0.4f});
    // At scale 50 the crate is 40 wide and 100 high over a plate 1 wide. All its corners and its
    // centre are then far from the plate, so checking such points would miss the touch.
    for (int scale : {1, 3, 8, 50}) {
        CAPTURE(scale);
        crate.SetScale(FVector3::one * scale);
        CHECK(FiringsIn(3) == 3);
    }
}

TEST_CASE_FIXTURE(TriggerStage, "world triggers: they wait during a pause") {
    world.AddTrigger(nullptr, Box({}, {1, 1, 1}));
    AddCrate({});
    battle.Pause();
    CHECK(FiringsIn(5) == 0);
    battle.Resume();
    // One firing for each frame after the pause; the frames that were missed are not made up for.
    CHECK(FiringsIn(5) == 5);
}

TEST_CASE_FIXTURE(TriggerStage, "world triggers: one with an owner moves, hides and dies with it") {
    Crate& owner = AddCrate({20, 0, 0}, EActorType::Scene);
    WorldTriggerParamter aura = Box({}, {1, 1, 1});
    // The box lies 3 to 5 units in front of its owner. It misses the crate at x = 4 until the
    // owner's yaw of 90 degrees turns it from z to x.
    aura.aabb_min.z = 3;
    aura.aabb_max.z = 5;
    world.AddTrigger(&owner, aura);
    AddCrate({4, 0, 0});

    owner.SetPosition({});
    CHECK(FiringsIn(2) == 0);
    owner.SetEulerAngle({0, 90, 0});
    // A null owner must not match and remove the aura, which has one.
    world.RemoveTrigger(nullptr);
    CHECK(FiringsIn(2) == 2);

    owner.SetVisible(false);
    CHECK(FiringsIn(2) == 0);
    owner.SetVisible(true);
    CHECK(FiringsIn(2) == 2);

    owner.SetKilled(true);
    game.Run(1);
    // Revived at once, yet the trigger stays silent: death removes it, while hiding only suspends
    // it.
    owner.SetKilled(false);
    CHECK(FiringsIn(2) == 0);
}

TEST_CASE_FIXTURE(TriggerStage, "world triggers: an event may remove its own trigger or clear the world") {
    WorldTriggerParamter box = Box({}, {1, 1, 1});
    // Two events for each touch. With two crates and three frames, 12 firings would follow if
    // nothing were removed.
    box.events.push_back(box.events[0]);
    const int id = world.AddTrigger(nullptr, box);
    AddCrate({});
    AddCrate({});

    SUBCASE("removed") {
        onFiring = [&] { world.RemoveTrigger(id); };
    }
    SUBCASE("cleared") {
        onFiring = [&] { world.Clear(); };
    }
    CHECK(FiringsIn(3) == 2); // the list of the first touch is completed
}

TEST_CASE_FIXTURE(TriggerStage, "world triggers: checking and firing allocate nothing") {
    world.AddTrigger(nullptr, Box({}, {1, 1, 1}));
    AddCrate({});
    // Lets buffers reach their size first, so that only the steady state is counted.
    game.Run(3);

    firings.clear();
    CHECK(CountAllocations([&] { world.Update(0.1f); }) == 0);
    // Shows that the counted update really fired and did not just find nothing to do.
    CHECK(firings.size() == 1);
}
