#pragma once

#include "engine/math/Color.h"

#include <memory>

namespace engine {

// What an effect can change. A pivot is only set, and never shown on top.
enum class EffectKind : int { Position = 1, Scale, Angles, Color, Pivot, Alpha };

// Effects pass all values as vectors.
constexpr Vector4 ToVector4(const Vector3& v) { return {v.x, v.y, v.z, 0}; }
constexpr Vector4 ToVector4(const Color& c) { return {c.r, c.g, c.b, c.a}; }
constexpr Vector3 ToVector3(const Vector4& v) { return {v.x, v.y, v.z}; }
constexpr Color ToColor(const Vector4& v) { return {v.x, v.y, v.z, v.w}; }

// An effect, which layers know by its address.
struct EffectSource {
    const void* object = nullptr; // what it plays on, such as a panel whose children it fades; only compared
};

// A value that an effect has left, and the one from before it.
struct LeftValue {
    Vector4 before, value;

    // Takes the effect back from `own`. Coordinates that are no longer as it has left them come from `others`.
    Vector4 Undo(const Vector4& own, const Vector4& others) const {
        return Vector4::Make([&](auto axis) { return own.*axis == value.*axis ? before.*axis : others.*axis; });
    }
    Vector4 Undo(const Vector4& own) const { return Undo(own, own); }
};

// Shows running effects on top of the values of a component: a slide, a fade, the tint of a pressed button. Transforms,
// graphics, shadows and alpha groups have such a layer. Layouts and code read and write the own values, as if no effect
// were running. Drawing and hit tests use the seen ones:
//
//                                               own x    seen x
//     panel.SetAnchoredPosition({10, 0});       10       10
//     show.PlayTween(0);   // from -100 to 0    10       -90 to 10
//     panel.SetAnchoredPosition({20, 0});       20       goes on, and ends at 20
//     hide.PlayTween(0);   // from 0 to 100     20       20 to 120
//     // the hide has ended                     120      120
//     show.PlayTween(0);                        20       -80 to 20
//
// If several effects change one value, the one that began last is seen, and after its end the one before it.
class EffectLayer {
public:
    // The own value: Euler angles, (r, g, b, a), or (1, 1, 1, alpha). A rectangle's position is the one from its
    // anchors, which stays when its parent is resized; setting its pivot does not move its edges.
    virtual Vector4 OwnValue(EffectKind kind) const = 0;
    virtual void SetOwnValue(EffectKind kind, const Vector4& value) = 0;
    Vector4 SeenValue(EffectKind kind) const;

    // The change is added to a position or to angles, multiplies a scale or an alpha, and replaces a colour.
    void ShowEffect(EffectKind kind, const EffectSource& effect, const Vector4& change);
    void ListMove(EffectKind kind, const EffectSource& effect);   // one that sets the own value itself until its end
    bool EndEffect(EffectKind kind, const EffectSource& effect);  // returns whether it was shown on top, and seen
    bool HasEffectFor(EffectKind kind, const void* object) const; // shown or a move
    bool HideEffects(bool areHidden); // the own values are seen meanwhile; returns whether that changes anything

    // Some effects leave another value than they found: a hide ends 100 to the right of where its panel was, and a show
    // may be stopped on its way. LeaveValue makes that the own value, which code can read and overwrite. The next show
    // finds the place from before by ValueBeforeEffects. Coordinates that code or a layout has set since count as they
    // are, and so do those that effects for other objects have left.
    void LeaveValue(EffectKind kind, const EffectSource& effect, const Vector4& value);
    Vector4 ValueBeforeEffects(EffectKind kind, const EffectSource& effect) const;

protected:
    EffectLayer();
    ~EffectLayer();

    const Vector4* SeenChange(EffectKind kind) const { return content ? FindSeen(kind) : nullptr; }
    virtual void OnEffectChanged() = 0; // something else is seen now

private:
    struct Content;
    const Vector4* FindSeen(EffectKind kind) const;

    std::unique_ptr<Content> content; // null until the first effect
};

}
