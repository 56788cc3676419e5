#include "framework/instance/ASceneMgr.h"

#include "engine/scene/Scene.h"
#include "framework/filesystem/FileSystemUtil.h"

#include <algorithm>

namespace morvane {

REGISTER(ASceneMgr)

static auto FindNode(std::vector<std::unique_ptr<ASceneMgr::SceneNode>>& nodes, std::string_view name) {
    return std::find_if(nodes.begin(), nodes.end(), [&](auto& node) { return node->sceneParam.sceneName == name; });
}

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

    const ELoadSceneMode mode = MakeRoom(sceParam.load, fDelayPop);
    AssetOperiaon* request = FileSystemUtil::LoadScene(sceParam.sceneFile, name, mode, true);
    if (!request) return false;

    SceneNode& node = *m_vLoading.emplace_back(std::make_unique<SceneNode>());
    node.sceneParam = sceParam;
    node.sceneParam.isCompled = false;
    node.request = request;
    request->OnCallback = {this, &ASceneMgr::OnSceneLoaded};
    return true;
}

// Pops the scenes that the new one replaces and returns the load mode. A single-mode load unloads the old scenes
// itself; otherwise the manager unloads them.
ELoadSceneMode ASceneMgr::MakeRoom(ESceneSignType load, float fDelayPop) {
    Nodes popped;
    bool isAll = load == ESceneSignType::PopAll;
    if (load == ESceneSignType::Pop && !m_vSceneList.empty()) {
        popped.push_back(std::move(m_vSceneList.back()));
        m_vSceneList.pop_back();
        isAll = popped[0]->sceneParam.unload == ESceneSignType::PopAll;
    }
    if (isAll)
        for (auto& node : std::exchange(m_vSceneList, {})) popped.push_back(std::move(node));

    if (fDelayPop > 0) {
        Schedule(popped, fDelayPop);
        return ELoadSceneMode::Additive;
    }
    Unload(popped, !isAll);
    if (!isAll) return ELoadSceneMode::Additive;
    Unload(m_vDestroyList, false);
    return ELoadSceneMode::Single;
}

void ASceneMgr::Schedule(Nodes& nodes, float fDelayPop) {
    for (auto& node : nodes) {
        node->fDestroyTime = theClock.time + fDelayPop;
        m_vDestroyList.push_back(std::move(node));
    }
}

void ASceneMgr::Unload(Nodes& nodes, bool bUnloadScene) {
    for (auto& node : std::exchange(nodes, {})) {
        if (node->pSceneAsset) node->pSceneAsset->Release(0);
        const std::string& name = node->sceneParam.sceneName;
        if (bUnloadScene && Scenes::Find(name)) Scenes::UnloadAsync(name);
    }
}

ASceneMgr::SceneNode* ASceneMgr::GetScene(std::string_view sceneName) {
    if (auto open = FindNode(m_vSceneList, sceneName); open != m_vSceneList.end()) return open->get();

    auto ending = FindNode(m_vDestroyList, sceneName);
    if (ending == m_vDestroyList.end()) return nullptr;
    m_vSceneList.push_back(std::move(*ending));
    m_vDestroyList.erase(ending);
    return m_vSceneList.back().get();
}

void ASceneMgr::Free(float fDelay) {
    if (fDelay <= 0) return Unload(m_vDestroyList, true);
    for (auto& node : m_vDestroyList) node->fDestroyTime = theClock.time + fDelay;
}

void ASceneMgr::OnDestroy() {
    Unload(m_vSceneList, true);
    Unload(m_vDestroyList, true);
    m_vLoading.clear();
    m_vFinished.clear();
}

// ---- Loading scenes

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
    auto node = FindNode(m_vLoading, pOp.sceneName);
    if (node == m_vLoading.end()) return;

    SceneParam& param = (*node)->sceneParam;
    param.isCompled = pOp.pAsset && pOp.pAsset->Status == Asset::EStatus::Loaded;
    m_vFinished.push_back(param);
    if (param.isCompled) {
        (*node)->pSceneAsset = pOp.pAsset;
        pOp.pAsset->Grab();
        m_vSceneList.push_back(std::move(*node));
    }
    m_vLoading.erase(node);
}

// AFileSystem::ClearReqing drops requests without calling back. Their scenes would count as loading forever.
void ASceneMgr::FailDroppedLoads() {
    for (auto& node : m_vLoading)
        if (!node->request) m_vFinished.push_back(node->sceneParam);
    std::erase_if(m_vLoading, [](auto& node) { return !node->request; });
}

void ASceneMgr::Update(float fFrame) {
    FailDroppedLoads();
    for (SceneParam& param : std::exchange(m_vFinished, {})) {
        param.isCompled = param.isCompled && IsCompleted();
        DoCallback(param);
    }

    InnerUpdate(fFrame);

    auto isDue = [](auto& node) { return node->fDestroyTime <= theClock.time; };
    auto due =
        std::stable_partition(m_vDestroyList.begin(), m_vDestroyList.end(), [&](auto& node) { return !isDue(node); });
    Nodes ending(std::make_move_iterator(due), std::make_move_iterator(m_vDestroyList.end()));
    m_vDestroyList.erase(due, m_vDestroyList.end());
    Unload(ending, true);
}

}
