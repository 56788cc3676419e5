/*
 * Puts up one message that stays until the player answers it or code calls Hide. The host
 * registers the tip with InitInstance, which leaves it hidden; Show then stores the callback, and
 * OnButtonClick runs it. Without a registered tip, Show only logs the text.
 */
#include "startup/screens/UIPreTip.h"

#include "config/util/GlobalUtil.h"
#include "engine/base/Assign.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "startup/update/VersionData.h"

namespace morvane {

REGISTER(UIPreTip)

void UIPreTip::InitInstance(UIPreTip* tip) {
    if (!tip) return;

    ms_pInstance = tip;
    // Each call adds a click handler, so a tip is to be registered once.
    if (tip->checkBtn) tip->checkBtn->onClick.Add(tip, [tip](auto&&...) { tip->OnButtonClick(); });
    tip->m_bShow = false;
    tip->m_CheckCallback = nullptr;
    tip->Owner().SetActive(false);
}

// The start-up calls this in each frame, and would wait in silence.
static void LogWithoutPanel(uint32_t localTextId) {
    static uint32_t loggedId = 0;
    // Logs when the id changes, not on each call. The initial value is 0, so a first id of 0 is
    // not logged.
    if (!Assign(loggedId, localTextId)) return;
    const std::string missing = "text " + std::to_string(localTextId) + ", which data/Resources/language.csv lacks";
    log::Warning(
        "the start-up waits, and has no UIPreTip to say why: " + GlobalUtil::ToLocalization(localTextId, missing));
}

void UIPreTip::Show(const Callback<>& OnCallback, uint32_t localTextId) {
    if (!ms_pInstance) return LogWithoutPanel(localTextId);
    if (ms_pInstance->m_bShow) return;

    UIPreTip& tip = *ms_pInstance;
    tip.m_bShow = true;
    tip.m_CheckCallback = OnCallback;
    tip.Owner().SetActive(true);

    log::Warning(GlobalUtil::ToLocalization(localTextId));
    // An id of 0 leaves the previous text in place.
    if (tip.tipText && localTextId != 0) tip.tipText->UpdateLocalization(localTextId);
    if (tip.checkBtn) tip.checkBtn->Owner().SetActive(static_cast<bool>(OnCallback));
}

void UIPreTip::Hide() {
    if (!IsShow()) return;

    ms_pInstance->m_bShow = false;
    ms_pInstance->m_CheckCallback = nullptr;
    ms_pInstance->Owner().SetActive(false);
}

// The tip closes first, because the callback may show another one.
void UIPreTip::OnButtonClick() {
    // If the game needs the network and has none, the click is ignored and the tip stays for
    // another try.
    if (!VersionData::offline() && theDevice.network == NetworkReachability::None) return;

    // A copy, because Hide clears the member.
    const Callback<> callback = m_CheckCallback;
    Hide();
    callback();
}

}
