#pragma once

#include "engine/scene/EngineObject.h"
#include "engine/scene/Routine.h"

namespace engine {

class Collider;
class SceneObject;
class Transform;

// Adds behaviour or appearance to a scene object. Override the hooks you need; the others cost nothing:
//
//     class Mover : public Component {
//         TYPE(Mover, Component)
//         float speed = 1;
//         void Update() override;
//         FIELDS(speed)
//     };
//
// Constructors only set defaults. Configure an object while it is inactive, so that Awake sees the final values.
class Component : public EngineObject {
    TYPE(Component, EngineObject)
public:
    SceneObject& Owner() const { return *owner; }
    Transform& GetTransform() const;
    const std::string& Name() const override; // the owner's name
    void SetName(std::string name) override;

    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    // Returns true if the component is enabled and its object is active in the hierarchy.
    bool IsActiveAndEnabled() const { return isRunning; }

    // Runs the routine up to its first wait. It stops when this component is destroyed or its object is deactivated.
    RoutineRef StartRoutine(Routine routine);
    void StopAllRoutines();

    virtual void Awake() {} // once, when the object first becomes active; all its components wake before any is enabled
    // The Awake of each further use: a pool has handed the object out again. Return to the state of a new copy. An
    // object that is inactive at that moment waits for it until it becomes active.
    virtual void OnReuse() {}
    virtual void OnPooled() {}  // a pool has taken the object back: let go of what its last user has added
    virtual void OnEnable() {}  // whenever the component becomes active and enabled
    virtual void OnDisable() {} // whenever it stops being active and enabled
    virtual void Start() {}     // once, before the first per-frame hook
    virtual void FixedUpdate() {}
    virtual void Update() {}
    virtual void Animate() {} // after all Updates and before all LateUpdates; poses objects
    virtual void LateUpdate() {}
    virtual void OnGUI() {}
    virtual void OnParentChanged() {} // the object or one of its ancestors was reparented
    virtual void OnRectChanged() {}   // the size or pivot of the object's UIRect changed

    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerStay(Collider&) {}
    virtual void OnTriggerExit(Collider&) {}
    virtual void OnApplicationPause(bool) {}
    virtual void OnApplicationQuit() {}
    // Handles Engine::SendMessage. Return true to consume the message, so that no other component receives it.
    virtual bool OnMessage(std::string_view /*method*/, const std::string& /*text*/) { return false; }

    // UI components return true, so that an object loaded from text gets its UIRect before references are linked.
    virtual bool NeedsRect() const { return false; }

    enum Hook : uint32_t {
        AwakeHook = 1,
        EnableHook = 2,
        DisableHook = 4,
        StartHook = 8,
        FixedUpdateHook = 16,
        UpdateHook = 32,
        LateUpdateHook = 64,
        GuiHook = 128,
        ParentHook = 256,
        RectHook = 512,
        AnimateHook = 1024,
        ReuseHook = 2048,
        PoolHook = 4096, // bits 15 and up are reserved for UI events
        FrameHooks = FixedUpdateHook | UpdateHook | AnimateHook | LateUpdateHook | GuiHook,
    };
    // Returns the hooks that T overrides. Unless T overrides Update, &T::Update is a member pointer of Component.
    template<class T> static constexpr uint32_t HooksOf() {
        auto bit = []<class Own>(uint32_t hook, Own) { return std::is_same_v<Own, void (Component::*)()> ? 0 : hook; };
        return bit(AwakeHook, &T::Awake) | bit(EnableHook, &T::OnEnable) | bit(DisableHook, &T::OnDisable) |
            bit(StartHook, &T::Start) | bit(FixedUpdateHook, &T::FixedUpdate) | bit(UpdateHook, &T::Update) |
            bit(LateUpdateHook, &T::LateUpdate) | bit(GuiHook, &T::OnGUI) | bit(ParentHook, &T::OnParentChanged) |
            bit(RectHook, &T::OnRectChanged) | bit(AnimateHook, &T::Animate) | bit(ReuseHook, &T::OnReuse) |
            bit(PoolHook, &T::OnPooled);
    }

private:
    friend class SceneObject;
    friend class FrameLists;
    friend void DestroyNow(EngineObject*);

    bool Has(Hook hook) const { return Type().hooks & hook; }
    void Wake();    // calls Awake or OnReuse if it is due
    void Refresh(); // wakes the component, then calls OnEnable or OnDisable to match the current state
    void End();

    SceneObject* owner = nullptr;
    uint32_t listed = 0; // a hook bit for each frame list that holds this component
    bool isEnabled = true;
    bool isAwake = false, isRunning = false, isStarted = false, hasRoutines = false, isReused = false;
};

}
