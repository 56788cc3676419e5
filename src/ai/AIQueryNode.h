#pragma once

#include "ai/AIBase.h"
#include "ai/AIPorts.h"

namespace morvane {

// Base of trigger nodes and timers: the nodes that can put queries to the battle before their next nodes run.
class AIQueryNode : public AIBase {
public:
    using Base = AIBase;
    using AIBase::GetArgvValue;

    std::optional<std::vector<CmdArgv>> cmdTypes;

    // Stores the result of one of the queries for this agent.
    void FillCmdArgvs(AAIProcesser* pAgent, const CmdArgv* cmdArgv, std::span<const int> argvs);

    CmdArgv* GetCmdType(int cmdType) override;
    bool GetArgvValue(AAIProcesser* pAgent, int& retValue, int index, int cmdType) override;

    FIELDS(cmdTypes)
};

}
