#pragma once

#include "config/localization/ADyanmicLoader.h"
#include "ui/widgets/text/LocalizationBase.h"

namespace morvane {

// Shows an instance that follows the language, like the game's logo: the text of its id is the path of the prefab.
class LocalizationGameObject : public LocalizationBase {
    TYPE(LocalizationGameObject, LocalizationBase)
public:
    Vector3 Scale = Vector3::One, Pos; // of the instance, below this object
    FIELDS(Scale, Pos)

    void RefreshShow() override;
    void TestZhShow(); // what it shows in Chinese and in English, whatever the language
    void TestEnShow();

    void OnDestroy() override;

private:
    void Show(const std::string& file);
    void OnInstance(InstanceOperiaon& done);

    DynamicLoader m_pLoader;
    Ref<InstanceOperiaon> request;  // for the next instance
    Ref<AInstanceAble> m_pInstance; // what it shows, unless somebody has given that back
};

}
