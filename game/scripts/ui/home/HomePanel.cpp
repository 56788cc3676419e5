#include "ui/home/HomePanel.h"

#include "config/util/TimerUtil.h"
#include "engine/assets/Settings.h"
#include "framework/module/AFrameworkBase.h"
#include "services/Purse.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/Screens.h"
#include "ui/widgets/choice/SelectToggleGroup.h"
#include "ui/widgets/choice/UITabPage.h"
#include "ui/widgets/hud/CountDowns.h"

namespace morvane {

REGISTER(HomePanel)

UIRect* HomePanel::Widget(const std::string& name) const {
    const SceneObject* widget = View() ? View()->Find(name) : nullptr;
    return widget ? widget->Get<UIRect>() : nullptr;
}

void HomePanel::ShowGold(int gold) {
    if (const UIRect* label = Widget("gold")) label->Owner().Get<UIText>()->SetText(std::to_string(gold));
}

// The timer stands still while the panel is hidden, so it is set each time the panel is shown. The date of the market
// is saved in minutes.
void HomePanel::StartCountdown() {
    constexpr int64_t Minute = 60, Day = 24 * 60 * Minute;
    constexpr const char* MarketKey = "market day";

    const UIRect* label = Widget("countdown");
    auto* timer = label ? label->Owner().Get<CountDownTimer>() : nullptr;
    if (!timer) return;

    const int64_t now = TimerUtil::GetClientTimeStampSecond();
    int64_t left = theSettings.GetInt(MarketKey) * Minute - now;
    if (left <= 0 || left > Day) { // it is over, or the device's clock has been set back
        left = Day;
        theSettings.Set(MarketKey, static_cast<int>((now + Day) / Minute));
    }
    timer->SetEndTime(left, "Market day in ");
    timer->OnTimerEnd = {this, &HomePanel::StartCountdown};
}

void HomePanel::OnLoaded() {
    const auto onPause = [this](bool isPaused) {
        if (!isPaused) StartCountdown(); // the timer has stood still in the background
    };
    View()->OnApplicationPauseCB = {this, onPause};

    const auto onClick = [this](const char* name, auto action) {
        if (auto* button = EventTriggerListener::Get(Widget(name)))
            button->onClick.Add(this, [action](auto&&...) { action(); });
    };
    onClick("fight", [this] { battleChosen.Raise(false); });
    onClick("duel", [this] { battleChosen.Raise(true); });
    onClick("walk", [this] { walkChosen.Raise(); });

    auto& purse = *GetScreens().GetFramework()->Get<Purse>(true);
    purse.changed.Add(this, &HomePanel::ShowGold);
    ShowGold(purse.Gold());

    // The UITabPage switches the pages by itself. The toggle group colours the tabs.
    const auto* tabs = View()->Owner().Get<UITabPage>();
    auto* looks = View()->Owner().Get<SelectToggleGroup>();
    for (int i = 0; tabs && looks && i < std::ssize(tabs->pages); ++i)
        if (EventTriggerListener* tab = tabs->pages[i].tab.Get())
            tab->onClick.Add(looks, [looks, i](auto&&...) { looks->SetSelect(i); });
}

}
