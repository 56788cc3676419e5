/*
 * Links a graph node to the nodes after it and runs them. Init turns stored GUIDs into pointers,
 * Save turns the pointers back into GUIDs, and Run fills the ports before it reports the node and
 * walks on.
 */
#include "ai/AIBase.h"

#include "ai/AIData.h"
#include "core/SortUtility.h"

namespace morvane {

void AIBase::Init(AISystem* pSystem, AIData* pData) {
    // A null graph doesn't use up the one initialisation, so a later call can still link the node.
    if (m_bInited || !pData) return;
    m_bInited = true;
    Link(pSystem, *pData);
    vNexts = Resolve(nexts, *pData);
}

AIBase::Links AIBase::Resolve(const Guids& guids, const AIData& graph) {
    if (!guids) return std::nullopt;

    std::vector<AIBase*> nodes;
    // A GUID without a node is dropped: 4 and 9 with no node 9 link node 4 alone, and Save then
    // writes just 4.
    for (int guid : *guids)
        if (AIBase* node = graph.GetBase(guid)) nodes.push_back(node);
    return nodes;
}

void AIBase::Save() {
    nexts.reset();
    if (!vNexts) return;

    SortUtility::QuickSort(*vNexts, [](AIBase* a, AIBase* b) { return SortUtility::Order(a->sort, b->sort); });
    nexts.emplace();
    for (AIBase* node : *vNexts) nexts->push_back(node->Guid);
}

int AIBase::GetArgvValue(AAIProcesser* pAgent, int index, int cmdType) {
    int value = 0;
    GetArgvValue(pAgent, value, index, cmdType);
    return value;
}

bool AIBase::GetArgvValue(AAIProcesser*, int& retValue, int, int) {
    retValue = 0;
    return false;
}

bool AIBase::Run(AAIProcesser& agent) {
    FillArgvs(&agent);
    agent.OnExcudeNode(this);
    RunAll(vNexts, agent);
    agent.OnExcudeNodeEnd(this);
    return true;
}

}
