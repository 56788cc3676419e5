/*
 * Checks the life of the world's nodes from creation to reuse, and what they do in between:
 * freezing, moving, changing layers and being searched for. A Crowd holds a world, adds walkers to
 * it and steps them. A destroyed node leaves the lookup by id at once but stays in the world's
 * list until a step frees it and its object can go to a pool, so the tests call Step() where they
 * need it gone. Derived crowds and walkers record, count or throw in the hooks that the world
 * calls.
 */
#include "Allocations.h"
#include "core/Variables.h"
#include "Crowd.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/module/AFramework.h"

#include <doctest/doctest.h>
#include <functional>
#include <set>

using namespace morvane;

namespace {

// Counts node creations and hook calls, and records every status report.
class Stage : public Crowd {
public:
    std::string reports; // "3 Create, 3 Killed, "
    std::function<void(AWorldNode& node, EWorldNodeStatus status)> onReport;
    UserData created;

    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override {
        // Indexed by the enum's value, so the names have to keep the order of EWorldNodeStatus.
        static constexpr const char* names[] = {
            "Create", "Active", "Visible", "Hide", "Killed", "Revive", "Destroy", "Loaded"};
        reports += std::to_string(pNode->GetInstanceID()) + " " + names[static_cast<int>(status)] + ", ";
        if (status == EWorldNodeStatus::Create) created = userVariable;
        // Comes last, so a report raised inside the callback is listed after the one that led to
        // it.
        if (onReport) onReport(*pNode, status);
    }
    std::string TakeReports() { return std::exchange(reports, {}); }
};

}

TEST_CASE("a requested node id is used if it is free") {
    Crowd crowd;
    auto create = [&](int wish) { return crowd.world.CreateNode(EActorType::Monster, &row, wish)->GetInstanceID(); };
    CHECK(create(7) == 7);
    // 7 is taken, so the node gets the number after the highest one so far. A wish of 0 asks for
    // no particular id and works the same way, which gives 9 below and not 4.
    CHECK(create(7) == 8);
    CHECK(create(3) == 3);
    CHECK(create(0) == 9);
    crowd.world.Clear();
    // Clearing the world also restarts the numbering.
    CHECK(create(0) == 1);
}

TEST_CASE("a node is reported, found until it is destroyed, and reused after it was freed") {
    Stage stage;
    World& world = stage.world;
    // Without a row there is no node, and no id is used up: the next node still gets 1.
    CHECK(!world.CreateNode(EActorType::Monster, nullptr));

    Variable1 wish;
    // Travels with the creation as user data and comes back in pData2 of the Create report.
    wish.intVal = 5;
    Ref<AWorldNode> node = world.SyncCreateNode(EActorType::Monster, &row, 0, wish, true);
    AWorldNode* address = node.Get();
    auto* created = stage.created.Get<VariableMultiData>();
    REQUIRE(created);
    CHECK(created->pData1.GetOr<Variable1>().byteVal0 == 0);
    CHECK(created->pData1.GetOr<Variable1>().byteVal1 == 1);
    CHECK(created->pData2.GetOr<Variable1>().intVal == 5);

    node->SetActived(true); // no change
    node->SetActived(false);
    node->SetVisible(false);
    node->SetVisible(true);
    node->SetKilled(true);
    node->SetKilled(false);
    node->SetDestroy();
    // SetActived() leaves no report, whereas visibility and killing are reported in both
    // directions.
    CHECK(stage.TakeReports() == "1 Create, 1 Hide, 1 Visible, 1 Killed, 1 Revive, 1 Destroy, ");

    CHECK(node);
    // Destroyed but not yet freed: the reference still holds and the search by config finds the
    // node, but the lookup by id does not.
    CHECK(!world.InnerFindNode(1));
    CHECK(world.FindNodeByConfig<Walker>(EActorType::Monster, 1) == address);
    stage.Step();
    CHECK(!node);
    CHECK(!world.GetRootNode());

    Walker& again = stage.Add({});
    CHECK(&again == address);
    // The object lives again at the same address, yet the old reference has to stay empty because
    // it meant the earlier node.
    CHECK(!node);
    CHECK(again.IsActived());
    CHECK(!again.IsDestroy());
    CHECK(again.GetInstanceID() == 2);
}

