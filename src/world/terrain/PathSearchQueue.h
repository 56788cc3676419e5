#pragma once

#include "world/terrain/IPathSearcher.h"

#include <memory>
#include <mutex>

namespace morvane {

// Takes path requests to the job thread and back. Requests are made, delivered and freed on the main thread.
class PathSearchQueue {
public:
    using Searcher = std::unique_ptr<IPathSearcher>;

    // Above 0: each request is searched at once and delivered after so many logic steps, so that a battle runs the same
    // on every machine.
    int inlineSteps = 0;

    void Add(Searcher pathSearcher);
    void SearchAll();                // on the job thread
    void Deliver(bool bIsLogicStep); // once a frame
    void Clear();                    // forgets all but what is being searched right now

private:
    struct Complete {
        Searcher pathSearcher;
        int steps; // until it is delivered
    };
    Searcher TakeNext();

    std::mutex m_Lock; // of the first two lists; never held while something is searched or called
    std::vector<Searcher> m_vPathSearchers;
    std::vector<Complete> m_vPathSearcherCompletes;
    std::vector<Searcher> m_vDue;
};

}
