#pragma once

#include "agenttree/Variable.h"
#include "engine/math/Shapes.h"

namespace morvane::AT {

class AgentTree;
class AgentTreeTask;

// An alternative variable for a port, used when the node `actionGuid` was the most recent to produce a value.
struct DummyPort {
    int actionGuid = 0, varGuid = 0;
    FIELDS(actionGuid, varGuid)
};

// A variable that several ports can refer to.
class RefPort {
public:
    int id = 0, varGuid = 0;
    Rect rect;
    FIELDS(id, varGuid, rect)

    void Init(AgentTree& tree);
    Variable* GetVariable() const { return m_pVariable; }
    bool IsValid() const { return m_pVariable; }

private:
    Variable* m_pVariable = nullptr;
};

// Where a node reads or writes a value.
class Port {
public:
    int guid = 0;                  // of its variable
    int refPortID = 0;             // the reference port that overrides it; 0: none
    std::vector<DummyPort> dummys; // for a node that is reached from several producers
    FIELDS(guid, refPortID, dummys)

    Variable* variable = nullptr;
    RefPort* pRefPort = nullptr;
    std::vector<std::pair<int, Variable*>> dummyMap; // producing node, variable

    Port() = default;
    explicit Port(Variable* variable) : guid(variable ? variable->GUID : 0), variable(variable) {}
    void Copy(const Port& port, bool bIncludeGuid);
    void Init(AgentTree& tree);
    void Reset();
    void Destroy();

    // Resolves the port for a task; without a task, the alternatives are ignored. Returns null if there is no variable
    // or it is not a T.
    template<class T = Variable> T* GetVariable(AgentTreeTask* pTask) const { return VariableAs<T>(Resolve(pTask)); }

    // Visits the port's own variable and its alternatives.
    template<class Visit> void VisitVariables(Visit visit) const {
        if (variable) visit(*variable);
        for (auto& [producer, alternative] : dummyMap) visit(*alternative);
    }

private:
    Variable* Resolve(AgentTreeTask* pTask) const;
};

}