// Script symbols: '+' freezes, '-' releases, a digit freezes for that many seconds, '.' lets a second pass.
TEST_CASE("freezes without a duration add up and one with a duration replaces them") {
    struct Case {
        const char* calls;
        bool isFrozen;
    };
    // "--+" shows that surplus releases are not saved up. In "+2.." the timed freeze replaces the
    // open one and ends after 2 seconds, "2.2." starts the 2 seconds anew, and in "2.+." the plain
    // freeze does not prolong them.
    for (const Case& test :
        {Case{"+", true}, {"++-", true}, {"++--", false}, {"--+", true}, {"+....", true}, {"2.", true}, {"2..", false},
            {"+2..", false}, {"2.2.", true}, {"2.+.", false}, {"2-", false}, {"1++", true}}) {
        CAPTURE(test.calls);
        Crowd crowd;
        Walker& node = crowd.Add({}, {100, 0, 0});
        for (const char* call = test.calls; *call; ++call)
            if (*call == '.') crowd.Step(1);
            else node.Freezed(*call != '-', std::isdigit(*call) ? *call - '0' : 0);
        CHECK(node.IsFreezed() == test.isFrozen);
    }

    Crowd crowd;
    Walker& node = crowd.Add({}, {100, 0, 0});
    node.SetDelayDestroy(1.5f);
    node.Freezed(true);
    // The delay of 1.5 seconds does not run while the node is frozen, so 5 seconds neither move
    // nor destroy it.
    crowd.Step(5);
    CHECK(node.position == FVector3::zero);
    CHECK(!node.IsDestroy());
    // Killing thaws the node, and its delay starts to run: the first step leaves 0.5 seconds,
    // which the second uses up.
    node.SetKilled(true);
    CHECK(!node.IsFreezed());
    crowd.Step(1);
    CHECK(node.position.x > 0);
    crowd.Step(1);
    CHECK(node.IsDestroy());
}

TEST_CASE("a node that is made during an update is stepped in it and indexed in the next") {
    Stage stage;
    Walker* born = nullptr;
    stage.Add({5, 0, 0}).SetDelayDestroy(0.5f);
    // The first walker's delay ends within the step of 1 second, so the new one appears in the
    // middle of the update.
    stage.onReport = [&](AWorldNode&, EWorldNodeStatus status) {
        if (status == EWorldNodeStatus::Destroy) born = &stage.Add({}, {100, 0, 0});
    };
    stage.Step(1);
    REQUIRE(born);
    CHECK(born->position.x > 0);
    World::Nodes found;
    stage.world.CalcNeighbors(born, 1, found);
    // CalcNeighbors() reads the index, which does not hold the new node until the next update.
    CHECK(found.empty());
    stage.Step(0);
    // ComputeNeighbors() leaves out the node itself, while CalcNeighbors() includes it.
    CHECK(stage.world.ComputeNeighbors(born, 1).empty());
    stage.world.CalcNeighbors(born, 1, found);
    CHECK(found == World::Nodes{born});
}

TEST_CASE("an update ends even if every new node makes another, and the next update goes on") {
    Stage stage;
    int made = 0;
    stage.Add({}).SetDelayDestroy(0.5f);
    stage.onReport = [&](AWorldNode&, EWorldNodeStatus status) {
        // The new node's delay also ends within the step, so one death leads to the next. The
        // limit of 1000 ends the chain even if the world did not.
        if (status == EWorldNodeStatus::Destroy && ++made < 1000) stage.Add({}).SetDelayDestroy(0.5f);
    };

    stage.Step(1);
    // One update follows the chain for 16 deaths; the node made by the last of them waits for the
    // next update.
    CHECK(made == 16);
    stage.Step(1);
    CHECK(made == 32);
}

