#pragma once

#include "core/FVector.h"
#include "core/UserData.h"

#include <vector>

namespace morvane {

class Actor;
class AWingman;
struct IContextData;

// The logic that keeps a battle's teams. For an attack group without a team, each returns false, 0 or null.
struct IBattleWorldPlayerGet {
    using Players = std::vector<Ref<Actor>>;
    using DieStack = std::vector<UserData>; // the ISvrActorData of the killed members, the latest last

    virtual FVector3 GetCenterPosition(uint8_t attackGroup) = 0;
    virtual FVector3 GetControllerPosition(uint8_t attackGroup) = 0;
    virtual void SetActiveTeam(bool bActive, uint8_t attackGroup) = 0;
    virtual bool IsActiveTeam(uint8_t attackGroup) = 0;
    virtual FVector3 GetTeamPosition(uint8_t teamIndex, uint8_t attackGroup) = 0;
    virtual Actor* GetTeamIndexActor(uint8_t teamIndex, uint8_t attackGroup) = 0;
    virtual int GetTeamRowCount(uint8_t teamRow, uint8_t attackGroup) = 0;
    virtual bool SwapPlayer(uint8_t teamIndex0, uint8_t teamIndex1, uint8_t attackGroup) = 0;
    virtual bool AddPlayer(Actor* pActor, uint8_t attackGroup, const FVector3& teamPosition, const FVector3& teamRotate,
        uint32_t Weight, uint32_t B_Weight, uint8_t teamIndex) = 0;
    virtual bool AddPlayer(uint8_t attackGroup, const IContextData* pData, int count, int level) = 0;
    virtual const Players* GetPlayers(uint8_t attackGroup) = 0;
    virtual AWingman* GetWingman(uint8_t attackGroup) = 0;
    virtual AWingman* GetArtifact(uint8_t attackGroup) = 0;
    virtual DieStack* GetDieStack(uint8_t attackGroup) = 0;
};

}
