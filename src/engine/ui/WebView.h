#pragma once

#include "engine/net/HttpTask.h"
#include "engine/ui/Graphic.h"

#include <memory>

namespace engine {

// A page of the web inside the game. It is fetched, and its fate is told; nothing of it is drawn but the background.
class WebView : public Graphic {
    TYPE(WebView, Graphic)
public:
    bool isClosedByBackButton = true; // of the device; then its object goes inactive

    Event<const std::string& /*url*/> pageStarted;
    Event<int /*status*/, const std::string& /*url*/> pageFinished;
    Event<HttpAnswer::Result, const std::string& /*message*/> pageError; // no answer came

    void Load(const std::string& url);

    void Update() override;
    void OnDisable() override;

private:
    struct Page {
        HttpRequest request;
        HttpAnswer answer;
        std::unique_ptr<HttpTask> task; // the last member: its end comes first
    };
    std::unique_ptr<Page> page; // under way
};

}
