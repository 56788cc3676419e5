#pragma once

#include "ui/tween/EffectMemory.h"
#include "ui/tween/KeepForNextUse.h"

#include <memory>

namespace engine {
class UIRect;
}

namespace morvane {

// The local position and scale that a transform has at rest: beneath the tweens, UI animations, pop-ins and press
// feedback that move it at the moment. What anything else has set since their last step counts as the rest.
Vector3 RestPosition(const Transform& transform);
Vector3 RestScale(const Transform& transform);
// The way from where a rectangle is to its position at rest. Add it to an anchored position or to offsets.
Vector2 WayToRest(const UIRect& rect);

// Gives a copy of an object the places, scales and colours that the original has at rest.
void ShowAtRest(const SceneObject& original, SceneObject& copy);

// One property of one object, with the value it has at rest. Tweens, UI animations and the tweening kit all save, write
// and restore through this class. Copies share what they remember.
class AnimatedProperty {
public:
    struct Target {
        EngineObject* controller;
        ETweenPropertyType type;
        bool isLocal; // position and rotation are in the parent's space
    };

    // Begins a play: finds the value at rest. A pivot is moved to `to` here, the first time. Returns whether this is
    // the first play for the controller. Colours are those of graphics and, with `includesEffects`, shadow effects.
    bool BackUp(const Target& target, const VeskTweenerProperty& to, bool includesEffects = false);

    // With `isOffset`, the value at rest is added; `shift` is added to a position. An alpha is always a factor on the
    // alpha at rest.
    void Apply(const Target& target, const VeskTweenerProperty& value, bool isOffset, const Vector3& shift = {});

    void Recover(const Target& target) const; // does nothing unless BackUp was called for this controller
    void Forget() { memory = nullptr; }       // the next BackUp counts as the first

    VeskTweenerProperty Saved(const Target& target) const; // the value at rest; nothing for colours
    const GraphicColors* Graphics() const { return memory ? &memory->colors : nullptr; }
    bool Uses(const EffectMemory& other) const { return memory.get() == &other; }

private:
    bool IsFor(const Target& target) const {
        return memory && target.controller && memory->controller == target.controller && memory->type == target.type;
    }

    std::shared_ptr<EffectMemory> memory;
};

}
