#pragma once

#include "engine/base/Event.h"
#include "engine/scene/AsyncOperation.h"
#include "engine/scene/SceneObject.h"

namespace engine {

// A set of scene objects that come and go together.
class Scene : public NamedObject {
    TYPE(Scene, NamedObject)
public:
    const std::vector<SceneObject*>& Roots() const { return roots; }
    SceneObject& Add(std::string name, bool isActive = true); // at the top
    SceneObject* Find(std::string_view path) const;           // "hero/arm", inactive ones too

    std::vector<std::shared_ptr<void>> needs; // what its objects refer to and nobody else keeps

private:
    friend class SceneObject;
    friend class Scenes;
    std::vector<SceneObject*> roots;
    bool isUnloaded = false; // takes no more objects
};

enum class LoadMode { Single, Additive };

// The loaded scenes. There is always an active one, where new objects go, and one for objects that outlive the others.
class Scenes {
public:
    static Scene& Active();
    static void SetActive(Scene& scene);
    static Event<Scene*, Scene*>& ActiveChanged(); // from, to
    static Scene& Persistent();
    static const std::vector<Scene*>& Loaded(); // in the order they came, the persistent one first
    static Scene* Find(std::string_view name);

    // The scenes that can be loaded, as text; see SceneText. An empty text takes one off.
    static void Define(const std::string& name, std::string text);
    static bool IsDefined(const std::string& name);

    // Single mode ends every object but the persistent ones, and makes the new scene the active one. Null, with the
    // reason in the log, if there is no such scene or its text is wrong; nothing has changed then.
    static Scene* Load(const std::string& name, LoadMode mode = LoadMode::Single);
    static std::shared_ptr<AsyncOperation> LoadAsync(const std::string& name, LoadMode mode = LoadMode::Single);
    static void Unload(Scene& scene);
    static std::shared_ptr<AsyncOperation> UnloadAsync(const std::string& name);

    // Over all loaded scenes, in their order, depth first.
    static SceneObject* FindActiveObject(std::string_view name);
    static std::vector<SceneObject*> FindAllWithTag(std::string_view tag); // active ones
    template<class T> static std::vector<T*> FindAll(bool includesInactive = false);
    // The same over active objects, without a list: visit(component)
    template<class T, class Visit> static void Each(const Visit& visit);

    static void EndAll(); // every object of every scene

private:
    template<class T, class Visit> static bool Walk(bool includesInactive, const Visit& visit); // see SceneObject::Walk
};

template<class T, class Visit> bool Scenes::Walk(bool includesInactive, const Visit& visit) {
    for (Scene* scene : Loaded())
        for (SceneObject* root : scene->Roots())
            if (root->Walk<T>(includesInactive, visit)) return true;
    return false;
}

template<class T> std::vector<T*> Scenes::FindAll(bool includesInactive) {
    std::vector<T*> found;
    Walk<T>(includesInactive, [&](T& one) { return found.push_back(&one), false; });
    return found;
}

template<class T, class Visit> void Scenes::Each(const Visit& visit) {
    Walk<T>(false, [&](T& one) { return visit(one), false; });
}

}
