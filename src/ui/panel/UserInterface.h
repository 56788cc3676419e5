#pragma once

#include "framework/instance/PooledPart.h"
#include "ui/panel/UISerialized.h"

namespace morvane {

// The root component of every panel. The game's scripts control its visibility, so Visible and Hidden do nothing.
class UserInterface : public UISerialized {
    TYPE(UserInterface, UISerialized)
public:
    uint16_t uiType = 0;   // The panel's id in the panel table.
    Ref<DataAsset> ATData; // An AgentTreeData asset for the game's scripts to run.
    Callback<bool> OnApplicationPauseCB;

    void SetEventLogic(IUIEventLogic* pLogic) override { m_uLogic = pLogic; }
    IUIEventLogic* GetEventLogic() const override { return m_uLogic.Get(); }

    // Passes the event's authored animation to the event logic and returns its result. Returns false if either is
    // missing.
    bool DoUIEvent(UIEventType type) override;

    void Visible() override {}
    void Hidden() override {}
    void OnPooled() override;
    void OnApplicationPause(bool isPaused) override { OnApplicationPauseCB(isPaused); }

private:
    Ref<IUIEventLogic> m_uLogic;

    FIELDS(uiType, ATData)
};

}
