#pragma once

#include "agenttree/ActionNode.h"
#include "agenttree/EnterNode.h"
#include "core/UserData.h"
#include "engine/base/OrderedMap.h"

namespace morvane::AT {

// One run through a tree's nodes, from an entry on. A node that completes is replaced in the queue by those that follow
// it; one that does not is run again with the next tick. Waiting thus needs no thread and no routine.
class AgentTreeTask : public Tracked {
public:
    Task* taskData() const { return m_pTaskData; }
    AgentTree* pAT() const { return m_pTree; }
    bool IsPlaying() const { return m_bPlay; } // from Play to the next Reset, also when all nodes have completed
    bool IsEnabled() const;
    int64_t GetID() const { return m_lTaskID; } // not unique: the tree's GUID or the task's index
    float GetDeltaTime() const;
    // GUIDs of the completed nodes that have outputs, the last one at the end.
    const std::vector<int>& GetExcudedReturnList() const { return m_vReturns; }

    ExcudeNode* GetExcudeNode(int guid) const;
    // A function of the tree with that GUID; 0: of this tree.
    APINode* GetAPINode(int guid, int ownerAT) const;
    template<class T = Variable> T* GetVariable(int guid) const { return VariableAs<T>(FindVariable(guid, T::Code)); }

    // For actions of the game: queues a node unless it is queued already, or runs it at once. True: it has completed,
    // and those that follow it are queued.
    void AddDoAction(ExcudeNode& pAction);
    bool ExcudeAction(ExcudeNode& pNode, int functionId = 0);
    // Queues a node that no link leads to, as a function or an answer: whatever waits below it waits anew, and the task
    // goes on if it had come to its end.
    void StartAction(ExcudeNode& pAction);

    // Another number once the task was played, reset or moved on by somebody else.
    uint32_t Turn() const { return m_nTurn; }

    void SetData(AgentTree& tree, Task& data, int index);
    void Clear(); // leaves the tree; its graph stays as it is
    void Reset(); // puts the graph back to the start
    void Play(const UserData& pData = {});
    bool Update(float fFrame); // false once nothing is left to do
    void ContinueNext();       // completes the first node of the queue without running it

private:
    friend class Port;

    Variable* FindVariable(int guid, EVariableType kind) const;
    Variable* Choose(const Port& port); // among the port's alternatives
    bool DoAction(ExcudeNode& pNode, float fFrame);
    bool ExcudeDO(ExcudeNode& pNode, int functionId);
    bool DoInerAction(ActionNode& pNode, int funcId);
    void Complete(size_t index);
    void RememberReturn(int guid);
    void Stop();

    AgentTree* m_pTree = nullptr;
    Task* m_pTaskData = nullptr;
    std::vector<int> m_vReturns;
    std::vector<ExcudeNode*> m_vQueueActions;
    OrderedMap<const Port*, Variable*> m_vChoices; // stay while the task belongs to its tree
    int64_t m_lTaskID = 0;
    uint32_t m_nTurn = 0;
    bool m_bPlay = false;
};

}
