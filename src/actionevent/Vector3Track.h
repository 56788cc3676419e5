/*
 * Narrows a position and rotation track to positions by passing an empty rotation in when keys are
 * written and dropping the rotation when they are read.
 */
#pragma once

#include "actionevent/PosRotTrack.h"

namespace morvane {

// A track of positions without rotations.
class Vector3Track : public PosRotTrack {
public:
    using PosRotTrack::AddKeyPoint;
    void AddKeyPoint(FFloat fTime, const FVector3& pos, EActionStateType actionType, bool bSort) {
        PosRotTrack::AddKeyPoint(fTime, pos, {}, actionType, bSort);
    }
    void InsertKeyPoint(int index, FFloat fTime, const FVector3& pos, EActionStateType actionType) {
        PosRotTrack::InsertKeyPoint(index, fTime, pos, {}, actionType);
    }
    bool Evaluate(FFloat fTime, FVector3& retPos, EActionStateType& actionType) {
        // Exists only because the base writes a rotation too; its value is discarded.
        FVector3 rotation;
        return PosRotTrack::Evaluate(fTime, retPos, rotation, actionType);
    }
};

}
