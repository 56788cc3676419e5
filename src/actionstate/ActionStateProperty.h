#pragma once

#include "actionevent/ActionStatePropertyData.h"
#include "core/SortUtility.h"

namespace morvane {

// A motion property of one running action state.
struct ActionStateProperty {
    ActionStatePropertyData propertyData;
    bool bTriggered = false;

    int CompareTo(int, const ActionStateProperty& other) const { // by time
        return SortUtility::Order(propertyData.fTriggerTime, other.propertyData.fTriggerTime);
    }
    void Recyle() { bTriggered = false; }
};

}
