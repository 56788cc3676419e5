#include "ui/home/HomePanel.h"

#include "engine/scene/Clock.h"
#include "framework/module/AFrameworkBase.h"
#include "services/Purse.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/Screens.h"
#include "ui/widgets/choice/SelectToggleGroup.h"
#include "ui/widgets/choice/UITabPage.h"
#include "ui/widgets/hud/CountDowns.h"

#include <cmath>

namespace morvane {

REGISTER(HomePanel)

UIRect* HomePanel::Widget(const std::string& name) const {
    const SceneObject* widget = View() ? View()->Find(name) : nullptr;
    return widget ? widget->Get<UIRect>() : nullptr;
}

void HomePanel::ShowGold(int gold) {
    if (const UIRect* label = Widget("gold")) label->Owner().Get<UIText>()->SetText(std::to_string(gold));
}

// The timer stands still while the panel is hidden, so it is set each time the panel is shown.
void HomePanel::StartCountdown() {
    constexpr double Day = 24 * 60 * 60;

    const UIRect* label = Widget("countdown");
    auto* timer = label ? label->Owner().Get<CountDownTimer>() : nullptr;
    if (!timer) return;

    const double now = theClock.unscaledTime;
    if (marketDay <= now) marketDay = now + Day;
    timer->SetEndTime(static_cast<int64_t>(std::ceil(marketDay - now)), "Market day in ");
    timer->OnTimerEnd = {this, &HomePanel::StartCountdown};
}

void HomePanel::OnLoaded() {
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
