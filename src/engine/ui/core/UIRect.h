#pragma once

#include "engine/math/Shapes.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/core/CanvasPass.h"

#include <array>
#include <optional>

namespace engine {

class Camera;
class Canvas;

enum class Axis : int { Horizontal, Vertical };
inline constexpr Axis BothAxes[] = {Axis::Horizontal, Axis::Vertical};
constexpr Axis Across(Axis axis) { return axis == Axis::Horizontal ? Axis::Vertical : Axis::Horizontal; }
constexpr float& Along(Vector2& v, Axis axis) { return axis == Axis::Horizontal ? v.x : v.y; }
constexpr float Along(const Vector2& v, Axis axis) { return axis == Axis::Horizontal ? v.x : v.y; }

enum class RectEdge : int { Left, Right, Top, Bottom };

// The rectangle of an interface element: the transform of its scene object. It hangs on its parent's rectangle by two
// anchors, given as fractions of that one's size. `sizeDelta` is what it is larger than the part between the anchors,
// and `anchoredPosition` leads from there to its pivot, which is the origin of its own coordinates.
//
// These five are what is stored; size and place follow from them whenever the parent's size changes. Setting one leaves
// the others as they are.
class UIRect : public Transform, public CanvasElement {
    TYPE(UIRect, Transform)
public:
    // The rectangle of an object; a plain transform gives way to one.
    static UIRect& Of(SceneObject& object);

    const Vector2& AnchorMin() const { return anchorMin; }
    const Vector2& AnchorMax() const { return anchorMax; }
    const Vector2& Pivot() const { return pivot; }
    const Vector2& AnchoredPosition() const { return anchoredPosition; }
    const Vector2& SizeDelta() const { return sizeDelta; }
    void SetAnchorMin(const Vector2& fraction) { Change(anchorMin, fraction); }
    void SetAnchorMax(const Vector2& fraction) { Change(anchorMax, fraction); }
    void SetAnchors(const Vector2& min, const Vector2& max);
    void SetPivot(const Vector2& fraction) { Change(pivot, fraction); }
    void SetAnchoredPosition(const Vector2& position) { Change(anchoredPosition, position); }
    void SetSizeDelta(const Vector2& size) { Change(sizeDelta, size); }
    void SetLocalPosition(const Vector3& position) override; // moves `anchoredPosition`

    // From the lower left anchor to the lower left corner, and likewise at the upper right. Setting one keeps the
    // other.
    Vector2 OffsetMin() const { return anchoredPosition - Scale(sizeDelta, pivot); }
    Vector2 OffsetMax() const { return anchoredPosition + Scale(sizeDelta, Vector2{1, 1} - pivot); }
    void SetOffsetMin(const Vector2& offset) { SetOffsets(offset, OffsetMax()); }
    void SetOffsetMax(const Vector2& offset) { SetOffsets(OffsetMin(), offset); }
    void SetOffsets(const Vector2& min, const Vector2& max);

    void SetSizeWithCurrentAnchors(Axis axis, float size);
    // Fastens it to an edge of its parent, whatever its anchors were on that axis.
    void SetInsetAndSizeFromParentEdge(RectEdge edge, float inset, float size);

    const Rect& LocalRect() const { return rect; } // around the pivot
    Vector2 Size() const { return rect.Size(); }
    // Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> LocalCorners() const;
    std::array<Vector3, 4> WorldCorners() const;
    // The box around a part of another rectangle, each in its own coordinates.
    Rect BoxAround(const UIRect& other, const Rect& part) const;

    // Places on the screen are pixels from its lower left corner, seen by a camera; without one, a unit of the world is
    // a pixel. None, and false, if the view ray misses the plane of the rectangle.
    std::optional<Vector2> ScreenToLocal(const Vector2& screen, const Camera* camera = nullptr) const;
    std::optional<Vector3> ScreenToWorld(const Vector2& screen, const Camera* camera = nullptr) const;
    bool ContainsScreenPoint(const Vector2& screen, const Camera* camera = nullptr) const;

    // Where a line meets the plane of the rectangle, in its own coordinates and as the distance along the line.
    struct Meeting {
        Vector2 point;
        float distance;
    };
    std::optional<Meeting> Meet(const Ray& line) const;

    Canvas* GetCanvas() const; // the nearest one, its own object's first; null outside of any

    void Follow() override;
    void OnChildrenChanged() override;
    void OnEnable() override;                 // a group above gives it a place,
    void OnDisable() override;                // or that place to others
    void Rebuild(CanvasPhase phase) override; // lays out what is below it

private:
    void Change(Vector2& member, const Vector2& value) {
        if (member == value) return;
        member = value;
        Arrange();
    }
    Rect ParentRect() const;
    Vector2 PivotOrigin() const; // where the pivot is if `anchoredPosition` is zero
    void Arrange();

    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f}, anchoredPosition, sizeDelta{100, 100};
    Rect rect{-50, -50, 100, 100};

    FIELDS(anchorMin, anchorMax, pivot, anchoredPosition, sizeDelta)
};

// The view ray through a pixel; without a camera, the line straight into the screen.
Ray ScreenRay(const Vector2& screen, const Camera* camera);
Vector2 WorldToScreen(const Vector3& world, const Camera* camera = nullptr);

}
