/*
 * Checks that a node of the world and the pooled instance that displays it stay in step. A Theatre
 * joins the world of a Crowd to the engine frames of a Loader: Ask() requests an instance of one
 * prefab for a node, and Play() advances both sides until the request's callbacks hand the
 * instance over. State set on the node before that is applied on arrival. A freed node gives its
 * instance back to the pool, whose balance the tests compare with what the nodes hold.
 */
#include "Crowd.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/render/Renderer.h"
#include "framework/instance/AURPPostWorker.h"
#include "framework/instance/InstancePools.h"
#include "framework/module/BaseConfig.h"
#include "Loader.h"

using namespace morvane;

namespace {
// An instance that records whether it is frozen.
class Doll : public AInstanceAble {
    TYPE(Doll, AInstanceAble)
public:
    bool isFrozen = false;
    void OnFreezed(bool bFreezed) override { isFrozen = bFreezed; }
};
REGISTER(Doll)

// A battle whose nodes are displayed by dolls.
class Theatre : public Loader, public Crowd {
public:
    SceneObject& original = SceneObject::NewPrefab("doll");
    int loaded = 0;

    Theatre() {
        Write("Assets/Note.txt", "nothing else to load");
        Start(false);
        original.Add<Doll>();
        original.Add<MeshRenderer>().SetSharedMaterial(&Material::Make("wood"));
    }
    ~Theatre() {
        // The nodes give their instances back while the prefab they were made from still exists.
        world.Clear();
        DestroyNow(&original);
    }

    InstanceOperiaon* Ask(AWorldNode& node) {
        // The callbacks are in place before the node gets the request; the instance itself arrives
        // during a later Run().
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance(&original, false);
        request->OnSign = {&node, &AWorldNode::OnSpawnSign};
        request->OnCallback = {&node, &AWorldNode::OnSpawnCallback};
        node.SetInstanceOperiaon(request);
        return request;
    }
    void Play(int frames = 1) {
        for (; frames > 0; --frames) {
            // The world goes first, so the engine frame works with what the nodes have just
            // changed. A time of 0 lets no delay run out.
            Crowd::Step(0);
            Run(1);
        }
    }
    void OnWorldNodeStatus(AWorldNode*, EWorldNodeStatus status, const UserData&) override {
        loaded += status == EWorldNodeStatus::Loaded;
    }
    InstancePools::Balance Dolls() { return InstancePools::Current()->GetBalance(); }
};

Element& AddElement(Theatre& theatre) { return *theatre.world.CreateNode<Element>(EActorType::Element, &row); }
}

