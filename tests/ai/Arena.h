/*
 * Runs the AI system inside a minimal framework and records what its nodes do. Arena wakes the
 * framework, registers itself as the system's callback and fills a table with graphs read from
 * JSON. Once Start has put an agent to work, Raise and Step make the system call back into Arena,
 * where commands gather in one string.
 */
#pragma once

#include "ai/AIData.h"
#include "ai/AIWrapper.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/scene/Destroy.h"
#include "framework/module/AFrameworkBase.h"

#include <doctest/doctest.h>

namespace morvane {

// A framework with nothing but its built-in modules, and a clock that the test sets.
class BareFramework : public AFrameworkBase {
    TYPE(BareFramework, AFrameworkBase)
public:
    // Step does not move this clock; it passes its seconds straight to Update.
    int64_t now = 0;

    int64_t GetRunTime() const override { return now; }
    Transform* GetCameraControllerTransform() override { return nullptr; }

protected:
    bool OnInitResource(IFrameworkCore*) override { return true; }
    void OnStart(IFrameworkCore*) override {}
    bool OnAwake(IFrameworkCore*) override { return true; }
    void OnDestroy() override {}
    void OnInnerRegisterFunction(IUserData*, int) override {}
    void OnInnerUnRegisterFunction(IUserData*, int) override {}
};

// An AI system with a script layer that records every command node as "guid(port,port)".
class Arena : public Tracked, public AISystemCallback {
public:
    std::unique_ptr<BareFramework> framework{Create<BareFramework>()};
    AISystem* system = nullptr;
    std::string commands;
    std::function<void(AAIProcesser&, AIBase&)> onNode, onNodeEnd;
    // The answer given for each node. A command is recorded before the answer, so false does not
    // keep that command out of the string.
    bool confirms = true;

    explicit Arena(const std::vector<std::string>& graphs = {}) {
        REQUIRE(framework->Awake(nullptr));
        system = framework->aiSystem();
        system->Register(this);

        auto table = std::make_shared<AIDataTable>();
        for (const std::string& text : graphs) {
            auto graph = std::make_shared<AIData>();
            // ReadJson returns its error as text, so an empty string means success. The graph's
            // own GUID becomes its key, the number that Start takes.
            REQUIRE(ReadJson(text, valueType<AIData>, graph.get()) == "");
            table->Add(graph->GUID, graph);
        }
        system->Init(table, nullptr);
    }
    ~Arena() {
        // The members still exist here, so callbacks made during the shutdown find the record and
        // the hooks intact.
        framework->ShutDown();
        framework = nullptr;
        DestroyDue();
    }

    // Loads an agent, bound to the framework unless an owner is given, and switches it on.
    AIAgent* Start(int graph = 1, IUserData* owner = nullptr) {
        // The graph must be in the table, because the loaded agent is used at once.
        AIAgent* agent = system->Load(graph);
        agent->bindTrigger(owner ? owner : framework.get());
        agent->Enter();
        agent->Enable(true);
        return agent;
    }

    // Both return the commands that ran.
    std::string Raise(int type, const std::vector<int>& argvs = {}, IUserData* owner = nullptr) {
        system->OnAI(owner, type, argvs);
        return std::exchange(commands, {});
    }
    std::string Step(float seconds) {
        system->Update(seconds);
        return std::exchange(commands, {});
    }

    // Command 4 with the port values 6 and 1 becomes "4(6,1)", and command 7 without ports just
    // "7". Comparing addresses finds the first port. The ports are read before onNode runs, so a
    // hook can change variables or unload the agent without altering the entry.
    bool OnExcudeAINode(AAIProcesser* agent, AIBase* node) override {
        if (auto* command = node->As<AIExcude>(); command && command->type == 0) {
            commands += (commands.empty() ? "" : " ") + std::to_string(node->Guid);
            for (const AI::DummyPort& port : command->Vars)
                commands += (&port == &command->Vars[0] ? "(" : ",") + std::to_string(port.GetValue(agent));
            if (!command->Vars.empty()) commands += ")";
        }
        if (onNode) onNode(*agent, *node);
        return confirms;
    }
    void OnExcudeAINodeEnd(AAIProcesser* agent, AIBase* node) override {
        if (onNodeEnd) onNodeEnd(*agent, *node);
    }
    UserData OnBuildEvent(const std::string& text) override { return text == "?" ? UserData() : UserData(text); }
    bool OnTriggerAIEvent(AAIProcesser*, IUserData*, const UserData& event, int triggerGUID) override {
        // Unlike a command, an event gets a leading space even as the first entry: "go" from
        // trigger 3 gives " go:3".
        commands += " " + event.GetOr<std::string>() + ":" + std::to_string(triggerGUID);
        return true;
    }
    void OnAIAgentActived(AIAgent*, bool) override {}
    int OnGetAITypeArgvCount(int type, bool bMustReq) override { return AIUtil::GetTypeArgvCount(type, bMustReq); }
};

}