TEST_CASE("status callbacks may create and freeze and destroy nodes and clear the world") {
    std::mt19937 random(11);
    Stage stage;
    World& world = stage.world;
    int depth = 0, clears = 0;
    std::vector<Ref<AWorldNode>> all;
    auto act = [&](AWorldNode* node) {
        switch (random() % 12) {
        case 0:
        case 1:
        case 2:
        // Wished ids from so small a range often collide with those of living nodes.
        case 3: all.push_back(world.CreateNode(static_cast<EActorType>(random() % 9), &row, random() % 200)); break;
        case 4: node->SetDestroy(); break;
        case 5: node->SetDelayDestroy(0.1f); break;
        case 6: node->SetKilled(!node->IsKilled()); break;
        case 7: node->SetVisible(!node->IsVisible()); break;
        case 8: node->Freezed(random() % 2, 0.1f); break;
        case 9:
            // Only about one action in 240 clears the world, so that it has time to fill up. The
            // numbers 10 and 11 do nothing.
            if (random() % 20 == 0) {
                world.Clear();
                ++clears;
            }
        }
    };
    stage.onReport = [&](AWorldNode& node, EWorldNodeStatus) {
        // An action raises reports, which act again. Only the first three levels do so, which
        // keeps the recursion finite.
        if (++depth < 4) act(&node);
        --depth;
    };
    for (int frame = 0; frame < 3000; ++frame) {
        all.push_back(world.CreateNode(EActorType::Element, &row));
        // Get() yields a plain pointer, so act() can add to the list and move its elements without
        // harm to the chosen node.
        for (int i = 0; i < 5; ++i)
            if (AWorldNode* node = all[random() % all.size()].Get()) act(node);
        stage.Step(0.05f);

        std::set<int> numbers;
        for (AWorldNode* node = world.GetRootNode(); node; node = node->GetNext()) {
            // insert() tells whether the id is new, so this fails if two nodes in the list share
            // one.
            CHECK(numbers.insert(node->GetInstanceID()).second);
            CHECK(world.InnerFindNode(node->GetInstanceID()) == (node->IsDestroy() ? nullptr : node));
        }
        // References to freed nodes are empty by now; those that remain must point to nodes in the
        // world's list.
        std::erase_if(all, [](auto& node) { return !node; });
        CHECK(std::ranges::all_of(all, [&](auto& node) { return numbers.contains(node->GetInstanceID()); }));
    }
    // Makes sure that the rare clears did take place.
    CHECK(clears > 10);
}

namespace {

class Counted : public Walker {
    TYPE(Counted, Walker)
public:
    static inline int made = 0, released = 0, rows = 0;
    Counted() { ++made; }
    void OnContextDataDirty() override { ++rows; }
    void OnReleaseGC() override { ++released; }
};
REGISTER(Counted)

}

TEST_CASE("up to 64 freed nodes of a type are pooled") {
    struct Maker : Crowd {
        // Called when there is no pooled node to reuse, so Counted::made counts real
        // constructions.
        AWorldNode* OnExcudeWorldNodeMalloc(EActorType) override { return Create<Counted>(); }
    } crowd;
    for (int round = 0; round < 2; ++round) {
        // A destroyed node is not reused before Step() frees it, so the first round constructs all
        // 70.
        for (int i = 0; i < 70; ++i) crowd.Add({}).SetDestroy();
        crowd.Step();
    }
    // 70 in the first round, of which 64 are kept, and 6 more in the second.
    CHECK(Counted::made == 76);
    // 6 nodes beyond the pool's 64 in either round.
    CHECK(Counted::released == 12);
    CHECK(Counted::rows == 140); // OnContextDataDirty fires on every reuse

    log::Capture log;
    std::unique_ptr<World> world(Create<World>()); // has no node factory
    CHECK(!world->CreateNode(EActorType::Monster, &row));
    CHECK(log.Has("type:Monster  create error, please set OnMallocEvent"));
}

