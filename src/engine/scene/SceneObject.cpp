/*
 * Maintains the tree of scene objects, their components and their active state. Structural changes
 * follow one pattern: Attach updates parent, scene and sibling list without activating anything,
 * then Refresh passes the resulting active state down and wakes or disables components. Hooks may
 * change the tree at nearly any point, so loops that call them work on copies and check that a
 * child still belongs here. Cloning builds a complete copy outside any scene before attaching it,
 * and End disables a subtree and runs its last hooks before references expire.
 */
#include "engine/scene/SceneObject.h"

#include "engine/base/ForEachCopy.h"
#include "engine/scene/FrameLists.h"
#include "engine/scene/Scene.h"

#include <algorithm>

namespace engine {

REGISTER(SceneObject)

SceneObject& SceneObject::NewPrefab(std::string name) {
    // Without parent and scene, Refresh keeps the object inactive, so it can be filled in before
    // it is attached.
    SceneObject& object = *Create<SceneObject>();
    object.name = std::move(name);
    object.Add<Transform>();
    return object;
}

// An object owns its components and children, so deleting a root frees the whole tree.
SceneObject::~SceneObject() {
    for (Component* component : components) delete component;
    for (SceneObject* child : children) delete child;
}

void SceneObject::SetActive(bool active) {
    isActiveSelf = active;
    Refresh();
}

void SceneObject::Refresh() {
    // A root is active only in a scene, and a child only below an active parent. An ended object
    // is never active, whatever its own flag says.
    bool active = isActiveSelf && !isEnded && (parent ? parent->isActiveInHierarchy : scene != nullptr);
    if (active == isActiveInHierarchy) return;

    isActiveInHierarchy = active;
    // All components are woken before the first is refreshed. Children come last, because their
    // own Refresh reads this object's new state.
    if (active) ForEachCopy(components, [](Component* component) { component->Wake(); });
    ForEachCopy(components, [](Component* component) { component->Refresh(); });
    ForEachCopy(children, [](SceneObject* child) { child->Refresh(); });
}

std::vector<SceneObject*>* SceneObject::Siblings() const {
    return parent ? &parent->children : scene ? &scene->roots : nullptr;
}

// Grows with each placement, so appending an object with the next number keeps a sibling list
// sorted.
static uint64_t lastSiblingOrder = 0;

int SceneObject::SiblingIndex() const {
    const auto* siblings = Siblings();
    if (!siblings) return 0;
    auto isBefore = [](const SceneObject* a, const SceneObject* b) { return a->siblingOrder < b->siblingOrder; };
    // A binary search, which relies on the list being sorted by siblingOrder: among orders 4, 9
    // and 12, the object with 9 gets index 1.
    return static_cast<int>(std::lower_bound(siblings->begin(), siblings->end(), this, isBefore) - siblings->begin());
}

void SceneObject::Detach() {
    auto* siblings = Siblings();
    const int index = SiblingIndex();
    // The search returns a position even for an object that is not in the list. Without the
    // comparison, a neighbour could be removed.
    if (siblings && index < std::ssize(*siblings) && (*siblings)[static_cast<size_t>(index)] == this)
        siblings->erase(siblings->begin() + index);
    if (parent) parent->transform->OnChildrenChanged();
    parent = nullptr;
}

void SceneObject::MoveToScene(Scene* newScene) {
    scene = newScene;
    for (SceneObject* child : children) child->MoveToScene(newScene);
}

void SceneObject::Attach(SceneObject* newParent, Scene* newScene) {
    // Must come first, since Siblings finds the old list through the old parent and scene.
    Detach();

    parent = newParent;
    if (scene != newScene) MoveToScene(newScene);
    if (auto* siblings = Siblings()) siblings->push_back(this);
    // The highest number so far, matching the place at the end of the list.
    siblingOrder = ++lastSiblingOrder;
    if (parent) parent->transform->OnChildrenChanged();
    transform->Follow();
}

namespace {
// Hides the effects on an object and its ancestors for the length of a call. An item that is taken out of a panel while
// that pops in must not stay as small as it was seen.
class WithoutEffects {
public:
    // Remembers only the transforms whose HideEffects call returned true, so the destructor
    // restores just those.
    WithoutEffects(SceneObject* object) {
        for (; object; object = object->Parent())
            if (object->GetTransform().HideEffects(true)) hidden.push_back(&object->GetTransform());
    }
    ~WithoutEffects() {
        for (const Ref<Transform>& transform : hidden)
            if (transform) transform->HideEffects(false);
    }
    WithoutEffects(const WithoutEffects&) = delete;

private:
    // References rather than pointers, because hooks that run during SetParent may destroy an
    // ancestor.
    std::vector<Ref<Transform>> hidden;
};
}

void SceneObject::SetParent(SceneObject* newParent, bool keepsWorldPose) {
    // Refuses a parent inside the object's own subtree, which would close a cycle. IsBelow
    // includes the object itself, so it can't become its own parent either.
    if (isEnded || newParent == parent || (newParent && newParent->IsBelow(*this))) return;

    // Created before the pose is read and while the old parent is still linked, so both the old
    // and the new ancestors are covered.
    const WithoutEffects before(this), after(newParent);
    Vector3 position = transform->Position(), scale = transform->LossyScale();
    Quaternion rotation = transform->Rotation();
    // An object that leaves its parent in an unloaded scene moves to the active scene instead of
    // becoming a root there.
    Scene* top = scene && scene->isUnloaded ? &Scenes::Active() : scene;
    Attach(newParent, newParent ? newParent->scene : top);

    if (keepsWorldPose) {
        transform->SetRotation(rotation);
        transform->SetPosition(position);
        Vector3 now = transform->LossyScale(), local = transform->LocalScale();
        // Corrects each axis by the ratio of wanted to current world scale. Below a parent scaled
        // by 2, local 1 gives now 2; with 1 wanted, local becomes 0.5. An axis at zero can't be
        // corrected by a factor and keeps its local scale.
        auto fit = [](float local, float now, float wanted) { return now == 0 ? local : local * wanted / now; };
        transform->SetLocalScale(
            {fit(local.x, now.x, scale.x), fit(local.y, now.y, scale.y), fit(local.z, now.z, scale.z)});
    }

    // The active state is settled first, so OnParentChanged sees the one that results from the new
    // parent.
    Refresh();
    NotifyParentChanged();
}

void SceneObject::NotifyComponents(Component::Hook hook, void (Component::*method)()) {
    ForEachCopy(components, [&](Component* component) {
        if (component->isAwake && !component->isEnded && component->Has(hook)) CallHook(*component, method);
    });
}

// Its users may have changed a component that has never been awake, too.
void SceneObject::NotifyPooled() {
    ForEachCopy(components, [](Component* component) {
        if (!component->isEnded && component->Has(Component::PoolHook)) CallHook(*component, &Component::OnPooled);
    });
}

void SceneObject::NotifyReuse() {
    ForEachCopy(components, [](Component* component) {
        if (!component->isAwake || component->isEnded || !component->Has(Component::ReuseHook)) return;
        // Set before Wake, so that the call can tell reuse from a first awakening.
        component->isReused = true;
        component->Wake();
    });
}

void SceneObject::NotifyParentChanged() {
    NotifyComponents(Component::ParentHook, &Component::OnParentChanged);
    ForEachCopy(children, [this](SceneObject* child) {
        // An earlier hook may have moved the child elsewhere; it is then no longer affected by
        // this change.
        if (child->parent == this) child->NotifyParentChanged();
    });
}

SceneObject& SceneObject::AddChild(std::string childName, bool isActive) {
    SceneObject& child = NewPrefab(std::move(childName));
    child.isActiveSelf = isActive;
    child.Attach(this, scene);
    child.Refresh();
    return child;
}

void SceneObject::SetSiblingIndex(int index) {
    auto* siblings = Siblings();
    if (!siblings || isEnded) return;

    siblings->erase(siblings->begin() + SiblingIndex());
    // The index is clamped after the removal: moving A in A, B, C to 5 is limited to 2 and gives
    // B, C, A.
    siblings->insert(siblings->begin() + std::clamp<ptrdiff_t>(index, 0, std::ssize(*siblings)), this);
    // Renumbering all siblings in their new order restores the sorting that SiblingIndex needs.
    for (SceneObject* sibling : *siblings) sibling->siblingOrder = ++lastSiblingOrder;
    if (parent) parent->transform->OnChildrenChanged();
}

// Counts an object as below itself.
bool SceneObject::IsBelow(const SceneObject& other) const {
    for (const SceneObject* level = this; level; level = level->parent)
        if (level == &other) return true;
    return false;
}

void SceneObject::DetachChildren() {
    // Iterates over a copy, because SetParent removes each child from the list.
    ForEachCopy(children, [this](SceneObject* child) {
        if (child->parent == this) child->SetParent(nullptr);
    });
}

SceneObject* SceneObject::Find(std::string_view path) const { return Find(children, path); }
SceneObject* SceneObject::Find(const std::vector<SceneObject*>& objects, std::string_view path) {
    // For "hero/arm", first is "hero" and the search goes on below it with "arm". If that fails,
    // later siblings also named "hero" are tried.
    std::string_view first = path.substr(0, path.find('/'));
    for (SceneObject* object : objects) {
        if (object->name != first) continue;
        if (first.size() == path.size()) return object;
        if (SceneObject* found = object->Find(path.substr(first.size() + 1))) return found;
    }
    return nullptr;
}

void SceneObject::SetLayerRecursively(int newLayer) {
    layer = newLayer;
    for (SceneObject* child : children) child->SetLayerRecursively(newLayer);
}

// Makes the object a root of the scene. Unlike SetParent, it neither adjusts the local pose nor
// calls OnParentChanged.
void SceneObject::MoveTo(Scene& newScene) {
    if (isEnded) return;
    Attach(nullptr, &newScene);
    Refresh();
}
void SceneObject::MakePersistent() { MoveTo(Scenes::Persistent()); }

Component* SceneObject::Add(const TypeInfo& type) {
    // Returns null for a type that can't be created or is no component.
    if (!type.create || !type.IsA(Component::type)) return nullptr;
    return &Adopt(*static_cast<Component*>(type.create()));
}

Component& SceneObject::Adopt(Component& component) {
    component.owner = this;
    if (auto* newTransform = As<Transform>(&component)) SetTransform(*newTransform);
    else components.push_back(&component);
    // Comes after the component has its owner and its place in the list, since hooks may look for
    // either.
    component.Refresh();
    return component;
}

// Installs the first transform, or replaces it, as when a UI object gets its UIRect.
void SceneObject::SetTransform(Transform& replacement) {
    if (transform) {
        transform->Settle();
        CopyFields(Transform::type.fields(), transform, &replacement);
        transform->End();
        // Not deleted at once, because callers may still hold a pointer to the old transform.
        FreeLater(transform);
        // The transform stays the first component, which CopyTree relies on.
        components[0] = &replacement;
    } else components.insert(components.begin(), &replacement);

    transform = &replacement;
    transform->SetLocalPosition(Vector3(transform->LocalPosition())); // lets a UIRect derive its anchored position
    transform->Follow();
    for (SceneObject* child : children) child->transform->Follow();
}

// Disables the whole subtree, then calls OnDestroy from the top down and expires the references.
void SceneObject::End() {
    if (isEnded) return;
    // Set before Refresh, which thereby deactivates the subtree, and before the hooks, so that
    // SetParent and MoveTo refuse the object from here on. It also stops a hook from ending it
    // twice.
    isEnded = true;
    Refresh();
    transform->Settle(); // the hooks may still read it, but a pose no longer reaches it

    // The hooks may add components and children, which must end as well.
    auto isAlive = [](const auto* part) { return !part->isEnded; };
    while (std::ranges::any_of(components, isAlive) || std::ranges::any_of(children, isAlive)) {
        ForEachCopy(components, [](Component* component) { component->End(); });
        ForEachCopy(children, [this](SceneObject* child) {
            // A child that a hook has moved to another parent survives.
            if (child->parent == this) child->End();
        });
    }

    // Last, so that references to the object still work in the hooks. Freeing the memory is left
    // to the destructor.
    Expire();
}

namespace {
// Maps the objects of a cloned tree to their copies, to redirect references.
struct Moves {
    struct Move {
        LifeId from;
        const Object* original;
        Object* copy;
        bool operator<(const Move& other) const { return from < other.from; }
    };
    std::vector<Move> all;
    bool isSorted = false;

