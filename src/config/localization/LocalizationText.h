#pragma once

#include "engine/ui/text/UIText.h"
#include "ui/widgets/text/LocalizationBase.h"

namespace morvane {

// Shows the localized string `ID` in a UIText. If the string is missing, the text is left unchanged.
class LocalizationText : public LocalizationBase {
    TYPE(LocalizationText, LocalizationBase)
public:
    void UpdateLocalization(uint32_t id); // Switches to another string.
    void RefreshShow() override;
    void Awake() override;

private:
    Ref<UIText> m_text; // If null, the text on the same object is used.
    FIELDS(m_text)
};

}
