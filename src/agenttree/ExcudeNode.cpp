#include "agenttree/ExcudeNode.h"

#include "agenttree/AgentTree.h"

#include <typeinfo>
#include <unordered_set>

namespace morvane::AT {

NodeGraph::NodeGraph(ExcudeNode& first) {
    struct Level {
        ExcudeNode* node;
        std::vector<ExcudeNode*> followers;
        size_t next = 0;
    };
    std::vector<Level> way; // from `first` to where the walk is
    std::unordered_set<const BaseNode*> seen;
    auto enter = [&](ExcudeNode& node) {
        if (!seen.insert(&node).second) return;
        way.push_back({&node, {}});
        node.ListFollowers(way.back().followers);
    };
    auto add = [&](Variable& variable) {
        bool isNew = seen.insert(&variable).second;
        // A bound variable is put back at every port, as what it is bound to may have changed since.
        if (isNew || variable.bindVarGuid) variables.push_back(&variable);
        if (isNew && variable.Kind() >= EVariableType::UserData) owners.push_back(&variable);
    };
    enter(first);
    while (!way.empty()) {
        Level& level = way.back();
        if (level.next < level.followers.size()) {
            enter(*level.followers[level.next++]);
            continue;
        }
        std::vector<const Port*> ports;
        level.node->ListPorts(ports);
        for (const Port* port : ports) port->VisitVariables(add);
        nodes.push_back(level.node);
        way.pop_back();
    }
}

void NodeGraph::ClearStates() {
    for (ExcudeNode* node : nodes) node->ClearState();
}

void NodeGraph::Reset() {
    ClearStates();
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
    below = nullptr;
}

void ExcudeNode::Init(AgentTree& tree) {
    if (std::exchange(m_bInited, true)) return;
    for (Port& port : inArgvs) port.Init(tree);
    for (Port& port : outArgvs) port.Init(tree);
    for (int guid : nextActionsID)
        if (ExcudeNode* next = tree.GetExcudeNode(guid)) nextActions.push_back(next);
}

NodeGraph& ExcudeNode::Below() {
    if (!below) below = std::make_shared<NodeGraph>(*this);
    return *below;
}

void ExcudeNode::ClearState() {
    fDeltaTime = 0;
    bDeltaing = false;
}

void ExcudeNode::ListFollowers(std::vector<ExcudeNode*>& followers) const {
    followers.insert(followers.end(), nextActions.begin(), nextActions.end());
}

void ExcudeNode::ListPorts(std::vector<const Port*>& ports) const {
    for (const Port& port : inArgvs) ports.push_back(&port);
    for (const Port& port : outArgvs) ports.push_back(&port);
}

}
