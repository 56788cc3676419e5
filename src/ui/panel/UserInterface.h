#pragma once

#include "engine/base/Event.h"
#include "ui/panel/UISerialized.h"

namespace morvane {

// Plays a panel's show and hide animations. Implemented by the game's scripts.
struct IUIEventLogic {
    virtual bool ExcudeEvent(Transform& pTransform, UIEventType eventType, const UIEventData& uiEvent) = 0;

protected:
    ~IUIEventLogic() = default;
};

// The root component of every panel. The game's scripts control its visibility, so Visible and Hidden do nothing.
class UserInterface : public UISerialized {
    TYPE(UserInterface, UISerialized)
public:
    uint16_t uiType = 0; // The panel's id in the panel table.
    Callback<bool> OnApplicationPauseCB;

    void SetEventLogic(IUIEventLogic* pLogic) { m_uLogic = pLogic; }
    IUIEventLogic* GetEventLogic() const { return m_uLogic.Get(); }

    // Passes the event's authored animation to the event logic and returns its result. Returns false if either is
    // missing.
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
