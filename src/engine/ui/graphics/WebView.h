#pragma once

#include "engine/ui/graphics/Graphic.h"

#include <memory>

namespace engine {

// An in-game web page. It fetches the page and reports the result, but draws only its background.
class WebView : public Graphic {
    TYPE(WebView, Graphic)
public:
    bool isClosedByBackButton = true; // the device's back button deactivates the object

    Event<const std::string& /*url*/> pageStarted;
    Event<int /*status*/, const std::string& /*url*/> pageFinished;
    Event<int /*code*/, const std::string& /*message*/> pageError; // no response arrived
    Event<> closed;                                                // by the back button

    WebView();
    ~WebView() override;
    void Load(const std::string& url);

    void Update() override;
    void OnDisable() override;

private:
    struct Page;
    std::unique_ptr<Page> page; // the request in progress
};

}
