#pragma once

#include "ai/AIPortNode.h"

namespace morvane {

// An execution node. The kinds below are built in; any other `type` is a command for the script layer's callback.
class AIExcude final : public AIPortNode {
public:
    using Base = AIPortNode;

    enum BuiltIn {        // the ports:
        ReadVariable = 2, // agent (0: this one), variable, result
        RandomValue = 9,  // min, max (excluded), result
        ForEachShared,    // item
        ClearShared,      //
        AddShared,        // value
        CountShared,      // result
        SharedItem,       // index, result
        Loop,             // count, and optionally the round
    };

    int type = 0;

    void UpdateVariable(AAIProcesser* pAgent, int finalValue, int index) override;

    FIELDS(type)

private:
    bool Run(AAIProcesser& agent) override;
    void RunBuiltIn(AAIProcesser& agent);
    void RunLoop(AAIProcesser& agent);
};

}
