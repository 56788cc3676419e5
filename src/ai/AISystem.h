#pragma once

#include "ai/AIAgent.h"
#include "ai/AISystemCallback.h"
#include "engine/base/Pool.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

using AIDataTable = OrderedMap<int, std::shared_ptr<AIData>>;
using AIVariableList = std::vector<std::shared_ptr<AIVariable>>;

// The module that runs AI graphs: it loads an agent for each owner, steps their timers and tasks, and delivers events
// to them. What nodes do to the game is up to the registered callbacks, which may raise events and load or unload any
// agent, the running one included.
//
//     aiSystem.Register(&rules);                  // before Init, which asks it to build the graphs' events
//     aiSystem.Init(AIDatas::AllDatas(), AIDatas::GlobalVariables());
//     AIWrapper::OnBattleStart(&aiSystem, nullptr, battleType);
class AISystem : public AModule, public IUpdate {
    TYPE(AISystem, AModule)
public:
    AISystem();
    ~AISystem() override;

    void Awake() override;
    void OnDestroy() override;
    void Update(float fTime) override;

    // ---- Graphs

    using AModule::Init;
    // Shares the table with its owner. All agents share the values of the global variables, which start over with
    // Clear.
    void Init(std::shared_ptr<AIDataTable> aiDatas, const AIVariableList* variables);
    const std::shared_ptr<AIDataTable>& aiDatas() const { return m_AIDatas; }
    std::shared_ptr<AIData> GetAIData(int guid) const;
    const OrderedMap<int, std::shared_ptr<AIVariable>>& globalVariables() const { return m_GlobalVariables; }
    AIVariable* GetGlobalVariable(int guid) const;

    OrderedMap<int, std::shared_ptr<AIVariable>> m_GlobalVariables;

    // ---- Agents

    AIAgent* Load(int aiID); // null for an unknown graph
    AIAgent* Load(std::shared_ptr<AIData> pData);
    void Unload(AIAgent* pAI);
    void Clear(); // unloads every agent
    AIAgent* FindAgent(int guid) const;
    const OrderedMap<int, AIAgent*>& GetAgents() const { return m_vAIs; }

    // ---- Events. AIWrapper knows their ids and arguments.

    // To the agents bound to `pTrigger`, or to all if it is null. Always true.
    bool OnAI(IUserData* pTrigger, int type, std::span<const int> argvs);
    // To one agent. False if it is null or unbound.
    bool OnAI(AIAgent* pAgent, int type, std::span<const int> argvs);
    bool OnAI(std::nullptr_t, int type, std::span<const int> argvs) {
        return OnAI(static_cast<IUserData*>(nullptr), type, argvs);
    }

    // ---- Callbacks

    void Register(AISystemCallback* callback, bool bHead = false);
    void UnRegister(AISystemCallback* callback) { m_vCallback.Remove(callback); }
    bool HasCallback() const { return !m_vCallback.IsEmpty(); }

    bool OnExcudeNode(AAIProcesser* pAgent, AIBase* pBase);
    void OnExcudeNodeEnd(AAIProcesser* pAgent, AIBase* pBase);
    void OnAIAgentActived(AIAgent* pAgent, bool bActived);
    UserData BuildEvent(const std::string& strEvent);
    void TriggerEvent(AAIProcesser* pAgent, IUserData* pTrigger, const UserData& pEvent, int triggerGUID);
    int GetTypeArgvCount(int type, bool bMustReq);

    int GetRuntime() const; // the framework's, in milliseconds

    // For the script layer, which does the logging.
    void EnableLog(bool bEnable) { m_bEnableLog = bEnable; }
    bool enableLog() const { return m_bEnableLog; }
    void LogOut(IUserData* /*pTrigger*/, int /*type*/, std::span<const int> /*argvs*/) {}

    // ---- Pools

    AIAgent* Malloc(); // not loaded: the caller hands it back to Free
    virtual void Free(AIAgent* pAi);
    std::unique_ptr<RuntimeTimer> MallocTimer();
    void FreeTimer(std::unique_ptr<RuntimeTimer> pTimer);
    std::unique_ptr<AITaskProcess> MallocTask();
    void FreeTask(std::unique_ptr<AITaskProcess> pTask);
    std::unique_ptr<RuntimeValues> MallocRunValues();
    void FreeRunValues(std::unique_ptr<RuntimeValues> pPtr);

private:
    friend class AAIProcesser;
    friend class AIAgent;
    static constexpr size_t MaxIdleAgents = 128, MaxIdleRecords = 20;

    struct Callbacks : Listeners<AISystemCallback> {
        using CallList::Walk;
        void MoveToFront(const AISystemCallback* callback);
    };

    void ResetGlobalValues();
    template<class Visit> void VisitAgents(const IUserData* pTrigger, Visit visit);
    template<class T> void Release(T& processor, Pool<T>& pool);

    OrderedMap<int, AIAgent*> m_vAIs;   // owned
    std::vector<Ref<AIAgent>> m_vDoing; // a stack: each delivery in progress has its own stretch
    int ms_nAutoGUID = 0;
    std::shared_ptr<AIDataTable> m_AIDatas;
    OrderedMap<int, int> m_vGlobalValues; // of the global variables, by GUID
    Callbacks m_vCallback;
    bool m_bEnableLog = false;
    double m_fSpareMilliseconds = 0;

    // Kept by the agents, so that an event that concerns none of them costs one lookup.
    OrderedMap<int, int> m_vTriggerCounts; // trigger nodes by event type
    int m_nCatchHolders = 0;

    Pool<AIAgent> ms_vRecycle{MaxIdleAgents, PoolOrder::OldestFirst};
    Pool<RuntimeTimer> m_vRunTimerPools{MaxIdleRecords};
    Pool<AITaskProcess> m_vRunTaskPools{MaxIdleRecords};
    Pool<RuntimeValues> m_vRunValuesPools{MaxIdleRecords};
};

}
