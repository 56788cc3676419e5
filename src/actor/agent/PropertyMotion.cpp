/*
 * Moves an actor by the values of an action state in two ways: ApplyPhysics turns them into
 * gravity and a push, and the key frame functions play a track of poses. StartFrames begins a
 * track, Update advances it and End closes it. If the data asks for the end to be used, the last
 * pose is returned once when the motion closes; otherwise an empty pose comes back.
 */
#include "actor/agent/PropertyMotion.h"

#include "actor/Actor.h"
#include "framework/module/AFrameworkModule.h"
#include "world/terrain/ATerrainLayers.h"

#include <algorithm>

namespace morvane {

// ---- Physics values

// Drops the parts of a speed that would take the actor out of its zone at once.
static FVector3 KeepSpeedInZones(const Actor& actor, FVector3 speed) {
    // The probe lies two radii ahead whatever the speed, and each axis is dropped alone, so an
    // actor can still slide along a border.
    FVector3 probe = actor.GetPosition() + speed.normalized() * (actor.GetPhysicRadius() * 2);
    int blockedAxes = ATerrainLayers::CheckStepInZooms(actor.GetGameModule(), actor.GetPosition(), probe);
    if (blockedAxes & 1) speed.x = 0;
    if (blockedAxes & 2) speed.z = 0;
    return speed;
}

void PropertyMotion::ApplyPhysics(Actor& actor, const ActionStatePropertyData& data, const AWorldNode* pTrigger) {
    AFrameworkModule* game = actor.GetGameModule();
    // Equal bounds draw nothing, so opening up a range in the data shifts the draws that follow.
    auto draw = [game](float from, float to) -> FFloat { return to > from && game ? game->GetRamdom(from, to) : from; };

    // Replays depend on the order in which the random numbers are drawn.
    const ActionStatePropertyData::PhysicData& physic = data.physic;
    FVector3 speed = actor.GetSpeed();
    if (physic.bUseDeepSpeed) speed.z = draw(physic.fDeepSpeed, physic.fToDeepSpeed);
    if (physic.bUseHorSpeed) speed.x = draw(physic.fHorSpeed, physic.fToHorSpeed);
    if (physic.bUseVerSpeed) speed.y = draw(physic.fVerSpeed, physic.fToVerSpeed);
    actor.SetGravity(physic.bUseGravity ? draw(physic.fGravity, physic.fToGravity) : actor.GetGraphGravity());
    if (physic.bUseGravity) actor.EnableGravity(true);
    const FFloat fraction = physic.bUseFraction ? draw(physic.fFraction, physic.fToFraction) : 0;

    // A launch that is too weak to rise must touch the ground again, or the actor would never land.
    if (physic.bUseVerSpeed) actor.EnableCollisionFlag(ECollisionFlag::DOWN, false, false);

    if (data.IsFlag(ActionStatePropertyData::IngoreDir)) {
        // This push runs along z only, with the length of the whole speed: (3, 4, 0) gives 5.
        FVector3 backward = actor.GetDirection().z < 0 ? FVector3::forward : FVector3::back;
        actor.Push(backward * speed.magnitude(), fraction);
        return;
    }

    if (pTrigger) speed = pTrigger->AlongAxes(speed);
    actor.Push(KeepSpeedInZones(actor, speed), fraction);
}

// ---- Key frames

static bool IsFlat(const SplineTracker::KeyFrame& frame) {
    return frame.position.y == 0 && frame.inTan.y == 0 && frame.outTan.y == 0;
}

PropertyMotion::Pose PropertyMotion::StartFrames(const Actor& actor, const ActionStatePropertyData& data) {
    if (!m_Track.SetFrames(data.Frames, &actor)) return {};

    // Called before the flags change, since End still reads those of the motion being replaced.
    const Pose end = End();
    m_bRunning = true;
    m_bUseEnd = data.bUseEnd;
    m_bIsLunge = m_bUseEnd && std::ranges::all_of(data.Frames, IsFlat) && !actor.IsRunAlongPath();
    m_vLunged = {};
    m_fElapsed = 0;
    return end;
}

PropertyMotion::Pose PropertyMotion::Update(Actor& actor, FFloat fTime) {
    m_fElapsed += fTime;

    Pose track;
    if (!m_Track.Evaluate(m_fElapsed, track.position, track.eulerAngle, true)) return End();
    if (m_bIsLunge) {
        // Only the difference from the last frame moves the actor: 1.0 after 0.6 gives 0.4. A step
        // that a wall stops is not made up later.
        FVector3 step = track.position - std::exchange(m_vLunged, track.position);
        step.y = 0;
        if (!actor.IsWallAhead(step)) actor.SetPositionOffset(step, true);
        // The actor itself has moved, so the pose must not contain the same way again.
        track.position = {};
    }
    m_Pose = track;

    const bool isOver = m_Track.GetFrames().empty(); // a pose that does not stay still shows for this frame
    return isOver && m_bUseEnd ? End() : Pose();
}

PropertyMotion::Pose PropertyMotion::End() {
    // Both exchanges clear what they read, so a second call returns an empty pose.
    const Pose end = std::exchange(m_Pose, {});
    return std::exchange(m_bRunning, false) && m_bUseEnd ? end : Pose();
}

void PropertyMotion::Reset() {
    m_Pose = {};
    m_bRunning = m_bUseEnd = false;
    m_fElapsed = 0;
    m_Track.Clear();
}

}
