#pragma once

#include "ai/AICell.h"
#include "ai/AIRuntime.h"

#include <optional>

namespace morvane {

class AIBase;
class AISystem;

// A query of a trigger node or timer: its id and its given leading values. The battle evaluates it for each agent.
struct CmdArgv : IRuntime {
    int type = 0;
    std::optional<std::vector<int>> reqArgvs;

    bool GetValue(AAIProcesser* pAgent, int& retValue, int index) const;

    FIELDS(type, reqArgvs)
};

namespace AI {

inline constexpr int NoSource = -1;       // as a port's nodeGuid
inline constexpr int VariableSource = -2; // as a port's cmdType: nodeGuid names a variable

// An input or output of a node. It stands for a variable, or holds a value per agent that starts as `value` and is
// refilled from an argument of another node.
struct DummyPort : IPort {
    int nodeGuid = NoSource;
    int cmdType = -1;
    uint8_t nodeArgv = 255;
    bool constValue = false;
    int value = 0;

    AIVariable* pVariable = nullptr;
    AIBase* pNode = nullptr;

    void Init(AIData* aiData, AISystem* pAISystem);
    void Fill(AAIProcesser* pAgent);
    int GetValue(AAIProcesser* pAgent, int slot = 0) const;
    // Without an agent this changes `value`, which all agents share.
    void SetValue(int newValue, AAIProcesser* pAgent, int slot = 0);

    FIELDS(nodeGuid, cmdType, nodeArgv, constValue, value)
};

enum class EOpType : int {
    None,
    ValueGreater,
    ValueLess,
    ValueGreaterEqual,
    ValueLessEqual,
    ValueEqual,
    UnEqual,
    Xor, // passes when the operands have a bit in common
    Add,
    Subtract,
    Divide,
    Multiply,
    EqualTo, // assignment
};

// One comparison or assignment. Slot 0 is the left operand; any other is the right one, whose fields end in Op. `value`
// stands in for an operand without a source.
struct OpPort : IPort {
    EOpType type = EOpType::None;
    int cmdType = -1, nodeGuid = NoSource, nodeArgv = -1;
    int cmdTypeOp = -1, nodeGuidOp = NoSource, nodeArgvOp = -1;
    int value = 0;

    AIBase *pNode = nullptr, *pNodeOp = nullptr;
    AIVariable *pVariable = nullptr, *pVariableOp = nullptr;
    CmdArgv *pCmdArgv = nullptr, *pCmdArgvOp = nullptr;

    void Init(AISystem* pAISystem, AIData* pAI);
    int GetValue(AAIProcesser* pAgent, int slot = 0) const;
    void SetValue(int newValue, AAIProcesser* pAgent, int slot = 0);

    FIELDS(type, cmdType, nodeGuid, nodeArgv, cmdTypeOp, nodeGuidOp, nodeArgvOp, value)
};

}

}
