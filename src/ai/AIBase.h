#pragma once

#include "ai/AICell.h"
#include "ai/AIWalk.h"

#include <optional>
#include <span>
#include <vector>

namespace morvane {

class AISystem;
struct CmdArgv;

// Base of the nodes of an AI graph. Nodes are shared by all agents that run the graph; what differs between agents
// lives in the processor that every operation receives. Callbacks tell the kinds apart with As:
//
//     if (auto* command = pNode->As<AIExcude>()) Run(command->type, command->Vars);
class AIBase : public AICell {
public:
    using Guids = std::optional<std::vector<int>>; // an absent list and an empty one behave differently
    using Links = std::optional<std::vector<AIBase*>>;

    int Guid = 0;
    int16_t sort = 0; // order among its siblings
    Guids nexts;
    Links vNexts;

    virtual ~AIBase() = default;
    template<class T> T* As() { return dynamic_cast<T*>(this); }

    // Resolves the node's links. Only the first call has an effect.
    void Init(AISystem* pSystem, AIData* pData);
    // Rewrites `nexts` from the linked nodes, in `sort` order.
    void Save();
    void Reset() {} // no kind of node holds run-time state

    // Runs the node and, depth first, the nodes after it.
    bool OnExcude(AAIProcesser* pAgent, AIBase* /*pParent*/) {
        AIWalk walk(*pAgent);
        return walk.Step(*this) && Run(*pAgent);
    }
    // The entry of an event, a firing timer or a due task.
    virtual void Excude(AAIProcesser* /*pAgent*/, std::span<const int> /*argvs*/) {}

    // What the ports of other nodes read and write. A `cmdType` of 0 or more selects one of the node's queries.
    virtual CmdArgv* GetCmdType(int /*cmdType*/) { return nullptr; }
    virtual int GetArgvValue(AAIProcesser* pAgent, int index, int cmdType);
    virtual bool GetArgvValue(AAIProcesser* pAgent, int& retValue, int index, int cmdType);
    virtual void UpdateVariable(AAIProcesser* /*pAgent*/, int /*finalValue*/, int /*index*/) {}
    // Copies the values of their sources into the node's ports.
    virtual void FillArgvs(AAIProcesser* /*pAgent*/) {}

    FIELDS(Guid, sort, nexts)

protected:
    virtual void Link(AISystem* /*pSystem*/, AIData& /*graph*/) {}
    virtual bool Run(AAIProcesser& agent);

    static Links Resolve(const Guids& guids, const AIData& graph);
    void RunAll(const Links& nodes, AAIProcesser& agent) {
        if (!nodes) return;
        for (AIBase* node : *nodes) node->OnExcude(&agent, this);
    }

private:
    bool m_bInited = false;
};

}
