/*
 * Finds the command of a graph node by its type and runs it over the node's ports, after checking
 * that the type may be used as a node.
 */
#include "ai/battle/AIExcuderHandler.h"

#include "ai/AIExcude.h"
#include "ai/AIUtil.h"
#include "ai/battle/CommandCall.h"

namespace morvane {

bool AIExcuderHandler::OnExcude(AFramework* pFramwork, AAIProcesser* pAgent, AIExcude* pExcuder) {
    if (!pExcuder || std::ssize(pExcuder->Vars) != AIUtil::GetTypeArgvCount(pExcuder->type, false)) return false;
    return DoHandle(pFramwork, pAgent, pExcuder->type, pExcuder->Vars);
}

bool AIExcuderHandler::DoHandle(AFramework* pFramwork, AAIProcesser* pAgent, int type, std::span<AI::DummyPort> Ports) {
    const BattleCommand* command = BattleCommand::Find(type);
    if (!pFramwork || !pAgent || !command || !(command->use & BattleCommand::Node)) return false;

    CommandCall call(*pFramwork, *pAgent, Ports);
    // A row with PassesOn does its work and still yields false: 313 changes the damage of the hit,
    // yet later callbacks are asked.
    return command->run(call) && !(command->use & BattleCommand::PassesOn);
}

}
