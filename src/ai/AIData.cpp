/*
 * Indexes a graph's nodes and variables by GUID and keeps alive what links may still point to.
 * Init fills the indexes before it links the first node, because links are resolved through them
 * and may lead to a node of another list. Clear moves the lists it drops into m_vKept instead of
 * destroying them.
 */
#include "ai/AIData.h"

#include "ai/AISystem.h"

namespace morvane {

template<class T> void AIData::AddToIndex(std::vector<T>& nodes, Index<T>* index) {
    for (T& node : nodes) {
        node.ownerAI = this;
        m_vNodes[node.Guid] = &node;
        if (index) (*index)[node.Guid] = &node;
    }
}

void AIData::Init(AISystem* pAISystem, bool bForce) {
    if (m_bInited && !bForce) return;
    m_bInited = true;

    m_vVariables.Clear();
    for (AIVariable& variable : vVariables) {
        variable.ownerAI = this;
        m_vVariables[variable.GUID] = &variable;
    }

    m_vNodes.Clear();
    m_vTimers.Clear();
    // All kinds share m_vNodes, so this order counts: if an event node and a timer both have GUID
    // 7, GetBase(7) gives the timer, while GetEvent(7) still gives the event node.
    AddToIndex(vEventNodes, &m_vEvents);
    AddToIndex(vOperates, &m_vOperates);
    AddToIndex(vExcudes, &m_vExcudes);
    AddToIndex(vTasks, &m_vTasks);
    AddToIndex<AINode>(vNodes, nullptr);
    AddToIndex(vTimers, &m_vTimers);

    auto link = [&](auto& nodes) {
        for (AIBase& node : nodes) node.Init(pAISystem, this);
    };
    link(vNodes);
    link(vTimers);
    link(vEventNodes);
    link(vOperates);
    link(vExcudes);
    link(vTasks);
}

void AIData::Reset() {
    for (auto& [guid, node] : m_vNodes) node->Reset();
}

// Moving a vector leaves its elements where they are, so agents and the remaining nodes can still reach them.
template<class T> void AIData::Retire(std::vector<T>& nodes) {
    if (!nodes.empty()) m_vKept.push_back(std::make_shared<std::vector<T>>(std::exchange(nodes, {})));
}

void AIData::Clear() {
    Retire(vNodes);
    Retire(vTimers);
    Retire(vEventNodes);

    m_vNodes.Clear();
    m_vTimers.Clear();
    m_vOperates.Clear();
    m_vExcudes.Clear();
    m_vTasks.Clear();
    m_bInited = false;
}

AIVariable* AIData::LinkVariable(const AISystem* pAISystem, int guid) {
    if (AIVariable* own = GetVariable(guid)) return own;

    auto* global = pAISystem ? pAISystem->globalVariables().Find(guid) : nullptr;
    if (!global) return nullptr;
    // The caller gets a raw pointer, so the graph holds a share of the variable in case the system
    // drops its own.
    m_vKept.push_back(*global);
    return global->get();
}

}
