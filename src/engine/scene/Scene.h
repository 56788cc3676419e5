#pragma once

#include "engine/scene/AsyncOperation.h"
#include "engine/scene/SceneObject.h"

namespace engine {

// A set of scene objects that are loaded and unloaded together.
class Scene : public NamedObject {
    TYPE(Scene, NamedObject)
public:
    const std::vector<SceneObject*>& Roots() const { return roots; }
    SceneObject& Add(std::string name, bool isActive = true); // adds a root object
    SceneObject* Find(std::string_view path) const;           // by path ("hero/arm"), including inactive objects

    std::vector<std::shared_ptr<void>> needs; // resources to keep alive until the scene is unloaded

private:
    friend class SceneObject;
    friend class Scenes;
    std::vector<SceneObject*> roots;
    bool isUnloaded = false; // an unloaded scene accepts no new objects
};

enum class LoadMode { Single, Additive };

// The loaded scenes. There is always an active scene, which receives new objects, and a persistent scene, which is
// never unloaded.
class Scenes {
public:
    static Scene& Active();
    static void SetActive(Scene& scene);
    static Scene& Persistent();
    static const std::vector<Scene*>& Loaded(); // in load order, the persistent scene first
    static Scene* Find(std::string_view name);

    // Registers a loadable scene by its JSON (see SceneText.h). An empty string unregisters it.
    static void Define(const std::string& name, std::string text);
    static bool IsDefined(const std::string& name);

    // Single mode unloads all scenes but the persistent one and makes the new scene active. If the scene is unknown or
    // invalid, logs the reason, changes nothing and returns null. `needs` is kept until the scene and all objects
    // loaded with it are destroyed, including those that became persistent.
    static Scene* Load(
        const std::string& name, LoadMode mode = LoadMode::Single, std::shared_ptr<void> needs = nullptr);
    static std::shared_ptr<AsyncOperation> LoadAsync(
        const std::string& name, LoadMode mode = LoadMode::Single, std::shared_ptr<void> needs = nullptr);
    static void Unload(Scene& scene);
    static std::shared_ptr<AsyncOperation> UnloadAsync(const std::string& name);

    // These search all loaded scenes in load order, depth first.
    static SceneObject* FindActiveObject(std::string_view name);
    static std::vector<SceneObject*> FindAllWithTag(std::string_view tag); // active objects only
    template<class T> static std::vector<T*> FindAll(bool includesInactive = false);
    // Calls visit(component) for each T on an active object, without allocating. `visit` must not change the hierarchy.
    template<class T, class Visit> static void Each(const Visit& visit);

    static void EndAll(); // destroys every object of every scene

private:
    template<class T, class Visit> static bool Walk(bool includesInactive, const Visit& visit); // see SceneObject::Walk
};

template<class T, class Visit> bool Scenes::Walk(bool includesInactive, const Visit& visit) {
    for (Scene* scene : Loaded())
        for (SceneObject* root : scene->Roots())
            if (root->IsSearched(includesInactive) && root->WalkTree<T>(includesInactive, visit)) return true;
    return false;
}

template<class T> std::vector<T*> Scenes::FindAll(bool includesInactive) {
    std::vector<T*> found;
    Walk<T>(includesInactive, [&](T& one) {
        found.push_back(&one);
        return false;
    });
    return found;
}

template<class T, class Visit> void Scenes::Each(const Visit& visit) {
    Walk<T>(false, [&](T& one) {
        visit(one);
        return false;
    });
}

}
