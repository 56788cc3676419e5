/*
 * Fills the ports and hands the task to the main agent; the next nodes run only in Excude.
 */
#include "ai/AITask.h"

#include "ai/AIAgent.h"

namespace morvane {

bool AITask::Run(AAIProcesser& agent) {
    FillArgvs(&agent);
    if (AIAgent* main = agent.GetMain()) main->ExucdeTask(this, main == &agent ? nullptr : &agent);
    return true;
}

void AITask::Excude(AAIProcesser* pAgent, std::span<const int>) {
    AIWalk walk(*pAgent);
    RunAll(vNexts, *pAgent);
}

}