TEST_CASE("shown: a late instance receives its node's state and loses it when reused") {
    Theatre theatre;
    Element& node = AddElement(theatre);
    theatre.Ask(node);
    // There is no instance to act on yet, so the node has to remember these settings until one
    // arrives.
    node.SetTransfrom({1, 2, 3}, {0, 90, 0}, {2, 2, 2});
    node.SetRenderLayer(7);
    node.SetPhysicCtl(true);
    node.SetColliderAble<BoxCollider>(true, true);
    node.Freezed(true);
    theatre.Crowd::Step(0); // there is no instance to receive the changes yet
    CHECK(!node.IsLoadComplete());
    CHECK(!node.FindBindSlot(""));

    theatre.Play(3);
    REQUIRE(node.IsObjected());
    Doll& doll = static_cast<Doll&>(*node.GetObjectAble());
    CHECK(node.IsLoadComplete());
    CHECK(theatre.loaded == 1);
    CHECK(node.FindBindSlot("any") == doll.GetTransorm());
    CHECK(doll.GetPosition() == Vector3{1, 2, 3});
    // A yaw of 90 degrees turns forward from z to x.
    CHECK(std::abs(doll.GetForward().x - 1) < 0.001f);
    CHECK(doll.GetScale() == Vector3{2, 2, 2});
    CHECK(doll.GetLayer() == 7);
    // With -1 the node has no layer of its own, and the instance goes back to 0.
    node.SetRenderLayer(-1);
    CHECK(doll.GetLayer() == 0);
    node.SetRenderLayer(5);
    CHECK(doll.GetLayer() == 5);
    CHECK(doll.isFrozen);
    REQUIRE(doll.GetComponent<CharacterController>());
    REQUIRE(doll.GetComponent<BoxCollider>());
    CHECK(doll.GetComponent<BoxCollider>()->isTrigger);
    node.SetPhysicCtl(false);
    // The component stays on the instance and is merely disabled, so the checks after reuse ask
    // for IsEnabled() and not for its absence.
    CHECK(!doll.GetComponent<CharacterController>()->IsEnabled());
    node.SetPhysicCtl(true);

    node.SetVisible(false);
    node.SetPosition({4, 0, 0});
    node.SetEulerAngle({});
    theatre.Play();
    // A hidden node parks its instance at a fixed place; the new position and rotation wait until
    // it is visible again.
    CHECK(doll.GetPosition() == BaseConfig::INVAILD_POS);
    CHECK(std::abs(doll.GetForward().x - 1) < 0.001f);
    node.SetVisible(true);
    theatre.Play();
    CHECK(doll.GetPosition() == Vector3{4, 0, 0});
    CHECK(doll.GetForward() == Vector3::Forward);

    node.SetDestroy();
    CHECK(node.IsObjected()); // until it is freed
    theatre.Play();
    CHECK(doll.IsRecyled());
    // The freeze has to end with the node, or the next user would start with a frozen instance.
    CHECK(!doll.isFrozen);

    Element& next = AddElement(theatre); // the same node, reused
    REQUIRE(&next == &node);
    CHECK(!next.IsLoadComplete());
    theatre.Ask(next);
    theatre.Play(3);
    // The pool hands out the same instance, so the checks below would reveal anything left over
    // from the first node.
    REQUIRE(next.GetObjectAble() == &doll);
    CHECK(doll.GetPosition() == Vector3());
    CHECK(doll.GetScale() == Vector3::One);
    CHECK(doll.GetLayer() == 0);
    CHECK(!doll.GetComponent<CharacterController>()->IsEnabled());
    CHECK(!doll.GetComponent<BoxCollider>()->IsEnabled());
}

TEST_CASE("shown: destroyed nodes and cancelled requests get no instance, but a dead node may be revived") {
    Theatre theatre;
    std::vector<Element*> nodes;
    for (int i = 0; i < 4; ++i) theatre.Ask(*nodes.emplace_back(&AddElement(theatre)));
    nodes[0]->SetKilled(true);
    nodes[1]->SetDestroy();
    nodes[2]->SetInstanceOperiaon(nullptr);
    // Only the engine runs here, not the world, so node 1 is destroyed but not yet freed when its
    // request comes up.
    theatre.Run(3);
    CHECK(theatre.Dolls().made == 2);
    CHECK(nodes[0]->IsObjected());
    CHECK(!nodes[2]->IsLoadComplete());
    CHECK(nodes[3]->IsObjected());

    nodes[2]->OnSpawnCallback({}); // there is nothing to show
    CHECK(nodes[2]->IsLoadComplete());
    // Nodes 0 and 3 were reported as loaded. The empty answer only ends the wait of node 2 and is
    // not reported.
    CHECK(theatre.loaded == 2);

    // The instance is recycled on its own and belongs to another node by the time this node is freed.
    AInstanceAble* doll = nodes[3]->GetObjectAble();
    doll->Destroy();
    CHECK(!nodes[3]->IsObjected());
    theatre.Ask(*nodes[2]);
    theatre.Play(3);
    REQUIRE(nodes[2]->GetObjectAble() == doll);
    // Node 3 once held this instance and must not recycle it now that node 2 has it.
    nodes[3]->SetDestroy();
    theatre.Play(2);
    CHECK(nodes[2]->GetObjectAble() == doll);
    CHECK(!doll->IsRecyled());
}