namespace {

class Faulty : public Walker {
    TYPE(Faulty, Walker)
public:
    std::string fault; // the hook that throws

protected:
    void Enter(const std::string& hook) const {
        if (hook == fault) throw std::runtime_error("faulty hook");
    }
    void OnContextDataDirty() override { Enter("row"); }
    void InnerCreated() override {
        // The base runs first, here and in InnerUpdate(), so the exception strikes after the
        // walker's own work is done.
        Walker::InnerCreated();
        Enter("create");
    }
    void InnerUpdate(FFloat fFrame) override {
        Walker::InnerUpdate(fFrame);
        Enter("update");
    }
    void OnLeaveWorld() override { Enter("leave"); }
    void OnFreezed(bool freeze) override { Enter(freeze ? "" : "thaw"); }
    void OnDestroy() override { Enter("destroy"); }
    void OnReleaseGC() override { Enter("release"); }
};
REGISTER(Faulty)

struct FaultyCrowd : Crowd {
    log::Capture log;
    AWorldNode* OnExcudeWorldNodeMalloc(EActorType) override { return Create<Faulty>(); }
};

}

TEST_CASE("a node whose hook throws at its creation is not created") {
    FaultyCrowd crowd;
    // Made while no fault is set; the same object then passes through the pool in both rounds.
    auto* node = As<Faulty>(&crowd.Add({}));
    for (const char* fault : {"row", "create"}) {
        node->fault = fault;
        node->SetDestroy();
        crowd.Step();
        CHECK(!crowd.world.CreateNode(EActorType::Monster, &row)); // reuses it
        CHECK(!crowd.world.GetRootNode());

        crowd.Step();
        node->fault.clear();
        // The failed creation must not lose the object, which is handed out again here. The next
        // round needs it alive.
        CHECK(crowd.world.CreateNode(EActorType::Monster, &row) == node);
    }
}

TEST_CASE("an exception in a node's hook costs no other node its update, its place or its life") {
    for (const char* fault : {"update", "leave", "thaw", "destroy", "release"}) {
        CAPTURE(fault);
        FaultyCrowd crowd;
        std::vector<Faulty*> nodes;
        // The goal lies far ahead along x. Node 3 starts at 30, so its position shows whether it
        // was still moved after node 2 threw.
        for (int i = 0; i < 70; ++i) nodes.push_back(As<Faulty>(&crowd.Add({i * 10, 0, 0}, {1000, 0, 0})));
        nodes[2]->fault = nodes[69]->fault = fault;
        nodes[2]->SetDelayDestroy(1.5f);
        crowd.Step(1);
        CHECK(nodes[3]->position.x > 30);

        // Frozen so that there is something to thaw when the node goes.
        nodes[2]->Freezed(true);
        nodes[2]->SetDestroy();
        // Together with node 2 this makes 66, 2 beyond the pool's 64, so OnReleaseGC() gets its
        // turn as well.
        for (int i = 5; i < 70; ++i) nodes[i]->SetDestroy(); // more than the pool takes
        for (int frame = 0; frame < 3; ++frame) crowd.Step();
        std::string left;
        for (const AWorldNode* node = crowd.world.GetRootNode(); node; node = node->GetNext())
            left += std::to_string(node->GetInstanceID());
        // An id is the index plus 1, so these are the nodes 0, 1, 3 and 4, which were never
        // destroyed.
        CHECK(left == "1245");
        CHECK(crowd.world.InnerFindNode(1) == nodes[0]);
    }
}

