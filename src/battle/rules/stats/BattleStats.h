#pragma once

#include "battle/rules/ABattleLogic.h"
#include "battle/rules/stats/ActorStatData.h"
#include "battle/rules/stats/PassData.h"

#include <array>
#include <bit>
#include <memory>

namespace morvane {

class BattleStatus;
class PassCondition;

struct IBattleStatsCallback {
    // `inited` is true when the countdown starts, and false in each frame that it runs.
    virtual void OnBattleGlobalTimedown(BattleStats* stats, int millSecond, bool inited) = 0;

    // `node` is the owner, picker or killer, and may be null. `data` holds:
    //   Distance                                Variable2: the distance, and the length of the way
    //   Time                                    Variable2: the seconds, and the level's time limit
    //   Score, Gold, FoodUp                     Variable1: the new total, of the owner if there is one
    //   PickObject, PickItem, KillMonsterType   the element, drop item or monster
    virtual void OnBattleStatsChange(
        BattleStats* stats, EDungonPassBit type, AWorldNode* node, const UserData& data) = 0;
};

// Counts what happens in a battle, in total and for each actor, and keeps the battle's clock. Awaking and exiting clear
// everything, the callbacks included.
//
// Distance, score, gold and food count toward the battle's totals only if they have no owner, or if the owner is the
// local actor (SetLocalStatID).
class BattleStats : public ABattleLogic, public ProjectileManagerCB, public IDropItemManagerCB {
    TYPE(BattleStats, ABattleLogic)
public:
    void Clear();
    void Register(IBattleStatsCallback* callback);
    void UnRegister(IBattleStatsCallback* callback) { m_vCallbacks.Remove(callback); }

    // ---- The records of single nodes

    void SetLocalStatID(int id) { m_nLocalStatID = id; }
    void SetActorGUIDMap(int id, int64_t toGUID); // also files that node's future record under this GUID
    ActorStatData* GetStatData(const AWorldNode* pNode) const;
    ActorStatData* GetStatData(int actorID) const;
    ActorStatData* GetStatDataByGUID(int64_t roleGUID) const;
    ActorStatData* GetStatDataAndNew(const AWorldNode* pNode); // null for a node that has been freed
    void AddCollectTrigger(AWorldNode* pActor, uint32_t configID, const std::vector<uint32_t>& objectIDs,
        const std::vector<uint32_t>& objectNums, const std::vector<uint32_t>& eventIDs);

    // ---- Progress

    void OnTeam(const IBattleWorldPlayerGet::Players* vPlayers);
    void OnRunDistance(int distance, int totalLen, AWorldNode* pOwner);
    void OnRunTime(int secondTime, AWorldNode* pOwner); // only for an owner that has a record
    void OnScore(int score, AWorldNode* pOwner);        // raised by the score power of the owner's group
    void OnFoodUp(int foodUp, AWorldNode* pOwner);
    void OnGold(int gold, AWorldNode* pOwner);
    void OnColisonObject(AWorldNode* pTrigger, AWorldNode* pTarget);
    void OnPickObject(AWorldNode* pTrigger, AWorldNode* obsElement);
    void OnPickedDrop(DropItem* pDrop) override; // as gold, else as score, else under its drop id
    void OnCreateDropItem(DropItem*) override {}
    void OnDeleteDropItem(DropItem*) {}
    void OnReadyToPick(DropItem*) override {}
    void OnCommandType(ECmdCtlType type);
    // Ends the battle after so many milliseconds; 0 or less switches that off.
    void StartGlobalTimeDown(int millSecondTime, bool bGlobalTimeOverVictory);

    int GetDistance() const { return m_Totals.runDistance; }
    int GetScore() const { return m_Totals.score; }
    int GetFoodUp() const { return m_Totals.foodUp; }
    int GetGold() const { return m_Totals.gold; }
    int GetTime() const { return m_Totals.runTime; } // whole seconds
    int GetTeamHP() const { return m_nTeamHP; }      // in percent of the most that the team has had
    int GetLiveMemeber() const { return m_nLiveMember; }
    bool HasTeamReport() const { return m_bTeamReported; }
    int GetCommandCount(ECmdCtlType type) const;
    const StatCounts<int>& GetPickObjectStats() const { return m_Totals.m_vPickObjectStats; }
    const StatCounts<uint32_t>& GetPickDropStats() const { return m_Totals.m_vDropPickStats; }
    const StatFigures& GetTotals() const { return m_Totals; }

