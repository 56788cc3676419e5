/*
 * Reads action graph data and the rules that graphs share, and turns the data into live graphs
 * taken from a framework's pool. Init gets the file names from the framework's host, the loaders
 * parse JSON or a binary container, and the results stay in maps of shared pointers by name.
 * CreateActionStateGraph looks the data up there and lets ActionGraphBuilder fill a pooled graph.
 * Rules are filed under one number made from a state's type and tag. The editing functions change
 * a live graph and keep its maps in step with those of its current stance.
 */
#include "actionstate/ActionStateManager.h"

#include "actionstate/ActionGraphBuilder.h"
#include "actionstate/ActionGraphDataBinaryUtil.h"
#include "actionstate/ActionNewPool.h"
#include "actionstate/ActionState.h"
#include "actionstate/GlobalSucceedAction.h"
#include "core/Logger.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Bytes.h"
#include "engine/base/Json.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/filesystem/Asset.h"
#include "framework/module/AFramework.h"

#include <filesystem>

namespace morvane {

REGISTER(AGlobalSucceedData)
REGISTER(AActionGraphAssets)

// ---- Loading

bool ActionStateManager::Init(AFramework* pModule) {
    // A failed result is remembered too, so calling again does not retry, and pModule is ignored
    // while the earlier framework is there.
    if (m_bInited && m_pGameModule) return m_bInitResult;

    if (m_bInited) Destroy(); // what the previous framework loaded
    m_bInited = true;
    m_pGameModule = pModule;
    m_bInitResult = LoadAll();
    return m_bInitResult;
}

void ActionStateManager::Reset() {
    Destroy();
    m_bInitResult = LoadAll();
}

// SetGlobalSucceedAction only adds templates, so they are cleared here. Its null argument empties
// the other rule maps and lets go of the data behind them.
void ActionStateManager::Destroy() {
    m_vTemplateStateGraphs.Clear();
    m_vActionStateGraphs.Clear();
    SetGlobalSucceedAction(nullptr);
    m_bInited = false;
}

// False means that there was no framework or no host. A file that fails to load or parse does not
// change the result.
bool ActionStateManager::LoadAll() {
    IFrameworkCore* host = m_pGameModule ? m_pGameModule->frameworkVelmo() : nullptr;
    if (!host) return false;

    const ActionSystemConfig config = host->GetActionSystemConfig();
    LoadGlobalSucceedAction(config.globalGraphs.empty() ? GLOBAL_SUCCEED_ASSET : config.globalGraphs);
    RefreshActions(config.graphAssets.empty() ? ACTION_GRAPH_ASSETS : config.graphAssets);
    return true;
}

// Loads an asset at once, hands it to `read` if it is valid, and releases it.
template<class Read> static void ReadGraphAsset(AFramework* framework, const std::string& file, Read read) {
    AFileSystem* files = framework ? framework->FileSystem() : nullptr;
    Asset* asset = files ? files->LoadAsset(file, false, true, true) : nullptr;
    if (!asset) return;

    // The asset is held while `read` runs and released afterwards even if it was not valid, so
    // `read` has to copy what it wants to keep.
    asset->Grab();
    if (asset->IsValid()) read(*asset);
    asset->Release(0);
}

void ActionStateManager::LoadGlobalSucceedAction(const std::string& strFile) {
    ReadGraphAsset(GetCurrentModule(), strFile, [&](const Asset& asset) {
        const auto* source = asset.GetOrigin<AGlobalSucceedData>();
        if (!source) return Logger::Error("Global Action SucceedData is null");
        if (source->jsonConent.empty()) return Logger::Error("Global Action Succeed OriData is null");

        // Parsing fills a fresh object, and an empty error string means success. The rules in
        // force are replaced only then, so a broken file leaves them as they were.
        auto data = std::make_shared<GlobalSucceedAction>();
        const std::string error =
            ReadJson(source->jsonConent, valueType<GlobalSucceedAction>, data.get(), {}, {strFile});
        if (error.empty()) SetGlobalSucceedAction(std::move(data));
        else Logger::Error(strFile + ": " + error);
    });
}

void ActionStateManager::SetGlobalSucceedAction(std::shared_ptr<GlobalSucceedAction> pData) {
    // The event map holds raw pointers to events that the old data owns, so it is emptied before
    // m_pGlobalData drops that data.
    m_vGlobalSucceedActionState.Clear();
    m_vGlobalCancelStates.Clear();
    m_vGlobalStateEvents.Clear();
    m_pGlobalData = pData;
    if (!pData) return;

    for (const GSA_SucceedData& rule : pData->Succeeds) {
        if (rule.continues.empty()) continue;
        // The first rule for a type and tag stays. A second one is reported and ends the loop, so
        // rules listed after it are not filed either.
        if (m_vGlobalSucceedActionState.Add(BuildActionKey(rule.parent.eType, rule.parent.tag), rule.continues))
            continue;

        Logger::Error("has common succeed action state[type=" + ToString(rule.parent.eType) + "]");
        break;
    }

    for (const GSA_CanceldData& rule : pData->Cancels) {
        if (!rule.states) continue;

        // Unlike successors, several cancel rules for the same origin are merged into one set.
        OrderedSet<uint32_t>& kinds = m_vGlobalCancelStates[BuildActionKey(rule.origin.eType, rule.origin.tag)];
        for (const GSA_StateData& kind : *rule.states) kinds.Add(BuildActionKey(kind.eType, kind.tag));
    }

    for (GSA_EventData& events : pData->Events) {
        events.eventCore.Init();
        events.eventCore.BuildEvent(m_vGlobalStateEvents[BuildActionKey(events.eType, events.tag)]);
    }

    for (GSA_ActionGraphTemplate& graphTemplate : pData->GraphTemplates) {
        if (graphTemplate.strName.empty()) continue;

        graphTemplate.Init();
        // This pointer refers to one template but shares ownership of the whole of pData. A
        // template therefore stays valid after other global data is set, until its name is reused
        // or Destroy clears the map.
        m_vTemplateStateGraphs[graphTemplate.strName] = {pData, &graphTemplate};
    }
}

void ActionStateManager::RefreshActions(const std::string& strFile) {
    // The old graphs go before the new file is read, so a failed load leaves the map empty.
    m_vActionStateGraphs.Clear();
    if (strFile.ends_with("agls")) LoadContainer(strFile);
    else LoadGraphAssets(strFile);
}

void ActionStateManager::LoadContainer(const std::string& strFile) {
    AFileSystem* files = m_pGameModule ? m_pGameModule->FileSystem() : nullptr;
    if (!files) return;

    std::vector<ActionGraphData> graphs;
    // A failed read is only logged. Graphs that the reader has already put into the list are still
    // added below.
    if (!ActionGraphDataBinaryUtil::ReadGraphs(AsText(files->ReadFile(strFile, true)), graphs))
        Logger::Warning("动作脚本：" + strFile + "解析失败！");

    for (ActionGraphData& graph : graphs) {
        auto data = std::make_shared<ActionGraphData>(std::move(graph));
        AddActionGraph(data->strName, data);
    }
}

void ActionStateManager::LoadGraphAssets(const std::string& strFile) {
    ReadGraphAsset(GetCurrentModule(), strFile, [&](const Asset& asset) {
        const auto* list = asset.GetOrigin<AActionGraphAssets>();
        if (!list) return;

        for (const Ref<TextAsset>& text : list->datas) {
            if (!text) {
                Logger::Warning("动作脚本丢失!");
                continue;
            }

            auto data = std::make_shared<ActionGraphData>();
            const std::string path = Bundle::PathOf(*text);
            const std::string error = ReadJson(text->text, valueType<ActionGraphData>, data.get(), {}, {path});
            // The graph is filed under the name of the text asset, whereas LoadContainer uses
            // strName from the data. One broken or lost entry does not stop the others.
            if (error.empty()) AddActionGraph(text->Name(), data);
            else Logger::Error(path + ": " + error);
        }
    });
}

// Data that is turned away is not initialised. To replace a graph, remove it with DelActionGraph
// first.
void ActionStateManager::AddActionGraph(const std::string& strGraph, std::shared_ptr<ActionGraphData> pData) {
    if (!pData || strGraph.empty() || m_vActionStateGraphs.Has(strGraph)) return;

    pData->Init();
    m_vActionStateGraphs.Add(strGraph, std::move(pData));
}

// Returns a shared pointer of its own, so the caller's data survives a later RefreshActions.
std::shared_ptr<ActionGraphData> ActionStateManager::FindActionGraph(const std::string& strGraph) const {
    const auto* data = m_vActionStateGraphs.Find(strGraph);
    return data ? *data : nullptr;
}

// ---- Building

ActionStateGraph* ActionStateManager::MallocGraph(AFramework* framework) const {
    if (!framework) framework = GetCurrentModule();
    return framework ? framework->shareParams().actioNewPool().MallocActionStateGraph() : nullptr;
}

ActionStateGraph* ActionStateManager::CreateActionStateGraph(
    const std::shared_ptr<ActionGraphData>& pGraphData, AFramework* framework, bool) {
    // The data is tested first, so that no graph is taken from the pool when there is nothing to
    // build.
    ActionStateGraph* graph = pGraphData ? MallocGraph(framework) : nullptr;
    if (!graph) return nullptr;

    ++pGraphData->rectCount;
    ActionGraphBuilder(*this, *graph).Build(pGraphData);
    return graph;
}

ActionStateGraph* ActionStateManager::CreateActionStateGraph(const std::string& strGraph, AFramework* framework, bool) {
    const auto data = FindActionGraph(strGraph);
    // An empty name gives null without a warning; only a name that is not found is reported.
    if (!data && !strGraph.empty()) Logger::Warning("no action graph has the name '" + strGraph + "'");
    return CreateActionStateGraph(data, framework);
}

// ---- State kinds

uint32_t ActionStateManager::BuildActionKey(const ActionState* pState) {
    const ActionStateCore* core = pState ? pState->GetCore() : nullptr;
    return core ? BuildActionKey(core->type, core->tag) : 0;
}

// Reverses BuildActionKey. Type value 12 with tag 3 gives 3 * 1000 + 12 = 3012, and 3012 % 1000 =
// 12 and 3012 / 1000 = 3 give them back. Type values must fit in a byte, and tags above 4294967
// overflow the key.
void ActionStateManager::GetActionTypeAndTag(uint32_t key, EActionStateType& type, uint32_t& tag) {
    type = static_cast<EActionStateType>(static_cast<uint8_t>(key % KeysPerTag));
    tag = key / KeysPerTag;
}

int ActionStateManager::GetActionStateGroup(EActionStateType type) {
    if (type == EActionStateType::None) return 0;
    // ListTypes also decides how a stance files its states, so a type added there changes both
    // places.
    return std::ranges::count(ActionStateStance::ListTypes, type) ? 2 : 1;
}

bool ActionStateManager::IsGolbalSucceed(EActionStateType type, uint32_t tag) const {
    return m_vGlobalSucceedActionState.Has(BuildActionKey(type, tag));
}

// Null needs its own test, because its key 0 is also the key of type value 0 with tag 0.
bool ActionStateManager::IsGolbalSucceed(const ActionState* pState) const {
    return pState && m_vGlobalSucceedActionState.Has(BuildActionKey(pState));
}

// ---- Editing

ActionStateGraph* ActionStateManager::CreateEmptyActionStateGraph(const std::string& strPath, AFramework* pFramework) {
    ActionStateGraph* graph = MallocGraph(pFramework);
    if (!graph) return nullptr;

    // The stem drops folders and the last extension: "Actors/Knight.json" becomes "Knight".
    graph->SetName(std::filesystem::path(strPath).stem());
    // The other editing functions need a current stance, so one is created and then selected.
    graph->NewStance(DEFAULT_STANCE, {});
    graph->SwitchStance(DEFAULT_STANCE);
    return graph;
}

ActionState* ActionStateManager::CreateActionStateInGraph(
    ActionStateGraph& graph, const std::string& strActionState, uint16_t nActionStateID, bool bInheritCheck) {
    // Every check comes before the pool is asked, so a refusal leaves no unused state behind.
    if (!graph.GetCurrentStance()) return nullptr;
    if (graph.m_mActionState.Has(strActionState) || graph.m_mActionStateID.Has(nActionStateID)) return nullptr;
    if (!ActionStateNameAvailable(graph, strActionState)) return nullptr;
    if (graph.FindActionState(nActionStateID, true, bInheritCheck)) return nullptr;

    ActionState* state = graph.GetFramework()->shareParams().actioNewPool().MallocActionState();
    // A stance files a state under the name and id in its core, so both are set before AddState.
    state->EditCore().name = strActionState;
    state->EditCore().id = nActionStateID;
    graph.AddState(*graph.GetCurrentStance(), state);
    return state;
}

// Only the name and id entries go. The stance still owns the state, so pointers to it stay valid
// until the stance is recycled.
void ActionStateManager::DeleteActionStateFromGraph(ActionStateGraph& graph, const ActionState& state) {
    const ActionStateCore& core = *state.GetCore();
    graph.m_mActionState.Remove(core.name);
    graph.m_mActionStateID.Remove(core.id);

    if (ActionStateStance* stance = graph.GetCurrentStance()) {
        stance->_mActionState.Remove(core.name);
        stance->_mActionStateId.Remove(core.id);
    }
}

// Returns the lowest free id: with 0, 1 and 3 in use it is 2.
uint32_t ActionStateManager::GetAvailableActionStateIDInGraph(const ActionStateGraph& graph) {
    uint32_t id = 0;
    while (graph.FindActionState(id, true, true)) ++id;
    return id;
}

bool ActionStateManager::ActionStateNameAvailable(const ActionStateGraph& graph, const std::string& name) {
    return !graph.FindActionState(name, true, false);
}

bool ActionStateManager::ActionStateIDAvailable(const ActionStateGraph& graph, uint32_t id) {
    return !graph.FindActionState(id, true, false);
}

// Moves only the map entry. The new key must be free, which callers check beforehand.
template<class Key>
static void RefileState(OrderedMap<Key, ActionState*>& map, const Key& oldKey, const Key& newKey, ActionState& state) {
    map.Remove(oldKey);
    map.Add(newKey, &state);
}

bool ActionStateManager::ChangeActionStateName(ActionStateGraph& graph, ActionState& state, const std::string& name) {
    if (!graph.GetCurrentStance() || !ActionStateNameAvailable(graph, name)) return false;

    // The old name is kept as a copy, since both maps still file the state under it.
    const std::string oldName = std::exchange(state.EditCore().name, name);
    RefileState(graph.GetCurrentStance()->_mActionState, oldName, name, state);
    RefileState(graph.m_mActionState, oldName, name, state);
    return true;
}

bool ActionStateManager::ChangeActionStateID(ActionStateGraph& graph, ActionState& state, uint16_t id) {
    if (!graph.GetCurrentStance() || !ActionStateIDAvailable(graph, id)) return false;

    const uint32_t oldID = std::exchange(state.EditCore().id, id);
    // The key type is spelled out because id is 16 bits wide and the map keys are 32, so it could
    // not be deduced.
    RefileState<uint32_t>(graph.GetCurrentStance()->_mActionStateId, oldID, id, state);
    RefileState<uint32_t>(graph.m_mActionStateID, oldID, id, state);
    return true;
}

}
