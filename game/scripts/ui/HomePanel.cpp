/*
 * Connects the widgets once the view has loaded: "fight" raises fightChosen, and each tab selects
 * its own entry in the toggle group. Widget finds them by name and returns null while there is no
 * view.
 */
#include "ui/HomePanel.h"

#include "ui/input/EventTriggerListener.h"
#include "ui/widgets/choice/SelectToggleGroup.h"
#include "ui/widgets/choice/UITabPage.h"

namespace morvane {

REGISTER(HomePanel)

UIRect* HomePanel::Widget(const std::string& name) const {
    const SceneObject* widget = View() ? View()->Find(name) : nullptr;
    return widget ? widget->Get<UIRect>() : nullptr;
}

void HomePanel::OnLoaded() {
    if (auto* fight = EventTriggerListener::Get(Widget("fight")))
        fight->onClick.Add(this, [this](auto&&...) { fightChosen.Raise(); });

    // The UITabPage switches the pages by itself. The toggle group colours the tabs.
    const auto* tabs = View()->Owner().Get<UITabPage>();
    auto* looks = View()->Owner().Get<SelectToggleGroup>();
    // Tab i selects entry i, so the pages and the group must have the same order. If either
    // component is missing, the loop does not run.
    for (int i = 0; tabs && looks && i < std::ssize(tabs->pages); ++i)
        if (EventTriggerListener* tab = tabs->pages[i].tab.Get())
            tab->onClick.Add(looks, [looks, i](auto&&...) { looks->SetSelect(i); });
}

}
