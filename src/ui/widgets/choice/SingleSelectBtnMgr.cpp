/*
 * Lights one choice of a row by activating its lit button and deactivating its dimmed one, and the
 * reverse for the other choices. Awake routes clicks on both kinds of button to OnClickBtn, which
 * finds the index and passes it to SimulateClick. That updates the look and raises
 * SelectBtnAction, while Show, LightAll and UnlightAll change the look alone.
 */
#include "ui/widgets/choice/SingleSelectBtnMgr.h"

#include "core/Logger.h"
#include "ui/input/EventTriggerListener.h"

#include <algorithm>

namespace morvane {

REGISTER(SingleSelectBtnMgr)

void SingleSelectBtnMgr::Awake() {
    if (LightBtns.empty() || LightBtns.size() != DarkBtns.size()) return Logger::Warning("按钮数量错误!");

    for (const auto* buttons : {&LightBtns, &DarkBtns})
        for (const Ref<Button>& button : *buttons)
            if (EventTriggerListener* listener = EventTriggerListener::Get(button.Get())) {
                // Clearing first keeps a repeated Awake from raising the event twice per click.
                listener->onClick.Clear();
                listener->onClick.Add(this, [this, button](auto&&...) { OnClickBtn(button); });
            }
}

void SingleSelectBtnMgr::OnClickBtn(const Ref<Button>& button) {
    // The position means the same choice in both lists: the third lit and the third dimmed button
    // both give 2.
    for (const auto* buttons : {&LightBtns, &DarkBtns})
        if (const auto found = std::ranges::find(*buttons, button); found != buttons->end())
            return SimulateClick(static_cast<int>(found - buttons->begin()));
    SimulateClick(-1);
}

template<class IsLit> void SingleSelectBtnMgr::Light(IsLit isLit) {
    // Runs to the longer list and checks each side, so unequal lists and null buttons are
    // tolerated.
    for (int i = 0; i < std::max(std::ssize(LightBtns), std::ssize(DarkBtns)); ++i) {
        if (i < std::ssize(LightBtns) && LightBtns[i]) LightBtns[i]->Owner().SetActive(isLit(i));
        if (i < std::ssize(DarkBtns) && DarkBtns[i]) DarkBtns[i]->Owner().SetActive(!isLit(i));
    }
}

void SingleSelectBtnMgr::Show(int idx) {
    Light([idx](int i) { return i == idx; });
}

void SingleSelectBtnMgr::SimulateClick(int idx) {
    // The look changes before the event, so a handler that calls Show has the last word.
    Show(idx);
    SelectBtnAction.Raise(idx);
}

void SingleSelectBtnMgr::LightAll() {
    Light([](int) { return true; });
}

void SingleSelectBtnMgr::UnlightAll() { Show(-1); }

}
