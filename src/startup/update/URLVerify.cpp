/*
 * Tries a list of URLs in order on a background task and keeps the first that answers with status
 * 200. The owner polls isDone and then reads curURL, which withholds the shared result until the
 * task has ended.
 */
#include "startup/update/URLVerify.h"

#include "engine/net/HttpTask.h"

#include <algorithm>

namespace morvane {

URLVerify::URLVerify(std::vector<std::string> list) : m_UrlGroup(std::move(list)) {}
// Defined here because the header only declares HttpTask, and unique_ptr needs the complete type
// to delete it.
URLVerify::~URLVerify() = default;

static bool IsReachable(HttpClient& client, const std::string& url) {
    HttpRequest request;
    request.url = url;
    request.method = "HEAD";
    request.timeout = 5;
    // A redirect therefore counts as unreachable.
    request.followsRedirects = false;
    return client.Exchange(request).status == 200;
}

bool URLVerify::OnVerify(const std::string& url) {
    HttpClient client;
    return IsReachable(client, url);
}

void URLVerify::Start() {
    // A finished task also blocks a restart until Abort drops it.
    if (m_UrlGroup.empty() || m_Thread) return;

    m_bAborted = false;
    m_strFound.clear();
    m_Thread = std::make_unique<HttpTask>([this](HttpClient& client) {
        auto found = std::find_if(
            m_UrlGroup.begin(), m_UrlGroup.end(), [&](const std::string& url) { return IsReachable(client, url); });
        if (found != m_UrlGroup.end()) m_strFound = *found;
    });
}

void URLVerify::Abort() {
    m_Thread = nullptr;
    m_bAborted = true;
}

bool URLVerify::isDone() const { return m_bAborted || (m_Thread && m_Thread->IsDone()); }
std::string URLVerify::curURL() const { return !m_bAborted && isDone() ? m_strFound : ""; }

}
