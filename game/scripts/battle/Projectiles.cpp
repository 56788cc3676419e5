/*
 * Reacts to projectile events: a launch plays a sound and starts the flight effect, and a hit
 * plays a sound and an effect at the hit position. A hit on a node that is not an explosion goes
 * on to the bounce step, which searches for the next target and asks the projectile manager for a
 * linked shot. The search refills member lists on each call, so their contents hold only until the
 * next search.
 */
#include "battle/Projectiles.h"

#include "actionevent/effects/ParticleUtils.h"
#include "actor/HitRecords.h"
#include "config/sound/AudioUtil.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/LockSearcher.h"
#include "skill/projectile/ProjectileManager.h"
#include "world/World.h"

namespace morvane {

REGISTER(Projectiles)

// ---- Effects and sounds

static void PlayShotSound(const std::string& file, uint32_t id, const FVector3& position) {
    // A non-zero id wins over the file name, and only the sound played by id gets the position.
    if (id != 0) AudioUtil::PlayID(id, Vector3(position));
    else if (!file.empty()) AudioUtil::PlayEffect(file);
}

// The flight effect is the node's instance, and so it moves with the node and returns to its pool with it.
void Projectiles::OnLaunchProjectile(AProjectile* pProjectile) {
    PlayShotSound(pProjectile->launch_sound, pProjectile->launch_sound_id, pProjectile->position);

    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(pProjectile->launch_effect, true);
    if (!request) return;

    request->OnSign = {pProjectile, &AWorldNode::OnSpawnSign};
    request->OnCallback = {pProjectile, &AWorldNode::OnSpawnCallback};
    pProjectile->SetInstanceOperiaon(request);
}

void Projectiles::ShowEffect(const std::string& file, const FVector3& position) {
    if (InstanceOperiaon* request = FileSystemUtil::SpawnInstance(file, true))
        ParticleUtils::Describe(*request, *this, {.position = Vector3(position)});
}

void Projectiles::OnProjectileHit(AProjectile* pProjectile, const ActorAttackData& hit, bool, bool bExplode) {
    PlayShotSound(pProjectile->hit_target_sound, pProjectile->hit_target_sound_id, hit.hit_position);
    ShowEffect(bExplode ? pProjectile->projectile->explode_effect : pProjectile->hit_target_effect, hit.hit_position);

    // An explosion, or a hit without a target node, starts no bounce.
    if (hit.target_ptr && !bExplode) Bounce(*pProjectile, *hit.target_ptr);
}

// ---- Bounce chains

void Projectiles::Bounce(AProjectile& shot, AWorldNode& hitNode) {
    const ProjectileData& row = *shot.projectile;
    if (shot.remain_bound_count <= 0 || row.bound_lock_type == ELockHitType::None) return;

    // Recorded before the search, because FindNextTarget reads the record through IsBounded when
    // the row discards bounded nodes.
    shot.AddBounded(&hitNode);
    AWorldNode* next = FindNextTarget(shot, hitNode);
    if (!next) return;

    // The link is made in the next update, and takes over what is left of the count then.
    const int index = row.bound_count - shot.remain_bound_count;
    // The index counts the links made so far: with a bound_count of 3 it is 0 while 3 remain, and
    // 1 while 2 remain.
    shot.GetGameModule()->GetProjectileManager()->BoundLaunchProjectile(
        &shot, next, &hitNode, index, ProjectileManager::OwnersGroup, false);
    --shot.remain_bound_count;
    shot.speed = {}; // the link starts here
}

// The columns of a row may differ in length, so a missing entry gives the default instead of a
// read past the end.
template<class T> static T EntryOr(const std::vector<T>& list, size_t index, T missing) {
    return index < list.size() ? list[index] : missing;
}

AWorldNode* Projectiles::FindNextTarget(AProjectile& shot, const AWorldNode& hitNode) {
    const ProjectileData& row = *shot.projectile;

    m_vConditions.clear();
    for (size_t i = 0; i < row.bound_lock_conditions.size(); ++i) {
        // With three conditions and a bound_lock_param1 of {5}, the first condition gets 5 and the
        // other two get 0.
        const Vector3Int param{EntryOr(row.bound_lock_param1, i, 0), EntryOr(row.bound_lock_param2, i, 0),
            EntryOr(row.bound_lock_param3, i, 0)};
        const int16_t lane = EntryOr(row.bound_lock_rode, i, LockSearcher::ALL_ROADE_INDEX);
        m_vConditions.push_back({row.bound_lock_conditions[i], param, lane});
    }

    m_vIgnored.Clear();
    // The node just hit is ignored whatever the flags say. Without BoundDiscardBounded, a chain
    // may still return to an earlier node.
    m_vIgnored.Add(hitNode.GetInstanceID());
    const bool discardsBounded = row.IsBoundFlaged(EBoundFlag::BoundDiscardBounded);
    for (const AWorldNode* node = shot.GetWorld()->GetRootNode(); node; node = node->GetNext()) {
        // The length is squared: a node 0.5 away gives 0.25 and is ignored, one 1.5 away gives
        // 2.25 and stays a candidate.
        const bool isTooClose = (node->GetPosition() - shot.position).sqrMagnitude() <= 1; // it would get no link
        if (isTooClose || (discardsBounded && shot.IsBounded(node))) m_vIgnored.Add(node->GetInstanceID());
    }

    m_vFound.clear();
    shot.GetGameModule()->lockSearcher()->LockHitTarget(&shot, m_vFound, row.bound_lock_type, row.bound_range,
        m_vConditions, 1, row.bound_lockHeight, row.bound_minLockHeight, row.bound_maxLockHeight, 0, &m_vIgnored);
    return m_vFound.empty() ? nullptr : m_vFound.front().Get();
}

}
