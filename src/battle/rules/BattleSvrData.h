#pragma once

#include "actor/attributes/AttrParams.h"
#include "battle/rules/ABattleLogic.h"
#include "engine/base/OrderedMap.h"

namespace morvane {

struct ChapterBuff {
    uint32_t buffGroup = 0; // the buff's id
    uint32_t level = 0;
};

// What the server has decided for one battle. The game fills it after the battle's Init, and it lasts until Exit.
// BattleKits applies the bonuses to an actor.
class BattleSvrData : public ABattleLogic {
    TYPE(BattleSvrData, ABattleLogic)
public:
    static constexpr uint8_t AllGroups = 255; // for the Clear operations

    void Clear();

    // ---- The chapter

    void SetChapterPassFlag(int flag) { m_nChapterPassFlag = flag; } // the EDungonPassBit conditions already met
    int GetChapterPassFlag() const { return m_nChapterPassFlag; }
    void SetChapterData(const UserData& data) { m_pChapterContextData = data; }
    const UserData& GetChapterData() const { return m_pChapterContextData; }
    void SetChapterLevel(int level) { m_nChapterLevel = level; }
    int GetChapterLevel() const { return m_nChapterLevel; }
    void SetBattleType(int type) { m_nBattleType = type; }
    int GetBattleType() const { return m_nBattleType; }
    void SetExternAttrParam(const ExternAttrParam& param) { m_pExternAttrParam = param; }
    const ExternAttrParam& GetExternAttrParam() const { return m_pExternAttrParam; }

    // `mode` is an EStepMode; `interval` counts fixed steps.
    void SetStepFrame(int mode, int interval);
    int GetStepFrameMode() const { return m_nStepFrameMode; }
    int GetStepFrameInterval() const { return m_nStepFrameInterval; }

    // ---- Bonuses by attack group. `bClear` replaces the group's earlier entries.

    // Only the groups 0 and 1 have a formula.
    void SetAdjustAttrCoefficientFormula(uint8_t attackGroup, const AttrAdjustCoefficientFormula& formula);
    const AttrAdjustCoefficientFormula& GetAttrAdjustCoefficientFormula(uint8_t attackGroup) const;
    void ClearAdjustAttrCoefficientFormula(uint8_t attackGroup);

    void AddAttackGroupAttrParam(uint8_t attackGp, const ExternAttrParam& attrParam, bool bClear); // if it is valid
    void ClearAttackGroupAttrParam(uint8_t attackGp);
    const std::vector<ExternAttrParam>* GetAttackGroupAttrParam(uint8_t attackGp) const {
        return m_PlayerExternAttrParam.Find(attackGp);
    }

    void AddAttackGroupBuff(uint8_t attackGp, uint32_t buffGroup, uint32_t level, bool bClear);
    void ClearAttackGroupBuffs(uint8_t attackGp);
    const std::vector<ChapterBuff>* GetAttackGroupBuffs(uint8_t attackGp) const {
        return m_vPlayerExternBuffs.Find(attackGp);
    }

protected:
    void OnAwake() override { Clear(); }
    void OnExit() override { Clear(); }

private:
    static constexpr int DefaultStepInterval = 100;

    int m_nChapterPassFlag = 0, m_nBattleType = 0, m_nChapterLevel = 1;
    UserData m_pChapterContextData;
    int m_nStepFrameMode = 0, m_nStepFrameInterval = DefaultStepInterval;
    ExternAttrParam m_pExternAttrParam;
    std::array<AttrAdjustCoefficientFormula, 2> m_AdjustCoefficient;
    OrderedMap<uint8_t, std::vector<ExternAttrParam>> m_PlayerExternAttrParam;
    OrderedMap<uint8_t, std::vector<ChapterBuff>> m_vPlayerExternBuffs;
};

}
