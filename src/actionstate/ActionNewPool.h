#pragma once

#include "actionevent/ActionEvent.h"

namespace morvane {

class ActionState;
class ActionStateGraph;
class ActionStateStance;
struct ActionStateProperty;

// A framework's pools of graphs, stances, states, properties and events: `framework.shareParams().actioNewPool()`.
// Freeing null does nothing.
class ActionNewPool : public ActionEventPool {
public:
    static constexpr size_t MAX_POOP_COUNT = 32;

    explicit ActionNewPool(AFramework* pFramework);
    ~ActionNewPool();

    ActionState* MallocActionState();
    void FreeActionState(ActionState* pState); // safe inside the state's own callbacks

    ActionStateProperty* MallocActionProperty();
    void FreeActionProperty(ActionStateProperty* pProperty);

    ActionStateStance* MallocActionStateStance();
    void FreeActionStateStance(ActionNewPool& newPool, ActionStateStance* pStance); // its states go to `newPool`

    ActionStateGraph* MallocActionStateGraph();
    static void FreeActionStateGraph(ActionStateGraph* pGraph);
    void RecyleActionStateGraph(ActionStateGraph* pGraph); // the last step of the graph's own Recyle

    // Keeps a freed graph's data while one of its states is still in a callback, which may be executing a record of it.
    void KeepForLeavingStates(const std::shared_ptr<const void>& pData);

private:
    void ReturnState(ActionState& state);

    Pool<ActionState> m_vActionStatePool{MAX_POOP_COUNT};
    Pool<ActionStateProperty> m_vActionPropertyPool{8 * MAX_POOP_COUNT};
    Pool<ActionStateGraph> m_vStateGraphPool{MAX_POOP_COUNT + 1};
    Pool<ActionStateStance> m_vStateStancePool{MAX_POOP_COUNT};
    std::vector<std::unique_ptr<ActionState>> m_vLeavingStates; // freed while they were notifying
    std::vector<std::shared_ptr<const void>> m_vLeavingData;
    AFramework* m_pFramework; // the owner
};

}
