/*
 * Links condition nodes to the nodes they can run and keeps their run state. ActionNode::Init
 * passes the tree to each portal, which turns its stored GUIDs into the node pointers in Actions.
 * Copy and ClearState reset the portals' bExcuded flags, and ListParts exposes what the portals
 * refer to.
 */
#include "agenttree/ActionNode.h"

#include "agenttree/AgentTree.h"

#include <algorithm>

namespace morvane::AT {

void PortalNode::Init(AgentTree& tree) {
    auto add = [&](int guid) {
        ExcudeNode* node = tree.GetExcudeNode(guid);
        // An unknown GUID is skipped, and a node named twice is kept once, at its first position.
        if (node && std::find(Actions.begin(), Actions.end(), node) == Actions.end()) Actions.push_back(node);
    };
    for (int guid : excudeActions) {
        // With ActionGuid 7 and excudeActions {5, 7}, Actions becomes 5, 7 and ActionGuid becomes
        // -1.
        if (guid == ActionGuid) ActionGuid = -1;
        add(guid);
    }
    if (ActionGuid != -1) add(ActionGuid);

    argv.Init(tree);
    compare.Init(tree);
}

void ActionNode::Copy(const BaseNode& pOther, bool bIncludeGuid) {
    ExcudeNode::Copy(pOther, bIncludeGuid);
    auto* other = dynamic_cast<const ActionNode*>(&pOther);
    if (!other) return;

    actionType = other->actionType;
    custumeValue = other->custumeValue;
    condition = other->condition;
    // The assigned condition brings along the other node's bExcuded flags, so they are cleared
    // here.
    ClearState();
}

void ActionNode::Init(AgentTree& tree) {
    if (!m_bInited && condition)
        for (PortalNode& portal : condition->portals) portal.Init(tree);
    ExcudeNode::Init(tree);
}

void ActionNode::ClearState() {
    ExcudeNode::ClearState();
    if (condition)
        for (PortalNode& portal : condition->portals) portal.bExcuded = false;
}

void ActionNode::ListParts(std::vector<NodePart>& parts) const {
    ExcudeNode::ListParts(parts);
    if (!condition) return;

    for (const PortalNode& portal : condition->portals) {
        parts.insert(parts.end(), portal.Actions.begin(), portal.Actions.end());
        // These pointers lead into condition->portals and dangle once that vector is resized.
        parts.insert(parts.end(), {&portal.argv, &portal.compare});
    }
}

void APINode::Copy(const BaseNode& pOther, bool bIncludeGuid) {
    ExcudeNode::Copy(pOther, bIncludeGuid);
    if (auto* other = dynamic_cast<const APINode*>(&pOther)) excudeType = other->excudeType;
}

}
