/*
 * Creates the modules of the UI, names its panels and filters the events of its widgets. Register
 * has to run before the other two methods, which use `screens` and `tutor` without a null check.
 */
#include "ui/GameUI.h"

#include "config/city/unlock/UnLockListener.h"
#include "framework/module/AFrameworkBase.h"
#include "ui/battle/BattlePanel.h"
#include "ui/battle/ResultPanel.h"
#include "ui/home/HomePanel.h"
#include "ui/home/TitlePanel.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/input/TouchInput.h"
#include "ui/PanelIds.h"
#include "ui/TipPanel.h"
#include "ui/tutorial/GuidePanel.h"

namespace morvane {

void GameUI::Register(AFrameworkBase& framework) {
    framework.RegisterModule<TouchInput>();
    framework.RegisterModule<Purse>();
    locks = framework.RegisterModule<FeatureLocks>();
    dots = framework.RegisterModule<RedDots>();
    tutor = framework.RegisterModule<Tutor>();
    screens = framework.RegisterModule<Screens>();
    screens->panelShown.Add(tutor.Get(), &Tutor::OnPanelShown);
    // A reveal that waits for its panel depends on this call.
    screens->panelShown.Add(locks.Get(), &FeatureLocks::OnPanelShown);
}

// AddUI does not call this, so a framework that wants these panels has to do so itself, as
// BattleScreensFramework does.
void GameUI::DefinePanels() const {
    screens->Define<TitlePanel>(PanelId::Title);
    screens->Define<HomePanel>(PanelId::Home);
    screens->Define<GuidePanel>(PanelId::Guide);
    screens->Define<TipPanel>(PanelId::Tip);
    screens->Define<BattlePanel>(PanelId::Battle);
    screens->Define<ResultPanel>(PanelId::Result);
}

bool GameUI::OnWidgetEvent(const EventTriggerListener& widget, EUIEventType event, int guid, int listIndex,
    std::span<const UserData> argvs) const {
    const auto& [lock, isChecked] = widget.btnUnLockData;
    // Only a click on a widget with isChecked asks the lock, and false from OnClickBtn means
    // locked. The tutor is not told of such a click, because the `||` below stops there.
    const bool isLocked = event == EUIEventType::onClick && isChecked && lock && !lock->OnClickBtn();
    return isLocked || tutor->OnWidgetEvent(event, guid, listIndex, argvs);
}

}
