/*
 * Checks how agent tree variables hold on to objects and to each other: what they destroy and
 * when, what a reset does with bindings, defaults and flags, how the factory recycles them, and
 * how trees find owners, modules, structures and nodes. The tests share the one AgentTreeManager
 * through trees. Probe counts how often it is told to destroy itself, while Engine::Step and
 * DestroyDue let pending destruction take place.
 */
#include "MakeVariable.h"

#include "agenttree/AgentTreeManager.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneText.h"

using namespace morvane;
using namespace morvane::AT;

namespace {
class Probe : public NamedObject {
    TYPE(Probe, NamedObject)
public:
    int destroyed = 0;
    std::function<void()> onDestroy;
    // Only counts the call and leaves the object alive. A test can therefore see repeated calls,
    // and has to remove the probe itself with DestroyNow.
    void Destroy() override {
        ++destroyed;
        if (onDestroy) onDestroy();
    }
};
REGISTER(Probe)
class Opener : public Component {
    TYPE(Opener, Component)
};
REGISTER(Opener)

AgentTreeManager& trees = AgentTreeManager::getInstance();

uint16_t Flags(EFlag flags) { return static_cast<uint16_t>(flags); }
std::shared_ptr<AgentTreeCoreData> Parse(const std::string& text) {
    auto data = std::make_shared<AgentTreeCoreData>();
    REQUIRE_EQ(FromJson(text, *data), "");
    return data;
}
}

TEST_CASE("Variables destroy the objects that they own") {
    Ref<Probe> texture = Create<Probe>(), placed = Create<Probe>();
    VariableObject object = Ref<EngineObject>(texture), instance = Ref<EngineObject>(placed);
    object.flags = instance.flags = Flags(EFlag::AutoDestroy);
    instance.type = EObjType::Instance;
    // The variable lets go of a plain object at once, but the object is destroyed with a delay: it
    // survives 0.06 s and is gone after 0.12 s. The instance keeps its value, and its object
    // outlives both steps.
    object.Destroy();
    instance.Destroy();
    CHECK(object.isNull());
    CHECK_FALSE(instance.isNull());
    Engine::Step(0.06);
    CHECK(texture);
    Engine::Step(0.06);
    CHECK_FALSE(texture);
    CHECK(placed);

    SceneObject& door = Scenes::Active().Add("door");
    VariableObject hero = Ref<EngineObject>(&door);
    // The transform is looked up only for type Instance; before that, even a scene object gives
    // none.
    CHECK_EQ(hero.pTransform(), nullptr);
    hero.type = EObjType::Instance;
    CHECK_EQ(hero.pTransform(), &door.GetTransform());
    CHECK_EQ(hero.render(), nullptr);
    door.Add<MeshRenderer>();
    CHECK_EQ(hero.render(), door.Get<Renderer>());
    CHECK_EQ(hero.pAnimator(), nullptr);
    door.Add<Animator>();
    // The search that failed before the Animator was added is remembered until Reset. The Renderer
    // above was found without one.
    CHECK_EQ(hero.pAnimator(), nullptr);
    // Reset takes the value from mValueDef, so without this hero would lose the door.
    hero.mValueDef = &door;
    hero.Reset();
    CHECK_EQ(hero.pAnimator(), door.Get<Animator>());

    VariableScriptRef script = Ref<Component>(&door.Add<Opener>());
    script.hashCode = 5;
    script.Destroy(); // borrowed
    CHECK_EQ(script.ToObject<Opener>(), door.Get<Opener>());
    script.flags = Flags(EFlag::AutoDestroy);
    // A component goes at once, without a step of the engine, and the hash is cleared with it.
    script.Destroy();
    CHECK_EQ(door.Get<Opener>(), nullptr);
    CHECK_EQ(script.hashCode, 0);

    VariableObjectList list = std::make_shared<std::vector<Ref<EngineObject>>>();
    list.type = EObjType::Instance;
    instance.flags = 0;
    list.AddToList(&instance);
    list.AddToList(&object); // of another type
    list.AddToList(&instance);
    // The instance counts twice, since duplicates are kept; only the entry of another type is
    // refused.
    CHECK_EQ(list.GetList().count, 2);
    list.Destroy();
    CHECK_EQ(list.GetList().count, 0);
    Engine::Step(0.2);
    CHECK_FALSE(placed);
    CHECK_EQ(instance.CompareTo(&instance), 0); // a destroyed object equals null
    VariableObject none;
    none.type = EObjType::Instance;
    CHECK_EQ(instance.CompareTo(&none), 0);
    CHECK(instance.isNull());
}

