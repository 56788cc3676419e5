/*
 * Looks up a cell's graph id through its owner and a variable's value through the agent.
 */
#include "ai/AICell.h"

#include "ai/AIData.h"

namespace morvane {

int AICell::GetAIID() const { return ownerAI ? ownerAI->GUID : 0; }

int AIVariable::GetValue(const AAIProcesser* pAgent) const { return pAgent ? pAgent->GetVariableValue(this) : value; }

}
