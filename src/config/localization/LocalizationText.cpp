/*
 * Writes the localized string into a text component, both on refresh and when code switches the
 * ID.
 */
#include "config/localization/LocalizationText.h"

#include "config/localization/ALocalizationManager.h"
#include "engine/base/Assign.h"
#include "ui/tween/KeepForNextUse.h"

namespace morvane {

REGISTER(LocalizationText)

void LocalizationText::Awake() {
    LocalizationBase::Awake();
    if (!m_text) m_text = Owner().Get<UIText>();
}

void LocalizationText::RefreshShow() {
    if (!m_text || ID == 0) return;
    const std::string* text = ALocalizationManager::FindLocalization(ID);
    if (!text) return;

    if (AuthoredID() == 0) KeepForNextUse(m_text.Get(), EKeptProperty::Text);
    m_text->SetText(*text);
}

void LocalizationText::UpdateLocalization(uint32_t id) {
    // The result is dropped: the call matters only for its effect, and has to come before Assign
    // changes ID.
    std::ignore = AuthoredID();
    if (Assign(ID, id)) RefreshShow();
}

}
