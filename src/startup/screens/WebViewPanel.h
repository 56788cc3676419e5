#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/WebView.h"
#include "engine/ui/text/UIText.h"
#include "ui/panel/UserInterface.h"

namespace morvane {

// Shows a page of the web, and up to two buttons to answer it: a notice, an agreement. The static functions speak to
// the panel that the host has registered. Its widgets are "Web", "Yes" and "No".
class WebViewPanel : public UserInterface {
    TYPE(WebViewPanel, UserInterface)
public:
    Ref<UIText> m_YesText, m_NoText;

    static void InitInstance(WebViewPanel* panel);
    // Hears "yes" or "no", after which the panel is closed. The ids are those of the buttons' texts; a button with 0 is
    // not there. Without buttons the device's back button closes the page. A panel that is shown stays as it is.
    static void Show(const std::string& url, const Callback<const std::string&>& OnCallback, int yesId, int noId);
    static void Hide();

private:
    void InitView();
    void Answer(const std::string& choice);

    static inline Ref<WebViewPanel> ms_pInstance;
    bool m_bShow = false;
    Callback<const std::string&> OnAction;
    Ref<UIImage> m_Yes, m_No;
    Ref<WebView> m_WebView;

    FIELDS(m_YesText, m_NoText)
};

}
