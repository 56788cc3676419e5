/*
 * Counts nodes against a budget shared by nested walks; once it is spent, Allows refuses further
 * nodes until a new outermost walk refills it.
 */
#include "agenttree/Walk.h"

#include "agenttree/AgentTree.h"

#include <utility>

namespace morvane::AT {

bool Walk::Allows(BaseNode& node) {
    if (nodesLeft == 0) return false;

    if (depth > MaxDepth) Abort(node, "runs inside itself without end; it continues in the next tick");
    else if (--nodesLeft == 0 || work > MaxWork)
        Abort(node, "is part of a loop without a wait; it continues in the next tick");
    // With MaxNodes at 10000, the 10000th call is already refused.
    return nodesLeft > 0;
}

void Walk::Abort(const BaseNode& node, std::string_view problem) {
    nodesLeft = 0; // ends all nested branches too
    if (!current || !std::exchange(current->m_bEndless, true)) node.Complain(problem);
}

}
