/*
 * Runs a task as a queue of nodes. Play resets the nodes, stores the start parameter, queues the
 * first node and calls Update, which works through the queue. Because a node can restart or stop
 * its own task, Update and ExcudeAction take a mark of m_Turn before running one and leave the
 * queue alone once that mark has ended.
 */
#include "agenttree/AgentTreeTask.h"

#include "agenttree/AgentTreeManager.h"
#include "agenttree/Operations.h"
#include "agenttree/Walk.h"
#include "engine/scene/Clock.h"

#include <algorithm>

namespace morvane::AT {

bool AgentTreeTask::IsEnabled() const { return m_pTree && m_pTree->IsEnable(); }
float AgentTreeTask::GetDeltaTime() const { return theClock.deltaTime; }
ExcudeNode* AgentTreeTask::GetExcudeNode(int guid) const { return m_pTree ? m_pTree->GetExcudeNode(guid) : nullptr; }
Variable* AgentTreeTask::FindVariable(int guid, EVariableType kind) const {
    return m_pTree ? m_pTree->FindVariable(guid, kind) : nullptr;
}

APINode* AgentTreeTask::GetAPINode(int guid, int ownerAT) const {
    AgentTree* owner = ownerAT ? AgentTreeManager::getInstance().GetAT(ownerAT) : m_pTree;
    if (!owner || !m_pTree) return nullptr;

    auto* function = dynamic_cast<APINode*>(owner->GetExcudeNode(guid));
    if (function && owner != m_pTree) m_pTree->Borrow(*owner);
    return function;
}

void AgentTreeTask::SetData(AgentTree& tree, Task& data, int index) {
    m_pTree = &tree;
    m_pTaskData = &data;
    m_lTaskID = tree.Guid | index;
    data.EnterNode.Init(tree);
}

void AgentTreeTask::Clear() {
    Stop();
    // Keyed by port addresses, so the choices must not be carried over into another tree.
    m_vChoices.Clear();
    m_pTree = nullptr;
    m_pTaskData = nullptr;
    m_lTaskID = 0;
}

void AgentTreeTask::Stop() {
    // Ends the marks held by a running Update or ExcudeAction, which then stop using the queue
    // cleared here.
    m_Turn.Next();
    m_vReturns.clear();
    m_vQueueActions.clear();
    m_bPlay = false;
}

// Destroying user data may unload the tree, which clears m_pTaskData.
void AgentTreeTask::Reset() {
    if (Task* data = m_pTaskData) {
        data->EnterNode.Destroy();
        data->EnterNode.Reset();
    }
    Stop();
}

void AgentTreeTask::Play(UserData pData) {
    if (!m_pTaskData || !m_pTaskData->EnterNode.Action) return;
    Reset();
    if (!m_pTaskData) return;

    // Taken after Reset, which would have ended an earlier mark.
    const Epoch::Mark turn = m_Turn.Now();
    if (Variable* param = m_pTaskData->EnterNode.Param.variable)
        AgentTreeManager::getInstance().OnFillCustomVariable(this, param, pData);
    if (!turn) return; // the callback restarted or stopped the task

    AddDoAction(*m_pTaskData->EnterNode.Action);
    m_bPlay = true;
    Update(0);
}

// A node may restart its own task or unload the tree. The queue is then no longer the same, so the walk ends.
bool AgentTreeTask::Update(float fFrame) {
    if (!m_bPlay) return false;
    // The call that completes the last node still returns true; the next one finds the queue empty
    // and releases the parameter's objects.
    if (m_vQueueActions.empty()) {
        m_pTaskData->EnterNode.Param.Destroy();
        return false;
    }

    Walk walk(m_pTree);
    const Epoch::Mark turn = m_Turn.Next();
    // The index moves only past a node that stays. With A and B queued and C following A,
    // completing A leaves B and C, which both still come up in this call.
    for (size_t i = 0; i < m_vQueueActions.size();) {
        ExcudeNode& node = *m_vQueueActions[i];
        if (!Walk::Allows(node)) return true;
        bool isDone = DoAction(node, fFrame);
        if (!turn) return m_bPlay;
        if (isDone) Complete(i);
        else ++i;
    }
    return true;
}

void AgentTreeTask::ContinueNext() {
    if (!m_bPlay || m_vQueueActions.empty()) return;
    Complete(0);
    Update(0);
}

void AgentTreeTask::Complete(size_t index) {
    ExcudeNode& node = *m_vQueueActions[index];
    if (!node.outArgvs.empty()) RememberReturn(node.GUID);
    m_vQueueActions.erase(m_vQueueActions.begin() + index);
    for (ExcudeNode* next : node.nextActions) AddDoAction(*next);
}

// Only a node's latest entry matters, so older ones are dropped before the list would grow.
void AgentTreeTask::RememberReturn(int guid) {
    // With 7, 9, 7 in a full list, adding 4 gives 9, 7, 4, so a loop does not lengthen the list on
    // each pass.
    if (m_vReturns.size() == m_vReturns.capacity()) {
        auto isLater = [&](auto place) { return std::find(place + 1, m_vReturns.end(), *place) != m_vReturns.end(); };
        auto kept = m_vReturns.begin();
        for (auto place = m_vReturns.begin(); place != m_vReturns.end(); ++place)
            if (!isLater(place)) *kept++ = *place;
        m_vReturns.erase(kept, m_vReturns.end());
    }
    m_vReturns.push_back(guid);
}

// Takes the alternative whose producer completed last: after 3 and then 5, the variable of 5.
// Later completions do not change a cached choice, but a search that finds nothing is repeated at
// the next call.
Variable* AgentTreeTask::Choose(const Port& port) {
    if (m_vReturns.empty()) {
        for (auto& [producer, variable] : port.dummyMap)
            if (variable->IsFlag(EFlag::Declaration)) return variable;
        return nullptr;
    }

    if (Variable** known = m_vChoices.Find(&port)) return *known;
    for (auto guid = m_vReturns.rbegin(); guid != m_vReturns.rend(); ++guid)
        for (auto& [producer, variable] : port.dummyMap)
            if (producer == *guid) return m_vChoices[&port] = variable;
    return nullptr;
}

void AgentTreeTask::AddDoAction(ExcudeNode& pAction) {
    if (std::find(m_vQueueActions.begin(), m_vQueueActions.end(), &pAction) != m_vQueueActions.end()) return;
    pAction.bDeltaing = false; // In a loop, the node has waited before.
    m_vQueueActions.push_back(&pAction);
}

void AgentTreeTask::StartAction(ExcudeNode& pAction) {
    if (!m_bPlay) return;
    AddDoAction(pAction);
    m_pTree->Resume(*this);
}

bool AgentTreeTask::ExcudeAction(ExcudeNode& pNode, int functionId) {
    Walk walk(m_pTree);
    // Reads the mark without advancing the epoch, which would end the mark of an Update that is
    // running this node.
    const Epoch::Mark turn = m_Turn.Now();
    if (!m_pTree || !Walk::Allows(pNode) || !ExcudeDO(pNode, functionId)) return false;

    if (turn)
        for (ExcudeNode* next : pNode.nextActions) AddDoAction(*next);
    return true;
}

// Counts down a wait instead of running the node again: 0.5 seconds with ticks of 0.2 become 0.3,
// 0.1 and -0.1, so the third tick completes it.
bool AgentTreeTask::DoAction(ExcudeNode& pNode, float fFrame) {
    if (!pNode.bDeltaing) return ExcudeDO(pNode, 0);
    pNode.fDeltaTime = pNode.fDeltaTime > 0 ? pNode.fDeltaTime - fFrame : 0;
    return pNode.fDeltaTime <= 0;
}

bool AgentTreeTask::ExcudeDO(ExcudeNode& pNode, int functionId) {
    ActionNode* action = pNode.AsAction();
    return !action || DoInerAction(*action, functionId);
}

// A built-in operation decides whether the node completes; an action passed to the script modules
// completes at once, whatever they return.
bool AgentTreeTask::DoInerAction(ActionNode& pNode, int funcId) {
    if (Operation operation = FindOperation(funcId ? funcId : pNode.actionType)) return operation(*this, pNode);
    AgentTreeManager::getInstance().OnActionCallback(this, &pNode, funcId);
    return true;
}

}
