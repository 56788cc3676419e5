#pragma once

#include "ai/AIPortNode.h"

namespace morvane {

// A task node: runs its next nodes later, in a process with a copy of the agent's context. The first port is the delay
// in milliseconds; the others carry values over to the next nodes.
class AITask final : public AIPortNode {
public:
    using Base = AIPortNode;

    bool lockMemberVar = false; // the process also gets a copy of the variables

    void Excude(AAIProcesser* pAgent, std::span<const int> argvs) override;

    FIELDS(lockMemberVar)

private:
    bool Run(AAIProcesser& agent) override;
};

}
