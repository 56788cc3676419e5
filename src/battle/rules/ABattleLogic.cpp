/*
 * Wraps the handlers of a battle logic in what has to hold around them: the enabled flag, the
 * registration with the framework and the null checks on the battle.
 */
#include "battle/rules/ABattleLogic.h"

#include "engine/base/Assign.h"
#include "framework/module/AFramework.h"

namespace morvane {

REGISTER(ABattleLogic)

void ABattleLogic::Init(BattleWorld* state) {
    m_pState = state;
    m_bEnable = false;
    OnInit(state);
}

void ABattleLogic::Awake() {
    // Set before OnAwake, so that a logic can still disable itself there.
    m_bEnable = true;
    OnAwake();
}

void ABattleLogic::Start() {
    AFrameworkBase::RegisterFunction(GetFrameWork(), this);
    OnStart();
}

void ABattleLogic::Exit() {
    AFrameworkBase::UnRegisterFunction(GetFrameWork(), this);
    // The logic is already unregistered here, but its enabled flag is cleared only after OnExit
    // has returned.
    OnExit();
    m_bEnable = false;
}

void ABattleLogic::Enable(bool bEnable) {
    if (Assign(m_bEnable, bEnable)) OnEnable(bEnable);
}

AFramework* ABattleLogic::GetFrameWork() const { return m_pState ? As<AFramework>(m_pState->GetFramework()) : nullptr; }

AISystem* ABattleLogic::GetAISystem() const {
    const AFramework* framework = GetFrameWork();
    return framework ? framework->aiSystem() : nullptr;
}

void ABattleLogic::DoCallback(EBattleWorldCallbackType type, const UserData& takeData) {
    if (m_pState) m_pState->DoCallback(type, takeData);
}

}