TEST_CASE("nodes are collected and found by type and config") {
    Crowd crowd;
    World& world = crowd.world;
    std::vector<Walker*> nodes;
    // The ids are 1 to 6: odd ones are players, even ones monsters. Ids 1 to 4 have config 7, the
    // others 8.
    for (int i = 0; i < 6; ++i) {
        nodes.push_back(&crowd.Add({i * 10, 0, 0}, {}, i % 2 ? EActorType::Monster : EActorType::Player));
        nodes[i]->configId = i < 4 ? 7 : 8;
        nodes[i]->EnableLogic(i != 5);
    }
    auto collect = [&](uint32_t filter, const World::IdSet* ignored = nullptr) {
        std::string ids;
        for (AWorldNode* node : world.CollectNodes<Walker>(filter, ignored))
            ids += std::to_string(node->GetInstanceID());
        return ids;
    };
    World::IdSet ignored;
    ignored.Add(1);
    // Node 6 is missing because its logic is switched off.
    CHECK(collect(~0u) == "12345");
    // The filter holds a bit per actor type; bit 0 selects the players.
    CHECK(collect(1 << 0) == "135");
    CHECK(collect(1 << 0, &ignored) == "35");
    nodes[2]->SetKilled(true);
    nodes[4]->SetDestroy();
    CHECK(collect(~0u) == "124");

    // Four nodes have config 7, but the killed one is not counted.
    CHECK(world.StatNodeCountByConfigID(7, ~0u) == 3);
    CHECK(world.StatNodeCountByConfigID(-1, ~0u) == 0);
    // This search still finds the destroyed node, as no step has freed it yet.
    CHECK(world.FindNodeByConfig<Walker>(EActorType::Player, 8) == nodes[4]);
    CHECK(!world.FindNodeByConfig<Walker>(EActorType::Monster, 0));
    CHECK(world.FindNearlyNodeByConfig<Walker>({14, 0, 0}, EActorType::Monster, 7) == nodes[1]);
    CHECK(world.FindNearlyNodeByConfig<Walker>({20, 0, 0}, EActorType::Monster, 7) == nodes[3]); // the later of two

    crowd.Step(0); // updates the bounding boxes
    // Other nodes stand along the same line; the first one on the ray's way is returned.
    CHECK(world.RayHitActors<Walker>({{-5, 1, 0}, {1, 0, 0}}) == nodes[0]);
    CHECK(world.RayHitActors<Walker>({{10, 9, 0}, {0, -1, 0}}) == nodes[1]);
    // The box lies behind the start of the ray and does not count.
    CHECK(!world.RayHitActors<Walker>({{10, 9, 0}, {0, 1, 0}}));
}

TEST_CASE("the transform ignores changes below 0.01") {
    WorldTransform transform;
    // The distance is about 0.0099, just under the limit.
    transform.SetPosition({0.007f, 0, 0.007f});
    transform.SetEulerAngle({0, 0.009f, 0});
    transform.SetScale({1.005f, 1, 1});
    CHECK(!transform.bDirtyPos);
    CHECK(!transform.bDirtyEuler);
    CHECK(!transform.bDirtyScale);
    CHECK(transform.GetScaleMag() == 1); // 1 until the scale is first changed

    transform.SetPosition({3, 0, 4});
    transform.SetPosition({3, 0, 5});
    CHECK(transform.GetLastPosition() == FVector3(3, 0, 4));
    transform.SetScale({2, 2, 1});
    // The length of (2, 2, 1).
    CHECK(transform.GetScaleMag() == 3);

    transform.SetDirection({2, 0, 0});
    CHECK(transform.GetDirection() == FVector3(1, 0, 0));
    CHECK(transform.GetUp() == FVector3::up);
    // Facing along x with y up, right points to -z.
    CHECK(transform.GetRight().z < -0.99f);
    CHECK(FMath::Abs(transform.GetEulerAngle().y - 90) < 0.1f);
    transform.SetDirection({0, 0, 0.5f}); // short directions are not normalized
    CHECK(transform.GetDirection() == FVector3(0, 0, 0.5f));
    // 5 + 2 = 7: the scale along z is 1, and the short direction does not shrink the matrix.
    CHECK(transform.GetMatrix().MultiplyPoint({0, 0, 2}).z > 6.9f); // 2 ahead of its position
}

TEST_CASE("layer callbacks follow the node's layer until they are reset") {
    Crowd crowd;
    Walker &leader = crowd.Add({}), &follower = crowd.Add({}), &gone = crowd.Add({});
    leader.RegisterChangeLayerCallback(&follower);
    leader.RegisterChangeLayerCallback(&gone);
    // A registered node may be freed before the leader, whose layer change must then pass over it.
    gone.SetDestroy();
    crowd.Step();
    leader.SetRenderLayer(5);
    CHECK(follower.GetRenderLayer() == 5);
    leader.SetDestroy();
    crowd.Step();
    // The end of the leader resets the follower to having no layer.
    CHECK(follower.GetRenderLayer() == -1);

    follower.SetRenderLayer(3);
    // Two overrides in a row: the second must not store 7 as the layer to return to.
    for (int layer : {7, 8}) follower.OnChangeRenderLayer(layer, true);
    CHECK(follower.GetRenderLayer() == 8);
    // The layer passed when an override ends is not taken over; the node's own 3 comes back.
    follower.OnChangeRenderLayer(0, false);
    CHECK(follower.GetRenderLayer() == 3);
}

