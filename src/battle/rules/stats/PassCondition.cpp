/*
 * Connects the checker to the statistics and server data on awake, and turns its verdict into
 * victory or defeat on the battle state.
 */
#include "battle/rules/stats/PassCondition.h"

#include "battle/rules/BattleSvrData.h"
#include "battle/rules/stats/BattleStats.h"

namespace morvane {

REGISTER(PassCondition)

void PassCondition::OnAwake() { m_Checker.Start(GetLogic<BattleStats>(), GetLogic<BattleSvrData>()); }

void PassCondition::OnCheck() {
    // Until the team is reported, its figures are 0, and would fail the level.
    const BattleStats* stats = m_Checker.GetStates();
    const bool needsTeam = HasFlag(EDungonPassBit::TeamHP) || HasFlag(EDungonPassBit::LiveMember);
    if (stats && (!needsTeam || stats->HasTeamReport())) m_Checker.OnCheck({this, &PassCondition::ForceOver});
}

void PassCondition::ForceOver(bool bVictory) {
    // The first verdict stands. Without m_pState nothing is recorded, so a later call can still
    // end the battle.
    if (m_Checker.GetOvered() != PassConditionChecker::EOverType::None || !m_pState) return;

    m_Checker.ForceOver(bVictory);
    if (bVictory) m_pState->ForceVictory();
    else m_pState->ForceDefeated(HasFlag(EDungonPassBit::LimitTime));
}

}
