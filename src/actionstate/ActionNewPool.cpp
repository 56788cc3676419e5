/*
 * Hands out the objects that action graphs are made of and takes them back, recycling states,
 * properties and stances before they enter their pools again. A state that is freed while it
 * notifies its callbacks can't be reused yet, so it waits in m_vLeavingStates until a later
 * MallocActionState finds it idle.
 */
#include "actionstate/ActionNewPool.h"

#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "framework/module/AFramework.h"

namespace morvane {

ActionNewPool::ActionNewPool(AFramework* pFramework) : m_pFramework(pFramework) {}
ActionNewPool::~ActionNewPool() = default;

ActionState* ActionNewPool::MallocActionState() {
    // release() passes the state to the pool and leaves a null, which the erase below removes.
    // Kept data may go only when no state is waiting any more.
    for (auto& state : m_vLeavingStates)
        if (state->m_nNotifying == 0) ReturnState(*state.release());
    std::erase(m_vLeavingStates, nullptr);
    if (m_vLeavingStates.empty()) m_vLeavingData.clear();

    ActionState& state = m_vActionStatePool.Take();
    state.m_pFramework = m_pFramework;
    return &state;
}

void ActionNewPool::FreeActionState(ActionState* pState) {
    if (!pState) return;
    if (pState->m_nNotifying == 0) return ReturnState(*pState);

    // Its update is still on the stack: it stops now, and keeps its memory until a later Malloc.
    pState->Reset();
    pState->Expire();
    m_vLeavingStates.emplace_back(pState);
}

void ActionNewPool::KeepForLeavingStates(const std::shared_ptr<const void>& pData) {
    if (!m_vLeavingStates.empty()) m_vLeavingData.push_back(pData);
}

void ActionNewPool::ReturnState(ActionState& state) {
    // Recyle can still notify callbacks of an ending hit-stop, and these may ask for the core, so
    // the core is taken away afterwards.
    state.Recyle();
    state.SetCore(nullptr);
    m_vActionStatePool.Return(state);
}

ActionStateProperty* ActionNewPool::MallocActionProperty() { return &m_vActionPropertyPool.Take(); }

void ActionNewPool::FreeActionProperty(ActionStateProperty* pProperty) {
    // A property that already lies in the pool is skipped, so a second free has no effect.
    if (!pProperty || m_vActionPropertyPool.Has(*pProperty)) return;

    pProperty->Recyle();
    m_vActionPropertyPool.Return(*pProperty);
}

ActionStateStance* ActionNewPool::MallocActionStateStance() { return &m_vStateStancePool.Take(); }

void ActionNewPool::FreeActionStateStance(ActionNewPool& newPool, ActionStateStance* pStance) {
    if (!pStance || m_vStateStancePool.Has(*pStance)) return;

    pStance->Recyle(newPool);
    m_vStateStancePool.Return(*pStance);
}

ActionStateGraph* ActionNewPool::MallocActionStateGraph() {
    ActionStateGraph& graph = m_vStateGraphPool.Take();
    graph.m_pFramework = m_pFramework;
    return &graph;
}

void ActionNewPool::FreeActionStateGraph(ActionStateGraph* pGraph) {
    // The graph is not returned to the pool here; its Recyle does that last, through
    // RecyleActionStateGraph.
    if (pGraph) pGraph->Recyle();
}

void ActionNewPool::RecyleActionStateGraph(ActionStateGraph* pGraph) {
    if (pGraph) m_vStateGraphPool.Return(*pGraph);
}

}
