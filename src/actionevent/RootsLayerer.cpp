#include "actionevent/RootsLayerer.h"

#include "engine/scene/Clock.h"
#include "framework/instance/GlobalDef.h"
#include "world/AWorldNode.h"

namespace morvane {

REGISTER(RootsLayerer)

// ---- One override

static int CalcTotalCount(const SceneObject& object) {
    int count = 1;
    for (const SceneObject* child : object.Children()) count += CalcTotalCount(*child);
    return count;
}

void RootsLayerer::Layer::Backup(const SceneObject& object) {
    m_vBackups.Add(object.InstanceId(), object.layer);
    for (const SceneObject* child : object.Children()) Backup(*child);
}

void RootsLayerer::Layer::Move(SceneObject& object) {
    if (object.layer == GlobalDef::PhysicLayer()) return;
    if (object.layer != toLayer) m_vBackups.Add(object.InstanceId(), object.layer);
    object.layer = toLayer;
    for (SceneObject* child : object.Children()) Move(*child);
}

// The callback comes last, since it may end this override.
void RootsLayerer::Layer::Applay() {
    const int before = pObj->layer;
    Move(*pObj);
    if (pCallback && pObj->layer != before) pCallback->OnChangeRenderLayer(toLayer, true);
}

// ---- The list. Callbacks may end or add overrides.

size_t RootsLayerer::Find(const SceneObject* pGo) const {
    size_t index = 0;
    while (index < m_vLayers.size() && m_vLayers[index]->pObj.Get() != pGo) ++index;
    return index;
}

void RootsLayerer::Add(SceneObject* pGo, int toLayer, float duration, IRenderLayerCallback* pCallback) {
    if (!pGo || toLayer < 0 || toLayer > 31 || duration <= 0 || pGo->layer == toLayer) return;

    if (const size_t index = Find(pGo); index < m_vLayers.size()) {
        Layer& layer = *m_vLayers[index];
        layer.duration = duration;
        if (pCallback) layer.pCallback = pCallback; // without a new callback, the old one is still called at the end
        if (std::exchange(layer.toLayer, toLayer) != toLayer) layer.Applay();
        return;
    }

    if (auto* able = pGo->Get<AInstanceAble>()) able->RegisterCallback(this);
    Layer& layer = *m_vLayers.emplace_back(&m_vPools.Take());
    layer.pObj = pGo;
    layer.pCallback = pCallback;
    layer.toLayer = toLayer;
    layer.fromLayer = pGo->layer;
    layer.duration = duration;
    layer.totalCnt = CalcTotalCount(*pGo);
    layer.dirtyCntFrame = theClock.frameCount;
    layer.Backup(*pGo);
    layer.Applay();
}

// A later override of a parent or child has backed up the ended one's layer, so it inherits the original instead.
void RootsLayerer::Restore(const Layer& ended, size_t firstLater, SceneObject& object) {
    const int id = object.InstanceId();
    if (const int* original = ended.m_vBackups.Find(id)) {
        auto covers = [id](const auto& layer) { return layer->m_vBackups.Has(id); };
        auto later = std::find_if(m_vLayers.begin() + static_cast<ptrdiff_t>(firstLater), m_vLayers.end(), covers);

        if (later == m_vLayers.end()) {
            object.layer = *original;
        } else {
            (*later)->m_vBackups[id] = *original;
            if ((*later)->pObj == &object) (*later)->fromLayer = *original;
        }
    }
    for (SceneObject* child : object.Children()) Restore(ended, firstLater, *child);
}

void RootsLayerer::End(size_t index) {
    Layer& layer = *m_vLayers[index].release();
    m_vLayers.erase(m_vLayers.begin() + static_cast<ptrdiff_t>(index));
    if (layer.pObj) Restore(layer, index, *layer.pObj);

    const Ref<IRenderLayerCallback> callback = std::exchange(layer.pCallback, nullptr);
    const int fromLayer = layer.fromLayer;
    layer.m_vBackups.Clear();
    m_vPools.Return(layer);
    if (callback) callback->OnChangeRenderLayer(fromLayer, false);
}

void RootsLayerer::Clear(SceneObject* pGo) {
    if (const size_t index = Find(pGo); pGo && index < m_vLayers.size()) End(index);
}

void RootsLayerer::Clear() {
    m_vFuzzyMatchs.clear();
    for (size_t count = m_vLayers.size(); count > 0 && !m_vLayers.empty(); --count) End(0);
}

void RootsLayerer::OnDestroy() {
    ms_pInstance = nullptr;
    m_vFuzzyMatchs.clear();
    m_vLayers.clear();
}

void RootsLayerer::Update(float fFrame) {
    for (FuzzyMatchLayer& rule : m_vFuzzyMatchs) rule.duration -= fFrame;
    std::erase_if(m_vFuzzyMatchs, [](const FuzzyMatchLayer& rule) { return rule.duration <= 0; });

    for (auto& layer : m_vLayers) layer->duration -= fFrame;
    for (size_t i = 0; i < m_vLayers.size();)
        if (m_vLayers[i]->duration <= 0 || !m_vLayers[i]->pObj) End(i);
        else ++i;

    for (size_t i = 0; i < m_vLayers.size(); ++i) {
        Layer& layer = *m_vLayers[i];
        if (theClock.frameCount - layer.dirtyCntFrame <= 5) continue;
        layer.dirtyCntFrame = theClock.frameCount;
        if (layer.pObj && CalcTotalCount(*layer.pObj) > layer.totalCnt) layer.Applay();
    }
}

// A recycled instance gets its original layers back.
void RootsLayerer::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (!IsGone(eType)) return;
    Clear(pAble->GetObject());
    pAble->ResetLayer();
}

// ---- Rules

void RootsLayerer::AddFuzzyMatchLayer(const std::string& name, float duration, int layerFlags) {
    if (duration <= 0 || layerFlags == 0 || name.empty()) return;
    auto known = std::ranges::find(m_vFuzzyMatchs, name, &FuzzyMatchLayer::name);
    if (known == m_vFuzzyMatchs.end()) m_vFuzzyMatchs.push_back({name, duration, layerFlags});
    else *known = {name, duration, layerFlags};
}

void RootsLayerer::CheckFuzzyMatchLayer(AWorldNode* pNode) { CheckFuzzyMatchLayer(pNode->GetObjectAble(), pNode); }

void RootsLayerer::CheckFuzzyMatchLayer(AInstanceAble* pAble, IRenderLayerCallback* pCallback) {
    if (!pAble) return;
    for (const FuzzyMatchLayer& rule : m_vFuzzyMatchs)
        if (pAble->Name().find(rule.name) != std::string::npos)
            return Add(pAble->GetObject(), rule.layerFlag, rule.duration, pCallback);
}

}
