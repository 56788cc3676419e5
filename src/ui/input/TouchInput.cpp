/*
 * Keeps a static reference to the touch module that woke last, and decides whether touches belong
 * to the UI.
 */
#include "ui/input/TouchInput.h"

#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/EventSystem.h"

#include <algorithm>

namespace morvane {

REGISTER(TouchInput)

Ref<TouchInput> TouchInput::ms_TouchInput;

void TouchInput::OnDestroy() {
    // If a newer instance has already taken the reference, destroying this one must not clear it.
    if (getInstance() == this) ms_TouchInput = nullptr;
}

bool TouchInput::isUITouch(std::span<const Touch> touches) const {
    const EventSystem* events = EventSystem::Current();
    if (!events) return false;

    if (m_bUITrigger || events->IsPointerOver() || events->IsSelecting() || events->Selected() || events->firstSelected)
        return true;
    return std::ranges::any_of(touches, EventSystem::IsTaken, &Touch::position);
}

}
