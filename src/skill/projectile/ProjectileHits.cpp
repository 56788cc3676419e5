/*
 * Answers the questions of the damage pass about a projectile: whether it may hit a node, whether
 * it touches it, what the hit deals and where it shows. The answers combine the projectile's row,
 * its launch state and its own records. Hits are recorded by instance id with a time, and CanHit
 * does not look at the pause between hits; that takes IsHited with `bCheckTime`. Contacts and the
 * nodes of a bounce chain are kept in separate lists of ids.
 */
#include "actor/Actor.h"
#include "actor/AttackFrameUtil.h"
#include "core/IntersetionUtil.h"
#include "core/Variables.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/projectile/AProjectile.h"

#include <algorithm>

// What an AProjectile may hit, what it touches, and what it has hit.

namespace morvane {

// ---- Tests

bool AProjectile::CanHit(const AWorldNode* pNode) const {
    if (!pNode || !pNode->IsCanLogic()) return false;

    // Being in the same group is not enough if there is an owner, who must also count the node as
    // a friend. Without an owner the group alone decides.
    const bool isFriend = pNode->GetAttackGroup() == GetAttackGroup() &&
        (!owner_actor || AttackFrameUtil::CU_IsFriend(owner_actor.Get(), pNode));
    if (!Admits(isFriend)) return false;

    if (const auto* actor = As<Actor>(pNode); actor && actor->IsInvincible()) return false;
    // A chain that alternates its damage ids hits no recorded node again, however long ago the hit
    // was.
    return !(is_bound_projectile && IsBoundInvert() && IsHited(pNode->GetInstanceID(), false));
}

bool AProjectile::CanSceneTest() const {
    // A Bounce shot meets the ground in its own Fall instead.
    return projectile && projectile->type != EProjectileType::Bounce && !projectile->unSceneTest;
}

bool AProjectile::IsIntersecition(const FMatrix4x4& mtTrans, const FVector3& vCenter, const FVector3& vHalf) {
    if (!projectile) return false;
    if (projectile->collisionType == EActorCollisionType::CAPSULE) return ReachesPoint(mtTrans.MultiplyPoint(vCenter));
    return TouchesBox(mtTrans, vCenter, vHalf, has_speed);
}

bool AProjectile::IsIntersecition(AWorldNode* pNode) {
    if (!pNode || !projectile) return false;
    if (projectile->collisionType == EActorCollisionType::CAPSULE) return ReachesPoint(pNode->GetPosition());

    const WorldBoundBox& bounds = pNode->GetBounds();
    return TouchesBox(pNode->GetMatrix(), bounds.GetCenter(false), bounds.GetHalf(), true);
}

bool AProjectile::ReachesPoint(const FVector3& point) const {
    // Turns the point into a tiny box, 0.02 wide, for the sphere test. The row's `aabb_min.x` is
    // the radius.
    constexpr FVector3 Margin(0.01f, 0.01f, 0.01f);
    return IntersetionUtil::CU_SphereAABBInstersection(
        position, projectile->aabb_min.x, point - Margin, point + Margin);
}

bool AProjectile::TouchesBox(const FMatrix4x4& mtTrans, const FVector3& vCenter, const FVector3& vHalf, bool sweeps) {
    using namespace IntersetionUtil;
    // Catches a shot that jumps over a thin box within one step. The line has no width, so the box
    // test below is still needed for the shot's extent at its present place.
    if (sweeps && CU_LineOBBIntersection(last_position, position, vCenter, vHalf, mtTrans)) return true;
    return CU_OBBOBBIntersection(
        vCenter, vHalf, mtTrans, m_BoundBox.GetCenter(false), m_BoundBox.GetHalf(), GetMatrix());
}

// ---- What a hit deals, and where

uint32_t AProjectile::GetDamageID() const {
    const uint32_t id = damage_id == 0 && state_param ? state_param->GetDamageID() : damage_id;
    // The sum is unsigned, so a negative offset wraps round and subtracts: 100 with -1 gives 99.
    return id + static_cast<uint32_t>(damage_id_offset);
}

uint32_t AProjectile::GetExplodeDamageID() const {
    if (!projectile || projectile->explode_damage_id == 0) return GetDamageID();
    return projectile->explode_damage_id + static_cast<uint32_t>(damage_id_offset);
}

FVector3 AProjectile::GetFrameHitPosition(const AWorldNode* pTarget) const {
    // Without a target passed in, the one from the launch is used, and failing that the
    // projectile's own place.
    const AWorldNode* node = pTarget ? pTarget : pTargetNode.Get();
    const Vector3 offset = projectile ? projectile->target_effect_hit_offset : Vector3();
    if (!node) return position + offset;

    const bool namesSlot = projectile && !projectile->effect_hit_slot.empty();
    const Transform* slot = node->FindBindSlot(namesSlot ? std::string_view(projectile->effect_hit_slot) : "F_chest01");
    // In this case the offset is along the world's axes, whereas a target passed in has it turned
    // to the axes of its slot or of the node.
    if (!pTarget) return (slot ? PlaceOfSlot(node, *slot) : node->GetPosition()) + offset;

    if (slot)
        return PlaceOfSlot(node, *slot, slot->Forward() * offset.z + slot->Right() * offset.x + slot->Up() * offset.y);
    return node->GetPosition() + node->AlongAxes(offset);
}

FVector3 AProjectile::GetFrameExplodePosition(const AWorldNode* pTarget) const {
    const FVector3 center = pTarget ? pTarget->GetPosition() : position;
    return projectile ? center + projectile->explode_effect_offset : center;
}

void AProjectile::CompleteHit(HitFrameActor& hit) const {
    // Added to what the record already holds, so calling this twice for one record would count the
    // power twice.
    hit.damage_power += damage_power;
    hit.hit_body_part = track_body_part;
    hit.attack_action_state = action_state;
    if (!projectile || (!is_bound_projectile && !projectile->penetrable)) return;

    Variable1 used;
    // How many links or hits are used up: a `bound_count` of 5 with 3 remaining gives 2. A chain
    // takes precedence over a penetrable row.
    used.intVal = is_bound_projectile ? WrapSub(projectile->bound_count, remain_bound_count)
                                      : WrapSub<int32_t>(projectile->hit_count, remain_hit_count);
    hit.hitType = is_bound_projectile ? EHitType::Bound : EHitType::MutiHit;
    hit.hit_type_user_data = used;
}

// ---- Records

int32_t AProjectile::Now() const {
    const AFrameworkModule* framework = GetGameModule();
    return framework ? static_cast<int32_t>(framework->GetRunTime()) : 0;
}

void AProjectile::SetHitTime(HitTime hit) {
    // Keeps one record for each target, as the header promises; a new time replaces the old one,
    // even if it is earlier.
    const auto earlier = std::ranges::find(m_on_hit_actors, hit.targetID, &HitTime::targetID);
    if (earlier == m_on_hit_actors.end()) m_on_hit_actors.push_back(hit);
    else *earlier = hit;
}

void AProjectile::RecodeHit(int nFlagID, float fDelay) {
    SetHitTime({nFlagID, WrapAdd(Now(), ToInteger<int32_t>(fDelay * 1000))});
}

bool AProjectile::IsHited(int nFlag, bool bCheckTime) const {
    const auto hit = std::ranges::find(m_on_hit_actors, nFlag, &HitTime::targetID);
    if (hit == m_on_hit_actors.end()) return false;
    if (!bCheckTime || (is_bound_projectile && IsBoundInvert())) return true;
    // With a delay of 0.2 and a step of 500, a hit at 1000 is stored as 1200 and counts until
    // 1700. During the delay the difference is negative and so below the step. Wrapping keeps it
    // right when the clock overflows.
    return WrapSub(Now(), hit->time) < GetHitStep();
}

int AProjectile::GetHitStep() const {
    constexpr int DefaultStep = 500;
    // A row without a positive `hit_step` gets half a second.
    return projectile && projectile->hit_step > 0 ? ToInteger<int32_t>(projectile->hit_step * 1000) : DefaultStep;
}

void AProjectile::CopyHits(const AProjectile* pProj) {
    if (!pProj) return;
    for (HitTime hit : pProj->m_on_hit_actors) SetHitTime(hit);
}

bool AProjectile::BeginContact(const AWorldNode& node) {
    // Nothing is taken off the list here, so touching the same node again after leaving it is no
    // first contact.
    if (std::ranges::count(m_vContacts, node.GetInstanceID()) > 0) return false;
    m_vContacts.push_back(node.GetInstanceID());
    return true;
}

bool AProjectile::IsBounded(const AWorldNode* pNode) const {
    return pNode && std::ranges::count(bounded_list, pNode->GetInstanceID()) > 0;
}

void AProjectile::AddBoundedID(int id) {
    // Keeps each id once, also when CopyBoundeds merges the list of another projectile.
    if (std::ranges::count(bounded_list, id) == 0) bounded_list.push_back(id);
}

void AProjectile::AddBounded(const AWorldNode* pNode) {
    if (pNode) AddBoundedID(pNode->GetInstanceID());
}

void AProjectile::CopyBoundeds(const AProjectile* pProj) {
    if (!pProj) return;
    for (int id : pProj->bounded_list) AddBoundedID(id);
}

}
