/*
 * Raises clicked for pointer clicks that IsFor accepts, and for submits while interactable.
 */
#include "engine/ui/controls/Button.h"

namespace engine {

REGISTER(Button)

void Button::OnPointerClick(PointerData& pointer) {
    if (IsFor(pointer)) clicked.Raise();
}
void Button::OnSubmit(EventData&) {
    if (IsInteractable()) clicked.Raise();
}

}
