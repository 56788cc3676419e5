/*
 * Resolves where ports take their values from and carries reads and writes there. Init must come
 * first, as it turns GUIDs into pointers to a variable or a node. A DummyPort sees a node's value
 * only after Fill has stored it with the agent, while an OpPort asks its node at each read.
 */
#include "ai/AIPorts.h"

#include "ai/AIData.h"

namespace morvane {

bool CmdArgv::GetValue(AAIProcesser* pAgent, int& retValue, int index) const {
    // The query's own reqArgvs come first, and an index they can't serve is looked up in the
    // agent's list.
    if (ReadElement(reqArgvs ? &*reqArgvs : nullptr, index, retValue)) return true;
    return pAgent && ReadElement(pAgent->GetRuntimeArgv(this), index, retValue);
}

namespace AI {

void DummyPort::Init(AIData* aiData, AISystem* pAISystem) {
    // Cleared first, so that initialising again without a source leaves no old link behind.
    pVariable = nullptr;
    pNode = nullptr;
    if (nodeGuid == NoSource || !aiData) return;

    if (cmdType == VariableSource) pVariable = aiData->LinkVariable(pAISystem, nodeGuid);
    else pNode = aiData->GetBase(nodeGuid);
}

void DummyPort::Fill(AAIProcesser* pAgent) {
    // A variable source needs no copy, because GetValue reads it directly.
    if (pAgent && pNode) pAgent->SetPortArgv(this, pNode->GetArgvValue(pAgent, nodeArgv, cmdType));
}

int DummyPort::GetValue(AAIProcesser* pAgent, int) const {
    if (pVariable) return pVariable->GetValue(pAgent);

    int result = value;
    if (pAgent) pAgent->RefPortArgv(this, result);
    return result;
}

void DummyPort::SetValue(int newValue, AAIProcesser* pAgent, int) {
    if (pVariable) {
        if (pAgent) pAgent->SetVariableValue(pVariable, newValue);
    } else if (pAgent) {
        // The port belongs to a graph that agents share, so a value meant for one agent is stored
        // with that agent. The constant itself changes only without an agent.
        pAgent->SetPortArgv(this, newValue);
    } else if (!constValue) {
        value = newValue;
    }
}

void OpPort::Init(AISystem* pAISystem, AIData* pAI) {
    auto link = [&](int guid, int source, AIBase*& node, AIVariable*& variable, CmdArgv*& query) {
        // A slot gets a variable or a node but not both, and a query only along with a node.
        // GetValue and SetValue rely on this when they test the variable first.
        variable = pAI && source == VariableSource ? pAI->LinkVariable(pAISystem, guid) : nullptr;
        node = pAI && source != VariableSource ? pAI->GetBase(guid) : nullptr;
        query = node ? node->GetCmdType(source) : nullptr;
    };
    link(nodeGuid, cmdType, pNode, pVariable, pCmdArgv);
    link(nodeGuidOp, cmdTypeOp, pNodeOp, pVariableOp, pCmdArgvOp);
}

int OpPort::GetValue(AAIProcesser* pAgent, int slot) const {
    if (const AIVariable* variable = slot ? pVariableOp : pVariable) return variable->GetValue(pAgent);

    int result = value;
    AIBase* node = slot ? pNodeOp : pNode;
    // Both slots start from the same constant, but the agent is asked for each slot separately.
    if (!node) {
        if (pAgent) pAgent->RefPortArgv(this, result, slot);
        return result;
    }

    int index = slot ? nodeArgvOp : nodeArgv;
    const CmdArgv* query = slot ? pCmdArgvOp : pCmdArgv;
    if (query && query->GetValue(pAgent, result, index)) return result;
    // Reached without a query or if the query lacks the index; -1 then selects the node's own
    // arguments instead of a query.
    return node->GetArgvValue(pAgent, index, -1);
}

void OpPort::SetValue(int newValue, AAIProcesser* pAgent, int slot) {
    if (!pAgent) return;

    // A slot with neither source drops the write, whereas a DummyPort would store it with the
    // agent.
    if (const AIVariable* variable = slot ? pVariableOp : pVariable) pAgent->SetVariableValue(variable, newValue);
    else if (AIBase* node = slot ? pNodeOp : pNode)
        node->UpdateVariable(pAgent, newValue, slot ? nodeArgvOp : nodeArgv);
}

}

}
