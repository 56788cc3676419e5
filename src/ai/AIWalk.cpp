/*
 * Cuts a walk short by making stepsLeft negative, so that later steps fail too, and logs this at
 * most once per walk and graph.
 */
#include "ai/AIWalk.h"

#include "ai/AIData.h"
#include "core/Logger.h"

namespace morvane {

int AIWalk::depth = 0;
int AIWalk::stepsLeft = 0;

bool AIWalk::GiveUp(const AIBase& node) {
    bool isFirst = std::exchange(stepsLeft, -1) >= 0;
    if (!isFirst || (node.ownerAI && std::exchange(node.ownerAI->m_bRanAway, true))) return false;

    Logger::Error(
        "AI graph " + std::to_string(node.GetAIID()) + " does not end: stopped at node " + std::to_string(node.Guid));
    return false;
}

}
