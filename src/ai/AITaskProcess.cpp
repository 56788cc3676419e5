/*
 * Gives a delayed task its own copy of the context it was started in, and falls back on the agent
 * for cached data it does not hold itself.
 */
#include "ai/AITaskProcess.h"

#include "ai/AIAgent.h"
#include "ai/AITask.h"

namespace morvane {

REGISTER(AITaskProcess)

int AITaskProcess::GetDelayTime() const { return delayVariable ? delayVariable->GetValue(GetMain()) : delayTime; }

void AITaskProcess::CopyContext(AAIProcesser& source) {
    for (auto& [key, data] : source.GetCatchDatas()) AddCatchData(data, 0);

    for (auto& [port, value] : source.GetRuntimePortArgvs()) {
        SetPortArgv(port, value.slot0, 0);
        SetPortArgv(port, value.slot1, 1);
    }

    if (pTask->lockMemberVar)
        for (auto& [key, variable] : source.GetVariables()) SetVariableValue(variable);

    // Comes last, so that the task's ports as they read in the source now replace older values
    // copied above.
    for (const AI::DummyPort& port : pTask->Vars) SetPortArgv(&port, port.GetValue(&source));
}

int AITaskProcess::GetGUID() const { return pAgent ? pAgent->GetGUID() : 0; }

UserData AITaskProcess::GetCatchData(int64_t userID, bool bPop) {
    UserData own = AAIProcesser::GetCatchData(userID, bPop);
    return own || !pAgent ? own : pAgent->GetCatchData(userID, bPop);
}

void AITaskProcess::OnDestroy() {
    runtime = 0;
    delayTime = 0;
    delayVariable = nullptr;
}

}
