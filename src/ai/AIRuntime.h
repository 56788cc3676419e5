#pragma once

// The records in which an AI processor keeps its run-time state.

#include "engine/base/Numbers.h"

#include <vector>

namespace morvane {

class AAIProcesser;
class AITimer;
struct AIVariable;

// What a processor can keep a list of arguments for: a trigger node, a query or a port.
struct IRuntime {};
// What a processor can keep a value for.
struct IPort : IRuntime {};

// Timers, tasks and intervals count whole milliseconds.
inline int AIMilliseconds(float seconds) { return engine::ToInteger<int>(seconds * 1000); }

// Reads an element of an argument list. Gives 0 and returns false without a list or outside it.
inline bool ReadElement(const std::vector<int>* list, int index, int& value) {
    bool isInside = list && index >= 0 && index < std::ssize(*list);
    value = isInside ? (*list)[index] : 0;
    return isInside;
}

// How often an operation node has fired.
struct RuntimeTime {
    int times = 0;
    int opInterval = 0; // the run time at which its interval ends

    static const RuntimeTime DEFAULT;
};
inline constexpr RuntimeTime RuntimeTime::DEFAULT{};

struct RuntimeTimer {
    AITimer* pTimer = nullptr;
    int idleInterval = 0; // pause still to wait
    int runging_loop = 1; // repeats left
    int runging_time = 0; // time to the next firing, counted after the pause

    void Reload();
};

// A list of arguments, some of which follow variables.
struct RuntimeValues {
    struct VarBind {
        int index = 0;
        const AIVariable* variable = nullptr;
    };

    std::vector<int> values;
    std::vector<VarBind> varBinds;
    int given = 0;    // how many values an event or query has brought; others may follow
    unsigned run = 0; // the AIRun that filled it

    void Update(const AAIProcesser* pAgent);
    void Clear();
};

struct RuntimeVariable {
    const AIVariable* variable = nullptr;
    int value = 0;
};

struct PortValue {
    int slot0 = 0, slot1 = 0;
    unsigned run = 0; // the AIRun that set it
};

}
