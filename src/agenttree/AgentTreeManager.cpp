/*
 * Owns the pools of trees and tasks, updates the loaded trees and routes events to their custom
 * tasks. A loaded tree waits in m_vLoadingAgent until the next Update takes it over. Unloading
 * stops a tree at once, but the tree and its tasks return to the pools only in Collect, when no
 * walk is under way. Events look tasks up by type plus id, name or scene object, and Dispatch
 * starts them. Registered callbacks are asked about variables and class hashes before the built-in
 * rules apply.
 */
#include "agenttree/AgentTreeManager.h"

#include "agenttree/Variables.h"
#include "agenttree/Walk.h"
#include "engine/base/FindIn.h"

#include <algorithm>

namespace morvane::AT {

AgentTreeManager& AgentTreeManager::getInstance() {
    static auto& instance = *new AgentTreeManager; // never destroyed, so static destructors can use it
    return instance;
}

void AgentTreeManager::ClearAutoGUID() {
    m_nAutoGUID = 5000;
    m_nATGUID = 100;
}

AgentTree* AgentTreeManager::LoadAT(AAgentTreeData* pAT) { return pAT ? LoadAT(pAT->Data, pAT->Name()) : nullptr; }

AgentTree* AgentTreeManager::LoadAT(std::shared_ptr<AgentTreeCoreData> pAT, const std::string& name) {
    if (!pAT || !pAT->bEnable) return nullptr;

    AgentTree& tree = m_Pools.Take();
    // The Guid is set before Init because its error message contains it. The counter moves on only
    // after success: if a load with Guid 100 fails, the next one gets 100 again.
    tree.Guid = m_nATGUID;
    if (!tree.Init(std::move(pAT), name)) {
        m_Pools.Return(tree);
        return nullptr;
    }

    ++m_nATGUID;
    m_vLoadingAgent.push_back(&tree);
    return &tree;
}

void AgentTreeManager::UnloadAT(AgentTree* pAT) {
    if (!pAT || !pAT->m_pATCoreData) return;
    if (std::find(m_vUnloadingAgent.begin(), m_vUnloadingAgent.end(), pAT) != m_vUnloadingAgent.end()) return;

    // Queued before Destroy, which can run user code: a nested UnloadAT for the same tree then
    // finds it here and returns. After Collect, the null m_pATCoreData stops a repeated call
    // instead.
    m_vUnloadingAgent.push_back(pAT);
    pAT->Destroy();
}

AgentTree* AgentTreeManager::GetAT(int guid) const {
    // UnloadAT takes a tree out of neither list, so it can still be found here until Collect or
    // Shutdown removes it.
    for (auto* trees : {&m_vAgents, &m_vLoadingAgent})
        for (AgentTree* tree : *trees)
            if (tree->Guid == guid) return tree;
    return nullptr;
}

void AgentTreeManager::Update(float fFrameTime) {
    if (Walk::IsUnderWay()) return; // called from inside a tree

    // This must come before Collect, which erases from m_vAgents only. A tree loaded and unloaded
    // between two ticks would otherwise stay listed after its return to the pool.
    m_vAgents.insert(m_vAgents.end(), m_vLoadingAgent.begin(), m_vLoadingAgent.end());
    m_vLoadingAgent.clear();
    Collect();

    // Loads and unloads during this loop take effect in the next tick, but Shutdown may empty the list.
    for (size_t i = 0; i < m_vAgents.size(); ++i) {
        AgentTree& tree = *m_vAgents[i];
        log::Guard(tree.m_sName, [&] { tree.Update(fFrameTime); });
    }
}

void AgentTreeManager::Collect() {
    for (AgentTree* tree : m_vUnloadingAgent) {
        std::erase(m_vAgents, tree);
        // This may release the last hold on the nodes, which is why Collect must not run while a
        // walk stands on them.
        tree->m_pATCoreData = nullptr;
        tree->m_vBorrowed.clear();
        m_Pools.Return(*tree);
    }
    m_vUnloadingAgent.clear();

    for (AgentTreeTask* task : m_vDestroyingTask) m_PoolsTasks.Return(*task);
    m_vDestroyingTask.clear();
}

void AgentTreeManager::Shutdown() {
    for (auto* trees : {&m_vAgents, &m_vLoadingAgent}) {
        // Iterates over a copy, since unloading can run code that changes the lists. The trees
        // stay in m_vUnloadingAgent until the next Update collects them.
        for (AgentTree* tree : std::vector(*trees)) UnloadAT(tree);
        trees->clear();
    }
    ClearAutoGUID();
}

AgentTreeTask* AgentTreeManager::NewTask(AgentTree& pAT, Task& pData, int index) {
    AgentTreeTask& task = m_PoolsTasks.Take();
    task.SetData(pAT, pData, index);
    return &task;
}

// Calls `visit(table, key)` for each event key that the task is registered under.
template<class Visit> void AgentTreeManager::VisitEvents(const AgentTreeTask& task, Visit visit) {
    // A task can be registered under up to three keys: one with a name and an id but no object is
    // visited twice. Adding and removing both derive the keys from the data, so EnterType and the
    // custom keys must not change while the task is registered.
    const Task& data = *task.taskData();
    const EnterNode& enter = data.EnterNode;
    if (data.type != ETaskType::Custom || !enter.EnterType) return;

    EventData& events = m_vCustomTask[enter.EnterType];
    if (LifeId life = enter.CustomGO.Life(); life.slot) visit(events.EventByGOs, life); // even if the object is dead
    if (!enter.CustomName.empty()) visit(events.EventByNames, enter.CustomName);
    if (enter.CustomID) visit(events.Events, enter.CustomID);
}

void AgentTreeManager::OnAddTask(AgentTreeTask* pTask) {
    VisitEvents(*pTask, [&](auto& events, const auto& key) { events[key].push_back(pTask); });
}

void AgentTreeManager::OnRemoveTask(AgentTreeTask* pTask) {
    VisitEvents(*pTask, [&](auto& events, const auto& key) {
        // If the key is missing, this creates an empty list, which is erased again just below.
        Tasks& tasks = events[key];
        std::erase(tasks, Ref<AgentTreeTask>(pTask));
        if (tasks.empty()) events.erase(key);
    });

    pTask->Clear();
    // The task is not pooled yet, because m_vDoingTask or a running walk may still point to it.
    m_vDestroyingTask.push_back(pTask);
}

auto AgentTreeManager::FindTasks(uint16_t evenType, int handler) const -> const Tasks* {
    auto* events = FindIn(m_vCustomTask, evenType);
    return events ? FindIn(events->Events, handler) : nullptr;
}

auto AgentTreeManager::FindTasks(uint16_t evenType, std::string_view handler) const -> const Tasks* {
    auto* events = FindIn(m_vCustomTask, evenType);
    return events ? FindIn(events->EventByNames, handler) : nullptr;
}

auto AgentTreeManager::FindTasks(uint16_t evenType, SceneObject* handler) const -> const Tasks* {
    auto* events = FindIn(m_vCustomTask, evenType);
    return events && handler ? FindIn(events->EventByGOs, handler->Life()) : nullptr;
}

// Takes the parameter by value: it may be the value of a variable that a started task resets.
bool AgentTreeManager::Dispatch(const Tasks& tasks, UserData pParam) {
    // m_vDoingTask serves as a stack for nested events. If three tasks are queued and the first
    // fires an event with two receivers, the inner call starts at 3, grows the list to 5 and cuts
    // it back to 3. Access goes by index because the inner call may reallocate the vector. Copying
    // the tasks first also lets them be unregistered from `tasks` meanwhile.
    const size_t first = m_vDoingTask.size();
    for (auto& task : tasks)
        if (task && task->IsEnabled()) m_vDoingTask.push_back(task.Get());

    bool hasStarted = false;
    for (size_t i = first, end = m_vDoingTask.size(); i < end; ++i) {
        AgentTreeTask* task = m_vDoingTask[i];
        AgentTree* tree = task->pAT(); // null if an earlier task has unloaded it
        if (tree) log::Guard(tree->m_sName, [&] { hasStarted |= tree->ExecuteCustom(task, pParam); });
    }
    m_vDoingTask.resize(first);
    return hasStarted;
}

void AgentTreeManager::Register(AgentTreeDoActionCallback* pCallback) {
    if (pCallback) m_vCallback.entries.push_back(pCallback);
}

void AgentTreeManager::UnRegister(AgentTreeDoActionCallback* pCallback) {
    for (auto& callback : m_vCallback.entries) {
        if (callback.Get() != pCallback) continue;
        // The entry is emptied rather than erased, so callbacks can unregister during a FirstTrue
        // loop without shifting the others. One call removes one entry; a callback registered
        // twice needs two.
        callback = nullptr;
        return m_vCallback.Close();
    }
}

void AgentTreeManager::OnActionCallback(AgentTreeTask* pTask, ActionNode* pNode, int nFuncId) {
    m_vCallback.FirstTrue([&](auto& callback) {
        callback.OnAction(pTask, pNode, nFuncId);
        // False lets the loop go on, so that one callback does not hide the action from the next.
        return false;
    });
}

bool AgentTreeManager::OnFillCustomVariable(AgentTreeTask* pTask, Variable* pCustomVariable, const UserData& pData) {
    // Without data the variable loses its value, and the callbacks are not asked.
    if (!pData) {
        pCustomVariable->Destroy();
        return false;
    }
    if (m_vCallback.FirstTrue(
            [&](auto& callback) { return callback.OnFillCustomVariable(pTask, pCustomVariable, pData); }))
        return true;

    if (auto* user = VariableAs<VariableUser>(pCustomVariable)) {
        user->mValue = pData;
        if (user->hashCode ==
            GetClassHashCode(IUserData::type)) { // the variable accepts any class: record the actual one
            IUserData* object = pData.GetObject();
            // Data that holds no IUserData object is recorded by the hash of its own type.
            user->hashCode = object ? GetClassHashCode(object->Type()) : static_cast<int>(pData.TypeHash());
        }
    } else if (auto* component = VariableAs<VariableScriptRef>(pCustomVariable)) {
        component->mValue = pData.As<Component>();
    } else if (auto* object = VariableAs<VariableObject>(pCustomVariable)) {
        object->mValue = pData.As<EngineObject>();
    } else {
        // Variables of other kinds are left unchanged unless a callback has filled them.
        return false;
    }
    return true;
}

void AgentTreeManager::RegisterClass(IUserData* classData, int hashCode) {
    if (classData) m_ModuleMaps.Add(hashCode ? hashCode : GetClassHashCode(classData->Type()), classData);
}

void AgentTreeManager::UnRegisterClass(IUserData* classData, int hashCode) {
    // Removal goes by hash alone, and classData only supplies the hash when hashCode is 0. Pass
    // the same hashCode as to RegisterClass.
    if (classData) m_ModuleMaps.Remove(hashCode ? hashCode : GetClassHashCode(classData->Type()));
}

IUserData* AgentTreeManager::FindUserClass(int hashCode, const AgentTree* pAT) {
    if (!hashCode) return nullptr;
    // An owner of the tree takes precedence over a globally registered object of the same class.
    IUserData* owner = pAT ? pAT->GetOwnerClass(hashCode) : nullptr;
    return owner ? owner : m_ModuleMaps.Find(hashCode);
}

int AgentTreeManager::GetClassHashCode(const TypeInfo& type) {
    int hash = 0;
    // The first callback with a nonzero hash wins; 0 means that it does not know the type.
    m_vCallback.FirstTrue([&](auto& callback) { return (hash = callback.GetClassHashCode(type)) != 0; });
    return hash ? hash : static_cast<int>(type.hash);
}

const TypeInfo* AgentTreeManager::GetHashCodeClassType(int hashCode) {
    const TypeInfo* type = nullptr;
    m_vCallback.FirstTrue([&](auto& callback) { return (type = callback.GetHashCodeClass(hashCode)) != nullptr; });
    return type ? type : TypeInfo::Find(static_cast<uint32_t>(hashCode));
}

int AgentTreeManager::GetParentHashCode(int hashCode) {
    int hash = 0;
    m_vCallback.FirstTrue([&](auto& callback) { return (hash = callback.GetParentHashCode(hashCode)) != 0; });
    if (hash) return hash;

    const TypeInfo* type = TypeInfo::Find(static_cast<uint32_t>(hashCode));
    return type && type->base ? static_cast<int>(type->base->hash) : 0;
}

std::vector<int> AgentTreeManager::GetParentHashCodes(int hashCode) {
    // The result lists the nearest base first and leaves out the class itself. Callbacks could
    // report a circle, so a repeated hash ends the walk: with 10 -> 20 -> 30 -> 20, the parents of
    // 10 are 20 and 30.
    std::vector<int> parents;
    while ((hashCode = GetParentHashCode(hashCode)) &&
        std::find(parents.begin(), parents.end(), hashCode) == parents.end())
        parents.push_back(hashCode);
    return parents;
}

}
