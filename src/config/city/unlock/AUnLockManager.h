#pragma once

#include "framework/module/AModule.h"

namespace morvane {

class UnLockListener;
struct IContextData;

enum class EModuleLockState : int { None, Lock, UnlockWaitShow, Unlock };

// Base of the game's module that knows which features are locked, and reveals one when it unlocks. A listener registers
// when it wakes and again whenever it is enabled: keep each once, as a Ref.
class AUnLockManager : public AModule {
    TYPE(AUnLockManager, AModule)
public:
    void Awake() override {}
    void OnDestroy() override {}

    bool IsEnable() const { return m_bEnable; }
    void SetEnable(bool enable); // only while the debug switch bEnableModuleLock is on

    using AModule::Init;
    virtual void Init() = 0;
    virtual void Clear() = 0;
    virtual void OnChangeAccount() = 0;

    virtual void AddUnLockUIItem(UnLockListener* listener) = 0;
    virtual void RemoveUnlockListener(UnLockListener* listener) = 0;
    virtual void RefreshState(UnLockListener* listener) = 0;
    virtual void SetUnLockState(UnLockListener* listener, EModuleLockState state) = 0;

    virtual const IContextData* GetUnlockData(uint32_t id) = 0; // the feature's table row, or null
    virtual bool IsLocked(uint32_t id) = 0;
    virtual bool IsUILocked(int uiType) = 0;
    // These also show the lock tip if the feature is locked.
    virtual bool IsLockAndTip(uint32_t id, const IContextData* cfg) = 0;
    virtual bool IsUILockAndTip(int uiType) = 0;

    virtual void PopUnlockTipPanel(UnLockListener* listener) = 0;
    virtual bool IsPlayingUnLockTipsTween() = 0;
    virtual bool CanShowTweenEffect() { return true; } // listeners hold their reveal back while this is false

protected:
    bool m_bEnable = true;
};

}
