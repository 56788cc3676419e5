#include "Crowd.h"
#include "engine/physics/CharacterController.h"
#include "framework/instance/AURPPostWorker.h"
#include "framework/instance/InstanceOperiaon.h"
#include "Loader.h"

using namespace morvane;

namespace {

class Passes : public AURPPostWorker {
    TYPE(Passes, AURPPostWorker)
protected:
    void Update(float) override {}
    void OnTogglePass(EPostPassType, bool) override {}
    void OnRegisterPostRenderPass(IBasePostPassRender*) override {}
    void OnUnRegisterPostRenderPass(IBasePostPassRender*) override {}
};
REGISTER(Passes)

// Nodes that knights show.
struct Knights : Crowd {
    Loader loader;
    int loaded = 0;

    Knights() {
        loader.Write("Assets/Knight.mesh",
            R"({"vertices": [[0, 0, 0], [0, 1, 0], [1, 1, 0]], "subMeshes": [{"indices": [0, 1, 2]}]})");
        loader.Write("Assets/Steel.mat", R"({"floats": {"_GroundHeight": 0}})");
        loader.Write("Assets/Knight.prefab", R"({"name": "Knight", "components": [
            {"type": "MeshFilter", "sharedMesh": "asset:Assets/Knight.mesh"},
            {"type": "MeshRenderer", "materials": ["asset:Assets/Steel.mat"]}]})");
        loader.Start(false);
    }
    void OnWorldNodeStatus(AWorldNode*, EWorldNodeStatus status, const UserData&) override {
        loaded += status == EWorldNodeStatus::Loaded;
    }
    void Ask(AWorldNode& node) {
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/Knight.prefab", true);
        REQUIRE(request);
        request->OnSign = {&node, &AWorldNode::OnSpawnSign};
        request->OnCallback = {&node, &AWorldNode::OnSpawnCallback};
        node.SetInstanceOperiaon(request);
    }
    void Run() { // requests are served, then the nodes step
        loader.Run(5);
        Step(0);
    }
};

}

TEST_CASE("what shows a node follows it and goes back with it") {
    Knights knights;
    Walker& node = knights.Add({1, 2, 3});
    knights.Ask(node);
    knights.Ask(node); // instead
    CHECK(!node.IsLoadComplete());
    knights.Run();
    REQUIRE(node.IsObjected());
    CHECK(knights.loaded == 1);
    AInstanceAble& knight = *node.GetObjectAble();
    CHECK(knight.GetPosition() == Vector3{1, 2, 3});

    node.SetVisible(false);
    node.SetPosition({4, 2, 3});
    node.SetScale({2, 2, 2});
    knights.Step(0);
    CHECK(knight.GetPosition() == Vector3{-9000, -9000, -9000});
    node.SetVisible(true);
    knights.Step(0);
    CHECK(knight.GetPosition() == Vector3{4, 2, 3});
    CHECK(knight.GetScale() == Vector3{2, 2, 2});

    node.SetRenderLayer(5);
    CHECK(knight.GetLayer() == 5);
    node.SetRenderLayer(-1);
    CHECK(knight.GetLayer() == 0);

    node.SetPhysicCtl(true);
    node.SetColliderAble<BoxCollider>(true, true);
    REQUIRE(knight.GetBehaviour<CharacterController>());
    CHECK(!knight.GetBehaviour<CharacterController>()->isTrigger);
    CHECK(knight.GetBehaviour<BoxCollider>()->isTrigger);

    node.SetDestroy();
    knights.Step(0);
    CHECK(knight.IsRecyled());
    CHECK(!knight.GetBehaviour<CharacterController>()->IsEnabled());
}

TEST_CASE("nothing is made to show the dead") {
    Knights knights;
    Walker &dead = knights.Add({}), &freed = knights.Add({});
    knights.Ask(dead);
    knights.Ask(freed);
    dead.SetKilled(true);
    freed.SetDestroy();
    knights.Run();
    CHECK(!dead.IsObjected());
    CHECK(knights.loaded == 0);

    AInstanceAble& late = Scenes::Active().Add("late").Add<AInstanceAble>();
    Ref<AInstanceAble> shown = &late;
    dead.SetDestroy();
    dead.SetObjectAble(&late);
    knights.loader.Run(1);
    CHECK(!shown);
}

TEST_CASE("the shadow of a node lies on the ground below it") {
    Knights knights;
    Walker& node = knights.Add({});
    knights.Ask(node);
    knights.Run();
    auto height = [&] { return knights.Step(0), node.GetObjectAble()->GetFloat("_GroundHeight"); };
    node.SetTerrain({0, 2, 0});
    CHECK(height() == 0); // nobody draws shadows
    Passes passes;
    passes.Awake();
    CHECK(height() == 2);
    passes.OnDestroy();
}
