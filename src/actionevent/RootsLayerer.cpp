/*
 * Keeps a list of timed layer overrides in which the latest one that covers an object decides its
 * layer. Add backs up the layers of a whole hierarchy and moves it through Applay. Update counts
 * the time down, ends what has expired or lost its object, and goes over grown hierarchies again.
 * Remove gives the layers back, handing a backup on to a later override where one still covers the
 * object, so overrides can end in any order and the original layer survives.
 */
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

// ---- The list. Callbacks may end or add overrides.

// Returns the first override from `firstLater` on that covers the object with that id, or null.
RootsLayerer::Layer* RootsLayerer::FindLater(size_t firstLater, int id) const {
    for (size_t i = firstLater; i < m_vLayers.size(); ++i)
        if (m_vLayers[i]->m_vBackups.Has(id)) return m_vLayers[i].get();
    return nullptr;
}

// Objects that a later override covers stay with it.
void RootsLayerer::Move(Layer& layer, size_t firstLater, SceneObject& object) const {
    // Returning before the loop leaves out the children too, even those on other layers.
    if (object.layer == GlobalDef::PhysicLayer()) return;
    if (!FindLater(firstLater, object.InstanceId())) {
        // The check keeps the override's own layer from being recorded as a previous one. In a
        // recount for layer 9, an object already on 9 keeps its backup of 0, while a child
        // attached since then on layer 3 is recorded as 3 and then moved.
        if (object.layer != layer.toLayer) layer.m_vBackups.Add(object.InstanceId(), object.layer);
        object.layer = layer.toLayer;
    }
    for (SceneObject* child : object.Children()) Move(layer, firstLater, *child);
}

// The callback comes last, since it may end this override.
void RootsLayerer::Applay(size_t index, int shownLayer) {
    Layer& layer = *m_vLayers[index];
    Move(layer, index + 1, *layer.pObj);
    // A root that a later override holds does not change here, so its callback hears nothing.
    if (layer.pCallback && layer.pObj->layer != shownLayer) layer.pCallback->OnChangeRenderLayer(layer.toLayer, true);
}

// Null would match an entry whose object is gone, so both callers rule it out.
size_t RootsLayerer::Find(const SceneObject* pGo) const {
    size_t index = 0;
    while (index < m_vLayers.size() && m_vLayers[index]->pObj.Get() != pGo) ++index;
    return index;
}

void RootsLayerer::Add(SceneObject* pGo, int toLayer, float duration, IRenderLayerCallback* pCallback) {
    if (!pGo || toLayer < 0 || toLayer > 31 || duration <= 0 || pGo->layer == toLayer) return;

    // A running override begins again as the latest one. Without a new callback, it keeps the old one.
    const int shownLayer = pGo->layer;
    std::unique_ptr<Layer> layer;
    if (const size_t index = Find(pGo); index < m_vLayers.size()) {
        // Remove puts the old layers back first, so the new backup does not record the old
        // override's layer. With a root on 0, overridden to 9 and now to 12, `fromLayer` becomes 0
        // again, while `shownLayer` is still 9 and the callback learns of the change to 12.
        layer = Remove(index);
    } else {
        if (auto* able = pGo->Get<AInstanceAble>()) able->RegisterCallback(this);
        // Pooled entries hold no callback and no backups, since Remove and End clear them before
        // the return.
        layer.reset(&m_vPools.Take());
        layer->pObj = pGo;
    }
    if (pCallback) layer->pCallback = pCallback;
    layer->toLayer = toLayer;
    layer->fromLayer = pGo->layer;
    layer->duration = duration;
    layer->totalCnt = CalcTotalCount(*pGo);
    layer->dirtyCntFrame = theClock.frameCount;
    layer->Backup(*pGo);
    m_vLayers.push_back(std::move(layer));
    Applay(m_vLayers.size() - 1, shownLayer);
}

// A later override of a parent or child has backed up the ended one's layer, so it inherits the original instead.
void RootsLayerer::Restore(const Layer& ended, size_t firstLater, SceneObject& object) {
    const int id = object.InstanceId();
    if (const int* original = ended.m_vBackups.Find(id)) {
        // Say a parent goes from 0 to 9, and a later override then takes its child from 9 to 12.
        // When the first ends, the child stays on 12 but its backup changes from 9 to 0, so the
        // second ends on 0 as well.
        if (Layer* later = FindLater(firstLater, id)) {
            later->m_vBackups[id] = *original;
            if (later->pObj == &object) later->fromLayer = *original;
        } else object.layer = *original;
    }
    for (SceneObject* child : object.Children()) Restore(ended, firstLater, *child);
}

// Takes an override off the list, and gives its objects their layers back.
std::unique_ptr<RootsLayerer::Layer> RootsLayerer::Remove(size_t index) {
    std::unique_ptr<Layer> layer = std::move(m_vLayers[index]);
    m_vLayers.erase(m_vLayers.begin() + static_cast<ptrdiff_t>(index));
    // With the entry erased, `index` is already the position of the first later override.
    if (layer->pObj) Restore(*layer, index, *layer->pObj);
    layer->m_vBackups.Clear();
    return layer;
}

void RootsLayerer::End(size_t index) {
    Layer& layer = *Remove(index).release();
    // What the callback needs is taken out before the entry goes back to the pool, because the
    // callback may call Add and that may take the same entry again.
    const Ref<IRenderLayerCallback> callback = std::exchange(layer.pCallback, nullptr);
    const int fromLayer = layer.fromLayer;
    m_vPools.Return(layer);
    if (callback) callback->OnChangeRenderLayer(fromLayer, false);
}

void RootsLayerer::Clear(SceneObject* pGo) {
    if (const size_t index = Find(pGo); pGo && index < m_vLayers.size()) End(index);
}

void RootsLayerer::Clear() {
    m_vFuzzyMatchs.clear();
    // The count is fixed beforehand, so callbacks that keep adding overrides cannot keep this loop
    // going.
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

    // All times are reduced before the first End, so an override added by a callback below keeps
    // its full duration.
    for (auto& layer : m_vLayers) layer->duration -= fFrame;
    for (size_t i = 0; i < m_vLayers.size();)
        if (m_vLayers[i]->duration <= 0 || !m_vLayers[i]->pObj) End(i);
        else ++i;

    for (size_t i = 0; i < m_vLayers.size(); ++i) {
        Layer& layer = *m_vLayers[i];
        // Counting walks the whole hierarchy, so it runs on every sixth frame at most: after frame
        // 100, next on 106.
        if (theClock.frameCount - layer.dirtyCntFrame <= 5) continue;
        layer.dirtyCntFrame = theClock.frameCount;
        // `totalCnt` stays at the starting count, so a hierarchy that has grown is gone over at
        // each recount, which also reaches children attached later.
        if (layer.pObj && CalcTotalCount(*layer.pObj) > layer.totalCnt) Applay(i, layer.pObj->layer);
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
    // The instance gets only the time the rule has left: bound 3 seconds into a 5-second rule, it
    // is overridden for 2. The rule's layer is passed on as an index, not as a bit mask.
    for (const FuzzyMatchLayer& rule : m_vFuzzyMatchs)
        if (pAble->Name().find(rule.name) != std::string::npos)
            return Add(pAble->GetObject(), rule.layerFlag, rule.duration, pCallback);
}

}
