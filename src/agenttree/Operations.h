#pragma once

#include "agenttree/AgentTreeTypes.h"

#include <string_view>

namespace morvane::AT {

class ActionNode;
class AgentTreeTask;

// The implementation of a built-in action code. Returns true if the node has completed, false to run it again in the
// next tick.
using Operation = bool (*)(AgentTreeTask& task, ActionNode& node);

// Returns null for the game's own action codes.
Operation FindOperation(int code);

// The operations, by subject. With missing or mismatched operands they do nothing, apart from an optional warning.
struct OpVariable {
    static bool CastVariable(AgentTreeTask& task, ActionNode& node);
};
struct OpCommon {
    static bool Nothing(AgentTreeTask& task, ActionNode& node);
    static bool ATFunction(AgentTreeTask& task, ActionNode& node);
    template<EVariableType Kind, int Channels>
    static bool LerpCurves(AgentTreeTask& task, ActionNode& node); // Op_LerpColor to Op_LerpVector4
    static bool Delta(AgentTreeTask& task, ActionNode& node);
    static bool Random(AgentTreeTask& task, ActionNode& node);
};
struct OpSwitcher {
    static bool OpAction(AgentTreeTask& task, ActionNode& node); // all codes that map to one variable operation
};
// These check a condition node's ports; Condition::Excude then evaluates it by its type.
struct OpCondition {
    static bool IfElse(AgentTreeTask& task, ActionNode& node);
    static bool Switch(AgentTreeTask& task, ActionNode& node) { return IfElse(task, node); }
    static bool Where(AgentTreeTask& task, ActionNode& node) { return IfElse(task, node); }
    static bool Parallel(AgentTreeTask& task, ActionNode& node) { return IfElse(task, node); }
    static bool Sync(AgentTreeTask& task, ActionNode& node);
    static bool FrameDo(AgentTreeTask& task, ActionNode& node) { return Sync(task, node); }
    static bool IfOr(AgentTreeTask& task, ActionNode& node);
    static bool IfAnd(AgentTreeTask& task, ActionNode& node) { return IfOr(task, node); }
};

// Passes a warning to AgentTreeUtl and returns `isDone`, for use as an operation's result.
bool Remark(std::string_view message, bool isDone = true);

}
