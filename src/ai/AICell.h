#pragma once

#include "core/Engine.h"
#include "engine/base/Fields.h"

namespace morvane {

class AAIProcesser;
class AIData;

namespace AI {
enum class EVarType : uint8_t { Int, Bool };
}

// What belongs to an AI graph: a node or a variable.
struct AICell {
    AIData* ownerAI = nullptr; // set when the graph is initialised

    int GetAIID() const; // 0 without a graph
    void Destroy() {}    // the graph owns its cells
};

// The declaration of a variable. Each agent holds its own value of it.
struct AIVariable : AICell {
    int GUID = 0;
    AI::EVarType varType = AI::EVarType::Int; // for editors; every value is an int
    int value = 0;                            // the initial value
    bool isGlobal = false;

    int GetValue(const AAIProcesser* pAgent) const; // the initial value without an agent

    FIELDS(GUID, varType, value)
};

}
