#pragma once

#include "actionevent/SplineTracker.h"

#include <string>

namespace morvane {

class BinaryUtil;

// A change of an actor's motion: a path to follow, or speeds, gravity and friction, each drawn from [value, to-value)
// if the to-value is greater.
struct ActionStatePropertyData {
    struct PhysicData {
        bool bUseHorSpeed = false;
        float fHorSpeed = 0, fToHorSpeed = 0;
        bool bUseVerSpeed = false;
        float fVerSpeed = 0, fToVerSpeed = 0;
        bool bUseDeepSpeed = false;
        float fDeepSpeed = 0, fToDeepSpeed = 0;
        bool bUseGravity = false;
        float fGravity = 0, fToGravity = 0;
        bool bUseFraction = false;
        float fFraction = 0, fToFraction = 0;
        FIELDS(bUseHorSpeed, fHorSpeed, fToHorSpeed, bUseVerSpeed, fVerSpeed, fToVerSpeed, bUseDeepSpeed, fDeepSpeed,
            fToDeepSpeed, bUseGravity, fGravity, fToGravity, bUseFraction, fFraction, fToFraction)
    };
    enum EFlag : uint8_t {
        FrameReset = 1, // ends the running path first
        IngoreDir = 2,  // the speed runs along the world's forward axis
    };

    bool bUseFrame = false;
    bool bUseEnd = false;
    std::vector<SplineTracker::KeyFrame> Frames;
    PhysicData physic;
    uint8_t propertyFlags = 0;
    float fTriggerTime = 0; // negative: applied only on a hit
    std::string strName;
    FIELDS(bUseFrame, bUseEnd, Frames, physic, propertyFlags, fTriggerTime, strName)

    void Reset() {
        Frames.clear();
        fTriggerTime = 0;
    }
    bool IsValid() const; // the deep axis alone does not count
    float FrameDuration() const;
    bool IsFlag(int flag) const { return propertyFlags & flag; }
    // Copies fixed values only: no to-values, and not the deep axis. Keeps its own frames if the other has none.
    void Copy(const ActionStatePropertyData& pData);
    // Reads the binary form used inside event records, whose order differs from the container's.
    void Read(BinaryUtil& seralizer);
};

}
