#include "engine/ui/controls/ScrollArea.h"

namespace engine {

void ScrollArea::Listen(Axis axis) {
    if (ScrollBar* bar = GetScrollBar(axis))
        bar->valueChanged.Add(this, [this, axis](float value) { SetNormalizedPosition(axis, value); });
}

void ScrollArea::SetScrollBar(Axis axis, ScrollBar* scrollBar) {
    if (ScrollBar* before = GetScrollBar(axis)) before->valueChanged.Remove(this);
    BarOf(axis).scrollBar = scrollBar;
    if (IsActiveAndEnabled()) Listen(axis);
    MarkDirty();
}

void ScrollArea::SetScrollBarVisibility(Axis axis, ScrollBarVisibility visibility) {
    BarOf(axis).visibility = visibility;
    MarkDirty();
}

void ScrollArea::SetScrollBarSpacing(Axis axis, float spacing) {
    BarOf(axis).spacing = spacing;
    MarkDirty();
}

bool ScrollArea::IsScrollingNeeded(Axis axis) const {
    return Along(contentBounds.Size(), axis) > Along(viewBounds.Size(), axis) + 0.01f;
}

// Sets the bars silently, because a bar clamps its value and would otherwise scroll the content to the clamped
// position.
void ScrollArea::UpdateScrollBars(const Vector2& offset) {
    for (Axis axis : BothAxes) {
        ScrollBar* bar = GetScrollBar(axis);
        if (!bar) continue;
        const float length = Along(contentBounds.Size(), axis);
        const float seen = Along(viewBounds.Size(), axis) - std::abs(Along(offset, axis));
        bar->SetSize(length > 0 ? seen / length : 1);
        bar->SetValueSilently(NormalizedPosition(axis));
    }
}

void ScrollArea::ShowScrollBars() {
    for (Axis axis : BothAxes) {
        ScrollBar* bar = GetScrollBar(axis);
        if (!bar || BarOf(axis).visibility == ScrollBarVisibility::Permanent) continue;
        if (bar->Owner().IsActiveSelf() != IsScrollingNeeded(axis)) bar->Owner().SetActive(IsScrollingNeeded(axis));
    }
}

// The viewport makes room for a bar only if the viewport and all bars are direct children of this object.
bool ScrollArea::ExpandsViewport(Axis axis) const {
    if (!GetScrollBar(axis) || BarOf(axis).visibility != ScrollBarVisibility::AutoHideAndExpandViewport) return false;
    auto isChild = [this](const Component* component) { return !component || component->Owner().Parent() == &Owner(); };
    return viewport && isChild(viewport.Get()) && isChild(horizontalBar.scrollBar.Get()) &&
        isChild(verticalBar.scrollBar.Get());
}

// Returns the room that a bar takes from the viewport: width for the vertical bar, height for the horizontal one.
float ScrollArea::RoomOf(Axis axis) const {
    if (!ExpandsViewport(axis) || !IsScrollingNeeded(axis)) return 0;
    const Vector2 size = GetScrollBar(axis)->GetRect().Size();
    return (axis == Axis::Horizontal ? size.y : size.x) + BarOf(axis).spacing;
}

// Repeats until stable, because showing one bar shrinks the viewport and may require the other.
void ScrollArea::SetLayoutHorizontal() {
    if (!ExpandsViewport(Axis::Horizontal) && !ExpandsViewport(Axis::Vertical)) return;

    Vector2 room, taken;
    do {
        taken = room;
        viewport->SetAnchors({0, 0}, {1, 1});
        viewport->SetOffsets({0, taken.y}, {-taken.x, 0});
        if (content) ForceRebuildLayoutImmediate(*content);
        UpdateBounds();
        room = Max(taken, Vector2{RoomOf(Axis::Vertical), RoomOf(Axis::Horizontal)});
    } while (room != taken);
}

// Shortens the bars so that they do not overlap in the corner.
void ScrollArea::SetLayoutVertical() {
    for (Axis axis : BothAxes) {
        const Axis across = Across(axis);
        ScrollBar* bar = GetScrollBar(axis);
        if (!bar || !ExpandsViewport(across)) continue;

        UIRect& rect = bar->GetRect();
        Vector2 from = rect.AnchorMin(), to = rect.AnchorMax(), min = rect.OffsetMin(), max = rect.OffsetMax();
        Along(from, axis) = 0;
        Along(to, axis) = 1;
        Along(min, axis) = axis == Axis::Vertical ? RoomOf(across) : 0;
        Along(max, axis) = axis == Axis::Horizontal ? -RoomOf(across) : 0;
        rect.SetAnchors(from, to);
        rect.SetOffsets(min, max);
    }
    UpdateBounds();
}

}
