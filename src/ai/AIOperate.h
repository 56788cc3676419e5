#pragma once

#include "ai/AIBase.h"
#include "ai/AIPorts.h"

namespace morvane {

namespace AI {
enum class EOpCase : uint8_t { Condition, Operator };
}

// A condition, which picks between its next nodes and its fallbacks, or a list of assignments.
class AIOperate final : public AIBase {
public:
    using Base = AIBase;

    AI::EOpCase opCase = AI::EOpCase::Condition;
    std::vector<AI::OpPort> Vars;
    uint8_t Relation = 0; // bit i joins ports i and i + 1 by "or" instead of "and"
    uint8_t times = 0;    // most firings until the agent is reset; 0: no limit
    float opInterval = 0; // shortest time between firings, in seconds
    Guids fallbacks;
    Links vFallbackNodes;

    FIELDS(opCase, Vars, Relation, times, opInterval, fallbacks)

private:
    void Link(AISystem* pSystem, AIData& graph) override;
    bool Run(AAIProcesser& agent) override;

    bool IsLimited() const { return times != 0 || opInterval > 0; }
    bool IsBlocked(const AAIProcesser& agent) const;
    void RecordFiring(AAIProcesser& agent) const;
    bool Evaluate(AAIProcesser& agent);
};

}
