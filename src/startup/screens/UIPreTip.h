#pragma once

#include "config/localization/LocalizationText.h"
#include "engine/base/Event.h"
#include "ui/input/EventTriggerListener.h"

namespace morvane {

// A message that holds start-up up, with at most one button. The static functions speak to the one that the host has
// registered.
class UIPreTip : public Component {
    TYPE(UIPreTip, Component)
public:
    Ref<EventTriggerListener> checkBtn;
    Ref<LocalizationText> tipText;

    static void InitInstance(UIPreTip* tip);
    // The button needs the network; it does what is given and closes the tip. Without a callback there is no button. A
    // tip that is shown already stays as it is.
    static void Show(const Callback<>& OnCallback, uint32_t localTextId);
    static void Hide();
    static bool IsShow() { return ms_pInstance && ms_pInstance->m_bShow; }

private:
    void OnButtonClick();

    static inline Ref<UIPreTip> ms_pInstance;
    Callback<> m_CheckCallback;
    bool m_bShow = false;

    FIELDS(checkBtn, tipText)
};

}
