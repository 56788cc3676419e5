#pragma once

#include "config/localization/ADyanmicLoader.h"
#include "ui/widgets/text/LocalizationBase.h"

namespace morvane {

// Shows a different prefab in each language, such as the game's logo. The localized string `ID` is the prefab's path.
class LocalizationGameObject : public LocalizationBase {
    TYPE(LocalizationGameObject, LocalizationBase)
public:
    Vector3 Scale = Vector3::One, Pos; // The instance's local scale and position.
    FIELDS(Scale, Pos)

    void RefreshShow() override;
    // Preview the Chinese and the English logo, whatever the current language.
    void TestZhShow();
    void TestEnShow();

    void OnDestroy() override;

private:
    void Show(const std::string& file);
    void OnInstance(InstanceOperiaon& done);

    DynamicLoader m_pLoader;
    Ref<InstanceOperiaon> m_pRequest; // The pending spawn.
    Ref<AInstanceAble> m_pInstance;   // The instance being shown; other code may have recycled it.
};

}
