#pragma once

#include "framework/instance/InstanceOperiaon.h"

namespace morvane {

// Places a particle effect that belongs to no actor, once its instance arrives.
//
//     if (InstanceOperiaon* request = FileSystemUtil::SpawnInstance(file, true))
//         ParticleUtils::Describe(*request, *this, {.position = hitPoint, .lifeTime = 2});
namespace ParticleUtils {

struct Placement {
    Vector3 position = {}, euler = {}; // in the world; with a slot, relative to it
    Transform* slot = nullptr;
    uint8_t bindBit = 7; // ESlotBindBit
    float lifeTime = -1; // 0 or less gives 10 seconds
    float speed = -1;    // 0 or less keeps the effect's own
    float scale = -1;    // likewise
};

// Sets the request's user data and both callbacks. The effect is only made if `listener` is still alive by then.
void Describe(InstanceOperiaon& request, Object& listener, const Placement& placement);

void OnSpawnSign(InstanceOperiaon& request);
void OnSpawnFrameHit(InstanceOperiaon& request);

}

}
