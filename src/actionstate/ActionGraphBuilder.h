#pragma once

#include "actionstate/ActionStateGraph.h"

namespace morvane {

class ActionStateManager;

// Fills an empty graph from loaded graph data, its template and the global rules. The order of the steps matters: it
// decides which states hide which, and which stance is current while cancel rules are resolved.
class ActionGraphBuilder {
public:
    ActionGraphBuilder(const ActionStateManager& manager, ActionStateGraph& graph) : manager(manager), graph(graph) {}

    void Build(const std::shared_ptr<const ActionGraphData>& data);

private:
    void CopySettings(const ActionGraphData& data);
    void BuildStance(const ActionStateStanceDesc& desc, bool keepsValues);
    void BuildState(ActionStateStance& stance, const ActionStateCore& core);
    void BuildGlobalInheritTemplate();
    void BuildLocalCancelList(const IActionGraphData& desc);
    void BuildGlobalSucceedList();
    void BuildLocalSucceedList(const IActionGraphData& desc);
    void AddSuccessors(ActionState* parent, const std::vector<GSA_ContinueData>& continues, bool inherits);
    ActionState* FindByKey(uint32_t key, bool inherits) const;

    const ActionStateManager& manager;
    ActionStateGraph& graph;
};

}
