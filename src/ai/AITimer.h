#pragma once

#include "ai/AIQueryNode.h"

namespace morvane {

// A timer: pauses, waits its period, fires, and starts over.
class AITimer final : public AIQueryNode {
public:
    using Base = AIQueryNode;

    float fTime = 0;        // the period in seconds; a timer without one never runs
    uint8_t loop = 1;       // repeats after the first firing; 0: without end
    float idleInterval = 0; // the pause in seconds

    void Excude(AAIProcesser* pAgent, std::span<const int> argvs) override;

    FIELDS(fTime, loop, idleInterval)
};

}
