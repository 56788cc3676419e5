#pragma once

#include "actionstate/ActionStateGraph.h"
#include "framework/module/Singleton.h"

namespace morvane {

struct GlobalSucceedAction;
struct GSA_ActionGraphTemplate;

// Loads the action graphs of all kinds of actors once, with the rules they share, and builds each actor's own graph.
//
//     ActionStateGraph* graph = ActionStateManager::getInstance().CreateActionStateGraph("Knight", framework);
//
// A graph keeps the data it was built from alive, so reloading never disturbs the actors that exist.
class ActionStateManager : public Singleton<ActionStateManager> {
public:
    using SucceedRules = OrderedMap<uint32_t, std::vector<GSA_ContinueData>>;
    using StateEvents = OrderedMap<uint32_t, std::vector<BaseEventParameter*>>;

    static constexpr const char* DEFAULT_STANCE = "default";
    static constexpr const char* SAVE_PATH_ROOT = "/DatasRef/Config/ActionGraphs/";
    static constexpr const char* ACTION_GRAPH_ASSETS = "Assets/Datas/Config/ActionGraphs/ActionGraphs.asset";
    static constexpr const char* GLOBAL_SUCCEED_ASSET = "Assets/Datas/Config/ActionGraphs/GlobalSucceedActions.asset";

    // ---- Loading

    // Loads the files that the framework's host names. Later calls repeat the first result while that framework lives.
    [[nodiscard]] bool Init(AFramework* pModule);
    void Reset(); // loads them again
    void Destroy();
    AFramework* GetCurrentModule() const { return m_pGameModule.Get(); }

    void LoadGlobalSucceedAction(const std::string& strFile);
    // Replaces all graphs by those of a container ("agls") or of an AActionGraphAssets.
    void RefreshActions(const std::string& strFile);
    // Replaces the global successors, cancels and events, and adds the templates.
    void SetGlobalSucceedAction(std::shared_ptr<GlobalSucceedAction> pData);

    void AddActionGraph(const std::string& strGraph, std::shared_ptr<ActionGraphData> pData); // the first one stays
    void DelActionGraph(const std::string& strGraph) { m_vActionStateGraphs.Remove(strGraph); }
    std::shared_ptr<ActionGraphData> FindActionGraph(const std::string& strGraph) const;

    // ---- Building. Without a framework, the one given to Init is used. `bReload` is not used.

    ActionStateGraph* CreateActionStateGraph(
        const std::shared_ptr<ActionGraphData>& pGraphData, AFramework* framework, bool bReload = false);
    ActionStateGraph* CreateActionStateGraph(const std::string& strGraph, AFramework* framework, bool bReload = false);

    // ---- State kinds and the global rules

    static constexpr uint32_t KeysPerTag = 1000;
    static uint32_t BuildActionKey(EActionStateType type, uint32_t tag) {
        return tag * KeysPerTag + static_cast<uint32_t>(type);
    }
    static uint32_t BuildActionKey(const ActionState* pState); // 0 for null
    static void GetActionTypeAndTag(uint32_t key, EActionStateType& type, uint32_t& tag);
    static int GetActionStateGroup(EActionStateType type); // 0: None, 1: one state in a stance, 2: a list type

    bool IsGolbalSucceed(EActionStateType type, uint32_t tag) const;
    bool IsGolbalSucceed(const ActionState* pState) const;
    const ActionStateGraph::CancelMap& GlobalCancelStates() const { return m_vGlobalCancelStates; }
    const SucceedRules& GlobalSucceedStates() const { return m_vGlobalSucceedActionState; }
    const StateEvents& GlobalStateEvents() const { return m_vGlobalStateEvents; }

    // ---- For editing tools, on the current stance of a live graph. Other graphs of the same kind do not change.

    ActionStateGraph* CreateEmptyActionStateGraph(const std::string& strPath, AFramework* pFramework);
    static ActionState* CreateActionStateInGraph(
        ActionStateGraph& graph, const std::string& strActionState, uint16_t nActionStateID, bool bInheritCheck);
    static void DeleteActionStateFromGraph(ActionStateGraph& graph, const ActionState& state); // still found by type
    static uint32_t GetAvailableActionStateIDInGraph(const ActionStateGraph& graph);
    static bool ActionStateNameAvailable(const ActionStateGraph& graph, const std::string& name);
    static bool ActionStateIDAvailable(const ActionStateGraph& graph, uint32_t id);
    [[nodiscard]] static bool ChangeActionStateName(
        ActionStateGraph& graph, ActionState& state, const std::string& name);
    [[nodiscard]] static bool ChangeActionStateID(ActionStateGraph& graph, ActionState& state, uint16_t id);

    // These belong to the editor; in the runtime they have nothing to do.
    static std::string GetActionCommandString(const std::string&, uint32_t) { return {}; }
    static void CheckActionStateGraphError(const ActionStateGraph&, std::vector<std::string>&) {}
    static ActionGraphData* SaveActionStateGraph(const ActionStateGraph&) { return nullptr; }
    static ActionStateGraph* RegisterActionStateGraph(const std::string&, bool) { return nullptr; }
    static ActionStateGraph::SucceedMap* GetLocalSucceedActionStateMap(const ActionStateGraph&) { return nullptr; }

private:
    friend class ActionGraphBuilder;

    [[nodiscard]] bool LoadAll();
    void LoadContainer(const std::string& strFile);
    void LoadGraphAssets(const std::string& strFile);
    ActionStateGraph* MallocGraph(AFramework* framework) const;

    bool m_bInited = false, m_bInitResult = false;
    Ref<AFramework> m_pGameModule;
    OrderedMap<std::string, std::shared_ptr<ActionGraphData>> m_vActionStateGraphs;
    OrderedMap<std::string, std::shared_ptr<const GSA_ActionGraphTemplate>> m_vTemplateStateGraphs;
    SucceedRules m_vGlobalSucceedActionState;
    ActionStateGraph::CancelMap m_vGlobalCancelStates;
    StateEvents m_vGlobalStateEvents;
    std::shared_ptr<const GlobalSucceedAction> m_pGlobalData; // owns the global events
};

}