TEST_CASE("User data is destroyed by the variable that owns it") {
    Probe* probe = Create<Probe>();
    VariableUser borrowed = UserData(probe), owner = UserData(probe);
    owner.bAutoDestroy = true;
    borrowed.Destroy();
    CHECK_EQ(borrowed.mValue.As<Probe>(), probe);
    owner.Destroy();
    CHECK(owner.isNull());
    CHECK_EQ(probe->destroyed, 1);

    owner.mValue = probe;
    owner.flags = Flags(EFlag::Locked); // Locked preserves numbers but not objects
    owner.Reset();
    CHECK(owner.isNull());
    CHECK_EQ(probe->destroyed, 2);
    owner.mValue = probe;
    // Const holds off both Reset and Destroy, so the count stays at 2 and the value stays in
    // place.
    owner.flags = Flags(EFlag::Const | EFlag::Locked);
    owner.Reset();
    owner.Destroy();
    CHECK_EQ(probe->destroyed, 2);
    CHECK_FALSE(owner.isNull());

    VariableUserList list = std::make_shared<std::vector<UserData>>();
    list.AddToList(&owner);
    list.AddToList(&owner);
    CHECK_EQ(list.IndexofList(&owner), 0);
    // The list holds the same probe twice and destroys it once per entry, so the count goes from 2
    // to 4.
    list.Destroy();
    CHECK_EQ(probe->destroyed, 4);
    CHECK_EQ(list.GetList().count, 0);
    DestroyNow(probe);
    DestroyDue();
}

TEST_CASE("User data may unload the tree that destroys it") {
    Ref<Probe> probe = Create<Probe>();
    AgentTree* tree = trees.LoadAT(Parse(R"({"bEnable": true,
        "Locals": {"varVariableUser": [{"GUID": 1, "bAutoDestroy": true}]}, "vNodes": [{"GUID": 2}],
        "Tasks": [{"type": 3, "EnterNode": {"EnterType": 5, "CustomID": 1, "Param": {"guid": 1}, "ActionGUID": 2}}]})"));
    // The first event puts the probe into variable 1. The second has no parameter, so the variable
    // is cleared and destroys the probe, whose callback unloads the tree in the middle of its own
    // event. That event still counts as executed, and the third finds no tree.
    probe->onDestroy = [&] { trees.UnloadAT(tree); };
    CHECK(AgentTreeManager::Execute(5, 1, probe.Get()));
    CHECK_EQ(probe->destroyed, 0);
    CHECK(AgentTreeManager::Execute(5, 1));
    CHECK_EQ(probe->destroyed, 1);
    CHECK_FALSE(AgentTreeManager::Execute(5, 1));
    trees.Update(0);
    DestroyNow(probe.Get());
    DestroyDue();
}

