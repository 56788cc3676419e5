#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace engine {
struct HttpRequest;
}

namespace morvane {

// Sends small HTTP requests with string responses, and retries a failed one after a second. The static functions act on
// the active handler; without one they do nothing and return false.
//
// A callback receives the response, or "Fail" if there was none or the server refused, or "Faild" for an empty URL.
class WebHandler : public Component {
    TYPE(WebHandler, Component)
public:
    using ResponseCallback = Callback<const std::string&>;

    // Makes up to `reqRepeat` attempts of at most `timeout` seconds each.
    static bool ReqHttp(const std::string& url, const ResponseCallback& onCallback, int reqRepeat, int timeout);
    // These two send JSON, and always return false.
    static bool PosHttp(const std::string& url, const std::string& content, const ResponseCallback& onCallback,
        int repeat, int timeout);
    static bool PutHttp(const std::string& url, const std::string& content, const ResponseCallback& onCallback,
        int repeat, int timeout);
    static void SetPosCallback(
        const ResponseCallback& vCallback); // Also receives every successful POST and PUT response.

    static void Init(WebHandler* handle); // Sets the active handler, which may be null.
    void Awake() override { Init(this); }

    // The same requests, sent through this handler.
    void ReadHttp(const std::string& url, const ResponseCallback& onCallback, int reqRepeat, int timeout);
    void PostHttp(const std::string& url, const std::string& content, const ResponseCallback& onCallback, int repeat,
        int timeout);
    void InnerPutHttp(const std::string& url, const std::string& content, const ResponseCallback& onCallback,
        int repeat, int timeout);
    void Clear() {} // There is no queue to empty: each request is sent at once, and is not stopped by this.

private:
    Routine Send(HttpRequest request, ResponseCallback onCallback, int attempts);
    std::string Interpret(const HttpRequest& request, const std::string& response);

    static inline Ref<WebHandler> ms_pInstance;
    ResponseCallback m_pPosyCallback;
};

}
