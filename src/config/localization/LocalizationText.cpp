#include "config/localization/LocalizationText.h"

#include "config/localization/ALocalizationManager.h"
#include "engine/base/Assign.h"

namespace morvane {

REGISTER(LocalizationText)

void LocalizationText::Awake() {
    if (!m_text) m_text = Owner().Get<UIText>();
}

void LocalizationText::RefreshShow() {
    if (!m_text || ID == 0) return;
    if (const std::string* text = ALocalizationManager::FindLocalization(ID)) m_text->SetText(*text);
}

void LocalizationText::UpdateLocalization(uint32_t id) {
    if (Assign(ID, id)) RefreshShow();
}

}
