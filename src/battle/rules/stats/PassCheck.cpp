/*
 * Compares the battle's figures with pass conditions in two ways. For a level, CheckPass first has
 * RefreshRuntime copy the current figures into the conditions' running values, then judges those
 * values as open, passed or failed. For conditions counted from a baseline, CollectPassRuntime
 * takes a snapshot of the totals, and the const CheckPass later judges what has been added since.
 * Both ways read their figures through FindFigure, and a relation of 0 means that one met
 * condition is enough.
 */
#include "battle/rules/stats/BattleStats.h"
#include "battle/rules/stats/PassCondition.h"
#include "engine/base/Assign.h"
#include "world/AWorldNode.h"

#include <algorithm>

// How BattleStats judges pass conditions.

namespace morvane {

namespace {

using Kind = EDungonPassBit;

// The first kind that decides ends the check.
constexpr Kind JudgingOrder[] = {Kind::Distance, Kind::Score, Kind::FoodUp, Kind::Gold, Kind::Time, Kind::KillBoss,
    Kind::KillMonsterType, Kind::TeamHP, Kind::LiveMember, Kind::PickObject, Kind::PickItem};
constexpr uint32_t SurvivalKinds = PassBit(Kind::TeamHP) | PassBit(Kind::LiveMember);

// Relies on the enum order. For the kinds in this range value1 is the id and value2 the amount
// needed; for the others value1 is the amount.
bool CountsById(Kind kind) { return kind >= Kind::KillBoss && kind <= Kind::PickItem; }

bool IsReached(Kind kind, const PassData::Value& value) {
    // The time limit is the one kind met from the start and lost later: with a limit of 90 it
    // still holds at 90 and fails at 91.
    if (kind == Kind::LimitTime) return value.runtimeValue <= value.value1;
    return value.runtimeValue >= (CountsById(kind) ? value.value2 : value.value1);
}

// Null if the kind is not in the set, or if its slot is missing or malformed.
std::vector<PassData::Value>* SlotOf(Kind kind, uint32_t nFlag, PassParams& params) {
    const auto index = static_cast<size_t>(kind);
    if (!(nFlag & PassBit(kind)) || index >= params.size()) return nullptr;
    // The size check is what lets CheckPass take front() of the LimitTime slot.
    return CountsById(kind) || params[index].values.size() == 1 ? &params[index].values : nullptr;
}

// Kind 5 with id 12 gives 12 * 100 + 5 = 1205. The kinds must stay below 100, or keys of
// neighbouring ids would collide.
int BaselineKey(Kind kind, int id) { return WrapAdd(static_cast<int>(kind), CountsById(kind) ? WrapMul(id, 100) : 0); }

}

// Null if nothing has been counted under that id. The kinds with a single value ignore the id.
const int* BattleStats::FindFigure(const StatFigures& figures, EDungonPassBit kind, int id) const {
    static constexpr int NoMembers = 0;
    switch (kind) {
    case Kind::Distance: return &figures.runDistance;
    case Kind::Score: return &figures.score;
    case Kind::Time:
    case Kind::LimitTime: return &figures.runTime;
    case Kind::Gold: return &figures.gold;
    case Kind::FoodUp: return &figures.foodUp;
    case Kind::TeamHP: return &m_nTeamHP;
    // Compares addresses, so the caller must hand in m_Totals itself and not a copy; an actor's
    // own record has no members and reads 0.
    case Kind::LiveMember: return &figures == &m_Totals ? &m_nLiveMember : &NoMembers;
    case Kind::KillBoss: return figures.m_vKillMonsterStats.Find(static_cast<uint32_t>(id));
    case Kind::PickObject: return figures.m_vPickObjectStats.Find(id);
    case Kind::KillMonsterType: return figures.m_vKillMonsterTypeStats.Find(static_cast<EMonsterType>(id));
    case Kind::PickItem: return figures.m_vDropPickStats.Find(static_cast<uint32_t>(id));
    default: return nullptr;
    }
}

// ---- The conditions of a level

void BattleStats::RefreshRuntime(uint32_t nFlag, PassParams& passParams, int& refreshFlag) {
    refreshFlag = 0;
    uint32_t achieved = 0;
    for (int index = 0; index < static_cast<int>(Kind::Count); ++index) {
        const auto kind = static_cast<Kind>(index);
        auto* slot = SlotOf(kind, nFlag, passParams);
        if (!slot) continue;

        // A locked kind keeps the larger of figure and running value. A boss condition that
        // ResetRuntime has preset to its needed 3 thus stays at 3 while the battle's own count is
        // still 0.
        const bool canFall = !PassConditionChecker::IsSvrRuntimeLock(kind);
        for (PassData::Value& value : *slot) {
            if (const int* figure = FindFigure(m_Totals, kind, value.value1)) {
                const int running = canFall ? *figure : std::max(*figure, value.runtimeValue);
                if (Assign(value.runtimeValue, running)) refreshFlag |= PassBit(kind);
            }
            if (IsReached(kind, value)) achieved |= PassBit(kind);
        }
    }

    // Bits are only added here; a condition that stops being met keeps its bit until the checker
    // resets its running values.
    if (m_pCondition) m_pCondition->SetRuntimePassFlag(m_pCondition->GetRuntimePassFlag() | static_cast<int>(achieved));
}

int BattleStats::CheckPass(uint32_t nFlag, uint8_t relation, PassParams& passParams, int& passFlag, int& refreshFlag) {
    refreshFlag = 0;
    if (nFlag == 0 || passParams.empty()) return PassOpen;
    RefreshRuntime(nFlag, passParams, refreshFlag);

    uint32_t required = nFlag;
    // Time is judged before anything else, so a late kill cannot save the level. Its bit then
    // leaves required, because JudgingOrder has no LimitTime and passFlag would never match. With
    // a boss and a limit of 90, a kill at 80 passes, while 91 without one fails.
    if (const auto* limit = SlotOf(Kind::LimitTime, nFlag, passParams)) {
        if (!IsReached(Kind::LimitTime, limit->front())) return PassFailed;
        required &= ~PassBit(Kind::LimitTime);
    }

    const bool needsAll = relation != 0;
    for (Kind kind : JudgingOrder) {
        const auto* slot = SlotOf(kind, nFlag, passParams);
        // In a level that needs all its conditions, a flagged kind without a usable slot keeps its
        // bit in required and so holds the level open.
        if (!slot) continue;

        const bool isMet =
            std::ranges::all_of(*slot, [kind](const PassData::Value& value) { return IsReached(kind, value); });
        // Bits are added to what the caller passed in, so passFlag must come in as 0 for the
        // comparison at the end to work.
        if (isMet) passFlag |= PassBit(kind);

        if (PassBit(kind) & SurvivalKinds) {
            if (!isMet) return PassFailed;
        } else if (isMet != needsAll) {
            return isMet ? PassPassed : PassOpen;
        }
    }

    // Survival alone passes no level.
    return needsAll && (required & ~SurvivalKinds) && static_cast<uint32_t>(passFlag) == required ? PassPassed
                                                                                                  : PassOpen;
}

// ---- Conditions counted from a baseline

OrderedMap<int, int>& BattleStats::CollectPassRuntime(
    const PassConditionData* data, OrderedMap<int, int>& vRuntime) const {
    // Invalid data leaves the old snapshot in place instead of clearing it.
    if (!data || !data->IsValid()) return vRuntime;

    vRuntime.Clear();
    for (const PassConditionData::ConditionData& condition : data->passDatas) {
        const auto kind = static_cast<Kind>(condition.conditionType);
        auto collect = [&](int id) {
            // A figure not counted yet gets no entry, which CheckPass reads as a baseline of 0.
            if (const int* figure = FindFigure(m_Totals, kind, id)) vRuntime[BaselineKey(kind, id)] = *figure;
        };

        if (!CountsById(kind)) collect(0);
        else
            for (const PassConditionData::Value& value : condition.values) collect(value.value1);
    }
    return vRuntime;
}

bool BattleStats::CheckPass(
    const PassConditionData* data, const OrderedMap<int, int>* vDiffs, const AWorldNode* pOwnerNode) const {
    if (!data || !data->IsValid()) return true;

    const ActorStatData* record = GetStatData(pOwnerNode);
    // An owner with a record is judged by its own figures, except the local one, which is judged
    // by the battle totals.
    const StatFigures& figures = record && pOwnerNode->GetInstanceID() != m_nLocalStatID ? *record : m_Totals;

    size_t met = 0;
    for (const PassConditionData::ConditionData& condition : data->passDatas) {
        const auto kind = static_cast<Kind>(condition.conditionType);
        if (kind >= Kind::Count || condition.values.empty()) continue;

        auto isReached = [&](const PassConditionData::Value& value) {
            const int* figure = FindFigure(figures, kind, value.value1);
            const int* baseline = vDiffs ? vDiffs->Find(BaselineKey(kind, value.value1)) : nullptr;
            // With 7 kills now and 4 in the baseline, 3 count, which meets a needed amount of 3.
            return figure &&
                WrapSub(*figure, baseline ? *baseline : 0) >= (CountsById(kind) ? value.value2 : value.value1);
        };
        if (CountsById(kind) ? !std::ranges::all_of(condition.values, isReached) : !isReached(condition.values[0]))
            continue;

        // Here the test is "at least", so a LimitTime is met once that time has run, and it then
        // decides alone, whatever the relation.
        if (kind == Kind::LimitTime) return true;
        ++met;
    }
    // Skipped conditions still count in the size, so one of them keeps an all-conditions set from
    // passing.
    return data->conditionRelation == 0 ? met > 0 : met == data->passDatas.size();
}

}
