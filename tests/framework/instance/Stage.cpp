/*
 * Builds a small game from asset files that it writes itself and turns the asynchronous spawning
 * of instances into a plain call. Spawn makes a request, and Await hooks OnSpawned to it, runs
 * frames until the request is gone and returns what OnSpawned has stored.
 */
#include "Stage.h"

namespace morvane {

Stage::Stage() {
    Write("Assets/Crate.mesh",
        R"({"vertices": [[0, 0, 0], [0, 1, 0], [1, 1, 0]], "subMeshes": [{"indices": [0, 1, 2]}, {"indices": [0, 1, 2]}]})");
    Write("Assets/Wood.mat", R"({"colors": {"_Color": [0.5, 0.25, 0, 1]}})");
    Write("Assets/Iron.mat", R"({"colors": {"_Color": [0.5, 0.5, 0.5, 1]}})");
    for (const char* name : {"Crate", "Barrel", "Chest"})
        Write(std::string("Assets/") + name + ".prefab",
            std::string(R"({"name": ")") + name + R"(", "position": [1, 2, 3], "components": [
                {"type": "MeshFilter", "sharedMesh": "asset:Assets/Crate.mesh"},
                {"type": "MeshRenderer", "materials": ["asset:Assets/Wood.mat", "asset:Assets/Iron.mat"]}]})");
    Write("Assets/Note.txt", "no scene object");
    Start(false);
}

Stage::~Stage() {
    for (auto& original : templates) DestroyNow(original.Get());
}

SceneObject& Stage::NewPrefab() {
    SceneObject& original = SceneObject::NewPrefab("original");
    templates.push_back(&original);
    return original;
}

AInstanceAble* Stage::Await(InstanceOperiaon* request) {
    if (!request) return nullptr;
    request->OnCallback = {this, &Stage::OnSpawned};
    // Cleared first, so that a failed request gives null and not the instance of the call before.
    spawned = nullptr;
    // The Ref turns empty when the request ends, so the result has to come from the callback and
    // not from the request.
    for (Ref<InstanceOperiaon> pending = request; pending;) Run(1);
    return spawned.Get();
}

AInstanceAble* Stage::Spawn(const std::string& file) { return Await(FileSystemUtil::SpawnInstance(file, true)); }
AInstanceAble* Stage::Spawn(SceneObject& original) { return Await(FileSystemUtil::SpawnInstance(&original, true)); }

}
