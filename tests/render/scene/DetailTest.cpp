/*
 * Checks levels of detail, linked component lists and sorting orders. Detail holds a camera and a
 * manager; a test moves the camera through MoveCamera, which also updates the manager, and then
 * reads the names of the shown renderers through ShownLevels. AddNode builds its node inactive, so
 * that the node wakes with its groups complete.
 */
#include "Allocations.h"
#include "engine/scene/Random.h"
#include "engine/ui/core/Canvas.h"
#include "render/scene/LODNode.h"
#include "render/scene/LODNodeManager.h"
#include "render/scene/RenderOrder.h"
#include "render/Stage.h"

using namespace morvane;

namespace {
class TestLinked : public LinkListBehaviour<TestLinked> {
    TYPE(TestLinked, Component)
};
REGISTER(TestLinked)

// A node whose renderers are named after their levels.
LODNode& AddNode(const Vector3& position, int levelCount) {
    auto& node = stage::Place<LODNode>(position, false);
    auto& group = node.Owner().Add<LODGroup>();
    for (int level = 0; level < levelCount; ++level)
        group.levels.push_back({&node.Owner().AddChild(std::to_string(level)).Add<MeshRenderer>()});
    // The null entry checks that a node copes with an empty slot among its groups.
    node.LODGroups = {&group, nullptr};
    node.Owner().SetActive(true);
    return node;
}

std::string ShownLevels(const LODNode& node) {
    std::string names;
    // A node that shows two levels at once gives a text such as 01, which none of the checks
    // accepts.
    for (const Renderer* renderer : node.Owner().GetAllInChildren<Renderer>(true))
        if (renderer->IsShown()) names += renderer->Name();
    return names;
}

struct Detail {
    Detail() {
        // A rank is a level and the distance at which it begins. They are out of order here: 0
        // from 0, 1 from 30 and 2 from 60.
        const LODRank steps[] = {{1, 30}, {0, 0}, {2, 60}};
        manager->SetLODS(steps);
    }
    void MoveCamera(const Vector3& position) {
        camera.SetLerpFormToMode(position, {}, 45, 1);
        manager->Update(0);
    }

    GameCamera& camera = stage::SpawnCamera();
    std::unique_ptr<LODNodeManager> manager{Create<LODNodeManager>()};
};
}

TEST_CASE_FIXTURE(
    Detail, "level of detail: after random changes, the camera's next move gives the levels of brute force") {
    engine::Random random(5);
    auto anywhere = [&] { return Vector3::Make([&](auto) { return random.Range(-45.0f, 45.0f); }); };
    std::vector<LODNode*> nodes;

    for (int round = 0; round < 60; ++round) {
        for (int i = 0; i < 3; ++i) nodes.push_back(&AddNode(anywhere(), 3));
        auto any = [&] { return nodes[random.Range(0, static_cast<int>(nodes.size()))]; };
        LODNode* doomed = any();
        // Taken off the list before it is destroyed, so that the picks below cannot return it.
        std::erase(nodes, doomed);
        DestroyNow(&doomed->Owner());
        any()->GetTransform().SetPosition(anywhere());
        any()->Owner().SetActive(random.Value() < 0.5f);

        const Vector3 eye = anywhere();
        MoveCamera(eye);
        for (const LODNode* node : nodes) {
            const float distance = Distance(node->GetPosition(), eye);
            if (node->IsActiveAndEnabled())
                CHECK(ShownLevels(*node) == (distance >= 60 ? "2" : distance >= 30 ? "1" : "0"));
        }
    }
    CHECK(CountAllocations([&] { MoveCamera({}); }) == 0);
}

