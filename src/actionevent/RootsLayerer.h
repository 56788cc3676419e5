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

// Draws objects, with all below them, on another render layer for some seconds. What joins them meanwhile comes along,
// and in the end each gets its own layer back. What is on the physics layer stays there, with all below it.
//
//     if (auto* layerer = RootsLayerer::GetInstance()) layerer->Add(hero, Layers::Index("ForeLayer"), 2);
class RootsLayerer : public AModule, public IUpdate, public IInstanceAbleCallback {
    TYPE(RootsLayerer, AModule)
public:
    static RootsLayerer* GetInstance() { return ms_pInstance.Get(); } // the one that woke last

    void Awake() override { ms_pInstance = this; }
    void OnDestroy() override; // leaves all where they are
    void Update(float fFrame) override;

    // Nothing if it is on that layer already. One that is held gets the new layer and time. `pCallback` hears when the
    // object itself comes to the layer and leaves it again.
    void Add(SceneObject* pGo, int toLayer, float duration, IRenderLayerCallback* pCallback = nullptr);
    void Clear(SceneObject* pGo); // ends it at once,
    void Clear();                 // and all of them, with the rules

    // For some seconds, the same happens to instances with that in their name when they come to show a node. The first
    // rule that fits counts.
    void AddFuzzyMatchLayer(const std::string& name, float duration, int layerFlags);
    void CheckFuzzyMatchLayer(AWorldNode* pNode);
    void CheckFuzzyMatchLayer(AInstanceAble* pAble, IRenderLayerCallback* pCallback = nullptr);

private:
    struct Layer {
        Ref<SceneObject> pObj;
        Ref<IRenderLayerCallback> pCallback;
        int toLayer = 0, fromLayer = 0;
        float duration = 0;              // seconds left
        int totalCnt = 0;                // objects, when it began
        int dirtyCntFrame = 0;           // when they were counted last
        OrderedMap<int, int> m_vBackups; // their layers, by their ids

        void Backup(const SceneObject& object);
        void Applay();
        void Move(SceneObject& object);
        void Restore(SceneObject& object) const;
    };
    struct FuzzyMatchLayer {
        std::string name;
        float duration;
        int layerFlag;
    };
    void End(size_t index);
    size_t Find(const SceneObject* pGo) const; // their number if it is none of them
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

    static inline Ref<RootsLayerer> ms_pInstance;

    std::vector<std::unique_ptr<Layer>> m_vLayers; // in the order they began
    std::vector<FuzzyMatchLayer> m_vFuzzyMatchs;
    Pool<Layer> m_vPools{4};
};

}
