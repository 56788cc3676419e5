#pragma once

#include "agenttree/Port.h"
#include "engine/base/FindAt.h"
#include <variant>

namespace morvane::AT {

class ActionNode;
class ExcudeNode;

// Everything reachable from a node, flattened once into reset order. Each node is listed once, even in a graph with
// cycles.
class NodeGraph {
public:
    explicit NodeGraph(ExcudeNode& first);

    void Reset();
    void Destroy();

private:
    std::vector<ExcudeNode*> nodes;
    std::vector<Variable*> variables;
    std::vector<Variable*> owners; // the variables that may own an object
};

// A part of a node that a reset visits: a node that it leads to, or one of its ports.
using NodePart = std::variant<ExcudeNode*, const Port*>;

// A node that runs in a task. The nodes of `nextActions` follow it once it has completed.
class ExcudeNode : public BaseNode {
public:
    using Base = BaseNode;
    std::vector<Port> inArgvs, outArgvs;
    std::vector<int> nextActionsID; // GUIDs
    Rect rect;                      // its place in the editor
    FIELDS(inArgvs, outArgvs, nextActionsID, rect)

    std::vector<ExcudeNode*> nextActions; // the nodes of nextActionsID that exist
    float fDeltaTime = 0;                 // remaining wait in seconds
    bool bDeltaing = false;               // a wait has begun since the node was queued

    virtual int GetExcudeHash() const = 0; // returns the action code
    virtual int64_t GetCustomValue() const { return 0; }
    virtual void SetCustomValue(int64_t) {}
    virtual ActionNode* AsAction() { return nullptr; }

    void Copy(const BaseNode& pOther, bool bIncludeGuid) override;
    void Init(AgentTree& tree) override;
    // Destroy and Reset also apply to every node reachable from this one.
    void Destroy() override { Below().Destroy(); }
    void Reset() override { Below().Reset(); }
    NodeGraph& Below();

    // Returns null if the index is out of range.
    const Port* GetInPort(int index) const { return FindAt(inArgvs, index); }
    const Port* GetOutPort(int index) const { return FindAt(outArgvs, index); }
    // Resolves a port for a task. Returns null if there is no variable or it is not a T.
    template<class T = Variable> T* GetInVariableByIndex(int index, AgentTreeTask* pTask) const {
        const Port* port = GetInPort(index);
        return port ? port->GetVariable<T>(pTask) : nullptr;
    }
    template<class T = Variable> T* GetOutVariableByIndex(int index, AgentTreeTask* pTask) const {
        const Port* port = GetOutPort(index);
        return port ? port->GetVariable<T>(pTask) : nullptr;
    }
    // Returns the port's own variable, ignoring alternatives and reference ports.
    Variable* GetInVariable(int index) const { return GetInPort(index) ? GetInPort(index)->variable : nullptr; }
    Variable* GetOutVariable(int index) const { return GetOutPort(index) ? GetOutPort(index)->variable : nullptr; }

    virtual void ClearState(); // clears waits and branch marks
    // Appends the node's parts in reset order: next actions, own ports, then branches. Bound variables depend on it.
    virtual void ListParts(std::vector<NodePart>& parts) const;

private:
    std::shared_ptr<NodeGraph> m_pBelow; // built on first use
};

}
