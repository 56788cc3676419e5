/*
 * Turns one table row into running projectiles, either fired by an owner or made as the next link
 * of a bounce chain. Both routes settle the row, the two ends and the homing slot once, then
 * create each shot, give it speed, track and path, and enlist it last, because enlisting announces
 * it to the callbacks. Those callbacks may free what the launch depends on, so both loops check
 * again before each further shot. A bounce can run at once or wait in a queue that the manager's
 * update drains.
 */
#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "actor/HitRecords.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/projectile/ProjectileManager.h"
#include "world/World.h"

// How the ProjectileManager launches shots and the links of bounce chains.

namespace morvane {

// What the projectiles of one launch share. The callbacks of one may free the nodes before the next is created.
struct ProjectileManager::Launch {
    // A reference, not a copy: each shot receives the address of this row, so the table has to
    // stay in place while they fly.
    const ProjectileData& row;
    Ref<AWorldNode> owner, target;
    FVector3 position, direction;
    Ref<Transform> slot = nullptr;
    FVector3 slotOffset = {};
    FFloat damagePower = 0;
    uint32_t frameID = NoHitId, bodyID = NoHitId;
};

void ProjectileManager::TrackCheck(AWorldNode* pTargetNode, const FVector3&, const ProjectileData* pData,
    Transform* pTrackTransform, Transform*& pTrackSlot, FFloat& damage_power, uint32_t& track_frame_id,
    uint32_t& track_body_id, FVector3& trackOffset) {
    // The outputs are cleared before the type test, so a row that does not home hands back no slot
    // and no offset.
    pTrackSlot = nullptr;
    damage_power = 0;
    track_frame_id = track_body_id = NoHitId;
    trackOffset = {};
    if (!pData || !ProjectileData::IsTrack(pData->type)) return;

    // A transform given by the caller wins over the slot names of the row, and keeps a zero
    // offset.
    pTrackSlot = pTrackTransform;
    const std::vector<std::string>& names = pData->track_target_slot;
    if (pTrackSlot || !pTargetNode || names.empty()) return;

    if (const auto* actor = As<Actor>(pTargetNode)) {
        // One of the names is drawn at random; without a framework it is the first.
        const int index = m_pFramework ? m_pFramework->GetRamdom(0, static_cast<int>(names.size())) : 0;
        pTrackSlot = actor->GetEventSlot(names[index], trackOffset);
        // The lookup may have written an offset even though it found no slot, and an offset means
        // nothing without one.
        if (!pTrackSlot) trackOffset = {};
    } else if (const AInstanceAble* instance = pTargetNode->GetObjectAble()) {
        pTrackSlot = instance->GetTransorm();
    }
}

ProjectileManager::Launch ProjectileManager::Aim(const ProjectileData& row, AWorldNode* owner, AWorldNode* target,
    const FVector3& position, const FVector3& direction, Transform* pTrackTransform) {
    Launch launch{row, owner, target, position, direction};
    // TrackCheck writes through a reference to a raw pointer, which the Ref in the launch cannot
    // bind to.
    Transform* slot = nullptr;
    TrackCheck(target, position, &row, pTrackTransform, slot, launch.damagePower, launch.frameID, launch.bodyID,
        launch.slotOffset);
    launch.slot = slot;
    return launch;
}

// Null if the game has no class for projectiles, or if a callback has cleared the world.
AProjectile* ProjectileManager::CreateProjectile(const Launch& launch, int nodeID, bool isLink) {
    // The world is looked up again for each shot, since the callbacks of the previous one ran in
    // between.
    World* world = m_pGameSystem ? m_pGameSystem->world() : nullptr;
    auto* shot = world ? world->CreateNode<AProjectile>(EActorType::Projectile, &launch.row, nodeID) : nullptr;
    if (!shot) return nullptr;

    shot->Reset();
    shot->SetData(&launch.row, launch.owner.Get(), launch.target.Get(), launch.position, launch.direction,
        launch.damagePower, launch.frameID, launch.bodyID);
    shot->InitEffect(isLink);
    return shot;
}

void ProjectileManager::Enlist(AProjectile& projectile, Projectiles* vResults) {
    // The map entry and the manager are set before the callbacks hear of the shot, so that one of
    // them can already find it by id or stop it. StopProjectile ignores a projectile whose manager
    // is not this one.
    m_mRunningProjectile[projectile.GetInstanceID()] = &projectile;
    projectile.m_pManager = this;
    if (vResults) vResults->push_back(&projectile);

    projectile.SetVisible(true);
    projectile.SetActived(true);
    projectile.EnableLogic(true);
    projectile.SetSpatial(true);
    projectile.SetCollectAble(false);
    Notify(&ProjectileManagerCB::OnLaunchProjectile, projectile);
}

// ---- Shots

static int ShotCount(const ProjectileData& row) {
    // A path row gives one shot or none, as the bool becomes 1 or 0.
    if (row.type == EProjectileType::TrackPath) return row.life_time > 0 && row.IsValidTrackPath();
    // Three speedLows give three shots whatever the life time is; with none, a life time above 0
    // gives one shot.
    return row.speedLows.empty() ? row.life_time > 0 : static_cast<int>(row.speedLows.size());
}

int ProjectileManager::LaunchProjectile(uint32_t dwProjectileTableID, AWorldNode* pOwnerActor, ActionState* actionState,
    StateParam* stateParam, uint32_t, const FVector3& vPosition, const FVector3& vDirection, AWorldNode* targetNode,
    int dwAssignedID, float fDelta, Transform* pTrackTransform, Projectiles* vResults) {
    constexpr float LeastDelay = 0.0666f;

    const ProjectileData* row = GetProjectileData(dwProjectileTableID);
    if (!pOwnerActor || !row) return 0;
    // A null target passes; only a target that was given and is no longer alive refuses the
    // launch.
    if (targetNode && !targetNode->IsAlive()) return 0;

    const Launch launch = Aim(*row, pOwnerActor, targetNode, vPosition, vDirection, pTrackTransform);
    // Later shots read these holders and not the raw arguments, because callbacks run between two
    // shots.
    const Ref<ActionState> state = actionState;
    const HeldStateParam param = stateParam;
    const bool isPath = row->type == EProjectileType::TrackPath;
    const bool hasVelocity = !isPath && !row->speedLows.empty();
    const int count = ShotCount(*row);

    // The owner is tested each round, as the callbacks of the last shot may have removed it.
    for (int i = 0; i < count && launch.owner; ++i) {
        // Several shots would all receive the same assigned id, so it is passed on only for a
        // single shot with a speed entry; otherwise the id is 0.
        AProjectile* shot = CreateProjectile(launch, hasVelocity && count == 1 ? dwAssignedID : 0, false);
        if (!shot) break;

        if (hasVelocity) shot->SetSpeed(launch.position, launch.direction, i);
        shot->SetTrack(launch.slot.Get(), launch.slotOffset);
        // The 0 makes the path draw its speed from the range in the row.
        if (isPath) shot->BuildTrackPathKeyframe(launch.position, shot->targetPosition, 0);

        // All shots of a launch wait equally long: a launch_delay of 0.5 with an fDelta of 0 gives
        // 0.5666.
        shot->delta = row->launch_delay + fDelta + LeastDelay;
        shot->state_param = param;
        shot->action_state = state;
        Enlist(*shot, vResults);
    }
    return 0;
}

// ---- Bounce chains

static bool IsFarEnoughToBounce(const AProjectile& from, const AWorldNode& to) {
    // Comparing the square with 1 saves the root and gives the same answer; a distance of exactly
    // 1 is too near.
    return (to.GetPosition() - from.position).sqrMagnitude().ToFloat() > 1;
}

// With both flags set, a bound_damage_id of 500 and a damage of 300, the indices 0, 1 and 2 give
// 500, 301 and 502: odd links fall back to the row's own damage, then the index is added.
static uint32_t LinkDamageID(const ProjectileData& row, int index) {
    const bool isInverted = row.IsBoundFlaged(EBoundFlag::BoundInversion) && index % 2 != 0;
    const uint32_t id =
        !isInverted && row.bound_damage_id > 0 ? static_cast<uint32_t>(row.bound_damage_id) : row.damage;
    return index >= 0 && row.IsBoundFlaged(EBoundFlag::BoundDamageAdd) ? id + static_cast<uint32_t>(index) : id;
}

static void ContinueChain(
    AProjectile& link, const AProjectile& source, const ProjectileManager::BoundProjectile& bound) {
    constexpr float SecondsBeforeReturn = 10;

    // The link takes over what the source has left of hits, bounces and damage, so a chain goes on
    // counting where the last link stood.
    link.offsetEulerAngle = source.offsetEulerAngle;
    link.state_param = source.state_param;
    link.action_state = source.action_state;
    link.owner_bind_slot = source.owner_bind_slot;
    link.remain_hit_count = source.remain_hit_count;
    link.remain_bound_count = source.remain_bound_count;
    link.damage_power = source.damage_power;
    link.damage_id_offset = source.damage_id_offset;
    link.CopyBoundeds(&source);

    link.is_bound_projectile = true;
    link.bound_start_actor = bound.hitActor;
    link.damage_id = LinkDamageID(*link.projectile, bound.bound_count);
    // The link starts where the source is, next to the actor just hit, so that actor is recorded
    // as hit at once.
    if (bound.hitActor) link.RecodeHit(bound.hitActor->GetInstanceID(), SecondsBeforeReturn);
    if (bound.attackGroup != ProjectileManager::OwnersGroup) link.SetAttackGroup(bound.attackGroup);
}

uint32_t ProjectileManager::BoundLaunchProjectile(AProjectile* projectile, AWorldNode* pTarget, AWorldNode* pHitActor,
    int boundCnt, uint8_t boundAttackGroup, bool bImmdeate) {
    constexpr FFloat LifeUntilLink = 0.1f;
    if (!projectile || !pTarget || projectile->remain_bound_count <= 0) return NoHitId;
    if (!IsFarEnoughToBounce(*projectile, *pTarget)) return NoHitId;

    // The old link is not stopped here but left a short life. It must still have its row when a
    // queued bounce is run.
    projectile->remain_life_time = LifeUntilLink;
    projectile->AddBounded(pTarget);

    const BoundProjectile bound{projectile, boundCnt, boundAttackGroup, pTarget, pHitActor};
    if (bImmdeate) return DoBoundLaunchProjectile(bound);
    m_vPrepareBounds.push_back(bound);
    return NoHitId;
}

uint32_t ProjectileManager::DoBoundLaunchProjectile(BoundProjectile bound) {
    const AProjectile* source = bound.projectile.Get();
    AWorldNode* target = bound.pTarget.Get();
    // These tests repeat those of the caller because a queued bounce runs later, when the source
    // may have lost its row and the target may have died or moved.
    if (!source || !source->projectile || !target || target->IsKilled()) return NoHitId;
    if (!IsFarEnoughToBounce(*source, *target)) return NoHitId;

    const ProjectileData& row = *source->projectile;
    // The direction is left empty here, since it depends on the slot that Aim chooses.
    Launch launch = Aim(row, source->owner_actor.Get(), target, source->position, {}, nullptr);
    const FVector3 goal = launch.slot ? AProjectile::PlaceOfSlot(target, *launch.slot) : target->GetPosition();
    launch.direction = (goal - launch.position).normalized();

    const bool isPath = row.type == EProjectileType::TrackPath;
    const bool hasVelocity = !isPath && !row.speedLows.empty();
    const int count = ShotCount(row);
    // A callback that stops the source takes its row away, which ends the loop; `row` itself stays
    // usable because it refers to the table.
    for (int i = 0; i < count && source->projectile; ++i) {
        AProjectile* link = CreateProjectile(launch, 0, true);
        if (!link) break;

        if (hasVelocity) link->SetBoundSpeed(launch.position, launch.direction, i);
        link->SetTrack(launch.slot.Get(), launch.slotOffset);
        if (isPath) link->BuildTrackPathKeyframe(launch.position, link->targetPosition, 0);
        ContinueChain(*link, *source, bound);
        // A source with 0 hits left gives a link with 1, which UpdateProjectile would otherwise
        // find spent at once.
        if (hasVelocity || isPath) ++link->remain_hit_count;
        Enlist(*link, nullptr);
    }
    return NoHitId;
}

}
