/*
 * Copies the data common to all nodes and logs a node's first error together with the name of the
 * tree being walked.
 */
#include "agenttree/BaseNode.h"

#include "agenttree/AgentTree.h"
#include "agenttree/Walk.h"
#include "core/Logger.h"

#include <utility>

namespace morvane::AT {

void BaseNode::Copy(const BaseNode& pOther, bool bIncludeID) {
    if (bIncludeID) GUID = pOther.GUID;
    flags = pOther.flags;
    strName = pOther.strName;
}

void BaseNode::Complain(std::string_view problem) const {
    // Set before logging, so a node that fails in every tick logs one line.
    if (std::exchange(m_bComplained, true)) return;
    std::string place = Walk::Tree() ? Walk::Tree()->Name() + ", " : std::string();
    Logger::Error(place + "'" + strName + "' (" + std::to_string(GUID) + ") " + std::string(problem));
}

}
