#pragma once

#include "config/localization/LocalizationText.h"
#include "engine/base/Event.h"
#include "ui/input/EventTriggerListener.h"

namespace morvane {

// A message that blocks start-up, with at most one button. The static functions act on the instance that the host has
// registered.
class UIPreTip : public Component {
    TYPE(UIPreTip, Component)
public:
    Ref<EventTriggerListener> checkBtn;
    Ref<LocalizationText> tipText;

    static void InitInstance(UIPreTip* tip);
    // The button calls the callback and closes the tip, but only while the network is reachable or the game is offline.
    // Without a callback there is no button. Does nothing if a tip is already shown.
    static void Show(const Callback<>& OnCallback, uint32_t localTextId);
    static void Hide();
    static bool IsShow() { return ms_pInstance && ms_pInstance->m_bShow; }

    void OnButtonClick();

private:
    static inline Ref<UIPreTip> ms_pInstance;
    Callback<> m_CheckCallback;
    bool m_bShow = false;

    FIELDS(checkBtn, tipText)
};

}
