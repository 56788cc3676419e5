#pragma once

#include "battle/rules/BattleKinds.h"
#include "battle/rules/IBattleWorldPlayerGet.h"
#include "engine/base/Epoch.h"
#include "engine/base/Event.h"
#include "framework/module/ABattleWorld.h"
#include "framework/module/BattleCallbacks.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

class ABattleLogic;
class AFrameworkModule;
class BattleRegionParser;
class BattleStats;
class BattleWorld;
class BinaryUtil;
class World;
struct PassConditionData;
struct PassConditionParam;
enum class EDamageType : uint8_t;

struct IBattleWorldCallback {
    // Returning true keeps the notification from the later callbacks.
    virtual bool OnBattleWorldCallback(
        BattleWorld* pWorld, EBattleWorldCallbackType type, const UserData& takeData) = 0;
};

// The battle module. It owns the battle's rules, one ABattleLogic each, and takes them through the battle's statuses.
//
//     battle.RegisterCallback(&story);
//     battle.Init();                                       // clears the logics, their callbacks and all AI agents
//     battle.EnableLogic<BattleStatus>(false);             // choose the rules, then fill them
//     battle.GetLogic<BattleDamager>()->RegisterCallback(&rules);
//     battle.Prepare();                                    // the statistics count the actors created from here on
//     battle.Start();
//     battle.Active(true);
//     ...                                                  // until ForceVictory or ForceDefeated
//     battle.Exit();                                       // drops all callbacks
//
// Each operation takes effect at once, also inside a callback. If a callback exits or restarts the battle, the
// operation that raised it goes no further.
class BattleWorld : public ABattleWorld, public IWorldNodeCallback, public IFUpdate, public IFLateUpdate {
    TYPE(BattleWorld, ABattleWorld)
public:
    // May change the proposed result to Victory, Defeated or Deuce. Exit drops it.
    Callback<EBattleResultStatus&> OnBattleResultCheckEvent;

    BattleWorld();
    ~BattleWorld() override;
    void Awake() override; // registers the standard logics
    void OnDestroy() override;
    AFrameworkModule* GetGameModule() const; // null if the framework is of another kind

    // ---- The status machine. A request for the current status is ignored, and so is a second result.

    void Init();
    void Prepare();
    void Start();
    void Active(bool bActive); // only while IsStarting
    // Stops only the logics' time: pause the framework too, to stop the actors. Resuming leads to the result, if there
    // is one, and otherwise always to Start.
    void Pause(bool bPause);
    void Exit();
    void ForceVictory(const UserData& userVariable = {});
    void ForceDefeated(bool bLimitTimeOut, const UserData& userVariable = {});
    EBattleResultStatus OnBattleResultCheck(EBattleResultStatus status) const;

    EBattleResultStatus GetStatus() const { return m_eBattleStatus; }
    EBattleResultStatus GetLastStatus() const { return m_eLastBattleStatus; }
    bool IsStarting() const final { return m_eBattleStatus > EBattleResultStatus::Prepare && !IsOvered(); }
    bool IsStartingAndActive() const final { return IsStarting() && m_bBattleActived; }
    bool IsOvered() const final {
        return (IsPause() ? m_eLastBattleStatus : m_eBattleStatus) > EBattleResultStatus::Start;
    }
    bool IsPause() const final { return m_eBattleStatus == EBattleResultStatus::Pause; }
    bool IsEnable() const { return m_eBattleStatus > EBattleResultStatus::Pause; }
    bool IsPvpMode() const final { return m_bPvpMode; }
    void SetPVPMode(bool bPvp) { m_bPvpMode = bPvp; }

    // ---- Logics, one of each class. They are called in the order of registration.

    // A new logic is brought up to the battle's status at once, but is updated only from the next Prepare on.
    template<class T> T* RegisterLogic() { return static_cast<T*>(RegisterLogic(T::type)); }
    template<class T> T* GetLogic() const { return static_cast<T*>(GetLogic(T::type)); }
    template<class T> void EnableLogic(bool bEnable) {
        if (T* logic = GetLogic<T>()) logic->Enable(bEnable);
    }

    // ---- Callbacks

    void RegisterCallback(IBattleWorldCallback* callback);
    void UnRegisterCallback(IBattleWorldCallback* callback) { m_vCallbacks.Remove(callback); }
    void DoCallback(EBattleWorldCallbackType type, const UserData& takeData = {}) { Raise(type, takeData); }

    // ---- The frame and its events (BattleEvents.cpp)

    void Update(FFloat fFrameTime) override;
    void LateUpdate(FFloat fFrameTime) override;
    virtual void OnGUI() {}

    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;
    void OnActorAttrChange(
        Actor* pActor, EAttrType type, int fValue, int fOriginal, bool bPlus, const UserData& externVarial) override;
    // For damage that the game deals itself; the BattleDamager reports its own hits.
    void OnActorDamageHit(Skill* attackSkill, Actor* pAttacker, Actor* pTarget, EDamageType type, int nValue);
    // Has the next update offer that team counter to the skills that trigger on it.
    void DityCheckActors(ECheckDirtyFlag dirtFlag) { m_bDirtyCheckAllActor |= static_cast<uint32_t>(dirtFlag); }

    // ---- The framework's random source

    int GetRandom(int min, int max);
    bool CheckerRandom(int cur, int min, int max);
    bool CheckerRandom(FFloat cur) { return CheckerRandom(cur.ToInt(), 0, 1000); } // `cur` is in thousandths

    // ---- The level; see BattleRegionParser and PassCondition

