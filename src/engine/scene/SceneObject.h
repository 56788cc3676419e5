#pragma once

#include "engine/scene/Destroy.h"
#include "engine/scene/Transform.h"

#include <memory>
#include <vector>

namespace engine {

class Scene;

// A thing in a scene: a name, a pose, components and children.
//
//     SceneObject& hero = Scenes::Active().Add("hero", false);   // inactive, so that Awake sees the finished object
//     hero.Add<Mover>().speed = 2;
//     hero.SetActive(true);
//     SceneObject& twin = hero.Clone();
//     DestroyLater(&hero);
//
// An object outside any scene is a template: it never wakes, but its clones do.
class SceneObject : public NamedObject {
    TYPE(SceneObject, NamedObject)
public:
    // An object outside any scene, for its maker to `Destroy`.
    static SceneObject& NewTemplate(std::string name);
    ~SceneObject() override;

    std::string tag;
    int layer = 0;

    bool IsActiveSelf() const { return isActiveSelf; }
    bool IsActiveInHierarchy() const { return isActiveInHierarchy; }
    void SetActive(bool active);

    // Hierarchy. A new parent leaves the pose in the world as it is, unless told otherwise.
    SceneObject* Parent() const { return parent; }
    void SetParent(SceneObject* newParent, bool keepsWorldPose = true); // null: to the top of its scene
    const std::vector<SceneObject*>& Children() const { return children; }
    SceneObject& AddChild(std::string name, bool isActive = true);
    int SiblingIndex() const;
    void SetSiblingIndex(int index);              // beyond the ends: first or last
    bool IsBelow(const SceneObject& other) const; // at any depth, itself included
    void DetachChildren();
    SceneObject* Find(std::string_view path) const; // "arm/hand", inactive ones too; null if there is none
    static SceneObject* Find(const std::vector<SceneObject*>& objects, std::string_view path); // from one of these on
    void SetLayerRecursively(int newLayer);
    Scene* GetScene() const { return scene; }
    void MoveTo(Scene& newScene); // to its top, keeping the numbers of its pose
    void MakePersistent();        // survives the loading of other scenes, with all below it

    // Components, in the order they were added. T may be a base class or an interface.
    Transform& GetTransform() const { return *transform; }
    template<class T> T& Add() { return static_cast<T&>(Adopt(*Create<T>())); }
    Component* Add(const TypeInfo& type); // null if the class is abstract or no component
    template<class T> T* Get() const;
    template<class T> T& GetOrAdd();
    template<class T> std::vector<T*> GetAll() const;
    // In this object and below, depth first, itself first.
    template<class T> T* GetInChildren(bool includesInactive = false) const;
    template<class T> std::vector<T*> GetAllInChildren(bool includesInactive = false) const;
    template<class T> T* GetInParents() const; // the nearest, itself first
    const std::vector<Component*>& Components() const { return components; }
    // Calls an argument-free hook of its components: those that are awake and override it.
    void Tell(Component::Hook hook, void (Component::*method)());

    // A copy with all below it; references inside lead to the copies. At the top of the active scene if no parent is
    // given.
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
    void TellParentChanged();
    std::vector<SceneObject*>* Siblings() const; // null for a template
    void Refresh();
    void End();
    // Calls `visit` for each T in this object and below, depth first, until it answers true; says whether it did.
    template<class T, class Visit> bool Walk(bool includesInactive, const Visit& visit) const;

    Transform* transform = nullptr;
    Scene* scene = nullptr;
    SceneObject* parent = nullptr;
    std::vector<SceneObject*> children;
    std::vector<Component*> components;
    uint64_t place = 0; // rises from sibling to sibling, so that one is quickly found among thousands
    bool isActiveSelf = true, isActiveInHierarchy = false, isEnded = false;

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
    if (!includesInactive && !isActiveInHierarchy) return false;
    for (Component* component : components)
        if (T* one = As<T>(component))
            if (visit(*one)) return true;
    for (SceneObject* child : children)
        if (child->Walk<T>(includesInactive, visit)) return true;
    return false;
}
template<class T> T* SceneObject::GetInChildren(bool includesInactive) const {
    T* found = nullptr;
    Walk<T>(includesInactive, [&](T& one) { return found = &one, true; });
    return found;
}
template<class T> std::vector<T*> SceneObject::GetAllInChildren(bool includesInactive) const {
    std::vector<T*> found;
    Walk<T>(includesInactive, [&](T& one) { return found.push_back(&one), false; });
    return found;
}
template<class T> T* SceneObject::GetInParents() const {
    for (const SceneObject* level = this; level; level = level->parent)
        if (T* found = level->Get<T>()) return found;
    return nullptr;
}

}
