/*
 * Starts a small battle in a temporary folder and gives tests the means to steer and watch it.
 * Skirmish writes the assets, starts a game with SkirmishFramework, reads the tables, registers an
 * action graph and begins the battle. Add then spawns Skirmishers, whose context hook equips them
 * with a recording book and a settable agent. While frames run, buffs and paid skills are logged
 * as text, and callbacks let a test step in at those moments. Changes to the template row reach
 * just the actors added afterwards.
 */
#pragma once

#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateManager.h"
#include "AddGraph.h"
#include "battle/actors/Fighter.h"
#include "battle/actors/SkillBook.h"
#include "battle/BattleFramework.h"
#include "battle/combat/actors/GameActorAgent.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "PrintFixed.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "world/World.h"

#include <doctest/doctest.h>

#include <functional>
#include <list>
#include <numeric>

namespace morvane {

// An agent whose follow target and last hits a test sets.
class SkirmishAgent : public GameActorAgent {
    TYPE(SkirmishAgent, GameActorAgent)
public:
    Ref<AWorldNode> leader;
    LockTargets lastHits;

    AWorldNode* GetFollowTarget() const override { return leader.Get(); }
    LockTargets* GetLastAttackHits() override { return &lastHits; }
};

// A book that records the skills that it pays for, and whose hooks a test sets.
class SkirmishBook : public SkillBook {
    TYPE(SkirmishBook, SkillBook)
public:
    std::string used; // their ids, each followed by a blank
    std::function<void(Skill&)> onUse;
    int answer = StartSkill;
    bool canInterrupt = true;

    bool CanInterrupt() const override { return canInterrupt; }
    // The id is logged before the base class does its work and the hook runs after it, so `onUse`
    // sees the state that the base class has left.
    void SetUsedCD(Skill* skill) override {
        used += std::to_string(skill->configId) + " ";
        SkillBook::SetUsedCD(skill);
        if (onUse) onUse(*skill);
    }
    // Lists the commands by `nGuid` in queue order, with a dash for an empty reference: 4 and 5
    // with an empty one between them give "4 - 5 ".
    std::string Queue() const {
        std::string ids;
        for (const Ref<Skill>& skill : GetCommands()) ids += (skill ? std::to_string(skill->nGuid) : "-") + " ";
        return ids;
    }

protected:
    int OnSkillActionBefore(Skill*, ActionState*) override { return answer; }
};

// The framework creates this fighter for whatever actor type is asked for. Its accessors
// dereference what they fetch, so the context hook must have run first. An agent that a test puts
// in later has to derive from SkirmishAgent, or the cast in Agent() no longer fits.
class Skirmisher : public Fighter {
    TYPE(Skirmisher, Fighter)
public:
    int externType = 0;

    int GetExternType() const override { return externType; }
    ActorParameter& Sheet() { return *GetActorParameter(); }
    ActorRuntimeParameter& Pools() { return Sheet().GetRuntimeParam(); }
    SkirmishAgent& Agent() const { return *As<SkirmishAgent>(GetActorAgent()); }
    SkirmishBook& Book() const { return *As<SkirmishBook>(GetSkill()); }
    FFloat Attack() { return Sheet().GetAttr(EAttrType::Attack); }
    // Needs a model that has arrived and has a renderer, so tests set `row.model` and run some
    // frames before they ask.
    Color ShownColor() const { return GetObjectAble()->GetRenders()[0]->SharedMaterial()->Get<Color>("_Color"); }
    BufferState* Buff(uint32_t id, AWorldNode* giver = nullptr) { return BeginBuffer(id, 1, giver, nullptr); }
    Skill& Learn(uint32_t id, uint32_t level = 1) { return *Book().AddSkill(id, level, nullptr); }

protected:
    // The book is made just once, so the skills and settings on it survive a repeated call, while
    // a new agent is created each time.
    void OnContextDataDirty() override {
        if (!GetSkill()) Sheet().SetSkill(Create<SkirmishBook>());
        EquipActor(*this, Create<SkirmishAgent>());
    }
};

// Has the lanes -1, 0 and 1, which meet at x = -4 and x = 4, and records the buffs that begin and end.
class SkirmishFramework : public BattleFramework {
    TYPE(SkirmishFramework, BattleFramework)
public:
    std::string buffs;                                  // "+id " and "-id "
    std::map<int, std::function<void(Actor&)>> scripts; // stand in for the events with these numbers
    // The first is skipped when the base class returns no buff; the second runs after the end has
    // been logged.
    std::function<void(BufferState&)> onCreateBuff, onEndBuff;
    bool allowsBuffs = true;

