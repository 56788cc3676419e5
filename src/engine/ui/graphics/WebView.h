#pragma once

#include "engine/ui/graphics/Graphic.h"

#include <memory>

namespace engine {

// A page of the web inside the game. It is fetched, and its fate is told; nothing of it is drawn but the background.
class WebView : public Graphic {
    TYPE(WebView, Graphic)
public:
    bool isClosedByBackButton = true; // of the device; then its object goes inactive

    Event<const std::string& /*url*/> pageStarted;
    Event<int /*status*/, const std::string& /*url*/> pageFinished;
    Event<int /*code*/, const std::string& /*message*/> pageError; // no answer came

    WebView();
    ~WebView() override;
    void Load(const std::string& url);

    void Update() override;
    void OnDisable() override;

private:
    struct Page;
    std::unique_ptr<Page> page; // under way
};

}
