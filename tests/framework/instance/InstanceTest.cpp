/*
 * Drives AInstanceAble and its companion components through small scenes built in code, then
 * checks the transforms, layers, contacts and lookups that result. Some objects are added
 * inactive, so that fields and children are set up before activation makes the components act on
 * them. Time passes through Engine::Step or stage.Run. Roots, named transforms and the main
 * framework are reached through static functions, so what one component registers is visible to
 * code that holds no reference to it.
 */
#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneText.h"
#include "framework/instance/ACameraSlots.h"
#include "framework/instance/AObstacleObject.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/instance/ATransformRef.h"
#include "framework/instance/GlobalDef.h"
#include "Stage.h"

namespace morvane {

TEST_CASE("instances: hiding moves them far away") {
    AInstanceAble& able = Scenes::Active().Add("able").Add<AInstanceAble>();
    CHECK(!able.IsRecyled());
    able.SetPosition({1, 2, 3});
    able.SetUnActive();
    CHECK(able.GetPosition() == Vector3{-9000, -9000, -9000});
    able.SetPosition({1, 2, 3});
    able.SetUnActive(); // it is hidden already
    CHECK(able.GetPosition() == Vector3{1, 2, 3});
    able.SetActive();
    // Showing puts the object at the origin, not back at {1, 2, 3}, so a caller has to place it
    // after SetActive.
    CHECK(able.GetPosition() == Vector3());
    CHECK(able.IsActiveAndEnabled());
    // The length of the vector does not matter: {0, 0, 2} gives the unit direction {0, 0, 1},
    // apart from rounding in the rotation.
    able.SetUp({0, 0, 2});
    CHECK(Distance(able.GetUp(), {0, 0, 1}) < 1e-6f);
}

TEST_CASE("instances: ResetLayer restores the original layer") {
    SceneObject& object = Scenes::Active().Add("able", false);
    SceneObject &child = object.AddChild("child"), &other = object.AddChild("other");
    other.layer = 3;
    AInstanceAble& able = object.Add<AInstanceAble>();
    object.SetActive(true); // on layer 0
    able.SetRenderLayer(5);
    able.SetRenderLayer(6);
    // A negative layer is ignored, so 6 stays in force.
    able.SetRenderLayer(-1);
    CHECK(able.GetLayer() == 6);
    CHECK(child.layer == 6);
    CHECK(other.layer == 6);
    // Each object returns to the layer it had before the first change, not to the previous one:
    // the root goes from 6 to 0, skipping 5, and "other" to its own 3.
    able.ResetLayer();
    CHECK(able.GetLayer() == 0);
    CHECK(child.layer == 0);
    CHECK(other.layer == 3);
    able.SetRenderLayer(5);
    // Choosing the root's original layer counts as a reset for the children too; otherwise "other"
    // would end up on 0 instead of 3.
    able.SetRenderLayer(0);
    CHECK(other.layer == 3);
    able.allowChangeLayer = false;
    able.SetRenderLayer(5);
    CHECK(able.GetLayer() == 0);
    able.allowChangeLayer = true;
    able.SetRenderLayer(GlobalDef::PhysicLayer());
    // An instance on the physics layer stays there: a later change to 5 has no effect although
    // changes are allowed.
    able.SetRenderLayer(5);
    CHECK(able.GetLayer() == GlobalDef::PhysicLayer());
}

TEST_CASE("instances: DelayDestroy recycles after the delay") {
    Stage stage;
    ARootsHandler& roots = Scenes::Active().Add("Roots").Add<ARootsHandler>();
    AInstanceAble& crate = *stage.Spawn();
    SceneObject& hand = Scenes::Active().Add("hand");
    crate.SetParent(&hand.GetTransform());
    // Starting the delay moves the crate from the hand to the actors root at once, so destroying
    // the hand cannot take the waiting crate with it.
    crate.DelayDestroy(0.5f);
    CHECK(crate.GetParent() == ARootsHandler::ActorsRoot()); // its old parent may be destroyed first
    CHECK(crate.GetParent()->Parent() == &roots.GetTransform());
    stage.Run(4);
    CHECK(!crate.IsRecyled());
    stage.Run(2);
    CHECK(crate.IsRecyled());
    // On an instance that is already recycled this must do nothing. If it started a countdown, the
    // next user of the pooled crate would lose it during Run(10), which is longer than the delay
    // took above.
    crate.DelayDestroy(0.5f);
    CHECK(crate.GetParent() == FileSystemUtil::PoolRoot());
    REQUIRE(stage.Spawn() == &crate);
    stage.Run(10);
    CHECK(!crate.IsRecyled());
}

TEST_CASE("instances: every instance component of an object is stepped") {
    Stage stage;
    AInstanceAble& crate = *stage.Spawn();
    // A Ref tests as null once its target is destroyed, so it can still be checked after the
    // delay, when a plain reference would dangle.
    const Ref<AInstanceAble> second = &crate.Owner().Add<AInstanceAble>();
    second->DelayDestroy(0.5f);
    stage.Run(10);
    CHECK(!second);
}

TEST_CASE("instances: component lookups are cached") {
    AInstanceAble& able = Scenes::Active().Add("able").Add<AInstanceAble>();
    CHECK(!able.GetBehaviour<BoxCollider>());
    // GetBehaviour has stored "none" for this type, so AddBehaviour returns null instead of adding
    // a collider. MeshFilter below is first asked for through AddBehaviour and is therefore
    // created.
    CHECK(!able.AddBehaviour<BoxCollider>()); // the failed lookup is cached
    auto* filter = able.AddBehaviour<MeshFilter>();
    REQUIRE(filter);
    CHECK(able.AddBehaviour<MeshFilter>() == filter);
    CHECK(able.GetBehaviour<MeshFilter>() == filter);
    able.EnableBehaviour<MeshFilter>(false);
    CHECK(!filter->IsEnabled());
    // The argument picks the class to add or find, the template parameter the type it is returned
    // as. If the two do not fit, as with a MeshRenderer asked for as a Collider, the result is
    // null.
    CHECK(able.AddBehaviour<Renderer>(&MeshRenderer::type));
    CHECK(able.GetComponent<Renderer>(MeshRenderer::type));
    CHECK(!able.GetComponent<Collider>(MeshRenderer::type));
    CHECK(!able.AddBehaviour<Renderer>(&ACameraSlots::type));
}

TEST_CASE("instances: trigger contacts are passed to listeners") {
    InstanceListener listener;
    log::Capture log;
    AInstanceAble& mine = Scenes::Active().Add("mine").Add<AInstanceAble>();
    mine.Owner().Add<BoxCollider>().isTrigger = true;
    mine.RegisterCallback(&listener);
    SceneObject& wolf = Scenes::Active().Add("wolf");
    wolf.Add<BoxCollider>();
    // Both boxes lie at the origin, so the first step reports an enter and the second a stay.
    // Moving the wolf 9 units away makes the third report the exit.
    Engine::Step(theClock.fixedDeltaTime);
    Engine::Step(theClock.fixedDeltaTime);
    wolf.GetTransform().SetPosition({9, 0, 0});
    Engine::Step(theClock.fixedDeltaTime);
    mine.RealDestroy();
    Engine::Step(0);
    CHECK(listener.heard == "45613");
    CHECK(log.Text() == "OnTriggerEnter:wolf\nOnTriggerStay:wolf\nOnTriggerExit:wolf\n");
}

TEST_CASE("instances: render bounds enclose all meshes") {
    Stage stage;
    AInstanceAble& crate = *stage.Spawn();
    crate.SetPosition({5000, 0, 0});
    // Bounds are in world space: the mesh is one unit wide and high and flat in z, so at x = 5000
    // it ends at {5001, 1, 0}. An instance without meshes gives default bounds.
    CHECK(crate.GetRenderBounds().Min() == Vector3{5000, 0, 0});
    CHECK(crate.GetRenderBounds().Max() == Vector3{5001, 1, 0});
    CHECK(Scenes::Active().Add("able").Add<AInstanceAble>().GetRenderBounds() == engine::Bounds());
}

TEST_CASE("roots: those that are not authored are created") {
    SceneObject* authored = nullptr;
    REQUIRE(ReadPrefab(R"({"name": "Roots", "components": [{"type": "ARootsHandler", "themeRoot": "Roots/theme",
        "actorTypeRoots": [null, "Roots/monsters", null]}], "children": [{"name": "theme"}, {"name": "monsters"}]})",
                authored) == "");
    // Reading the prefab registers nothing; the roots become available through its clone, which
    // moves to the persistent scene and refers to its own children, so the prefab can be
    // destroyed.
    CHECK(!ARootsHandler::ActorsRoot());
    SceneObject& roots = authored->Clone();
    DestroyNow(authored);
    CHECK(roots.GetScene() == &Scenes::Persistent());
    CHECK(ARootsHandler::ThemeRoot() == &roots.Find("theme")->GetTransform());
    CHECK(ARootsHandler::ScenesRoot() == &roots.Find("SceneRoots")->GetTransform());
    CHECK(ARootsHandler::ActorTypeRoots().size() == 3);
    CHECK(ARootsHandler::FindActorRoot(1) == &roots.Find("monsters")->GetTransform());
    // Entry 2 is null in the prefab, so a root named after its index is created under
    // ActorSystems. Entry 1 keeps the authored "monsters".
    CHECK(ARootsHandler::FindActorRoot(2) == &roots.Find("ActorSystems/2s")->GetTransform());
    for (int none : {-1, 3}) CHECK(!ARootsHandler::FindActorRoot(none));
    for (const char* name : {"Roots", "ActorSystems", "0s", "monsters", "Particles", "SceneRoots", "theme"})
        CHECK(DyncmicTransformCollects::FindTransformByName(name));
    DestroyNow(&roots);
    CHECK(!ARootsHandler::ActorsRoot());
}

