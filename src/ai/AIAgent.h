#pragma once

#include "ai/AITaskProcess.h"

namespace morvane {

class AIData;
class AINode;

// Runs one AI graph, with those it inherits from, for one owner. The system owns it: hold it as a Ref, which reads null
// once the agent is unloaded or the system is cleared.
//
//     Ref<AIAgent> ai = aiSystem.Load(graphId);
//     ai->bindTrigger(actor);
//     ai->Enter();
//     ai->Enable(true);
class AIAgent final : public AAIProcesser {
    TYPE(AIAgent, AAIProcesser)
public:
    int GUID() const { return m_nGUID; }
    void GUID(int value) { m_nGUID = value; }
    int GetGUID() const override { return m_nGUID; }
    AIAgent* GetMain() const override { return const_cast<AIAgent*>(this); }
    int GetAIID() const;                 // its own graph's GUID; 0 without one
    AIBase* GetSelfNode(int guid) const; // of its own graph only

    // Starts over with this graph, switched off and unbound.
    void Init(std::shared_ptr<AIData> pData);
    void Enter() { Reset(); }
    void Exit();
    void Unload();

    // Runs the trigger nodes of an event type, if the agent is on and bound.
    void OnAI(int type, std::span<const int> argvs);
    bool DoAI(int type, std::span<const int> argvs); // the same; false without a system or a bound trigger
    // `pTriggerAgent` is the task process that ran the task node, or null if the agent did.
    void ExucdeTask(AITask* pTask, AAIProcesser* pTriggerAgent) override;

    // Adds a graph's trigger nodes, timers and variables. Its nodes replace those of the same type; with
    // `bInheritCheck` they follow them instead, unless the last of those overrides inherited ones.
    void OnBuild(const std::shared_ptr<AIData>& aiData, bool bInheritCheck);
    // Adds a graph's ancestors, the farthest first.
    void BuildInherit(const std::shared_ptr<AIData>& aiData, bool bBuild);

private:
    void OnReBuild() override;
    void OnReset() override;
    void InnerUpdate(float fFrameTime) override;
    void OnDestroy() override;

    void AddTriggerNode(AINode& node, bool bInheritCheck);
    void DropGraphs();
    void FreeTasks();

    int m_nGUID = 0;
    std::shared_ptr<AIData> m_pAIData;
    std::vector<std::shared_ptr<AIData>> m_pAIInherits;  // nearest first
    std::vector<std::shared_ptr<AIData>> m_vBuiltGraphs; // keeps alive every node that may be running
    std::vector<AINode*> m_vTriggerNodes;                // of all types; those of one type in the order they run
    std::vector<std::unique_ptr<AITaskProcess>> m_vTasks;
};

}
