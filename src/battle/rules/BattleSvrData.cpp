/*
 * Holds one battle's settings and bonuses and puts them back to their defaults through Clear, both
 * on awakening and on exit, so values set before the awakening are lost. Bonuses are lists in maps
 * keyed by attack group, while the coefficient formulas sit in a fixed array of two.
 * BattleStepFrame reads the step mode and interval only in its OnStart, so they must be set before
 * the battle starts.
 */
#include "battle/rules/BattleSvrData.h"

namespace morvane {

REGISTER(BattleSvrData)

template<class Entry> static void AddGroupEntry(std::vector<Entry>& entries, Entry entry, bool bClear) {
    if (bClear) entries.clear();
    entries.push_back(std::move(entry));
}

// Emptying a single group keeps its key, so its getter then returns an empty list, while a group
// that was never filled gives null.
template<class Entries> static void ClearGroupEntries(OrderedMap<uint8_t, Entries>& byGroup, uint8_t attackGroup) {
    if (attackGroup == BattleSvrData::AllGroups) byGroup.Clear();
    else if (Entries* entries = byGroup.Find(attackGroup)) entries->clear();
}

void BattleSvrData::Clear() {
    m_nChapterPassFlag = m_nBattleType = 0;
    m_nChapterLevel = 1;
    m_pChapterContextData = {};
    // Mode 0 is LockStep, so by default BattleStepFrame sends its local frame once, at server
    // frame 100.
    SetStepFrame(0, DefaultStepInterval);

    m_pExternAttrParam.Clear();
    ClearAttackGroupAttrParam(AllGroups);
    ClearAttackGroupBuffs(AllGroups);
    ClearAdjustAttrCoefficientFormula(AllGroups);
}

void BattleSvrData::SetStepFrame(int mode, int interval) {
    m_nStepFrameMode = mode;
    m_nStepFrameInterval = interval;
}

void BattleSvrData::SetAdjustAttrCoefficientFormula(uint8_t attackGroup, const AttrAdjustCoefficientFormula& formula) {
    if (attackGroup < m_AdjustCoefficient.size()) m_AdjustCoefficient[attackGroup] = formula;
}

// Groups from 2 upwards read DEF, as the setter ignores them.
const AttrAdjustCoefficientFormula& BattleSvrData::GetAttrAdjustCoefficientFormula(uint8_t attackGroup) const {
    return attackGroup < m_AdjustCoefficient.size() ? m_AdjustCoefficient[attackGroup]
                                                    : AttrAdjustCoefficientFormula::DEF;
}

void BattleSvrData::ClearAdjustAttrCoefficientFormula(uint8_t attackGroup) {
    for (size_t group = 0; group < m_AdjustCoefficient.size(); ++group)
        if (attackGroup == AllGroups || attackGroup == group) m_AdjustCoefficient[group].Clear();
}

void BattleSvrData::AddAttackGroupAttrParam(uint8_t attackGp, const ExternAttrParam& attrParam, bool bClear) {
    // An invalid parameter changes nothing, even with bClear: the group's earlier entries stay.
    if (attrParam.IsValid()) AddGroupEntry(m_PlayerExternAttrParam[attackGp], attrParam, bClear);
}

void BattleSvrData::ClearAttackGroupAttrParam(uint8_t attackGp) {
    ClearGroupEntries(m_PlayerExternAttrParam, attackGp);
}

void BattleSvrData::AddAttackGroupBuff(uint8_t attackGp, uint32_t buffGroup, uint32_t level, bool bClear) {
    AddGroupEntry(m_vPlayerExternBuffs[attackGp], ChapterBuff{buffGroup, level}, bClear);
}

void BattleSvrData::ClearAttackGroupBuffs(uint8_t attackGp) { ClearGroupEntries(m_vPlayerExternBuffs, attackGp); }

}
