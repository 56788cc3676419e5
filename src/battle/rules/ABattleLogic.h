#pragma once

#include "battle/rules/BattleWorld.h"

namespace morvane {

class AFramework;
class AISystem;

// One rule of a battle. The BattleWorld creates one of each class and takes it through every battle:
//
//     Awake, which enables it -> Prepare -> Start -> Update and LateUpdate in each frame -> Exit, which disables it
//
// From Start to Exit it is registered with the framework for every listener interface that it implements. The battle
// passes on updates and node events itself, so a logic must not implement those interfaces.
//
// Any call out of a logic may end, exit or restart the battle, and so run its OnExit and OnAwake before it returns.
class ABattleLogic : public IUserData {
    TYPE(ABattleLogic, IUserData)
public:
    // ---- Called by the battle

    void Init(BattleWorld* state);
    void Awake();
    void Prepare() { OnPrepare(); }
    void Start();
    void Pause(bool bPause) { OnPause(bPause); }
    void BattleActive(bool bActive) { OnBattleActive(bActive); }
    virtual void Exit();
    void Destroy() override { Exit(); }

    void Update(FFloat fFrameTime) {
        if (m_bEnable) InnerUpdate(fFrameTime);
    }
    void LateUpdate(FFloat fFrameTime) {
        if (m_bEnable) InnerLateUpdate(fFrameTime);
    }

    // Only while it is enabled.
    virtual void OnBattleResult(EBattleResultStatus /*result*/, bool /*bLimitTimeOut*/, const UserData& /*userdata*/) {}
    virtual void OnAttrChange(Actor* /*pActor*/, EAttrType /*attrType*/, FFloat /*fValue*/, bool /*bPlus*/,
        const UserData& /*externValue*/) {}
    virtual void OnWorldNodeStatus(AWorldNode* /*pNode*/, EWorldNodeStatus, const UserData& /*userVariable*/) {}

    // A logic that is disabled at Prepare stays out of that battle.
    virtual void Enable(bool bEnable);
    bool IsEnable() const { return m_bEnable; }

    // ---- Its battle. Without one, these return null or false.

    BattleWorld* GetBattleWorld() const { return m_pState.Get(); }
    AFramework* GetFrameWork() const;
    AFrameworkModule* GetGameModule() const { return m_pState ? m_pState->GetGameModule() : nullptr; }
    AISystem* GetAISystem() const;
    template<class T> T* GetLogic() const { return m_pState ? m_pState->GetLogic<T>() : nullptr; }
    void DoCallback(EBattleWorldCallbackType type, const UserData& takeData = {});

    bool IsBattleStarting() const { return m_pState && m_pState->IsStarting(); }
    bool IsBattlePause() const { return m_pState && m_pState->IsPause(); }
    bool IsBattleStartingAndActive() const { return m_pState && m_pState->IsStartingAndActive(); }
    bool IsBattleOvered() const { return m_pState && m_pState->IsOvered(); }

protected:
    virtual void OnInit(BattleWorld* /*state*/) {} // once, when it is registered
    virtual void OnAwake() {}
    virtual void OnPrepare() {}
    virtual void OnStart() {}
    virtual void OnPause(bool /*bPause*/) {}
    virtual void OnBattleActive(bool /*bActive*/) {}
    virtual void OnEnable(bool /*bEnable*/) {} // not for the changes made by Awake and Exit
    virtual void OnExit() {}
    // The step is 0 while the battle is paused.
    virtual void InnerUpdate(FFloat /*fFrameTime*/) {}
    virtual void InnerLateUpdate(FFloat /*fFrameTime*/) {}

    Ref<BattleWorld> m_pState;

private:
    bool m_bEnable = false;
};

}
