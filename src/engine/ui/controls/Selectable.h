#pragma once

#include "engine/render/Sprite.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/Graphic.h"

namespace engine {

// Base of interactive controls. It shows its state on a target graphic, by a colour tint or a sprite swap.
//
// A control's value has two setters: the plain one raises valueChanged, as player input does, and the silent one does
// not. Neither raises it for an unchanged value.
class Selectable : public UIEventReceiver, public IAlphaGroupListener {
    TYPE(Selectable, UIEventReceiver)
public:
    enum class State { Normal, Highlighted, Pressed, Selected, Disabled };
    enum class Transition : int { None, ColorTint, SpriteSwap };

    struct Colors {
        Color normal = Color::White, highlighted{0.96f, 0.96f, 0.96f}, pressed{0.78f, 0.78f, 0.78f};
        Color selected{0.96f, 0.96f, 0.96f}, disabled{0.78f, 0.78f, 0.78f, 0.5f};
        float fadeDuration = 0.1f; // in unscaled seconds
        FIELDS(normal, highlighted, pressed, selected, disabled, fadeDuration)
    };
    struct Sprites { // null shows the image's own sprite
        Ref<Sprite> highlighted, pressed, selected, disabled;
        FIELDS(highlighted, pressed, selected, disabled)
    };

    Transition transition = Transition::ColorTint;
    Ref<Graphic> targetGraphic; // defaults to the graphic on the same object
    Colors colors;
    Sprites sprites;

    // Returns true if both the control's own setting and the enclosing alpha groups allow interaction.
    bool IsInteractable() const { return interactable && groupsAllow; }
    void SetInteractable(bool isInteractable);
    State GetState() const;

    void OnPointerEnter(PointerData&) override { SetFlag(isPointerInside, true); }
    void OnPointerExit(PointerData&) override { SetFlag(isPointerInside, false); }
    void OnPointerDown(PointerData& pointer) override; // selects the control
    void OnPointerUp(PointerData& pointer) override { OnPointerGone(pointer); }
    void OnPointerGone(const PointerData& pointer) override;
    void OnSelect(EventData&) override { SetFlag(isSelected, true); }
    void OnDeselect(EventData&) override { SetFlag(isSelected, false); }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { OnAlphaGroupChanged(); }
    void OnAlphaGroupChanged() override;

protected:
    virtual void ShowState(State state, bool isInstant);
    // Returns true if the control should react to the pointer: it uses the left button, and the control is
    // interactable.
    bool IsFor(const PointerData& pointer) const;

private:
    void SetFlag(bool& flag, bool isTrue);
    Routine Fade(Ref<Graphic> graphic, Color to, float duration);

    bool interactable = true, groupsAllow = true;
    bool isPointerInside = false, isPressed = false, isSelected = false;
    RoutineRef fade;

    FIELDS(interactable, transition, targetGraphic, colors, sprites)
};

}
