/*
 * Tallies one actor's kills, damage, picks and collisions, and drives its collect triggers. Kills
 * and picks are counted before the AI is notified, so the AI receives the new figure. Because that
 * call may clear the statistics, whatever is needed after it is copied or guarded beforehand.
 * Triggers set up by AddCollectTrigger advance with the picks that reach OnPickObject, and fire
 * their events once complete.
 */
#include "battle/rules/stats/ActorStatData.h"

#include "actor/attributes/ISvrActorData.h"
#include "ai/AIWrapper.h"
#include "battle/combat/actors/AMonster.h"
#include "engine/base/ForEachCopy.h"
#include "framework/module/AFrameworkModule.h"

namespace morvane {

// Only an AMonster raises the type count, while the config id's count rises for whatever actor is
// passed; OnKillActor therefore filters by actor type first.
int StatFigures::CountKill(const Actor& monster) {
    if (const auto* typed = As<AMonster>(&monster)) m_vKillMonsterTypeStats.Raise(typed->GetMonsterType());
    return m_vKillMonsterStats.Raise(monster.GetConfigID());
}

// A null actor leaves the previous snapshot in place.
void ActorBattleDetial::UpdateAttr(const Actor* pActor) {
    if (!pActor) return;

    const ActorParameter& sheet = *pActor->GetActorParameter();
    attackGroup = pActor->GetAttackGroup();
    pConfig = pActor->GetContextData();
    configID = pActor->GetConfigID();
    guid = sheet.GetRoleGUID();
    svrData = sheet.GetSvrData().As<ISvrActorData>() ? sheet.GetSvrData() : UserData();

    const ActorRuntimeParameter& pools = sheet.GetRuntimeParam();
    curHp = pools.hp;
    totalHp = pools.max_hp;
    curSp = pools.sp;
    totalSp = pools.max_sp;
}

void ActorStatData::Clear() { *this = {}; }

int ActorStatData::GetStatIdPickAndHitCount(uint32_t configID) const {
    return WrapAdd(m_vDropPickStats.Get(configID), m_vCollisionStats.Get(static_cast<int>(configID)));
}

// ---- Fighting

void ActorStatData::OnKillActor(const Actor* pTarget) {
    if (!pTarget || pTarget->GetActorType() != EActorType::Monster) return;

    const int kills = CountKill(*pTarget);
    const AFrameworkModule* game = pTarget->GetGameModule();
    if (!game) return;

    // Copied first: the AI may clear the statistics.
    const int killer = actorInstanceID;
    const uint32_t configID = pTarget->GetConfigID();
    // A boss is reported twice, as KillBoss and then as KillMonsterType, both times with the same
    // number of kills.
    if (const auto* monster = As<AMonster>(pTarget); monster && monster->GetMonsterType() == EMonsterType::Boss)
        AIWrapper::OnBattleStats(game->aiSystem(), nullptr, EDungonPassBit::KillBoss, configID, kills, killer);
    AIWrapper::OnBattleStats(game->aiSystem(), nullptr, EDungonPassBit::KillMonsterType, configID, kills, killer);
}

void ActorStatData::OnActorHit(const Actor* pTarget, int fValue) {
    if (pTarget && pTarget->GetActorType() == EActorType::Monster)
        m_vKillMonsterDamagesStats.Raise(pTarget->GetConfigID(), fValue);
}

// ---- Collecting

void ActorStatData::AddCollectTrigger(uint32_t configID, std::vector<uint32_t> objectIDs,
    std::vector<uint32_t> objectNums, std::vector<uint32_t> eventIDs) {
    if (objectIDs.size() != objectNums.size()) return;
    for (uint32_t objectID : objectIDs) m_vCollectObjectSets.Add(objectID);

    // Sized before the moves below empty `objectIDs`.
    std::vector<int> progress(objectIDs.size());
    m_vCollectStats.push_back(
        {configID, std::move(objectIDs), std::move(objectNums), std::move(eventIDs), std::move(progress)});
}

bool ActorStatData::CollectData::Collect(uint32_t objectID) {
    bool isComplete = true;
    // The loop must not stop at the first shortfall, or later entries would miss their raise.
    // Surplus picks are lost on completion: with 2 of A and 1 of B needed, the picks A, A, A, B
    // complete it at B and reset both counts to 0.
    for (size_t i = 0; i < objectIDs.size(); ++i) {
        if (objectIDs[i] == objectID) ++collects[i];
        if (static_cast<uint32_t>(collects[i]) < objectNums[i]) isComplete = false;
    }
    if (isComplete) std::ranges::fill(collects, 0);
    return isComplete;
}

void ActorStatData::OnPickObject(const AWorldNode* pTrigger, const AWorldNode* obsElement) {
    if (!pTrigger || !obsElement) return;

    const uint32_t configID = obsElement->GetConfigID();
    const int picks = m_vPickObjectStats.Raise(static_cast<int>(configID));
    AFrameworkModule* game = pTrigger->GetGameModule();
    if (!game) return;

    const Ref<ActorStatData> self = this; // the AI and the events may clear the statistics
    AIWrapper::OnBattleStats(game->aiSystem(), nullptr, EDungonPassBit::PickObject, configID, picks, actorInstanceID);
    if (!self || !m_vCollectObjectSets.Has(configID)) return;

    // Goes by index and tests `self` before each access, since an event may clear the statistics
    // or add a trigger, which would invalidate an iterator.
    for (size_t i = 0; self && i < m_vCollectStats.size(); ++i)
        if (m_vCollectStats[i].Collect(configID))
            ForEachCopy(
                m_vCollectStats[i].eventIDs, [game](uint32_t id) { game->OnTriggerEvent(static_cast<int>(id), true); });
}

}
