/*
 * Finds a node's queries by type and reads or stores their results per agent.
 */
#include "ai/AIQueryNode.h"

namespace morvane {

void AIQueryNode::FillCmdArgvs(AAIProcesser* pAgent, const CmdArgv* cmdArgv, std::span<const int> argvs) {
    if (pAgent) pAgent->FillRuntimeArgv(cmdArgv, argvs);
}

// Of two queries with the same type the first wins. The result points into cmdTypes, which must
// not be resized while it is in use.
CmdArgv* AIQueryNode::GetCmdType(int cmdType) {
    if (cmdType < 0 || !cmdTypes) return nullptr;

    for (CmdArgv& query : *cmdTypes)
        if (query.type == cmdType) return &query;
    return nullptr;
}

bool AIQueryNode::GetArgvValue(AAIProcesser* pAgent, int& retValue, int index, int cmdType) {
    retValue = 0;
    const CmdArgv* query = GetCmdType(cmdType);
    return query && query->GetValue(pAgent, retValue, index);
}

}
