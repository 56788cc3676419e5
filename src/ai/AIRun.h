#pragma once

#include "ai/AAIProcesser.h"

namespace morvane {

// One event or firing timer of an agent, for the length of a scope. Its nodes may raise further events to the same
// agent. Each of those keeps its own arguments and port values: what it replaces of a run around it comes back at its
// end. The values of nodes that only the inner run has used stay.
class AIRun {
public:
    const unsigned id;

    explicit AIRun(AAIProcesser& processor);
    ~AIRun();
    AIRun(const AIRun&) = delete;
    AIRun& operator=(const AIRun&) = delete;

    // Whether `other` is the id of a run around this one.
    bool IsInside(unsigned other) const {
        for (const AIRun* run = outer; run; run = run->outer)
            if (run->id == other) return true;
        return false;
    }

private:
    AIArguments& arguments;
    AIRun* const outer;
    const size_t ports, lists; // where its entries among the replaced ones begin
};

}