    BattleRegionParser& ParserRegions(BinaryUtil& serializer, int regionCnt, uint8_t version);
    void RefreshPasstCondition(EDungonPassBit passType, int value1, int value2); // adds or replaces one condition
    void RefreshPasstCondition(const PassConditionParam& param);                 // these two replace the set
    void RefreshPasstCondition(const PassConditionData& param);

    // ---- The statistics

    void SetStatIdMapGUID(int id, int64_t guid);
    void SetLocalStatID(int id);

    // ---- The teams; see IBattleWorldPlayerGet. They come from the first enabled logic that keeps teams.

    FVector3 GetCenterPosition(uint8_t attackGroup) const { return Ask(&Teams::GetCenterPosition, attackGroup); }
    FVector3 GetControllerPosition(uint8_t attackGroup) const {
        return Ask(&Teams::GetControllerPosition, attackGroup);
    }
    void SetActiveTeam(bool bActive, uint8_t attackGroup) { Ask(&Teams::SetActiveTeam, bActive, attackGroup); }
    bool IsActiveTeam(uint8_t attackGroup) const { return Ask(&Teams::IsActiveTeam, attackGroup); }
    FVector3 GetTeamPosition(uint8_t teamIndex, uint8_t attackGroup) const {
        return Ask(&Teams::GetTeamPosition, teamIndex, attackGroup);
    }
    Actor* GetTeamIndexActor(uint8_t teamIndex, uint8_t attackGroup) const {
        return Ask(&Teams::GetTeamIndexActor, teamIndex, attackGroup);
    }
    int GetTeamRowCount(uint8_t teamRow, uint8_t attackGroup) const {
        return Ask(&Teams::GetTeamRowCount, teamRow, attackGroup);
    }
    bool SwapPlayer(uint8_t teamIndex0, uint8_t teamIndex1, uint8_t attackGroup) {
        return Ask(&Teams::SwapPlayer, teamIndex0, teamIndex1, attackGroup);
    }
    bool AddPlayer(Actor* pActor, uint8_t attackGroup, const FVector3& teamPosition, const FVector3& teamRotate,
        uint32_t Weight, uint32_t B_Weight, uint8_t teamIndex) {
        return m_pPlayerGet &&
            m_pPlayerGet->AddPlayer(pActor, attackGroup, teamPosition, teamRotate, Weight, B_Weight, teamIndex);
    }
    bool AddPlayer(uint8_t attackGroup, const IContextData* pData, int count, int level) {
        return m_pPlayerGet && m_pPlayerGet->AddPlayer(attackGroup, pData, count, level);
    }
    const IBattleWorldPlayerGet::Players* GetPlayers(uint8_t attackGroup) const {
        return Ask(&Teams::GetPlayers, attackGroup);
    }
    AWingman* GetWingMan(uint8_t attackGroup) const { return Ask(&Teams::GetWingman, attackGroup); }
    AWingman* GetArtifact(uint8_t attackGroup) const { return Ask(&Teams::GetArtifact, attackGroup); }
    IBattleWorldPlayerGet::DieStack* GetDieStack(uint8_t attackGroup) const {
        return Ask(&Teams::GetDieStack, attackGroup);
    }

    // These return constants; they exist for scripts that call them on every battle.
    Actor* GetLeaderPlayer(uint8_t /*attackGroup*/) const { return nullptr; }
    uint32_t GetWeatherType() const { return 0; }

private:
    using Teams = IBattleWorldPlayerGet;
    using Logics = std::vector<ABattleLogic*>;

    template<class Result, class... Params, class... Args>
    Result Ask(Result (Teams::*question)(Params...), Args... args) const {
        return m_pPlayerGet ? (m_pPlayerGet->*question)(args...) : Result();
    }

    // Both return false, and stop, once a visit has exited or restarted the battle.
    template<class Logic, class Visit> bool Walk(const std::vector<Logic*>& logics, Visit visit) {
        const Epoch::Mark battle = m_Battle.Now();
        for (size_t i = 0; i < logics.size() && battle; ++i)
            log::Guard(logics[i]->Type().name, [&] { visit(*logics[i]); });
        return static_cast<bool>(battle);
    }
    bool Raise(EBattleWorldCallbackType type, const UserData& takeData = {});

    ABattleLogic* RegisterLogic(const TypeInfo& type);
    ABattleLogic* GetLogic(const TypeInfo& type) const;
    World* GetWorld() const;
    void SetStatus(EBattleResultStatus status) { m_eLastBattleStatus = std::exchange(m_eBattleStatus, status); }
    void ResetLimitZoom();
    void CallAllNodes();
    bool Decide(EBattleResultStatus proposal, bool bLimitTimeOut, const UserData& userVariable, const UserData& report);

    // BattleEvents.cpp
    void TriggerTeamSkills();
    void OnActorKilled(Actor& dead);

    EBattleResultStatus m_eLastBattleStatus = EBattleResultStatus::None, m_eBattleStatus = EBattleResultStatus::None;
    bool m_bPvpMode = false, m_bBattleActived = false;
    Epoch m_Battle; // ends whenever a battle begins or ends
    uint32_t m_bDirtyCheckAllActor = 0;

    Logics m_vLogics;     // owned
    Logics m_vAwakeLogis; // those that were enabled at Prepare
    BattleStats* m_pStats = nullptr;
    Teams* m_pPlayerGet = nullptr;
    Listeners<IBattleWorldCallback> m_vCallbacks;
    std::unique_ptr<BattleRegionParser> m_pRegionParser;
};

}
