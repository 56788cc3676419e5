/*
 * Declares a Selectable that turns pointer clicks and submits into one event.
 */
#pragma once

#include "engine/ui/controls/Selectable.h"

namespace engine {

class Button : public Selectable {
    TYPE(Button, Selectable)
public:
    Event<> clicked;

    void OnPointerClick(PointerData& pointer) override;
    void OnSubmit(EventData&) override;
};

}
