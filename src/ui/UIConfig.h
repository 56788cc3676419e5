#pragma once

#include "engine/render/Sprite.h"
#include "ui/animation/UIAnimatorData.h"

namespace morvane {

// The panel table: an asset with one record per panel type, for the game's UI framework to read.
class UIConfig : public DataAsset {
    TYPE(UIConfig, DataAsset)
public:
    struct UI {
        uint16_t type = 0; // 0 marks an unused record.
        std::string prefab;
        bool permanent = false, alwayShow = false;
        int Order = 0;
        bool fullUI = false;
        int uiZValue = 0;
        bool showLog = false, trackAble = true;
        uint8_t canBackupFlag = 0;
        std::vector<uint16_t> backups;

        bool IsCanBackup() const { return canBackupFlag & 1; }
        bool IsInheritCommonBackup() const { return canBackupFlag & 2; }
        bool IsContainBasckup(uint16_t ui) const;

        FIELDS(type, prefab, permanent, alwayShow, Order, fullUI, uiZValue, showLog, trackAble, canBackupFlag, backups)
    };

    std::vector<std::shared_ptr<UI>> UIS;
    std::vector<uint16_t> CommonBackupUIs;
    Ref<UIAnimatorAssets> uiAnimators;
    Ref<Sprite> DefaultSpr; // Becomes the placeholder for sprites that are missing or still loading.

    const UI* GetUI(uint16_t type) const; // Returns null for an unknown type.

    void OnEnable() override; // Indexes the table. Of two records with one type, the first counts.

private:
    std::map<uint16_t, std::shared_ptr<UI>> m_vData;

    FIELDS(UIS, CommonBackupUIs, uiAnimators, DefaultSpr)
};

}
