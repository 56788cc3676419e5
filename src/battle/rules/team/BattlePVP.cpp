/*
 * Runs a duel between two teams that approach a meeting point from opposite sides. StartPK sends
 * both running, and InnerUpdate then moves them, reports group 0 and checks whether a side is gone
 * or both have arrived. Arrival makes the battle active, which starts the fight, and the loss of a
 * side leads to the verdict.
 */
#include "battle/rules/team/BattlePVP.h"

#include "battle/rules/team/BattleTeamUtil.h"

#include <algorithm>

namespace morvane {

REGISTER(BattlePVP)

// ---- Life

void BattlePVP::Clear() {
    m_bBeginPK = m_bApproaching = false;
    m_Team0.Exit();
    m_Team1.Exit();
}

void BattlePVP::OnAwake() {
    Clear();
    m_fActiveRadius = 0;
    m_vActiveRegion = DefaultMeetingPoint;

    m_Team0.Awake(this);
    m_Team1.Awake(this);
    // Has to follow Awake, which resets the direction to forward; otherwise both teams would run
    // the same way.
    m_Team1.SetTeamRunDir(FVector3::back);
}

void BattlePVP::OnBattleActive(bool bActive) {
    // Activation before StartPK is not passed on, so the teams do not fight yet.
    if (bActive && !m_bBeginPK) return;
    m_Team0.OnBattleActive(bActive);
    m_Team1.OnBattleActive(bActive);
}

void BattlePVP::OnBattleResult(EBattleResultStatus result, bool, const UserData&) {
    m_Team0.OnBattleResult(result);
    m_Team1.OnBattleResult(result);
    DisableAtResult(result);
}

void BattlePVP::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData&) {
    if (IsEnable() && pNode) GetTeam(pNode->GetAttackGroup()).OnWorldNodeStatus(pNode, status);
}

Actor* BattlePVP::GetCurrentPlayer() const {
    return m_Team0.GetPlayers().empty() ? nullptr : m_Team0.GetPlayers().front().Get();
}

bool BattlePVP::IsIdle() const { return !m_bBeginPK && m_Team0.GetPlayerCount() + m_Team1.GetPlayerCount() == 0; }

// ---- The duel

void BattlePVP::StartPK(FFloat activeRadius, const FVector3& vActiveRegion) {
    if (m_bBeginPK) return;
    m_bBeginPK = m_bApproaching = true;
    m_HasCome = {};
    // Members who are already present count as having come, so this has to follow the reset.
    NoteMembers();
    m_fActiveRadius = activeRadius;
    m_vActiveRegion = vActiveRegion;

    OnBattleActive(false);
    if (m_bApproaching && activeRadius <= 0) UpdateApproach();
}

void BattlePVP::OverPK() {
    m_bApproaching = false;
    // The exchange makes a repeated call harmless: the battle is deactivated once per duel.
    if (std::exchange(m_bBeginPK, false) && m_pState) m_pState->Active(false);
}

void BattlePVP::InnerUpdate(FFloat fFrameTime) {
    if (IsBattleOvered() || IsIdle()) return;

    // Noted before the updates, so a team that loses its last member during them still counts as
    // having come.
    NoteMembers();
    m_Team1.Update(fFrameTime);
    m_Team0.Update(fFrameTime);
    ReportPosition();
    ReportTeam();
    if (IsBattleStartingAndActive()) {
        m_Team0.SetPerfePosition(m_vActiveRegion);
        m_Team1.SetPerfePosition(m_vActiveRegion);
    }

    if (!m_bBeginPK || !IsBattleStarting() || fFrameTime <= 0) return;
    if (IsGone(0) || IsGone(1)) Judge();
    else if (m_bApproaching) UpdateApproach();
}

// One member is enough, and only z counts: with the point at z 20 and a radius of 6, a member at z
// 16 is 4 away and has arrived. A radius of 0 or less counts as arrived at once.
bool BattlePVP::HasArrived(const BattleActorTeam& team) const {
    return m_fActiveRadius <= 0 || std::ranges::any_of(team.GetPlayers(), [this](const Ref<Actor>& member) {
        return member && BattleTeamUtil::WholeDistance(member->GetPosition().z, m_vActiveRegion.z) <= m_fActiveRadius;
    });
}

// Before the start the battle cannot be made active, so the approach cannot end.
void BattlePVP::UpdateApproach() {
    if (!IsBattleStarting()) return;

    m_bApproaching = !HasArrived(m_Team0) || !HasArrived(m_Team1);
    // The teams were sent running by StartPK, so they are told directly to fight.
    if (!m_bApproaching && IsBattleStartingAndActive()) OnBattleActive(true); // it was active before the duel
    else m_pState->Active(!m_bApproaching);
}

void BattlePVP::NoteMembers() {
    for (uint8_t group : {0, 1}) m_HasCome[group] |= GetTeam(group).GetPlayerCount() > 0;
}

// During the approach, a team may still be waiting for its first member.
bool BattlePVP::IsGone(uint8_t attackGroup) {
    const BattleActorTeam& team = GetTeam(attackGroup);
    return team.GetPlayerCount() == 0 && !team.AwaitsRevival() && (m_HasCome[attackGroup] || !m_bApproaching);
}

void BattlePVP::Judge() {
    // Group 0 is tested first, so if both teams are gone it is a defeat.
    if (IsGone(0)) m_pState->ForceDefeated(false);
    else m_pState->ForceVictory();
    if (!IsBattleOvered()) return; // a callback has gone on to the next battle

    Enable(false);
    for (const BattleActorTeam* team : {&m_Team0, &m_Team1})
        for (const Ref<Actor>& member : team->GetPlayers())
            if (member) member->ResetMomentum(false);
}

}