TEST_CASE_FIXTURE(
    Detail, "level of detail: small moves add up, short groups keep their level, forcing shows the nearest") {
    LODNode& node = AddNode({30.02f, 0, 0}, 2);
    CHECK(ShownLevels(node) == "0");
    // The distance is now 30.08, past the limit of 30, but the move is too small to be acted on.
    // The next one brings the total to 0.12, which is enough.
    MoveCamera({-0.06f, 0, 0});
    CHECK(node.LodIndex() == -1);
    MoveCamera({-0.12f, 0, 0});
    CHECK(ShownLevels(node) == "1");

    MoveCamera({-50, 0, 0});
    // At a distance of 80.02 the index is 2, but the group has two levels and stays at its last.
    CHECK(node.LodIndex() == 2);
    CHECK(ShownLevels(node) == "1");
    node.Owner().NotifyReuse();
    CHECK(ShownLevels(node) == "0");

    manager->ForceLowerLOD(true);
    CHECK(ShownLevels(node) == "0");
    manager->ForceLowerLOD(false);
    CHECK(node.LodIndex() == 0);

    const LODRank equal[] = {{1, 10}, {1, 10}, {1, 10}, {1, 10}};
    manager->SetLODS(equal);
    // The argument is the distance squared: 99 falls short of 10 * 10, and 100 reaches it.
    CHECK(manager->GetLodIndexFromDistance(99) == 0);
    CHECK(manager->GetLodIndexFromDistance(100) == 1);
}

TEST_CASE("linked behaviours: each class lists its live components in the order they woke") {
    AddNode({}, 1);
    auto &a = stage::Place<TestLinked>(), &b = stage::Place<TestLinked>(), &c = stage::Place<TestLinked>();
    // It was listed when it woke, so a second insert must change nothing.
    a.Insert();
    DestroyNow(&b);
    CHECK(TestLinked::Header() == &a);
    CHECK(a.Next() == &c);
    CHECK(c.Prev() == &a);

    auto& asleep = stage::Place<TestLinked>({}, false);
    // Inserted without having woken, so its destruction must still leave no link behind.
    asleep.Insert();
    for (Component* component : {&asleep, &a, &c}) DestroyNow(&component->Owner());
    stage::Run(1);
    CHECK(!TestLinked::Header());
    CHECK(!TestLinked::Tailer());
    CHECK(LODNode::Header());
}

TEST_CASE("render order: by distance, by another renderer and by a canvas") {
    auto &renderer = stage::Place<MeshRenderer>(), &other = stage::Place<MeshRenderer>();
    auto& byDistance = stage::Place<RenderSortByDistance>();
    byDistance.distanceCamera = &other.GetTransform();
    byDistance.sortRenderer = &renderer;
    // The order is 16383, less the whole part of the distance, plus the append: 16383 - 10 + 5 =
    // 16378. A distance of 50000 is held at -32768, and the largest int must not overflow before
    // it is held at 32767.
    const std::tuple<float, int, int> cases[] = {
        {0, 0, 16383}, {10.9f, 5, 16378}, {50000, 0, -32768}, {0, std::numeric_limits<int>::max(), 32767}};
    for (const auto& [distance, append, expected] : cases) {
        byDistance.GetTransform().SetPosition({distance, 0, 0});
        byDistance.appendSort = append;
        stage::Run(1);
        CHECK(renderer.SortingOrder() == expected);
    }

    auto& relative = stage::Place<RendersOrderBy>();
    relative.Renders = {{&renderer, 3}, {nullptr, 1}};
    relative.OrderByCanvas = &stage::Place<Canvas>();
    relative.OrderByCanvas->sortingOrder = 100;
    relative.UpdateOrder();
    // The canvas gives 100 and the entry adds 3, while the null entry is skipped. Once OrderBy is
    // set, it takes the place of the canvas, and its order of 0 gives 3.
    CHECK(renderer.SortingOrder() == 103);
    relative.OrderBy = &other;
    relative.UpdateOrder();
    CHECK(renderer.SortingOrder() == 3);
}

TEST_CASE("sorting orders: a sorter gives its order to the renderer beside it when it wakes") {
    SceneObject& object = Scenes::Active().Add("root").AddChild("sign", false);
    object.Add<MeshRenderSorter>().sortingOrder = 12;
    auto& renderer = object.Add<MeshRenderer>();
    object.SetActive(true);
    CHECK(renderer.SortingOrder() == 12);
}
