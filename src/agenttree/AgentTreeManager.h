#pragma once

#include "agenttree/AgentTree.h"
#include "agenttree/VariableFactory.h"
#include "engine/base/Event.h"
#include "engine/base/Pool.h"

#include <map>

namespace morvane::AT {

// How the game's script modules carry out the actions that the runtime does not know, and number their classes. An
// implementer is an Object, or else Tracked.
class AgentTreeDoActionCallback {
public:
    // Executes pNode->actionType, or nFuncId if it is not 0, on the variables of the node's ports.
    virtual bool OnAction(AgentTreeTask* pTask, ActionNode* pNode, int nFuncId) = 0;
    // Puts what a task is started with into its parameter; true if it has.
    virtual bool OnFillCustomVariable(AgentTreeTask*, Variable* /*pCustomVariable*/, const UserData&) { return false; }

    // Only modules with class hashes of their own need these; else the type information answers. 0 or null: unknown.
    virtual int GetClassHashCode(const TypeInfo&) { return 0; }
    virtual const TypeInfo* GetHashCodeClass(int /*hasCode*/) { return nullptr; }
    virtual int GetParentHashCode(int /*hasCode*/) { return 0; }

protected:
    ~AgentTreeDoActionCallback() = default;
};

// Owns all agent trees: loads and unloads them, ticks them, starts their tasks on events, and hands the actions of the
// game to its script modules.
class AgentTreeManager {
public:
    static constexpr int MAX_TASK_POOL_NUM = 64;

    static AgentTreeManager& getInstance();

    // Fires an event from anywhere: every custom task registered for this type and handler - an id, a name or a scene
    // object - in an enabled tree runs at once up to its first wait. True if there was one. An event that is fired from
    // inside such a task is the last: the first one starts no further tasks.
    // Without a listener it costs a look-up: the parameter is not even copied.
    template<class Handler, class Param = std::nullptr_t>
    static bool Execute(uint16_t evenType, const Handler& handler, const Param& pParam = {}) {
        return getInstance().ExecuteEvent(evenType, handler, pParam);
    }
    template<class Handler, class Param = std::nullptr_t>
    bool ExecuteEvent(uint16_t evenType, const Handler& handler, const Param& pParam = {}) {
        const Tasks* tasks = FindTasks(evenType, handler);
        return tasks && Dispatch(*tasks, pParam);
    }

    // The tree is ticked from the next Update on, and can be entered at once. Null if there is no data, if it is not
    // enabled, or if it is wrong, which the log tells.
    AgentTree* LoadAT(AAgentTreeData* pAT);
    AgentTree* LoadAT(std::shared_ptr<AgentTreeCoreData> pAT, const std::string& name = {});
    void UnloadAT(AgentTree* pAT); // ends it at once, also from inside one of its nodes
    AgentTree* GetAT(int guid) const;
    void Update(float fFrameTime); // once a frame
    void Shutdown();               // ends all trees

    // Numbers for trees and for variables made at run time. The latter stay above those of all loaded data.
    static int AutoGUID() { return ++m_nAutoGUID; }
    static void AdjustMaxGUID(int guid, bool bSet) { m_nAutoGUID = bSet ? guid : std::max(m_nAutoGUID, guid); }
    static void ClearAutoGUID();

    void Register(AgentTreeDoActionCallback* pCallback); // called as often as it is registered
    void UnRegister(AgentTreeDoActionCallback* pCallback);

    // Objects that every tree finds by class, unless it has an owner of that class. The first one stays.
    void RegisterClass(IUserData* classData, int hashCode = 0);
    void UnRegisterClass(IUserData* classData, int hashCode = 0);
    IUserData* FindUserClass(int hashCode, const AgentTree* pAT);

    int GetClassHashCode(const TypeInfo& type);
    const TypeInfo* GetHashCodeClassType(int hashCode);
    int GetParentHashCode(int hashCode);
    std::vector<int> GetParentHashCodes(int hashCode); // of all classes above, the nearest first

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
        using CallList::Walk;
    };

    AgentTreeManager() = default;
    void Collect(); // takes back unloaded trees and their tasks, once no call can be inside them
    // Those registered for an event; null if there are none.
    const Tasks* FindTasks(uint16_t evenType, int handler) const;
    const Tasks* FindTasks(uint16_t evenType, std::string_view handler) const;
    const Tasks* FindTasks(uint16_t evenType, SceneObject* handler) const;
    bool Dispatch(const Tasks& tasks, const UserData& pParam);
    AgentTreeTask* NewTask(AgentTree& pAT, Task& pData, int index);
    void OnAddTask(AgentTreeTask* pTask);
    void OnRemoveTask(AgentTreeTask* pTask);
    template<class Visit> void VisitEvents(const AgentTreeTask& task, Visit visit);
    void OnActionCallback(AgentTreeTask* pTask, ActionNode* pNode, int nFuncId);
    bool OnFillCustomVariable(AgentTreeTask* pTask, Variable* pCustomVariable, const UserData& pData);

    static inline int m_nATGUID = 100, m_nAutoGUID = 5000;

    Pool<AgentTree> m_Pools;
    Pool<AgentTreeTask> m_PoolsTasks{MAX_TASK_POOL_NUM};
    std::vector<AgentTree*> m_vAgents, m_vLoadingAgent, m_vUnloadingAgent;
    std::vector<AgentTreeTask*> m_vDestroyingTask;
    std::vector<AgentTreeTask*> m_vDoingTask; // of the event under way
    std::map<uint16_t, EventData> m_vCustomTask;
    Callbacks m_vCallback;
    KeyedListeners<int, IUserData> m_ModuleMaps;
    VariableFactory m_pVariableFactory;
};

}
