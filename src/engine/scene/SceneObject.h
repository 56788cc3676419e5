#pragma once

#include "engine/scene/Destroy.h"
#include "engine/scene/Transform.h"

#include <memory>
#include <vector>

namespace engine {

class Scene;

// A node of the scene hierarchy, with a name, a transform, components and children.
//
//     SceneObject& hero = Scenes::Active().Add("hero", false);   // inactive, so that Awake sees the finished object
//     hero.Add<Mover>().speed = 2;
//     hero.SetActive(true);
//     SceneObject& twin = hero.Clone();
//     DestroyLater(&hero);
//
// An object outside any scene is a prefab: its components never wake, but those of its clones do.
class SceneObject : public NamedObject {
    TYPE(SceneObject, NamedObject)
public:
    // Creates an object outside any scene. The caller must destroy it.
    static SceneObject& NewPrefab(std::string name);
    ~SceneObject() override;

    std::string tag;
    int layer = 0;

    bool IsActiveSelf() const { return isActiveSelf; }
    bool IsActiveInHierarchy() const { return isActiveInHierarchy; }
    void SetActive(bool active);

    SceneObject* Parent() const { return parent; }
    void SetParent(SceneObject* newParent, bool keepsWorldPose = true); // null makes it a root of its scene
    const std::vector<SceneObject*>& Children() const { return children; }
    SceneObject& AddChild(std::string name, bool isActive = true);
    int SiblingIndex() const;
    void SetSiblingIndex(int index);              // clamps the index
    bool IsBelow(const SceneObject& other) const; // true for `other` and all its descendants
    void DetachChildren();
    SceneObject* Find(std::string_view path) const; // by path ("arm/hand"), including inactive objects; may be null
    // The path starts at one of `objects`.
    static SceneObject* Find(const std::vector<SceneObject*>& objects, std::string_view path);
    void SetLayerRecursively(int newLayer);
    Scene* GetScene() const { return scene; }
    void MoveTo(Scene& newScene); // makes it a root there, keeping its local pose
    void MakePersistent();        // the object and its descendants survive scene loads

    // Components, in the order they were added. T may be a base class or an interface.
    Transform& GetTransform() const { return *transform; }
    template<class T> T& Add() { return static_cast<T&>(Adopt(*Create<T>())); }
    Component* Add(const TypeInfo& type); // returns null unless `type` is a concrete component class
    template<class T> T* Get() const;
    template<class T> T& GetOrAdd();
    template<class T> std::vector<T*> GetAll() const;
    // These search this object and then its descendants, depth first.
    template<class T> T* GetInChildren(bool includesInactive = false) const;
    template<class T> std::vector<T*> GetAllInChildren(bool includesInactive = false) const;
    template<class T> T* GetInParents() const; // the nearest, starting with this object
    const std::vector<Component*>& Components() const { return components; }
    // Calls a hook without arguments on each component that is awake and overrides it.
    void NotifyComponents(Component::Hook hook, void (Component::*method)());
    // For pools: call OnPooled on the object's components, and OnReuse once it is handed out again.
    void NotifyPooled();
    void NotifyReuse();

    // Copies the object with its descendants, and redirects references within the tree to the copies. Without a parent,
    // the copy becomes a root of the active scene.
    SceneObject& Clone(SceneObject* newParent = nullptr) const;

private:
    friend class Component;
    friend class Scene;
    friend class Scenes;
    friend void DestroyNow(EngineObject*);

    Component& Adopt(Component& component);
    void SetTransform(Transform& replacement);
    void Attach(SceneObject* newParent, Scene* newScene);
    void Detach();
    void MoveToScene(Scene* newScene);
    void NotifyParentChanged();
    std::vector<SceneObject*>* Siblings() const; // null for the root of a prefab
    void Refresh();
    void End();
    // Judges a child or root by its own switch, so that a search from Awake or OnEnable finds those that wake next.
    bool IsSearched(bool includesInactive) const { return includesInactive || (isActiveSelf && !isEnded); }
    // Calls `visit` for each T in this subtree, depth first, until it returns true. Returns true if it stopped early.
    template<class T, class Visit> bool Walk(bool includesInactive, const Visit& visit) const;
    template<class T, class Visit> bool WalkTree(bool includesInactive, const Visit& visit) const;

    Transform* transform = nullptr;
    Scene* scene = nullptr;
    SceneObject* parent = nullptr;
    std::vector<SceneObject*> children;
    std::vector<Component*> components;
    std::shared_ptr<void> needs; // keeps the assets of the scene that the object was loaded with
    uint64_t siblingOrder = 0;   // increases along the siblings, so that SiblingIndex can use a binary search
    bool isActiveSelf = true, isActiveInHierarchy = false;

    FIELDS(name, tag, layer)
};

template<class T> T* SceneObject::Get() const {
    for (Component* component : components)
        if (T* found = As<T>(component)) return found;
    return nullptr;
}
template<class T> T& SceneObject::GetOrAdd() {
    T* found = Get<T>();
    return found ? *found : Add<T>();
}
template<class T> std::vector<T*> SceneObject::GetAll() const {
    std::vector<T*> found;
    for (Component* component : components)
        if (T* one = As<T>(component)) found.push_back(one);
    return found;
}
template<class T, class Visit> bool SceneObject::Walk(bool includesInactive, const Visit& visit) const {
    return (includesInactive || isActiveInHierarchy) && WalkTree<T>(includesInactive, visit);
}
template<class T, class Visit> bool SceneObject::WalkTree(bool includesInactive, const Visit& visit) const {
    for (Component* component : components)
        if (T* one = As<T>(component))
            if (visit(*one)) return true;

    for (SceneObject* child : children)
        if (child->IsSearched(includesInactive) && child->WalkTree<T>(includesInactive, visit)) return true;
    return false;
}
template<class T> T* SceneObject::GetInChildren(bool includesInactive) const {
    T* found = nullptr;
    Walk<T>(includesInactive, [&](T& one) {
        found = &one;
        return true;
    });
    return found;
}
template<class T> std::vector<T*> SceneObject::GetAllInChildren(bool includesInactive) const {
    std::vector<T*> found;
    Walk<T>(includesInactive, [&](T& one) {
        found.push_back(&one);
        return false;
    });
    return found;
}
template<class T> T* SceneObject::GetInParents() const {
    for (const SceneObject* level = this; level; level = level->parent)
        if (T* found = level->Get<T>()) return found;
    return nullptr;
}

}
