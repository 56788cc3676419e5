/*
 * Builds a script event from a node's command text and plays it after the nodes that follow. Link
 * resolves the trigger port and stores the event in pEvent. Run fills the port, runs the next
 * nodes and then passes pEvent to the agent with the port's value.
 */
#include "ai/AIEvent.h"

#include "actionevent/ActionEventCore.h"
#include "ai/AIData.h"
#include "ai/AISystem.h"
#include "core/Logger.h"
#include "engine/base/Numbers.h"

namespace morvane {

static std::string ProblemOf(const std::string& command) {
    // Without a colon, find gives npos and substr takes the whole text, so "12:a" and "12" both
    // give "12".
    const std::string type = command.substr(0, command.find(':'));
    const auto code = ParseNumber<int>(type);
    const bool isKnown = code && ActionEventCore::NewEvent(static_cast<EEventType>(*code));
    return isKnown ? "malformed event '" + command + "'" : "unknown type " + type;
}

void AIEvent::Link(AISystem* pSystem, AIData& graph) {
    if (triggerPort) triggerPort->Init(&graph, pSystem);
    if (!pSystem || evtCmd.empty()) return;

    pEvent = pSystem->BuildEvent(evtCmd);
    if (!pEvent && pSystem->HasCallback())
        Logger::Error(
            "AI graph " + std::to_string(graph.GUID) + ", node " + std::to_string(Guid) + ": " + ProblemOf(evtCmd));
}

int AIEvent::GetArgvValue(AAIProcesser* pAgent, int, int) { return triggerPort ? triggerPort->GetValue(pAgent) : 0; }

void AIEvent::FillArgvs(AAIProcesser* pAgent) {
    if (triggerPort) triggerPort->Fill(pAgent);
}

bool AIEvent::Run(AAIProcesser& agent) {
    FillArgvs(&agent);
    agent.OnExcudeNode(this);
    RunAll(vNexts, agent);

    // The next nodes may have released the agent, so this is asked after they ran. The port's
    // value is also read only now.
    if (pEvent && !agent.IsReleased()) agent.TriggerEvent(pEvent, GetArgvValue(&agent, 0, -1));
    agent.OnExcudeNodeEnd(this);
    return true;
}

}
