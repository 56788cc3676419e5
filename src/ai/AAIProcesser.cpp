/*
 * Holds what one run of an AI graph needs to remember and drives its timers. Update opens a walk,
 * lets the due timers fire their nodes, then hands over to the subclass through InnerUpdate. Nodes
 * read and write variables, ports and cached data here; lookups that find nothing in a task
 * process go on to the main agent for variables and given counts, while writes stay local or go to
 * the system's global values. Removing timers and changing the cache also update state that the
 * timer loop and the system rely on.
 */
#include "ai/AAIProcesser.h"

#include "ai/AIAgent.h"
#include "ai/AIRun.h"
#include "ai/AISystem.h"
#include "ai/AITimer.h"
#include "ai/AIWrapper.h"
#include "core/Wrapping.h"
#include "framework/module/AFrameworkBase.h"

namespace morvane {

REGISTER(AAIProcesser)

static int64_t JoinKey(int high, uint32_t low) { return static_cast<int64_t>(high) << 32 | low; }

// Null for the main agent itself, which is what ends the recursive lookups below.
const AAIProcesser* AAIProcesser::Parent() const {
    const AAIProcesser* main = GetMain();
    return main == this ? nullptr : main;
}

// GetGUID is the main agent's, so a task process asked for that GUID returns itself, not the
// agent.
AAIProcesser* AAIProcesser::FindAgent(int guid) {
    if (guid == GetGUID()) return this;
    return m_pSystem ? m_pSystem->FindAgent(guid) : nullptr;
}

// ---- Life

void AAIProcesser::Enable(bool bEnable) {
    if (bEnable == m_bEnable || !m_pSystem) return;
    // Set before the notification, so callbacks already see the new state.
    m_bEnable = bEnable;
    OnAIAgentActived(bEnable);
}

void AAIProcesser::ReBuild() {
    m_pCallback.Clear();
    m_vShareList.clear();
    m_vVariables.Clear();
    FreeTimers();
    ClearCatchDatas();
    // Runs last because it refills the variables and timers cleared above.
    OnReBuild();
}

void AAIProcesser::Reset() {
    // Timers that have already been removed do not come back here; only ReBuild starts them again.
    for (auto& timer : m_vTimers) timer->Reload();
    ForgetNodeState();
    OnReset();
}

void AAIProcesser::Destroy() {
    m_bEnable = false;
    m_pBindTrigger = nullptr;
    m_pCallback.Clear();
    m_vVariables.Clear();
    FreeTimers();
    ForgetNodeState();
    OnDestroy();
}

void AAIProcesser::ForgetNodeState() {
    m_Arguments.Clear();
    m_vTriggerRuntimes.Clear();
    ClearCatchDatas();
}

void AAIProcesser::Update(float fTime) {
    if (!m_bEnable || !m_pSystem) return;

    AIWalk walk(*this);
    UpdateTimers(AIMilliseconds(fTime));
    // A timer's node may have switched the processor off by now, so AIAgent::InnerUpdate tests
    // that again.
    InnerUpdate(fTime);
}

// ---- Timers and firings

void AAIProcesser::StartTimer(AITimer& timer) {
    if (!m_pSystem) return;

    auto& running = m_vTimers.emplace_back(m_pSystem->MallocTimer());
    running->pTimer = &timer;
    running->Reload();
}

void AAIProcesser::UpdateTimers(int milliseconds) {
    for (size_t i = 0; i < m_vTimers.size(); ++i) {
        RuntimeTimer& timer = *m_vTimers[i];
        // The idle wait comes first and its overshoot is dropped. With 50 left and ticks of 20 it
        // goes 30, 10, -10, and the running time starts to count down on the fourth tick.
        if (timer.idleInterval > 0) {
            timer.idleInterval = WrapSub(timer.idleInterval, milliseconds);
            continue;
        }
        timer.runging_time = WrapSub(timer.runging_time, milliseconds);
        if (timer.runging_time > 0) continue;

        AITimer& node = *timer.pTimer;
        // RemoveTimer advances the epoch, which turns this mark false. A callback or node may
        // rebuild or unload the agent, after which `timer`, `node` and `i` can no longer be relied
        // on; hence the test before the node runs and the return after it. The timers not yet
        // visited then wait for the next tick.
        const Epoch::Mark timers = m_TimerRemovals.Now();
        timer.idleInterval = AIMilliseconds(node.idleInterval);
        {
            AIRun run(*this);
            if (m_pSystem->OnExcudeNode(this, &node) && timers) node.Excude(this, {});
        }
        if (!timers) return;

        // With loop 0 the counter is left alone. Otherwise the timer goes when it drops below
        // zero: from 1, the first firing leaves 0 and rearms, the second leaves -1 and removes it.
        if (node.loop != 0) --timer.runging_loop;
        // The time is set anew, not added to, so lateness does not carry over. The `i--` on
        // removal makes the loop visit the timer that moves into this slot; at 0 the unsigned
        // index wraps and `++i` brings it back to 0.
        if (timer.runging_loop >= 0) timer.runging_time = AIMilliseconds(node.fTime);
        else RemoveTimer(i--);
    }
}

void AAIProcesser::RemoveTimer(size_t index) {
    if (m_pSystem) m_pSystem->FreeTimer(std::move(m_vTimers[index]));
    m_vTimers.erase(m_vTimers.begin() + static_cast<ptrdiff_t>(index));
    // Tells an UpdateTimers further up the stack that its references and index are stale.
    m_TimerRemovals.Next();
    // Without timers, no later firing is left to read the cache.
    if (m_vTimers.empty()) ClearCatchDatas();
}

void AAIProcesser::FreeTimers() {
    while (!m_vTimers.empty()) RemoveTimer(m_vTimers.size() - 1);
}

RuntimeTimer* AAIProcesser::FindTimer(int guid) const {
    for (auto& timer : m_vTimers)
        if (timer->pTimer->Guid == guid) return timer.get();
    return nullptr;
}

int64_t AAIProcesser::FiringKey(int guide, int aiID) const {
    // 0 stands for the main agent's graph, so passing 0 or that graph's ID reaches the same
    // record.
    const AIAgent* main = aiID == 0 ? GetMain() : nullptr;
    // The first number fills the upper 32 bits, the second the lower: guide 3 in graph 7 gives 3 *
    // 4294967296 + 7 = 12884901895. The lower half is unsigned, so a negative ID cannot spill into
    // the upper one.
    return JoinKey(guide, main ? main->GetAIID() : aiID);
}

bool AAIProcesser::GetTriggerRuntimes(int guide, RuntimeTime& runtime, int aiID) const {
    const RuntimeTime* found = m_vTriggerRuntimes.Find(FiringKey(guide, aiID));
    // Written in both cases, so callers may use `runtime` even when the result is false.
    runtime = found ? *found : RuntimeTime::DEFAULT;
    return found;
}

void AAIProcesser::AddTriggerRuntime(int guide, int times, float opInverval, int aiID) {
    if (times <= 0 && opInverval <= 0) return;

    RuntimeTime& record = m_vTriggerRuntimes[FiringKey(guide, aiID)];
    record.times = WrapAdd(record.times, times);
    // Kept as a point in time, not a duration: at runtime 5000, an interval of 2000 ms is stored
    // as 7000 and needs no counting down.
    if (opInverval > 0) record.opInterval = WrapAdd(GetRuntime(), AIMilliseconds(opInverval));
}

// ---- Variables

const AIVariable* AAIProcesser::GetVariable(int aiID, int guid) const {
    if (guid <= 0) return nullptr;
    // The graph is part of the key, so an inherited graph can use the same GUID for a variable of
    // its own.
    if (const RuntimeVariable* own = m_vVariables.Find(JoinKey(guid, aiID))) return own->variable;
    if (const AIVariable* global = m_pSystem ? m_pSystem->GetGlobalVariable(guid) : nullptr) return global;
    return Parent() ? Parent()->GetVariable(aiID, guid) : nullptr;
}

int AAIProcesser::GetVariableValue(int aiID, int guid) const {
    if (const RuntimeVariable* own = m_vVariables.Find(JoinKey(guid, aiID))) return own->value;
    // Unlike the overload below, this one does not look at the system's global values.
    return Parent() ? Parent()->GetVariableValue(aiID, guid) : 0;
}

int* AAIProcesser::GlobalValue(const AIVariable& aiVar) const {
    return aiVar.isGlobal && m_pSystem ? m_pSystem->m_vGlobalValues.Find(aiVar.GUID) : nullptr;
}

int AAIProcesser::GetVariableValue(const AIVariable* aiVar) const {
    if (!aiVar) return 0;
    const int* global = GlobalValue(*aiVar);
    // A global variable without a stored value in the system falls back to the processor's own,
    // then to the main agent's.
    return global ? *global : GetVariableValue(aiVar->GetAIID(), aiVar->GUID);
}

void AAIProcesser::SetVariableValue(const AIVariable* aiVar, int value) {
    if (!aiVar) return;

    int* stored = GlobalValue(*aiVar);
    if (RuntimeVariable* own = stored ? nullptr : m_vVariables.Find(JoinKey(aiVar->GUID, aiVar->GetAIID())))
        stored = &own->value;
    // An unchanged value is not announced, so a listener that writes the same value back starts no
    // endless chain.
    if (!stored || *stored == value) return;

    *stored = value;
    // The value is stored by now, so listeners read the new one. GUID 0 marks a global variable,
    // which belongs to no agent.
    AIWrapper::OnAIVariableChange(m_pSystem.Get(), nullptr, aiVar->isGlobal ? 0 : GetGUID(), aiVar->GUID, value);
}

void AAIProcesser::SetVariableValue(RuntimeVariable runtimeVar) {
    if (const AIVariable* variable = runtimeVar.variable)
        m_vVariables[JoinKey(variable->GUID, variable->GetAIID())] = runtimeVar;
}

// ---- Ports and argument lists

bool AAIProcesser::RefPortArgv(const IPort* port, int& value, int slot) const {
    const PortValue* stored = m_Arguments.FindPort(port);
    // Any slot other than 0 reads the second value.
    if (stored) value = slot ? stored->slot1 : stored->slot0;
    return stored;
}

int AAIProcesser::GetPortArgv(const IPort* port, int slot) const {
    int value = 0;
    RefPortArgv(port, value, slot);
    return value;
}

void AAIProcesser::FillRuntimeArgv(const IRuntime* pPtr, std::span<const int> argvs) {
    if (pPtr) m_Arguments.Fill(pPtr, argvs);
}

int AAIProcesser::GetGivenCount(const IRuntime* owner) const {
    // A list found here wins even if its count is 0; the main agent is asked only when there is no
    // list.
    if (const RuntimeValues* own = m_Arguments.FindList(owner)) return own->given;
    return Parent() ? Parent()->GetGivenCount(owner) : 0;
}

void AAIProcesser::AddRuntimeArgv(const IRuntime* pPtr, int argv) {
    if (pPtr) m_Arguments.ListOf(pPtr).values.push_back(argv);
}

void AAIProcesser::AddRuntimeArgv(const IRuntime* pPtr, const AIVariable* variable) {
    if (!pPtr || !variable) return;

    RuntimeValues& list = m_Arguments.ListOf(pPtr);
    // Binding a variable again drops its old binding but not the old element, which stays as a
    // plain number.
    std::erase_if(list.varBinds, [&](const RuntimeValues::VarBind& bind) { return bind.variable == variable; });
    // The index is taken before the push, so it names the new element: with two values in the list
    // it is 2.
    list.varBinds.push_back({static_cast<int>(list.values.size()), variable});
    list.values.push_back(variable->value);
}

int AAIProcesser::GetShareList(int index) const {
    int value = 0;
    ReadElement(&m_vShareList, index, value);
    return value;
}

// ---- Cached data

void AAIProcesser::AddCatchData(const UserData& userData, int subType) {
    // The sub-type goes into the upper half of the key, so one class can be cached once per
    // sub-type.
    AddCatchData(JoinKey(subType, userData.TypeHash()), userData);
}

void AAIProcesser::AddCatchData(int64_t userID, const UserData& userData) {
    if (!userData) return;
    m_vCatchDatas[userID] = userData;
    ReportCatchDatas();
}

UserData AAIProcesser::GetCatchData(int64_t userID, bool bPop) {
    const UserData* found = m_vCatchDatas.Find(userID);
    if (!found) return {};

    // Copied first, because `found` points into the map and the removal below would invalidate it.
    UserData data = *found;
    if (bPop) {
        m_vCatchDatas.Remove(userID);
        ReportCatchDatas();
    }
    return data;
}

UserData AAIProcesser::GetCatchData(const TypeInfo* dataType, int subType, bool bPop) {
    return dataType ? GetCatchData(JoinKey(subType, dataType->hash), bPop) : UserData();
}

void AAIProcesser::ClearCatchDatas() {
    m_vCatchDatas.Clear();
    ReportCatchDatas();
}

// The system may skip an event without listeners only while no agent would clear its cache on it.
void AAIProcesser::ReportCatchDatas() {
    bool awaitsEvent = !m_vCatchDatas.IsEmpty() && !HasTimers() && !m_bReleased && GetMain() == this;
    if (awaitsEvent == m_bCatchReported || !m_pSystem) return;

    // Remembers what this agent last added to the shared count, so repeated reports do not count
    // it twice.
    m_bCatchReported = awaitsEvent;
    m_pSystem->m_nCatchHolders += awaitsEvent ? 1 : -1;
}

// ---- Passed on to the system

int AAIProcesser::GetRandom(int min, int max) const {
    AFrameworkBase* framework = m_pSystem ? m_pSystem->GetFramework() : nullptr;
    return framework ? framework->GetRamdom(min, max) : 0;
}

int AAIProcesser::GetRuntime() const { return m_pSystem ? m_pSystem->GetRuntime() : 0; }

int AAIProcesser::GetTypeArgvCount(int type, bool bMustReq) const {
    return m_pSystem ? m_pSystem->GetTypeArgvCount(type, bMustReq) : 0;
}

UserData AAIProcesser::BuildEvent(const std::string& strEvent) const {
    return m_pSystem ? m_pSystem->BuildEvent(strEvent) : UserData();
}

void AAIProcesser::TriggerEvent(const UserData& pEvent, int triggerGUID, IUserData* pTrigger) {
    // Without a trigger of its own, the event is raised in the name of the bound one.
    if (m_pSystem) m_pSystem->TriggerEvent(this, pTrigger ? pTrigger : bindTrigger(), pEvent, triggerGUID);
}

bool AAIProcesser::OnExcudeNode(AIBase* pBase) {
    AISystem* system = m_pSystem.Get();
    if (!system) return false;

    // Observers are told even if the system then refuses the node; its answer alone is returned.
    if (!m_pCallback.IsEmpty()) m_pCallback.Raise(pBase);
    return system->OnExcudeNode(this, pBase);
}

void AAIProcesser::OnExcudeNodeEnd(AIBase* pBase) {
    if (AISystem* system = m_pSystem.Get()) system->OnExcudeNodeEnd(this, pBase);
}

void AAIProcesser::OnAIAgentActived(bool bActived) {
    if (!m_pSystem) return;

    AIWalk walk(*this); // a callback may unload the agent before the others have seen it
    // Listeners receive the main agent even when a task process was switched.
    m_pSystem->OnAIAgentActived(GetMain(), bActived);
}

}
