#pragma once

#include "ai/AIBase.h"
#include "ai/AIPorts.h"

namespace morvane {

// Base of execution and task nodes: the nodes whose arguments are their ports.
class AIPortNode : public AIBase {
public:
    using Base = AIBase;
    using AIBase::GetArgvValue;

    std::vector<AI::DummyPort> Vars;

    bool GetArgvValue(AAIProcesser* pAgent, int& retValue, int index, int cmdType) override;
    void FillArgvs(AAIProcesser* pAgent) override;

    FIELDS(Vars)

protected:
    bool HasPort(int index) const { return index >= 0 && index < std::ssize(Vars); }

private:
    void Link(AISystem* pSystem, AIData& graph) override;
};

}
