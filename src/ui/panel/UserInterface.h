#pragma once

#include "engine/base/Event.h"
#include "ui/panel/UISerialized.h"

namespace morvane {

// Shows how a panel comes and goes. The game's scripts have one.
struct IUIEventLogic {
    virtual bool ExcudeEvent(Transform& pTransform, UIEventType eventType, const UIEventData& uiEvent) = 0;

protected:
    ~IUIEventLogic() = default;
};

// What stands at the top of every panel. The game's scripts decide when it is seen: its own Visible and Hidden do
// nothing.
class UserInterface : public UISerialized {
    TYPE(UserInterface, UISerialized)
public:
    uint16_t uiType = 0; // its number in the table of panels
    Callback<bool> OnApplicationPauseCB;

    void SetEventLogic(IUIEventLogic* pLogic) { m_uLogic = pLogic; }
    IUIEventLogic* GetEventLogic() const { return m_uLogic.Get(); }

    // Has the logic play what is authored for the event. False if there is no such thing, or the logic says so.
    bool DoUIEvent(UIEventType type);
    bool OnShow() { return DoUIEvent(UIEventType::Show); }
    bool OnHide() { return DoUIEvent(UIEventType::Hide); }
    bool OnMoveOut() { return DoUIEvent(UIEventType::MoveOut); }
    bool OnMoveIn() { return DoUIEvent(UIEventType::MoveIn); }

    void Visible() override {}
    void Hidden() override {}
    void OnApplicationPause(bool isPaused) override { OnApplicationPauseCB(isPaused); }

private:
    Ref<IUIEventLogic> m_uLogic;

    FIELDS(uiType)
};

}
