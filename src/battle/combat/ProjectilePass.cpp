/*
 * Tests the running projectiles in three stages per call of Run: direct hits, shots that cancel
 * other shots, and explosions. The first stage fills the lists of the other two, so it has to come
 * first. For direct hits and explosions, the nodes around a shot become candidates, touches become
 * entries of m_vHits, DealHits turns these into the records of m_vAttacks, and the manager is told
 * the outcome. These lists are shared by all shots, so they must be emptied before each test.
 */
#include "battle/combat/ProjectilePass.h"

#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "actor/AttackFrameUtil.h"
#include "actor/ConfigUtil.h"
#include "battle/combat/actors/AObsElement.h"
#include "battle/combat/BattleDamager.h"
#include "core/Variables.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/projectile/ProjectileManager.h"
#include "world/terrain/ATerrainManager.h"
#include "world/World.h"

namespace morvane {

void ProjectilePass::Run(AFrameworkModule& game, ProjectileManager& manager) {
    m_pGame = &game;
    m_pManager = &manager;
    for (Shots* shots : {&m_vShots, &m_vCounteractProjectiles, &m_vRangeExplodeProjectiles}) shots->clear();

    // What the hits launch is tested from the next frame on.
    for (const auto& [id, shot] : manager.GetRunningProjectile()) m_vShots.push_back(shot);
    ForEachShot(m_vShots, [this](AProjectile& shot) { Test(shot); });
    ForEachShot(m_vCounteractProjectiles, [this](AProjectile& shot) { Counteract(shot); });
    ForEachShot(m_vRangeExplodeProjectiles, [this](AProjectile& shot) { Explode(shot); });
}

// Skips the shots that have been stopped meanwhile.
template<class Visit> void ProjectilePass::ForEachShot(const Shots& shots, Visit visit) {
    // The data is checked when the shot's turn comes, not when the list is built, because the hits
    // of an earlier shot can end a later one. The guard is set around each shot, so an exception
    // in one does not keep the others from their turn.
    for (const Ref<AProjectile>& shot : shots)
        if (shot && shot->projectile) log::Guard(shot->Type().name, [&] { visit(*shot); });
}

// Before each test, in case an exception has ended the one before.
void ProjectilePass::EmptyHits() {
    m_vHits.Clear();
    m_vAttacks.clear();
}

// ---- Direct hits

void ProjectilePass::Test(AProjectile& shot) {
    // Left out are shots that stand still, still wait for their start or next hit step, or have no
    // hits left.
    if (shot.is_still || shot.delta > 0 || shot.hit_step_delta > 0.01f || shot.remain_hit_count < 1) return;
    const ProjectileData& row = *shot.projectile;

    // Set while actors are tested, so it must not carry over from the shot before.
    m_bIsBlocked = false;
    EmptyHits();
    FindCandidates(shot);
    for (AWorldNode* node : m_vCandidates) {
        const int hitCount = static_cast<int>(m_vHits.Count());
        // With 5 hits left and 2 allowed per frame, the loop stops after 2. The data is checked
        // again because testing a candidate may have ended the shot.
        if (!shot.projectile || hitCount >= std::min(shot.remain_hit_count, shot.max_oneframe_hit)) break;
        TestCandidate(shot, *node);
    }

    // The scene is tested only if no node was hit, because HitsScene moves the shot to the point
    // of contact.
    const bool hitsScene = m_vHits.IsEmpty() && shot.CanSceneTest() && HitsScene(shot);
    if (hitsScene || !m_vHits.IsEmpty()) {
        // The explosion is only queued here and runs after all direct hits and counteractions.
        if (row.explode_range > 0.01f) m_vRangeExplodeProjectiles.push_back(&shot);

        DealHits(shot);
        // A block uses up all hits that are left, while an ordinary frame costs one, however many
        // targets it struck.
        const int usedHits = m_bIsBlocked ? shot.remain_hit_count : 1;
        m_pManager->DoProjectileHit(&shot, shot.owner_actor.Get(), 0, m_vAttacks, false, hitsScene, usedHits, false);
    }

    if (row.counteract && shot.owner_actor && !shot.IsCanLogic()) m_vCounteractProjectiles.push_back(&shot);
}

static constexpr FFloat LargestBody = 4; // how far the middle of a body may be from where it is touched

void ProjectilePass::FindNeighbours(const AProjectile& shot, FFloat range) {
    m_vCandidates.clear();
    if (World* world = shot.GetWorld()) world->CalcTargets(&shot, range, m_vCandidates);
}

void ProjectilePass::FindCandidates(AProjectile& shot) {
    constexpr int LeastRange = 5;
    constexpr FFloat RangePerSize = 1.5f;
    const ProjectileData& row = *shot.projectile;
    const bool isTracking = ProjectileData::IsTrack(row.type);
    // A shot that tracks a point has no node to home in on, so it is treated as having no target.
    AWorldNode* target = isTracking && row.type != EProjectileType::TrackPoint ? shot.pTargetNode.Get() : nullptr;

    m_vCandidates.clear();
    // A shot that has reached its target strikes it directly, without a search. If an obstacle
    // withstands it, the search below still runs.
    if (target && shot.track_end && target->IsCanLogic() && !shot.IsHited(target->GetInstanceID(), false) &&
        HitTrackedTarget(shot, *target))
        return;

    if (!isTracking || !row.IsLaunchFlaged(ELaunchFlag::TrackIngoreOtherCollision)) {
        const FFloat way = (shot.position - shot.last_position).magnitude();
        const int range = std::max(LeastRange, (shot.GetBounds().GetBoundSize() * RangePerSize).ToInt());
        // The range covers the way since the last position, so a fast shot does not jump over a
        // body: 12 units of way search 16 units around. A slow, small shot still searches at least
        // 5.
        FindNeighbours(shot, FMath::Max(range, way + LargestBody));
    } else if (target) {
        // A shot that ignores other collisions has its target as the only candidate, or none at
        // all without a target.
        m_vCandidates.push_back(target);
    }
}

static bool Withstands(const AObsElement& obstacle) {
    // Both counters must be left, so an obstacle gives way as soon as either is zero.
    return obstacle.nCollisionCnt != 0 && obstacle.nElementCollisionCnt != 0;
}

// Ends a shot that has arrived. Returns false if its target is an obstacle that withstands it.
bool ProjectilePass::HitTrackedTarget(AProjectile& shot, AWorldNode& target) {
    shot.remain_life_time = 0;
    // A target that cannot be hit still ends the search, so the arrived shot does not strike a
    // bystander instead.
    if (!shot.CanHit(&target)) return true;

    auto* obstacle = As<AObsElement>(&target);
    if (obstacle) {
        if (shot.BeginContact(*obstacle)) obstacle->HitCollision(shot.GetElementFlags());
        // The counters are read after HitCollision, so this contact can be the one that breaks the
        // obstacle.
        if (Withstands(*obstacle)) return false;
    }

    AddHit(shot, target, target.GetStateParam(), shot.track_frame_id, true);
    if (obstacle) obstacle->SetKilled(true);
    return true;
}

static bool TouchesBounds(AProjectile& shot, AWorldNode& node) {
    return shot.IsIntersecition(node.GetMatrix(), node.GetBounds().GetCenter(false), node.GetBounds().GetHalf());
}

void ProjectilePass::TestCandidate(AProjectile& shot, AWorldNode& node) {
    // Other projectiles are not hit here; Counteract deals with them.
    if (node.GetActorType() == EActorType::Projectile || !shot.CanHit(&node)) return;

    // A shot for friends leaves from inside its shooter.
    if (shot.has_speed && &node == shot.owner_actor.Get() && &node != shot.pTargetNode.Get()) return;
    // A penetrating shot flies on through its targets and would otherwise strike the same one
    // again in the next frame.
    if (shot.projectile->penetrable && shot.IsHited(node.GetInstanceID(), false)) return;
    if (shot.is_bound_projectile && shot.IsHited(node.GetInstanceID(), true)) return;

    const bool aimsAtPart = shot.track_body_part != NoHitId;
    // For actors, the volumes of the running action state decide instead of the bounds. The call
    // adds its hits to m_vHits itself and reports a block through the last argument.
    if (auto* actor = As<Actor>(&node))
        return AttackFrameUtil::CU_ProjectileAttackFrameInsector(&shot, actor, actor->GetCurrentRuningActionState(),
            aimsAtPart ? EVolumeType::PartTarget : EVolumeType::Target, m_vHits, m_bIsBlocked);
    // Only actors have parts, so a shot aimed at one passes obstacles and other nodes.
    if (aimsAtPart) return;

    if (auto* obstacle = As<AObsElement>(&node)) TestObstacle(shot, *obstacle);
    else if (TouchesBounds(shot, node)) AddHit(shot, node, nullptr, NoHitId, false);
}

void ProjectilePass::TestObstacle(AProjectile& shot, AObsElement& obstacle) {
    constexpr uint16_t OnlyBombBoxes = 4;
    if (obstacle.IsInFilter(ConfigUtil::GetObstacleFilter(shot.GetActorType()))) return;
    if (shot.target_attack_type_filer & OnlyBombBoxes && obstacle.GetObstacleType() != EObstacleType::BombBox) return;
    // The order matters: BeginContact is asked only once the bounds really touch, so a near miss
    // does not begin a contact.
    if (!TouchesBounds(shot, obstacle) || !shot.BeginContact(obstacle)) return;

    obstacle.HitCollision(shot.GetElementFlags());
    if (Withstands(obstacle)) return;

    // One that is only worn out, while its element still holds, breaks without a hit.
    if (obstacle.nCollisionCnt != 0 || obstacle.nElementCollisionCnt <= 0)
        AddHit(shot, obstacle, nullptr, shot.track_frame_id, false);
    // The obstacle is removed here whether or not a hit was recorded for it.
    obstacle.SetKilled(true);
}

// The targets that a shot has hit before, for the records that it makes now.
static int EarlierTargets(const AProjectile& shot) { return shot.GetTargetHitCount() + shot.is_bound_projectile; }

void ProjectilePass::AddHit(
    AProjectile& shot, AWorldNode& node, StateParam* targetParam, uint32_t frameID, bool isTracked) {
    constexpr float RehitDelay = 0.1f;
    HitFrameActor hit(shot.GetDamageID(), &node, shot.GetFrameHitPosition(isTracked ? nullptr : &node), shot.direction,
        shot.GetClassify(), shot.state_param.Get(), targetParam, NoHitId, frameID);
    shot.CompleteHit(hit);
    // Must be set before the hit joins the list, so it counts only those ahead of it: 2 earlier
    // targets and 1 hit in this frame give 3.
    hit.attacker_target_count = EarlierTargets(shot) + static_cast<int>(m_vHits.Count());

    m_vHits.Add(std::move(hit));
    shot.RecodeHit(node.GetInstanceID(), RehitDelay);
}

// Moves the shot to where it has met the ground.
bool ProjectilePass::HitsScene(AProjectile& shot) const {
    constexpr float Reach = 0.1f;
    FVector3 point, normal;
    // The terrain is tried first, and the physics test from the last position runs only if that
    // finds nothing. Either one fills in the point.
    if (!ATerrainManager::IsTerrainBelowProj(m_pGame, shot.position, point) &&
        !ATerrainManager::IsPhysicHit(m_pGame, shot.last_position, shot.GetUp(), point, normal, Reach))
        return false;

    // The explosion measures its distances from this position, so it starts at the point of
    // contact.
    shot.position = point;
    shot.SetPosition(point);
    return true;
}

// Turns the hits into attack records, and deals them.
void ProjectilePass::DealHits(AProjectile& shot) {
    AttackFrameUtil::CU_BuildAttackDataArray(shot.owner_actor.Get(), m_vHits, m_vAttacks, 1);
    // The hits are no longer needed once the records are built. The records stay, because the
    // caller passes them on to the manager.
    m_vHits.Clear();

    int index = 0;
    for (ActorAttackData& attack : m_vAttacks) {
        // Records without a target take no number: of three records whose second has none, the
        // others get 1 and 2.
        if (!attack.target_ptr) continue;

        attack.attacker_parent_ptr = &shot;
        attack.frame_attack_index = ++index;
        // Each record has its own guard, so a failure in one hit does not keep the remaining
        // targets from theirs.
        log::Guard(m_Damager.Type().name, [&] {
            const int dealt = m_Damager.DoActorDamage(attack, PostAll);
            shot.total_damage = WrapAdd(shot.total_damage, dealt);
        });
    }
}

// ---- Counteraction

// Cancels the first hostile shot that it touches.
void ProjectilePass::Counteract(AProjectile& shot) {
    for (const auto& [id, other] : m_pManager->GetRunningProjectile()) {
        if (!other || other.Get() == &shot || !other->projectile || !other->owner_actor) continue;
        // Shots that are used up or at the end of their life are not worth a counteraction.
        if (other->remain_hit_count < 1 || other->remain_life_time <= 0) continue;
        if (!shot.CanAttackGroup(other->GetAttackGroup())) continue;

        // The box comes from the data of the other shot and is placed by that shot's matrix.
        const WorldBoundBox box(other->projectile->aabb_min, other->projectile->aabb_max);
        if (shot.IsIntersecition(other->GetMatrix(), box.GetCenter(false), box.GetHalf()))
            return m_pManager->DoProjectileCounteract(other.Get());
    }
}

// ---- Explosions

void ProjectilePass::Explode(AProjectile& shot) {
    EmptyHits();
    // The search has to reach beyond the blast, because the middle of a large body may lie outside
    // while its edge is within: a range of 6 searches 10.
    FindNeighbours(shot, shot.projectile->explode_range + LargestBody);
    // Actors that the shot has already hit directly are left out, so they do not suffer the
    // explosion as well.
    for (AWorldNode* node : m_vCandidates)
        if (auto* actor = As<Actor>(node); actor && shot.CanHit(actor) && !shot.IsHited(actor->GetInstanceID(), false))
            TestExplosion(shot, *actor);

    // Runs even if nobody was caught, because the manager must still be told about the explosion,
    // which uses up all remaining hits.
    DealHits(shot);
    m_pManager->DoProjectileHit(
        &shot, shot.owner_actor.Get(), 0, m_vAttacks, false, false, shot.remain_hit_count, true);
}

// Returns where the explosion touches the actor's Target volumes or, if it has none, its bounds.
static std::optional<FVector3> FindBlastPoint(const AProjectile& shot, const Actor& actor) {
    const ProjectileData& row = *shot.projectile;
    auto reaches = [&](const FVector3& min, const FVector3& max) {
        // Clamping the centre of the blast to the box gives the nearest point of the box. For a
        // side from -1 to 1 and a blast at 3, that is 1; the squared distance of 4 is within a
        // range of 2.5, whose square is 6.25. A centre inside the box has distance 0.
        const FVector3 nearest = FVector3::Max(min, FVector3::Min(shot.position, max));
        return (nearest - shot.position).sqrMagnitude() <= FFloat(row.explode_range) * row.explode_range;
    };

    const ActionState* state = actor.GetCurrentRuningActionState();
    const BoundFrame* frame = state ? state->GetFirstFrameByType(EVolumeType::Target) : nullptr;
    // The bounds stand in only if there is no Target frame. An actor whose Target volumes are out
    // of reach is missed even if its bounds are not.
    if (!frame) {
        const FVector3 center = actor.GetBounds().GetCenter(true), half = actor.GetBounds().GetHalf();
        if (reaches(center - half, center + half)) return shot.GetFrameExplodePosition(&actor);
        return std::nullopt;
    }

    const Transform* slot = frame->bind_slot().empty() ? nullptr : actor.FindBindSlot(frame->bind_slot());
    // The volumes are relative to the slot they are bound to, or to the actor's position if no
    // slot is named or found.
    const FVector3 origin = slot ? actor.PlaceOf(*slot) : actor.GetPosition();
    // The first volume within reach decides, so an actor gets one hit however many of its volumes
    // are touched.
    for (const StateFrame::Volume* volume : *frame->GetVolumeArrayByType(EVolumeType::Target))
        if (reaches(origin + volume->min, origin + volume->max)) return origin + row.explode_effect_offset;
    return std::nullopt;
}

void ProjectilePass::TestExplosion(AProjectile& shot, Actor& actor) {
    const std::optional<FVector3> point = FindBlastPoint(shot, actor);
    if (!point) return;

    HitFrameActor hit(shot.GetExplodeDamageID(), &actor, *point, shot.direction, shot.GetClassify(),
        shot.state_param.Get(), actor.GetStateParam(), NoHitId, NoHitId);
    shot.CompleteHit(hit);
    // Unlike in AddHit, the hits already in the list are not added, so all victims of one
    // explosion get the same count.
    hit.attacker_target_count = EarlierTargets(shot);

    Variable1 squaredDistance;
    // The distance is handed on squared and is measured to the returned point, which may include
    // the effect offset, so it can exceed the square of the range.
    squaredDistance.floatVal = (*point - shot.position).sqrMagnitude().ToFloat();
    hit.hitType = EHitType::Explode;
    hit.hit_type_user_data = squaredDistance;
    m_vHits.Add(std::move(hit));
}

}
