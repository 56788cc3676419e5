/*
 * Gathers the battle's events into totals and per-actor records, and passes the changes on to the
 * registered callbacks, the AI and the pass conditions. A typical handler raises the totals, then
 * the owner's record, and reports last, working from local copies because a listener may clear
 * everything. InnerUpdate advances the clock and the global countdown while the battle is running.
 * FindSiblings supplies the score power and the pass conditions, and the code copes with either
 * being absent.
 */
#include "battle/rules/stats/BattleStats.h"

#include "actor/Actor.h"
#include "agenttree/AgentTreeManager.h"
#include "ai/AIWrapper.h"
#include "battle/combat/BattleDamager.h"
#include "battle/combat/BattleStatus.h"
#include "battle/rules/level/DropItem.h"
#include "battle/rules/stats/PassCondition.h"
#include "core/Variables.h"
#include "framework/module/AFramework.h"
#include "skill/projectile/ProjectileManager.h"

// Any callback, AI event or check of the conditions may clear the statistics: no record is kept across one.

namespace morvane {

REGISTER(BattleStats)

// ---- Life

void BattleStats::Clear() {
    m_Totals = {};
    m_nLocalStatID = m_nTeamHP = m_nLiveMember = 0;
    m_bTeamReported = false;
    m_fTeamTotalHP = 0;
    m_arrCommandStats = {};
    m_vTeamCounters = {};

    m_nAllActors = 0;
    m_vActorStats.Clear();
    m_vLiveActors.clear();
    m_vProjectileStats.Clear();

    // The GUID map holds bare pointers to the records that the id map owns, so the two have to be
    // cleared together.
    m_vStatByIDs.Clear();
    m_vStatByGUIDs.Clear();
    m_vGuidMap.Clear();

    m_bPause = true;
    m_nSecondRunTime = 0;
    m_nGlobalTimeDown = NoCountdown;
    m_bGlobalTimeOverVictory = true;
    m_vCallbacks.Clear();
}

void BattleStats::FindSiblings() {
    m_pStatus = GetLogic<BattleStatus>();
    m_pCondition = GetLogic<PassCondition>();
}

void BattleStats::CheckCondition() {
    if (m_pCondition) m_pCondition->OnCheck();
}

void BattleStats::OnPrepare() {
    m_bPause = true;
    FindSiblings();
}

void BattleStats::OnStart() {
    m_bPause = false;
    FindSiblings();

    // Projectiles may already be in flight at the start. The counts are emptied before these are
    // added, or those counted earlier would be counted twice.
    m_vProjectileStats.Clear();
    const AFramework* framework = GetFrameWork();
    if (const ProjectileManager* projectiles = framework ? framework->GetProjectileManager() : nullptr)
        for (const auto& [id, projectile] : projectiles->GetRunningProjectile()) StatsProjectile(projectile.Get());
}

// ---- Reports

void BattleStats::Register(IBattleStatsCallback* callback) {
    if (callback) m_vCallbacks.Add(callback);
}

void BattleStats::Report(EDungonPassBit type, AWorldNode* node, const UserData& data) {
    m_vCallbacks.Call(&IBattleStatsCallback::OnBattleStatsChange, this, type, node, data);
}

void BattleStats::NotifyAI(EDungonPassBit type, int value, int total, int triggerID) {
    AIWrapper::OnBattleStats(GetAISystem(), nullptr, type, value, total, triggerID);
}

static Variable2 PairOfFigures(int first, int second) {
    Variable2 pair;
    pair.intVal0 = first;
    pair.intVal1 = second;
    return pair;
}

// ---- Records

void BattleStats::SetActorGUIDMap(int id, int64_t toGUID) {
    // GetStatDataAndNew reads this mapping only while it creates a record, so it has to be set
    // before the node's first one.
    if (toGUID != id) m_vGuidMap[id] = toGUID;
}

ActorStatData* BattleStats::GetStatData(const AWorldNode* pNode) const {
    return pNode ? GetStatData(pNode->GetInstanceID()) : nullptr;
}

ActorStatData* BattleStats::GetStatData(int actorID) const {
    const auto* record = m_vStatByIDs.Find(actorID);
    return record ? record->get() : nullptr;
}

ActorStatData* BattleStats::GetStatDataByGUID(int64_t roleGUID) const {
    ActorStatData* const* record = m_vStatByGUIDs.Find(roleGUID);
    return record ? *record : nullptr;
}

// Overwrites and destroys any record already held under this id, which would leave its GUID
// entries dangling. Callers must first make sure that there is none.
ActorStatData& BattleStats::AddRecord(const AWorldNode& node) {
    auto& record = m_vStatByIDs[node.GetInstanceID()] = std::make_unique<ActorStatData>();
    record->actorInstanceID = node.GetInstanceID();
    if (node.GetSvrGuid() != 0) m_vStatByGUIDs[node.GetSvrGuid()] = record.get();
    return *record;
}

ActorStatData* BattleStats::GetStatDataAndNew(const AWorldNode* pNode) {
    const int id = pNode ? pNode->GetInstanceID() : 0;
    if (id == 0) return nullptr;
    if (ActorStatData* known = GetStatData(id)) return known;

    ActorStatData& record = AddRecord(*pNode);
    // The mapped GUID comes in addition to the node's own, so the same record can be found under
    // both.
    if (const int64_t* guid = m_vGuidMap.Find(id); guid && *guid != pNode->GetSvrGuid())
        m_vStatByGUIDs[*guid] = &record;
    return &record;
}

void BattleStats::AddCollectTrigger(AWorldNode* pActor, uint32_t configID, const std::vector<uint32_t>& objectIDs,
    const std::vector<uint32_t>& objectNums, const std::vector<uint32_t>& eventIDs) {
    if (!pActor || objectIDs.empty() || objectIDs.size() != objectNums.size() || eventIDs.empty()) return;

    ActorStatData* record = GetStatData(pActor);
    (record ? *record : AddRecord(*pActor)).AddCollectTrigger(configID, objectIDs, objectNums, eventIDs);
}

// ---- Time

void BattleStats::InnerUpdate(FFloat fFrameTime) {
    if (m_bPause || !m_pState || m_pState->GetStatus() != EBattleResultStatus::Start) return;

    // The clock adds up milliseconds and derives the seconds from the sum, so parts of a second
    // are not lost between frames: 1999 still reads as 1, and 2000 as 2.
    const int milliseconds = (fFrameTime * 1000).ToInt();
    m_nSecondRunTime = WrapAdd(m_nSecondRunTime, milliseconds);
    m_Totals.runTime = m_nSecondRunTime / 1000;
    ReportTime(m_Totals.runTime);

    // If the report above cleared the statistics, the countdown is now NoCountdown and this does
    // nothing.
    UpdateCountdown(milliseconds);
    CheckCondition();
}

void BattleStats::ReportTime(int seconds) {
    Report(EDungonPassBit::Time, nullptr, PairOfFigures(seconds, m_pCondition ? m_pCondition->GetPassLimitTime() : 0));
}

void BattleStats::StartGlobalTimeDown(int millSecondTime, bool bGlobalTimeOverVictory) {
    m_nGlobalTimeDown = millSecondTime;
    m_bGlobalTimeOverVictory = bGlobalTimeOverVictory;
    if (millSecondTime > 0)
        m_vCallbacks.Call(&IBattleStatsCallback::OnBattleGlobalTimedown, this, millSecondTime, true);
}

void BattleStats::UpdateCountdown(int milliseconds) {
    if (m_nGlobalTimeDown <= 0) return;

    // Never drops below 0: with 40 left, a frame of 50 gives 0, not -10.
    const int left = m_nGlobalTimeDown = std::max(WrapSub(m_nGlobalTimeDown, milliseconds), 0);
    m_vCallbacks.Call(&IBattleStatsCallback::OnBattleGlobalTimedown, this, left, false);
    // Both values are tested because the callback may change the countdown. If it started a new
    // one or cleared the statistics, the member is no longer 0; if it switched a running one off,
    // `left` is not 0. Neither case may end the battle.
    if (m_nGlobalTimeDown == 0 && left == 0 && m_pCondition) m_pCondition->ForceOver(m_bGlobalTimeOverVictory);
}

// Leaves the battle's own clock alone. The AI gets the step and the new time: from 12 to 15
// seconds, it is told 3 and 15.
void BattleStats::OnRunTime(int secondTime, AWorldNode* pOwner) {
    ActorStatData* record = GetStatData(pOwner);
    if (!record) return;

    const int ownerID = record->actorInstanceID;
    const int before = std::exchange(record->runTime, secondTime);
    ReportTime(secondTime);
    NotifyAI(EDungonPassBit::Time, WrapSub(secondTime, before), secondTime, ownerID);
}

// ---- Progress

void BattleStats::OnTeam(const IBattleWorldPlayerGet::Players* vPlayers) {
    if (!vPlayers) return;

    FFloat hp, maxHp;
    m_bTeamReported = true;
    m_nLiveMember = 0;
    for (const Ref<Actor>& member : *vPlayers) {
        if (!member) continue;
        const ActorRuntimeParameter& pools = member->GetActorParameter()->GetRuntimeParam();
        hp += pools.hp;
        maxHp += pools.max_hp;
        ++m_nLiveMember;
    }

    // The maximum is the highest seen so far, so losing a member lowers the percentage. If two
    // members had 1000 each and only one is left with 500, the result is 500 * 100 / 2000 = 25.
    m_fTeamTotalHP = FMath::Max(m_fTeamTotalHP, maxHp);
    m_nTeamHP = m_fTeamTotalHP > 0 ? (hp * 100 / m_fTeamTotalHP).ToInt() : 0;
}

void BattleStats::OnRunDistance(int distance, int totalLen, AWorldNode* pOwner) {
    const int ownerID = pOwner ? pOwner->GetInstanceID() : m_nLocalStatID;
    int before = m_Totals.runDistance;
    if (ownerID == m_nLocalStatID && distance != before) {
        m_Totals.runDistance = distance;
        // This may clear the records, so the owner's is fetched only afterwards.
        CheckCondition();
    }

    if (pOwner) {
        ActorStatData* record = GetStatDataAndNew(pOwner);
        if (!record) return;
        // With an owner, the step is measured from that owner's last distance instead of the
        // battle's.
        before = std::exchange(record->runDistance, distance);
    }
    if (distance == before) return;

    Report(EDungonPassBit::Distance, pOwner, PairOfFigures(distance, totalLen));
    NotifyAI(EDungonPassBit::Distance, WrapSub(distance, before), distance, ownerID);
}

void BattleStats::OnScore(int score, AWorldNode* pOwner) {
    if (score == 0) return;

    // A power of exactly 1 counts as none.
    const FFloat power = m_pStatus ? m_pStatus->GetScorePower(pOwner) : FFloat::zero;
    // The power is a surcharge: at 0.5, a score of 100 counts as 150.
    AddAmount(EDungonPassBit::Score, &StatFigures::score, power == 1 ? score : (score + power * score).ToInt(), pOwner);
}

void BattleStats::OnFoodUp(int foodUp, AWorldNode* pOwner) {
    if (foodUp != 0) AddAmount(EDungonPassBit::FoodUp, &StatFigures::foodUp, foodUp, pOwner);
}

void BattleStats::OnGold(int gold, AWorldNode* pOwner) {
    if (gold != 0) AddAmount(EDungonPassBit::Gold, &StatFigures::gold, gold, pOwner);
}

// `figure` selects the same field in the totals and in the record, as both are StatFigures.
// Listeners get the record's new value if there is one: with 100 in the totals and 40 in the local
// actor's record, adding 10 makes them 110 and 50, and 50 is reported.
void BattleStats::AddAmount(EDungonPassBit type, int StatFigures::*figure, int amount, AWorldNode* pOwner) {
    const int ownerID = pOwner ? pOwner->GetInstanceID() : m_nLocalStatID;
    Variable1 total;
    total.intVal = 0;
    if (ownerID == m_nLocalStatID) {
        total.intVal = m_Totals.*figure = WrapAdd(m_Totals.*figure, amount);
        CheckCondition();
    }

    ActorStatData* record = GetStatDataAndNew(pOwner);
    if (record) total.intVal = record->*figure = WrapAdd(record->*figure, amount);

    // For a freed owner, the AI is notified only of gold.
    const bool isCounted = record || !pOwner;
    if (isCounted) Report(type, pOwner, total);
    if (isCounted || type == EDungonPassBit::Gold) NotifyAI(type, amount, total.intVal, ownerID);
}

void BattleStats::OnColisonObject(AWorldNode* pTrigger, AWorldNode* pTarget) {
    if (!pTarget) return;

    const int configID = static_cast<int>(pTarget->GetConfigID());
    // The totals count a collision even without a trigger or with config id 0; the record leaves
    // out id 0.
    m_Totals.m_vCollisionStats.Raise(configID);
    if (ActorStatData* record = GetStatDataAndNew(pTrigger); record && configID != 0)
        record->m_vCollisionStats.Raise(configID);
}

void BattleStats::OnPickObject(AWorldNode* pTrigger, AWorldNode* obsElement) {
    if (!obsElement || obsElement->GetConfigID() == 0) return;
    m_Totals.m_vPickObjectStats.Raise(static_cast<int>(obsElement->GetConfigID()));

    ActorStatData* record = GetStatDataAndNew(pTrigger);
    if (!record) return;
    // Must be the last use of `record`, since the AI and the collect events run inside this call.
    record->OnPickObject(pTrigger, obsElement);

    CheckCondition();
    Report(EDungonPassBit::PickObject, pTrigger, obsElement);
}

void BattleStats::OnPickedDrop(DropItem* pDrop) {
    // An amount that comes to 0 or less is ignored, and the drop is left untouched.
    const int amount = pDrop ? pDrop->GetTotalCnt().ToInt() : 0;
    if (amount <= 0) return;

    Actor* picker = pDrop->pPickBy.Get();
    // A drop flagged as both counts as gold only. Neither kind is filed under its drop id or
    // reported as PickItem.
    if (pDrop->bGoldStat || pDrop->bScoreStat) {
        if (pDrop->bGoldStat) OnGold(amount, picker);
        else OnScore(amount, picker);

        // Destroys the drop here only if Execute returns false.
        if (!AT::AgentTreeManager::Execute(BattleDamager::ElementTreeEvent, "OnGoldElementFlyFinish")) pDrop->Destroy();
        return;
    }

    const uint32_t dropID = pDrop->nDropId;
    const int pickerID = picker ? picker->GetInstanceID() : m_nLocalStatID;
    // Unlike gold and score, a drop counts toward the battle's totals whoever picks it up, and the
    // AI is given that total, not the picker's.
    const int total = m_Totals.m_vDropPickStats.Raise(dropID, amount);
    if (ActorStatData* record = GetStatDataAndNew(picker)) record->m_vDropPickStats.Raise(dropID, amount);

    Report(EDungonPassBit::PickItem, picker, pDrop);
    NotifyAI(EDungonPassBit::PickItem, static_cast<int>(dropID), total, pickerID);
}

void BattleStats::OnCommandType(ECmdCtlType type) {
    // Types past Click are not counted; GetCommandCount applies the same bound and returns 0 for
    // them.
    if (type <= ECmdCtlType::Click) ++m_arrCommandStats[static_cast<size_t>(type)];
}

int BattleStats::GetCommandCount(ECmdCtlType type) const {
    return type <= ECmdCtlType::Click ? m_arrCommandStats[static_cast<size_t>(type)] : 0;
}

}
