/*
 * Refreshes a localized component when it is enabled, and on a language change while its object is
 * active; the first ID seen is kept for reuse.
 */
#include "ui/widgets/text/LocalizationBase.h"

#include "config/localization/ALocalizationManager.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

REGISTER(LocalizationBase)

void LocalizationBase::OnEnable() {
    m_eShown = ALocalizationManager::GetLanguage();
    RefreshShow();
}

void LocalizationBase::Start() {
    ALocalizationManager::OnLanguageChangeEvent.Add(this, &LocalizationBase::OnLanguageChangeCallback);
    // The language may have changed between OnEnable and this subscription.
    if (m_eShown != ALocalizationManager::GetLanguage()) RefreshShow();
}
void LocalizationBase::OnDestroy() { ALocalizationManager::OnLanguageChangeEvent.Remove(this); }

uint32_t LocalizationBase::AuthoredID() {
    if (!m_authoredID) m_authoredID = ID;
    return *m_authoredID;
}

void LocalizationBase::OnLanguageChangeCallback(SystemLanguage /*eLanguage*/) {
    // An inactive object catches up in OnEnable.
    if (Owner().IsActiveInHierarchy()) RefreshShow();
}

}
