#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/base/Pool.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

#include <memory>

namespace morvane {

class AWorldNode;
struct IRenderLayerCallback;

// Moves object hierarchies to another render layer for some seconds, including children attached meanwhile, and then
// restores each object's own layer. Subtrees on the physics layer are left alone.
//
//     if (auto* layerer = RootsLayerer::GetInstance()) layerer->Add(hero, Layers::Index("ForeLayer"), 2);
class RootsLayerer : public AModule, public IUpdate, public IInstanceAbleCallback {
    TYPE(RootsLayerer, AModule)
public:
    static RootsLayerer* GetInstance() { return ms_pInstance.Get(); } // the one that woke last

    void Awake() override { ms_pInstance = this; }
    void OnDestroy() override; // restores nothing
    void Update(float fFrame) override;

    // Does nothing if the object is on that layer already. A running override takes the new layer and time. `pCallback`
    // is notified when the root's layer is changed and restored.
    void Add(SceneObject* pGo, int toLayer, float duration, IRenderLayerCallback* pCallback = nullptr);
    void Clear(SceneObject* pGo); // ends that object's override now
    void Clear();                 // ends all overrides and name rules

    // For some seconds, overrides the instances whose name contains `name` when they are bound to a node. The first
    // matching rule applies.
    void AddFuzzyMatchLayer(const std::string& name, float duration, int layerFlags);
    void CheckFuzzyMatchLayer(AWorldNode* pNode);
    void CheckFuzzyMatchLayer(AInstanceAble* pAble, IRenderLayerCallback* pCallback = nullptr);

private:
    struct Layer {
        Ref<SceneObject> pObj;
        Ref<IRenderLayerCallback> pCallback;
        int toLayer = 0, fromLayer = 0;
        float duration = 0;              // seconds left
        int totalCnt = 0;                // objects in the hierarchy at the start
        int dirtyCntFrame = 0;           // the frame of the last recount
        OrderedMap<int, int> m_vBackups; // previous layers by instance id

        void Backup(const SceneObject& object);
    };
    struct FuzzyMatchLayer {
        std::string name;
        float duration;
        int layerFlag;
    };
    void Applay(size_t index, int shownLayer);
    std::unique_ptr<Layer> Remove(size_t index);
    void Move(Layer& layer, size_t firstLater, SceneObject& object) const;
    void End(size_t index);
    void Restore(const Layer& ended, size_t firstLater, SceneObject& object);
    Layer* FindLater(size_t firstLater, int id) const;
    size_t Find(const SceneObject* pGo) const; // returns the list's size if there is none
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

    static inline Ref<RootsLayerer> ms_pInstance;

    std::vector<std::unique_ptr<Layer>> m_vLayers; // in the order they began
    std::vector<FuzzyMatchLayer> m_vFuzzyMatchs;
    Pool<Layer> m_vPools{4};
};

}
