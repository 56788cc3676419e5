/*
 * Carries the placement of an effect from the moment of the request to the arrival of its
 * instance. Describe packs it into four user data slots, OnSpawnSign decides whether the effect is
 * still wanted and gives it a parent, and OnSpawnFrameHit unpacks the same slots and applies them.
 * Packing and unpacking must agree on slot and component.
 */
#include "actionevent/effects/ParticleUtils.h"

#include "core/Variables.h"
#include "framework/instance/AParticleController.h"
#include "framework/instance/ARootsHandler.h"

namespace morvane {

namespace {

// The slots of the request's user data.
enum ParticleData { PositionAndBindBit, EulerAndLifeTime, BoundSlot, SpeedAndScale };

// Leaves the fourth component to the caller, which stores an extra value there.
Variable4 ToVariable4(const Vector3& v) {
    Variable4 record;
    record.floatVal0 = v.x;
    record.floatVal1 = v.y;
    record.floatVal2 = v.z;
    return record;
}

}

void ParticleUtils::Describe(InstanceOperiaon& request, Object& listener, const Placement& placement) {
    request.OnSign = {&listener, &OnSpawnSign};
    request.OnCallback = {&listener, &OnSpawnFrameHit};

    Variable4 position = ToVariable4(placement.position), euler = ToVariable4(placement.euler);
    // Stored as an integer among floats, so it has to be read back through intVal3 too.
    position.intVal3 = placement.bindBit;
    euler.floatVal3 = placement.lifeTime;

    request.SetUserData(PositionAndBindBit, position);
    request.SetUserData(EulerAndLifeTime, euler);
    request.SetUserData(BoundSlot, placement.slot);
    request.pBySlot = placement.slot;
    // The first component is only a filler; speed is read back from the second and scale from the
    // third.
    request.SetUserData(SpeedAndScale, Variable3(Vector3{0, placement.speed, placement.scale}));
}

// An effect whose slot has gone meanwhile is not made: its place is relative to the slot.
void ParticleUtils::OnSpawnSign(InstanceOperiaon& request) {
    if (request.pBySlot.IsLost()) return request.SetUsed(false);
    if (!request.GetByParent()) request.SetByParent(ARootsHandler::ParticlesRoot());
}

void ParticleUtils::OnSpawnFrameHit(InstanceOperiaon& request) {
    AInstanceAble* able = request.GetAble();
    if (!able) return;

    const auto position = request.GetUserData<Variable4>(PositionAndBindBit);
    const auto euler = request.GetUserData<Variable4>(EulerAndLifeTime);
    const auto playback = request.GetUserData<Variable3>(SpeedAndScale);
    const float lifeTime = euler.floatVal3, speed = playback.floatVal1, scale = playback.floatVal2;

    able->SetPosition(position.ToVector3());
    able->SetEulerAngle(euler.ToVector3());
    // The default of -1 and scales within 0.01 of 1 leave the instance's own scale alone.
    if (scale > 0 && std::abs(scale - 1) > 0.01f) able->SetScale({scale, scale, scale});

    auto* controller = As<AParticleController>(able);
    // Slot, lifetime and speed need a particle controller; other instances are only placed and
    // scaled.
    if (!controller) return;

    constexpr float DefaultLifeTime = 10;
    if (Transform* slot = request.pBySlot.Get())
        controller->BindSlot(
            slot, position.ToVector3(), euler.ToVector3(), static_cast<ESlotBindBit>(position.intVal3));
    controller->SetLifeTime(lifeTime > 0 ? lifeTime : DefaultLifeTime);
    if (speed > 0) controller->SetSpeed(speed);
}

}
