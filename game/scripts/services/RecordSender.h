#pragma once

#include "config/actions/AUserActionManager.h"

namespace morvane {

// Posts the flagged usage events to the game's server, one batch at a time, in the form of the cache file. Events leave
// the cache only when the server responds with "ok".
class RecordSender : public AUserActionManager {
    TYPE(RecordSender, AUserActionManager)
public:
    std::string url; // Starts as the server list's upload address. Nothing is sent while it is empty.

    void Awake() override;
    void SendToServer() override;
    size_t WaitingCount() const { return m_UserActionCache.size(); }

private:
    void OnResponse(size_t batchEnd, const std::string& response);

    size_t acknowledged = 0; // The number of events that the server has accepted; batchEnd includes them.
    double busyUntil = 0;    // A batch that gets no response stops blocking at this unscaled time.
};

}
