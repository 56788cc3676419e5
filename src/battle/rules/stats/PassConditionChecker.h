#pragma once

#include "battle/rules/stats/PassData.h"
#include "core/Engine.h"
#include "engine/base/Event.h"
#include "engine/base/OrderedMap.h"

namespace morvane {

class AWorldNode;
class BattleStats;
class BattleSvrData;

// A set of pass conditions with their progress. BattleStats evaluates it.
class PassConditionChecker {
public:
    enum class EOverType { None = 0, Victory = 1, Defeated = 2 };

    // All three clear the set.
    void Start(BattleStats* stats, BattleSvrData* svrData);
    void End() { Start(nullptr, nullptr); }
    void Clear();

    // ---- The set. Bad conditions are logged as warnings.

    // Adds or replaces one condition of any kind but Gold and FoodUp. Always returns false.
    bool SetPassParam(EDungonPassBit passType, int param1, int param2, bool bReset);
    // A bad condition leaves the set empty.
    bool SetPassData(const std::vector<uint8_t>& victoryConditionType, uint8_t conditionRelation,
        const std::vector<int32_t>& conditionParam1, const std::vector<int32_t>& conditionParam2);
    bool SetPassData(const PassConditionData& passData); // returns whether a condition was set
    void SetPassData(uint32_t Flag, uint8_t passRelation, PassParams datas, bool isResetRuntime);

    // Progress starts at 0, or at its target if the server says that the chapter has met this kind.
    void ResetRuntime(EDungonPassBit type);
    void ResetRuntime();

    // ---- Judging

    // A verdict goes to the callback (true: passed) or, without one, marks the set as over.
    void OnCheck(const Callback<bool>& onCallback);
    void ForceOver(bool bVictory) { m_nOver = bVictory ? EOverType::Victory : EOverType::Defeated; }
    // See BattleStats.
    int CheckPass(uint32_t nFlag, uint8_t relation, PassParams& passParams, int& passFlag, int& refreshFlag);
    bool CheckPass(const PassConditionData* data, const OrderedMap<int, int>* vDiffs, const AWorldNode* pOwner) const;

    // ---- Queries

    bool GetPassData(EDungonPassBit type, PassData& passData) const;
    bool HasFlag(EDungonPassBit type) const { return m_nPassFlag & PassBit(type); }
    uint32_t GetPassFlag() const { return m_nPassFlag; }
    uint8_t GetPassRelation() const { return m_nPassRelation; }
    PassParams& GetPassPassParams() { return m_PassParams; }
    int GetRuntimePassFlag() const { return m_RunTimePassFlag; } // the kinds that have been achieved at some time
    void SetRuntimePassFlag(int flag) { m_RunTimePassFlag = flag; }
    EOverType GetOvered() const { return m_nOver; }
    BattleStats* GetStates() const;
    int GetPassLimitTime() const;

    static bool IsSingleValue(EDungonPassBit type) { return type < EDungonPassBit::KillBoss; }
    static bool IsSvrRuntimeLock(EDungonPassBit type); // whether the server may start it as met

private:
    PassData* Find(EDungonPassBit type);

    uint32_t m_nPassFlag = 0;
    uint8_t m_nPassRelation = 0;
    PassParams m_PassParams;
    int m_RunTimePassFlag = 0;
    EOverType m_nOver = EOverType::None;
    Ref<BattleStats> m_pStats;
    Ref<BattleSvrData> m_pSvrData;
};

}
