#include "agenttree/Walk.h"

#include "agenttree/AgentTree.h"

#include <utility>

namespace morvane::AT {

bool Walk::Allows(BaseNode& node) {
    if (nodesLeft == 0) return false;
    bool isTooDeep = depth > MaxDepth;
    if (!isTooDeep && --nodesLeft > 0) return true;
    nodesLeft = 0; // the whole walk ends, however many branches it has
    if (!current || !std::exchange(current->m_bEndless, true))
        node.Complain(isTooDeep ? "runs inside itself without end; it goes on with the next tick"
                                : "is part of a loop without a wait; it goes on with the next tick");
    return false;
}

}
