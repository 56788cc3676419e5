/*
 * Picks the event system that runs the UI and holds the selected object. Enabled systems form a
 * list whose first entry is current, and once per frame the static Process passes control to the
 * first enabled input module on that system's object. The module calls back into Select, which
 * tells the old and the new object, while isSelecting locks out nested changes. When the current
 * system is disabled, the next in the list takes over.
 */
#include "engine/ui/events/EventSystem.h"

#include "engine/base/Log.h"
#include "engine/base/Scoped.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/InputModule.h"
#include "engine/ui/events/UIEventReceiver.h"
#include "engine/ui/events/UIRaycast.h"

namespace engine {

REGISTER(EventSystem)

static auto& EventSystems() { // in the order they were enabled
    static auto& systems = *new std::vector<EventSystem*>;
    return systems;
}

EventSystem* EventSystem::Current() { return EventSystems().empty() ? nullptr : EventSystems().front(); }
void EventSystem::OnEnable() { EventSystems().push_back(this); }
void EventSystem::OnDisable() {
    std::erase(EventSystems(), this);
    if (InputModule* module = ActiveModule()) module->ForgetPointers();
}

void EventSystem::Process() {
    EventSystem* current = Current();
    if (!current) return;

    // hasBegun is set even if something is already selected, so firstSelected gets one chance, in
    // the first frame in which this system is current.
    if (!std::exchange(current->hasBegun, true) && !current->Selected()) current->Select(current->firstSelected.Get());
    if (InputModule* module = current->ActiveModule()) module->Process(*current);
}

InputModule* EventSystem::ActiveModule() const {
    for (Component* component : Owner().Components())
        if (auto* module = As<InputModule>(component); module && module->IsActiveAndEnabled()) return module;
    return nullptr;
}

SceneObject* EventSystem::Selected() const {
    return selected && selected->IsActiveInHierarchy() ? selected.Get() : nullptr;
}

void EventSystem::Select(SceneObject* object) {
    if (isSelecting) return log::Error("an object can't be selected while another one is being selected");
    // Compares the stored reference, not Selected(), so an inactive object still counts as
    // selected here.
    if (selected == object) return;

    const Scoped selecting(isSelecting, true);
    EventData data;
    SendEvent(selected.Get(), UIEvent::Deselect, data);
    // Changed between the two events: Deselect handlers still find the old object stored, Select
    // handlers the new one.
    selected = object;
    SendEvent(object, UIEvent::Select, data);
}

void EventSystem::Deselect(const SceneObject& object) {
    EventSystem* current = Current();
    if (current && current->selected.Get() == &object && !current->isSelecting) current->Select(nullptr);
}

void EventSystem::DropPresses(const SceneObject& object) {
    EventSystem* current = Current();
    if (InputModule* module = current ? current->ActiveModule() : nullptr) module->DropPresses(object);
}

bool EventSystem::IsPointerOver() const {
    const InputModule* module = ActiveModule();
    const SceneObject* hovered = module ? module->Pointer(PointerButton::Left).Hovered() : nullptr;
    return hovered && hovered->IsActiveInHierarchy();
}

bool EventSystem::IsTaken(const Vector2& position) {
    static auto& hits = *new std::vector<UIHit>;
    RaycastUI(position, hits);
    return !hits.empty();
}

}
