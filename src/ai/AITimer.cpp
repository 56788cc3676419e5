/*
 * Passes a firing on only for a bound agent and existing next nodes.
 */
#include "ai/AITimer.h"

namespace morvane {

void AITimer::Excude(AAIProcesser* pAgent, std::span<const int>) {
    if (pAgent->GetBindTrigger() && vNexts) OnExcude(pAgent, this);
}

}
