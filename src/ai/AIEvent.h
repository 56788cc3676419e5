#pragma once

#include "ai/AIBase.h"
#include "ai/AIPorts.h"

namespace morvane {

// An event node: runs its next nodes, then has the script layer play the event that its command text describes.
class AIEvent final : public AIBase {
public:
    using Base = AIBase;
    using AIBase::GetArgvValue;

    std::optional<AI::DummyPort> triggerPort;
    std::string evtCmd;
    UserData pEvent; // built from the command text when the graph is initialised

    // The trigger port's value, whatever the index.
    int GetArgvValue(AAIProcesser* pAgent, int index, int cmdType) override;
    void FillArgvs(AAIProcesser* pAgent) override;

    FIELDS(triggerPort, evtCmd)

private:
    void Link(AISystem* pSystem, AIData& graph) override;
    bool Run(AAIProcesser& agent) override;
};

}
