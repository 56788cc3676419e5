#pragma once

#include "actionevent/ActionStatePropertyData.h"

namespace morvane {

// A motion property of one running action state.
struct ActionStateProperty {
    ActionStatePropertyData propertyData;
    bool bTriggered = false;

    int CompareTo(int, const ActionStateProperty& other) const { // by time
        float time = propertyData.fTriggerTime, otherTime = other.propertyData.fTriggerTime;
        return (time > otherTime) - (time < otherTime);
    }
    void Recyle() { bTriggered = false; }
};

}
