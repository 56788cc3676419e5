// Two sentries run AI graphs (ai/Assets/AI). The captain's graph inherits from the sentry's: it replaces one reaction
// and extends another. Prints each node, timer and task as it runs.
#include "ai/AIDatas.h"
#include "ai/AIWrapper.h"
#include "engine/base/Assign.h"
#include "engine/scene/Scene.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "SmallGame.h"

#include <cstdio>

using namespace morvane;

// The game's side of the graphs. A real game executes commands here, and builds action events from the strings.
class Narrator : public Tracked, public AISystemCallback {
public:
    bool OnExcudeAINode(AAIProcesser* agent, AIBase* node) override {
        if (!Assign(last, node)) return true; // a firing timer is announced twice

        if (auto* trigger = node->As<AINode>()) Print(agent, node, "receives event " + std::to_string(trigger->type));
        if (auto* operation = node->As<AIOperate>())
            Print(
                agent, node, operation->opCase == AI::EOpCase::Condition ? "  is it badly hurt?" : "  counts the hit");
        if (node->As<AITimer>()) Print(agent, node, "timer fires");
        if (node->As<AITask>()) Print(agent, node, "task is due");
        return true; // timers and tasks go on only when confirmed
    }

    bool OnTriggerAIEvent(AAIProcesser* agent, IUserData*, const UserData& event, int number) override {
        Print(agent, last, "  " + event.GetOr<std::string>() + (number ? " " + std::to_string(number) : ""));
        return true;
    }

    UserData OnBuildEvent(const std::string& text) override { return text; }
    void OnExcudeAINodeEnd(AAIProcesser*, AIBase*) override {}
    void OnAIAgentActived(AIAgent*, bool) override {}
    int OnGetAITypeArgvCount(int type, bool bMustReq) override { return AIUtil::GetTypeArgvCount(type, bMustReq); }

private:
    static void Print(AAIProcesser* agent, AIBase* node, const std::string& text) {
        std::printf("%4.2f s  %-8s graph %d, node %d: %s\n", theClock.time,
            As<SceneObject>(agent->bindTrigger())->Name().c_str(), node->GetAIID(), node->Guid, text.c_str());
    }

    AIBase* last = nullptr;
};

// Gives a new scene object an agent. In a battle the owner is an actor, whose action graph names the AI graph.
static SceneObject* Post(AISystem& ai, const char* name, int graph) {
    SceneObject& owner = Scenes::Active().Add(name);
    AIAgent* agent = ai.Load(graph);
    agent->bindTrigger(&owner);
    agent->Enter();
    agent->Enable(true);
    return &owner;
}

static void Hit(AISystem& ai, SceneObject* target, int hitPoints, int damage) {
    std::printf("\n%4.2f s  -- the %s is hit, and has %d of 100 hit points\n", theClock.time, target->Name().c_str(),
        hitPoints);
    // No battle raises this event, so the game does it itself.
    AIWrapper::OnDropHP(&ai, target, hitPoints, damage, 100, hitPoints, 100 - hitPoints, 0, damage);
}

int main() {
    // Load the graphs. The callback comes first, because it builds their events.
    SmallGame game(".run/ai", "examples/ai");
    AISystem& ai = *ModuleManager::mainFramework()->aiSystem();
    Narrator narrator;
    ai.Register(&narrator);
    FileSystemUtil::LoadAsset("Assets/AI/AIDatas.asset", false, true, true);
    if (!AIDatas::AllDatas()) return 1;
    ai.Init(AIDatas::AllDatas(), AIDatas::GlobalVariables());

    SceneObject* sentry = Post(ai, "sentry", 1);
    SceneObject* captain = Post(ai, "captain", 2);

    // An event without a target reaches every agent. The framework steps the timers and tasks.
    std::puts("0.00 s  -- the battle starts");
    AIWrapper::OnBattleStart(&ai, nullptr, 0);
    game.Run(4, 0.125f);
    Hit(ai, sentry, 80, 20);
    game.Run(2, 0.125f);
    Hit(ai, captain, 70, 30);
    game.Run(10, 0.125f);
    Hit(ai, sentry, 35, 45);
    game.Run(24, 0.125f);
}