TEST_CASE("named transforms: are found by name and number and can be hidden") {
    using Places = DyncmicTransformCollects;
    auto& door = Scenes::Active().Add("door", false).Add<ATransformRef>();
    door.GUID = 7;
    CHECK(!Places::FindTransformByName("door"));
    door.Owner().SetActive(true);
    CHECK(Places::FindTransformByName("door") == &door.GetTransform());
    CHECK(Places::FindTransformByGUID(7) == &door.GetTransform());
    CHECK(!Places::FindTransformByGUID(0));
    CHECK(!Places::FindNode("").transform);

    // With true as the last argument, hiding moves the node away and leaves it active; with false
    // it deactivates the object.
    Places::ActiveNodeByName("door", false, true);
    CHECK(door.GetTransform().LocalPosition() == Vector3{-9000, -9000, -9000});
    Places::ActiveNodeByGUID(7, true, true);
    CHECK(door.GetTransform().LocalPosition() == Vector3());
    Places::ActiveNodeByName("door", false, false);
    CHECK(!door.Owner().IsActiveSelf());
    Places::ActiveNodeByName("door", true, false);
    auto& renderer = door.Owner().Add<MeshRenderer>();
    door.refRenderer = &renderer;
    door.RefreshRef();
    // With a renderer assigned, the same call disables that renderer and leaves the position
    // alone.
    Places::ActiveNodeByName("door", false, true);
    CHECK(!renderer.IsEnabled());
    CHECK(door.GetTransform().LocalPosition() == Vector3());

    auto& other = Scenes::Active().Add("other").Add<ATransformRef>();
    // A symbol replaces the object's name as the lookup key, and the latest registration of a key
    // wins, so "door" now leads to "other".
    other.strSymbole = "door";
    other.RefreshRef();
    CHECK(Places::FindTransformByName("door") == &other.GetTransform());
    // The door's removal must leave the name alone, since that now belongs to "other", but has to
    // drop its number 7.
    DestroyNow(&door.Owner());
    CHECK(Places::FindTransformByName("door") == &other.GetTransform());
    CHECK(!Places::FindTransformByGUID(7));

    auto& views = Scenes::Active().Add("views").Add<ACameraSlots>();
    views.slots = {{{}, {}, 0, 0}, {{1, 2, 3}, {}, 60, 0}};
    views.defaultIndex = 1;
    CHECK(views.GetDefault().IsValid());
    // Slot 0 exists but is all zeros, which does not count as valid. Indexes -1 and 2 lie outside
    // the two slots and also yield an invalid slot.
    for (int none : {-1, 0, 2}) CHECK(!views.GetSlot(none).IsValid());
}

