/*
 * Looks after projectiles from their launch to their stop. Hits lower a projectile's counters and
 * queue events, but leave the stopping to the update or to a callback. Each update with time to
 * pass makes the queued bounces, checks every running projectile, runs the queued events and last
 * stops the projectiles it has caught. Work is queued because callbacks and events can change the
 * very containers being walked. Both ways of stopping end in Stop, which clears the projectile's
 * manager first, and that cleared pointer marks it as already stopped.
 */
#include "skill/projectile/ProjectileManager.h"

#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/Actor.h"
#include "actor/AttackFrameUtil.h"
#include "engine/base/FindIn.h"
#include "engine/base/LogOnce.h"
#include "framework/module/AFrameworkModule.h"

// Any callback or event may launch or stop projectiles, or clear the world. A freed projectile's memory stays valid
// until the world's next update, and it has no row from its stop on.

namespace morvane {

REGISTER(ProjectileManager)

ProjectileManager::Event::Event(
    EType eventType, AProjectile* projectile, AWorldNode* node, AWorldNode* target, int id, const Vector3& hit)
    : node_ptr(node), target_ptr(target), type(eventType), pProjectile(projectile), eventId(id), runtime_hit(hit) {
    if (!projectile) return;
    // Position and direction are copied when the event is queued, because the projectile may have
    // been stopped and reset by the time it runs.
    runtime_pos = Vector3(projectile->position);
    runtime_dir = Vector3(projectile->direction);
}

// ---- The module

void ProjectileManager::Awake() {
    // Running projectiles are stopped while the game system is still set. This also empties the
    // callback list, so callbacks have to be registered after Awake.
    OnDestroy();
    m_bSelfStopProjectile = true;
    m_pGameSystem = nullptr;
}

bool ProjectileManager::Init(bool bSelfStopProjectile, AFrameworkModule* pGameSystem) {
    m_bSelfStopProjectile = bSelfStopProjectile;
    m_pGameSystem = pGameSystem;
    return true;
}

void ProjectileManager::OnDestroy() {
    // The stops come before the list is cleared, or the callbacks would miss them.
    StopAllProjectiles();
    m_vProjectileManagerCB.Clear();
}

void ProjectileManager::RegisterCallBack(ProjectileManagerCB* pCallBack) {
    if (pCallBack) m_vProjectileManagerCB.Add(pCallBack);
}

void ProjectileManager::SetDatas(const ProjectileTable* vDatas) {
    m_vDatas = vDatas;
    if (!vDatas) return;

    // A row with 3 speedLows and 2 accelerations is reported here, but stays in the table.
    for (const auto& [id, row] : *vDatas)
        if (row.accelerations.size() < row.speedLows.size())
            Logger::Warning("projectile " + std::to_string(id) + " has fewer accelerations than speedLows");
}

const ProjectileData* ProjectileManager::GetProjectileData(uint32_t nId) const {
    const ProjectileData* row = m_vDatas ? FindIn(*m_vDatas, nId) : nullptr;
    if (!row) {
        // The id is part of the text, so each missing id is reported on its own.
        const std::string problem = "no projectile has the id " + std::to_string(nId);
        if (log::IsNew(problem)) Logger::Warning(problem);
    }
    return row;
}

// May also return a projectile that has been stopped but not yet taken off the map; its m_pManager
// is null then.
AProjectile* ProjectileManager::FindProjectile(int nLaunchID) const {
    const Ref<AProjectile>* found = m_mRunningProjectile.Find(nLaunchID);
    return found ? found->Get() : nullptr;
}

// ---- The frame

// A call may add to the queue, empty it, or throw.
template<class Item, class Run> static void DrainQueue(std::vector<Item>& queue, Run run) {
    // The index and the size read anew each round hold up when the queue grows or is emptied,
    // where iterators would dangle. The item is copied because growth may move it. Items appended
    // during the drain are still run, and the guard around each call keeps one failure from losing
    // the rest.
    for (size_t i = 0; i < queue.size(); ++i) log::Guard(ProjectileManager::type.name, [&] { run(Item(queue[i])); });
    queue.clear();
}

void ProjectileManager::Update(float fFrameTime) {
    // This runs even in a pause. An id whose projectile has a manager again belongs to a newer
    // launch, so it stays in the map.
    DrainQueue(m_vStoppedIDs, [this](int id) {
        const AProjectile* projectile = FindProjectile(id);
        if (!projectile || !projectile->m_pManager) m_mRunningProjectile.Remove(id);
    });
    if (fFrameTime <= 0) return; // in a pause, spent shots would end a frame earlier than without it

    // Bounces come before the walk, so new links are checked in this same update, and their
    // sources are not yet stopped for having run out of life.
    DrainQueue(m_vPrepareBounds, [this](const BoundProjectile& bound) { DoBoundLaunchProjectile(bound); });

    // The walk only fills queues and calls no callbacks, so the map does not change under it.
    for (const auto& [id, projectile] : m_mRunningProjectile)
        if (projectile) UpdateProjectile(*projectile, fFrameTime);

    DrainQueue(m_vTickEventTemps, [this](const Event& event) { RunEvent(event); });
    // StopProjectile queues the Over events after the events of this update have been drained, so
    // they run in the next one.
    DrainQueue(m_CatchTemp, [this](const Ref<AProjectile>& projectile) { StopProjectile(projectile.Get(), true); });
}

void ProjectileManager::UpdateProjectile(AProjectile& projectile, float fFrameTime) {
    const ProjectileData* row = projectile.projectile;
    // A projectile without a row or no longer alive is caught even when m_bSelfStopProjectile is
    // off.
    if (!row || !projectile.IsAlive()) return m_CatchTemp.push_back(&projectile);

    // With a gap of 0.5 and frames of 0.2, the countdown goes 0.3, 0.1, -0.1 and fires on the
    // third frame. It restarts at the full 0.5, so the overshoot is dropped and one update queues
    // at most one Step event.
    if (row->fEventStepGap > 0) {
        projectile.fEventStepDetla -= fFrameTime;
        if (projectile.fEventStepDetla <= 0) {
            QueueEvent(Event::EType::Step, projectile, projectile.owner_actor.Get(), nullptr, row->StepEventID);
            projectile.fEventStepDetla = row->fEventStepGap;
        }
    }

    const bool isSpent = projectile.remain_life_time <= AProjectile::LeastLife || projectile.remain_hit_count <= 0;
    if (!isSpent || !m_bSelfStopProjectile) return;

    // A delayed projectile is not caught here even when delay_stop_delta reaches 0, because the
    // test looks at the duration, which does not count down.
    if (projectile.delay_stop_duration <= AProjectile::LeastLife) m_CatchTemp.push_back(&projectile);
    else projectile.delay_stop_delta = FMath::Max(projectile.delay_stop_delta - fFrameTime, 0);
}

void ProjectileManager::DoCallback(AProjectile* projectile) {
    if (projectile) Notify(&ProjectileManagerCB::OnProjectileUpdate, *projectile);
}

// ---- Events

void ProjectileManager::QueueEvent(
    Event::EType type, AProjectile& projectile, AWorldNode* node, AWorldNode* target, int eventId) {
    // An id of 0 or less means that the row has no such event. The projectile's own position also
    // serves as the hit position.
    if (eventId > 0)
        m_vTickEventTemps.emplace_back(type, &projectile, node, target, eventId, Vector3(projectile.position));
}

void ProjectileManager::RunEvent(const Event& event) {
    switch (event.type) {
    case Event::EType::Step: return DoStepEvent(event);
    case Event::EType::Attacker: return DoAttackEvent(event);
    case Event::EType::Over: return DoOverEvent(event);
    case Event::EType::Hit: return DoHitEvent(event);
    }
}

void ProjectileManager::FireEvent(const Event& event, AWorldNode* target, const Vector3& position) {
    AEventSystemTrigger* trigger = m_pGameSystem ? m_pGameSystem->eventSystem() : nullptr;
    // An event queued without a node, such as a Step event of a projectile whose owner is gone,
    // ends here.
    if (!trigger || !event.node_ptr || event.eventId <= 0) return;

    trigger->Begin();
    trigger->ATuserData(event.node_ptr.Get());
    trigger->pTargetNode(target);
    trigger->pParentNode(event.pProjectile ? event.pProjectile->owner_actor.Get() : nullptr);
    trigger->bCalcAxisOffset = true;
    trigger->TriggerEventPos = trigger->TriggerEventRealPos = position;
    trigger->OnEventCallback = {this, &ProjectileManager::OnOverEventCallback};

    // The guard lets a throwing event still reach End, so that each Begin has its End.
    log::Guard(m_pGameSystem->Type().name, [&] { m_pGameSystem->OnTriggerEvent(event.eventId, false); });
    trigger->End();
}

void ProjectileManager::OnOverEventCallback(BaseEventParameter& param, uint32_t& usedFlag) {
    if (param.GetEventType() == EEventType::Particle) usedFlag &= ~(EventContext::UseActor | EventContext::UseInstance);
}

// ---- Hits

static void UseHits(AProjectile& projectile, int count) {
    // The count stops at 0: with 1 hit left, a count of 3 gives -2, which is stored as 0.
    projectile.remain_hit_count = std::max(WrapSub(projectile.remain_hit_count, count), 0);
}

// Holds each actor once, however often it is hit, and leaves out hard bodies and nodes that are
// not actors.
static void CatchInHole(AProjectile& hole, AWorldNode* node) {
    const Ref<Actor> actor = As<Actor>(node);
    if (!actor || actor->IsHardBody()) return;
    if (std::ranges::find(hole.vHoldHoles, actor) == hole.vHoldHoles.end()) hole.vHoldHoles.push_back(actor);
}

void ProjectileManager::DoProjectileHit(AProjectile* pProjectile, AWorldNode* pAttacker, uint32_t dwSkillLevel,
    std::vector<ActorAttackData>& attack_data_array, bool bUseAttackData, bool bHitScene, int hitCount, bool bExplode) {
    if (!pProjectile || !pProjectile->projectile) return;
    AProjectile& shot = *pProjectile;
    const ProjectileData& row = *shot.projectile;
    // Without an attacker the owner stands in for the queued events, while the hurt reactions
    // below still get the argument as it came.
    const Ref<AWorldNode> attacker = pAttacker ? pAttacker : shot.owner_actor.Get();

    // Hits are used up once per call and not per record: five records with a hitCount of 1 cost
    // one hit.
    UseHits(shot, hitCount);
    shot.hit_step_delta = row.hit_step;
    AttackFrameUtil::CU_PlayOnHitActorActions(As<Actor>(pAttacker), dwSkillLevel, &row, EVolumeType::Attack,
        row.hit_rate_base, 0, shot.position, shot.direction, attack_data_array, bUseAttackData);

    // A callback may stop the shot, which takes its row away; the remaining records are then
    // skipped.
    for (size_t i = 0; i < attack_data_array.size() && shot.projectile; ++i) {
        // Copied, so that the callbacks are handed a record that does not change if the array
        // does.
        const ActorAttackData attack = attack_data_array[i];
        if (row.HitEventID > 0)
            m_vTickEventTemps.emplace_back(Event::EType::Hit, &shot, attack.target_ptr.Get(), nullptr, row.HitEventID,
                Vector3(attack.hit_position));
        // The Hit event is fired for the actor that was struck, the Attacker event for the
        // attacker with that actor as its target.
        QueueEvent(Event::EType::Attacker, shot, attacker.Get(), attack.target_ptr.Get(), row.AttackEventID);

        Notify(&ProjectileManagerCB::OnProjectileHit, shot, attack, bHitScene, bExplode);
        // The row is tested again because the callbacks have just run.
        if (shot.projectile && row.type == EProjectileType::BlackHole) CatchInHole(shot, attack.target_ptr.Get());
    }

    // Only the life is ended here; the next update finds it spent and stops it, if the manager
    // stops projectiles itself.
    if (shot.track_end || bHitScene) shot.remain_life_time = 0;
}

// An id that is not running gives a null projectile, for which the call below does nothing.
void ProjectileManager::DoProjectileHit(int dwLaunchID, AWorldNode* pAttacker, uint32_t dwSkillLevel,
    std::vector<ActorAttackData>& attack_data_array, bool bUseAttackData, bool bHitScene) {
    DoProjectileHit(
        FindProjectile(dwLaunchID), pAttacker, dwSkillLevel, attack_data_array, bUseAttackData, bHitScene, 1, false);
}

void ProjectileManager::DoProjectileHit(
    AProjectile* pProjectile, AWorldNode* pAttacker, AWorldNode* hitActor, int hitCnt, bool bHitScene, bool bExplode) {
    if (!pProjectile || !pProjectile->projectile) return;
    AProjectile& shot = *pProjectile;
    const ProjectileData& row = *shot.projectile;

    UseHits(shot, hitCnt);
    shot.hit_step_delta = row.hit_step;

    ActorAttackData attack;
    // When both an attacker and a struck actor are given, the owner is named as the attacker;
    // otherwise the argument is kept, even if null.
    attack.attacker_ptr = pAttacker && hitActor ? shot.owner_actor.Get() : pAttacker;
    attack.target_ptr = hitActor;
    QueueEvent(Event::EType::Hit, shot, hitActor, nullptr, row.HitEventID);
    if (hitActor) QueueEvent(Event::EType::Attacker, shot, attack.attacker_ptr.Get(), hitActor, row.AttackEventID);
    Notify(&ProjectileManagerCB::OnProjectileHit, shot, attack, bHitScene, bExplode);

    if (shot.track_end || bHitScene) shot.remain_life_time = 0;
}

// Only takes off one hit: no event is queued and no callback is notified.
void ProjectileManager::DoProjectileCounteract(AProjectile* pProjectile) {
    if (pProjectile) UseHits(*pProjectile, 1);
}

// ---- Stops

void ProjectileManager::StopProjectile(AProjectile* pProjectile, bool bRemoved) {
    // This makes a second stop do nothing, and turns away projectiles of another manager.
    if (!pProjectile || pProjectile->m_pManager.Get() != this) return;

    // Queued before Stop, which resets the projectile and with it the row that holds the event id.
    if (const ProjectileData* row = pProjectile->projectile)
        QueueEvent(Event::EType::Over, *pProjectile, pProjectile->owner_actor.Get(), nullptr, row->OverEventID);
    Stop(*pProjectile, bRemoved);
}

void ProjectileManager::Stop(AProjectile& projectile, bool bRemoved) {
    const int id = projectile.GetInstanceID();
    projectile.m_pManager = nullptr; // a callback that stops it again finds nothing to do
    Notify(&ProjectileManagerCB::OnStopProjectile, projectile);

    // After a callback has cleared the world, the id may already belong to another projectile.
    const AProjectile* listed = FindProjectile(id);
    // The entry is left for the next update to remove, so a loop over the map is not disturbed.
    if (!bRemoved) m_vStoppedIDs.push_back(id);
    else if (!listed || listed == &projectile) m_mRunningProjectile.Remove(id);

    projectile.SetDestroy(); // first, while it still knows whether its effect outlives it
    projectile.Reset();
}

void ProjectileManager::StopAllProjectiles() {
    m_vTickEventTemps.clear();
    m_vPrepareBounds.clear();
    m_CatchTemp.clear();

    // What the callbacks launch meanwhile keeps running.
    const Running running = m_mRunningProjectile;
    // The walk goes over a copy, because the callbacks may change the map.
    for (const auto& [id, projectile] : running) {
        // A projectile stopped earlier without bRemoved is still listed but has no manager. It is
        // only taken off the map, without a second notice, and only if its id has not passed to
        // another projectile.
        if (projectile && projectile->m_pManager) Stop(*projectile, true);
        else if (FindProjectile(id) == projectile.Get()) m_mRunningProjectile.Remove(id);
    }
}

void ProjectileManager::StopProjectileByOwner(AWorldNode* pNode, float fLaucherTime) {
    if (!pNode) return;

    for (const auto& [id, projectile] : m_mRunningProjectile) {
        if (!projectile || projectile->owner_actor.Get() != pNode) continue;
        // With an fLaucherTime of 0.5, a shot that has run for 0.3 ends and one at 0.8 flies on.
        // Ending the life instead of stopping leaves the map alone during the walk, and lets the
        // Over event follow.
        if (projectile->delta > 0 || projectile->running_time <= fLaucherTime) projectile->remain_life_time = 0;
    }
}

void ProjectileManager::DelayStopProjectile(AProjectile* pProjectile, FFloat fDelayDuration) {
    if (!pProjectile) return;

    // The duration stays as the mark of a delayed stop. One no greater than LeastLife has no
    // effect on when the manager stops the projectile.
    pProjectile->delay_stop_delta = pProjectile->delay_stop_duration = fDelayDuration;
    Notify(&ProjectileManagerCB::OnDelayStopProjectile, *pProjectile);
}

}
