/*
 * Runs one loaded tree on shared data: it finds nodes and variables by GUID, starts tasks and
 * updates the running ones. Init indexes and links the data, then creates a task for each entry.
 * Enter and ExecuteCustom play a task and put it in m_vTasking, which Update walks until each task
 * reports that it is done; the tick task is driven separately. Tasks can run code that unloads the
 * tree, so the methods compare saved pointers or check m_bEnable and list sizes again after such
 * calls.
 */
#include "agenttree/AgentTree.h"

#include "agenttree/AgentTreeManager.h"
#include "agenttree/Walk.h"
#include "core/Logger.h"

#include <algorithm>

namespace morvane::AT {

static AgentTreeManager& Manager() { return AgentTreeManager::getInstance(); }

std::string AgentTree::Name() const { return "agent tree " + std::to_string(Guid) + " '" + m_sName + "'"; }

bool AgentTree::Init(std::shared_ptr<AgentTreeCoreData> pATData, const std::string& name) {
    m_sName = name;
    m_bEndless = false;
    m_pATCoreData = std::move(pATData);
    AgentTreeCoreData& data = *m_pATCoreData;
    // A failure here comes before the data's m_nTrees is raised and before tasks exist, so the
    // caller can pool the tree again without calling Destroy.
    if (std::string error = data.Index(); !error.empty()) {
        Logger::Error(Name() + " is not loaded: " + error);
        m_pATCoreData = nullptr;
        return false;
    }

    AgentTreeManager::AdjustMaxGUID(data.m_nMaxGUID, false);
    // Linking looks nodes up through this tree, so m_pATCoreData must be set and indexed first.
    data.Init(*this);
    for (size_t i = 0; i < data.Tasks.size(); ++i) AddTask(data.Tasks[i], static_cast<int>(i));

    // Only the first tree of the data resets it; later ones must not disturb those already running.
    if (data.m_nTrees++ == 0)
        for (Task& task : data.Tasks) task.EnterNode.Reset();
    m_bEnable = data.bEnable;
    return true;
}

void AgentTree::AddTask(Task& pTask, int index) {
    if (std::any_of(m_vTask.begin(), m_vTask.end(), [&](auto* task) { return task->taskData() == &pTask; })) return;

    AgentTreeTask* task = Manager().NewTask(*this, pTask, index);
    m_vTask.push_back(task);
    Manager().OnAddTask(task);

    // If the data holds several tasks of one of these types, the last one added takes the role.
    if (pTask.type == ETaskType::Start) m_pStartTask = task;
    if (pTask.type == ETaskType::Tick) m_pTickTask = task;
    if (pTask.type == ETaskType::Exit) m_pExitTask = task;
}

// m_pATCoreData stays set, as a walk further up the stack may still stand on its nodes. The
// emptied lists and null task pointers are what Enter and Update use to notice the unload.
void AgentTree::Destroy() {
    for (AgentTreeTask* task : m_vTask) Manager().OnRemoveTask(task);
    m_vTask.clear();
    m_vTasking.clear();
    m_pStartTask = m_pTickTask = m_pExitTask = m_pCurExcudingTask = nullptr;

    m_OwnerClass.Clear();
    m_OwnerParentClass.Clear();
    onGetVariable = nullptr;
    m_bEnable = false;

    // The variables belong to the data, not to one tree. With two trees on it, the first unload
    // takes the count from 2 to 1 and leaves them alone; the second reaches 0 and destroys their
    // values.
    if (--m_pATCoreData->m_nTrees == 0) m_pATCoreData->Locals.ForEach([](Variable& variable) { variable.Destroy(); });
}

void AgentTree::Borrow(const AgentTree& other) {
    auto& data = other.m_pATCoreData;
    if (std::find(m_vBorrowed.begin(), m_vBorrowed.end(), data) == m_vBorrowed.end()) m_vBorrowed.push_back(data);
}

ExcudeNode* AgentTree::GetExcudeNode(int guid) const {
    return m_pATCoreData ? m_pATCoreData->m_vNodes.FindOrNull(guid) : nullptr;
}

RefPort* AgentTree::GetRefPort(int id) const {
    return m_pATCoreData ? m_pATCoreData->m_vRefPorts.FindOrNull(id) : nullptr;
}

const RuntimeStruct& AgentTree::GetStruct(const std::string& name) const {
    auto* found = m_pATCoreData ? m_pATCoreData->m_vStructData.Find(name) : nullptr;
    return found ? *found : RuntimeStruct::DEFAULT;
}

Variable* AgentTree::FindVariable(int guid, EVariableType kind) const {
    auto ofKind = [&](Variable* variable) {
        bool fits = variable && (kind == EVariableType::Null || variable->Kind() == kind);
        return fits ? variable : nullptr;
    };

    if (!guid) return nullptr;
    // An own variable with this GUID ends the search even if its kind does not fit, and the result
    // is then null. A global one of the wrong kind still lets onGetVariable answer.
    if (m_pATCoreData)
        if (auto* own = m_pATCoreData->m_Variables.Find(guid)) return ofKind(*own);
    if (Variable* global = ofKind(Manager().GetVariableFactory().GetGlobalVariable<Variable>(guid, false)))
        return global;
    return onGetVariable ? ofKind(onGetVariable(guid)) : nullptr;
}

void AgentTree::AddOwnerClass(IUserData* pOwner, int hashCode) {
    if (!pOwner) return;
    if (!hashCode) hashCode = Manager().GetClassHashCode(pOwner->Type());
    // A later owner with the same hash replaces the earlier one, and it also takes over the base
    // classes that both share.
    m_OwnerClass[hashCode] = pOwner;
    for (int parent : Manager().GetParentHashCodes(hashCode)) m_OwnerParentClass[parent] = pOwner;
}

IUserData* AgentTree::GetOwnerClass(int hashCode) const {
    auto find = [](auto& owners, int hash) {
        auto* found = owners.Find(hash);
        return found ? found->Get() : nullptr;
    };

    // Take an owner of class Character, derived from Actor. Asking for Character hits the first
    // map and asking for Actor the second. Asking for Player, derived from Character, gets there
    // through the last loop, so the result can be of a base class of the one requested.
    if (m_OwnerClass.IsEmpty()) return nullptr;
    if (IUserData* owner = find(m_OwnerClass, hashCode)) return owner;
    if (IUserData* owner = find(m_OwnerParentClass, hashCode)) return owner;
    for (int parent : Manager().GetParentHashCodes(hashCode))
        if (IUserData* owner = find(m_OwnerClass, parent)) return owner;
    return nullptr;
}

void AgentTree::Resume(AgentTreeTask& task) {
    // Update drives the tick task itself, so listing it would run it twice per tick. The search
    // keeps other tasks from being listed twice.
    if (&task != m_pTickTask && std::find(m_vTasking.begin(), m_vTasking.end(), &task) == m_vTasking.end())
        m_vTasking.push_back(&task);
}

// Walks by index, as destroying user data may unload the tree.
void AgentTree::ResetTasks() {
    for (size_t i = 0; i < m_vTask.size(); ++i) m_vTask[i]->Reset();
}

void AgentTree::Enter() {
    if (!m_bEnable) return;
    m_pCurExcudingTask = nullptr;

    AgentTreeTask* start = m_pStartTask;
    // Calling Enter again has no effect while the start task plays or still waits in the list.
    if (!start || start->IsPlaying() || std::find(m_vTasking.begin(), m_vTasking.end(), start) != m_vTasking.end())
        return;

    ResetTasks();
    m_vTasking.clear();
    start->Play();
    if (start == m_pStartTask) Resume(*start); // its first nodes may have unloaded the tree
}

void AgentTree::Update(float fFrame) {
    if (!m_bEnable) return;

    AgentTreeTask* tick = m_pTickTask;
    // A tick task that is still waiting is only updated; it is played again once its Update
    // returns false. The second comparison skips that if the update unloaded the tree.
    if (tick && !tick->Update(fFrame) && tick == m_pTickTask) tick->Play();

    int updates = 0;
    for (size_t i = 0; i < m_vTasking.size();) { // tasks that are started meanwhile run in the same tick
        AgentTreeTask* task = m_pCurExcudingTask = m_vTasking[i];
        // The limit counts task updates of the whole tick. On reaching it, the remaining tasks
        // keep their places in m_vTasking for the next tick, and m_bEndless limits the message to
        // one per load.
        if (++updates > Walk::MaxNodes) {
            if (!std::exchange(m_bEndless, true))
                Logger::Error(Name() + ": tasks start each other without end; they continue in the next tick");
            break;
        }
        // After an erase, i stays put because the next task has moved into its place: when the
        // second of three tasks ends, the third is then at index 1. The check guards against an
        // update that emptied or changed the list.
        if (task->Update(fFrame)) ++i;
        else if (i < m_vTasking.size() && m_vTasking[i] == task) m_vTasking.erase(m_vTasking.begin() + i);
    }
    m_pCurExcudingTask = nullptr;
}

void AgentTree::Exit() {
    if (!m_bEnable) return;

    if (m_pCurExcudingTask && m_pCurExcudingTask->IsPlaying()) m_pCurExcudingTask->ContinueNext();
    m_pCurExcudingTask = nullptr;

    // The exit task has to play before ResetTasks, which resets it along with all the others.
    if (m_pExitTask && !m_pExitTask->IsPlaying()) m_pExitTask->Play();
    ResetTasks();
}

bool AgentTree::ExecuteCustom(AgentTreeTask* pTask, UserData pParam) {
    if (!pTask || !m_bEnable) return false;

    // Play resets again. A bound variable may be reset before its source, and needs both passes to lose the last run's
    // value.
    pTask->Reset();
    if (!m_bEnable) return true; // destroying user data unloaded the tree

    // Listing comes before Play because Play may unload the tree; nothing after it touches the
    // members. A task that is already listed keeps its place and starts over.
    Resume(*pTask);
    m_pCurExcudingTask = pTask;
    pTask->Play(std::move(pParam));
    return true;
}

// Only the first match in data order is tried, even if others fit.
bool AgentTree::StartFirst(auto fits, const UserData& pParam) {
    if (!m_bEnable) return false;
    auto found = std::find_if(
        m_vTask.begin(), m_vTask.end(), [&](AgentTreeTask* task) { return fits(task->taskData()->EnterNode); });
    return found != m_vTask.end() && ExecuteCustom(*found, pParam);
}

bool AgentTree::ExecuteCustom(int nID, const UserData& pParam) {
    // Without the check, an id of 0 would match a task whose CustomID is 0. The name and object
    // overloads refuse empty and null keys for the same reason.
    return nID > 0 && StartFirst([&](const EnterNode& enter) { return enter.CustomID == nID; }, pParam);
}

bool AgentTree::ExecuteCustom(std::string_view strName, const UserData& pParam) {
    return !strName.empty() && StartFirst([&](const EnterNode& enter) { return enter.CustomName == strName; }, pParam);
}

bool AgentTree::ExecuteCustom(SceneObject* pGo, const UserData& pParam) {
    return pGo && StartFirst([&](const EnterNode& enter) { return enter.CustomGO.Get() == pGo; }, pParam);
}

bool AgentTree::ExecuteCustom(uint16_t enterType, UserData pParam) {
    bool hasStarted = false;
    // A started task may disable or unload the tree, so m_bEnable and the size are read again
    // before each step.
    for (size_t i = 0; i < m_vTask.size() && m_bEnable; ++i)
        if (m_vTask[i]->taskData()->EnterNode.EnterType == enterType) hasStarted |= ExecuteCustom(m_vTask[i], pParam);
    return hasStarted;
}

bool AgentTree::ExecuteEvent(uint16_t type, int nID, const UserData& pParam) {
    return m_bEnable && Manager().ExecuteEvent(type, nID, pParam);
}

bool AgentTree::ExecuteEvent(uint16_t type, std::string_view strName, const UserData& pParam) {
    return m_bEnable && Manager().ExecuteEvent(type, strName, pParam);
}

bool AgentTree::ExecuteEvent(uint16_t type, SceneObject* handler, const UserData& pParam) {
    return m_bEnable && Manager().ExecuteEvent(type, handler, pParam);
}

}
