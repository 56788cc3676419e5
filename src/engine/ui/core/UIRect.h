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

// The transform of a UI object: a rectangle attached to its parent's by two anchors, given as fractions of the parent's
// size. `sizeDelta` is its size minus the distance between the anchors. `anchoredPosition` is the offset of its pivot
// from the anchors, and the pivot is the origin of its local coordinates.
//
// Only the anchors, pivot, sizeDelta and anchoredPosition are stored; setting one leaves the others unchanged. Size and
// position are derived from them whenever the parent is resized.
class UIRect : public Transform, public CanvasElement {
    TYPE(UIRect, Transform)
public:
    // Returns the object's rectangle, first replacing a plain Transform if necessary.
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
    void SetLocalPosition(const Vector3& position) override; // also updates anchoredPosition

    // The offsets of the lower left and upper right corners from their anchors. Setting one keeps the other.
    Vector2 OffsetMin() const { return anchoredPosition - Scale(sizeDelta, pivot); }
    Vector2 OffsetMax() const { return anchoredPosition + Scale(sizeDelta, Vector2{1, 1} - pivot); }
    void SetOffsetMin(const Vector2& offset) { SetOffsets(offset, OffsetMax()); }
    void SetOffsetMax(const Vector2& offset) { SetOffsets(OffsetMin(), offset); }
    void SetOffsets(const Vector2& min, const Vector2& max);

    void SetSizeWithCurrentAnchors(Axis axis, float size);
    // Anchors the rectangle to one edge of its parent, replacing its anchors on that axis.
    void SetInsetAndSizeFromParentEdge(RectEdge edge, float inset, float size);

    const Rect& LocalRect() const { return rect; } // relative to the pivot
    Vector2 Size() const { return rect.Size(); }
    // Corners are ordered lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> LocalCorners() const;
    std::array<Vector3, 4> WorldCorners() const;
    // Returns the bounding box, in local coordinates, of an area given in the local coordinates of `other`. Layouts and
    // scroll areas leave the effects out.
    Rect BoxAround(const UIRect& other, const Rect& part, bool includesEffects = true) const;

    // Screen positions are in pixels from the lower left corner. Without a camera, one world unit is one pixel. These
    // return nullopt or false if the view ray misses the rectangle's plane.
    std::optional<Vector2> ScreenToLocal(const Vector2& screen, const Camera* camera = nullptr) const;
    std::optional<Vector3> ScreenToWorld(const Vector2& screen, const Camera* camera = nullptr) const;
    bool ContainsScreenPoint(const Vector2& screen, const Camera* camera = nullptr) const;

    // The intersection of a line with the rectangle's plane: the local point, and the distance along the line.
    struct Meeting {
        Vector2 point;
        float distance;
    };
    std::optional<Meeting> Meet(const Ray& line) const;

    Canvas* GetCanvas() const; // the nearest canvas, starting with this object; may be null

    Vector4 OwnValue(EffectKind kind) const override;
    void SetOwnValue(EffectKind kind, const Vector4& value) override;

    void Follow() override;
    void OnChildrenChanged() override;
    void OnEnable() override;
    void OnDisable() override;
    void Rebuild(CanvasPhase phase) override; // lays out the subtree

private:
    void Change(Vector2& member, const Vector2& value) {
        if (member == value) return;
        member = value;
        Arrange();
    }
    Rect ParentRect() const;
    Vector2 PivotOrigin() const; // the pivot's position when anchoredPosition is zero
    void Arrange();

    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f}, anchoredPosition, sizeDelta{100, 100};
    Rect rect{-50, -50, 100, 100};

    FIELDS(anchorMin, anchorMax, pivot, anchoredPosition, sizeDelta)
};

// Returns the view ray through a pixel. Without a camera, it points straight into the screen.
Ray ScreenRay(const Vector2& screen, const Camera* camera);
Vector2 WorldToScreen(const Vector3& world, const Camera* camera = nullptr);

}
