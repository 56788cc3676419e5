#pragma once

#include "startup/host/GameFramework.h"
#include "ui/Screens.h"

namespace morvane {

// A framework with only the sample's UI, for examples, tests and benchmarks. Call `screens().StartUp()` once the file
// system is there.
class ScreensFramework : public GameFramework {
    TYPE(ScreensFramework, GameFramework)
public:
    Screens& screens() const { return *m_pScreens; }

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;

private:
    Ref<Screens> m_pScreens;
};

}
