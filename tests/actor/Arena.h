/*
 * Sets up a small running battle in a temporary folder and lets tests watch it from inside. Arena
 * writes a model, registers action data under the name its row refers to, and starts a SmallGame
 * with ArenaFramework. That framework creates SpyActors, which equip themselves with a SpyAgent,
 * so each spawned actor records its states, landings and buffs. Tests add states through Arena,
 * spawn, advance frames with Run or RunUntil, and read the records.
 */
#pragma once

#include "actionstate/ActionState.h"
#include "actionstate/ActionStateManager.h"
#include "actor/agent/ActorAgent.h"
#include "actor/attributes/BodyPartParameter.h"
#include "battle/actors/Fighter.h"
#include "battle/BattleFramework.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "PrintFixed.h"
#include "render/terrain/TerrainManager.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "world/World.h"

#include <doctest/doctest.h>

#include <functional>

namespace morvane {

using Type = EActionStateType;

// Records what it receives, and pretends to have buff effects.
class SpyAgent : public ActorAgent {
    TYPE(SpyAgent, ActorAgent)
public:
    std::string begun; // the names of the states, separated by blanks
    int landings = 0, revivals = 0;
    uint32_t effects = 0;
    std::vector<uint32_t> buffs;
    std::function<void(ActionState&)> onBegin, onEnd;
    std::function<void()> onLand;

    void AfterStateBegin(ActionState* state) override {
        // Noted before the base class runs, so a state that it begins in turn is listed after this
        // one.
        begun += (begun.empty() ? "" : " ") + state->GetCore()->name;
        ActorAgent::AfterStateBegin(state);
        // The hook is taken out before it is called, so it fires once. It may begin another state
        // without being called again, or install a new hook for the next begin.
        if (onBegin) std::exchange(onBegin, nullptr)(*state);
    }
    void AfterStateEnd(ActionState* state, float fade) override {
        ActorAgent::AfterStateEnd(state, fade);
        // Also fires once, after the base class has dealt with the end.
        if (onEnd) std::exchange(onEnd, nullptr)(*state);
    }
    void OnLand() override {
        ++landings;
        // Unlike onBegin and onEnd, this hook stays and is called at each landing.
        if (onLand) onLand();
    }
    void OnRevived() override { ++revivals; }

    bool IsBuffEffect(EBuffEffectBit effect) const override { return effects & EffectMask(effect); }
    bool IsBuffEffect(uint32_t bits) const override { return effects & bits; }
    bool EndBufferByEffectType(uint32_t bits, int, bool, uint32_t, int) override {
        // Clears the given bits and tells whether one of them was set. With effects 6 and bits 3,
        // effects becomes 4 and the result is 6 & 3 = 2, which is true.
        return std::exchange(effects, effects & ~bits) & bits;
    }
    BufferState* BeginBuffer(uint32_t id, uint32_t, AWorldNode*, const IBuffParam*) override {
        // Only the id is noted. No buffer is created, so callers get null, and `effects` does not
        // change.
        buffs.push_back(id);
        return nullptr;
    }
};

class SpyActor : public Fighter {
    TYPE(SpyActor, Fighter)
public:
    // Valid only once the actor has its agent, as it does when Spawn returns.
    SpyAgent& Spy() const { return *As<SpyAgent>(GetActorAgent()); }
    ActorParameter& Sheet() { return *GetActorParameter(); }
    ActorRuntimeParameter& Pools() { return Sheet().GetRuntimeParam(); }

protected:
    // Replaces the base class's choice of an agent, so the actor gets one that keeps records.
    void OnContextDataDirty() override { EquipActor(*this, Create<SpyAgent>()); }
};

class ArenaFramework : public BattleFramework {
    TYPE(ArenaFramework, BattleFramework)
public:
    std::string reports; // "kind:value/asked " for each change of a pool; a loss has a minus
    int popTexts = 0;

    AWorldNode* ExcudeWorldNodeMalloc(EActorType kind) override {
        // Projectiles stay real; any other kind of actor becomes a SpyActor, whatever was asked
        // for.
        return kind == EActorType::Projectile ? Base::ExcudeWorldNodeMalloc(kind) : Create<SpyActor>();
    }
    void OnActorAttrChange(Actor*, EAttrType type, int value, int asked, bool bPlus, const UserData&) override {
        // A loss of 5 where 8 were asked for adds ":-5/8 " after the index of the type. The blank
        // at the end belongs to each entry, so expected texts need it, too.
        reports += std::to_string(IndexOf(type)) + (bPlus ? ":" : ":-") + std::to_string(value) + "/" +
            std::to_string(asked) + " ";
    }
    void OnActorPopText(AWorldNode*, uint32_t, const UserData&) override { ++popTexts; }
    BodyPartParameter* OnCreateBodyPart(Actor*, IBodyPart*) override {
        BodyPartParameter* part = BodyPartParameter::Malloc();
        // The part starts at its maximum, since both rates get the same value.
        part->hp_rate = part->max_hp_rate = 3000;
        return part;
    }
};

inline REGISTER(SpyAgent)
inline REGISTER(SpyActor)
inline REGISTER(ArenaFramework)

// A running battle with one kind of actor. Add its states first, then spawn:
//
//     Arena arena;
//     arena.State("swing", Type::AttackGround, 0.5f).forbidMove = true;
//     SpyActor& hero = arena.Spawn();
//     arena.Run(30);
class Arena {
    // Declared first because the game's initializer already needs the folder. It is also destroyed
    // last, after the game that works in it.
    TempFolder folder;

public:
    static constexpr double Step = 0.0333; // seconds, as the logic counts a frame
    static constexpr const char* Model = "Assets/Hero.prefab";

