#pragma once

#include <string_view>

namespace morvane::AT {

class ActionNode;
class AgentTreeTask;

// What the runtime does for a node of a built-in code. True: the node has completed; false: it runs again with the next
// tick.
using Operation = bool (*)(AgentTreeTask& task, ActionNode& node);

// Null for the codes of the game.
Operation FindOperation(int code);

// The operations, by subject. Missing or unfitting operands do nothing, which is worth a remark at most.
struct OpVariable {
    static bool CastVariable(AgentTreeTask& task, ActionNode& node);
};
struct OpCommon {
    static bool Nothing(AgentTreeTask& task, ActionNode& node);
    static bool ATFunction(AgentTreeTask& task, ActionNode& node);
    static bool LerpCurves(AgentTreeTask& task, ActionNode& node); // Op_LerpColor and its siblings
    static bool Delta(AgentTreeTask& task, ActionNode& node);
    static bool Random(AgentTreeTask& task, ActionNode& node);
};
struct OpSwitcher {
    static bool OpAction(AgentTreeTask& task, ActionNode& node); // all that is one operation of a variable
};
struct OpCondition {
    static bool Excude(AgentTreeTask& task, ActionNode& node);
};

// Tells AgentTreeUtl, and answers whether the node has completed all the same.
bool Remark(std::string_view message, bool isDone = true);

}
