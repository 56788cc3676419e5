#pragma once

#include "ai/AIArguments.h"
#include "core/UserData.h"
#include "engine/base/Epoch.h"
#include "engine/base/Event.h"

namespace morvane {

class AIAgent;
class AIBase;
class AIRun;
class AISystem;
class AITask;

// The state of an AI graph for one owner: the values of its variables and ports, its timers, and what the battle has
// cached for it. Every node runs for a processor: an AIAgent, or an AITaskProcess that the agent has started.
class AAIProcesser : public Object {
    TYPE(AAIProcesser, Object)
public:
    virtual AIAgent* GetMain() const = 0;
    virtual int GetGUID() const = 0; // the main agent's
    AAIProcesser* FindAgent(int guid);

    // ---- Life

    // Switches the processor and notifies the system's callbacks. The setter below does not notify them.
    void Enable(bool bEnable);
    bool bEnable() const { return m_bEnable; }
    void bEnable(bool value) { m_bEnable = value; }

    // What the AI acts for, normally an actor. Held weakly.
    IUserData* bindTrigger() const { return m_pBindTrigger.Get(); }
    void bindTrigger(IUserData* value) { m_pBindTrigger = value; }
    IUserData* GetBindTrigger() const { return bindTrigger(); }
    template<class T> bool IsBindTrigger() const { return As<T>(m_pBindTrigger) != nullptr; }

    void ReBuild();
    // Restarts the running timers and forgets ports, arguments and firings. Variables keep their values.
    void Reset();
    void Update(float fTime);
    void Destroy() final;
    // True for a processor that was unloaded from inside its own nodes. It runs no further node.
    bool IsReleased() const { return m_bReleased; }

    // ---- Timers, tasks and firings

    RuntimeTimer* FindTimer(int guid) const;
    virtual void ExucdeTask(AITask* /*taks*/, AAIProcesser* /*pTriggerAgent*/) {}
    // Of an operation node. `aiID` is its graph; 0: the agent's own.
    bool GetTriggerRuntimes(int guide, RuntimeTime& runtime, int aiID = 0) const;
    void AddTriggerRuntime(int guide, int times, float opInverval, int aiID = 0);

    // ---- Variables

    const OrderedMap<int64_t, RuntimeVariable>& GetVariables() const { return m_vVariables; }
    const AIVariable* GetVariable(int aiID, int guid) const;
    int GetVariableValue(int aiID, int guid) const;
    int GetVariableValue(const AIVariable* aiVar) const;
    // Ignored unless this processor holds the variable or it is global. A change is announced to every agent.
    void SetVariableValue(const AIVariable* aiVar, int value);
    // Adds or replaces a variable, without an event.
    void SetVariableValue(RuntimeVariable runtimeVar);

    // ---- Values of ports

    void SetPortArgv(const IPort* port, int val, int slot = 0) { m_Arguments.SetPort(port, val, slot); }
    bool RefPortArgv(const IPort* port, int& value, int slot = 0) const; // leaves `value` if the port has none
    int GetPortArgv(const IPort* port, int slot = 0) const;
    const AIArguments::Ports& GetRuntimePortArgvs() const { return m_Arguments.AllPorts(); }

    // ---- Argument lists of trigger nodes and queries

    void FillRuntimeArgv(const IRuntime* pPtr, std::span<const int> argvs);
    void AddRuntimeArgv(const IRuntime* pPtr, int argv);
    void AddRuntimeArgv(const IRuntime* pPtr, const AIVariable* variable); // the element follows the variable
    std::vector<int>* GetRuntimeArgv(const IRuntime* cmdArgv);
    int GetGivenCount(const IRuntime* owner) const; // how many integers the last FillRuntimeArgv brought

    // ---- The share list: integers that commands collect and loops walk

    void AddShareList(int value) { m_vShareList.push_back(value); }
    void ClearShareList() { m_vShareList.clear(); }
    int GetShareList(int index) const; // 0 outside the list
    int GetShareListCount() const { return static_cast<int>(m_vShareList.size()); }

    // ---- Data cached for the running nodes. An agent without timers drops it when its outermost event ends.

    void AddCatchData(const UserData& userData, int subType = 0); // under its class
    void AddCatchData(int64_t userID, const UserData& userData);
    virtual UserData GetCatchData(int64_t userID, bool bPop = false);
    UserData GetCatchData(const TypeInfo* dataType, int subType = 0, bool bPop = false);
    const OrderedMap<int64_t, UserData>& GetCatchDatas() const { return m_vCatchDatas; }
    void ClearCatchDatas();

    // ---- Observers, notified of each node before the system's callbacks

    void RegisterCallback(const Callback<AIBase*>& callback) { m_pCallback.Add(callback); }
    void UnRegisterCallback(const Tracked* owner) { m_pCallback.Remove(owner); }

    // ---- Passed on to the system; without one they return 0, false or nothing

    int GetRandom(int min, int max) const;
    int GetRuntime() const;
    int GetTypeArgvCount(int type, bool bMustReq) const;
    UserData BuildEvent(const std::string& strEvent) const;
    void TriggerEvent(const UserData& pEvent, int triggerGUID, IUserData* pTrigger = nullptr);
    bool OnExcudeNode(AIBase* pBase);
    void OnExcudeNodeEnd(AIBase* pBase);
    void OnAIAgentActived(bool bActived);

protected:
    virtual void OnReBuild() = 0;
    virtual void OnReset() = 0;
    virtual void InnerUpdate(float fFrameTime) = 0;
    virtual void OnDestroy() = 0;

    bool IsRunning() const { return m_nWalks > 0; }
    bool IsInEvent() const { return m_Arguments.IsInRun(); }
    void StartTimer(AITimer& timer);
    bool HasTimers() const { return !m_vTimers.empty(); }

    Ref<AISystem> m_pSystem;

private:
    friend class AIRun;
    friend class AISystem;
    friend class AIWalk;

    void UpdateTimers(int milliseconds);
    void RemoveTimer(size_t index);
    void FreeTimers();
    void ForgetNodeState();
    void ReportCatchDatas();
    int* GlobalValue(const AIVariable& aiVar) const; // null unless it is a global variable
    int64_t FiringKey(int guide, int aiID) const;
    const AAIProcesser* Parent() const; // the main agent, unless this is it

    bool m_bEnable = false;
    bool m_bReleased = false;
    bool m_bCatchReported = false; // the system counts this agent among those whose cache any event empties
    int m_nWalks = 0;
    Epoch m_TimerRemovals;
    Ref<IUserData> m_pBindTrigger;
    Event<AIBase*> m_pCallback;

    OrderedMap<int64_t, RuntimeVariable> m_vVariables;
    AIArguments m_Arguments{m_pSystem};
    OrderedMap<int64_t, RuntimeTime> m_vTriggerRuntimes;
    OrderedMap<int64_t, UserData> m_vCatchDatas;
    std::vector<int> m_vShareList;
    std::vector<std::unique_ptr<RuntimeTimer>> m_vTimers;
};

inline std::vector<int>* AAIProcesser::GetRuntimeArgv(const IRuntime* cmdArgv) {
    RuntimeValues* list = m_Arguments.FindList(cmdArgv);
    if (!list) return nullptr;

    if (!list->varBinds.empty()) list->Update(this);
    return &list->values;
}

}
