#pragma once

#include "battle/rules/team/ATeamLogic.h"

namespace morvane {

// The player's team in a level. It runs towards +z, and the battle is lost with its last member. Disable this logic in
// a duel. The team queries ignore their attack group.
class BattlePlayers : public ATeamLogic {
    TYPE(BattlePlayers, ATeamLogic)
public:
    BattleActorTeam& GetTeam(uint8_t /*attackGroup*/ = 0) final { return m_Team; }
    void Clear() { m_Team.Exit(); }

    using ATeamLogic::AddPlayer;
    // The players of another group than 0 join the running region.
    bool AddPlayer(uint8_t attackGroup, const IContextData* pData, int count, int level) override;
    void DestroryPlayers(std::vector<int64_t>* vExistSets) { DestroyMembers(m_Team, vExistSets); }

    // ---- See BattleActorTeam

    void UpdateTeamPosition(FFloat fFrame) { m_Team.UpdateTeamPosition(fFrame); }
    void ClearTeamCarrerOffsets() { m_Team.ClearTeamCarrerOffsets(); }
    void AddTeamCarrerOffset(int carrer, const FVector3& offset) { m_Team.AddTeamCarrerOffset(carrer, offset); }
    void SetTeamParam(const Vector3Int& teamLimit) { m_Team.SetTeamParam(teamLimit); }
    void SetTeamPosition(int index, const FVector3& teamPos) { m_Team.SetTeamPosition(index, teamPos); }
    void SetBeginPosition(const FVector3& position) { m_Team.SetBeginPosition(position); }
    bool AddWingman(AWingman* pWingman, uint8_t attackGroup, const FVector3& offset) {
        return m_Team.AddWingman(pWingman, attackGroup, offset);
    }
    bool AddArtifact(AWingman* pWingman, uint8_t attackGroup, const FVector3& offset) {
        return m_Team.AddArtifact(pWingman, attackGroup, offset);
    }
    template<class Key> bool IsExistPlayer(Key key) const { return m_Team.IsExistPlayer(key); }
    void RunLock(bool bLock) { m_Team.RunLock(bLock); }
    void AutoSkill(bool bAuto) { m_Team.AutoSkill(bAuto); }

    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;
    void OnBattleResult(EBattleResultStatus result, bool bLimitTimeOut, const UserData& userdata) override;

protected:
    void OnAwake() override { m_Team.Awake(this); }
    void OnStart() override;
    void OnExit() override { Clear(); }
    void OnBattleActive(bool bActive) override { m_Team.OnBattleActive(bActive); }
    void InnerUpdate(FFloat fFrameTime) override;

private:
    void Lose();

    BattleActorTeam m_Team;
    bool m_bAwaitsRevival = false; // the last member has died, but a buff may revive it
};

}