namespace {
// Records obstacle calls as text: "+x/corners" for an addition, with x cut to a whole number, and
// "-key" for a removal. Keys count up from 1.
class FencedGame : public SmallFramework {
    TYPE(FencedGame, SmallFramework)
public:
    std::string heard;
    int64_t key = 0;
    int64_t OnAddStaticObstacle(Vector3 position, const std::vector<Vector3>& corners) override {
        heard += "+" + std::to_string(static_cast<int>(position.x)) + "/" + std::to_string(corners.size());
        return ++key;
    }
    void OnRemoveStaticObstacle(int64_t removed) override { heard += "-" + std::to_string(removed); }
};
REGISTER(FencedGame)
}

TEST_CASE("obstacles: are registered while they are enabled") {
    auto* game = ModuleManager::getInstance().RegisterModule<FencedGame>();
    ModuleManager::mainFramework(game);
    SceneObject& rock = Scenes::Active().Add("rock", false);
    auto& obstacle = rock.Add<AObstacleObject>();
    obstacle.vVertces.resize(3);
    rock.SetActive(true);
    rock.GetTransform().SetPosition({4, 0, 0});
    obstacle.SetEnabled(false);
    obstacle.SetEnabled(true);
    // Activation adds the rock at x = 0 with 3 corners under key 1. The move alone reports
    // nothing; disabling removes key 1, and enabling adds the rock again at x = 4.
    CHECK(game->heard == "+0/3-1+4/3");
    ModuleManager::mainFramework(nullptr);
    // With no main framework set, destroying the enabled obstacle reports no removal, so the text
    // stays as it was.
    DestroyNow(&rock);
    CHECK(game->heard == "+0/3-1+4/3");
}

}