    // ---- Judging pass conditions (PassCheck.cpp). `nFlag` and the other flags are sets of EDungonPassBit.

    // Brings the progress of the kinds in `nFlag` up to date; `refreshFlag` receives those that have changed.
    void RefreshRuntime(uint32_t nFlag, PassParams& passParams, int& refreshFlag);
    // Returns an EPassJudgement, and adds the kinds found met to `passFlag`. With a relation of 0 any kind suffices.
    // LimitTime, TeamHP and LiveMember can only fail the level.
    int CheckPass(uint32_t nFlag, uint8_t relation, PassParams& passParams, int& passFlag, int& refreshFlag);
    // Fills a baseline with the present figures.
    OrderedMap<int, int>& CollectPassRuntime(const PassConditionData* data, OrderedMap<int, int>& vRuntime) const;
    // Counts from a baseline, and for one node; both may be null. True without conditions, and once a LimitTime is up.
    bool CheckPass(
        const PassConditionData* data, const OrderedMap<int, int>* vDiffs, const AWorldNode* pOwnerNode) const;

    // ---- Fighting (FightStats.cpp)

    void OnKillActor(Actor* pAttacker, Actor* pTarget);
    // Also counts a kill if the target has no HP, but has not been killed yet.
    void OnActorHit(Skill* attackSkill, Actor* pAttacker, Actor* pTarget, EDamageType type, int fValue);
    void OnAttacked(Skill* attackSkill, Actor* pAttacker, Actor* pTarget, EDamageType damageType, int finalValue);
    void OnAttrChange(
        Actor* pActor, EAttrType attrType, FFloat fValue, bool bPlus, const UserData& externValue) override;

    int GetTotalDamage() const;
    int GetKillMonsterCount() const;
    int GetKillMonsterCount(uint32_t id) const { return m_Totals.m_vKillMonsterStats.Get(id); }
    int GetMonsterTypeKillCount(EMonsterType type) const { return m_Totals.m_vKillMonsterTypeStats.Get(type); }
    const StatCounts<uint32_t>& GetKillMonsterStats() const { return m_Totals.m_vKillMonsterStats; }
    const StatCounts<uint32_t>& GetKillMonsterDamageStats() const { return m_Totals.m_vKillMonsterDamagesStats; }
    const StatCounts<EMonsterType>& GetKillMonsterTypeStats() const { return m_Totals.m_vKillMonsterTypeStats; }
    const StatCounts<EMonsterType>& GetKillMonsterType() const { return GetKillMonsterTypeStats(); }

    // ---- The live actors and projectiles

    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;
    int StatsActor(Actor* pActor, bool bAdd); // returns the new count of its type

    int AllActorStat() const { return m_nAllActors; }
    int GetActorTypeCount(EActorType type) const { return m_vActorStats.Get(type); }
    const StatCounts<EActorType>& ActorStats() const { return m_vActorStats; }
    // By the group that each actor has now, as an actor gets its group only after it has been counted.
    int AttackGroupStat(uint8_t attackGroup) const;
    StatCounts<uint8_t> AttackGroupStats() const;

    int StatsProjectile(const AProjectile* pProjectile); // counts it, and returns the new count of its id
    void OnLaunchProjectile(AProjectile* pProjectile) override;
    void OnStopProjectile(AProjectile* pProjectile) override;
    void OnProjectileHit(AProjectile*, const ActorAttackData&, bool, bool) override {}
    void OnDelayStopProjectile(AProjectile*) override {}
    void OnProjectileUpdate(AProjectile*) override {}

    int GetProjectileCount(uint32_t id) const { return m_vProjectileStats.Get(id); }
    const StatCounts<uint32_t>& GetProjectileStats() const { return m_vProjectileStats; }
    const IContextData* GetProjectileData(uint32_t /*id*/) const { return nullptr; } // none are kept

    // ---- The counters that trigger team skills, by attack group and since they were last cleared

    int GetTeamCounter(ECheckDirtyFlag counter, uint8_t group) const;
    void ClearTeamCounter(ECheckDirtyFlag counter, uint8_t group);

