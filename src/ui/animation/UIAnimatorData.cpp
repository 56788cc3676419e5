/*
 * Registers the animation asset types and gives checked access to the fields of one packed key.
 * The accessors test the key index, then leave finding the field among the key's floats to
 * DeclareKit, with the track's dataDeclare as the mask.
 */
#include "ui/animation/UIAnimatorData.h"

namespace morvane {

REGISTER(UIAnimatorAssets)
REGISTER(CurveComponent)
REGISTER(TransformInfo)

int UIAnimatorUtil::GetElementTypeTrackCount(UIAnimatorElementType type) {
    constexpr int Counts[] = {3, 3, 3, 2, 4, 1};
    // The unsigned cast turns a negative value into a huge index, so one comparison rejects both
    // ends of the range; COUNT gives 0.
    const auto index = static_cast<size_t>(type);
    return index < std::size(Counts) ? Counts[index] : 0;
}

bool UITargetBindTrackParameter::GetFloat(eDeclareType type, int index, float& value) const {
    return HasKey(index) && DeclareKit::GetFloat(type, dataDeclare, datas[index].propertys, value);
}

bool UITargetBindTrackParameter::GetVector3(eDeclareType type, int index, Vector3& value) const {
    return HasKey(index) && DeclareKit::GetVector3(type, dataDeclare, datas[index].propertys, value);
}

void UITargetBindTrackParameter::SetFloat(eDeclareType type, int index, float value) {
    if (HasKey(index)) DeclareKit::SetFloat(type, dataDeclare, datas[index].propertys, value);
}

void UITargetBindTrackParameter::SetVector3(eDeclareType type, int index, const Vector3& value) {
    if (HasKey(index)) DeclareKit::SetVector3(type, dataDeclare, datas[index].propertys, value);
}

float UIAnimatorGroupData::GetTrackLength() const {
    // Tracks run side by side, so the latest end counts: ends at 1.5 s and 2 s give 2.
    float length = 0;
    for (const auto& track : Parameters) length = std::max(length, track.GetTimelineLength());
    for (const auto& track : BindTracks) length = std::max(length, track.GetTimelineLength());
    return length;
}

}