    using BattleFramework::CalcInRode;
    // Each border belongs to the lane on its right: x = -4 is lane 0 and x = 4 is lane 1. A node
    // at 3 with an offset of 1 is thus in lane 1. The using line keeps the base overloads visible,
    // which this override would hide.
    int CalcInRode(AWorldNode* node, const FVector3& offset) override {
        const FFloat x = node->GetPosition().x + offset.x;
        return x < -4 ? -1 : x < 4 ? 0 : 1;
    }
    AWorldNode* ExcudeWorldNodeMalloc(EActorType) override { return Create<Skirmisher>(); }

    BufferState* OnCreateBuffer(Actor* actor, AWorldNode* trigger, BufferState* existing, uint32_t id, uint32_t level,
        const IContextData* data, const IBuffParam* param) override {
        BufferState* buff = BattleFramework::OnCreateBuffer(actor, trigger, existing, id, level, data, param);
        if (buff && onCreateBuff) onCreateBuff(*buff);
        return buff;
    }
    void OnBeginBuff(Actor* actor, BufferState* buff) override {
        buffs += "+" + std::to_string(buff->id) + " ";
        BattleFramework::OnBeginBuff(actor, buff);
    }
    void OnEndBuff(Actor*, BufferState* buff) override {
        buffs += "-" + std::to_string(buff->id) + " ";
        if (onEndBuff) onEndBuff(*buff);
    }
    bool OnCheckAddBuff(Actor*, int) override { return allowsBuffs; }

    using BattleFramework::OnTriggerEvent;
    // The lookup comes before the index, because indexing a missing number would insert an empty
    // function, and calling that throws. A script needs a trigger actor, since the pointer is
    // dereferenced.
    void OnTriggerEvent(int id, bool bAutoClear) override {
        if (scripts.contains(id)) scripts[id](*eventSystem()->GetTriggerActor());
        else BattleFramework::OnTriggerEvent(id, bAutoClear);
    }
};

// With `inline`, several test files can include this header without defining the registrations
// twice.
inline REGISTER(SkirmishAgent)
inline REGISTER(SkirmishBook)
inline REGISTER(Skirmisher)
inline REGISTER(SkirmishFramework)

// A running battle of actors with 1000 HP, 100 attack and 50 of 100 SP.
//
//     Skirmish skirmish(R"("buffs": {"1": {"duration": 2}})");
//     skirmish.Add().Buff(1);
//     skirmish.Run(20);
class Skirmish {
    // Declared first because the initializer of `game` writes into it; being destroyed last, it
    // also outlives the game that reads from it.
    TempFolder folder;

public:
    static constexpr float Step = 0.1f;
    static constexpr const char *Spark = "Assets/Spark.prefab", *Model = "Assets/Model.prefab";

    log::Capture log;
    // A list keeps its elements in place as it grows, so the row that an actor was spawned from
    // stays valid, and a test can edit it later through `rows.back()`.
    std::list<ActorRow> rows;
    ActorRow row; // of the actors that are added next
    SmallGame game{folder / "game", WriteContent(), SkirmishFramework::type};
    SkirmishFramework& battle = game.Framework<SkirmishFramework>();

