#pragma once

#include "ui/tween/UIGraphicUtil.h"

#include <memory>

namespace engine {
class UIRect;
}

namespace morvane {

class AInstanceAble;

// Returns the transform of a scene object or component, or null for anything else.
Transform* TransformOf(EngineObject* controller);

// The local position and scale that a transform has at rest: beneath the tweens, UI animations, pop-ins and press
// feedback that move it at the moment. What anything else has set since their last step counts as the rest.
Vector3 RestPosition(const Transform& transform);
Vector3 RestScale(const Transform& transform);
// The way from where a rectangle is to its position at rest. Add it to an anchored position or to offsets.
Vector2 WayToRest(const UIRect& rect);

// If the transform belongs to a pooled instance, its tweens and UI animations let go of it once that is recycled.
void EndWithUse(const Transform* animated);
bool IsPartOf(EngineObject* controller, const AInstanceAble& instance);

// One property of one object, with the value it had before it was animated. Tweens, UI animations and the tweening kit
// all save, write and restore through this class. Copies share the saved colours.
class AnimatedProperty {
public:
    struct Target {
        EngineObject* controller;
        ETweenPropertyType type;
        bool isLocal; // position and rotation are in the parent's space
    };

    // Saves the value at rest, unless it is already saved for this controller. A pivot is also moved to `to` here.
    // Returns whether it saved anything. Colours are those of graphics and, with `includesEffects`, shadow effects.
    bool BackUp(const Target& target, const VeskTweenerProperty& to, bool includesEffects = false);

    // With `isOffset`, the saved value is added; `shift` is added to a position. An alpha is always a factor on the
    // saved alpha.
    void Apply(const Target& target, const VeskTweenerProperty& value, bool isOffset, const Vector3& shift = {});

    void Recover(const Target& target) const; // does nothing unless the value was saved for this controller
    void Forget() { savedFor = nullptr; }     // the next BackUp saves again

    // Returns the local position or scale that would show instead of `pose` if this had not animated it.
    const Vector3& Beneath(const Vector3& pose) const { return savedFor && pose == shownPose ? restPose : pose; }

    const VeskTweenerProperty& Saved() const { return saved; }
    const GraphicColors* Graphics() const { return savedFor ? graphics.get() : nullptr; }

private:
    template<class T> void BackUpGraphics(const Transform* transform);
    std::shared_ptr<GraphicColors> OwnGraphics(const Target& target, bool isRunning) const;

    Ref<EngineObject> savedFor;
    VeskTweenerProperty saved;
    Vector3 restPose, shownPose; // local, also if the saved position is not
    Vector2 restAnchored;        // a rectangle's position, whatever size its parent has by then
    std::shared_ptr<GraphicColors> graphics;
};

}
