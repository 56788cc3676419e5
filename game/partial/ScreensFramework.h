#pragma once

#include "ui/GameUI.h"

namespace morvane {

// A framework with only the sample's UI. Call `screens().StartUp()` once the file system is there.
class ScreensFramework : public WithGameUI<GameFramework> {
    TYPE(ScreensFramework, GameFramework)
public:
    Screens& screens() const { return *ui.screens; }

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
};

}
