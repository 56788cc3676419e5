#pragma once

#include "agenttree/AgentTree.h"
#include "agenttree/VariableFactory.h"
#include "engine/base/Event.h"
#include "engine/base/Pool.h"

#include <map>

namespace morvane::AT {

// Implemented by the game's script modules to execute their own action codes and, optionally, to assign class hashes.
// The implementing class must derive from Object or Tracked.
class AgentTreeDoActionCallback {
public:
    // Executes pNode->actionType, or nFuncId if it is not 0, on the variables of the node's ports.
    virtual bool OnAction(AgentTreeTask* pTask, ActionNode* pNode, int nFuncId) = 0;
    // Stores a task's start parameter in its variable. Returns true if it has done so.
    virtual bool OnFillCustomVariable(AgentTreeTask*, Variable* /*pCustomVariable*/, const UserData&) { return false; }

    // Override these only to use class hashes other than those of TypeInfo. 0 or null means unknown.
    virtual int GetClassHashCode(const TypeInfo&) { return 0; }
    virtual const TypeInfo* GetHashCodeClass(int /*hasCode*/) { return nullptr; }
    virtual int GetParentHashCode(int /*hasCode*/) { return 0; }

protected:
    ~AgentTreeDoActionCallback() = default;
};

// Owns all agent trees: loads, unloads and ticks them, starts their tasks on events, and passes the game's actions to
// its script modules.
class AgentTreeManager {
public:
    static constexpr int MAX_TASK_POOL_NUM = 64;

    static AgentTreeManager& getInstance();

    // Fires an event. Every custom task of an enabled tree that is registered for the type and handler (an id, a name
    // or a scene object) runs immediately, up to its first wait. Returns true if any task started. Without a listener,
    // the cost is one lookup.
    template<class Handler, class Param = std::nullptr_t>
    static bool Execute(uint16_t evenType, const Handler& handler, const Param& pParam = {}) {
        return getInstance().ExecuteEvent(evenType, handler, pParam);
    }
    template<class Handler, class Param = std::nullptr_t>
    bool ExecuteEvent(uint16_t evenType, const Handler& handler, const Param& pParam = {}) {
        const Tasks* tasks = FindTasks(evenType, handler);
        return tasks && Dispatch(*tasks, pParam);
    }

    // The tree can be entered at once and is ticked from the next Update on. Returns null if the data is null, disabled
    // or invalid; invalid data is logged.
    AgentTree* LoadAT(AAgentTreeData* pAT);
    AgentTree* LoadAT(std::shared_ptr<AgentTreeCoreData> pAT, const std::string& name = {});
    void UnloadAT(AgentTree* pAT); // takes effect at once; safe from inside the tree
    AgentTree* GetAT(int guid) const;
    void Update(float fFrameTime); // once a frame
    void Shutdown();               // unloads all trees

    // GUIDs for variables created at run time. They stay above the GUIDs of all loaded data.
    static int AutoGUID() { return ++m_nAutoGUID; }
    static void AdjustMaxGUID(int guid, bool bSet) { m_nAutoGUID = bSet ? guid : std::max(m_nAutoGUID, guid); }
    static void ClearAutoGUID();

    void Register(AgentTreeDoActionCallback* pCallback); // registered twice, it is called twice
    void UnRegister(AgentTreeDoActionCallback* pCallback);
    void OnActionCallback(AgentTreeTask* pTask, ActionNode* pNode, int nFuncId);
    bool OnFillCustomVariable(AgentTreeTask* pTask, Variable* pCustomVariable, const UserData& pData);

    // Objects that any tree can find by class when it has no owner of that class. The first registration of a class
    // wins.
    void RegisterClass(IUserData* classData, int hashCode = 0);
    void UnRegisterClass(IUserData* classData, int hashCode = 0);
    IUserData* FindUserClass(int hashCode, const AgentTree* pAT);

    int GetClassHashCode(const TypeInfo& type);
    const TypeInfo* GetHashCodeClassType(int hashCode);
    int GetParentHashCode(int hashCode);
    std::vector<int> GetParentHashCodes(int hashCode); // all base classes, nearest first

    VariableFactory& GetVariableFactory() { return m_pVariableFactory; }
    std::unique_ptr<Variable> NewVariableByType(EVariableType type, int nGUID = 0, bool bEditor = false) {
        return m_pVariableFactory.NewVariableByType(type, nGUID, bEditor);
    }
    void RecycelVars(std::unique_ptr<Variable> pVar) { m_pVariableFactory.Recycel(std::move(pVar)); }

private:
    friend class AgentTree;
    friend class AgentTreeTask;

    using Tasks = std::vector<Ref<AgentTreeTask>>;
    struct EventData {
        std::map<int, Tasks> Events;
        std::map<std::string, Tasks, std::less<>> EventByNames;
        std::map<LifeId, Tasks> EventByGOs;
    };
    struct Callbacks : CallList<Ref<AgentTreeDoActionCallback>> {
        using CallList::Close;
        using CallList::entries;
        // Stops at the first callback for which `visit` returns true.
        template<class Visit> bool FirstTrue(Visit visit) {
            return Walk([&](const Ref<AgentTreeDoActionCallback>& callback) { return CallListener(callback, visit); });
        }
    };

    AgentTreeManager() = default;
    void Collect(); // pools unloaded trees and their tasks; call only outside a walk

    const Tasks* FindTasks(uint16_t evenType, int handler) const; // those registered for an event, or null
    const Tasks* FindTasks(uint16_t evenType, std::string_view handler) const;
    const Tasks* FindTasks(uint16_t evenType, SceneObject* handler) const;
    bool Dispatch(const Tasks& tasks, UserData pParam);
    AgentTreeTask* NewTask(AgentTree& pAT, Task& pData, int index);
    void OnAddTask(AgentTreeTask* pTask);
    void OnRemoveTask(AgentTreeTask* pTask);
    template<class Visit> void VisitEvents(const AgentTreeTask& task, Visit visit);

    static inline int m_nATGUID = 100, m_nAutoGUID = 5000;

    Pool<AgentTree> m_Pools;
    Pool<AgentTreeTask> m_PoolsTasks{MAX_TASK_POOL_NUM};
    std::vector<AgentTree*> m_vAgents, m_vLoadingAgent, m_vUnloadingAgent;
    std::vector<AgentTreeTask*> m_vDestroyingTask;
    std::vector<AgentTreeTask*> m_vDoingTask; // the tasks of the events being dispatched, the innermost last
    std::map<uint16_t, EventData> m_vCustomTask;
    Callbacks m_vCallback;
    KeyedListeners<int, IUserData> m_ModuleMaps;
    VariableFactory m_pVariableFactory;
};

}
