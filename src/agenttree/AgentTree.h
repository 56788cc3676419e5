#pragma once

#include "agenttree/AgentTreeData.h"
#include "agenttree/AgentTreeTask.h"

#include <functional>

namespace morvane::AT {

// A tree between AgentTreeManager::LoadAT and UnloadAT. Trees are pooled, so hold one through a Ref.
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

    // Owners are the objects that the tree acts for; they are found by their class or any base class. A hash of 0 means
    // the owner's own class.
    void AddOwnerClass(IUserData* pOwner, int hashCode = 0);
    IUserData* GetOwnerClass(int hashCode) const;

    void Enter(); // plays the start task, once
    void Exit();  // runs the exit task up to its first wait, then stops all tasks
    void Update(float fFrame);

    // Starts a custom task with a parameter: the given task, the first with that id, name or scene object, or all of an
    // event type. Returns true if a task started.
    bool ExecuteCustom(AgentTreeTask* pTask, UserData pParam = {});
    bool ExecuteCustom(int nID, const UserData& pParam = {});
    bool ExecuteCustom(std::string_view strName, const UserData& pParam = {});
    bool ExecuteCustom(SceneObject* pGo, const UserData& pParam = {});
    bool ExecuteCustom(uint16_t enterType, UserData pParam = {});
    // Fires an event for all trees; see AgentTreeManager::ExecuteEvent.
    bool ExecuteEvent(uint16_t type, int nID, const UserData& pParam = {});
    bool ExecuteEvent(uint16_t type, std::string_view strName, const UserData& pParam = {});
    bool ExecuteEvent(uint16_t type, SceneObject* handler, const UserData& pParam = {});

    void AddTask(Task& pTask, int index); // `pTask` must outlive the tree; loading adds the data's own tasks
    AgentTreeTask* GetTask(int index) const { return m_vTask[index]; }
    ExcudeNode* GetExcudeNode(int guid) const;
    RefPort* GetRefPort(int id) const;
    const RuntimeStruct& GetStruct(const std::string& name) const;
    // Looks in the tree's own variables, then the global ones, then asks onGetVariable. Returns null unless it finds a
    // T.
    template<class T = Variable> T* GetVariable(int guid) const { return VariableAs<T>(FindVariable(guid, T::Code)); }
    Variable* FindVariable(int guid, EVariableType kind = EVariableType::Null) const;

private:
    friend class AgentTreeManager;
    friend class AgentTreeTask;
    friend class Walk;

    [[nodiscard]] bool Init(std::shared_ptr<AgentTreeCoreData> pATData, const std::string& name);
    void Destroy();                   // stops the tasks; the data is released later, outside any walk
    void Resume(AgentTreeTask& task); // adds the task to the running list
    void ResetTasks();
    void Borrow(const AgentTree& other);
    bool StartFirst(auto fits, const UserData& pParam);

    std::string m_sName;
    bool m_bEnable = false;
    bool m_bEndless = false; // an endless loop has been logged
    std::shared_ptr<AgentTreeCoreData> m_pATCoreData;
    std::vector<std::shared_ptr<AgentTreeCoreData>>
        m_vBorrowed;                        // keeps alive other trees' functions that this one calls
    std::vector<AgentTreeTask*> m_vTask;    // all, in the order of the data
    std::vector<AgentTreeTask*> m_vTasking; // the running ones, in the order they were started
    AgentTreeTask *m_pStartTask = nullptr, *m_pTickTask = nullptr, *m_pExitTask = nullptr;
    AgentTreeTask* m_pCurExcudingTask = nullptr;
    OrderedMap<int, Ref<IUserData>> m_OwnerClass, m_OwnerParentClass;
};

}