TEST_CASE("shown: no two nodes ever share an instance") {
    Theatre theatre;
    std::mt19937 random(5);
    auto any = [&](size_t count) { return random() % count; };
    Scenes::Define("Next", "[]");
    int most = 0;
    for (int frame = 0; frame < 2000; ++frame) {
        theatre.Ask(AddElement(theatre));
        World::Nodes nodes;
        // These raw pointers are used up before the Clear() and the step below, which free nodes.
        for (AWorldNode* node = theatre.world.GetRootNode(); node; node = node->GetNext()) nodes.push_back(node);
        for (int i = 0; i < 4; ++i) {
            AWorldNode& node = *nodes[any(nodes.size())];
            AInstanceAble* able = node.GetObjectAble();
            switch (any(10)) {
            case 0: node.SetVisible(!node.IsVisible()); break;
            case 1: node.Freezed(any(2)); break;
            case 2: node.SetPhysicCtl(any(2)); break;
            case 3: node.SetColliderAble<BoxCollider>(any(2)); break;
            case 4: node.SetKilled(any(2)); break;
            // The node may still wait for an earlier request or already show an instance, so it
            // can get a second answer.
            case 5: theatre.Ask(node); break;
            case 6: able ? able->Destroy() : node.SetObjectAble(nullptr); break;
            // Takes the instance away in two of three cases and otherwise sets the one the node
            // already has.
            case 7: node.SetObjectAble(any(3) ? nullptr : able); break;
            // Destroys the scene object directly instead of recycling the instance; the pool's
            // used count must still come out right.
            case 8: able&& any(2) ? DestroyNow(&able->Owner()) : node.SetDelayDestroy(0.1f); break;
            default: node.SetDestroy(); break;
            }
        }
        if (any(200) == 0) Scenes::Load("Next");
        if (any(200) == 0) theatre.world.Clear();
        theatre.Crowd::Step(0.1f);
        theatre.Run(1);

        std::vector<AInstanceAble*> shown;
        for (AWorldNode* node = theatre.world.GetRootNode(); node; node = node->GetNext())
            if (AInstanceAble* able = node->GetObjectAble()) {
                REQUIRE(!able->IsRecyled());
                REQUIRE(static_cast<Doll*>(able)->isFrozen == node->IsFreezed());
                auto* controller = able->GetComponent<CharacterController>();
                REQUIRE((controller && controller->IsEnabled()) == node->IsPhysicCtl());
                auto* collider = able->GetComponent<BoxCollider>();
                REQUIRE((collider && collider->IsEnabled()) == node->IsColliderAble());
                REQUIRE(std::ranges::count(shown, able) == 0);
                shown.push_back(able);
            }
        // An instance in use that no node holds would be a leak; one that is held but not in use
        // could be handed out twice.
        REQUIRE(theatre.Dolls().used == std::ssize(shown));
        most = std::max(most, static_cast<int>(shown.size()));
    }
    // Guards against a run with so few instances that the checks above had little to compare.
    CHECK(most > 5);
    theatre.world.Clear();
    CHECK(theatre.Dolls().used == 0);
}

namespace {
// Does nothing in its hooks. The test only needs one to be awake, as the nodes pass on the ground
// height from then on.
class Passes : public AURPPostWorker {
    TYPE(Passes, AURPPostWorker)
public:
    void Update(float) override {}
    void OnTogglePass(EPostPassType, bool) override {}
    void OnRegisterPostRenderPass(IBasePostPassRender*) override {}
    void OnUnRegisterPostRenderPass(IBasePostPassRender*) override {}
};
REGISTER(Passes)
}

TEST_CASE("shown: flat shadows lie on the ground below the node") {
    Theatre theatre;
    Element& node = AddElement(theatre);
    theatre.Ask(node);
    node.SetTerrain({0, 3, 0});
    theatre.Play(3);
    AInstanceAble& doll = *node.GetObjectAble();
    CHECK(doll.GetFloat("_GroundHeight") == 0); // the shadow pass is off
    std::unique_ptr<Passes> passes(Create<Passes>());
    passes->Awake();
    theatre.Play();
    CHECK(doll.GetFloat("_GroundHeight") == 3);
    // A marker that survives only as long as the node does not write the height again.
    doll.SetFloat("_GroundHeight", 9);
    node.SetTerrain({5, 3, 5}, FVector3::up); // the same height
    theatre.Play();
    CHECK(doll.GetFloat("_GroundHeight") == 9);
    node.SetTerrain({5, 4, 5});
    theatre.Play();
    CHECK(doll.GetFloat("_GroundHeight") == 4);
}
