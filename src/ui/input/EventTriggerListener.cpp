#include "ui/input/EventTriggerListener.h"

#include "config/settings/GlobalSetting.h"

namespace morvane {

REGISTER(EventTriggerListener)

EventTriggerListener* EventTriggerListener::Get(SceneObject* go) {
    return go ? &go->GetOrAdd<EventTriggerListener>() : nullptr;
}

SceneObject* EventTriggerListener::GetTriggerObject() const {
    return paramArgvs.agentTrigger ? paramArgvs.agentTrigger.Get() : &Owner();
}

bool EventTriggerListener::CanFire(const Vector2& Delta) {
    const float sensitivity = GlobalSetting::TouchUISensitivity();
    return SquaredLength(Delta) < sensitivity * sensitivity;
}

void EventTriggerListener::OnPointerClick(PointerData& pointer) {
    if (pointer.isDragging && !CanFire(pointer.position - pointer.pressPosition)) return;

    onClickEvent.Raise(GetTriggerObject(), pointer, param);
    onClick.Raise(GetTriggerObject(), param);
}

}
