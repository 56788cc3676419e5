#pragma once

#include "ui/Panel.h"

namespace morvane {

// The title screen. A tap anywhere leads to the home screen.
class TitlePanel : public Panel {
    TYPE(TitlePanel, Panel)
protected:
    void OnLoaded() override;
};

}
