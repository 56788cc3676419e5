#include "framework/instance/ASceneMgr.h"

#include "engine/scene/Scene.h"
#include "framework/filesystem/FileSystemUtil.h"

#include <algorithm>

namespace morvane {

REGISTER(ASceneMgr)

using SceneNodes = std::vector<std::unique_ptr<ASceneMgr::SceneNode>>;

static auto FindNode(SceneNodes& nodes, std::string_view name) {
    return std::find_if(nodes.begin(), nodes.end(), [&](auto& node) { return node->sceneParam.sceneName == name; });
}

static void Append(SceneNodes nodes, SceneNodes& target) { std::ranges::move(nodes, std::back_inserter(target)); }

// Takes the nodes that fit out of the list.
template<class Fits> static SceneNodes TakeIf(SceneNodes& nodes, Fits fits) {
    auto taken = std::stable_partition(nodes.begin(), nodes.end(), [&](auto& node) { return !fits(*node); });
    SceneNodes result(std::make_move_iterator(taken), std::make_move_iterator(nodes.end()));
    nodes.erase(taken, nodes.end());
    return result;
}

static bool HasEnded(const ASceneMgr::SceneNode& node) { return !Scenes::Find(node.sceneParam.sceneName); }

// ---- Open scenes

bool ASceneMgr::LoadScene(SceneParam sceParam, float fDelayPop) {
    if (!sceParam.IsValid()) return false;

    const std::string& name = sceParam.sceneName;
    if (name.empty()) {
        sceParam.isCompled = true;
        DoCallback(sceParam);
        return true;
    }
    if (IsInLoading(name)) return true;
    if (const SceneNode* node = GetScene(name)) {
        DoCallback(node->sceneParam);
        return true;
    }

    // Its content is loaded again, so the reference of the open one would only end that load.
    if (auto replaced = FindNode(m_vReplaced, name); replaced != m_vReplaced.end()) (*replaced)->ReleaseAsset();

    const ELoadSceneMode mode = MakeRoom(sceParam.load, fDelayPop);
    AssetOperiaon* request = FileSystemUtil::LoadScene(sceParam.sceneFile, name, mode, true);
    if (!request) {
        RestoreReplaced();
        return false;
    }

    SceneNode& node = *m_vLoading.emplace_back(std::make_unique<SceneNode>());
    node.sceneParam = sceParam;
    node.sceneParam.isCompled = false;
    node.request = request;
    node.bReplacesAll = mode == ELoadSceneMode::Single;
    request->OnCallback = {this, &ASceneMgr::OnSceneLoaded};
    return true;
}

// Pops the scenes that the new one replaces and returns the load mode. A single-mode load unloads the old scenes
// itself; otherwise the manager unloads them.
ELoadSceneMode ASceneMgr::MakeRoom(ESceneSignType load, float fDelayPop) {
    Nodes popped;
    const bool isPop = load == ESceneSignType::Pop && !m_vSceneList.empty();
    const bool isAll =
        load == ESceneSignType::PopAll || (isPop && m_vSceneList.back()->sceneParam.unload == ESceneSignType::PopAll);
    if (isAll) std::swap(popped, m_vSceneList);
    else if (isPop) {
        popped.push_back(std::move(m_vSceneList.back()));
        m_vSceneList.pop_back();
    }

    if (fDelayPop > 0) {
        for (auto& node : popped) node->fDestroyTime = theClock.time + fDelayPop;
        Append(std::move(popped), m_vDestroyList);
        return ELoadSceneMode::Additive;
    }
    if (!isAll) {
        Unload(popped, true);
        return ELoadSceneMode::Additive;
    }
    Append(std::move(popped), m_vReplaced);
    Append(std::exchange(m_vDestroyList, {}), m_vReplaced);
    return ELoadSceneMode::Single;
}

// A load has replaced all scenes of the engine, those that were opened while it ran included.
void ASceneMgr::ForgetReplaced() {
    Unload(m_vReplaced, false);
    for (Nodes* nodes : {&m_vSceneList, &m_vDestroyList}) {
        Nodes ended = TakeIf(*nodes, HasEnded);
        Unload(ended, false);
    }
}

// A load has failed. The scenes that it would have replaced stay open, unless another load still replaces them.
void ASceneMgr::RestoreReplaced() {
    if (std::ranges::any_of(m_vLoading, [](auto& node) { return node->bReplacesAll; })) return;

    Nodes ended = TakeIf(m_vReplaced, HasEnded);
    Unload(ended, false);
    Nodes reopened = TakeIf(m_vReplaced, [this](const SceneNode& node) {
        const std::string& name = node.sceneParam.sceneName;
        return IsInLoading(name) || FindNode(m_vSceneList, name) != m_vSceneList.end();
    });
    Unload(reopened, true);

    Append(TakeIf(m_vReplaced, [](const SceneNode& node) { return node.fDestroyTime > 0; }), m_vDestroyList);
    Append(std::exchange(m_vSceneList, {}), m_vReplaced); // the scenes opened meanwhile are newer
    std::swap(m_vSceneList, m_vReplaced);
}

void ASceneMgr::Unload(Nodes& nodes, bool bUnloadScene) {
    for (auto& node : std::exchange(nodes, {})) {
        node->ReleaseAsset();
        const std::string& name = node->sceneParam.sceneName;
        if (bUnloadScene && Scenes::Find(name)) Scenes::UnloadAsync(name);
    }
}

ASceneMgr::SceneNode* ASceneMgr::GetScene(std::string_view sceneName) {
    if (auto open = FindNode(m_vSceneList, sceneName); open != m_vSceneList.end()) return open->get();

    auto ending = FindNode(m_vDestroyList, sceneName);
    if (ending == m_vDestroyList.end()) return nullptr;
    (*ending)->fDestroyTime = 0;
    m_vSceneList.push_back(std::move(*ending));
    m_vDestroyList.erase(ending);
    return m_vSceneList.back().get();
}

void ASceneMgr::Free(float fDelay) {
    if (fDelay <= 0) return Unload(m_vDestroyList, true);
    for (auto& node : m_vDestroyList) node->fDestroyTime = theClock.time + fDelay;
}

// The scenes end at once. In the next frame, they would take along what the next session has put into the active one.
void ASceneMgr::OnDestroy() {
    for (Nodes* nodes : {&m_vSceneList, &m_vDestroyList, &m_vReplaced})
        for (auto& node : std::exchange(*nodes, {})) {
            node->ReleaseAsset();
            if (Scene* scene = Scenes::Find(node->sceneParam.sceneName)) Scenes::Unload(*scene);
        }
    m_vLoading.clear();
    m_vFinished.clear();
}

// ---- Loading scenes

void ASceneMgr::SceneNode::ReleaseAsset() {
    if (const Ref<Asset> asset = std::exchange(pSceneAsset, nullptr)) asset->Release(0);
}

// Stays below the completion threshold until OnSceneLoaded has run.
float ASceneMgr::SceneNode::Progress() const {
    if (sceneParam.isCompled) return 1;
    return request ? std::min(request->GetProgress(), 0.99f) : 0;
}

float ASceneMgr::Progress() const {
    float sum = 0;
    for (auto& node : m_vLoading) sum += node->Progress();
    return m_vLoading.empty() ? 1 : sum / static_cast<float>(m_vLoading.size());
}

bool ASceneMgr::IsInLoading(std::string_view sceneName) const {
    return std::any_of(
        m_vLoading.begin(), m_vLoading.end(), [&](auto& node) { return node->sceneParam.sceneName == sceneName; });
}

void ASceneMgr::OnSceneLoaded(AssetOperiaon& pOp) {
    auto found = FindNode(m_vLoading, pOp.sceneName);
    if (found == m_vLoading.end()) return;
    std::unique_ptr<SceneNode> node = std::move(*found);
    m_vLoading.erase(found);

    SceneParam& param = node->sceneParam;
    param.isCompled = pOp.pAsset && pOp.pAsset->Status == Asset::EStatus::Loaded;
    m_vFinished.push_back(param);
    if (!param.isCompled) return RestoreReplaced();

    if (node->bReplacesAll) ForgetReplaced();
    node->pSceneAsset = pOp.pAsset;
    pOp.pAsset->Grab();
    m_vSceneList.push_back(std::move(node));
}

// AFileSystem::ClearReqing drops requests without calling back. Their scenes would count as loading forever.
void ASceneMgr::FailDroppedLoads() {
    const Nodes dropped = TakeIf(m_vLoading, [](const SceneNode& node) { return !node.request; });
    for (auto& node : dropped) m_vFinished.push_back(node->sceneParam);
    if (!dropped.empty()) RestoreReplaced();
}

void ASceneMgr::Update(float fFrame) {
    FailDroppedLoads();
    for (SceneParam& param : std::exchange(m_vFinished, {})) {
        param.isCompled = param.isCompled && IsCompleted();
        DoCallback(param);
    }

    InnerUpdate(fFrame);

    Nodes due = TakeIf(m_vDestroyList, [](const SceneNode& node) { return node.fDestroyTime <= theClock.time; });
    Unload(due, true);
}

}
