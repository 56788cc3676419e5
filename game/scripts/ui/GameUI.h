#pragma once

#include "services/Purse.h"
#include "startup/host/GameFramework.h"
#include "ui/FeatureLocks.h"
#include "ui/RedDots.h"
#include "ui/Screens.h"
#include "ui/tutorial/Tutor.h"

namespace morvane {

// The modules of the sample game's UI. A framework gets them through WithGameUI.
struct GameUI {
    Ref<Screens> screens;
    Ref<Tutor> tutor;
    Ref<FeatureLocks> locks;
    Ref<RedDots> dots;

    void Register(AFrameworkBase& framework);
    void DefinePanels() const; // Names the classes of the panels in the sample's own table.

    // Returns true if the widget must ignore the event: a click while its feature is locked, or what a guide forbids.
    bool OnWidgetEvent(const EventTriggerListener& widget, EUIEventType event, int guid, int listIndex,
        std::span<const UserData> argvs) const;
};

// Adds the sample's UI to a class derived from GameFramework. Call AddUI in OnAwake.
template<class Framework> class WithGameUI : public Framework {
public:
    GameUI ui;

    bool OnUIWidgetTrigger(EventTriggerListener& widget, EventData&, EUIEventType event, int guid, int listIndex,
        std::span<const UserData> argvs) override {
        return ui.OnWidgetEvent(widget, event, guid, listIndex, argvs);
    }

protected:
    void AddUI() {
        ui.Register(*this);
        this->m_UIFramework = ui.screens;
        this->m_pUnlockMgr = ui.locks;
        this->m_pRedDotMgr = ui.dots;
        this->m_pItemTweenMgr = &ui.screens->coins;
    }
};

}
