#pragma once

#include "ui/Panel.h"

namespace morvane {

// The title screen. A tap leads to the home screen, except on the bottom line, whose link explains the game.
class TitlePanel : public Panel {
    TYPE(TitlePanel, Panel)
public:
    void Update(float) override; // keeps the screen covered by the picture

protected:
    void OnLoaded() override;
    void OnShown() override { Update(0); } // covered from the first frame on
};

}
