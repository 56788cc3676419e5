/*
 * Judges, copies and deserialises a motion change that takes one of two forms: key frames when
 * bUseFrame is set, otherwise the enabled axes in physic. IsValid, FrameDuration and Read all
 * branch on that flag.
 */
#include "actionevent/ActionStatePropertyData.h"

#include "actionevent/KeyStretch.h"
#include "actionevent/RecordBytes.h"

namespace morvane {

bool ActionStatePropertyData::IsValid() const {
    if (bUseFrame) return !Frames.empty();
    return physic.bUseFraction || physic.bUseGravity || physic.bUseHorSpeed || physic.bUseVerSpeed;
}

float ActionStatePropertyData::FrameDuration() const { return bUseFrame ? LatestTime(Frames) : 0; }

void ActionStatePropertyData::Copy(const ActionStatePropertyData& pData) {
    bUseFrame = pData.bUseFrame;
    bUseEnd = pData.bUseEnd;
    propertyFlags = pData.propertyFlags;
    if (!pData.Frames.empty()) Frames = pData.Frames;

    // Taken before physic is cleared, so that copying a record onto itself keeps its speeds.
    const PhysicData from = pData.physic;
    physic = {};
    physic.bUseHorSpeed = from.bUseHorSpeed;
    physic.fHorSpeed = from.fHorSpeed;
    physic.bUseVerSpeed = from.bUseVerSpeed;
    physic.fVerSpeed = from.fVerSpeed;
    physic.bUseGravity = from.bUseGravity;
    physic.fGravity = from.fGravity;
    physic.bUseFraction = from.bUseFraction;
    physic.fFraction = from.fFraction;
}

void ActionStatePropertyData::Read(BinaryUtil& seralizer) {
    fTriggerTime = seralizer.ToFloat();
    ReadBytes(seralizer, RecordForm::Event, physic);
    bUseFrame = seralizer.ToBool();
    bUseEnd = seralizer.ToBool();
    propertyFlags = seralizer.ToByte();
    // The stream holds frames only if the flag is set. Otherwise the Frames already here stay,
    // since nothing clears them.
    if (bUseFrame) ReadBytes(seralizer, RecordForm::Event, Frames);
}

}
