/*
 * Restarts a timer record from its node's settings, and rewrites the list elements that follow
 * variables, skipping indexes outside the list.
 */
#include "ai/AIRuntime.h"

#include "ai/AITimer.h"

namespace morvane {

void RuntimeTimer::Reload() {
    runging_time = AIMilliseconds(pTimer->fTime);
    runging_loop = pTimer->loop;
    idleInterval = AIMilliseconds(pTimer->idleInterval);
}

void RuntimeValues::Update(const AAIProcesser* pAgent) {
    for (const VarBind& bind : varBinds)
        if (bind.variable && bind.index >= 0 && bind.index < std::ssize(values))
            values[bind.index] = bind.variable->GetValue(pAgent);
}

// The vectors keep their capacity for the next use.
void RuntimeValues::Clear() {
    values.clear();
    varBinds.clear();
    given = 0;
}

}
