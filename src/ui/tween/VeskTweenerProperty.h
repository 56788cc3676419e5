/*
 * Packs a float, a vector or a colour into four floats, so that one interpolation serves them all.
 * A setter stores the value, Toward blends two stored values component by component, and a
 * converter reads the result back. The struct does not record which kind it holds, so the caller
 * must pair the setter with the matching converter.
 */
#pragma once

#include "core/Engine.h"
#include "engine/base/Fields.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/render/Screen.h"

namespace morvane {

enum class ETweenPropertyType : int { UserDef, Position, Scale, Rotate, Color, Pivot, Alpha };

// A tweened value: a float, a vector or a colour. An alpha tween takes its factor from `property1`.
struct VeskTweenerProperty {
    float property1 = 0, property2 = 0, property3 = 0, property4 = 0;
    FIELDS(property1, property2, property3, property4)

    void setFloat(float v) { property1 = v; }
    // A vector shorter than four components keeps the rest: {1, 2, 3, 4} with the vector (9, 8)
    // becomes {9, 8, 3, 4}.
    void setVector2(const Vector2& v) { *this = {v.x, v.y, property3, property4}; }
    void setVector3(const Vector3& v) { *this = {v.x, v.y, v.z, property4}; }
    void setVector4(const Vector4& v) { *this = {v.x, v.y, v.z, v.w}; }
    void setColor(const Color& v) { *this = {v.r, v.g, v.b, v.a}; }
    void setAlpha(float a) { property4 = a; }
    void Reset() { *this = {}; }

    Vector2 toVector2() const { return {property1, property2}; }
    Vector3 toVector3() const { return {property1, property2, property3}; }
    Vector4 toVector4() const { return {property1, property2, property3, property4}; }
    Color toColor() const { return {property1, property2, property3, property4}; }
    float toAlpha() const { return property4; }
    Vector2 toScreen() const { return Scale(toVector2(), theScreen.Size()); } // fractions of the screen as pixels

    // Returns (this + (to - this) * progress) * factor.
    VeskTweenerProperty Toward(const VeskTweenerProperty& to, float progress, float factor = 1) const {
        // From 2 to 6 at progress 0.25 with factor 2, this gives (2 + 4 * 0.25) * 2 = 6. Progress
        // is not clamped, so 1.5 overshoots to 8 before the factor applies.
        auto blend = [&](float start, float end) { // ends exactly on `to`
            return (progress == 1 ? end : start + (end - start) * progress) * factor;
        };
        return {blend(property1, to.property1), blend(property2, to.property2), blend(property3, to.property3),
            blend(property4, to.property4)};
    }
};

}
