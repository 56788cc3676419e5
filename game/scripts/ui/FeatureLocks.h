#pragma once

#include "config/city/unlock/AUnLockManager.h"

#include <set>

namespace morvane {

// The sample game's unlock manager, without which no long press fires. It locks features by id; it has no unlock table,
// locks no panels, and reveals a feature without any effect.
class FeatureLocks : public AUnLockManager {
    TYPE(FeatureLocks, AUnLockManager)
public:
    std::set<uint32_t> locked;

    void Init() override { Clear(); }
    void Clear() override { locked.clear(); }
    void OnChangeAccount() override { Clear(); }

    bool IsLocked(uint32_t id) override { return IsEnable() && locked.contains(id); }
    bool IsLockAndTip(uint32_t id, const IContextData*) override { return IsLocked(id); }
    bool IsUILocked(int) override { return false; }
    bool IsUILockAndTip(int) override { return false; }
    const IContextData* GetUnlockData(uint32_t) override { return nullptr; }

    void AddUnLockUIItem(UnLockListener*) override {}
    void RemoveUnlockListener(UnLockListener*) override {}
    void RefreshState(UnLockListener*) override {}
    void SetUnLockState(UnLockListener*, EModuleLockState) override {}
    void PopUnlockTipPanel(UnLockListener*) override {}
    bool IsPlayingUnLockTipsTween() override { return false; }
};

}
