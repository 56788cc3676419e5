#pragma once

#include "core/Engine.h"
#include "engine/scene/Component.h"

namespace morvane {

// Shows a web page, with buttons if it asks something.
class WebViewPanel : public Component {
    TYPE(WebViewPanel, Component)
public:
    static void InitInstance(WebViewPanel* panel); // the one that the static functions speak to
};

}
