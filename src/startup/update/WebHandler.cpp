#include "startup/update/WebHandler.h"

#include "core/Logger.h"
#include "engine/base/Log.h"
#include "engine/net/HttpTask.h"

namespace morvane {

REGISTER(WebHandler)

void WebHandler::Init(WebHandler* handle) { ms_pInstance = handle; }
void WebHandler::SetPosCallback(const Answer& vCallback) {
    if (ms_pInstance) ms_pInstance->m_pPosyCallback = vCallback;
}

bool WebHandler::ReqHttp(const std::string& url, const Answer& onCallback, int reqRepeat, int timeout) {
    HttpRequest request;
    request.url = url;
    request.timeout = timeout;
    return Queue(std::move(request), onCallback, reqRepeat);
}

static HttpRequest Upload(const char* method, const std::string& url, const std::string& content, int timeout) {
    HttpRequest request;
    request.url = url;
    request.method = method;
    request.body = content;
    request.contentType = "application/json;charset=utf-8";
    request.timeout = timeout;
    return request;
}
bool WebHandler::PosHttp(
    const std::string& url, const std::string& content, const Answer& onCallback, int repeat, int timeout) {
    Queue(Upload("POST", url, content, timeout), onCallback, repeat);
    return false;
}
bool WebHandler::PutHttp(
    const std::string& url, const std::string& content, const Answer& onCallback, int repeat, int timeout) {
    Queue(Upload("PUT", url, content, timeout), onCallback, repeat);
    return false;
}

bool WebHandler::Queue(HttpRequest request, const Answer& onCallback, int attempts) {
    if (!ms_pInstance) return false;
    if (request.url.empty()) {
        const bool isGet = request.method == "GET", isPost = request.method == "POST";
        Logger::Warning(std::string(isGet ? "request" : isPost ? "post" : "put") + " http url is null");
        onCallback("Faild");
    } else ms_pInstance->StartRoutine(ms_pInstance->Send(std::move(request), onCallback, attempts));
    return true;
}

Routine WebHandler::Send(HttpRequest request, Answer onCallback, int attempts) {
    for (; attempts > 0; --attempts) {
        HttpResponse answer;
        {
            HttpTask task([&](HttpClient& client) { answer = client.Exchange(request); });
            while (!task.IsDone()) co_await NextFrame();
        }
        if (request.method == "POST" && !answer.body.empty()) log::Info("content:" + answer.body);
        if (answer.IsSuccess() && !answer.body.empty()) {
            onCallback(Judge(request, answer.body));
            co_return;
        }
        if (answer.result == HttpResponse::Complete && answer.status >= 400)
            answer.error = "status " + std::to_string(answer.status);
        Logger::Warning(answer.error.empty() ? "can't not request http:" + request.url
                                             : "http request error:[" + request.url + "] error:" + answer.error);
        co_await Seconds(1);
    }
    onCallback("Fail");
}

// What the callbacks get to hear of an answer.
std::string WebHandler::Judge(const HttpRequest& request, const std::string& answer) {
    if (answer.starts_with("Fail:")) return "Fail";
    if (request.method == "GET") return answer;
    if (answer.starts_with("Error:")) {
        log::Warning(answer);
        return "Fail";
    }
    m_pPosyCallback(answer);
    return answer;
}

}
