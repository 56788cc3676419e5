/*
 * Runs GET, POST and PUT requests alongside the frame loop. The static functions pass a request to
 * the active handler, whose member functions reject an empty URL or start a Send routine for it.
 * Send waits for the exchange frame by frame, retries failures, and hands a good response through
 * Interpret to the callback. Each request has its own routine, so several can be under way at once
 * and may finish in a different order.
 */
#include "startup/update/WebHandler.h"

#include "engine/base/Log.h"
#include "engine/net/HttpTask.h"

namespace morvane {

REGISTER(WebHandler)

void WebHandler::Init(WebHandler* handle) { ms_pInstance = handle; }
void WebHandler::SetPosCallback(const ResponseCallback& vCallback) {
    // The callback is stored in the handler that is active now, so one set before Init is dropped,
    // and it does not carry over to another handler.
    if (ms_pInstance) ms_pInstance->m_pPosyCallback = vCallback;
}

bool WebHandler::ReqHttp(const std::string& url, const ResponseCallback& onCallback, int reqRepeat, int timeout) {
    if (!ms_pInstance) {
        log::Error("cannot request " + url + ": the host has no WebHandler");
        return false;
    }

    // True means only that a handler took the request. An empty URL also returns true, and is
    // reported through the callback.
    ms_pInstance->ReadHttp(url, onCallback, reqRepeat, timeout);
    return true;
}

bool WebHandler::PosHttp(
    const std::string& url, const std::string& content, const ResponseCallback& onCallback, int repeat, int timeout) {
    if (ms_pInstance) ms_pInstance->PostHttp(url, content, onCallback, repeat, timeout);
    return false;
}

bool WebHandler::PutHttp(
    const std::string& url, const std::string& content, const ResponseCallback& onCallback, int repeat, int timeout) {
    if (ms_pInstance) ms_pInstance->InnerPutHttp(url, content, onCallback, repeat, timeout);
    return false;
}

static HttpRequest MakeRequest(const char* method, const std::string& url, const std::string& content, int timeout) {
    HttpRequest request;
    request.url = url;
    request.method = method;
    request.body = content;
    if (request.method != "GET") request.contentType = "application/json;charset=utf-8";
    request.timeout = timeout;
    return request;
}

static void RejectEmptyUrl(const char* warning, const WebHandler::ResponseCallback& onCallback) {
    log::Warning(warning);
    // Runs before the request function returns to its caller, unlike results that had to wait for
    // an exchange.
    onCallback("Faild");
}

void WebHandler::ReadHttp(const std::string& url, const ResponseCallback& onCallback, int reqRepeat, int timeout) {
    if (url.empty()) return RejectEmptyUrl("request http url is null", onCallback);
    StartRoutine(Send(MakeRequest("GET", url, {}, timeout), onCallback, reqRepeat));
}

void WebHandler::PostHttp(
    const std::string& url, const std::string& content, const ResponseCallback& onCallback, int repeat, int timeout) {
    if (url.empty()) return RejectEmptyUrl("post http url is null", onCallback);
    StartRoutine(Send(MakeRequest("POST", url, content, timeout), onCallback, repeat));
}

void WebHandler::InnerPutHttp(
    const std::string& url, const std::string& content, const ResponseCallback& onCallback, int repeat, int timeout) {
    if (url.empty()) return RejectEmptyUrl("put http url is null", onCallback);
    StartRoutine(Send(MakeRequest("PUT", url, content, timeout), onCallback, repeat));
}

// Takes its arguments by value, because the routine outlives the call that started it and
// references could dangle across a co_await. With 0 attempts or fewer, nothing is sent and the
// callback gets "Fail".
Routine WebHandler::Send(HttpRequest request, ResponseCallback onCallback, int attempts) {
    for (; attempts > 0; --attempts) {
        HttpResponse response;
        {
            // The task works on `response` and `request` by reference. Both live in the routine's
            // frame, and the inner block ends the task before the response is read.
            HttpTask task([&](HttpClient& client) { response = client.Exchange(request); });
            while (!task.IsDone()) co_await NextFrame();
        }

        if (request.method == "POST" && !response.body.empty()) log::Info("content:" + response.body);
        // A success with an empty body counts as a failed attempt and is retried.
        if (response.IsSuccess() && !response.body.empty()) {
            onCallback(Interpret(request, response.body));
            co_return;
        }

        // An exchange that completed with an error status is described by that status in the
        // warning: 404 gives "status 404".
        if (response.result == HttpResponse::Complete && response.status >= 400)
            response.error = "status " + std::to_string(response.status);
        log::Warning(response.error.empty() ? "can't not request http:" + request.url
                                            : "http request error:[" + request.url + "] error:" + response.error);
        co_await RealSeconds(1);
    }
    onCallback("Fail");
}

// Returns what the callback receives for a successful response.
std::string WebHandler::Interpret(const HttpRequest& request, const std::string& response) {
    // Tested before the GET shortcut, so it applies to all three methods, while "Error:" matters
    // only for POST and PUT. Send ends after this call, so a refusal is not retried.
    if (response.starts_with("Fail:")) return "Fail";
    if (request.method == "GET") return response;
    if (response.starts_with("Error:")) {
        log::Warning(response);
        return "Fail";
    }

    // Runs before the request's own callback, which Send calls with the returned text.
    m_pPosyCallback(response);
    return response;
}

}
