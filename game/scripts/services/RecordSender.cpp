/*
 * Sends the waiting events as one JSON batch and drops them when the server accepts it.
 * SendToServer fixes the batch's end as a running count, and OnResponse erases from the front of
 * the cache up to that end.
 */
#include "services/RecordSender.h"

#include "engine/base/Json.h"
#include "engine/scene/Clock.h"
#include "startup/update/ServerList.h"
#include "startup/update/WebHandler.h"

namespace morvane {

REGISTER(RecordSender)

static constexpr int UploadTimeout = 5, ResponseTimeout = 30; // Seconds.

void RecordSender::Awake() {
    AUserActionManager::Awake();
    url = ServerList::GetUploadAddress();
}

// One attempt only: the next interval is the retry.
void RecordSender::SendToServer() {
    if (m_UserActionCache.empty() || url.empty() || theClock.unscaledTime < busyUntil) return;
    busyUntil = theClock.unscaledTime + ResponseTimeout;

    // With 10 events acknowledged and 5 waiting, the end is 15. If 3 more are appended before the
    // "ok", 5 are erased and 3 stay.
    const size_t batchEnd = acknowledged + m_UserActionCache.size();
    auto onResponse = [this, batchEnd](const std::string& response) { OnResponse(batchEnd, response); };
    WebHandler::PosHttp(url, ToJson(AllSaveDataStruct{m_UserActionCache}), {this, onResponse}, 1, UploadTimeout);
}

void RecordSender::OnResponse(size_t batchEnd, const std::string& response) {
    busyUntil = 0;
    // After a timeout two batches can overlap. If the one ending at 18 is accepted first, a late
    // "ok" for 15 must not erase anything.
    if (response != "ok" || batchEnd <= acknowledged) return;

    const size_t count = std::min(batchEnd - acknowledged, m_UserActionCache.size());
    m_UserActionCache.erase(m_UserActionCache.begin(), m_UserActionCache.begin() + count);
    acknowledged = batchEnd;
}

}
