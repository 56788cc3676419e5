/*
 * Answers the query lists of trigger nodes and timers. Both OnExcude methods end in
 * ResolveQueries, which for each query empties the shared list, lets BuildArgv append the finished
 * record and has the node take its values from there. The node must be filled before End, which
 * empties the list again.
 */
#include "ai/battle/AICmdArgvHandler.h"

#include "ai/AINode.h"
#include "ai/AITimer.h"
#include "ai/AIUtil.h"
#include "ai/battle/CommandCall.h"
#include "framework/module/AFramework.h"
#include "world/AWorldNode.h"

namespace morvane {

std::vector<int>& AICmdArgvHandler::GetArgvs(AFramework* pFramework) { return pFramework->shareParams().LogicArgvs; }

// The record is built aside, since a query that changes the battle may raise events whose nodes have queries too.
bool AICmdArgvHandler::BuildArgv(
    AFramework* pFramework, AAIProcesser* pAgent, int type, std::span<const int> reqArgvs) {
    if (!pFramework || !pAgent) return false;

    const BattleCommand* query = BattleCommand::Find(type);
    // The Query flag is needed too, so a type that is only a command, such as 55, is refused here
    // even though it is found.
    const bool isKnown =
        query && query->use & BattleCommand::Query && std::ssize(reqArgvs) == AIUtil::GetTypeArgvCount(type, true);

    CommandCall call(*pFramework, *pAgent, isKnown ? reqArgvs : std::span<const int>());
    const bool isResolved = isKnown && query->run(call);

    const std::span<const int> record = isResolved ? call.GetRecord() : reqArgvs;
    std::vector<int>& argvs = GetArgvs(pFramework);
    argvs.insert(argvs.end(), record.begin(), record.end());
    return isResolved;
}

static bool ResolveQueries(AFramework* framework, AAIProcesser* agent, AIQueryNode& node) {
    if (!framework) return false;

    for (const CmdArgv& query : *node.cmdTypes) {
        // The check comes before Begin, so a malformed query leaves the shared list alone. The
        // queries ahead of it have already filled the node, and those after it are not run.
        if (!query.reqArgvs || std::ssize(*query.reqArgvs) != AIUtil::GetTypeArgvCount(query.type, true)) return false;

        AICmdArgvHandler::Begin(framework);
        if (AICmdArgvHandler::BuildArgv(framework, agent, query.type, *query.reqArgvs))
            node.FillCmdArgvs(agent, &query, AICmdArgvHandler::GetArgvs(framework));
        AICmdArgvHandler::End(framework);
    }
    return true;
}

bool AINodeExcude::OnExcude(AFramework* pFramework, AAIProcesser* pAgent, AINode* pNode) {
    return pNode && pNode->cmdTypes && ResolveQueries(pFramework, pAgent, *pNode);
}

// The timers of the dead are silent. Events and tasks, such as those of the death itself, still run.
bool AITimerExcude::OnExcude(AFramework* pFramework, AAIProcesser* pAgent, AITimer* pNode) {
    // An agent that is not bound to a world node has no owner to be dead, so its timer goes on to
    // the queries.
    const auto* owner = pAgent ? As<AWorldNode>(pAgent->GetBindTrigger()) : nullptr;
    if (owner && owner->IsKilled()) return false;
    return pNode && (!pNode->cmdTypes || ResolveQueries(pFramework, pAgent, *pNode));
}

}
