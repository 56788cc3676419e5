#pragma once

#include "agenttree/ActionNode.h"
#include "agenttree/EnterNode.h"
#include "core/UserData.h"
#include "engine/base/Epoch.h"
#include "engine/base/OrderedMap.h"

namespace morvane::AT {

// A running instance of a tree's task. A node that completes is replaced in the queue by its next actions; any other
// node runs again in the next tick, so waiting needs no thread or routine.
class AgentTreeTask : public Tracked {
public:
    Task* taskData() const { return m_pTaskData; }
    AgentTree* pAT() const { return m_pTree; }
    bool IsPlaying() const { return m_bPlay; } // from Play until Reset, even after the last node
    bool IsEnabled() const;
    int64_t GetID() const { return m_lTaskID; } // the tree's GUID ORed with the task's index; not unique
    float GetDeltaTime() const;
    // The GUIDs of the completed nodes that have outputs, most recent last.
    const std::vector<int>& GetExcudedReturnList() const { return m_vReturns; }

    ExcudeNode* GetExcudeNode(int guid) const;
    // Finds a function in the tree with the GUID `ownerAT`, or in this tree for 0.
    APINode* GetAPINode(int guid, int ownerAT) const;
    template<class T = Variable> T* GetVariable(int guid) const { return VariableAs<T>(FindVariable(guid, T::Code)); }

    // Queues a node unless it is already queued.
    void AddDoAction(ExcudeNode& pAction);
    // Like AddDoAction, and also resumes the task if it has run out of nodes. Used for functions and delegates.
    void StartAction(ExcudeNode& pAction);

    // These run a node immediately and return whether it completed. Only ExcudeAction queues its next actions, and only
    // DoAction counts down a wait. A non-zero function id overrides the node's action code.
    bool ExcudeAction(ExcudeNode& pNode, int functionId = 0);
    bool DoAction(ExcudeNode& pNode, float fFrame);
    bool ExcudeDO(ExcudeNode& pNode, int functionId);
    bool DoInerAction(ActionNode& pNode, int funcId);

    Epoch::Mark Turn() const { return m_Turn.Now(); } // ends when the task is played, reset or updated

    void SetData(AgentTree& tree, Task& data, int index);
    void Clear();                   // detaches the task from its tree without resetting the nodes
    void Reset();                   // resets all nodes and variables of the task
    void Play(UserData pData = {}); // by value: it may be the value of a variable that Play resets
    bool Update(float fFrame);      // returns false once the queue is empty
    void ContinueNext();            // completes the first node of the queue without running it

private:
    friend class Port;

    Variable* FindVariable(int guid, EVariableType kind) const;
    Variable* Choose(const Port& port); // picks one of the port's alternatives
    void Complete(size_t index);
    void RememberReturn(int guid);
    void Stop();

    AgentTree* m_pTree = nullptr;
    Task* m_pTaskData = nullptr;
    std::vector<int> m_vReturns;
    std::vector<ExcudeNode*> m_vQueueActions;
    OrderedMap<const Port*, Variable*> m_vChoices; // cached until the task leaves its tree
    int64_t m_lTaskID = 0;
    Epoch m_Turn;
    bool m_bPlay = false;
};

}
