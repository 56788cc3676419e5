/*
 * Applies a list of operand pairs as a condition or as assignments, then runs the next nodes or
 * the fallbacks. Run checks the firing limits first, so a blocked node touches none of its ports.
 * The firing record is kept by the agent under the node's GUID and graph id, since the node itself
 * is shared.
 */
#include "ai/AIOperate.h"

#include "core/Wrapping.h"

namespace morvane {

// Returns whether a comparison holds. An assignment writes its left operand, and fails as a condition.
static bool ApplyOperation(AI::OpPort& port, AAIProcesser& agent) {
    int left = port.GetValue(&agent, 0);
    int right = port.GetValue(&agent, 1);

    using enum AI::EOpType;
    switch (port.type) {
    case None: return true;
    case ValueGreater: return left > right;
    case ValueLess: return left < right;
    case ValueGreaterEqual: return left >= right;
    case ValueLessEqual: return left <= right;
    case ValueEqual: return left == right;
    case UnEqual: return left != right;
    // Holds if the operands have a bit in common: 6 and 3 do, 4 and 3 don't.
    case Xor: return (left & right) != 0;
    case Add: port.SetValue(WrapAdd(left, right), &agent); break;
    case Subtract: port.SetValue(WrapSub(left, right), &agent); break;
    case Multiply: port.SetValue(WrapMul(left, right), &agent); break;
    case EqualTo: port.SetValue(right, &agent); break;
    case Divide:
        // A zero divisor leaves the left operand as it was.
        if (right != 0) port.SetValue(WrapDiv(left, right), &agent);
        break;
    }
    return false;
}

void AIOperate::Link(AISystem* pSystem, AIData& graph) {
    vFallbackNodes = Resolve(fallbacks, graph);
    for (AI::OpPort& port : Vars) port.Init(pSystem, &graph);
}

bool AIOperate::Run(AAIProcesser& agent) {
    if (IsLimited() && IsBlocked(agent)) return false;
    // An absent list ends the node here: the firing counts, but no port is applied and no fallback
    // runs. An empty list goes on to Evaluate.
    if (!vNexts) {
        RecordFiring(agent);
        return false;
    }

    agent.OnExcudeNode(this);
    bool holds = Evaluate(agent);
    if (!holds && !vFallbackNodes) return false;

    // Recorded before the walk, so that a path leading back to this node already finds this firing
    // counted.
    RecordFiring(agent);
    RunAll(holds ? vNexts : vFallbackNodes, agent);
    agent.OnExcudeNodeEnd(this);
    return holds;
}

bool AIOperate::IsBlocked(const AAIProcesser& agent) const {
    RuntimeTime record;
    if (!agent.GetTriggerRuntimes(Guid, record, GetAIID())) return false;
    if (times != 0 && record.times >= times) return true;

    // The interval counts again after its end, this time as milliseconds.
    return opInterval > 0 && opInterval >= static_cast<float>(WrapSub(agent.GetRuntime(), record.opInterval));
}

void AIOperate::RecordFiring(AAIProcesser& agent) const {
    if (IsLimited()) agent.AddTriggerRuntime(Guid, 1, opInterval, GetAIID());
}

bool AIOperate::Evaluate(AAIProcesser& agent) {
    if (opCase == AI::EOpCase::Operator) {
        for (AI::OpPort& port : Vars) ApplyOperation(port, agent);
        return true;
    }
    if (opCase != AI::EOpCase::Condition) return Vars.empty();

    // Every port of a group is applied, also after one has failed: it may be an assignment.
    bool groupHolds = true;
    // The lowest bit tells whether a group ends at port i. With three ports and Relation 2 (binary
    // 10), the group ends after port 1, which gives (0 and 1) or 2.
    unsigned groupEnds = Relation;
    for (size_t i = 0; i < Vars.size(); ++i, groupEnds >>= 1) {
        if (!ApplyOperation(Vars[i], agent)) groupHolds = false;
        if (!(groupEnds & 1) || i + 1 == Vars.size()) continue;
        // The first group that holds decides, so the ports of later groups aren't applied,
        // assignments included.
        if (groupHolds) return true;
        groupHolds = true;
    }
    // This is the last group's result, or true if there are no ports.
    return groupHolds;
}

}
