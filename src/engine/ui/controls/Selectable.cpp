/*
 * Keeps flags for hovering, pressing, selection and permission to interact, derives one state from
 * them and shows it on the target graphic. Event handlers change the flags through SetFlag, which
 * shows the state only if the flag really changed and the control is active and enabled. Enabling
 * and disabling show their state at once, without a fade.
 */
#include "engine/ui/controls/Selectable.h"

#include "engine/base/Assign.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/UIImage.h"

namespace engine {

REGISTER(Selectable)

Selectable::State Selectable::GetState() const {
    // The first match wins, so a control that is both selected and pressed shows Pressed.
    return !IsInteractable() ? State::Disabled
        : isPressed          ? State::Pressed
        : isSelected         ? State::Selected
        : isPointerInside    ? State::Highlighted
                             : State::Normal;
}

void Selectable::SetFlag(bool& flag, bool isTrue) {
    if (Assign(flag, isTrue) && IsActiveAndEnabled()) ShowState(GetState(), false);
}

void Selectable::SetInteractable(bool isInteractable) {
    if (!isInteractable) EventSystem::Deselect(Owner());
    SetFlag(interactable, isInteractable);
}

void Selectable::OnAlphaGroupChanged() { SetFlag(groupsAllow, AlphaGroup::AllowInteraction(Owner())); }

bool Selectable::IsFor(const PointerData& pointer) const {
    return pointer.button == PointerButton::Left && IsActiveAndEnabled() && IsInteractable();
}

void Selectable::OnPointerDown(PointerData& pointer) {
    if (!IsFor(pointer)) return;
    if (EventSystem* events = EventSystem::Current()) events->Select(&Owner());
    SetFlag(isPressed, true);
}

void Selectable::OnPointerGone(const PointerData& pointer) {
    // Does not ask IsFor, so that a press also ends if the control stopped being interactable
    // while it was held.
    if (pointer.button == PointerButton::Left) SetFlag(isPressed, false);
}

void Selectable::Awake() {
    if (!targetGraphic) targetGraphic = Owner().Get<Graphic>();
}

void Selectable::OnEnable() {
    // Both flags are read afresh, because OnDisable cleared the selection and the groups may have
    // changed in the meantime.
    groupsAllow = AlphaGroup::AllowInteraction(Owner());
    const EventSystem* events = EventSystem::Current();
    isSelected = events && events->Selected() == &Owner();
    ShowState(GetState(), true);
}

void Selectable::OnDisable() {
    EventSystem::Deselect(Owner());
    isPointerInside = isPressed = isSelected = false;
    ShowState(State::Normal, true);
}

void Selectable::ShowState(State state, bool isInstant) {
    const auto i = static_cast<size_t>(state);
    if (transition == Transition::SpriteSwap) {
        // The entries must keep the order of State, which is the index; the same holds for the
        // tints below.
        const Ref<Sprite> shown[] = {{}, sprites.highlighted, sprites.pressed, sprites.selected, sprites.disabled};
        if (auto* image = As<UIImage>(targetGraphic)) image->SetOverrideSprite(shown[i].Get());
    }

    if (transition != Transition::ColorTint || !targetGraphic) return;
    const Color tints[] = {colors.normal, colors.highlighted, colors.pressed, colors.selected, colors.disabled};
    // A fade that is still running would go on overwriting the new tint.
    StopRoutine(fade);
    if (isInstant || colors.fadeDuration <= 0) targetGraphic->tint = tints[i];
    else fade = StartRoutine(Fade(targetGraphic, tints[i], colors.fadeDuration));
}

Routine Selectable::Fade(Ref<Graphic> graphic, Color to, float duration) {
    const Color from = graphic->tint;
    float passed = 0;
    while (passed < duration) {
        co_await NextFrame();
        // The graphic may have been destroyed while the routine waited for the frame.
        if (!graphic) co_return;
        passed += theClock.unscaledDeltaTime;
        graphic->tint = Lerp(from, to, Clamp01(passed / duration));
    }
}

}
