/*
 * Runs an execution node's built-in operation and the nodes after it. The two loop kinds run those
 * nodes once per round, while other kinds run them once after RunBuiltIn. A type without a case
 * there still gets the OnExcudeNode and OnExcudeNodeEnd calls and runs its next nodes.
 */
#include "ai/AIExcude.h"

namespace morvane {

void AIExcude::UpdateVariable(AAIProcesser* pAgent, int finalValue, int index) {
    if (pAgent && HasPort(index)) pAgent->SetPortArgv(&Vars[index], finalValue);
}

bool AIExcude::Run(AAIProcesser& agent) {
    FillArgvs(&agent);
    agent.OnExcudeNode(this);

    if (type == ForEachShared || type == Loop) {
        RunLoop(agent);
    } else {
        RunBuiltIn(agent);
        RunAll(vNexts, agent);
    }

    agent.OnExcudeNodeEnd(this);
    return true;
}

void AIExcude::RunBuiltIn(AAIProcesser& agent) {
    auto in = [&](int port) { return Vars[port].GetValue(&agent); };
    auto out = [&](int port, int value) { Vars[port].SetValue(value, &agent); };

    switch (type) {
    case ReadVariable:
        // Checking the highest port index covers the lower ones too, so `in` and `out` can index
        // Vars directly.
        if (HasPort(2)) {
            // An id of 0 or less means this agent, and one that isn't found makes the result 0.
            const AAIProcesser* holder = in(0) > 0 ? agent.FindAgent(in(0)) : &agent;
            out(2, holder ? holder->GetVariableValue(GetAIID(), in(1)) : 0);
        }
        break;
    case RandomValue:
        if (HasPort(2)) out(2, agent.GetRandom(in(0), in(1)));
        break;
    case ClearShared: agent.ClearShareList(); break;
    case AddShared:
        if (HasPort(0)) agent.AddShareList(in(0));
        break;
    case CountShared:
        if (HasPort(0)) out(0, agent.GetShareListCount());
        break;
    case SharedItem:
        if (HasPort(1)) out(1, agent.GetShareList(in(0)));
        break;
    }
}

void AIExcude::RunLoop(AAIProcesser& agent) {
    if (!HasPort(0)) return;

    AIWalk walk(agent);
    // The count is read once, so items that the body adds to the shared list get no round. A count
    // of 0 or less runs nothing.
    int rounds = type == Loop ? Vars[0].GetValue(&agent) : agent.GetShareListCount();
    // Each round takes a walk step of its own, and the loop ends early when Step refuses one.
    for (int i = 0; i < rounds && walk.Step(*this); ++i) {
        if (type == ForEachShared) Vars[0].SetValue(agent.GetShareList(i), &agent);
        else if (HasPort(1)) Vars[1].SetValue(i, &agent);
        RunAll(vNexts, agent);
    }
}

}
