/*
 * Runs one page request at a time in a task and reports its outcome as an event. Load starts the
 * task and Update polls it, so results arrive only while Update is being called.
 */
#include "engine/ui/graphics/WebView.h"

#include "engine/input/Input.h"
#include "engine/net/HttpTask.h"

namespace engine {

REGISTER(WebView)

struct WebView::Page {
    HttpRequest request;
    HttpResponse response;
    std::unique_ptr<HttpTask> task; // declared last, so that it stops before the others are destroyed
};

WebView::WebView() = default;
WebView::~WebView() = default;

void WebView::Load(const std::string& url) {
    // Replaces a request still in progress, for which neither pageFinished nor pageError is then
    // raised.
    page = std::make_unique<Page>();
    page->request.url = url;
    page->request.idleTimeout = 20;
    page->task = std::make_unique<HttpTask>(
        [page = page.get()](HttpClient& client) { page->response = client.Exchange(page->request); });
    pageStarted.Raise(url);
}

void WebView::Update() {
    if (page && page->task->IsDone()) {
        // Taking the page out first lets an event handler call Load without destroying the
        // response and URL that the event's arguments refer to.
        const auto done = std::move(page);
        const HttpResponse& response = done->response;
        if (response.result == HttpResponse::Complete) pageFinished.Raise(response.status, done->request.url);
        else pageError.Raise(response.result, response.error);
    }

    if (!isClosedByBackButton || !theInput.IsButtonDown("Cancel")) return;
    Owner().SetActive(false);
    closed.Raise();
}

void WebView::OnDisable() {
    // Abandons the request without raising an event for it.
    page = nullptr;
    Base::OnDisable();
}

}