    // Normal attacks that hit, hits taken, heroes lost, and heroes killed by heroes.
    int GetAttackTotalCnt(uint8_t group) const { return GetTeamCounter(Counter::TeamAttackCount, group); }
    int GetHitedTotalCnt(uint8_t group) const { return GetTeamCounter(Counter::TeamHitCount, group); }
    int GetTeamDeadTotalCnt(uint8_t group) const { return GetTeamCounter(Counter::TeamHeroDeadCount, group); }
    int GetKillEnemyHeroDeadTotalCnt(uint8_t group) const { return GetTeamCounter(Counter::EnemyHeroDeadCount, group); }
    // The least share of HP after a loss, and the greatest after a gain, in ten-thousandths.
    int GetTeamLowerHpRate(uint8_t group) const { return GetTeamCounter(Counter::TeamLowerHpRate, group); }
    int GetTeamCurveHpRate(uint8_t group) const { return GetTeamCounter(Counter::TeamCurveHpRate, group); }

    void ClearAttackTotalCnt(uint8_t group) { ClearTeamCounter(Counter::TeamAttackCount, group); }
    void ClearHitedTotalCnt(uint8_t group) { ClearTeamCounter(Counter::TeamHitCount, group); }
    void ClearTeamDeadTotalCnt(uint8_t group) { ClearTeamCounter(Counter::TeamHeroDeadCount, group); }
    void ClearKillEnemyHeroDeadTotalCnt(uint8_t group) { ClearTeamCounter(Counter::EnemyHeroDeadCount, group); }
    void ClearTeamLowerHpRate(uint8_t group) { ClearTeamCounter(Counter::TeamLowerHpRate, group); }
    void ClearTeamCurveHpRate(uint8_t group) { ClearTeamCounter(Counter::TeamCurveHpRate, group); }

    const StatCounts<uint8_t>& GetAttackTotalCnts() const { return m_vTeamCounters[RowOf(Counter::TeamAttackCount)]; }
    const StatCounts<uint8_t>& GetHitedTotalCnts() const { return m_vTeamCounters[RowOf(Counter::TeamHitCount)]; }

protected:
    void OnAwake() override { Clear(); }
    void OnExit() override { Clear(); }
    void OnPrepare() override;
    void OnStart() override;
    void OnPause(bool bPause) override { m_bPause = bPause; }
    void InnerUpdate(FFloat fFrameTime) override;

private:
    using Counter = ECheckDirtyFlag;
    static constexpr int NoCountdown = -1;

    static int RowOf(Counter counter) { return std::countr_zero(static_cast<uint32_t>(counter)); }

    void FindSiblings();
    void CheckCondition();
    void UpdateCountdown(int milliseconds);
    ActorStatData& AddRecord(const AWorldNode& node);
    void AddAmount(EDungonPassBit type, int StatFigures::*figure, int amount, AWorldNode* pOwner);
    void Report(EDungonPassBit type, AWorldNode* node, const UserData& data);
    void ReportTime(int seconds);
    void NotifyAI(EDungonPassBit type, int value, int total, int triggerID);

    // PassCheck.cpp
    const int* FindFigure(const StatFigures& figures, EDungonPassBit kind, int id) const;

    // FightStats.cpp
    void SetTeamCounter(Counter counter, uint8_t group, int value);
    void RaiseTeamCounter(Counter counter, const Actor& member);

    StatFigures m_Totals;
    int m_nLocalStatID = 0;
    int m_nTeamHP = 0, m_nLiveMember = 0;
    bool m_bTeamReported = false;
    FFloat m_fTeamTotalHP;
    std::array<int, 5> m_arrCommandStats{}; // by ECmdCtlType
    std::array<StatCounts<uint8_t>, 6> m_vTeamCounters;

    int m_nAllActors = 0;
    StatCounts<EActorType> m_vActorStats;
    std::vector<Ref<Actor>> m_vLiveActors;
    StatCounts<uint32_t> m_vProjectileStats;

    OrderedMap<int, std::unique_ptr<ActorStatData>> m_vStatByIDs;
    OrderedMap<int64_t, ActorStatData*> m_vStatByGUIDs;
    OrderedMap<int, int64_t> m_vGuidMap;

    bool m_bPause = true;
    int m_nSecondRunTime = 0;            // milliseconds
    int m_nGlobalTimeDown = NoCountdown; // milliseconds left
    bool m_bGlobalTimeOverVictory = true;

    Listeners<IBattleStatsCallback> m_vCallbacks;
    Ref<BattleStatus> m_pStatus;
    Ref<PassCondition> m_pCondition;
};

}
