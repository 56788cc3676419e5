#pragma once

#include "ai/AAIProcesser.h"

namespace morvane {

// Marks a processor as running for the length of a scope, and bounds the work that one event or one frame can cause
// for an agent, nested events included. A graph that exceeds a bound is cut short and reported once.
class AIWalk {
public:
    static constexpr int MaxSteps = 100000, MaxDepth = 256;

    explicit AIWalk(AAIProcesser& processor) : processor(processor) {
        ++processor.m_nWalks;
        if (depth++ == 0) stepsLeft = MaxSteps;
    }
    ~AIWalk() {
        --depth;
        --processor.m_nWalks;
    }
    AIWalk(const AIWalk&) = delete;
    AIWalk& operator=(const AIWalk&) = delete;

    // Counts one node or one round of a loop. False if the walk must end: it is over its bounds, or a callback has
    // unloaded the processor.
    [[nodiscard]] bool Step(const AIBase& node) {
        if (processor.m_bReleased) return false;
        if (stepsLeft <= 0 || depth > MaxDepth) return GiveUp(node);
        --stepsLeft;
        return true;
    }

private:
    static bool GiveUp(const AIBase& node);

    static int depth;
    static int stepsLeft; // negative once the walk has given up
    AAIProcesser& processor;
};

}
