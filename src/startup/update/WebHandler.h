#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace engine {
struct HttpRequest;
}

namespace morvane {

// Sends small requests whose answers are texts; a failed one is sent again after a second. The static functions speak
// to the one handler there is. Without one they do nothing and answer false.
//
// Instead of an answer, callbacks get "Fail" if none came or the server refused, and "Faild" if there was no address.
class WebHandler : public Component {
    TYPE(WebHandler, Component)
public:
    using Answer = Callback<const std::string&>;

    // `timeout`: seconds for each of `reqRepeat` attempts.
    static bool ReqHttp(const std::string& url, const Answer& onCallback, int reqRepeat, int timeout);
    // These send JSON, and always answer false.
    static bool PosHttp(
        const std::string& url, const std::string& content, const Answer& onCallback, int repeat, int timeout);
    static bool PutHttp(
        const std::string& url, const std::string& content, const Answer& onCallback, int repeat, int timeout);
    static void SetPosCallback(const Answer& vCallback); // hears the good answers to all PosHttp and PutHttp

    static void Init(WebHandler* handle); // makes it the one; null: there is none
    void Awake() override { Init(this); }

private:
    static bool Queue(HttpRequest request, const Answer& onCallback, int attempts);
    Routine Send(HttpRequest request, Answer onCallback, int attempts);
    std::string Judge(const HttpRequest& request, const std::string& answer);

    static inline Ref<WebHandler> ms_pInstance;
    Answer m_pPosyCallback;
};

}
