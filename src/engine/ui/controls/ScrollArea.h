#pragma once

#include "engine/ui/controls/ScrollBar.h"
#include "engine/ui/layout/Layout.h"

namespace engine {

// What happens at the ends of the content.
enum class MovementType : int {
    Unrestricted,
    Elastic,   // it can be dragged beyond, ever harder, and springs back
    Clamped,   // it stops
    SizeLimit, // it stops, and the wheel does nothing as long as all of it can be seen
};

enum class ScrollBarVisibility : int { Permanent, AutoHide, AutoHideAndExpandViewport };

// Base of what moves a content under a smaller rectangle, the viewport: by dragging, by the wheel, by scroll bars, and
// on its own after it was let go. Time is that of the player, whatever the time scale.
//
// Extents are boxes in the coordinates of the viewport. A content smaller than the viewport counts as large as it.
class ScrollArea : public UIEventReceiver, public CanvasElement, public ILayoutGroup {
    TYPE(ScrollArea, UIEventReceiver)
public:
    bool horizontal = true, vertical = true; // the ways it can go
    MovementType movementType = MovementType::Elastic;
    float elasticity = 0.1f;         // smoothing time of springing back
    bool inertia = true;             // goes on after it was let go,
    float decelerationRate = 0.135f; // with so much of its speed left after a second
    float scrollSensitivity = 1;     // how far a step of the wheel goes
    Vector2 velocity;

    // With the normalized position, in each frame in which the content, its size or that of the viewport has changed,
    // whoever changed it.
    Event<const Vector2&> valueChanged;

    UIRect* Content() const { return content.Get(); }
    void SetContent(UIRect* rect);
    UIRect& Viewport() const { return viewport ? *viewport : GetRect(); }
    void SetViewport(UIRect* rect); // null: its own rectangle

    ScrollBar* GetScrollBar(Axis axis) const { return BarOf(axis).scrollBar.Get(); }
    void SetScrollBar(Axis axis, ScrollBar* scrollBar);
    ScrollBarVisibility GetScrollBarVisibility(Axis axis) const { return BarOf(axis).visibility; }
    void SetScrollBarVisibility(Axis axis, ScrollBarVisibility visibility);
    float GetScrollBarSpacing(Axis axis) const { return BarOf(axis).spacing; } // between it and the viewport
    void SetScrollBarSpacing(Axis axis, float spacing);

    // 0 at the left or lower end, 1 at the other. Setting it stops the movement along that axis.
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

    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override;
    void LateUpdate() override;
    void Rebuild(CanvasPhase phase) override;
    void SetLayoutHorizontal() override;
    void SetLayoutVertical() override;

protected:
    // The parts of LateUpdate, for those that mix in steps of their own.
    void EnsureLayoutHasRebuilt();
    void ShowScrollBars(); // those that are needed
    void UpdateBounds();
    Vector2 CalculateOffset(const Vector2& move = {}) const; // what would bring the content, once moved, back inside
    void Coast(const Vector2& offset, float deltaTime);      // on its own, or back inside
    void MeasureVelocity(float deltaTime);                   // while it is dragged
    bool HasChanged() const;                                 // since it was last told
    void TellChange(const Vector2& offset);

    void SetContentAnchoredPosition(const Vector2& position); // along the ways it can go
    // How far content shows that was dragged so far beyond the end.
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
    bool IsFree(Axis axis) const { return axis == Axis::Horizontal ? horizontal : vertical; }
    bool ExpandsViewport(Axis axis) const;
    float RoomOf(Axis axis) const;
    void Listen(Axis axis);
    void UpdateScrollBars(const Vector2& offset);
    void MarkDirty();
    Extents Present() const;

    Ref<UIRect> content, viewport;
    Bar horizontalBar, verticalBar;
    Rect viewBounds, contentBounds;
    Extents told;
    Vector2 dragStart, contentStart;
    bool isDragging = false, hasRebuiltLayout = false;

    FIELDS(horizontal, vertical, movementType, elasticity, inertia, decelerationRate, scrollSensitivity, content,
        viewport, horizontalBar, verticalBar)
};

// The plain one, which shows whatever lies in its content.
class ScrollView : public ScrollArea {
    TYPE(ScrollView, ScrollArea)
};

}
