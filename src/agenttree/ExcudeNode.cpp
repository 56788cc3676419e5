/*
 * Links the nodes of a graph and resets or destroys whatever is reachable from one of them. Init
 * turns GUIDs into pointers; the first Reset or Destroy flattens the graph into lists, and later
 * calls only walk these. The nodes ahead must therefore be linked before that first call, as only
 * Copy discards the lists.
 */
#include "agenttree/ExcudeNode.h"

#include "agenttree/AgentTree.h"

#include <typeinfo>
#include <unordered_set>

namespace morvane::AT {

// Goes depth first: if B follows A, the nodes are listed as A, B, but the variables of B come
// before those of A.
NodeGraph::NodeGraph(ExcudeNode& first) {
    struct Level {
        std::vector<NodePart> parts;
        size_t next = 0;
    };
    std::vector<Level> stack; // explicit, as a chain of nodes can be very long
    std::unordered_set<const BaseNode*> seen;

    auto enter = [&](ExcudeNode& node) {
        if (!seen.insert(&node).second) return;
        nodes.push_back(&node);
        node.ListParts(stack.emplace_back().parts);
    };
    auto add = [&](Variable& variable) {
        bool isNew = seen.insert(&variable).second;
        // A bound variable is reset at every port, because its source may have been reset in between.
        if (isNew || variable.bindVarGuid) variables.push_back(&variable);
        // Listed once, so a variable shared by several ports is destroyed once per call.
        if (isNew && variable.Kind() >= EVariableType::UserData) owners.push_back(&variable);
    };

    enter(first);
    while (!stack.empty()) {
        Level& level = stack.back();
        if (level.next == level.parts.size()) {
            stack.pop_back();
            continue;
        }

        // Copied and advanced before enter, which may grow the stack and leave `level` dangling.
        NodePart part = level.parts[level.next++];
        if (auto* node = std::get_if<ExcudeNode*>(&part)) enter(**node);
        else std::get<const Port*>(part)->VisitVariables(add);
    }
}

void NodeGraph::Reset() {
    for (ExcudeNode* node : nodes) node->ClearState();
    for (Variable* variable : variables) variable->Reset();
}

void NodeGraph::Destroy() {
    for (Variable* variable : owners) variable->Destroy();
}

void ExcudeNode::Copy(const BaseNode& pOther, bool bIncludeGuid) {
    BaseNode::Copy(pOther, bIncludeGuid);
    if (typeid(pOther) != typeid(*this)) return;

    auto& same = static_cast<const ExcudeNode&>(pOther);
    inArgvs = same.inArgvs;
    outArgvs = same.outArgvs;
    nextActions = same.nextActions;
    rect = same.rect;
    // A graph built earlier still lists the former ports and next actions.
    m_pBelow = nullptr;
}

void ExcudeNode::Init(AgentTree& tree) {
    // A second pass would append the same next actions again.
    if (std::exchange(m_bInited, true)) return;

    for (Port& port : inArgvs) port.Init(tree);
    for (Port& port : outArgvs) port.Init(tree);
    for (int guid : nextActionsID)
        if (ExcudeNode* next = tree.GetExcudeNode(guid)) nextActions.push_back(next);
}

NodeGraph& ExcudeNode::Below() {
    if (!m_pBelow) m_pBelow = std::make_shared<NodeGraph>(*this);
    return *m_pBelow;
}

void ExcudeNode::ClearState() {
    fDeltaTime = 0;
    bDeltaing = false;
}

void ExcudeNode::ListParts(std::vector<NodePart>& parts) const {
    parts.insert(parts.end(), nextActions.begin(), nextActions.end());
    for (const Port& port : inArgvs) parts.emplace_back(&port);
    for (const Port& port : outArgvs) parts.emplace_back(&port);
}

}
