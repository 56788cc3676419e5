#pragma once

#include "ai/AAIProcesser.h"

namespace morvane {

// A started task: waits its delay, then runs the task's next nodes. It reads the agent's variables and cached data
// where it has none of its own.
class AITaskProcess final : public AAIProcesser {
    TYPE(AITaskProcess, AAIProcesser)
public:
    using AAIProcesser::GetCatchData;

    Ref<AIAgent> pAgent;
    AITask* pTask = nullptr;
    int runtime = 0; // milliseconds waited
    int delayTime = 0;
    const AIVariable* delayVariable = nullptr; // replaces delayTime, and may change during the wait

    int GetDelayTime() const;
    // Copies cached data and port values, and the variables if the task asks for them.
    void CopyContext(AAIProcesser& source);

    AIAgent* GetMain() const override { return pAgent.Get(); }
    int GetGUID() const override;
    UserData GetCatchData(int64_t userID, bool bPop = false) override;

private:
    void OnReBuild() override {}
    void OnReset() override {}
    void InnerUpdate(float) override {}
    void OnDestroy() override;
};

}
