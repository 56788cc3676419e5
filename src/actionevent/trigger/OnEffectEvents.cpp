/*
 * Turns effect events into particles, links between nodes and property effects on actors. A
 * particle event goes to the agent of the trigger actor, or is spawned as a free instance if there
 * is no actor. Links go through the framework's link manager, and property effects are applied to
 * the actor itself and to the others that the record's flags choose.
 */
#include "actionevent/EffectEvents.h"
#include "actionevent/effects/LineLinkManager.h"
#include "actionevent/effects/ParticleUtils.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/ActorWalk.h"
#include "actor/agent/ActorAgent.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/AParticleController.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "framework/module/AFrameworkModule.h"
#include "world/terrain/ATerrainManager.h"

namespace morvane {

void AEventSystemTrigger::OnParticle(const ParticleEventParameter& param) {
    const Actor* actor = GetTriggerActor();
    if (!actor) return SpawnFreeParticle(param);
    // An actor that fails here drops the event; it does not fall back to a free particle. A killed
    // actor passes only if the record allows it.
    if (actor->IsDestroy() || (actor->IsKilled() && !param.canTriggerAfterKilled) || !actor->GetActorAgent()) return;

    // The record's own offset counts only with a named slot and while bUsedEventOffset is off. In
    // the other cases the event offset takes its place.
    const bool usesOwnOffset = !param.parent_slot.empty() && !bUsedEventOffset;
    const Vector3 offset = usesOwnOffset ? param.offset : static_cast<Vector3>(m_EventOffset);
    actor->GetActorAgent()->CreateParticle(param.partile, offset, param.euler, param.scale, param.parent_slot,
        static_cast<ESlotBindBit>(param.bindBit), param.lifeTime, param.speed, param.visibleSyncOwner);
}

void AEventSystemTrigger::SpawnFreeParticle(const ParticleEventParameter& param) {
    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(param.partile, true);
    if (!request) return;

    Transform* slot = DyncmicTransformCollects::FindTransformByName(param.parent_slot);
    // The bits add the event position or the owner's rotation here only if no slot was found. With
    // a slot, the position starts as the bare event offset.
    auto follows = [&](ESlotBindBit bit) { return !slot && param.bindBit & static_cast<uint8_t>(bit); };
    FVector3 position = follows(ESlotBindBit::Position) ? TriggerEventRealPos + m_EventOffset : m_EventOffset;
    Vector3 euler = param.euler;

    if (const AInstanceAble* owner = GetTriggerInstance()) {
        if (follows(ESlotBindBit::Rotation)) euler += owner->GetEulerAngle();
    } else {
        constexpr float GroundSearchDistance = 1000;
        const FVector3 up = GetTriggerNode() ? GetTriggerNode()->GetUp() : FVector3::up;
        FVector3 ground, normal;
        // If the search finds no ground, the position stays as it was.
        if (ATerrainManager::GetHeight(GetBattleFramework(), position, up, ground, normal, GroundSearchDistance) ==
            EPhyTerrain::Hit)
            position = ground;
    }
    if (param.parent_slot == "CenterRode") position.x = 0;

    ParticleUtils::Describe(*request, *this,
        {static_cast<Vector3>(position), euler, slot, param.bindBit, param.lifeTime, param.speed, param.scale});
}

void AEventSystemTrigger::OnLineLinke(const LineLinkEventParameter& param) {
    LineLinkManager* links = GetBattleFramework() ? GetBattleFramework()->lineLink() : nullptr;
    if (!links) return;

    auto link = [&](AWorldNode* start, AWorldNode* end) {
        links->AddLink(
            start, end, param.linkEffect, param.startSlot, param.endSlot, param.breakDistance, param.breakTime);
    };
    // With linkLock, one event may make several links, each from the trigger node to a lock
    // target. Otherwise there is a single link from parent to target, left out when both are the
    // same node.
    if (param.linkLock) ForEachLockTarget(true, [&](AWorldNode& target) { link(GetTriggerNode(), &target); });
    else if (pParentNode() != pTargetNode()) link(pParentNode(), pTargetNode());
}

void AEventSystemTrigger::OnPropertyEffect(const PropertyEffectParameter& param) {
    Actor* self = GetTriggerActor();
    if (!self || param.propertyName.empty() || !param.lerpCurve || param.lerpCurve->keys.empty()) return;

    auto apply = [&](Actor& actor) { param.ApplayEffect(&actor.GetPropertyEffecter(), actor.GetObjectAble()); };
    auto reaches = [&](PropertyEffectParameter::EApplayFlag flag) { return (param.applayFlag & flag) != 0; };
    // The actor itself has a flag of its own; the walk below is told only about friends and
    // enemies.
    if (reaches(PropertyEffectParameter::MySelf)) apply(*self);
    ForEachOtherActor(*self, reaches(PropertyEffectParameter::Friend), reaches(PropertyEffectParameter::Enemy), apply);
}

}
