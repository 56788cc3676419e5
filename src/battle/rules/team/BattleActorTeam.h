#pragma once

#include "battle/rules/BattleKinds.h"
#include "battle/rules/IBattleWorldPlayerGet.h"
#include "engine/base/OrderedMap.h"
#include "world/AWorldNode.h"

namespace morvane {

class ABattleLogic;
struct ISvrActorData;

// One team of players, each in a numbered slot around the team's controller position, with at most one wingman and one
// artifact. While the battle runs but is not active, the controller runs along z and the members keep formation. While
// it is active they fight on their own, and those without a target regroup. The movement is in TeamFormation.cpp.
class BattleActorTeam {
public:
    using Players = IBattleWorldPlayerGet::Players;

    static constexpr FFloat PERFER_DELAY_CHECK = 2; // seconds between two checks for regrouping
    static constexpr uint8_t AnySlot = 255, AllRows = 255;

    // ---- Called by the logic that owns it

    void Awake(ABattleLogic* logic);
    void Clear(); // destroys its actors; the slots' offsets stay
    void Exit() { Clear(); }
    void Start();
    void Update(FFloat fFrameTime);
    void UpdateTeamPosition(FFloat fFrame); // a step of 0 puts the members straight onto their slots
    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status);
    void OnBattleActive(bool bActive);
    void OnBattleResult(EBattleResultStatus result);

    // ---- Members

    // Destroys the member that has that slot. An index beyond the limit takes the first free slot, if there is one.
    bool AddPlayer(Actor* pPlayer, uint8_t attackGroup, const FVector3& teamPosition, const FVector3& teamRotate,
        uint32_t Weight, uint32_t B_Weight, uint8_t teamIndex);
    bool Swap(uint8_t teamIndex0, uint8_t teamIndex1);
    void DestroryPlayers(std::vector<int64_t>* vExistSets); // appends their role GUIDs to the list, if there is one

    Actor* GetTeamIndex(int index) const;
    const Players& GetPlayers() const { return m_vPlayers; } // in the order of joining
    int GetPlayerCount() const { return static_cast<int>(m_vPlayers.size()); }
    int GetRawCount(uint8_t teamRaw) const;
    bool AwaitsRevival() const; // whether a buff will revive one of its dead
    bool IsExistPlayer(const Actor* pActor) const;
    bool IsExistPlayer(uint32_t configID) const;
    bool IsExistPlayer(const ISvrActorData* svrData) const;
    IBattleWorldPlayerGet::DieStack& GetDieStack() { return m_vDieStacks; }

    // Both destroy the current wingman or artifact, even if the new one is null.
    bool AddWingman(AWingman* pWingman, uint8_t attackGroup, const FVector3& offsetPostion) {
        return AddFollower(m_Wingman, pWingman, attackGroup, offsetPostion);
    }
    bool AddArtifact(AWingman* pWingman, uint8_t attackGroup, const FVector3& offsetPostion) {
        return AddFollower(m_Artifact, pWingman, attackGroup, offsetPostion);
    }
    AWingman* GetWingman() const;
    AWingman* GetArtifact() const;

    // ---- The formation

    void SetTeamParam(const Vector3Int& teamLimit); // the slots of the three rows; creates their offsets, all zero
    int GetTeamLimit() const { return WrapAdd(WrapAdd(m_TeamLimit.x, m_TeamLimit.y), m_TeamLimit.z); }
    uint8_t CalcTeamRow(int teamIndex) const;
    void SetTeamPosition(int index, const FVector3& teamPos);
    FVector3 GetTeamPosition(int index) const { return m_PlayerPosition + GetSlotOffset(index); }
    FVector3 GetTeamPosition(int nActorCarrer, const FVector3& teamPos, int index) const; // around `teamPos`
    void ClearTeamCarrerOffsets() { m_vTeamCarrerOffset.Clear(); }
    void AddTeamCarrerOffset(int carrer, const FVector3& offset) { m_vTeamCarrerOffset[carrer] = offset; } // +z: ahead

    void SetTeamRunDir(const FVector3& dir) { m_RunDirection = dir; }
    void SetBeginPosition(const FVector3& position);
    // The team regroups 2 units before this position.
    void SetPerfePosition(const FVector3& position) { m_PlayerPerfePos = position; }
    const FVector3& GetPerfePosition() const { return m_PlayerPerfePos; }
    const FVector3& GetCenterPos() const { return m_PlayerCenterPos; }
    const FVector3& GetControllerPos() const { return m_PlayerPosition; }
    bool CanGoToTeamPos(Actor* pActor) const;

    // ---- Switches

    void RunLock(bool bLock) { m_bRunLock = bLock; }
    void Active(bool bActived) { m_bActived = bActived; } // an inactive team is not updated
    bool IsActived() const { return m_bActived; }
    void AutoSkill(bool bAuto);

private:
    static constexpr Vector3Int DefaultLimit{2, 3, 0};

    struct Follower {
        Ref<Actor> actor;
        FVector3 offset;
    };

    // BattleActorTeam.cpp
    void ForEachMember(void (BattleActorTeam::*visit)(Actor&), bool withFollowers);
    void TakeSlot(Actor* member, uint8_t teamIndex) const;
    [[nodiscard]] bool AddFollower(Follower& follower, AWingman* pWingman, uint8_t attackGroup, const FVector3& offset);
    void Ready(Actor& actor);
    void BeginFight(Actor& actor);
    void BeginRun(Actor& actor);
    void Cheer(Actor& member);
    void Mourn(Actor& member);

    // TeamFormation.cpp
    FVector3 GetSlotOffset(int index) const;
    FVector3 GetSlot(const Actor& member, const FVector3& anchor) const;
    int RunSign() const { return m_RunDirection.z > 0 ? 1 : -1; }
    void RunToSlot(Actor& member, FFloat step, FFloat catchUp, int64_t gap);
    void UpdateFight(FFloat step);
    bool Regroup(Actor& member, FFloat step);

    Ref<ABattleLogic> m_pLogic;
    Players m_vPlayers;
    Players m_vFallen; // the killed members, which join again if they are revived
    IBattleWorldPlayerGet::DieStack m_vDieStacks;
    Follower m_Wingman, m_Artifact;

    Vector3Int m_TeamLimit = DefaultLimit;
    std::vector<FVector3> m_vTeamPosition;
    OrderedMap<int, FVector3> m_vTeamCarrerOffset;
    FVector3 m_PlayerPosition, m_PlayerCenterPos, m_PlayerPerfePos, m_RunDirection = FVector3::forward;

    bool m_bAutoSkill = false, m_bActived = true, m_bRunLock = false;
    FFloat m_fLerpToTeamSpeedAdd; // how fast the members catch up with their slots; at most 1 once it is used
    FFloat m_fPreferDelayTime = PERFER_DELAY_CHECK;
};

}