    // `tables` are keys of BattleTables. `states` follow idle, dizzy, and a ground attack of half a second with tag 1.
    explicit Skirmish(const std::string& tables = "", const std::string& states = "") {
        // The caller leaves out the outer braces, so an empty string becomes "{}". Tables that
        // cannot be read stop the test here.
        REQUIRE(battle.tables.Read("{" + tables + "}"));

        AddGraphFromJson("Caster",
            R"({"collision_type": 0, "collison_box_extrude": [1, 2, 1],
            "stance_desc": [{"stance_name": "default", "stance_action_state_core": [
                {"id": 1, "name": "idle", "duration": 1, "loop": 0},
                {"id": 2, "name": "dizzy", "type": 51, "duration": 1, "loop": 0},
                {"id": 3, "name": "cast", "type": 31, "tag": 1, "duration": 0.5})" +
                (states.empty() ? "" : ", " + states) + "]}]}");

        row.graph = "Caster";
        row.attributes.MaxHp = 1000;
        row.attributes.MaxSp = 100;
        row.attributes.InitSp = 50;
        row.attributes.Attack = 100;
        game.files->SetCapability(1000, 1000, 60);
        battle.BeginBattle(1);
    }

    // Spawns from a copy of `row` as it is now. Destruction on death is switched off, since tests
    // go on using the returned reference after a kill.
    Skirmisher& Add(uint8_t group = 0, const FVector3& position = {}, EActorType kind = EActorType::Player) {
        auto* actor = As<Skirmisher>(battle.Spawn(rows.emplace_back(row), position, group, kind));
        actor->SetKillAutoDestroy(false);
        return *actor;
    }

    void Run(int frames, float seconds = Step) { game.Run(frames, seconds); }
    // Empties the log as it returns it, so the next check sees just the later entries.
    std::string TakeBuffLog() { return std::exchange(battle.buffs, {}); }

    // The positions of the sparks that are in use, as integers and sorted.
    static std::string SparkPlaces() {
        // A multiset keeps two sparks at one place as two entries. The order is that of text, not
        // of numbers: "(10, 0, 0) " comes before "(2, 0, 0) ".
        std::multiset<std::string> places;
        for (const AInstanceAble* able : Scenes::FindAll<AInstanceAble>()) {
            if (able->IsRecyled() || able->AssetFile() != Spark) continue;
            const Vector3 at = able->GetPosition();
            places.insert("(" + std::to_string(std::lround(at.x)) + ", " + std::to_string(std::lround(at.y)) + ", " +
                std::to_string(std::lround(at.z)) + ") ");
        }
        return std::accumulate(places.begin(), places.end(), std::string());
    }

private:
    // Runs while `game` is being initialized, so it may use just `folder`. Ice is blue, Moss green
    // and Skin red, which lets a test tell the shown material by its color; the hand sits 1 above
    // the model's origin.
    std::string WriteContent() {
        WriteFileOrThrow(
            folder / "content/" + Spark, R"({"name": "spark", "components": [{"type": "AInstanceAble"}]})");
        WriteFileOrThrow(folder / "content/Assets/Ice.mat", R"({"colors": {"_Color": [0, 0, 1, 1]}})");
        WriteFileOrThrow(folder / "content/Assets/Moss.mat", R"({"colors": {"_Color": [0, 1, 0, 1]}})");
        WriteFileOrThrow(folder / "content/Assets/Skin.mat", R"({"colors": {"_Color": [1, 0, 0, 1]}})");
        WriteFileOrThrow(folder / "content/" + Model, R"({"name": "model",
            "components": [{"type": "ActionGraphBinder", "Slots": [{"name": "hand", "transform": "model/hand"}]},
                           {"type": "MeshRenderer", "materials": ["asset:Assets/Skin.mat"]}],
            "children": [{"name": "hand", "position": [0, 1, 0]}]})");
        return folder / "content";
    }
};

}
