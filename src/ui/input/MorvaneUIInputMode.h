#pragma once

#include "core/Engine.h"
#include "engine/ui/events/InputModule.h"

namespace morvane {

// The game's input module, for the host's `eventSystemPrefab`. Its deliveries pass
// MorvaneUIExecuteEvents::OnEventExcude, except pointer down, scroll, and the enter and exit of a moving pointer. Leave
// the event system's `firstSelected` empty, or no joystick ever appears.
class MorvaneUIInputMode : public InputModule {
    TYPE(MorvaneUIInputMode, InputModule)
protected:
    bool Deliver(SceneObject* target, UIEvent event, EventData& data) override;
};

}
