#include "ai/AIEvent.h"

#include "ai/AISystem.h"

namespace morvane {

void AIEvent::Link(AISystem* pSystem, AIData& graph) {
    if (triggerPort) triggerPort->Init(&graph, pSystem);
    if (pSystem && !evtCmd.empty()) pEvent = pSystem->BuildEvent(evtCmd);
}

int AIEvent::GetArgvValue(AAIProcesser* pAgent, int, int) { return triggerPort ? triggerPort->GetValue(pAgent) : 0; }

void AIEvent::FillArgvs(AAIProcesser* pAgent) {
    if (triggerPort) triggerPort->Fill(pAgent);
}

bool AIEvent::Run(AAIProcesser& agent) {
    FillArgvs(&agent);
    agent.OnExcudeNode(this);
    RunAll(vNexts, agent);

    if (pEvent && !agent.IsReleased()) agent.TriggerEvent(pEvent, GetArgvValue(&agent, 0, -1));
    agent.OnExcudeNodeEnd(this);
    return true;
}

}
