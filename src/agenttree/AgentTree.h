#pragma once

#include "agenttree/AgentTreeData.h"
#include "agenttree/AgentTreeTask.h"

#include <functional>

namespace morvane::AT {

// A loaded tree, from AgentTreeManager::LoadAT until UnloadAT. Keep it as a Ref: trees are reused.
//
//     Ref<AgentTree> tree = AgentTreeManager::getInstance().LoadAT(asset);
//     tree->AddOwnerClass(this);
//     tree->Enter();
class AgentTree : public Tracked {
public:
    int Guid = 0;
    std::function<Variable*(int guid)> onGetVariable; // for variables that the tree does not have

    void Enable(bool bEnable) { m_bEnable = bEnable; }
    bool IsEnable() const { return m_bEnable; }
    std::string Name() const; // for messages

    // Objects that the tree acts for, found by their class and all classes above it. A hash of 0 stands for their own.
    void AddOwnerClass(IUserData* pOwner, int hashCode = 0);
    IUserData* GetOwnerClass(int hashCode) const;

    void Enter(); // plays the start task, once
    void Exit();  // plays what the exit task can do at once, then stops all tasks
    void Update(float fFrame);

    // Start a custom task, with a parameter: the first with that id, name or scene object, or all of an event type.
    // True if there was one.
    bool ExecuteCustom(AgentTreeTask* pTask, const UserData& pParam = {});
    bool ExecuteCustom(int nID, const UserData& pParam = {});
    bool ExecuteCustom(std::string_view strName, const UserData& pParam = {});
    bool ExecuteCustom(SceneObject* pGo, const UserData& pParam = {});
    bool ExecuteCustom(uint16_t enterType, const UserData& pParam = {});
    // Fires an event for all trees; see AgentTreeManager::ExecuteEvent.
    bool ExecuteEvent(uint16_t type, int nID, const UserData& pParam = {});
    bool ExecuteEvent(uint16_t type, std::string_view strName, const UserData& pParam = {});
    bool ExecuteEvent(uint16_t type, SceneObject* handler, const UserData& pParam = {});

    void AddTask(Task& pTask, int index); // of data that outlives the tree; loading has added those of its own
    AgentTreeTask* GetTask(int index) const { return m_vTask[index]; }
    ExcudeNode* GetExcudeNode(int guid) const;
    RefPort* GetRefPort(int id) const;
    const RuntimeStruct& GetStruct(const std::string& name) const;
    // The tree's own variable, else a global one, else what onGetVariable answers; null if that is no T.
    template<class T = Variable> T* GetVariable(int guid) const { return VariableAs<T>(FindVariable(guid, T::Code)); }
    Variable* FindVariable(int guid, EVariableType kind = EVariableType::Null) const;

private:
    friend class AgentTreeManager;
    friend class AgentTreeTask;
    friend class Walk;

    bool Init(std::shared_ptr<AgentTreeCoreData> pATData, const std::string& name);
    void Destroy();                   // what is running comes to its end; the data stays until no call can be inside it
    void Resume(AgentTreeTask& task); // lists it as running
    void ResetTasks();
    void Borrow(const AgentTree& other);
    bool StartFirst(auto fits, const UserData& pParam);

    std::string m_sName;
    bool m_bEnable = false;
    bool m_bEndless = false; // the log knows of a loop
    std::shared_ptr<AgentTreeCoreData> m_pATCoreData;
    std::vector<std::shared_ptr<AgentTreeCoreData>> m_vBorrowed; // of other trees, whose functions are called
    std::vector<AgentTreeTask*> m_vTask;                         // all, in the order of the data
    std::vector<AgentTreeTask*> m_vTasking;                      // the running ones, in the order they were started
    AgentTreeTask *m_pStartTask = nullptr, *m_pTickTask = nullptr, *m_pExitTask = nullptr;
    AgentTreeTask* m_pCurExcudingTask = nullptr;
    OrderedMap<int, Ref<IUserData>> m_OwnerClass, m_OwnerParentClass;
};

}