TEST_CASE("a layer that a node gets during an override is its own afterwards") {
    Crowd crowd;
    Walker& node = crowd.Add({});
    auto& model = Scenes::Active().Add("model").Add<AInstanceAble>();
    node.SetObjectAble(&model);
    node.SetRenderLayer(5);
    node.OnChangeRenderLayer(9, true);
    // Becomes the layer to return to, in place of 5.
    node.SetRenderLayer(6);
    model.Owner().layer = 5; // as the end of an override leaves it
    node.OnChangeRenderLayer(5, false);
    CHECK(node.GetRenderLayer() == 6);
    // The model was left at 5, so the node has to write its own layer to it again.
    CHECK(model.GetLayer() == 6);
}

TEST_CASE("the ground limits a node below it") {
    Crowd crowd;
    Walker& node = crowd.Add({0, 3, 0});
    node.SetTerrain({0, 1, 0}, {0, 1, 0});
    CHECK(node.DiffTerrainHeight() == 2);
    CHECK(!node.IsTerrainBelow());
    // The argument is what comes back if no limit applies; below the ground the result is the
    // point on the ground instead.
    CHECK(node.LimitTerrain({8, 8, 8}) == FVector3(8, 8, 8));
    CHECK(node.ProjectileTerrain() == FVector3(0, 1, 0));
    node.SetPosition({0, 0, 0});
    CHECK(node.LimitTerrain({8, 8, 8}) == FVector3(0, 1, 0));
}

TEST_CASE("a steady frame allocates nothing") {
    Crossing crossing(1);
    // Lets lists and pools reach their working size before allocations are counted.
    for (int frame = 0; frame < 200; ++frame) crossing.Step();
    // If too many had arrived, the frames counted below would have little left to do.
    CHECK(crossing.Arrived() < 30);
    CHECK(CountAllocations([&] {
        for (int frame = 0; frame < 100; ++frame) crossing.Step();
    }) == 0);
}

namespace {

// The least a framework needs here: walkers as nodes, no camera and a count of the reports.
class Battle : public AFramework {
    TYPE(Battle, AFramework)
public:
    Transform* GetCameraControllerTransform() override { return nullptr; }
    AWorldNode* ExcudeWorldNodeMalloc(EActorType) override { return Create<Walker>(); }
    void OnWorldNodeStatus(AWorldNode*, EWorldNodeStatus, const UserData&) override { ++reports; }
    int reports = 0;
};
REGISTER(Battle)

}

TEST_CASE("a battle framework creates its world's nodes and stops them while locked") {
    std::unique_ptr<Battle> battle(Create<Battle>());
    REQUIRE(battle->Awake(nullptr));
    auto* walker = battle->world()->CreateNode<Walker>(EActorType::Player, &row);
    REQUIRE(walker);
    CHECK(battle->reports == 1);
    walker->goal = {100, 0, 0};
    // The clock is set by hand in addition to the time passed to Update().
    theClock.deltaTime = 1;
    battle->LogicLock(true);
    battle->Update(1);
    // The same update moves the walker once the lock is off, so it is the lock that holds it here.
    CHECK(walker->position == FVector3::zero);
    battle->LogicLock(false);
    battle->Update(1);
    CHECK(walker->position.x > 0);

    battle->world()->Clear(); // the walker's own code could still be running
    // A cleared node keeps its pointer to the framework's shared parameters, so code still running
    // in it can read them.
    CHECK(walker->GetShareFrameParams() == &battle->shareParams());
    battle->ShutDown();
    CHECK(!battle->world());
}