TEST_CASE("A bound variable takes the other value when it is reset or filled") {
    AgentTree* tree = trees.LoadAT(Parse(R"({"bEnable": true, "Locals": {
        "varVariableInt": [{"GUID": 1, "mValueDef": 5}, {"GUID": 2, "mValueDef": 6, "bindVarGuid": 1},
            {"GUID": 3, "mValueDef": 7, "bindVarGuid": 3}, {"GUID": 4, "mValueDef": 8, "bindVarGuid": 9}],
        "varVariableFloat": [{"GUID": 9, "mValueDef": 1.5}], "varVariableIntList": [{"GUID": 11}]}})"));
    auto at = [&](int guid) { return tree->GetVariable<VariableInt>(guid); };
    // Loading applies the variable's own default. The binding takes effect only with DoFill or
    // Reset.
    CHECK_EQ(at(2)->mValue, 6);
    at(1)->mValue = 50;
    at(2)->DoFill();
    CHECK_EQ(at(2)->mValue, 50);
    at(2)->mValue = 3; // nothing is written back
    CHECK_EQ(at(1)->mValue, 50);
    // Takes the 50 of variable 1 and not the variable's own default of 6.
    at(2)->Reset();
    CHECK_EQ(at(2)->mValue, 50);
    at(2)->flags = Flags(EFlag::Locked);
    // Variable 1 goes back to its default, but the locked variable 2 ignores its reset and keeps
    // 50.
    at(1)->Reset();
    at(2)->Reset();
    CHECK_EQ(at(2)->mValue, 50);
    CHECK_FALSE(at(3)->pBindVariable); // to itself
    CHECK_FALSE(at(4)->pBindVariable); // to another kind
    CHECK_EQ(tree->GetVariable<VariableInt>(9), nullptr);
    CHECK_FALSE(tree->GetVariable(11)->isNull()); // stored lists are empty, not null
    // New GUIDs start above 5000. The counter has to start afresh for each test, as the next one
    // expects 5001 too.
    CHECK_EQ(AgentTreeManager::AutoGUID(), 5001);
}

TEST_CASE("The factory reuses variables in order and gives them new GUIDs") {
    VariableFactory& factory = trees.GetVariableFactory();
    int made = 0;
    VariableFactory::OnNewVariable = [&](Variable&) { ++made; };
    auto source = factory.NewVariableByType(EVariableType::Int, 0);
    CHECK_EQ(source->GUID, 5001);
    auto bound = factory.NewVariableByType(EVariableType::Int, 7);
    CHECK_EQ(bound->GUID, 7);
    bound->pBindVariable = source.get();
    static_cast<VariableInt&>(*source).mValue = 9;
    Variable* first = source.get();
    factory.Recycel(std::move(source));
    // Recycling cuts the binding, so DoFill must not fetch the 9 from the recycled variable.
    bound->DoFill(); // no longer bound to it
    CHECK_EQ(static_cast<VariableInt&>(*bound).mValue, 0);
    for (int i = 0; i < 40; ++i) factory.Recycel(factory.NewVariableByType(EVariableType::Int, 1, true));
    auto reused = factory.NewVariableByType(EVariableType::Int, 0);
    // What was recycled first is handed out first, ahead of the 40 that followed, and it still has
    // its old value. Callers must not count on 0.
    CHECK_EQ(reused.get(), first);
    CHECK_EQ(static_cast<VariableInt&>(*reused).mValue, 9);
    CHECK_EQ(factory.NewVariableByType(EVariableType::Null, 0), nullptr);
    // One source, one bound, 40 in the loop and one reused make 43. Reuse is reported as well, the
    // refused Null is not.
    CHECK_EQ(made, 43);
    // The callback refers to the local counter, so it must not outlive this test.
    VariableFactory::OnNewVariable = nullptr;

    VariableSerializes stored;
    stored.varVariableInt.emplace_back(5).GUID = 3;
    // With true the clones keep the stored GUIDs, with false they draw new ones.
    CHECK_EQ(stored.CloneNew(true)[0]->GUID, 3);
    auto clones = stored.CloneNew(false);
    CHECK(clones[0]->GUID > 5000);
    CHECK_EQ(ValueText(*clones[0]), "5");

    CHECK_EQ(factory.GetGlobalVariable<VariableFloat>(1, false), nullptr);
    auto* global = factory.GetGlobalVariable<VariableFloat>(1, true);
    REQUIRE(global);
    // A global GUID belongs to one type. Asking for it as another gives null, even when creation
    // is allowed.
    CHECK_EQ(factory.GetGlobalVariable<VariableInt>(1, true), nullptr);
    AgentTree* tree = trees.LoadAT(Parse(R"({"bEnable": true})"));
    // The tree has no variable 1 of its own, so the lookup goes on to the global one. The callback
    // below can supply further variables in the same way.
    CHECK_EQ(tree->GetVariable(1), global);
    VariableInt provided;
    tree->onGetVariable = [&](int guid) { return guid == 2 ? &provided : nullptr; };
    CHECK_EQ(tree->GetVariable<VariableInt>(2), &provided);
    CHECK_EQ(tree->GetVariable<VariableFloat>(2), nullptr);
}

