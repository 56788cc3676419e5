/*
 * Keeps the loaded agents in an ordered map and reaches them for frames, events and clearing
 * through VisitAgents, which first notes them in m_vDoing, so that whatever a node sets off may
 * load or unload agents meanwhile. What nodes ask of the game goes to the callback list, in its
 * order. Agents, timers, tasks and argument lists are taken from pools and reset before they
 * return there.
 */
#include "ai/AISystem.h"

#include "ai/AIData.h"
#include "engine/scene/Destroy.h"
#include "framework/module/AFrameworkBase.h"

#include <cmath>

namespace morvane {

REGISTER(AISystem)

AISystem::AISystem() = default;

AISystem::~AISystem() {
    for (auto& [guid, agent] : m_vAIs) delete agent;
}

void AISystem::Awake() {
    Clear();
    m_AIDatas = std::make_shared<AIDataTable>();
    m_bEnableLog = false;
}

// Clear goes first because it frees the agents into ms_vRecycle, which is emptied after it.
void AISystem::OnDestroy() {
    Clear();
    m_vCallback.Clear();
    ms_vRecycle.Clear();
    m_vRunTimerPools.Clear();
    m_vRunTaskPools.Clear();
    m_vRunValuesPools.Clear();
}

// Visits the agents that are loaded now, and still are when their turn comes.
template<class Visit> void AISystem::VisitAgents(const IUserData* pTrigger, Visit visit) {
    // A nested visit appends behind this stretch and cuts back to its own start. With three agents
    // noted at 0 to 2, an event raised by the second one uses the entries from 3 on. The loop
    // works with indexes because such growth can move the elements.
    size_t first = m_vDoing.size();
    for (auto& [guid, agent] : m_vAIs)
        if (!pTrigger || agent->bindTrigger() == pTrigger) m_vDoing.emplace_back(agent);

    for (size_t i = first, end = m_vDoing.size(); i < end; ++i)
        if (AIAgent* agent = m_vDoing[i].Get()) log::Guard(agent->Type().name, [&] { visit(*agent); });
    m_vDoing.resize(first);
}

// The agents count whole milliseconds. What a frame has beyond them counts in the next one.
void AISystem::Update(float fTime) {
    // Rounds to the nearest millisecond and carries the difference, which may be negative. Frames
    // of 16.6 ms give 17 (-0.4 left), then 16 (0.2 left), then 17 (-0.2 left), so the sum stays
    // within half a millisecond of the real time.
    m_fSpareMilliseconds += fTime * 1000.0;
    const double whole = std::floor(m_fSpareMilliseconds + 0.5);
    m_fSpareMilliseconds -= whole;

    const float step = static_cast<float>(whole) * 0.001f;
    VisitAgents(nullptr, [&](AIAgent& agent) { agent.Update(step); });
}

int AISystem::GetRuntime() const { return m_pFramework ? static_cast<int>(m_pFramework->GetRunTime()) : 0; }

// ---- Graphs

void AISystem::Init(std::shared_ptr<AIDataTable> aiDatas, const AIVariableList* variables) {
    m_GlobalVariables.Clear();
    for (const auto& variable : variables ? *variables : AIVariableList()) {
        if (!variable) continue;
        variable->isGlobal = true;
        m_GlobalVariables[variable->GUID] = variable;
    }
    ResetGlobalValues();

    m_AIDatas = aiDatas;
    if (aiDatas)
        for (auto& [guid, graph] : AIDataTable(*aiDatas)) // a copy: building events calls the script layer
            if (graph) graph->Init(this);
}

void AISystem::ResetGlobalValues() {
    m_vGlobalValues.Clear();
    for (auto& [guid, variable] : m_GlobalVariables) m_vGlobalValues[guid] = variable->value;
}

std::shared_ptr<AIData> AISystem::GetAIData(int guid) const {
    return m_AIDatas ? m_AIDatas->FindOrNull(guid) : nullptr;
}

AIVariable* AISystem::GetGlobalVariable(int guid) const {
    auto* found = m_GlobalVariables.Find(guid);
    return found ? found->get() : nullptr;
}

// ---- Agents

AIAgent* AISystem::Load(int aiID) {
    std::shared_ptr<AIData> graph = GetAIData(aiID);
    return graph ? Load(std::move(graph)) : nullptr;
}

AIAgent* AISystem::Load(std::shared_ptr<AIData> pData) {
    AIAgent* agent = Malloc();
    agent->GUID(++ms_nAutoGUID);
    agent->Init(std::move(pData));
    // Entered only after Init, so a visit started from there does not reach the new agent yet.
    m_vAIs.Add(agent->GUID(), agent);
    return agent;
}

void AISystem::Unload(AIAgent* pAI) {
    if (pAI) Free(pAI);
}

void AISystem::Clear() {
    // Free takes each agent out of m_vAIs, so the map itself could not be looped over here.
    VisitAgents(nullptr, [&](AIAgent& agent) { Free(&agent); });
    ResetGlobalValues();
    m_fSpareMilliseconds = 0;
}

AIAgent* AISystem::FindAgent(int guid) const { return m_vAIs.FindOrNull(guid); }

// ---- Events

bool AISystem::OnAI(IUserData* pTrigger, int type, std::span<const int> argvs) {
    // While m_nCatchHolders is above 0, types without any trigger node are delivered too. The
    // result is true even if the visit is skipped.
    const int* triggerNodes = m_vTriggerCounts.Find(type);
    if ((triggerNodes && *triggerNodes > 0) || m_nCatchHolders > 0)
        VisitAgents(pTrigger, [&](AIAgent& agent) { agent.OnAI(type, argvs); });
    return true;
}

bool AISystem::OnAI(AIAgent* pAgent, int type, std::span<const int> argvs) {
    if (!pAgent || !pAgent->bindTrigger()) return false;
    pAgent->OnAI(type, argvs);
    return true;
}

// ---- Callbacks

void AISystem::Callbacks::MoveToFront(const AISystemCallback* callback) {
    auto found = std::ranges::find_if(entries, [&](auto& entry) { return entry.Get() == callback; });
    // The callback must be in the list, as found + 1 has to be valid; Register adds it first.
    // Moving C in A, B, C gives C, A, B: the others keep their order.
    std::rotate(entries.begin(), found, found + 1);
}

void AISystem::Register(AISystemCallback* callback, bool bHead) {
    if (!callback) return;
    m_vCallback.Add(callback);
    if (bHead) m_vCallback.MoveToFront(callback);
}

bool AISystem::OnExcudeNode(AAIProcesser* pAgent, AIBase* pBase) {
    return m_vCallback.FirstTrue(&AISystemCallback::OnExcudeAINode, pAgent, pBase);
}

void AISystem::OnExcudeNodeEnd(AAIProcesser* pAgent, AIBase* pBase) {
    m_vCallback.Call(&AISystemCallback::OnExcudeAINodeEnd, pAgent, pBase);
}

void AISystem::OnAIAgentActived(AIAgent* pAgent, bool bActived) {
    m_vCallback.Call(&AISystemCallback::OnAIAgentActived, pAgent, bActived);
}

void AISystem::TriggerEvent(AAIProcesser* pAgent, IUserData* pTrigger, const UserData& pEvent, int triggerGUID) {
    m_vCallback.FirstTrue(&AISystemCallback::OnTriggerAIEvent, pAgent, pTrigger, pEvent, triggerGUID);
}

UserData AISystem::BuildEvent(const std::string& strEvent) {
    UserData event;
    m_vCallback.Walk([&](const Ref<AISystemCallback>& callback) {
        return CallListener(callback, [&](AISystemCallback& target) {
            // The walk ends at the first event that is not empty. If there is none, the result is
            // empty.
            event = target.OnBuildEvent(strEvent);
            return static_cast<bool>(event);
        });
    });
    return event;
}

int AISystem::GetTypeArgvCount(int type, bool bMustReq) {
    int count = 0;
    m_vCallback.Walk([&](const Ref<AISystemCallback>& callback) {
        return CallListener(callback, [&](AISystemCallback& target) {
            count = target.OnGetAITypeArgvCount(type, bMustReq);
            return count > 0;
        });
    });
    // If no callback gave more than 0, count holds the last answer, which may be negative.
    return std::max(count, 0);
}

// ---- Pools

// A processor whose nodes are still on the call stack must not be reused: they would go on for its next owner.
template<class T> void AISystem::Release(T& processor, Pool<T>& pool) {
    processor.Destroy();
    if (processor.IsRunning()) {
        // AIWalk::Step returns false from now on, which ends the walks still on the stack.
        processor.m_bReleased = true;
        FreeLater(&processor);
    } else {
        pool.Return(processor);
    }
}

AIAgent* AISystem::Malloc() {
    AIAgent& agent = ms_vRecycle.Take();
    agent.m_pSystem = this;
    return &agent;
}

void AISystem::Free(AIAgent* pAi) {
    // A second call for an agent that is already pooled or marked as released does nothing.
    if (!pAi || ms_vRecycle.Has(*pAi) || pAi->IsReleased()) return;

    // Compares pointers: an agent that was not loaded has no entry and goes straight to Release.
    auto loaded = std::ranges::find_if(m_vAIs, [&](auto& entry) { return entry.second == pAi; });
    if (loaded != m_vAIs.end()) m_vAIs.Remove(loaded->first);
    Release(*pAi, ms_vRecycle);
}

std::unique_ptr<RuntimeTimer> AISystem::MallocTimer() {
    return std::unique_ptr<RuntimeTimer>(&m_vRunTimerPools.Take());
}

void AISystem::FreeTimer(std::unique_ptr<RuntimeTimer> pTimer) {
    if (!pTimer) return;
    *pTimer = {};
    m_vRunTimerPools.Return(*pTimer.release());
}

std::unique_ptr<AITaskProcess> AISystem::MallocTask() {
    AITaskProcess& process = m_vRunTaskPools.Take();
    process.m_pSystem = this;
    return std::unique_ptr<AITaskProcess>(&process);
}

void AISystem::FreeTask(std::unique_ptr<AITaskProcess> pTask) {
    if (!pTask) return;
    pTask->pTask = nullptr;
    // Goes through Release because a task can be freed while its nodes are still running.
    Release(*pTask.release(), m_vRunTaskPools);
}

std::unique_ptr<RuntimeValues> AISystem::MallocRunValues() {
    return std::unique_ptr<RuntimeValues>(&m_vRunValuesPools.Take());
}

void AISystem::FreeRunValues(std::unique_ptr<RuntimeValues> pPtr) {
    if (!pPtr) return;
    pPtr->Clear();
    m_vRunValuesPools.Return(*pPtr.release());
}

}
