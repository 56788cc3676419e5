/*
 * Moves a projectile by one step and runs down its delay and its life. InnerUpdate ends the launch
 * delay, then places the shot by its follow mode or lets it fly, and last hands it to the manager.
 * Free flight builds a velocity, bends it if the shot homes, and passes it to Move and Reflect.
 * `delta` is the delay still to run: while it is above zero, Move keeps the shot at its owner and
 * its life does not run down. Follow and Move also set `last_position`, from which the hit tests
 * sweep.
 */
#include "actor/Actor.h"
#include "engine/physics/Collider.h"
#include "framework/instance/AParticleController.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/GameTime.h"
#include "skill/projectile/AProjectile.h"
#include "skill/projectile/ProjectileManager.h"
#include "world/terrain/ATerrainManager.h"

// The step of an AProjectile.

namespace morvane {

void AProjectile::InnerUpdate(FFloat dt) {
    AFrameworkModule* framework = GetGameModule();
    is_still = IsTimeStill(framework);
    running_time += dt;
    UpdateDelay(dt);

    if (!projectile || !framework) {
        remain_life_time = 0;
        remain_hit_count = 0;
        return;
    }

    if (eFollowType != EFollowType::None) Follow();
    else if (dt > 0 || delta > 0) Fly(dt); // without time passing, only a shot that waits follows its owner

    if (delta <= 0) {
        // Fly may have scaled `dt`, so a track path spends its life at its own pace. ReachPathEnd
        // is called only in the step that crosses LeastLife: 0.05 less 0.045 does so, but a life
        // that Follow has just set to 0 does not.
        const bool isSpent = remain_life_time <= LeastLife;
        remain_life_time = FMath::Max(remain_life_time - dt, 0);
        hit_step_delta = FMath::Max(hit_step_delta - dt, 0);
        if (!isSpent && remain_life_time <= LeastLife) ReachPathEnd();
    }
    // Comes last because a callback may stop the projectile, after which its row must not be used.
    if (ProjectileManager* manager = framework->GetProjectileManager()) manager->DoCallback(this);
}

void AProjectile::UpdateDelay(FFloat dt) {
    if (delta <= 0) return;
    // The rest of the step is not cut off: with 0.02 of delay left and a step of 0.03, the shot
    // flies for the full 0.03.
    delta -= dt;
    if (delta > 0) return;

    if (auto* effect = As<AParticleController>(GetObjectAble())) {
        effect->EnableTrailEmitting(true);
        effect->Play();
    }
    SetVisible(true);
}

// ---- Follow modes

void AProjectile::Follow() {
    using enum EFollowType;
    last_position = position;

    switch (eFollowType) {
    case FollowTeam:
    case FollowTeamX: position = GetGameModule()->GetPlayerPosition() + FollowOffset; break;
    case FollowTrigger: position = PlaceByOwner(false); break;
    case FollowTriggerPositionZ: position = PlaceByOwner(true); break;
    case FollowTarget: position = PlaceByTarget(false); break;
    case FollowTargetPositionZ: position = PlaceByTarget(true); break;
    // Here the offset itself is the place in the world, not a distance from a node.
    case FollowTargetThenPosition: position = InLane(FollowOffset, FollowOffset.x); break;
    case StartTargetPosition:
    case StartTriggerPosition: position = init_position + FollowOffset; break;
    case StartTargetPositionZ:
    case StartTriggerPositionZ: position = FVector3(0, 0, init_position.z) + FollowOffset; break;
    case None: break;
    }

    // Must follow the switch, as it overrides the height that the mode has chosen.
    if (IsLaunchFlaged(ELaunchFlag::KeepBornHeight)) position.y = init_position.y;
    MoveNode();
}

FVector3 AProjectile::PlaceByOwner(bool isOnlyZ) {
    // Without a living owner the shot stays where it is and has no life left.
    if (!owner_actor || !owner_actor->IsAlive()) {
        remain_life_time = 0;
        return position;
    }

    const Transform* slot = trackTransform.Get();
    const FVector3 anchor = slot ? FVector3(slot->Position()) : owner_actor->GetPosition();
    // InLane replaces the x, so the x of the offset is handed over separately.
    return InLane((isOnlyZ ? FVector3(0, 0, anchor.z) : anchor) + FollowOffset, FollowOffset.x);
}

FVector3 AProjectile::PlaceByTarget(bool isOnlyZ) {
    constexpr FFloat LifeAfterLoss = 0.1f;

    const bool isLost = !pTargetNode || pTargetNode->IsKilled();
    if (isLost) {
        // A lost target leaves nothing to hit, so the remaining hits are dropped at once.
        remain_hit_count = 0;
        remain_life_time = LifeAfterLoss;
    }

    FVector3 place = position;
    if (isOnlyZ) {
        place = FVector3(0, 0, isLost ? position.z : pTargetNode->GetPosition().z) + FollowOffset;
    } else if (!isLost) {
        const Transform* slot = owner_bind_slot.empty() ? nullptr : pTargetNode->FindBindSlot(owner_bind_slot);
        place = (slot ? PlaceOfSlot(pTargetNode.Get(), *slot) : pTargetNode->GetPosition()) + FollowOffset;
    }
    return InLane(place, FollowOffset.x);
}

// ---- Free flight

// A track path scales `dt` by its pace.
void AProjectile::Fly(FFloat& dt) {
    FVector3 velocity;
    bool isHoming = false;

    if (projectile->type == EProjectileType::TrackPath) {
        // `velocity` stays zero on this branch, so the Move below adds no step of its own and
        // Reflect returns early.
        MoveAlongPath(dt);
    } else if (projectile->type == EProjectileType::Bounce) {
        if (delta <= 0) Fall(dt);
        velocity = Accelerate(dt);
    } else {
        velocity = Accelerate(dt) + AddedVelocity();

        const float straight = projectile->speedLerp.y;
        // Compares squares to spare the root: with a distance of 3, homing begins once the shot is
        // 3 away from its start (9 >= 9). A link of a chain homes at once.
        if (is_bound_projectile || (position - init_position).sqrMagnitude() >= straight * straight) track_begin = true;
        isHoming = UpdateTrackPosition();
        if (isHoming) Steer(velocity, dt);

        // Below a speed of 0.1 (0.01 squared) the velocity gives no reliable heading, so the
        // launch direction is used.
        direction = velocity.sqrMagnitude() > 0.01f ? velocity.normalized() : init_direction;
    }

    Move(velocity * dt, !isHoming); // a homing shot steers to its lane instead
    Reflect(velocity, dt);
}

// Returns the velocity of this step. Only that is capped: `speed` keeps growing.
FVector3 AProjectile::Accelerate(FFloat dt) {
    if (delta > 0) return {};

    speed += acceleration * dt;
    // The cap works on each axis and only upwards: under a cap of 10, a speed of 12 moves at 10,
    // but -20 stays -20.
    return FVector3::Each(
        [&](auto axis) { return maxSpeed.*axis > 0 ? FMath::Min(speed.*axis, maxSpeed.*axis) : speed.*axis; });
}

void AProjectile::Fall(FFloat dt) {
    speed.y -= dt * CommonUtility::GTRAVITY_VALUE;
    // Only a falling shot bounces, so the upward speed set below is not turned round again while
    // the ground is still near. With a share of 0.5, a fall of -6 becomes a rise of 3, and x and z
    // are halved too.
    if (speed.y >= 0 || !IsTerrainBelow()) return;

    if (m_nBounceTypeBounceCount > 0) --m_nBounceTypeBounceCount;
    speed = FVector3(speed.x, -speed.y, speed.z) * FFloat(projectile->speedLerp.y);
}

// What the running team, the game and the owner's buffs add.
FVector3 AProjectile::AddedVelocity() const {
    FVector3 added;
    if (!has_speed) return added;

    // A waiting shot counts the run speed even if its row does not ask for it. Move ignores the
    // step during the delay, so this does not carry the shot.
    if (delta > 0 || projectile->externLogicSpeed) added.z = GetGameModule()->GetCurrentRunSpeed().z;
    if (delta <= 0) added += extern_speed;
    if (const auto* actor = As<Actor>(owner_actor))
        added += direction * actor->GetActorParameter()->GetBuffAttr(EBuffAttrType::ProjectileSpeedAdd, 0);
    return added;
}

bool AProjectile::UpdateTrackPosition() {
    if (!projectile || (!ProjectileData::IsTrack(projectile->type) && !is_bound_projectile)) return false;
    const Transform* slot = trackTransform.Get();

    if (projectile->type == EProjectileType::TrackPoint) {
        targetPosition = trackPoint;
        if (slot) targetPosition.z = PlaceOfSlot(pTargetNode.Get(), *slot).z;
        else if (pTargetNode) targetPosition.z = pTargetNode->GetPosition().z;
        targetPosition += FVector3(projectile->track_target_offset) + trackOffset;
    } else if (pTargetNode && pTargetNode->IsAlive()) {
        targetPosition = slot ? PlaceOfSlot(pTargetNode.Get(), *slot, projectile->track_target_offset) + trackOffset
                              : pTargetNode->GetPosition();
    }
    return true;
}

// Bends this step's velocity towards the target, the more the older the projectile is.
void AProjectile::Steer(FVector3& velocity, FFloat dt) {
    targetPosition = InLane(targetPosition);
    const FVector3 way = targetPosition - position, toTarget = way.normalized();
    // A normalized way has a length of 1 unless it is practically zero, so this catches a shot
    // that already stands on its target.
    if (toTarget.sqrMagnitude() <= 0.1f) return Arrive(dt);
    if (!track_begin || delta > 0) return;

    const FVector3 straight = toTarget * velocity.magnitude();
    if (life_time > 0) {
        const float strength = projectile->speedLerp.x;
        // Grows from 0 at launch to 1 at the end of the life: with 0.5 of 2 seconds left it is
        // 0.75, and a strength of 0.5 makes that 0.375. After arrival it counts as 1.
        const FFloat age = track_end ? FFloat::one : 1 - FMath::Clamp01(remain_life_time / life_time);
        if (way.z <= 0) trackSpeedLerp += dt * 10;
        velocity = FVector3::Lerp(velocity, straight, strength > 0 ? age * FFloat(strength) : age);
    } else {
        velocity = straight;
    }

    // The shot arrives within 1 unit, or within one step if that is longer, so a fast one does not
    // overshoot: at a speed of 90, a step of 1/30 reaches 3 units.
    if (way.sqrMagnitude() <= FMath::Max(velocity.sqrMagnitude() * dt * dt, 1)) Arrive(dt);
}

// It lives for this step and the next. However short the steps are, the manager must not find it spent before the hit
// pass has seen it.
void AProjectile::Arrive(FFloat dt) {
    // The flag keeps later steps near the target from extending the life again.
    if (track_end || dt <= 0) return;

    track_end = true;
    // InnerUpdate takes `dt` off in this same step. With 0.03 the life is 0.06 and 0.03 remains;
    // with 0.004 the remainder is still just above LeastLife.
    remain_life_time = dt + FMath::Max(dt, LeastLife + FFloat::EPSILON);
}

void AProjectile::Move(const FVector3& step, bool keepsLane) {
    FVector3 place;
    if (delta <= 0) {
        place = position + step;
    } else if (!owner_actor) {
        place = position; // where its owner has left it
    } else if (const Transform* slot = owner_bind_slot.empty() ? nullptr : owner_actor->FindBindSlot(owner_bind_slot)) {
        // `position` is set as well, so `last_position` below starts at the slot and the owner's
        // own movement is not swept for hits.
        place = position = PointAtSlot(*owner_actor, *slot, Vector3(start_bind_offset));
    } else {
        place = owner_actor->GetPosition() + launch_offset;
    }

    last_position = position;
    position = keepsLane ? InLane(place, FollowOffset.x) : place;
    MoveNode();
}

// Looks one step ahead.
void AProjectile::Reflect(const FVector3& velocity, FFloat dt) {
    if (remain_bound_count <= 0 || !projectile->IsBoundFlaged(EBoundFlag::PhysicReflectBound)) return;

    const FFloat pace = velocity.magnitude();
    RaycastHit hit;
    if (pace * dt <= 0 || !ATerrainManager::Raycast(GetGameModule(), position, direction, dt * pace, hit)) return;

    // The whole pace of the step, with the added speeds in it, goes into `speed`. The node is not
    // moved here; it leaves along the new course in the next step.
    speed = engine::Reflect(Normalize(hit.point - Vector3(position)), hit.normal) * pace.ToFloat();
    --remain_bound_count;
}

}
