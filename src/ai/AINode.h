#pragma once

#include "ai/AIQueryNode.h"

namespace morvane {

// A trigger node: starts when the agent receives an event of its type. Its arguments are the event's integers, followed
// by the current values of its variables.
class AINode final : public AIQueryNode, public IRuntime {
public:
    using Base = AIQueryNode;

    int type = 0;
    bool inheritOverride = true; // keeps inherited nodes of the same type from being added after this one
    std::vector<int> variables;

    void Excude(AAIProcesser* pAgent, std::span<const int> argvs) override;
    int GetArgvValue(AAIProcesser* pAgent, int index, int cmdType) override;
    bool GetArgvValue(AAIProcesser* pAgent, int& retValue, int index, int cmdType) override;
    void UpdateVariable(AAIProcesser* pAgent, int finalValue, int index) override;

    FIELDS(type, inheritOverride, variables)

private:
    void Link(AISystem* pSystem, AIData& graph) override;

    std::vector<AIVariable*> _Variables;
};

}
