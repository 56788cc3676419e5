/*
 * Holds the loaded scenes, the active one and the JSON texts from which scenes can be loaded. Load
 * builds all objects before it touches this state, then attaches them, unloads the old scenes in
 * single mode, and only then activates the new objects. Unload takes a scene off the list before
 * it runs any hooks, so that these see consistent lists and a valid active scene.
 */
#include "engine/scene/Scene.h"

#include "engine/base/Log.h"
#include "engine/scene/SceneText.h"

#include <map>

namespace engine {

REGISTER(Scene)

namespace {
Scene* NewScene(std::string name) {
    Scene* scene = Create<Scene>();
    scene->SetName(std::move(name));
    return scene;
}

struct SceneState {
    Scene *persistent = NewScene("Persistent"), *active = NewScene("Main");
    std::vector<Scene*> loaded{persistent, active};
    std::map<std::string, std::string, std::less<>> texts;
};
SceneState& State() {
    static auto& state = *new SceneState;
    return state;
}

void DestroyRoots(const std::vector<SceneObject*>& roots) {
    for (size_t i = 0; i < roots.size();) { // by index: hooks may turn children into new roots
        SceneObject* root = roots[i];
        DestroyNow(root);
        // If the root has left the list, the next one has moved into slot i, so the index stays.
        if (i < roots.size() && roots[i] == root) ++i; // an outer call is already destroying it
    }
}
}

SceneObject& Scene::Add(std::string name, bool isActive) {
    SceneObject& object = SceneObject::NewPrefab(std::move(name));
    // Set before Refresh, which is what activates the object; by then it has its name and its
    // scene.
    object.isActiveSelf = isActive;
    object.Attach(nullptr, this);
    object.Refresh();
    return object;
}

SceneObject* Scene::Find(std::string_view path) const { return SceneObject::Find(roots, path); }

Scene& Scenes::Active() { return *State().active; }
Scene& Scenes::Persistent() { return *State().persistent; }
const std::vector<Scene*>& Scenes::Loaded() { return State().loaded; }

void Scenes::SetActive(Scene& scene) { State().active = &scene; }

Scene* Scenes::Find(std::string_view name) {
    for (Scene* scene : Loaded())
        if (scene->Name() == name) return scene;
    return nullptr;
}

void Scenes::Define(const std::string& name, std::string text) {
    if (text.empty()) State().texts.erase(name);
    else State().texts[name] = std::move(text);
}
bool Scenes::IsDefined(const std::string& name) { return State().texts.contains(name); }

Scene* Scenes::Load(const std::string& name, LoadMode mode, std::shared_ptr<void> needs) {
    auto text = State().texts.find(name);
    if (text == State().texts.end()) {
        log::Error("there is no scene '" + name + "'");
        return nullptr;
    }

    // Parsed into a separate list, so an error leaves the loaded scenes untouched.
    std::vector<SceneObject*> objects;
    if (std::string error = ReadSceneObjects(text->second, objects, "scene '" + name + "'"); !error.empty()) {
        log::Error("scene '" + name + "': " + error);
        return nullptr;
    }

    Scene* scene = NewScene(name);
    scene->needs.push_back(needs);
    // Each object holds `needs` itself, because it may move to another scene and outlive this one.
    for (SceneObject* root : objects)
        for (Transform* transform : root->GetAllInChildren<Transform>(true)) transform->Owner().needs = needs;

    // A copy, because Unload changes the list. It is taken before the new scene is added, so that
    // this one is spared.
    std::vector<Scene*> before = Loaded();
    State().loaded.push_back(scene);
    for (SceneObject* object : objects) object->Attach(nullptr, scene);
    if (mode == LoadMode::Single) {
        // Done before unloading, so Unload need not pick another active scene, and objects that
        // hooks create in the active scene survive.
        SetActive(*scene);
        for (Scene* old : before)
            if (old != State().persistent) Unload(*old);
    }

    // Only now do the new objects become active, after the old scenes are gone.
    for (SceneObject* object : objects) object->Refresh();
    return scene->isUnloaded ? nullptr : scene; // a hook may already have loaded another scene
}

std::shared_ptr<AsyncOperation> Scenes::LoadAsync(const std::string& name, LoadMode mode, std::shared_ptr<void> needs) {
    return AsyncOperation::Start([name, mode, needs](AsyncOperation& operation) {
        // Load logs the precise reason; the operation carries only this general one.
        if (!Load(name, mode, needs)) operation.error = "the scene can't be loaded";
    });
}

void Scenes::Unload(Scene& scene) {
    // The erase also makes a repeated call harmless, as when a hook unloads the scene that is
    // being unloaded.
    if (&scene == State().persistent || std::erase(State().loaded, &scene) == 0) return;

    if (&scene == State().active) {
        // With only the persistent scene left, an empty "Main" takes over. Otherwise the most
        // recently loaded scene becomes active.
        if (State().loaded.size() == 1) State().loaded.push_back(NewScene("Main"));
        SetActive(*State().loaded.back());
    }

    DestroyRoots(scene.roots);
    // Set after the roots are destroyed. Until then, children that hooks detach become roots of
    // this scene and are destroyed too; later ones go to the active scene.
    scene.isUnloaded = true;
    DestroyNow(&scene);
}

std::shared_ptr<AsyncOperation> Scenes::UnloadAsync(const std::string& name) {
    return AsyncOperation::Start([name](AsyncOperation& operation) {
        if (Scene* scene = Find(name)) Unload(*scene);
        else operation.error = "the scene is not loaded";
    });
}

SceneObject* Scenes::FindActiveObject(std::string_view name) {
    SceneObject* found = nullptr;
    Walk<Transform>(false, [&](Transform& transform) { // every object has a transform
        if (transform.Name() != name) return false;
        found = &transform.Owner();
        return true;
    });
    return found;
}

std::vector<SceneObject*> Scenes::FindAllWithTag(std::string_view tag) {
    std::vector<SceneObject*> found;
    Each<Transform>([&](Transform& transform) {
        if (transform.Owner().tag == tag) found.push_back(&transform.Owner());
    });
    return found;
}

void Scenes::EndAll() {
    // Iterates over a copy, since hooks may load or unload scenes. The emptied scenes stay loaded.
    for (Scene* scene : std::vector(Loaded())) DestroyRoots(scene->roots);
}

}
