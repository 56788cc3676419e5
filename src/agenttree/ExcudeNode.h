#pragma once

#include "agenttree/Port.h"

namespace morvane::AT {

class ActionNode;
class ExcudeNode;

// All that can run below a node, each node and variable once however the links run: what a task puts back to the start
// when it is played. Followers come before the nodes that lead to them.
class NodeGraph {
public:
    explicit NodeGraph(ExcudeNode& first);

    void ClearStates();
    void Reset();
    void Destroy();

private:
    std::vector<ExcudeNode*> nodes;
    std::vector<Variable*> variables;
    std::vector<Variable*> owners; // those that may own an object
};

// A node that runs in a task. The nodes of `nextActions` follow it once it has completed.
class ExcudeNode : public BaseNode {
public:
    using Base = BaseNode;
    std::vector<Port> inArgvs, outArgvs;
    std::vector<int> nextActionsID; // GUIDs
    Rect rect;                      // its place in the editor
    FIELDS(inArgvs, outArgvs, nextActionsID, rect)

    std::vector<ExcudeNode*> nextActions; // those that exist
    float fDeltaTime = 0;                 // seconds left to wait,
    bool bDeltaing = false;               // if it is waiting, or has been since it was last put back

    virtual int GetExcudeHash() const = 0; // the code it runs under
    virtual int64_t GetCustomValue() const { return 0; }
    virtual void SetCustomValue(int64_t) {}
    virtual ActionNode* AsAction() { return nullptr; }

    void Copy(const BaseNode& pOther, bool bIncludeGuid) override;
    void Init(AgentTree& tree) override;
    // These two concern all that can run below it as well.
    void Destroy() override { Below().Destroy(); }
    void Reset() override { Below().Reset(); }
    NodeGraph& Below();

    // The port, or null beyond the last one.
    const Port* GetInPort(int index) const { return PortAt(inArgvs, index); }
    const Port* GetOutPort(int index) const { return PortAt(outArgvs, index); }
    // The variable the port stands for in a task; null if there is none, or if it is no T.
    template<class T = Variable> T* GetInVariableByIndex(int index, AgentTreeTask* pTask) const {
        const Port* port = GetInPort(index);
        return port ? port->GetVariable<T>(pTask) : nullptr;
    }
    template<class T = Variable> T* GetOutVariableByIndex(int index, AgentTreeTask* pTask) const {
        const Port* port = GetOutPort(index);
        return port ? port->GetVariable<T>(pTask) : nullptr;
    }
    // The port's own variable, whatever the task.
    Variable* GetInVariable(int index) const { return GetInPort(index) ? GetInPort(index)->variable : nullptr; }
    Variable* GetOutVariable(int index) const { return GetOutPort(index) ? GetOutPort(index)->variable : nullptr; }

    virtual void ClearState(); // its waits and marks
    virtual void ListFollowers(std::vector<ExcudeNode*>& followers) const;
    virtual void ListPorts(std::vector<const Port*>& ports) const;

private:
    static const Port* PortAt(const std::vector<Port>& ports, int index) {
        return index >= 0 && static_cast<size_t>(index) < ports.size() ? &ports[index] : nullptr;
    }

    std::shared_ptr<NodeGraph> below; // made when it is first asked for
};

}
