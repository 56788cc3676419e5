#pragma once

#include "config/city/unlock/AUnLockManager.h"
#include "core/IContextData.h"
#include "engine/base/Event.h"
#include "engine/math/Color.h"
#include "engine/scene/EngineObject.h"

#include <optional>
#include <set>

namespace morvane {

class TipPanel;

// The ids of Assets/Datas/Config/Features.asset.
namespace FeatureId {
inline constexpr uint32_t Forge = 1;
}

struct FeatureRow : IContextData {
    uint32_t id = 0;
    int uiType = 0; // the panel that is locked with it, or 0
    std::string lockTip, unlockTip;
    FIELDS(id, uiType, lockTip, unlockTip)
};

class FeatureTable : public DataAsset {
    TYPE(FeatureTable, DataAsset)
public:
    std::vector<FeatureRow> rows;
    FIELDS(rows)
};

// The sample game's unlock manager, without which no long press fires. While a feature is locked, its listeners show
// their `controlGo` and have their `grayColor`. An unlock is announced by a tip once a listener's panel is shown, and
// the reveal follows when the tip has gone.
class FeatureLocks : public AUnLockManager {
    TYPE(FeatureLocks, AUnLockManager)
public:
    std::set<uint32_t> locked;
    Event<uint32_t> unlocked; // raised by Unlock
    Event<const std::string&> tipShown;

    void Init() override;  // reads the table and locks its features
    void Clear() override; // opens everything, without tips
    void OnChangeAccount() override;
    void Unlock(uint32_t id, bool isNew = true); // announces only what is new to the player
    void OnPanelShown(uint16_t panelType);

    bool IsLocked(uint32_t id) override { return IsEnable() && locked.contains(id); }
    bool IsLockAndTip(uint32_t id, const IContextData* cfg) override;
    bool IsUILocked(int uiType) override { return FindLockOf(uiType); }
    bool IsUILockAndTip(int uiType) override;
    const FeatureRow* GetUnlockData(uint32_t id) override;

    void AddUnLockUIItem(UnLockListener* listener) override;
    void RemoveUnlockListener(UnLockListener* listener) override;
    void RefreshState(UnLockListener* listener) override;
    void SetUnLockState(UnLockListener* listener, EModuleLockState state) override;

    void PopUnlockTipPanel(UnLockListener* listener) override;
    bool IsPlayingUnLockTipsTween() override;
    bool CanShowTweenEffect() override { return !IsPlayingUnLockTipsTween(); }

private:
    // What a listener shows. A list's cell or a pooled marker shows one feature after the other.
    struct Look {
        std::optional<uint32_t> feature;
        Color ownColor = Color::White; // the graphic's, which is gray while the feature is locked
    };

    const FeatureRow* FindLockOf(int uiType);
    static void Tint(UnLockListener& listener, Look& look, bool isLocked);
    void RefreshAll();
    TipPanel* ShowTip(const std::string& text, bool waits = false); // `waits` lets the present tip end first

    std::map<uint32_t, FeatureRow> rows; // never erased, because listeners keep pointers to them
    std::set<uint32_t> unannounced;
    Listeners<UnLockListener> listeners;
    std::map<const UnLockListener*, Look> looks;
    Ref<TipPanel> announcement;
};

}
