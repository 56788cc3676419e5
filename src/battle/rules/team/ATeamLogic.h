#pragma once

#include "battle/rules/ABattleLogic.h"
#include "battle/rules/team/BattleActorTeam.h"

namespace morvane {

// The base of the logics that keep teams. It serves the battle's team queries from the team of each attack group.
class ATeamLogic : public ABattleLogic, public IBattleWorldPlayerGet {
    TYPE(ATeamLogic, ABattleLogic)
public:
    virtual BattleActorTeam& GetTeam(uint8_t attackGroup) = 0;

    FVector3 GetCenterPosition(uint8_t attackGroup) final { return GetTeam(attackGroup).GetCenterPos(); }
    FVector3 GetControllerPosition(uint8_t attackGroup) final { return GetTeam(attackGroup).GetControllerPos(); }
    void SetActiveTeam(bool bActive, uint8_t attackGroup) final { GetTeam(attackGroup).Active(bActive); }
    bool IsActiveTeam(uint8_t attackGroup) final { return GetTeam(attackGroup).IsActived(); }
    FVector3 GetTeamPosition(uint8_t teamIndex, uint8_t attackGroup) final {
        return GetTeam(attackGroup).GetTeamPosition(teamIndex);
    }
    Actor* GetTeamIndexActor(uint8_t teamIndex, uint8_t attackGroup) final {
        return GetTeam(attackGroup).GetTeamIndex(teamIndex);
    }
    int GetTeamRowCount(uint8_t teamRow, uint8_t attackGroup) final {
        return GetTeam(attackGroup).GetRawCount(teamRow);
    }
    bool SwapPlayer(uint8_t teamIndex0, uint8_t teamIndex1, uint8_t attackGroup) final {
        return GetTeam(attackGroup).Swap(teamIndex0, teamIndex1);
    }
    const Players* GetPlayers(uint8_t attackGroup) final { return &GetTeam(attackGroup).GetPlayers(); }
    AWingman* GetWingman(uint8_t attackGroup) final { return GetTeam(attackGroup).GetWingman(); }
    AWingman* GetArtifact(uint8_t attackGroup) final { return GetTeam(attackGroup).GetArtifact(); }
    DieStack* GetDieStack(uint8_t attackGroup) final { return &GetTeam(attackGroup).GetDieStack(); }

    bool AddPlayer(Actor* pActor, uint8_t attackGroup, const FVector3& teamPosition, const FVector3& teamRotate,
        uint32_t Weight, uint32_t B_Weight, uint8_t teamIndex) final {
        return GetTeam(attackGroup)
            .AddPlayer(pActor, attackGroup, teamPosition, teamRotate, Weight, B_Weight, teamIndex);
    }
    // Creates the players. Each one takes slot 0, and so replaces the one before it. `level` is not used.
    bool AddPlayer(uint8_t attackGroup, const IContextData* pData, int count, int level) override;

protected:
    Actor* CreatePlayer(const IContextData* pData) const;
    void DestroyMembers(BattleActorTeam& team, std::vector<int64_t>* vExistSets); // does not end the battle at once
    void ReportTeam();     // reports the team of group 0 to the statistics, during a fight and once before it
    void ReportPosition(); // reports the position of group 0 to the framework
    void DisableAtResult(EBattleResultStatus result);
};

}
