#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/WebView.h"
#include "engine/ui/text/UIText.h"
#include "ui/panel/UserInterface.h"

namespace morvane {

// Shows a web page, such as a notice or an agreement, with up to two buttons. The static functions act on the panel
// that the host has registered. Its named widgets are "Web", "Yes" and "No".
class WebViewPanel : public UserInterface {
    TYPE(WebViewPanel, UserInterface)
public:
    Ref<UIText> m_YesText, m_NoText;

    static void InitInstance(WebViewPanel* panel);
    // The callback receives "yes" or "no" after the panel has closed. The ids are the buttons' localized labels; 0
    // hides a button. Without buttons, the device's back button closes the page. Does nothing if the panel is already
    // shown.
    static void Show(const std::string& url, const Callback<const std::string&>& OnCallback, int yesId, int noId);
    static void Hide();

    void OnYesClick() { Answer("yes"); }
    void OnNoClick() { Answer("no"); }

private:
    void InitView();
    void Answer(const std::string& choice);

    static inline Ref<WebViewPanel> ms_pInstance;
    bool m_bShow = false;
    Callback<const std::string&> m_OnAction;
    Ref<UIImage> m_Yes, m_No;
    Ref<WebView> m_WebView;

    FIELDS(m_YesText, m_NoText)
};

}
