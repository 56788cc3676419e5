#pragma once

#include "engine/render/Renderer.h"
#include "framework/instance/InstancePools.h"
#include "Loader.h"

namespace morvane {

// Writes down what an instance tells.
struct InstanceListener : Tracked, IInstanceAbleCallback {
    std::string heard; // a digit each
    void OnInstanceCallback(AInstanceAble*, EInstanceCallbackType type) override {
        heard += std::to_string(static_cast<int>(type));
    }
};

// A game with crates to show: each has a mesh of two parts with materials of their own.
class Stage : public Loader {
public:
    Stage();
    ~Stage();

    InstancePools& Pools() { return *files->GetInstancePool(); }
    // Asks for one and runs until it has come. Null if none comes.
    AInstanceAble* Spawn(const std::string& file = "Assets/Crate.prefab");
    AInstanceAble* Spawn(SceneObject& original);
    SceneObject& NewTemplate(); // ends with the stage

    static Renderer& RendererOf(AInstanceAble& able) { return *able.GetComponent<Renderer>(); }
    static Color ColorOf(AInstanceAble& able, int slot = 0) {
        return RendererOf(able).SharedMaterials()[static_cast<size_t>(slot)]->Get<Color>("_Color");
    }

private:
    AInstanceAble* Await(InstanceOperiaon* request);
    void OnSpawned(InstanceOperiaon& request) { spawned = request.pPoolAble; }
    Ref<AInstanceAble> spawned;
    std::vector<Ref<SceneObject>> templates;
};

}
