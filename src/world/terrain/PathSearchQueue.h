#pragma once

#include "world/terrain/IPathSearcher.h"

#include <memory>
#include <mutex>

namespace morvane {

// Passes path requests to the job thread and back. Requests are created, delivered and freed on the main thread.
class PathSearchQueue {
public:
    using Searcher = std::unique_ptr<IPathSearcher>;

    // If positive, each request is searched immediately and delivered after this many logic steps, which makes battles
    // deterministic.
    int inlineSteps = 0;

    void Add(Searcher pathSearcher);
    void SearchAll();                // on the job thread
    void Deliver(bool bIsLogicStep); // once a frame
    void Clear();                    // drops all requests but the one being searched

private:
    struct Complete {
        Searcher pathSearcher;
        int steps; // logic steps until delivery
    };
    Searcher TakeNext();

    std::mutex m_Lock; // guards the next two lists; never held during a search or callback
    std::vector<Searcher> m_vPathSearchers;
    std::vector<Complete> m_vPathSearcherCompletes;
    std::vector<Searcher> m_vDue;
};

}
