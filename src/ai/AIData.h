#pragma once

#include "ai/AIEvent.h"
#include "ai/AIExcude.h"
#include "ai/AINode.h"
#include "ai/AIOperate.h"
#include "ai/AITask.h"
#include "ai/AITimer.h"

namespace morvane {

// One AI graph, as stored in JSON. Init links its nodes by address, so its lists must not change afterwards. Agents
// share the ownership of the graphs they run.
class AIData {
public:
    int GUID = 0;
    int inheritGUID = 0; // the graph it inherits from; 0: none
    std::vector<AINode> vNodes;
    std::vector<AIEvent> vEventNodes;
    std::vector<AITimer> vTimers;
    std::vector<AIOperate> vOperates;
    std::vector<AIExcude> vExcudes;
    std::vector<AITask> vTasks;
    std::vector<AIVariable> vVariables;

    AIData() = default;
    AIData(const AIData&) = delete;
    AIData& operator=(const AIData&) = delete;

    // Indexes and links the nodes, once. `bForce` builds the indexes again, and leaves linked nodes as they are.
    void Init(AISystem* pAISystem, bool bForce = false);
    void Reset();
    // Drops the trigger nodes, timers and event nodes, and undoes Init.
    void Clear();
    void Destroy() {}

    // Null for an unknown GUID. Of several with the same GUID, the last counts.
    AIBase* GetBase(int guid) const { return m_vNodes.FindOrNull(guid); }
    AIVariable* GetVariable(int guid) const { return m_vVariables.FindOrNull(guid); }
    AIEvent* GetEvent(int guid) const { return m_vEvents.FindOrNull(guid); }
    AITimer* GetTimer(int guid) const { return m_vTimers.FindOrNull(guid); }
    AIOperate* GetOperate(int guid) const { return m_vOperates.FindOrNull(guid); }
    AIExcude* GetExcude(int guid) const { return m_vExcudes.FindOrNull(guid); }
    AITask* GetTask(int guid) const { return m_vTasks.FindOrNull(guid); }

    // For a port: the graph's variable, or else the system's global one, which the graph then keeps alive.
    AIVariable* LinkVariable(const AISystem* pAISystem, int guid);

    FIELDS(GUID, inheritGUID, vNodes, vEventNodes, vTimers, vOperates, vExcudes, vTasks, vVariables)

private:
    friend class AIWalk;
    template<class T> using Index = OrderedMap<int, T*>;

    template<class T> void AddToIndex(std::vector<T>& nodes, Index<T>* index);
    template<class T> void Retire(std::vector<T>& nodes);

    Index<AIBase> m_vNodes;
    Index<AITimer> m_vTimers;
    Index<AIEvent> m_vEvents;
    Index<AIOperate> m_vOperates;
    Index<AIExcude> m_vExcudes;
    Index<AITask> m_vTasks;
    Index<AIVariable> m_vVariables;
    std::vector<std::shared_ptr<void>> m_vKept; // what links may still point to: global variables, cleared nodes
    bool m_bInited = false;
    bool m_bRanAway = false; // an endless walk has been reported
};

}
