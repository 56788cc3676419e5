/*
 * Links ports to variables. Init looks the GUIDs up in the tree, and Resolve then chooses at each
 * access: first the alternative that the task picks, then a valid reference port, then the port's
 * own variable.
 */
#include "agenttree/Port.h"

#include "agenttree/AgentTree.h"
#include "agenttree/AgentTreeTask.h"
#include "agenttree/Variables.h"

namespace morvane::AT {

void RefPort::Init(AgentTree& tree) {
    if (varGuid) m_pVariable = tree.FindVariable(varGuid);
}

void Port::Copy(const Port& port, bool bIncludeGuid) {
    int own = guid;
    *this = port;
    if (!bIncludeGuid) guid = own;
}

void Port::Init(AgentTree& tree) {
    variable = tree.FindVariable(guid);
    // Alternatives whose variable the tree does not know are left out, so dummyMap holds no null.
    for (auto& [producer, varGuid] : dummys)
        if (Variable* alternative = tree.FindVariable(varGuid)) dummyMap.emplace_back(producer, alternative);
    if (refPortID) pRefPort = tree.GetRefPort(refPortID);
}

void Port::Reset() {
    VisitVariables([](Variable& variable) { variable.Reset(); });
}

void Port::Destroy() {
    VisitVariables([](Variable& variable) { variable.Destroy(); });
}

Variable* Port::Resolve(AgentTreeTask* pTask) const {
    bool hasChoice = pTask && !dummyMap.empty();
    Variable* found = hasChoice ? pTask->Choose(*this) : nullptr;
    if (!found && pRefPort && pRefPort->IsValid()) found = pRefPort->GetVariable();
    else {
        if (!found) found = variable;
        if (found && hasChoice) found->DoFill();
    }

    // DoCall later starts the delegate's actions in this task; resolving without a task clears it.
    if (auto* delegate = VariableAs<VariableDelegate>(found)) delegate->SetTreeTask(pTask);
    return found;
}

}
