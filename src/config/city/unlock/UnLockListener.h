#pragma once

#include "config/city/unlock/AUnLockManager.h"
#include "engine/math/Color.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

class TweenAnimation;

struct UnLockInfo {
    uint32_t id = 0;  // the feature
    int binderUI = 0; // the type of the panel that shows it; with 0 there is no tip, and it stays in UnlockWaitShow
    FIELDS(id, binderUI)
};

// Ties a widget or a scene object to a feature that can be locked. It registers with the game's AUnLockManager, which
// sets its look and calls OnLock and OnUnlock. Without a manager it does nothing.
class UnLockListener : public Component {
    TYPE(UnLockListener, Component)
public:
    UnLockInfo info;
    std::vector<Ref<SceneObject>> controlGo; // only the manager reads this and the colour
    Color grayColor = Color::White;
    Ref<TweenAnimation> unlockTween; // the reveal; it plays in the first late update that the manager allows
    EModuleLockState moduleLockState = EModuleLockState::None;

    static AUnLockManager* getUnlockMgr();
    const IContextData* cfg(); // the feature's row, or null
    bool IsContain(const SceneObject* go) const;

    void RefreshState();
    // The state reaches Unlock, with the manager's tip, only in a call made while the bound panel is shown. Until then
    // it is UnlockWaitShow. Returns false without a manager.
    bool OnUnlock();
    void OnLock();
    void OnClear() { moduleLockState = EModuleLockState::None; }
    [[nodiscard]] bool OnClickBtn(); // returns whether the click may proceed; if not, the manager has shown why

    void Awake() override { Register(); }
    void OnEnable() override { Register(); }
    void LateUpdate() override;
    void OnDestroy() override;

private:
    void Register();
    void SkipReveal();

    bool m_bPlayUnlock = false;

    FIELDS(info, controlGo, grayColor, unlockTween, moduleLockState)
};

}
