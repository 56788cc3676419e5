/*
 * Holds the pass conditions of a level, one slot per kind with the enum value as index, plus a
 * flag word telling which slots are in use. The SetPassData and SetPassParam calls fill the slots,
 * and ResetRuntime gives their running values a start. OnCheck then asks BattleStats for a
 * judgement and reports a decided one through the callback. Once an ending is recorded, checks do
 * nothing until Clear.
 */
#include "battle/rules/stats/PassConditionChecker.h"

#include "battle/rules/BattleSvrData.h"
#include "battle/rules/stats/BattleStats.h"
#include "core/Logger.h"

namespace morvane {

static constexpr size_t PassKindCount = static_cast<size_t>(EDungonPassBit::Count);
static constexpr const char* NoSuchCondition = "不存在!";

static void WarnOfCondition(const std::string& condition, const char* problem) {
    Logger::Warning("关卡过关条件参数配置,条件[" + condition + "]" + problem);
}

// Only for the kinds that SetPassParam refuses.
static std::string NameOfCondition(EDungonPassBit type) {
    if (type == EDungonPassBit::Gold) return "Gold";
    if (type == EDungonPassBit::FoodUp) return "FoodUp";
    return type == EDungonPassBit::Count ? "Count" : std::to_string(static_cast<int>(type));
}

// Empties the set, so conditions have to be given after this call.
void PassConditionChecker::Start(BattleStats* stats, BattleSvrData* svrData) {
    Clear();
    m_pStats = stats;
    m_pSvrData = svrData;
}

void PassConditionChecker::Clear() {
    SetPassData(0, 0, {}, true);
    m_nOver = EOverType::None;
}

// ---- The set

bool PassConditionChecker::SetPassParam(EDungonPassBit passType, int param1, int param2, bool bReset) {
    using enum EDungonPassBit;
    // Gives every kind a slot, without which the Find below could return null.
    if (m_PassParams.size() < PassKindCount) m_PassParams.resize(PassKindCount);
    if (passType < Distance || passType == Gold || passType > PickItem) {
        WarnOfCondition(NameOfCondition(passType), NoSuchCondition);
        return false;
    }

    // Replaces what the slot held, so setting a kind twice keeps only the last id. Boss 12 needed
    // once is stored as {12, 1, 0}, the last number being the running value.
    Find(passType)->values = {{param1, IsSingleValue(passType) ? 0 : param2, 0}};
    m_nPassFlag |= PassBit(passType);
    if (bReset) ResetRuntime(passType);
    return false;
}

// The i-th kind takes the i-th entry of each parameter list; a kind with a single value needs none
// in conditionParam2. An empty kind list leaves the present set alone, whereas a mismatched entry
// empties it, so that no half-filled set is judged.
bool PassConditionChecker::SetPassData(const std::vector<uint8_t>& victoryConditionType, uint8_t conditionRelation,
    const std::vector<int32_t>& conditionParam1, const std::vector<int32_t>& conditionParam2) {
    if (victoryConditionType.empty()) return false;
    SetPassData(0, conditionRelation, PassParams(PassKindCount), false);

    for (size_t i = 0; i < victoryConditionType.size(); ++i) {
        const auto type = static_cast<EDungonPassBit>(victoryConditionType[i]);
        const bool isSingle = IsSingleValue(type);

        const char* problem = nullptr;
        if (type > EDungonPassBit::PickItem) problem = NoSuchCondition;
        else if (isSingle && i >= conditionParam1.size()) problem = "参数不匹配,需一个参数!";
        else if (!isSingle && i >= std::min(conditionParam1.size(), conditionParam2.size()))
            problem = "参数不匹配,需两个参数!";
        if (problem) {
            WarnOfCondition(std::to_string(victoryConditionType[i]), problem);
            SetPassData(0, 0, {}, true);
            return false;
        }

        SetPassParam(type, conditionParam1[i], isSingle ? 0 : conditionParam2[i], false);
    }

    ResetRuntime();
    return true;
}

// Unlike SetPassParam, this can give a kind several values. They start at 0 without a look at the
// chapter's pass flag. Invalid data changes nothing; valid data replaces the set even if none of
// its conditions can be used, and then the result is false.
bool PassConditionChecker::SetPassData(const PassConditionData& passData) {
    if (!passData.IsValid()) return false;
    SetPassData(0, passData.conditionRelation, PassParams(PassKindCount), false);

    for (const PassConditionData::ConditionData& condition : passData.passDatas) {
        const auto type = static_cast<EDungonPassBit>(condition.conditionType);
        PassData* entry = Find(type);
        if (!entry || condition.values.empty()) continue;

        m_nPassFlag |= PassBit(type);
        entry->values.clear();
        for (const PassConditionData::Value& value : condition.values)
            entry->values.push_back({value.value1, value.value2, 0});
    }
    return m_nPassFlag != 0;
}

void PassConditionChecker::SetPassData(uint32_t Flag, uint8_t passRelation, PassParams datas, bool isResetRuntime) {
    m_nPassFlag = Flag;
    m_nPassRelation = passRelation;
    m_PassParams = std::move(datas);
    if (isResetRuntime) ResetRuntime();
}

bool PassConditionChecker::IsSvrRuntimeLock(EDungonPassBit type) {
    // These three follow their figure down as well as up. For the others RefreshRuntime never
    // lowers the running value.
    return type != EDungonPassBit::Distance && type != EDungonPassBit::TeamHP && type != EDungonPassBit::LiveMember;
}

void PassConditionChecker::ResetRuntime(EDungonPassBit type) {
    PassData* entry = Find(type);
    if (!entry) return;

    // A locked kind already met in the chapter starts at its target instead of 0: {12, 3} gets a
    // running value of 3, the amount needed, and counts as reached at once.
    const bool isMet = m_pSvrData && IsSvrRuntimeLock(type) && (m_pSvrData->GetChapterPassFlag() & PassBit(type));
    for (PassData::Value& value : entry->values)
        value.runtimeValue = !isMet ? 0 : IsSingleValue(type) ? value.value1 : value.value2;
}

void PassConditionChecker::ResetRuntime() {
    // Has to be cleared here, because RefreshRuntime only ever adds bits to it.
    m_RunTimePassFlag = 0;
    for (size_t i = 0; i < m_PassParams.size(); ++i) ResetRuntime(static_cast<EDungonPassBit>(i));
}

// ---- Judging

void PassConditionChecker::OnCheck(const Callback<bool>& onCallback) {
    if (m_nOver != EOverType::None) return;

    int passFlag = 0, refreshFlag = 0;
    const int judgement = CheckPass(m_nPassFlag, m_nPassRelation, m_PassParams, passFlag, refreshFlag);
    if (judgement == PassOpen) return;

    // The callback has to call ForceOver itself, as PassCondition does; otherwise m_nOver stays
    // None and the next check reports the ending again.
    if (onCallback) onCallback(judgement == PassPassed);
    else ForceOver(judgement == PassPassed);
}

int PassConditionChecker::CheckPass(
    uint32_t nFlag, uint8_t relation, PassParams& passParams, int& passFlag, int& refreshFlag) {
    // BattleStats only adds bits to passFlag, so leftovers from an earlier call would spoil its
    // comparison.
    passFlag = refreshFlag = 0;
    return m_pStats ? m_pStats->CheckPass(nFlag, relation, passParams, passFlag, refreshFlag) : PassOpen;
}

bool PassConditionChecker::CheckPass(
    const PassConditionData* data, const OrderedMap<int, int>* vDiffs, const AWorldNode* pOwner) const {
    // Without statistics the answer is false, even for null data, which BattleStats itself would
    // let pass.
    return m_pStats && m_pStats->CheckPass(data, vDiffs, pOwner);
}

// ---- Queries

PassData* PassConditionChecker::Find(EDungonPassBit type) {
    return static_cast<size_t>(type) < m_PassParams.size() ? &m_PassParams[static_cast<size_t>(type)] : nullptr;
}

bool PassConditionChecker::GetPassData(EDungonPassBit type, PassData& passData) const {
    const bool exists = static_cast<size_t>(type) < m_PassParams.size();
    // A missing slot overwrites the caller's passData with an empty one.
    passData = exists ? m_PassParams[static_cast<size_t>(type)] : PassData();
    return exists;
}

BattleStats* PassConditionChecker::GetStates() const { return m_pStats.Get(); }

int PassConditionChecker::GetPassLimitTime() const {
    // Gives 0 when there is no usable limit, which a caller cannot tell from a limit of 0. The
    // slot alone is looked at, not the flag word.
    constexpr auto Slot = static_cast<size_t>(EDungonPassBit::LimitTime);
    return Slot < m_PassParams.size() && m_PassParams[Slot].values.size() == 1 ? m_PassParams[Slot].values[0].value1
                                                                               : 0;
}

}
