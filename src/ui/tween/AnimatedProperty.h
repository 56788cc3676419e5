#pragma once

#include "ui/tween/KeepForNextUse.h"
#include "ui/tween/UIGraphicUtil.h"

#include <memory>
#include <vector>

namespace morvane {

// What a tween does to one property of an object. Tweens, UI animations and the tweening kit all work through this
// class. Copies share the effect, and so do the steps of one tween: a slide that goes too far, and then back.
//
// Offsets, fades and colours are shown on top of the object's own values, which layouts and code may read and write
// meanwhile (see EffectLayer). So is a tween without offset that ends where the object is, such as a pop-in. Any other
// one moves the object itself in each step, as code would.
//
// If a tween ends elsewhere than it began, or is stopped on its way, what it shows becomes the object's own value.
// Later plays still know the value from before:
//
//     show.BackUp(...);   // -100 to 0: slides in, and ends where the object is
//     hide.BackUp(...);   //  0 to 100: starts where the object is, and leaves it at 100
//     show.BackUp(...);   // ends at 0 again, and not at 100
//     hide.BackUp(...);   // the show was stopped at -40: starts there
class AnimatedProperty {
public:
    struct Target {
        EngineObject* controller;
        ETweenPropertyType type;
        bool isLocal;            // position and rotation are in the parent's space
        bool isOffset;           // the values are added to the object's own; an alpha is always a factor
        bool waits;              // the delay is not over
        VeskTweenerProperty end; // the last value
    };

    // Prepares a play. A pivot is moved to its end now, the first time. Returns whether this is the first play for the
    // controller. Colours are those of graphics and, with `includesShadows`, their shadows.
    bool BackUp(const Target& target, bool includesShadows = false);

    // Shares the effect of an earlier step, if that changes the same property. Returns whether it does.
    bool Join(const Target& target, const AnimatedProperty& earlier);

    // `shift` is added to a position. A tween that waits leaves an earlier effect of its object in sight: a toast that
    // is to fade out fades in first.
    void Apply(const Target& target, const VeskTweenerProperty& value, const Vector3& shift = {});

    void Keep() const;    // ends the effect: what it shows becomes the object's own value
    void Recover() const; // ends it, and puts back what it has changed, unless that was set since
    void LetGo(const AInstanceAble& instance) const; // ends it on a recycled instance
    void Forget(); // ends it, also for the copies; the next BackUp counts as the first

    VeskTweenerProperty Saved(const Target& target) const; // the object's own value; nothing for colours
    GraphicColors Graphics() const;                        // the own colours that a colour or fade hides

private:
    struct Effect;

    bool IsFor(const Target& target) const;

    std::shared_ptr<Effect> effect;
};

// Joins the steps of one tween. Call this between their backup and the first value.
template<class Step> void JoinSteps(std::vector<Step>& steps) {
    for (size_t i = 1; i < steps.size(); ++i)
        for (size_t earlier = 0; earlier < i && !steps[i].Join(steps[earlier]); ++earlier) {}
}

}
