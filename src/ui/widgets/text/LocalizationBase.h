#pragma once

#include "core/Engine.h"
#include "engine/device/SystemLanguage.h"
#include "engine/scene/Component.h"

namespace morvane {

// Base of what follows the language. A class of its own says how it shows what the id stands for:
//
//     void Title::RefreshShow() {
//         if (const std::string* found = ALocalizationManager::FindLocalization(ID)) text->SetText(*found);
//     }
class LocalizationBase : public Component {
    TYPE(LocalizationBase, Component)
public:
    uint32_t ID = 0; // of a text; 0: none
    FIELDS(ID)

    virtual void RefreshShow() = 0; // whenever it is enabled, and when the language changes
    // Called from its start to its end, also while it is disabled.
    virtual void OnLanguageChangeCallback(SystemLanguage eLanguage);

    void Start() override;
    void OnEnable() override { RefreshShow(); }
    void OnDestroy() override;
};

}
