#include "agenttree/AgentTreeTask.h"
#include "agenttree/Operations.h"
#include "agenttree/Variables.h"

namespace morvane::AT {

// Returns whether two points are within `distance` in x and y. Operands of the wrong type pass the test.
static bool IsNear(const Variable& point, const Variable* other, const Variable* distance) {
    auto* limit = VariableAs<VariableFloat>(distance);
    if (!limit || !other || other->Kind() != point.Kind()) return true;

    Vector2 offset;
    if (auto* a = VariableAs<VariableVector2>(&point))
        offset = a->mValue - static_cast<const VariableVector2*>(other)->mValue;
    else if (auto* a = VariableAs<VariableVector3>(&point)) {
        Vector3 between = a->mValue - static_cast<const VariableVector3*>(other)->mValue;
        offset = {between.x, between.y};
    }
    return SquaredLength(offset) <= limit->mValue * limit->mValue;
}

bool PortalNode::Excude(const Variable& param0, AgentTreeTask& task) const {
    Variable* operand = argv.GetVariable(&task);
    if (opType == ECondOpType::PositionDistance) return IsNear(param0, operand, compare.GetVariable(&task));
    if (opType == ECondOpType::IsNull) return param0.isNull();
    if (opType < ECondOpType::ValueGreater || !operand) return true;

    int order = param0.CompareTo(operand);
    switch (opType) {
    case ECondOpType::ValueGreater: return order > 0;
    case ECondOpType::ValueLess: return order < 0;
    case ECondOpType::ValueGreaterEqual: return order >= 0;
    case ECondOpType::ValueLessEqual: return order <= 0;
    case ECondOpType::ValueEqual: return order == 0;
    case ECondOpType::UnEqual: return order != 0;
    default: return true;
    }
}

// Runs a branch's actions immediately and returns true if any completed. Stops early if an action restarts the task.
// A wait is queued instead, because only the queue counts it down and goes on with the nodes behind it.
static bool RunBranch(const PortalNode& portal, AgentTreeTask& task, const Epoch::Mark& turn) {
    bool hasCompleted = false;
    for (size_t i = 0; turn && i < portal.Actions.size(); ++i) {
        ExcudeNode& node = *portal.Actions[i];
        const ActionNode* action = node.AsAction();
        const bool isWait = action && action->actionType == static_cast<int>(EActionType::Op_Delta);
        if (isWait) task.AddDoAction(node);
        if (isWait || task.ExcudeAction(node)) hasCompleted = true;
    }
    return hasCompleted;
}

bool Condition::Excude(AgentTreeTask& task, ActionNode& action) {
    using enum EActionType;
    if (portals.empty()) return Remark("没有条件入口");
    Variable* value = action.GetInVariableByIndex(0, &task);
    if (!value) return Remark("参数为空");

    const Epoch::Mark turn = task.Turn();
    auto type = static_cast<EActionType>(action.actionType);
    switch (type) {
    case Condition_IfElse: // waits until one passes
        for (PortalNode& portal : portals) {
            if (!portal.Excude(*value, task)) continue;
            for (ExcudeNode* node : portal.Actions) task.AddDoAction(*node);
            return true;
        }
        return false;
    case Condition_Switch:
        for (PortalNode& portal : portals)
            if (portal.Excude(*value, task)) {
                RunBranch(portal, task, turn);
                return true;
            }
        return true;
    case Condition_Where: { // runs in every tick while its test passes
        if (portals.size() != 1) return true;
        Variable* operand = portals[0].argv.GetVariable(&task);
        if (!operand) return Remark("比对参数为空");
        if (operand->Kind() != value->Kind()) return Remark("比对参数类型不一致");
        if (!portals[0].Excude(*value, task)) return true;
        RunBranch(portals[0], task, turn);
        return false;
    }
    case Condition_Parallel:
        for (PortalNode& portal : portals)
            if (turn && portal.Excude(*value, task)) RunBranch(portal, task, turn);
        return true;
    case Condition_Sync: { // repeats until no further branch completes
        bool hasCompleted = false;
        for (PortalNode& portal : portals)
            if (!portal.bExcuded && portal.Excude(*value, task) && RunBranch(portal, task, turn))
                portal.bExcuded = hasCompleted = true;
        if (!hasCompleted)
            for (PortalNode& portal : portals) portal.bExcuded = false;
        return !hasCompleted;
    }
    case Condition_FrameDo: { // runs in every tick for a number of seconds
        auto *seconds = VariableAs<VariableFloat>(value),
             *passed = action.GetOutVariableByIndex<VariableFloat>(0, &task);
        if (!seconds) return true;
        if (!passed) return Remark("参数为空");
        if (passed->mValue >= seconds->mValue) {
            passed->mValue = 0;
            return true;
        }
        passed->mValue += task.GetDeltaTime();
        for (PortalNode& portal : portals) RunBranch(portal, task, turn);
        return false;
    }
    case Condition_IfOr:
    case Condition_IfAnd: // each input has its own test; waits for one or all of them
        for (size_t i = 0; i < portals.size(); ++i) {
            Variable* own = action.GetInVariableByIndex(static_cast<int>(i), &task);
            if (!own) return false;
            if (portals[i].Excude(*own, task) == (type == Condition_IfOr)) return type == Condition_IfOr;
        }
        return type == Condition_IfAnd;
    default: return true;
    }
}

bool OpCondition::IfElse(AgentTreeTask& task, ActionNode& node) {
    if (!node.condition) return Remark("不是条件语句");
    if (node.inArgvs.empty()) return Remark("参数个数不匹配");
    return node.condition->Excude(task, node);
}

bool OpCondition::Sync(AgentTreeTask& task, ActionNode& node) {
    if (node.condition && node.outArgvs.empty()) return Remark("参数个数不匹配");
    return IfElse(task, node);
}

// Unlike the other conditions, a malformed IfOr or IfAnd node keeps waiting.
bool OpCondition::IfOr(AgentTreeTask& task, ActionNode& node) {
    if (!node.condition || node.condition->portals.empty()) return Remark("不是条件语句", false);
    if (node.inArgvs.size() != node.condition->portals.size()) return Remark("参数个数不匹配", false);
    return node.condition->Excude(task, node);
}

}
