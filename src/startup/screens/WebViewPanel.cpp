/*
 * Opens a web page inside a panel and reports which button the player pressed. InitInstance must
 * come first: it finds the widgets, attaches the handlers and hides the panel. Show then stores
 * the callback and loads the page, and a button leads through Answer to Hide and the callback. If
 * the web view reports that it was closed, Hide runs alone and the callback is dropped without a
 * call.
 */
#include "startup/screens/WebViewPanel.h"

#include "config/util/GlobalUtil.h"
#include "engine/base/Log.h"
#include "ui/input/EventTriggerListener.h"

namespace morvane {

REGISTER(WebViewPanel)

void WebViewPanel::InitInstance(WebViewPanel* panel) {
    if (!panel) return;

    ms_pInstance = panel;
    panel->InitView();

    panel->m_Yes = panel->GetWidget<UIImage>("Yes");
    panel->m_No = panel->GetWidget<UIImage>("No");
    // The buttons are plain images, so a listener on each supplies the clicks.
    if (panel->m_Yes)
        EventTriggerListener::Get(panel->m_Yes.Get())->onClick.Add(panel, [panel](auto&&...) { panel->OnYesClick(); });
    if (panel->m_No)
        EventTriggerListener::Get(panel->m_No.Get())->onClick.Add(panel, [panel](auto&&...) { panel->OnNoClick(); });

    panel->m_bShow = false;
    panel->m_OnAction = nullptr;
    panel->Owner().SetActive(false);
}

void WebViewPanel::InitView() {
    m_WebView = GetWidget<WebView>("Web");
    if (!m_WebView) return;

    m_WebView->SetColor({0, 0, 0, 0.5f});
    m_WebView->pageStarted.Add(this, [](const std::string& url) { log::Info("web page started: " + url); });
    m_WebView->pageFinished.Add(this, [](int status, const std::string& url) {
        log::Info("web page finished with " + std::to_string(status) + ": " + url);
    });
    m_WebView->closed.Add(this, [] { Hide(); }); // without buttons, nothing else could close the panel
    m_WebView->pageError.Add(this, [](int code, const std::string& message) {
        log::Info("web page error " + std::to_string(code) + ": " + message);
    });
}

// The fallback serves when the id has no localized text. An id of 0 hides the button, whatever its
// label holds.
static void ShowButton(const Ref<UIImage>& button, const Ref<UIText>& label, int textId, const char* fallback) {
    if (label) label->SetText(GlobalUtil::ToLocalization(static_cast<uint32_t>(textId), fallback));
    if (button) button->Owner().SetActive(textId != 0);
}

void WebViewPanel::Show(const std::string& url, const Callback<const std::string&>& OnCallback, int yesId, int noId) {
    if (!ms_pInstance || ms_pInstance->m_bShow) return;

    WebViewPanel& panel = *ms_pInstance;
    panel.m_bShow = true;
    panel.m_OnAction = OnCallback;
    panel.Owner().SetActive(true);
    ShowButton(panel.m_Yes, panel.m_YesText, yesId, "Yes");
    ShowButton(panel.m_No, panel.m_NoText, noId, "No");

    // Without the web widget the panel still shows its buttons, so the callback can be reached.
    if (!panel.m_WebView) return;
    panel.m_WebView->Owner().SetActive(true);
    // With a button present, leaving by the back button would skip the answer that the caller
    // expects.
    panel.m_WebView->isClosedByBackButton = yesId == 0 && noId == 0;
    panel.m_WebView->Load(url);
}

void WebViewPanel::Hide() {
    if (!ms_pInstance || !ms_pInstance->m_bShow) return;

    ms_pInstance->m_bShow = false;
    ms_pInstance->m_OnAction = nullptr;
    ms_pInstance->Owner().SetActive(false);
}

// The panel closes first, because the callback may show another page.
void WebViewPanel::Answer(const std::string& choice) {
    // A copy, because Hide clears the member and the choice would then reach nobody.
    const Callback<const std::string&> action = m_OnAction;
    Hide();
    action(choice);
}

}
