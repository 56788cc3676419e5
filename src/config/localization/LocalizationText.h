#pragma once

#include "engine/ui/text/UIText.h"
#include "ui/widgets/text/LocalizationBase.h"

namespace morvane {

// Shows a text of the language tables. Without one the text keeps what it shows.
class LocalizationText : public LocalizationBase {
    TYPE(LocalizationText, LocalizationBase)
public:
    void UpdateLocalization(uint32_t id); // shows another one
    void RefreshShow() override;
    void Awake() override;

private:
    Ref<UIText> m_text; // none: that on its object
    FIELDS(m_text)
};

}