TEST_CASE("Owners and modules are found by their class and base classes") {
    Ref<Probe> owner = Create<Probe>(), module = Create<Probe>();
    AgentTree* tree = trees.LoadAT(Parse(R"({"bEnable": true})"));
    int own = trees.GetClassHashCode(Probe::type), base = trees.GetClassHashCode(NamedObject::type);
    trees.RegisterClass(module.Get());
    trees.RegisterClass(owner.Get()); // the first registration wins
    CHECK_EQ(trees.FindUserClass(own, tree), module.Get());
    // A registered module is not found by its base class. An owner, added next, is found by both
    // and goes before the module.
    CHECK_EQ(trees.FindUserClass(base, tree), nullptr);
    tree->AddOwnerClass(owner.Get());
    CHECK_EQ(trees.FindUserClass(own, tree), owner.Get());
    CHECK_EQ(trees.FindUserClass(base, tree), owner.Get());
    CHECK_EQ(trees.FindUserClass(trees.GetClassHashCode(Opener::type), tree), nullptr);
    // Once the owner is destroyed, the lookup falls back to the module.
    DestroyNow(owner.Get());
    CHECK_EQ(trees.FindUserClass(own, tree), module.Get());
    trees.UnRegisterClass(module.Get());
    CHECK_EQ(trees.FindUserClass(own, tree), nullptr);

    // Script modules may assign their own class hashes, even with a cycle of parents.
    struct Numbers : Tracked, AgentTreeDoActionCallback {
        bool OnAction(AgentTreeTask*, ActionNode*, int) override { return true; }
        int GetClassHashCode(const TypeInfo& type) override { return &type == &Probe::type ? 1 : 0; }
        // Gives the cycle 1, 2, 3, 1. The walk from Probe's hash 1 must reach 3 and still come to
        // an end.
        int GetParentHashCode(int hash) override { return hash % 3 + 1; }
    } numbers;
    trees.Register(&numbers);
    tree->AddOwnerClass(module.Get());
    CHECK_EQ(tree->GetOwnerClass(3), module.Get());
    DestroyNow(module.Get());
    DestroyDue();
}

TEST_CASE("Trees load from assets and nodes can be copied") {
    DataAsset* asset = nullptr;
    std::string text = R"({"type": "AgentTreeData", "Data": {"bEnable": true, "vNodes": [
        {"GUID": 1, "strName": "a", "inArgvs": [{"guid": 5}], "actionType": 9, "condition": {"portals": [{}]}}],
        "vATApis": [{"GUID": 2, "excudeType": 3}], "Locals": {"varVariableInt": [{"GUID": 5}]},
        "StructDatas": [{"structName": "group", "variables": [5, 6]}]}})";
    REQUIRE_EQ(ReadDataAsset(text, asset), "");
    AgentTree* tree = trees.LoadAT(As<AAgentTreeData>(asset));
    REQUIRE(tree);
    // Member 6 does not exist, so it is dropped instead of being listed as null.
    CHECK_EQ(tree->GetStruct("group").members, std::vector<Variable*>{tree->GetVariable(5)});
    CHECK(tree->GetStruct("other").members.empty());

    auto& node = static_cast<ActionNode&>(*tree->GetExcudeNode(1));
    ActionNode copy, fromFunction;
    copy.Copy(node, false);
    CHECK_EQ(copy.GUID, 0);
    CHECK_EQ(copy.strName, "a");
    CHECK_EQ(copy.actionType, 9);
    CHECK_EQ(copy.GetInVariable(0), tree->GetVariable(5));
    CHECK_EQ(copy.condition->portals.size(), 1);
    // A function has no action type, so that stays 0, while true takes over the GUID.
    fromFunction.Copy(*tree->GetExcudeNode(2), true);
    CHECK_EQ(fromFunction.GUID, 2);
    CHECK_EQ(fromFunction.actionType, 0);

    trees.UnloadAT(tree);
    DestroyNow(asset);
    DestroyDue();
}
