/*
 * Fills a team with new players, empties it again, and passes the state of group 0 on to the
 * statistics and the framework. The derived logic owns the teams and decides when to report, as
 * BattlePVP does after it has updated them.
 */
#include "battle/rules/team/ATeamLogic.h"

#include "actor/Actor.h"
#include "battle/rules/stats/BattleStats.h"
#include "framework/module/AFrameworkModule.h"
#include "world/World.h"

namespace morvane {

REGISTER(ATeamLogic)

Actor* ATeamLogic::CreatePlayer(const IContextData* pData) const {
    World* world = GetFrameWork() ? GetFrameWork()->world() : nullptr;
    return world ? world->CreateNode<Actor>(EActorType::Player, pData) : nullptr;
}

bool ATeamLogic::AddPlayer(uint8_t attackGroup, const IContextData* pData, int count, int) {
    bool isAdded = false;
    // A player that cannot be created is skipped, but the first one that the team refuses ends the
    // loop. A count of 0 or less adds nobody and gives false.
    for (int i = 0; i < count; ++i) {
        Actor* player = CreatePlayer(pData);
        if (!player) continue;
        if (!AddPlayer(player, attackGroup, {}, {}, 0, 0, 0)) {
            player->SetDestroy();
            break;
        }
        isAdded = true;
    }
    return isAdded;
}

// BattlePVP ignores node reports while it is disabled, so these removals do not reach its teams as
// losses. The former state is put back, so a logic that was already disabled stays so.
void ATeamLogic::DestroyMembers(BattleActorTeam& team, std::vector<int64_t>* vExistSets) {
    const bool wasEnabled = IsEnable();
    Enable(false);
    team.DestroryPlayers(vExistSets);
    Enable(wasEnabled);
}

// The conditions of survival are judged from the first report on. An empty team would fail them.
void ATeamLogic::ReportTeam() {
    BattleStats* stats = GetLogic<BattleStats>();
    if (!stats || !IsBattleStarting()) return;

    const bool isDue = stats->HasTeamReport() ? IsBattleStartingAndActive() : !GetPlayers(0)->empty();
    if (isDue) stats->OnTeam(GetPlayers(0));
}

void ATeamLogic::ReportPosition() {
    if (AFrameworkModule* game = GetGameModule()) game->SetPlayerPosition(GetCenterPosition(0), nullptr);
}

// A pose's event may have begun the next battle.
void ATeamLogic::DisableAtResult(EBattleResultStatus result) {
    const bool isDecided = result == EBattleResultStatus::Victory || result == EBattleResultStatus::Defeated;
    if (isDecided && IsBattleOvered()) Enable(false);
}

}
