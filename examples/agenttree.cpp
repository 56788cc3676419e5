// An agent tree scripts a guard's patrol and alarm (agenttree.json). Prints each action with its arguments.
#include "agenttree/AgentTreeManager.h"
#include "agenttree/Variables.h"
#include "engine/base/Paths.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Engine.h"
#include "engine/scene/SceneText.h"

#include <cstdio>

using namespace morvane;
using namespace morvane::AT;

struct Sound {
    char words[16];
};

// The game's side of the tree: executes the actions that the runtime does not know.
class Guard : public Tracked, public AgentTreeDoActionCallback {
public:
    Ref<VariableDelegate> waiting; // calling it resumes the tree

    bool OnAction(AgentTreeTask* task, ActionNode* node, int) override {
        std::printf("%4.1f s  %s", theClock.time, node->strName.c_str());
        for (size_t i = 0; i < node->inArgvs.size(); ++i) Show(node->GetInVariableByIndex(static_cast<int>(i), task));
        std::printf("\n");
        return true;
    }

private:
    void Show(Variable* argument) {
        if (auto* place = VariableAs<VariableVector3>(argument))
            std::printf(" (%g, %g, %g)", place->mValue.x, place->mValue.y, place->mValue.z);
        if (auto* text = VariableAs<VariableString>(argument)) std::printf(" \"%s\"", text->mValue->c_str());
        if (auto* data = VariableAs<VariableUser>(argument)) std::printf(" \"%s\"", data->mValue.GetOr<Sound>().words);
        if (auto* delegate = VariableAs<VariableDelegate>(argument)) {
            std::printf(" and wait for an answer");
            waiting = delegate;
        }
    }
};

int main() {
    // Read the tree's asset.
    std::string text;
    DataAsset* asset = nullptr;
    if (!ReadFile("examples/agenttree.json", text)) return 1;
    if (std::string error = ReadDataAsset(text, asset); !error.empty()) {
        std::puts(error.c_str());
        return 1;
    }

    // Register the game's callback and start the tree.
    Guard guard;
    AgentTreeManager& manager = AgentTreeManager::getInstance();
    manager.Register(&guard);
    if (!manager.LoadAT(As<AAgentTreeData>(asset))) return 1;

    // The game updates the manager each frame. It raises an event, and later replies to the tree's question.
    for (int frame = 1; frame <= 45; ++frame) {
        Engine::Step(0.1);
        manager.Update(theClock.deltaTime);
        if (frame == 13) AgentTreeManager::Execute(5000, "noise", Sound{"a twig breaks"});
        if (frame == 22 && guard.waiting) {
            guard.waiting->mValue = Sound{"only a hedgehog"};
            guard.waiting->DoCall();
        }
    }

    manager.Shutdown();
    DestroyNow(asset);
    Engine::ShutDown();
}
