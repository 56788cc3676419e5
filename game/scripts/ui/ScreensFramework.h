#pragma once

#include "startup/host/GameFramework.h"
#include "ui/GameUI.h"

namespace morvane {

// A framework with only the sample's UI, for examples, tests and benchmarks. Call `screens().StartUp()` once the file
// system is there.
class ScreensFramework : public GameFramework {
    TYPE(ScreensFramework, GameFramework)
public:
    Screens& screens() const { return *m_UI.screens; }
    const GameUI& ui() const { return m_UI; }

    bool OnUIWidgetTrigger(EventTriggerListener&, EventData&, EUIEventType event, int guid, int listIndex,
        std::span<const UserData> argvs) override {
        m_UI.tutor->OnWidgetEvent(event, guid, listIndex, argvs);
        return false;
    }

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;

private:
    GameUI m_UI;
};

}
