/*
 * Swaps a spawned prefab to match the language. RefreshShow looks up the path, Show requests the
 * instance, and OnInstance puts it in place of the old one when it arrives. A missing string
 * leaves the present instance showing.
 */
#include "config/localization/LocalizationGameObject.h"

#include "config/localization/ALocalizationManager.h"

namespace morvane {

REGISTER(LocalizationGameObject)

void LocalizationGameObject::RefreshShow() {
    const std::string* file = ID ? ALocalizationManager::FindLocalization(ID) : nullptr;
    if (file) Show(*file);
}
void LocalizationGameObject::TestZhShow() { Show("Assets/Datas/Particles/UIEffect/UI_logo.prefab"); }
void LocalizationGameObject::TestEnShow() { Show("Assets/Datas/Particles/UIEffect/UI_logo_english.prefab"); }

void LocalizationGameObject::Show(const std::string& file) {
    // Only the latest request may deliver an instance, so the earlier one is erased first.
    if (m_pRequest) m_pRequest->Earse();
    m_pRequest = m_pLoader.LoadInstance(file, &GetTransform(), true, {this, &LocalizationGameObject::OnInstance});
}

void LocalizationGameObject::OnInstance(InstanceOperiaon& done) {
    // An instance that no longer hangs under this object has been taken over by other code and
    // must not be recycled from here.
    if (m_pInstance && m_pInstance->GetParent() == &GetTransform()) m_pInstance->RecyleDestroy(2);
    m_pInstance = done.pPoolAble;
    if (!m_pInstance) return;

    m_pInstance->SetScale(Scale);
    m_pInstance->SetPosition(Pos, true);
}

void LocalizationGameObject::OnDestroy() {
    m_pLoader.ClearLoaded();
    LocalizationBase::OnDestroy();
}

}
