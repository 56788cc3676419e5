#pragma once

#include "engine/render/Sprite.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/Graphic.h"

namespace engine {

// Base of controls. It shows on a graphic whether the pointer is on it, presses it, has selected it, or can do neither.
//
// The values of controls have two setters. The plain one tells listeners, as when the player had done it; the silent
// one does not. Neither tells of a value that stays the same.
class Selectable : public UIEventReceiver, public IAlphaGroupListener {
    TYPE(Selectable, UIEventReceiver)
public:
    enum class State { Normal, Highlighted, Pressed, Selected, Disabled };
    enum class Transition : int { None, ColorTint, SpriteSwap };

    struct Colors {
        Color normal = Color::White, highlighted{0.96f, 0.96f, 0.96f}, pressed{0.78f, 0.78f, 0.78f};
        Color selected{0.96f, 0.96f, 0.96f}, disabled{0.78f, 0.78f, 0.78f, 0.5f};
        float fadeDuration = 0.1f; // whatever the time scale
        FIELDS(normal, highlighted, pressed, selected, disabled, fadeDuration)
    };
    struct Sprites { // none: the image's own
        Ref<Sprite> highlighted, pressed, selected, disabled;
        FIELDS(highlighted, pressed, selected, disabled)
    };

    Transition transition = Transition::ColorTint;
    Ref<Graphic> targetGraphic; // null: the one on its object
    Colors colors;
    Sprites sprites;

    // Allowed by its own setting and by the alpha groups around it.
    bool IsInteractable() const { return interactable && groupsAllow; }
    void SetInteractable(bool isInteractable);
    State GetState() const;

    void OnPointerEnter(PointerData&) override { Note(isPointerInside, true); }
    void OnPointerExit(PointerData&) override { Note(isPointerInside, false); }
    void OnPointerDown(PointerData& pointer) override; // selects it
    void OnPointerUp(PointerData& pointer) override;
    void OnSelect(EventData&) override { Note(isSelected, true); }
    void OnDeselect(EventData&) override { Note(isSelected, false); }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { OnAlphaGroupChanged(); }
    void OnAlphaGroupChanged() override;

protected:
    virtual void ShowState(State state, bool isInstant);
    // Whether a pointer event is meant for the control.
    bool IsFor(const PointerData& pointer) const;

private:
    void Note(bool& fact, bool isTrue);
    Routine Fade(Ref<Graphic> graphic, Color to, float duration);

    bool interactable = true, groupsAllow = true;
    bool isPointerInside = false, isPressed = false, isSelected = false;
    RoutineRef fade;

    FIELDS(interactable, transition, targetGraphic, colors, sprites)
};

}
