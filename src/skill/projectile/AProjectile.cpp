/*
 * Prepares a projectile for each launch and clears up after it. SetData copies the data row and
 * the launch arguments into the fields; InitEffect, SetSpeed, SetBoundSpeed, SetTrack and
 * TestFinalDropPos then build on the row it has stored. Movement is kept in fields such as
 * position, direction and speed, and MoveNode copies the place and direction to the world node. A
 * projectile ends by having its remaining life time set to 0 or by being stopped through its
 * manager.
 */
#include "skill/projectile/AProjectile.h"

#include "actor/Actor.h"
#include "framework/instance/AParticleController.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/projectile/ProjectileManager.h"

// The lifetime of an AProjectile and its launch.

namespace morvane {

REGISTER(AProjectile)

// ---- Life

void AProjectile::Reset() {
    // Goes first, while owner_actor still names the node that holds the callback.
    if (owner_actor) owner_actor->UnRegisterChangeLayerCallback(this);
    static_cast<ProjectileState&>(*this) = {};

    for (std::string* text : {&owner_bind_slot, &launch_effect, &launch_sound, &hit_target_effect, &hit_target_sound})
        text->clear();
    trackTransform.Set(nullptr);
    vHoldHoles.clear();
    m_on_hit_actors.clear();
    bounded_list.clear();
    m_vContacts.clear();
    m_vTrackKeyframes.clear();

    // Otherwise each pooled projectile would allocate in the middle of a fight, at its first hit or bounce.
    constexpr size_t UsualTargets = 4;
    // Clearing a vector keeps its capacity, so these calls cost nothing once a projectile has been
    // used.
    m_on_hit_actors.reserve(UsualTargets);
    bounded_list.reserve(UsualTargets);
    m_vContacts.reserve(UsualTargets);
}

void AProjectile::OnInnerSpawnObject() {
    auto* effect = As<AParticleController>(GetObjectAble());
    if (!effect) return;

    // While delta is above 0 the effect stays paused and emits no trail.
    effect->EnableTrailEmitting(delta <= 0);
    effect->SetOwner(this);
    if (delta > 0) effect->Pause();
    else effect->Resume();
}

void AProjectile::OnFlagDirty(EWorldNodeFlag flag, bool bSet) {
    constexpr float KeptSeconds = 5;
    if (flag == EWorldNodeFlag::Visible) m_Transform.bDirtyPos = true; // a hidden effect is parked far away
    if (flag != EWorldNodeFlag::Killed && flag != EWorldNodeFlag::Destroy) return;

    // Only setting the flag ends the life; clearing it does not bring the time back.
    if (bSet) remain_life_time = 0;
    if (!IsLaunchFlaged(ELaunchFlag::DieKeep)) return;
    // The effect is detached so that it can outlive the node, for instance to let a trail fade
    // out.
    if (AInstanceAble* effect = DetachObjectAble()) effect->DelayDestroy(KeptSeconds, 2);
}

// The world frees a destroyed node before the manager's update can find it.
void AProjectile::OnLeaveWorld() {
    if (m_pManager) m_pManager->StopProjectile(this, true);
}

void AProjectile::OnDestroy() {
    // The owner may live on and would otherwise call back into a destroyed projectile.
    if (owner_actor) owner_actor->UnRegisterChangeLayerCallback(this);
    vHoldHoles.clear();
    remain_life_time = 0;
}

// ---- Launch

void AProjectile::SetData(const ProjectileData* pData, AWorldNode* pOwnerActor, AWorldNode* pTarget,
    const FVector3& vPosition, FVector3 vDirection, FFloat damagePower, uint32_t trackFrameId, uint32_t trackBodyId) {
    constexpr uint8_t NoGroup = 255;
    if (!pData) return;
    const ProjectileData& row = *pData;

    // Stored before anything else is derived, because LaunchDirection reads the row through this
    // pointer without a null test.
    projectile = pData;
    launch_flag = row.launch_flag;
    owner_actor = pOwnerActor;
    SetAttackGroup(pOwnerActor ? pOwnerActor->GetAttackGroup() : NoGroup);
    if (pOwnerActor) pOwnerActor->RegisterChangeLayerCallback(this);

    life_time = remain_life_time = row.life_time;
    running_time = hit_step_delta = 0;
    waring_duration = row.waring_duration;
    if (!row.bImmedate && row.fEventStepGap > 0) fEventStepDetla = row.fEventStepGap;

    target_attack_type_filer = row.attack_type_filer;
    // A row with 0 or less still allows one hit in a frame.
    max_oneframe_hit = std::max<int>(row.max_oneframe_hit, 1);
    remain_hit_count = row.hit_count;
    damage_power = damagePower;
    damage_id = row.damage;
    damage_id_offset = 0;
    is_bound_projectile = false;
    bound_start_actor = nullptr;
    remain_bound_count = row.bound_count;

    pTargetNode = pTarget;
    // With speedLerp.y at 0 or below, tracking is on from the start.
    track_begin = row.speedLerp.y <= 0;
    track_end = false;
    track_frame_id = trackFrameId;
    track_body_part = trackBodyId;
    targetPosRode = AFrameworkModule::NoRode;
    m_vTrackKeyframes.clear();

    init_position = last_position = position = vPosition;
    // Without an owner there is nothing to be relative to, so the offset is zero.
    launch_offset = pOwnerActor ? vPosition - pOwnerActor->GetPosition() : FVector3();
    // The speed is zero from here on, so SetSpeed or SetBoundSpeed has to come after SetData.
    targetPosition = speed = extern_speed = acceleration = {};
    init_direction = LaunchDirection(vDirection);
    // init_direction keeps the length it was given, while direction has length 1.
    direction = init_direction.normalized();
    selfRotate = Draw(row.minRotate, row.maxRotate);
    // The meaning of speedLerp depends on the type: x is a number of bounces here, the lower end
    // of a random speed range for TrackPath, and trackSpeedLerp for types that track.
    m_nBounceTypeBounceCount = row.type == EProjectileType::Bounce ? ToInteger<int32_t>(row.speedLerp.x) : 0;

    // A link of a chain is tested for hits before its first step, so the node cannot wait for that to be placed.
    m_BoundBox.Set(row.aabb_min, row.aabb_max);
    SetScale(FVector3::one * FFloat(row.scale));
    // The node is placed before OnCreated, so whatever that runs sees the launch position.
    MoveNode();
    OnCreated();
}

void AProjectile::InitEffect(bool bBound) {
    if (!projectile) return;
    const ProjectileData& row = *projectile;

    // The values for a bounce overwrite the fields even where they are empty; the row's ordinary
    // ones then fill the gaps. With a bound_effectSpeed of 0 and an effectSpeed of 1.5, the result
    // is 1.5.
    if (bBound) {
        launch_effect = row.bound_effect;
        launch_effect_speed = row.bound_effectSpeed;
        launch_sound = row.bound_sound_launch;
        launch_sound_id = row.bound_sound_launch_id;
        hit_target_effect = row.bound_hit_effect;
        hit_target_sound = row.bound_hit_sound;
        hit_target_sound_id = row.bound_hit_sound_id;
    }

    // Without bBound, anything that was set before this call wins over the row.
    if (launch_effect.empty()) launch_effect = row.effect;
    if (launch_effect_speed <= 0) launch_effect_speed = row.effectSpeed;
    if (launch_sound.empty()) launch_sound = row.sound_launch;
    if (launch_sound_id == 0) launch_sound_id = row.sound_launch_id;
    if (hit_target_effect.empty()) hit_target_effect = row.target_effect_hit;
    if (hit_target_sound.empty()) hit_target_sound = row.sound_hit;
    if (hit_target_sound_id == 0) hit_target_sound_id = row.sound_hit_id;
}

static FVector3 InLaunchFrame(const FVector3& forward, const Vector3& v) {
    // z runs along forward, y along the world's up and x along their cross product. With forward
    // (0, 0, 1) and up (0, 1, 0) that product is (-1, 0, 0), so (2, 1, 10) becomes (-2, 1, 10).
    // Forward is not normalized here, so its length scales the z part.
    return forward * FFloat(v.z) + FVector3::up * FFloat(v.y) + FVector3::Cross(forward, FVector3::up) * FFloat(v.x);
}

static Vector3 EntryOrZero(const std::vector<Vector3>& list, int index) {
    // The lists may be shorter than speedLows. A missing acceleration means none, and a missing
    // maximum means no cap. The index must not be negative.
    return index < std::ssize(list) ? list[index] : Vector3();
}

// The limit applies to the squared length: a speed of 0.3 gives 0.09 and counts as standing still,
// 0.4 gives 0.16 and moves.
static bool CountsAsMoving(const FVector3& speed) { return speed.sqrMagnitude() > 0.1f; }

void AProjectile::SetSpeed(const FVector3&, FVector3 vDirection, int index) {
    if (!projectile) return;
    const ProjectileData& row = *projectile;
    if (row.type == EProjectileType::Trap) return StayPut(vDirection);

    if (row.type == EProjectileType::TrackPath) {
        // Only x is set, as a plain number and not as a vector along the direction.
        speed.x = Draw(row.speedLerp.x, row.speedLerp.y);
    } else if (index >= 0 && index < std::ssize(row.speedLows)) {
        // An index outside speedLows skips this branch and leaves the speed as it was, which is
        // zero right after SetData.
        const Vector3& low = row.speedLows[index];
        vDirection = LaunchDirection(vDirection);
        // Without an upper bound the low speed is taken as it is, and no random number is drawn.
        SetVelocity(vDirection, index < std::ssize(row.speedUppers) ? Draw(low, row.speedUppers[index]) : low);
        acceleration = InLaunchFrame(vDirection, EntryOrZero(row.accelerations, index));
        maxSpeed = EntryOrZero(row.speedMaxs, index);
    }
    has_speed = CountsAsMoving(speed);
}

void AProjectile::SetBoundSpeed(const FVector3& vPosition, const FVector3& vDirection, int index) {
    if (!projectile) return;
    const ProjectileData& row = *projectile;
    // A row without a speed for bounces uses its launch speed again, with the given index.
    if (SquaredLength(row.bound_speed) <= 0) return SetSpeed(vPosition, vDirection, index);
    if (row.type == EProjectileType::Trap) return StayPut(vDirection);

    if (row.type == EProjectileType::TrackPath) {
        speed = vDirection.normalized() * FFloat(Draw(row.speedLerp.x, row.speedLerp.y));
    } else {
        SetVelocity(vDirection, row.bound_speed);
        // After a bounce the velocity starts without acceleration or caps, so those of the launch
        // must not carry over.
        acceleration = maxSpeed = {};
    }
    has_speed = CountsAsMoving(speed);
}

void AProjectile::SetVelocity(const FVector3& vDirection, const Vector3& velocity) {
    speed = InLaunchFrame(vDirection, velocity);
    init_direction = direction = vDirection;
}

void AProjectile::StayPut(const FVector3& vDirection) {
    init_direction = vDirection;
    direction = vDirection.normalized();
    // The speed keeps its value; this flag alone marks the projectile as not moving.
    has_speed = false;
}

void AProjectile::SetTrack(Transform* pTrackSlot, const FVector3& offset) {
    // Other types skip the slot and the offset, but still update their track position below.
    if (projectile && ProjectileData::IsTrack(projectile->type)) {
        trackTransform.Set(pTrackSlot);
        trackOffset = offset;
        trackSpeedLerp = projectile->speedLerp.x;
        // A slot is preferred to the target's own position. With neither, trackPoint keeps its
        // last value.
        if (pTrackSlot) trackPoint = PlaceOfSlot(pTargetNode.Get(), *pTrackSlot);
        else if (pTargetNode) trackPoint = pTargetNode->GetPosition();
    }
    UpdateTrackPosition();
}

bool AProjectile::TestFinalDropPos() {
    constexpr int MaxSteps = 10;

    has_drop_point = false;
    final_drop_pos = {};
    if (!projectile || projectile->type != EProjectileType::Projectile || projectile->waring_effect.empty())
        return false;
    if (!(projectile->life_time > 0 && projectile->waring_duration > 0)) return false;
    if (acceleration.y > 0.01f) return true;

    const float life = projectile->life_time;
    // The flight is sampled about ten times, but never more finely than one frame. With frames of
    // 0.05, a life of 3 gives steps of 0.3 and a life of 0.4 gives steps of 0.05.
    const float step = std::max(AFrameworkBase::GetRealFrame(GetGameModule()).ToFloat(), life / MaxSteps);
    const Vector3 start(position), gain = Vector3(acceleration) * step, caps(maxSpeed);
    // A cap limits positive values only: a cap of 8 turns 12 into 8 and leaves -12, so a fall is
    // not slowed. A cap of 0 means none.
    auto capped = [](float value, float cap) { return cap > 0 ? std::min(value, cap) : value; };

    Vector3 point = start, velocity(speed);
    for (int i = 0; i <= MaxSteps && static_cast<float>(i) * step <= life && !has_drop_point; ++i) {
        velocity += gain;
        velocity = {capped(velocity.x, caps.x), capped(velocity.y, caps.y), capped(velocity.z, caps.z)};
        point += velocity * step;
        // The ground is at height 0. The first sample below it is taken as it is, so the point may
        // lie somewhat under the ground.
        has_drop_point = point.y < 0;
    }

    // Stored relative to the start, not as a world position.
    if (has_drop_point) final_drop_pos = point - start;
    return has_drop_point;
}

// ---- Helpers

FVector3 AProjectile::LaunchDirection(const FVector3& vDirection) const {
    // Without the flag the direction snaps to the z axis: (0.6, 0, -0.8) becomes back, and a z of
    // 0 becomes forward.
    if (projectile->IsLaunchFlaged(ELaunchFlag::DirectionLuanch)) return vDirection;
    return vDirection.z < 0 ? FVector3::back : FVector3::forward;
}

float AProjectile::Draw(float min, float max) const {
    AFrameworkModule* framework = GetGameModule();
    // Without a framework the lower bound is used, so the result is not random.
    return framework ? framework->GetRamdom(min, max) : min;
}

Vector3 AProjectile::Draw(const Vector3& min, const Vector3& max) const {
    return {Draw(min.x, max.x), Draw(min.y, max.y),
        Draw(min.z, max.z)}; // a braced list evaluates, and so draws its random numbers, from left to right
}

void AProjectile::MoveNode() {
    SetPosition(position);
    SetDirection(direction);
}

FVector3 AProjectile::InLane(FVector3 point, FFloat offsetX) const {
    AFrameworkModule* framework = targetPosRode != AFrameworkModule::NoRode ? GetGameModule() : nullptr;
    FFloat laneX;
    // Replaces x instead of adding to it: a lane at 4 with an offset of 0.5 gives 4.5. Without a
    // lane, or if it has no position, the point comes back unchanged.
    if (framework && framework->RodeToPosX(targetPosRode, laneX)) point.x = laneX + offsetX;
    return point;
}

FVector3 AProjectile::PlaceOfSlot(const AWorldNode* node, const Transform& slot, const Vector3& offset) {
    const FVector3 place = slot.Position() + offset;
    const auto* actor = As<Actor>(node);
    // For an actor, the position of the slot's transform cancels out and PlaceOf takes its place,
    // while the offset is kept.
    return actor ? place + actor->PlaceOf(slot) - FVector3(slot.Position()) : place;
}

FVector3 AProjectile::PointAtSlot(const AWorldNode& owner, const Transform& slot, const Vector3& offset) {
    // Here the offset follows the slot's own axes and turns with it, whereas PlaceOfSlot adds its
    // offset along the world's axes.
    return PlaceOfSlot(&owner, slot) + FVector3(slot.Forward() * offset.z) + FVector3(slot.Right() * offset.x) +
        FVector3(slot.Up() * offset.y);
}

}
