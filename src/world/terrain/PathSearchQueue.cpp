/*
 * Carries requests from a waiting list through the search to a list of completed ones, from which
 * Deliver calls them back. With `inlineSteps` set, Add searches at once and the waiting list is
 * skipped.
 */
#include "world/terrain/PathSearchQueue.h"

#include <algorithm>

namespace morvane {

void PathSearchQueue::Add(Searcher pathSearcher) {
    if (!pathSearcher->IsValid()) return; // dropped without a callback
    if (inlineSteps > 0) pathSearcher->StartSearch();

    std::lock_guard guard(m_Lock);
    if (inlineSteps > 0) m_vPathSearcherCompletes.push_back({std::move(pathSearcher), inlineSteps});
    else m_vPathSearchers.push_back(std::move(pathSearcher));
}

PathSearchQueue::Searcher PathSearchQueue::TakeNext() {
    std::lock_guard guard(m_Lock);
    if (m_vPathSearchers.empty()) return nullptr;
    Searcher next = std::move(m_vPathSearchers.front());
    m_vPathSearchers.erase(m_vPathSearchers.begin());
    return next;
}

void PathSearchQueue::SearchAll() {
    while (Searcher pathSearcher = TakeNext()) {
        pathSearcher->StartSearch();
        // Released at the end of each round, before TakeNext locks the same mutex again.
        std::lock_guard guard(m_Lock);
        m_vPathSearcherCompletes.push_back({std::move(pathSearcher), 0});
    }
}

void PathSearchQueue::Deliver(bool bIsLogicStep) {
    {
        std::lock_guard guard(m_Lock);
        for (Complete& complete : m_vPathSearcherCompletes) {
            // A request with 2 steps is delivered by the second logic step. One from the job
            // thread has 0 and is due at once.
            if (complete.steps > 0 && bIsLogicStep) --complete.steps;
            if (complete.steps == 0) m_vDue.push_back(std::move(complete.pathSearcher));
        }
        // Moving a searcher out left its pointer null, which marks the entries to remove.
        std::erase_if(m_vPathSearcherCompletes, [](const Complete& complete) { return !complete.pathSearcher; });
    }

    // A callback may add requests, clear the queue, or deliver the rest itself.
    while (!m_vDue.empty()) {
        // Taken off the list before the call, so that a callback that clears the queue does not
        // free the running request.
        const Searcher pathSearcher = std::move(m_vDue.front());
        m_vDue.erase(m_vDue.begin());
        pathSearcher->DoCallback();
    }
}

void PathSearchQueue::Clear() {
    // A request in the middle of SearchAll is in none of these lists, so it is still completed and
    // delivered later.
    std::lock_guard guard(m_Lock);
    m_vPathSearchers.clear();
    m_vPathSearcherCompletes.clear();
    m_vDue.clear();
}

}
