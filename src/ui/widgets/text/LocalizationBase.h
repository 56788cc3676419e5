#pragma once

#include "core/Engine.h"
#include "engine/device/SystemLanguage.h"
#include "engine/scene/Component.h"

#include <optional>
#include <tuple>

namespace morvane {

// Base of components that change with the language. A derived class shows its localized string in RefreshShow:
//
//     void Title::RefreshShow() {
//         if (const std::string* found = ALocalizationManager::FindLocalization(ID)) text->SetText(*found);
//     }
class LocalizationBase : public Component {
    TYPE(LocalizationBase, Component)
public:
    uint32_t ID = 0; // The id of a localized string; 0 means none.
    FIELDS(ID)

    virtual void RefreshShow() = 0; // Called on enabling and when the language changes.
    // Called between Start and OnDestroy, even while the component is disabled.
    virtual void OnLanguageChangeCallback(SystemLanguage eLanguage);

    void Awake() override { std::ignore = AuthoredID(); }
    void Start() override;
    void OnEnable() override;
    void OnPooled() override { ID = AuthoredID(); }
    void OnDestroy() override;

protected:
    uint32_t AuthoredID(); // Call it before a change of ID, which the first call remembers.

private:
    std::optional<uint32_t> m_authoredID;
    SystemLanguage m_eShown = SystemLanguage::Unknown; // The language when it was enabled.
};

}
