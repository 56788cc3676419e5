/*
 * Starts a walk from an event and serves its arguments to other nodes. Excude hands the agent the
 * event's integers and then the linked variables, so after two integers the first variable has
 * index 2. Reads go to a query or to that list, and writes go to the variable or the list.
 */
#include "ai/AINode.h"

#include "ai/AIData.h"

namespace morvane {

void AINode::Link(AISystem*, AIData& graph) {
    for (int guid : variables)
        if (AIVariable* variable = graph.GetVariable(guid)) _Variables.push_back(variable);
}

void AINode::Excude(AAIProcesser* pAgent, std::span<const int> argvs) {
    pAgent->FillRuntimeArgv(this, argvs);
    for (const AIVariable* variable : _Variables) pAgent->AddRuntimeArgv(this, variable);

    OnExcude(pAgent, this);
}

// As the base's, but without a second virtual call: most operands read a trigger's arguments.
int AINode::GetArgvValue(AAIProcesser* pAgent, int index, int cmdType) {
    int value = 0;
    GetArgvValue(pAgent, value, index, cmdType);
    return value;
}

bool AINode::GetArgvValue(AAIProcesser* pAgent, int& retValue, int index, int cmdType) {
    retValue = 0;
    if (cmdType >= 0) {
        if (!cmdTypes || cmdTypes->empty()) return false;
        // If GetCmdType gives null, the read falls through to the trigger's own arguments.
        if (const CmdArgv* query = GetCmdType(cmdType)) return query->GetValue(pAgent, retValue, index);
    }
    return pAgent && ReadElement(pAgent->GetRuntimeArgv(this), index, retValue);
}

void AINode::UpdateVariable(AAIProcesser* pAgent, int finalValue, int index) {
    if (!pAgent || index < 0) return;

    // With 2 integers given, index 3 is place 1, the second variable. If fewer integers came than
    // GetTypeArgvCount tells, the write goes to the list instead.
    const int given = pAgent->GetGivenCount(this), place = index - given;
    if (place >= 0 && place < std::ssize(_Variables) && given >= pAgent->GetTypeArgvCount(type, false)) {
        pAgent->SetVariableValue(_Variables[place], finalValue);
        return;
    }

    std::vector<int>* argvs = pAgent->GetRuntimeArgv(this);
    if (argvs && index < std::ssize(*argvs)) (*argvs)[index] = finalValue;
}

}