    // Declared before the game, so it is in place while the game starts up.
    log::Capture log;
    ActorRow row;
    std::shared_ptr<ActionGraphData> data = std::make_shared<ActionGraphData>();
    SmallGame game;
    ArenaFramework& battle = game.Framework<ArenaFramework>();

    explicit Arena(const TypeInfo& framework = ArenaFramework::type)
        : game(folder / "game", WriteContent(), framework) {
        row.graph = "Hero";
        row.attributes.MaxHp = 100;
        ActionStateStanceDesc& stance = data->stance_desc.emplace_back();
        stance.stance_name = "default";
        stance.run_speed = 5;
        // State returns references into this vector, and they would dangle if it had to grow. Two
        // of the 64 places go to idle and run. A stance that a test adds itself has no such
        // reserve.
        stance.stance_action_state_core.reserve(64); // so that State's results stay valid
        State("idle", Type::Idle, 1, 0);
        State("run", Type::Run, 1, 0);
        // The manager gets the same shared data, not a copy, so states added later are part of the
        // graph that actors are spawned from.
        ActionStateManager::getInstance().AddActionGraph(row.graph, data);
    }

    // Adds a state to the last stance.
    ActionStateCore& State(const std::string& name, Type type, float duration, int16_t loop = 1, uint16_t tag = 0) {
        ActionStateCore& core = data->stance_desc.back().stance_action_state_core.emplace_back();
        core.id = ++lastId;
        core.name = name;
        core.type = type;
        core.duration = duration;
        core.loop = loop;
        core.tag = tag;
        return core;
    }
    // `next` holds keys: tag × 1000 + type.
    void Succeed(Type parent, ESucceedActionState when, std::initializer_list<uint32_t> next) {
        GSA_SucceedData& rule = data->succeed_action_state.emplace_back();
        rule.parent.eType = parent;
        // The entries are indexed by `when`, so the list is made just long enough and the last
        // entry is filled. For a value of 2 that makes three entries, with the first two left at
        // their defaults.
        rule.continues.resize(static_cast<size_t>(when) + 1);
        rule.continues.back().loop = -1;
        for (uint32_t key : next) rule.continues.back().items.push_back({key, 0});
    }
    static uint32_t Key(Type type, uint32_t tag = 0) { return ActionStateManager::BuildActionKey(type, tag); }

    // Returns after the actor's first frame, in which it begins to idle unless it waits for a model.
    SpyActor& Spawn(const FVector3& position = {}) {
        auto* actor = As<SpyActor>(battle.Spawn(row, position));
        Run(1);
        // Forgets the states begun during the first frame, so tests see only what they cause
        // themselves.
        actor->Spy().begun.clear();
        return *actor;
    }
    SpyActor& SpawnWithModel(const FVector3& position = {}) {
        // The row keeps the model, so actors spawned after this call get it as well, even through
        // Spawn.
        row.model = Model;
        SpyActor& actor = Spawn(position);
        RunUntil([&] { return actor.IsObjected(); });
        return actor;
    }

    void Run(int frames, float seconds = 1 / 30.0f) { game.Run(frames, seconds); }
    // Tests the condition before each frame, so 0 means that it already held. After 1000 frames
    // the test fails instead of hanging. The condition is evaluated once more at the end, so it
    // must not change anything.
    template<class Done> int RunUntil(Done done) { // returns the number of frames
        int frames = 0;
        for (; !done() && frames < 1000; ++frames) Run(1);
        REQUIRE(done());
        return frames;
    }

    SceneObject& AddSolid(const Vector3& position) {
        battle.AddGround();
        SceneObject& object = Scenes::Active().Add("solid");
        // The object is put on this layer, and a collider has to be added by the caller, as AddBox
        // does.
        object.layer = Layers::Index("PhysicLayer");
        object.GetTransform().SetPosition(position);
        return object;
    }
    void AddBox(const Vector3& center, const Vector3& size) { AddSolid(center).Add<BoxCollider>().SetSize(size); }

private:
    std::string WriteContent() {
        // Model is a path relative to the content folder returned below. The hand is turned by 90
        // degrees and scaled by 2, so the slot's offset of 1, 2, 3 ends up elsewhere if either is
        // left out.
        WriteFileOrThrow(folder / "content/" + Model, R"({"name": "hero",
            "components": [{"type": "ActionGraphBinder", "bodyParts": ["hero/horn"],
                            "Slots": [{"name": "hand", "transform": "hero/hand", "offset": [1, 2, 3]}]}],
            "children": [{"name": "hand", "position": [0.5, 1, 0], "rotation": [0, 90, 0], "scale": [2, 2, 2]},
                         {"name": "horn", "components": [{"type": "BodyPart"}]}]})");
        return folder / "content";
    }

    uint16_t lastId = 0;
};

// Converts the fixed-point position and returns a distance, so tests can compare positions with a
// tolerance.
inline double Gap(const FVector3& actual, const Vector3& expected) {
    return Distance(static_cast<Vector3>(actual), expected);
}

}