    void Add(const Object& original, Object& copy) { all.push_back({original.Life(), &original, &copy}); }

    void Follow(AnyRef& reference) {
        // Sorted once, at the first lookup, so all Add calls must come before it.
        if (!isSorted) std::sort(all.begin(), all.end());
        isSorted = true;

        auto move = std::lower_bound(all.begin(), all.end(), Move{reference.life, nullptr, nullptr});
        // A reference to something outside the cloned tree, such as a shared material, has no
        // entry and keeps its target.
        if (move == all.end() || move->from != reference.life) return;
        // Original and copy have the same class, so the same offset also works for a pointer to an interface.
        reference.object += reinterpret_cast<char*>(move->copy) - reinterpret_cast<const char*>(move->original);
        reference.life = move->copy->Life();
    }
};
}

static void CopyTree(const SceneObject& original, SceneObject& copy, Moves& moves) {
    moves.Add(original, copy);
    copy.tag = original.tag;
    copy.layer = original.layer;
    original.GetTransform().Settle();

    for (const Component* component : original.Components()) {
        // The copy already has a plain Transform, which is reused if the original has one too.
        // Another transform type goes through Add, which replaces the plain one.
        Component* twin = component == original.Components()[0] && component->Type().hash == Transform::TypeHash
            ? &copy.GetTransform()
            : copy.Add(component->Type());
        CopyFields(component->Type().fields(), component, twin);
        // Calls no lifecycle hooks on the twin yet, as the copy is in no scene and therefore
        // inactive.
        twin->SetEnabled(component->IsEnabled());
        moves.Add(*component, *twin);
    }
    copy.GetTransform().Follow();

    for (const SceneObject* child : original.Children())
        CopyTree(*child, copy.AddChild(child->Name(), child->IsActiveSelf()), moves);
}

// A separate pass after CopyTree, because a component may refer to an object that is copied later
// than itself.
static void RedirectReferences(SceneObject& copy, Moves& moves) {
    for (Component* component : copy.Components())
        VisitReferences(component->Type().fields(), component, [&](AnyRef& reference) { moves.Follow(reference); });
    for (SceneObject* child : copy.Children()) RedirectReferences(*child, moves);
}

SceneObject& SceneObject::Clone(SceneObject* newParent) const {
    SceneObject& copy = NewPrefab(name); // outside any scene, so nothing wakes before the copy is complete
    copy.isActiveSelf = isActiveSelf;
    Moves moves;
    CopyTree(*this, copy, moves);
    RedirectReferences(copy, moves);
    if (needs.use_count() > 0) // the copy shares the original's assets, and may outlive its scene
        for (Transform* part : copy.GetAllInChildren<Transform>(true)) part->Owner().needs = needs;

    // Without a parent, the copy becomes a root of the active scene, even if the original is in
    // another one.
    copy.Attach(newParent, newParent ? newParent->scene : &Scenes::Active());
    // Wakes the copy, whose fields and references are now complete.
    copy.Refresh();
    return copy;
}

}
