/*
 * Connects other elements to a scroll area: drags are handed up to it, a press and the later rest
 * of its motion are reported, and a rectangle is moved against its content. The last two subscribe
 * to the area's valueChanged in Awake, so the area must be set by then, while the first searches
 * its parents for one. The rest is detected by flags shared between the pointer events, the change
 * callback and the frame update.
 */
#include "ui/widgets/list/ScrollRelays.h"

#include "core/Logger.h"

namespace morvane {

REGISTER(DragScrollRectBox)
REGISTER(DragScrollRectListener)
REGISTER(ReverseScroll)

void DragScrollRectBox::OnPooled() {
    // Drops only references outside this object, which lets the Awake call on reuse search the new
    // parents.
    if (DragScorll && IsOutside(*this, *DragScorll)) DragScorll = nullptr;
    if (DragListView && IsOutside(*this, *DragListView)) DragListView = nullptr;
}

void DragScrollRectBox::Awake() {
    if (!DragScorll) DragScorll = Owner().GetInParents<ScrollView>();
    if (!DragListView) DragListView = Owner().GetInParents<ListView>();
}

void DragScrollRectBox::Relay(UIEvent event, PointerData& pointer) {
    for (const Ref<ScrollArea>& area : {Ref<ScrollArea>(DragScorll), Ref<ScrollArea>(DragListView)})
        if (area) area->OnEvent(event, pointer);
}

void DragScrollRectListener::Awake() {
    if (DragScorll) DragScorll->valueChanged.Add(this, &DragScrollRectListener::OnValueChange);
    else Logger::Error("滚动窗口不存在");
}

void DragScrollRectListener::OnPooled() {
    DropOutside(*this, OnScrollBeginRoll, OnScrollEndRoll);
    // A press left open by the last use must not report an end in the next one.
    m_IsBeginDrag = false;
}

void DragScrollRectListener::OnPointerDown(PointerData&) {
    if (!DragScorll) return;

    m_IsBeginDrag = true;
    m_IsEndDrag = false;
    OnScrollBeginRoll();
}

void DragScrollRectListener::OnValueChange(const Vector2&) {
    if (!DragScorll) return;

    m_HasMoved = true;
    // Compares velocities, not positions: going from 5 to 4.95 is a change of 0.05, which settles
    // at the default m_EndSpeed of 0.1 although the view still moves.
    const Vector2 change = DragScorll->velocity - std::exchange(m_PreVelocity, DragScorll->velocity);
    if (std::abs(change.x) <= m_EndSpeed && std::abs(change.y) <= m_EndSpeed) Settle();
}

// After a tap, or a drag that has ended at rest, the view reports no change. It moves after this update, so only the
// next one can tell.
void DragScrollRectListener::Update() {
    // A release sets m_HasMoved, so the first update after it only clears the flag, and the second
    // settles if no change came between.
    if (DragScorll && !std::exchange(m_HasMoved, DragScorll->IsDragging())) Settle();
}

void DragScrollRectListener::Settle() {
    if (!m_IsBeginDrag || !m_IsEndDrag || DragScorll->IsDragging()) return;

    // Cleared before the callback, so one press reports at most one end.
    m_IsBeginDrag = false;
    OnScrollEndRoll();
}

void ReverseScroll::Awake() {
    for (size_t i = 0; ScrollArea * area : Followed()) {
        if (area) area->valueChanged.Add(this, &ReverseScroll::OnListScroll);
        // Without this start value the first step would count from zero and make the rectangle
        // jump.
        if (area && area->Content()) m_nContentPos[i] = area->Content()->AnchoredPosition();
        ++i;
    }
}

void ReverseScroll::OnListScroll(const Vector2&) {
    Vector2 moved;
    for (size_t i = 0; i < m_nContentPos.size(); ++i) {
        const ScrollArea* area = Followed()[i];
        if (!area || !area->Content()) continue;

        const Vector2 position = area->Content()->AnchoredPosition();
        const Vector2 step = position - std::exchange(m_nContentPos[i], position);
        // Movement on an axis that the area does not scroll is ignored.
        moved += Vector2{area->horizontal ? step.x : 0, area->vertical ? step.y : 0};
    }

    UIRect& rect = UIRect::Of(Owner());
    rect.SetAnchoredPosition(rect.AnchoredPosition() - moved * scrollSpeed);
}

}
