/*
 * Moves a component through waking, enabling, disabling and ending. Refresh compares the state
 * that should hold with isRunning and acts just when they differ, so it can follow any change. End
 * relies on it to switch the component off before OnDestroy.
 */
#include "engine/scene/Component.h"

#include "engine/scene/FrameLists.h"
#include "engine/scene/SceneObject.h"

namespace engine {

int EngineObject::lastId = 0;
REGISTER(EngineObject)
REGISTER(NamedObject)
REGISTER(DataAsset)
REGISTER(TextAsset)
REGISTER(Component)

Transform& Component::GetTransform() const { return owner->GetTransform(); }
const std::string& Component::Name() const { return owner->Name(); }
void Component::SetName(std::string name) { owner->SetName(std::move(name)); }

void Component::SetEnabled(bool enabled) {
    isEnabled = enabled;
    if (owner) Refresh();
}

RoutineRef Component::StartRoutine(Routine routine) {
    if (isEnded) return nullptr; // the routine would outlive the component
    // Set first, because the routine runs at once up to its first wait and may call
    // StopAllRoutines there.
    hasRoutines = true;
    return Routines::Start(*this, std::move(routine));
}
void Component::StopAllRoutines() {
    if (hasRoutines) Routines::StopAllOf(*this);
    hasRoutines = false;
}

void Component::Wake() {
    if (isEnded || !owner->isActiveInHierarchy) return;
    // The flag changes before the hook runs, so a hook that leads back here does not wake the
    // component twice.
    if (!std::exchange(isAwake, true)) {
        if (Has(AwakeHook)) CallHook(*this, &Component::Awake);
    } else if (std::exchange(isReused, false)) CallHook(*this, &Component::OnReuse);
}

void Component::Refresh() {
    Wake();

    if (!owner->isActiveInHierarchy) StopAllRoutines();
    bool shouldRun = isEnabled && !isEnded && owner->isActiveInHierarchy; // read after Awake, which may change it
    if (shouldRun == isRunning) return;

    // Stored before the hooks, so that a nested SetEnabled compares with the new state.
    isRunning = shouldRun;
    if (shouldRun) {
        FrameLists::Add(*this);
        if (Has(EnableHook)) CallHook(*this, &Component::OnEnable);
    } else if (Has(DisableHook)) CallHook(*this, &Component::OnDisable);
}

// Called when the component or its object is destroyed.
void Component::End() {
    if (isEnded) return;
    // This makes Refresh skip waking and want the component off, so a running one gets OnDisable
    // first.
    isEnded = true;
    Refresh();
    StopAllRoutines();
    if (isAwake) CallHook(*this, &EngineObject::OnDestroy);
    Expire();
}

}
