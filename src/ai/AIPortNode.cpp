/*
 * Serves a node's ports as its arguments: Link resolves their sources, FillArgvs copies the
 * sources' values in, and an index outside the list reads as 0 and false.
 */
#include "ai/AIPortNode.h"

namespace morvane {

void AIPortNode::Link(AISystem* pSystem, AIData& graph) {
    for (AI::DummyPort& port : Vars) port.Init(&graph, pSystem);
}

bool AIPortNode::GetArgvValue(AAIProcesser* pAgent, int& retValue, int index, int) {
    retValue = HasPort(index) ? Vars[index].GetValue(pAgent) : 0;
    return HasPort(index);
}

void AIPortNode::FillArgvs(AAIProcesser* pAgent) {
    for (AI::DummyPort& port : Vars) port.Fill(pAgent);
}

}
