#pragma once

#include "engine/render/Renderer.h"
#include "framework/instance/InstancePools.h"
#include "Loader.h"

namespace morvane {

// Records an instance's notifications.
struct InstanceListener : Tracked, IInstanceAbleCallback {
    std::string heard; // one digit per notification
    void OnInstanceCallback(AInstanceAble*, EInstanceCallbackType type) override {
        heard += std::to_string(static_cast<int>(type));
    }
};

// A game with crate prefabs, each a mesh with two sub-meshes and two materials.
class Stage : public Loader {
public:
    Stage();
    ~Stage();

    InstancePools& Pools() { return *files->GetInstancePool(); }
    // Spawns an instance and runs frames until it arrives. Returns null on failure.
    AInstanceAble* Spawn(const std::string& file = "Assets/Crate.prefab");
    AInstanceAble* Spawn(SceneObject& original);
    AInstanceAble* Await(InstanceOperiaon* request);
    SceneObject& NewPrefab(); // destroyed with the stage

    static Renderer& RendererOf(AInstanceAble& able) { return *able.GetComponent<Renderer>(); }
    static Color ColorOf(AInstanceAble& able, int slot = 0) {
        return RendererOf(able).SharedMaterials()[static_cast<size_t>(slot)]->Get<Color>("_Color");
    }

private:
    void OnSpawned(InstanceOperiaon& request) { spawned = request.pPoolAble; }
    Ref<AInstanceAble> spawned;
    std::vector<Ref<SceneObject>> templates;
};

}
