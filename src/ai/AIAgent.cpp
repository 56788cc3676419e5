/*
 * Assembles an agent from its graph and that graph's ancestors, then runs their nodes. Building
 * collects trigger nodes in one list, which OnAI searches by event type, and starts timers that
 * the base class drives. Task nodes become separate processes that InnerUpdate counts down, runs
 * once and hands back to the system. Trigger nodes are raw pointers into the graphs, so the graphs
 * must outlive any run that is still using them.
 */
#include "ai/AIAgent.h"

#include "ai/AIData.h"
#include "ai/AIRun.h"
#include "ai/AISystem.h"
#include "core/Wrapping.h"

#include <algorithm>

namespace morvane {

REGISTER(AIAgent)

int AIAgent::GetAIID() const { return m_pAIData ? m_pAIData->GUID : 0; }
AIBase* AIAgent::GetSelfNode(int guid) const { return m_pAIData ? m_pAIData->GetBase(guid) : nullptr; }

// ---- Life

void AIAgent::Init(std::shared_ptr<AIData> pData) {
    m_pAIData = std::move(pData);
    bEnable(false);
    bindTrigger(nullptr);
    // Comes last, as OnReBuild reads the graph set above.
    ReBuild();
}

void AIAgent::Exit() {
    bEnable(false);
    Reset();
}

void AIAgent::Unload() {
    if (m_pSystem) m_pSystem->Unload(this);
}

void AIAgent::OnReBuild() {
    DropGraphs();
    // The own graph goes first, so that its overriding nodes can keep out inherited ones of the
    // same type.
    OnBuild(m_pAIData, false);
    BuildInherit(m_pAIData, true);
    Reset();
}

void AIAgent::OnReset() {
    if (!m_pAIData) return;

    m_pAIData->Reset();
    for (auto& graph : m_pAIInherits) graph->Reset();
    FreeTasks();
}

void AIAgent::OnDestroy() {
    DropGraphs();
    m_pAIData = nullptr;
    m_nGUID = 0;
}

// ---- Graphs

void AIAgent::OnBuild(const std::shared_ptr<AIData>& aiData, bool bInheritCheck) {
    if (!aiData) return;
    m_vBuiltGraphs.push_back(aiData);

    for (AINode& node : aiData->vNodes) AddTriggerNode(node, bInheritCheck);
    // Timers without a positive time are not started.
    for (AITimer& timer : aiData->vTimers)
        if (timer.fTime > 0) StartTimer(timer);
    for (AIVariable& variable : aiData->vVariables) {
        variable.ownerAI = aiData.get(); // part of its key; a graph that was never initialised has not set it
        SetVariableValue({&variable, variable.value});
    }
}

void AIAgent::AddTriggerNode(AINode& node, bool bInheritCheck) {
    auto hasSameType = [&](const AINode* other) { return other->type == node.type; };
    int replaced = 0;
    if (bInheritCheck) {
        // Searched from the back, since the node added last for a type decides whether more may
        // follow.
        auto last = std::find_if(m_vTriggerNodes.rbegin(), m_vTriggerNodes.rend(), hasSameType);
        if (last != m_vTriggerNodes.rend() && (*last)->inheritOverride) return;
    } else {
        replaced = static_cast<int>(std::erase_if(m_vTriggerNodes, hasSameType));
    }

    m_vTriggerNodes.push_back(&node);
    // Keeps the system's count per type in step with the list: one node that replaces two changes
    // it by -1.
    if (m_pSystem) m_pSystem->m_vTriggerCounts[node.type] += 1 - replaced;
}

void AIAgent::BuildInherit(const std::shared_ptr<AIData>& aiData, bool bBuild) {
    if (!aiData || aiData->inheritGUID == 0 || !m_pSystem) return;

    std::shared_ptr<AIData> parent = m_pSystem->GetAIData(aiData->inheritGUID);
    if (!parent || std::ranges::count(m_pAIInherits, parent)) return;

    // Listed before the recursion, so graphs that inherit from each other in a ring stop at the
    // first repeat. If graph 1 inherits 2 and 2 inherits 3, the list reads 2, 3, but nodes are
    // added from 3 before 2.
    m_pAIInherits.push_back(parent);
    BuildInherit(parent, true);
    if (bBuild) OnBuild(parent, true);
}

// The counts are lowered while the nodes still exist, so this has to precede the release of the
// graphs.
void AIAgent::DropGraphs() {
    FreeTasks();
    if (m_pSystem)
        for (const AINode* node : m_vTriggerNodes) --m_pSystem->m_vTriggerCounts[node->type];
    m_vTriggerNodes.clear();
    m_pAIInherits.clear();
    // During a walk, a node of these graphs may be on the call stack. They are then kept until a
    // later call finds the agent idle.
    if (!IsRunning()) m_vBuiltGraphs.clear();
}

// ---- Events

void AIAgent::OnAI(int type, std::span<const int> argvs) {
    if (!bEnable() || !bindTrigger()) return;

    AIWalk walk(*this);
    {
        AIRun run(*this);
        // Indexed, with the size read each time, because a node may rebuild the list while it
        // runs.
        for (size_t i = 0; i < m_vTriggerNodes.size(); ++i)
            if (m_vTriggerNodes[i]->type == type) m_vTriggerNodes[i]->Excude(this, argvs);
    }
    // The braces above end this event's run first, so an event raised inside another leaves the
    // cache to the outer one.
    if (!IsInEvent() && !HasTimers() && !GetCatchDatas().IsEmpty()) ClearCatchDatas();
}

bool AIAgent::DoAI(int type, std::span<const int> argvs) {
    if (!m_pSystem || !bindTrigger()) return false;
    OnAI(type, argvs);
    return true;
}

// ---- Tasks

void AIAgent::ExucdeTask(AITask* pTask, AAIProcesser* pTriggerAgent) {
    if (!pTask || pTask->Vars.empty() || !m_pSystem) return;

    // Refers to the process, not to its slot, so it stays valid when the list grows.
    AITaskProcess& process = *m_vTasks.emplace_back(m_pSystem->MallocTask());
    const AI::DummyPort& delay = pTask->Vars[0];
    process.pAgent = this;
    process.pTask = pTask;
    process.delayVariable = delay.pVariable;
    process.delayTime = delay.GetValue(pTriggerAgent ? pTriggerAgent : this);
    process.bEnable(true);
    process.bindTrigger(bindTrigger());
    process.ReBuild();

    // Has to follow ReBuild, which empties the variables and the cache.
    process.CopyContext(*this);
    if (pTriggerAgent) process.CopyContext(*pTriggerAgent);
}

void AIAgent::InnerUpdate(float fFrameTime) {
    AISystem* system = m_pSystem.Get();
    if (!bEnable() || !bindTrigger() || !system) return;

    int milliseconds = AIMilliseconds(fFrameTime);
    // A task may start others; they join the end of the list and are counted down in this same
    // pass.
    for (size_t i = 0; i < m_vTasks.size(); ++i) {
        if (!m_vTasks[i]) continue;

        AITaskProcess& process = *m_vTasks[i];
        process.runtime = WrapAdd(process.runtime, milliseconds);
        // The delay must be exceeded, not just reached: a delay of 100 with ticks of 50 runs on
        // the third tick.
        if (process.GetDelayTime() >= process.runtime) continue;

        {
            AIWalk walk(process);
            AITask* task = process.pTask;
            if (system->OnExcudeNode(&process, task)) task->Excude(&process, {});
            system->OnExcudeNodeEnd(&process, task);
        }
        if (process.IsReleased()) return; // a callback has reset or unloaded the agent

        // Leaves a null slot, so the indexes of the other tasks hold until the pass is over.
        system->FreeTask(std::move(m_vTasks[i]));
    }

    // In one pass: a task that starts itself twice fills the list before the step limit stops it.
    std::erase(m_vTasks, nullptr);
}

void AIAgent::FreeTasks() {
    if (m_pSystem)
        for (auto& process : m_vTasks) m_pSystem->FreeTask(std::move(process));
    m_vTasks.clear();
}

}
