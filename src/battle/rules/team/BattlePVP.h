#pragma once

#include "battle/rules/team/ATeamLogic.h"

namespace morvane {

// A duel between team 0, which runs towards +z, and the team of all other groups, which runs towards -z. They fight
// once each has a member near the meeting point. The result is team 0's. Disable BattlePlayers and BattleRegions for
// it.
class BattlePVP : public ATeamLogic {
    TYPE(BattlePVP, ATeamLogic)
public:
    BattleActorTeam& GetTeam(uint8_t attackGroup) final { return attackGroup == 0 ? m_Team0 : m_Team1; }
    void Clear();

    // `vActiveRegion` is the meeting point. Without a radius they fight at once, wherever they are.
    void StartPK(FFloat activeRadius, const FVector3& vActiveRegion);
    void OverPK();
    bool IsBeginPK() const { return m_bBeginPK; }

    Actor* GetCurrentPlayer() const; // team 0's first member
    void DestroyPlayers(uint8_t attackGroup) { DestroyMembers(GetTeam(attackGroup), nullptr); }

    // ---- See BattleActorTeam

    void SetWingman(AWingman* wingman, uint8_t attackGroup, const FVector3& teamPosition) {
        GetTeam(attackGroup).AddWingman(wingman, attackGroup, teamPosition);
    }
    void SetArtifact(AWingman* wingman, uint8_t attackGroup, const FVector3& teamPosition) {
        GetTeam(attackGroup).AddArtifact(wingman, attackGroup, teamPosition);
    }
    void DestroyWingman(uint8_t attackGroup) { SetWingman(nullptr, attackGroup, {}); }
    void DestroyArtifact(uint8_t attackGroup) { SetArtifact(nullptr, attackGroup, {}); }
    void ClearTeamCarrerOffsets(uint8_t attackGroup) { GetTeam(attackGroup).ClearTeamCarrerOffsets(); }
    void AddTeamCarrerOffset(uint8_t attackGroup, int carrer, const FVector3& offset) {
        GetTeam(attackGroup).AddTeamCarrerOffset(carrer, offset);
    }
    void SetTeamParam(uint8_t attackGroup, const Vector3Int& teamLimit) {
        GetTeam(attackGroup).SetTeamParam(teamLimit);
    }
    void SetTeamPosition(uint8_t attackGroup, int teamIndex, const FVector3& teamPos) {
        GetTeam(attackGroup).SetTeamPosition(teamIndex, teamPos);
    }
    void SetBeginPosition(uint8_t attackGroup, const FVector3& position) {
        GetTeam(attackGroup).SetBeginPosition(position);
    }
    void AutoSkill(uint8_t attackGroup, bool bAuto) { GetTeam(attackGroup).AutoSkill(bAuto); }
    template<class Key> bool IsExistPlayer(Key key, uint8_t attackGroup) {
        return GetTeam(attackGroup).IsExistPlayer(key);
    }

    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;
    void OnBattleResult(EBattleResultStatus result, bool bLimitTimeOut, const UserData& userdata) override;

protected:
    void OnAwake() override;
    void OnStart() override { ReportTeam(); }
    void OnExit() override { Clear(); }
    void OnBattleActive(bool bActive) override;
    void InnerUpdate(FFloat fFrameTime) override;

private:
    static constexpr FVector3 DefaultMeetingPoint{0, 0, 32};

    bool IsIdle() const; // true in a level, where another logic owns the team
    bool HasArrived(const BattleActorTeam& team) const;
    void UpdateApproach();
    void NoteMembers();
    bool IsGone(uint8_t attackGroup);
    void Judge();

    bool m_bBeginPK = false, m_bApproaching = false;
    std::array<bool, 2> m_HasCome{}; // which teams have had a member in this duel
    FFloat m_fActiveRadius;
    FVector3 m_vActiveRegion = DefaultMeetingPoint;
    BattleActorTeam m_Team0, m_Team1;
};

}
