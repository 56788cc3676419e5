#pragma once

#include "battle/rules/ABattleLogic.h"
#include "battle/rules/stats/PassConditionChecker.h"

namespace morvane {

// Ends the battle when its pass conditions are met or failed. The game sets them after the battle's Init:
//
//     battle.RefreshPasstCondition(EDungonPassBit::KillBoss, ogreId, 1);
//     battle.RefreshPasstCondition(EDungonPassBit::LimitTime, 90, 0);
class PassCondition : public ABattleLogic {
    TYPE(PassCondition, ABattleLogic)
public:
    void Clear() { m_Checker.End(); }
    void OnCheck();                // the statistics call it after every change that can decide the level
    void ForceOver(bool bVictory); // a defeat counts as a time-out whenever the level has a time limit

    // ---- See PassConditionChecker

    bool SetPassParam(EDungonPassBit passType, int param1, int param2, bool bReset) {
        return m_Checker.SetPassParam(passType, param1, param2, bReset);
    }
    bool SetPassData(const std::vector<uint8_t>& victoryConditionType, uint8_t conditionRelation,
        const std::vector<int32_t>& conditionParam1, const std::vector<int32_t>& conditionParam2) {
        return m_Checker.SetPassData(victoryConditionType, conditionRelation, conditionParam1, conditionParam2);
    }
    bool SetPassData(const PassConditionData& passData) { return m_Checker.SetPassData(passData); }
    void SetPassData(uint32_t Flag, uint8_t passRelation, PassParams datas, bool isResetRuntime) {
        m_Checker.SetPassData(Flag, passRelation, std::move(datas), isResetRuntime);
    }
    int CheckPass(uint32_t nFlag, uint8_t relation, PassParams& passParams, int& passFlag, int& refreshFlag) {
        return m_Checker.CheckPass(nFlag, relation, passParams, passFlag, refreshFlag);
    }

    int GetRuntimePassFlag() const { return m_Checker.GetRuntimePassFlag(); }
    void SetRuntimePassFlag(int flag) { m_Checker.SetRuntimePassFlag(flag); }
    bool GetPassData(EDungonPassBit type, PassData& passData) const { return m_Checker.GetPassData(type, passData); }
    bool HasFlag(EDungonPassBit type) const { return m_Checker.HasFlag(type); }
    uint32_t GetPassFlag() const { return m_Checker.GetPassFlag(); }
    uint8_t GetPassRelation() const { return m_Checker.GetPassRelation(); }
    PassParams& GetPassPassParams() { return m_Checker.GetPassPassParams(); }
    int GetPassLimitTime() const { return m_Checker.GetPassLimitTime(); }

protected:
    void OnAwake() override;
    void OnExit() override { Clear(); }

private:
    PassConditionChecker m_Checker;
};

}
