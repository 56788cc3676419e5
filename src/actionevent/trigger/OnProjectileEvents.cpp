/*
 * Launches the projectiles of an event and then adjusts each shot to the event's record.
 * OnProjectile finds the data row and the start point, and fires one or more volleys through the
 * projectile manager, which gathers the shots in a list. Rows that track aim at the lock targets;
 * others fire one shot per volley without a target. When the last volley is launched, FinishLaunch
 * copies the record's settings to the shots and ApplyBornType decides what they follow and where
 * they begin.
 */
#include "actionevent/ProjectileEvents.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/Actor.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/projectile/ProjectileManager.h"

namespace morvane {

static int VolleyCount(const Actor* actor, const ProjectileData& row) {
    if (!actor || row.IsLaunchFlaged(ELaunchFlag::IngoreBuffProjCnt)) return 1;
    // A count below one is raised to one, so a buff cannot suppress the launch.
    return std::max(actor->GetActorParameter()->GetBuffAttr(EBuffAttrType::ProjectileLaunchAdd, 1).ToInt(), 1);
}

static bool IsPreferredTarget(const Actor* actor, const AWorldNode& target) {
    if (!target.IsAlive()) return false;
    if (!actor || actor->IsLockHitRound()) return true;
    // Accepts targets ahead or almost exactly sideways. With a facing of unit length, a target 3
    // units ahead gives 3 and passes, while one 0.5 units behind gives -0.5 and fails.
    return FVector3::Dot(target.GetPosition() - actor->GetPosition(), actor->GetDirection()) >= -FFloat(0.01f);
}

static AProjectile::EFollowType FollowTypeOf(ProjectileEventParameter::EBornType born) {
    using enum ProjectileEventParameter::EBornType;
    using Follow = AProjectile::EFollowType;

    switch (born) {
    case FollowTeam: return Follow::FollowTeam;
    case FollowTeamX: return Follow::FollowTeamX;
    case FollowTrigger: return Follow::FollowTrigger;
    case FollowTarget: return Follow::FollowTarget;
    case StartTargetPos: return Follow::StartTargetPosition;
    case StartTriggerPos: return Follow::StartTriggerPosition;
    case FollowTargetPosZ: return Follow::FollowTargetPositionZ;
    case FollowTriggerPosZ: return Follow::FollowTriggerPositionZ;
    case StartTargetPosZ: return Follow::StartTargetPositionZ;
    case StartTriggerPosZ: return Follow::StartTriggerPositionZ;
    case FollowThenTargetPos: return Follow::FollowTargetThenPosition;
    // Born types without a case, AssignRode among them, end here. ApplyBornType takes None as a
    // sign to keep the follow type that the shot already has.
    default: return Follow::None;
    }
}

static void ApplyBornType(AProjectile& shot, const ProjectileEventParameter& param) {
    using enum ProjectileEventParameter::EBornType;
    const auto born = param.eBornType;
    const AWorldNode *target = shot.pTargetNode.Get(), *owner = shot.owner_actor.Get();
    const bool hasSlot = !param.bindSlot.empty();

    if (const auto follow = FollowTypeOf(born); follow != AProjectile::EFollowType::None) shot.eFollowType = follow;
    // For these types the record's offset is added to the one that the shot has. In the next
    // branch it replaces that offset, and in the remaining cases the offset is left alone.
    if (born == FollowTeam || born == FollowTeamX || born == FollowTrigger) shot.FollowOffset += param.offset;
    else if (hasSlot || born == AssignRode || FollowTypeOf(born) != AProjectile::EFollowType::None)
        shot.FollowOffset = param.offset;

    if (born == AssignRode && std::abs(param.nRode) < AFrameworkModule::NoRode) shot.targetPosRode = param.nRode;
    if ((born == StartTargetPos || born == StartTargetPosZ) && target)
        shot.init_position = shot.InLane(target->GetPosition());
    if ((born == StartTriggerPos || born == StartTriggerPosZ) && owner)
        shot.init_position = shot.InLane(owner->GetPosition());
    // The offset was set to the record's just above, so the target's place is added to it: an
    // offset of 1 and a target at 10 give 11 along that axis. With a slot, the offset stays as it
    // is.
    if (born == FollowThenTargetPos && target && !hasSlot) shot.FollowOffset += shot.InLane(target->GetPosition());
}

static void FinishLaunch(AProjectile& shot, const ProjectileEventParameter& param) {
    shot.damage_id_offset = param.externValue;
    shot.offsetEulerAngle = param.localRotate;
    shot.owner_bind_slot = param.bindSlot;
    shot.start_bind_offset = param.offset;
    // This is the general value, which ApplyBornType may replace for AssignRode, so that call has
    // to come later.
    shot.targetPosRode = param.GetTargetRode(shot.GetGameModule());
    if (shot.delta > 0) shot.SetVisible(false); // it shows itself when its delay is over
    if (param.dieKeep()) shot.launch_flag |= static_cast<uint32_t>(ELaunchFlag::DieKeep);
    ApplyBornType(shot, param);
}

void AEventSystemTrigger::OnProjectile(const ProjectileEventParameter& projParam) {
    const AFrameworkModule* framework = GetBattleFramework();
    ProjectileManager* manager = framework ? framework->GetProjectileManager() : nullptr;
    const ProjectileData* row = manager ? manager->GetProjectileData(projParam.projectileID) : nullptr;
    const Ref<AWorldNode> owner = GetTriggerNode();
    if (!row || !owner) return;

    const Transform* slot = projParam.bindSlot.empty() ? nullptr : owner->FindBindSlot(projParam.bindSlot);
    // A slot that is named but not found on the owner gives the same start as no slot: the event
    // position plus the event offset.
    const FVector3 start =
        slot ? AProjectile::PointAtSlot(*owner, *slot, projParam.offset) : TriggerEventRealPos + m_EventOffset;

    // A launch callback may fire another projectile event, which then takes a list of its own.
    ProjectileManager::Projectiles launched = std::exchange(m_vLaunched, {});
    float delay = 0;
    auto launchAt = [&](AWorldNode* target) {
        // A shot with a target is limited to that target's group: group 3 gives the mask 8. The &
        // 31 keeps the shift within the 32 bits of the mask.
        const uint32_t groups = target ? 1u << (target->GetAttackGroup() & 31) : nAttackGroupFiler;
        manager->LaunchProjectile(projParam.projectileID, owner.Get(), TriggerActorActionState.Get(),
            TriggerActorActionStateParam.Get(), groups, start, TriggerActorDir, target, 0, delay, nullptr, &launched);
    };
    auto launchAtLockTargets = [&] {
        // The first walk fires only at preferred targets. If it finds none, the second fires at
        // whatever it visits, so that a volley is not lost because the targets are behind the
        // actor.
        bool hasPreferred = false;
        ForEachLockTarget(true, [&](AWorldNode& target) {
            if (!IsPreferredTarget(GetTriggerActor(), target)) return;
            hasPreferred = true;
            launchAt(&target);
        });
        if (!hasPreferred) ForEachLockTarget(false, [&](AWorldNode& target) { launchAt(&target); });
    };

    // The volleys are spread over one second.
    const int volleys = VolleyCount(GetTriggerActor(), *row);
    // Four volleys get the delays 0, 0.25, 0.5 and 0.75; a single one starts at once.
    for (int i = 0; i < volleys; ++i) {
        if (ProjectileData::IsTrack(row->type)) launchAtLockTargets();
        else launchAt(nullptr);
        delay += 1 / static_cast<float>(volleys);
    }

    for (const Ref<AProjectile>& shot : launched)
        if (shot && shot->projectile) FinishLaunch(*shot, projParam);
    // Cleared before it goes back to the member, which would otherwise keep references to the
    // shots until the next event.
    launched.clear();
    m_vLaunched = std::move(launched);
}

}
