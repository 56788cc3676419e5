/*
 * Drives the player's team through a level and turns the loss of its last member into a defeat.
 * Each update of a running battle first settles a pending revival, then moves the team and reports
 * its progress to the statistics, measured against the regions' length. Losses come in through
 * OnWorldNodeStatus, which either calls Lose at once or sets m_bAwaitsRevival and leaves the
 * decision to InnerUpdate.
 */
#include "battle/rules/team/BattlePlayers.h"

#include "actor/Actor.h"
#include "battle/rules/level/BattleRegions.h"
#include "battle/rules/stats/BattleStats.h"

namespace morvane {

REGISTER(BattlePlayers)

void BattlePlayers::OnStart() {
    m_bAwaitsRevival = false;
    m_Team.Start();
    m_Team.SetTeamRunDir(FVector3::forward);
    ReportTeam();
}

void BattlePlayers::InnerUpdate(FFloat fFrameTime) {
    if (IsBattleOvered()) return;
    // The wait ends when the team no longer expects a revival. A revived member lets the run go
    // on; with none, the battle is lost here.
    if (m_bAwaitsRevival && !m_Team.AwaitsRevival()) {
        m_bAwaitsRevival = false;
        if (m_Team.GetPlayerCount() == 0) return Lose();
    }
    m_Team.Update(fFrameTime);
    ReportTeam();

    const BattleRegions* regions = GetLogic<BattleRegions>();
    // Set after the team's update, so a new point takes effect with the next one.
    if (FVector3 nearest; IsBattleStartingAndActive() && regions && regions->GetCurRegionNearest(nearest))
        m_Team.SetPerfePosition(nearest);

    if (BattleStats* stats = GetLogic<BattleStats>(); stats && regions)
        stats->OnRunDistance(m_Team.GetControllerPos().z.ToInt(), regions->GetLength(), nullptr);
    ReportPosition();
}

void BattlePlayers::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData&) {
    if (!IsBattleStarting() || !IsEnable() || !As<Actor>(pNode)) return;
    m_Team.OnWorldNodeStatus(pNode, status);

    const bool isLoss = status == EWorldNodeStatus::Destroy || status == EWorldNodeStatus::Killed;
    // While a revival is pending, further losses change nothing, so the defeat is declared only
    // from InnerUpdate.
    if (!isLoss || m_bAwaitsRevival || m_Team.GetRawCount(BattleActorTeam::AllRows) > 0) return;

    // A death has only begun here, and may still end the buff that would revive the actor. The next update decides.
    const bool mayRevive = status == EWorldNodeStatus::Killed && pNode->HasBuffEffect(EBuffEffectBit::Revive);
    m_bAwaitsRevival = mayRevive || m_Team.AwaitsRevival();
    if (!m_bAwaitsRevival) Lose();
}

void BattlePlayers::Lose() {
    m_pState->ForceDefeated(false);
    DisableAtResult(EBattleResultStatus::Defeated);
}

void BattlePlayers::OnBattleResult(EBattleResultStatus result, bool, const UserData&) {
    if (!IsEnable()) return;
    m_Team.OnBattleResult(result);
    DisableAtResult(result);
}

bool BattlePlayers::AddPlayer(uint8_t attackGroup, const IContextData* pData, int count, int level) {
    if (attackGroup == 0) return ATeamLogic::AddPlayer(attackGroup, pData, count, level);

    BattleRegions* regions = GetLogic<BattleRegions>();
    bool isAdded = false;
    for (int i = 0; regions && i < count; ++i) {
        Actor* player = CreatePlayer(pData);
        regions->AddActor(player, attackGroup, {}, {}, true);
        isAdded |= player != nullptr;
    }
    // One created player is enough for true. Without a BattleRegions logic none is created.
    return isAdded;
}

}
