#pragma once

#include "engine/ui/controls/ScrollBar.h"
#include "engine/ui/layout/Layout.h"

#include <optional>

namespace engine {

// What happens when the content is scrolled to its end.
enum class MovementType : int {
    Unrestricted,
    Elastic,   // it can be dragged further against growing resistance, and springs back
    Clamped,   // it stops
    SizeLimit, // it stops, and the wheel is ignored while all content is visible
};

enum class ScrollBarVisibility : int { Permanent, AutoHide, AutoHideAndExpandViewport };

// Base of controls that scroll content inside a viewport: by dragging, by the wheel, by scroll bars, and by inertia. It
// uses unscaled time.
//
// Bounds are in the viewport's coordinates. Content that is smaller than the viewport is padded to its size.
class ScrollArea : public UIEventReceiver, public CanvasElement, public ILayoutGroup {
    TYPE(ScrollArea, UIEventReceiver)
public:
    bool horizontal = true, vertical = true; // the axes that can scroll
    MovementType movementType = MovementType::Elastic;
    float elasticity = 0.1f;         // the smoothing time of springing back
    bool inertia = true;             // keeps moving after a drag ends
    float decelerationRate = 0.135f; // the fraction of the speed that remains after one second
    float scrollSensitivity = 1;     // units per wheel step
    Vector2 velocity;

    // Raised with the normalized position in every frame in which the content moved, or the content or viewport was
    // resized, whatever the cause.
    Event<const Vector2&> valueChanged;

    UIRect* Content() const { return content.Get(); }
    void SetContent(UIRect* rect);
    UIRect& Viewport() const { return viewport ? *viewport : GetRect(); }
    void SetViewport(UIRect* rect); // null uses the scroll area's own rectangle

    ScrollBar* GetScrollBar(Axis axis) const { return BarOf(axis).scrollBar.Get(); }
    void SetScrollBar(Axis axis, ScrollBar* scrollBar);
    ScrollBarVisibility GetScrollBarVisibility(Axis axis) const { return BarOf(axis).visibility; }
    void SetScrollBarVisibility(Axis axis, ScrollBarVisibility visibility);
    float GetScrollBarSpacing(Axis axis) const { return BarOf(axis).spacing; } // the gap to the viewport
    void SetScrollBarSpacing(Axis axis, float spacing);

    // The normalized position is 0 at the left or bottom end and 1 at the other. Setting it stops that axis's movement.
    Vector2 NormalizedPosition();
    float NormalizedPosition(Axis axis);
    void SetNormalizedPosition(const Vector2& position);
    void SetNormalizedPosition(Axis axis, float position);

    bool IsDragging() const { return isDragging; }
    void StopMovement() { velocity = {}; }
    const Rect& ViewBounds() const { return viewBounds; }
    const Rect& ContentBounds() const { return contentBounds; }
    bool IsScrollingNeeded(Axis axis) const;

    void OnInitializePotentialDrag(PointerData& pointer) override;
    void OnBeginDrag(PointerData& pointer) override;
    void OnDrag(PointerData& pointer) override;
    void OnEndDrag(PointerData& pointer) override;
    void OnScroll(PointerData& pointer) override;
    void OnPointerGone(const PointerData& pointer) override;

    void OnEnable() override;
    void OnDisable() override;
    void OnPooled() override; // scrolls back to the start
    void OnRectChanged() override;
    void LateUpdate() override;
    void Rebuild(CanvasPhase phase) override;
    void SetLayoutHorizontal() override;
    void SetLayoutVertical() override;

protected:
    // The steps of LateUpdate, for derived classes that add steps of their own.
    void EnsureLayoutHasRebuilt();
    void ShowScrollBars(); // shows or hides the auto-hiding bars
    void UpdateBounds();
    Vector2 CalculateOffset(const Vector2& move = {}) const; // the correction that keeps the moved content in range
    // Applies inertia, until the speed is below `restSpeed`, or springs back.
    void Coast(const Vector2& offset, float deltaTime, float restSpeed);
    void MeasureVelocity(float deltaTime);    // call during a drag
    bool HasChanged() const;                  // since the last NotifyChange
    void NotifyChange(const Vector2& offset); // updates the scroll bars and raises valueChanged

    void SetContentAnchoredPosition(const Vector2& position); // changes only the axes that can scroll
    void ShiftContent(const Vector2& shift); // moves the content without disturbing a drag or its measured velocity
    // Returns how far the content visibly moves when it is dragged `overStretching` past its end.
    static float RubberDelta(float overStretching, float viewSize);

private:
    struct Bar {
        Ref<ScrollBar> scrollBar;
        ScrollBarVisibility visibility = ScrollBarVisibility::AutoHideAndExpandViewport;
        float spacing = 0;
        FIELDS(scrollBar, visibility, spacing)
    };
    struct Extents {
        Vector2 position;
        Rect view, content;
        bool operator==(const Extents&) const = default;
    };

    const Bar& BarOf(Axis axis) const { return axis == Axis::Horizontal ? horizontalBar : verticalBar; }
    Bar& BarOf(Axis axis) { return axis == Axis::Horizontal ? horizontalBar : verticalBar; }
    bool IsDraggedBy(const PointerData& pointer) const;
    bool IsFree(Axis axis) const { return axis == Axis::Horizontal ? horizontal : vertical; }
    bool ExpandsViewport(Axis axis) const;
    float RoomOf(Axis axis) const;
    void Listen(Axis axis);
    void UpdateScrollBars(const Vector2& offset);
    void MarkDirty();
    void KeepInRange();
    Extents CurrentExtents() const;
    void RememberPlace();

    Ref<UIRect> content, viewport;
    Bar horizontalBar, verticalBar;
    Rect viewBounds, contentBounds;
    Extents reported;
    std::optional<Vector2> contentHome; // the content's position before anything scrolled it
    Vector2 dragStart, contentStart;
    bool isDragging = false, hasRebuiltLayout = false;
    int dragTouch = PointerData::NoTouch; // the finger that drags it

    FIELDS(horizontal, vertical, movementType, elasticity, inertia, decelerationRate, scrollSensitivity, content,
        viewport, horizontalBar, verticalBar)
};

// The plain one, which shows whatever lies in its content.
class ScrollView : public ScrollArea {
    TYPE(ScrollView, ScrollArea)
};

}
