/*
 * Packs an action state, a skill or a vector into the integers of a sync record, and turns
 * recorded hundredths back into vectors.
 */
#include "world/SvrSyncData.h"

#include "actionstate/ActionState.h"
#include "skill/Skill.h"

namespace morvane {

// The fraction beyond hundredths is lost: 1.239 travels as 123 and comes back as about 1.23.
static int32_t ToHundredths(float value) { return ToInteger<int32_t>(value * 100); }
static float FromHundredths(int32_t value) { return static_cast<float>(value) * 0.01f; }

SvrSyncData::SvrSyncData(int type, const ActionState& state)
    : SvrSyncData(type, static_cast<int>(state.GetCore()->type), state.GetCore()->tag) {}

SvrSyncData::SvrSyncData(int type, const Skill& skill)
    : SvrSyncData(type, static_cast<int>(skill.configId), skill.skillLevel, static_cast<int>(skill.Tag),
          static_cast<int>(skill.nGuid)) {}

SvrSyncData::SvrSyncData(int type, const Vector3& va)
    : SvrSyncData(type, ToHundredths(va.x), ToHundredths(va.y), ToHundredths(va.z)) {}

Vector3 SvrSyncData::ToVector3() const { return {FromHundredths(data0), FromHundredths(data1), FromHundredths(data2)}; }

FVector3 SvrSyncData::ToFVector3() const {
    // Goes through ToVector3, so both vector types decode alike.
    const Vector3 value = ToVector3();
    return {FFloat(value.x), FFloat(value.y), FFloat(value.z)};
}

}
