/*
 * Recorders that the battle tests plug in where the game calls back. They turn what they are told
 * into strings or lists that a test compares as a whole, and some run hooks from inside the
 * callback, so that a test can interfere in the middle of an operation. A field takes SpyGame by
 * its type; DamageSpy and AISpy register themselves when constructed, so they have to exist before
 * the action that they record.
 */
#pragma once

#include "ai/AIAgent.h"
#include "ai/AIData.h"
#include "ai/AINode.h"
#include "ai/AISystem.h"
#include "Battlefield.h"
#include "PrintFixed.h"

#include <doctest/doctest.h>

namespace morvane {

// Records the pop texts and the events that are fired by number.
class SpyGame : public CombatGame {
    TYPE(SpyGame, CombatGame)
public:
    std::string texts, events; // numbers, each followed by a blank
    // Belongs to the last text; each new one overwrites it.
    UserData textData;

    void OnActorPopText(AWorldNode*, uint32_t code, const UserData& data) override {
        texts += std::to_string(code) + " ";
        textData = data;
    }
    using CombatGame::OnTriggerEvent;
    // This override would hide the base's other overloads, hence the using declaration above. It
    // does not call the base, so an event fired by number is recorded and goes no further.
    void OnTriggerEvent(int id, bool) override { events += std::to_string(id) + " "; }
};
inline REGISTER(SpyGame)

struct DamageSpy : Tracked, IBattleDamagerCallback {
    std::vector<BattleDamage> hits;
    std::function<void(const BattleDamage&)> onHit;
    std::function<void(int&)> onValue;
    // If set, replaces the parameters of each element reaction.
    std::optional<ElementReactionParam> reaction;
    ElementReactionParam asked;

    explicit DamageSpy(BattleDamager& damager) { damager.RegisterCallback(this); }
    virtual ~DamageSpy() = default;

    void OnBattleFrameDamage(const BattleDamage& hit) override {
        hits.push_back(hit);
        if (onHit) onHit(hit);
    }
    bool OnBattleDamageValue(EDamageType, Actor*, Actor*, int& value) override {
        // The hook may change the value in place; the answer is false either way.
        if (onValue) onValue(value);
        return false;
    }
    bool OnBattleApplayElementReactionEffect(
        BattleFrameDamage&, ActorAttackData&, ElementReactionParam& param) override {
        // Copied before the replacement, so that this keeps what the damager proposed.
        asked = param;
        if (reaction) param = *reaction;
        return false;
    }
};

// Gives actors an AI graph that receives some events, and records them as "id(arguments) ".
struct AISpy : Tracked, AISystemCallback {
    std::string heard;
    std::function<void(int event)> onEvent;

    AISpy(CombatGame& game, std::initializer_list<int> events, std::initializer_list<Actor*> actors) {
        std::string nodes;
        // Each event becomes a node whose id and type are both its number: {52, 58} gives two
        // nodes, one with 52 for both and one with 58.
        for (int event : events)
            nodes += (nodes.empty() ? "" : ",") + ("{\"Guid\":" + std::to_string(event) + ",\"type\":") +
                std::to_string(event) + "}";
        auto graph = std::make_shared<AIData>();
        REQUIRE(ReadJson("{\"GUID\":1,\"vNodes\":[" + nodes + "]}", valueType<AIData>, graph.get()) == "");

        auto table = std::make_shared<AIDataTable>();
        table->Add(1, graph);
        game.aiSystem()->Register(this, true);
        // The table must be in place before LoadAI(1) below asks for graph 1.
        game.aiSystem()->Init(table, nullptr);
        for (Actor* actor : actors) {
            actor->GetActorAgent()->LoadAI(1);
            actor->GetAI()->Enable(true);
        }
    }
    virtual ~AISpy() = default;

    bool OnExcudeAINode(AAIProcesser* agent, AIBase* node) override {
        auto* trigger = node->As<AINode>();
        std::string arguments;
        for (int value : *agent->GetRuntimeArgv(trigger))
            arguments += (arguments.empty() ? "" : ",") + std::to_string(value);
        heard += std::to_string(trigger->type) + "(" + arguments + ") ";
        if (onEvent) onEvent(trigger->type);
        return true;
    }
    bool OnTriggerAIEvent(AAIProcesser*, IUserData*, const UserData&, int) override { return false; }
    void OnExcudeAINodeEnd(AAIProcesser*, AIBase*) override {}
    void OnAIAgentActived(AIAgent*, bool) override {}
    UserData OnBuildEvent(const std::string&) override { return {}; }
    int OnGetAITypeArgvCount(int, bool) override { return 0; }
};

}
