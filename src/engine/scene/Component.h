#pragma once

#include "engine/scene/EngineObject.h"
#include "engine/scene/Routine.h"

namespace engine {

class Collider;
class SceneObject;
class Transform;

// A piece of behaviour or looks on a scene object. A class overrides the hooks it needs and pays only for these:
//
//     class Mover : public Component {
//         TYPE(Mover, Component)
//         float speed = 1;
//         void Update() override;
//         FIELDS(speed)
//     };
//
// Constructors only set defaults; an object set up while it is inactive is complete when Awake sees it.
class Component : public EngineObject {
    TYPE(Component, EngineObject)
public:
    SceneObject& Owner() const { return *owner; }
    Transform& GetTransform() const;
    const std::string& Name() const override; // the owner's
    void SetName(std::string name) override;

    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    // Enabled, and its object active with all above it.
    bool IsActiveAndEnabled() const { return isRunning; }

    // Runs up to its first wait inside the call. Ends with this component, or when its object goes inactive.
    RoutineRef StartRoutine(Routine routine);
    void StopAllRoutines();

    virtual void Awake() {}     // once, when its object is active for the first time
    virtual void OnEnable() {}  // whenever it begins to run,
    virtual void OnDisable() {} // and whenever it stops
    virtual void Start() {}     // once, before its first frame hook
    virtual void FixedUpdate() {}
    virtual void Update() {}
    virtual void Animate() {} // between all Updates and all LateUpdates: for what poses objects
    virtual void LateUpdate() {}
    virtual void OnGUI() {}
    virtual void OnParentChanged() {} // its object, or one above, has another parent
    virtual void OnRectChanged() {}   // the interface rectangle it lies on has another size or pivot

    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerStay(Collider&) {}
    virtual void OnTriggerExit(Collider&) {}
    virtual void OnApplicationPause(bool) {}
    virtual void OnApplicationFocus(bool) {}
    virtual void OnApplicationQuit() {}
    // A message sent to its object by name. True: understood, nobody else is asked.
    virtual bool OnMessage(std::string_view /*method*/, const std::string& /*text*/) { return false; }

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
        AnimateHook = 1024, // (the bits from 1 << 15 on are the events of interface components)
        FrameHooks = FixedUpdateHook | UpdateHook | AnimateHook | LateUpdateHook | GuiHook,
    };
    // The hooks T overrides: &T::Update is still a pointer into Component unless it does.
    template<class T> static constexpr uint32_t HooksOf() {
        auto bit = []<class Own>(uint32_t hook, Own) { return std::is_same_v<Own, void (Component::*)()> ? 0 : hook; };
        return bit(AwakeHook, &T::Awake) | bit(EnableHook, &T::OnEnable) | bit(DisableHook, &T::OnDisable) |
            bit(StartHook, &T::Start) | bit(FixedUpdateHook, &T::FixedUpdate) | bit(UpdateHook, &T::Update) |
            bit(LateUpdateHook, &T::LateUpdate) | bit(GuiHook, &T::OnGUI) | bit(ParentHook, &T::OnParentChanged) |
            bit(RectHook, &T::OnRectChanged) | bit(AnimateHook, &T::Animate);
    }

private:
    friend class SceneObject;
    friend class FrameLists;
    friend void DestroyNow(EngineObject*);

    bool Has(Hook hook) const { return Type().hooks & hook; }
    void Refresh(); // wakes, enables or disables it, as its own state and its object's demand
    void End();

    SceneObject* owner = nullptr;
    uint32_t listed = 0; // the frame lists it stands in
    bool isEnabled = true;
    bool isAwake = false, isRunning = false, isStarted = false, isEnded = false;
    bool hasRoutines = false;
};

}
