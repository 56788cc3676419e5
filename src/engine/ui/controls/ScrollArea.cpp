/*
 * Scrolls a content rectangle inside a viewport by drag, wheel, scroll bar or code. The input
 * handlers move the content at once. LateUpdate then brings resized content back into range,
 * measures the speed of a drag or lets the content coast, and raises valueChanged if anything
 * differs from `reported`. As the speed is measured against `reported`, that must be renewed only
 * afterwards. The bounds are cached and go stale when something moves, hence the many calls of
 * UpdateBounds, and they need a finished layout, which EnsureLayoutHasRebuilt can force.
 */
#include "engine/ui/controls/ScrollArea.h"

#include "engine/math/Damping.h"

namespace engine {

REGISTER(ScrollArea)
REGISTER(ScrollView)

static bool IsSame(const Vector2& a, const Vector2& b) { return SquaredLength(a - b) < 1e-10f; }

void ScrollArea::SetContent(UIRect* rect) {
    content = rect;
    // Before the first layout, the place of the new content becomes the baseline, so its distance
    // from the old one is not taken for motion.
    if (!hasRebuiltLayout) RememberPlace();
    MarkDirty();
}

void ScrollArea::SetViewport(UIRect* rect) {
    viewport = rect;
    MarkDirty();
}

void ScrollArea::UpdateBounds() {
    viewBounds = Viewport().LocalRect();
    contentBounds = {};
    if (!content) return;
    contentBounds = Viewport().BoxAround(*content, content->LocalRect(), false);

    // Content smaller than the view is treated as filling it, with the spare room split by the
    // pivot. With view 100, size 60 and pivot 0.25, the start moves back by 10 and the size
    // becomes 100.
    auto fill = [](float& start, float& size, float viewSize, float pivot) {
        if (viewSize <= size) return;
        start -= (viewSize - size) * pivot;
        size = viewSize;
    };
    fill(contentBounds.x, contentBounds.width, viewBounds.width, content->Pivot().x);
    fill(contentBounds.y, contentBounds.height, viewBounds.height, content->Pivot().y);
}

// Returns the correction that closes a gap at an edge once the content has moved by `move`. With a
// view from 0 to 100 and content from 10 to 210, x is -10. Axes that do not scroll get 0.
Vector2 ScrollArea::CalculateOffset(const Vector2& move) const {
    if (movementType == MovementType::Unrestricted) return {};

    const Vector2 min = contentBounds.Min() + move, max = contentBounds.Max() + move;
    const Vector2 viewMin = viewBounds.Min(), viewMax = viewBounds.Max();
    Vector2 offset;
    if (horizontal) {
        if (min.x > viewMin.x) offset.x = viewMin.x - min.x;
        else if (max.x < viewMax.x) offset.x = viewMax.x - max.x;
    }
    if (vertical) {
        if (max.y < viewMax.y) offset.y = viewMax.y - max.y;
        else if (min.y > viewMin.y) offset.y = viewMin.y - min.y;
    }
    return offset;
}

float ScrollArea::RubberDelta(float overStretching, float viewSize) {
    // The further the pull, the less of it shows, and it stays below the size of the view: in a
    // view of 100, a pull of 100 shows about 35 and one of 200 about 52.
    const float shown = (1 - 1 / (std::abs(overStretching) * 0.55f / viewSize + 1)) * viewSize;
    return std::copysign(shown, overStretching);
}

void ScrollArea::SetContentAnchoredPosition(const Vector2& position) {
    Vector2 place = content->AnchoredPosition();
    // An axis that does not scroll keeps its place, whatever the caller asks for.
    if (horizontal) place.x = position.x;
    if (vertical) place.y = position.y;
    if (IsSame(place, content->AnchoredPosition())) return;
    content->SetAnchoredPosition(place);
    UpdateBounds();
}

void ScrollArea::ShiftContent(const Vector2& shift) {
    content->SetAnchoredPosition(content->AnchoredPosition() + shift);
    // The start of a drag and the reported place move along, so a running drag does not jump back
    // and the shift does not count as speed.
    contentStart += shift;
    reported.position += shift;
}

void ScrollArea::OnInitializePotentialDrag(PointerData& pointer) {
    // Pressing stops content that is still coasting, even if no drag follows.
    if (pointer.button == PointerButton::Left) velocity = {};
}

bool ScrollArea::IsDraggedBy(const PointerData& pointer) const {
    return isDragging && pointer.button == PointerButton::Left && pointer.touchId == dragTouch;
}

// A second finger takes the content over. What has scrolled it clicks nothing.
void ScrollArea::OnBeginDrag(PointerData& pointer) {
    if (pointer.button != PointerButton::Left || !IsActiveAndEnabled() || !content) return;
    UpdateBounds();
    dragStart = Viewport().ScreenToLocal(pointer.position, pointer.pressHit.camera.Get()).value_or(Vector2());
    contentStart = content->AnchoredPosition();
    isDragging = true;
    dragTouch = pointer.touchId;
    pointer.scrolled.push_back(&Owner());
    pointer.isEligibleForClick = false;
}

void ScrollArea::OnDrag(PointerData& pointer) {
    if (!IsDraggedBy(pointer) || !IsActiveAndEnabled() || !content) return;
    const auto cursor = Viewport().ScreenToLocal(pointer.position, pointer.pressHit.camera.Get());
    if (!cursor) return;

    UpdateBounds();
    // Reckoned from the start of the drag and not from the last step, so the damping below does
    // not add up.
    Vector2 place = contentStart + (*cursor - dragStart);
    const Vector2 offset = CalculateOffset(place - content->AnchoredPosition());
    place += offset;

    // `place` is at the edge now, and the damped part of the pull is put back. In a view of 100,
    // an offset of -100 leaves the content about 35 past the edge.
    if (movementType == MovementType::Elastic)
        for (Axis axis : BothAxes)
            if (Along(offset, axis) != 0)
                Along(place, axis) -= RubberDelta(Along(offset, axis), Along(viewBounds.Size(), axis));
    SetContentAnchoredPosition(place);
}

// The last step of a flick comes in the frame of its end, which LateUpdate no longer measures.
void ScrollArea::OnEndDrag(PointerData& pointer) {
    if (!IsDraggedBy(pointer)) return;
    if (content && !IsSame(content->AnchoredPosition(), reported.position)) MeasureVelocity(theClock.unscaledDeltaTime);
    isDragging = false;
}

void ScrollArea::OnPointerGone(const PointerData& pointer) {
    // No last step is measured here; the content coasts on with the speed it had.
    if (IsDraggedBy(pointer)) isDragging = false;
}

void ScrollArea::OnScroll(PointerData& pointer) {
    if (!IsActiveAndEnabled() || !content) return;
    EnsureLayoutHasRebuilt();
    UpdateBounds();

    // The vertical sign is turned, so a positive wheel delta moves the content down.
    Vector2 turn{pointer.scrollDelta.x, -pointer.scrollDelta.y};
    for (Axis axis : BothAxes) {
        float &along = Along(turn, axis), &across = Along(turn, Across(axis));
        if (!IsFree(axis) || IsFree(Across(axis))) continue;
        if (std::abs(across) > std::abs(along)) along = across; // with one free axis, either wheel direction scrolls it
        across = 0;
    }
    // UpdateBounds has stretched small content to the view, so equal sizes mean that there is
    // nothing to scroll.
    if (movementType == MovementType::SizeLimit)
        for (Axis axis : BothAxes)
            if (Along(contentBounds.Size(), axis) <= Along(viewBounds.Size(), axis)) Along(turn, axis) = 0;
    if (turn == Vector2()) return;

    Vector2 move = turn * scrollSensitivity;
    // Elastic content may pass its edge here, and Coast pulls it back later.
    if (movementType >= MovementType::Clamped) move += CalculateOffset(move);
    SetContentAnchoredPosition(content->AnchoredPosition() + move);
}

void ScrollArea::LateUpdate() {
    constexpr float RestSpeed = 0.5f; // low enough that listeners of valueChanged see the speed level off
    if (!content) return;
    EnsureLayoutHasRebuilt();
    ShowScrollBars();
    UpdateBounds();
    KeepInRange();

    const Vector2 offset = CalculateOffset();
    const float deltaTime = theClock.unscaledDeltaTime;
    if (isDragging) MeasureVelocity(deltaTime);
    else Coast(offset, deltaTime, RestSpeed);
    if (HasChanged()) NotifyChange(offset);
}

// Nothing else brings clamped content back when it has become shorter. Content that code moves out of range stays
// there.
void ScrollArea::KeepInRange() {
    // During a drag, OnDrag does the correcting.
    if (movementType < MovementType::Clamped || isDragging) return;

    const bool isResized =
        !IsSame(contentBounds.Size(), reported.content.Size()) || !IsSame(viewBounds.Size(), reported.view.Size());
    if (isResized) SetContentAnchoredPosition(content->AnchoredPosition() + CalculateOffset());
}

void ScrollArea::Coast(const Vector2& offset, float deltaTime, float restSpeed) {
    if (deltaTime <= 0 || (IsSame(offset, {}) && IsSame(velocity, {}))) return;

    Vector2 place = content->AnchoredPosition();
    for (Axis axis : BothAxes) {
        float &speed = Along(velocity, axis), &at = Along(place, axis);
        const float back = Along(offset, axis);
        if (movementType == MovementType::Elastic && back != 0) {
            at = Damp(at, at + back, speed, elasticity, deltaTime);
        } else if (inertia) {
            // The rate is the share of speed left after one second, whatever the frame rate: with
            // 0.1, a speed of 100 falls to 10.
            speed *= std::pow(decelerationRate, deltaTime);
            if (std::abs(speed) < restSpeed) speed = 0;
            at += speed * deltaTime;
        } else speed = 0;
    }

    // At this speed or below, the step is dropped and the content stays where it is.
    if (Length(velocity) <= 0.1f) return;
    // Cuts the step at the edge: with 30 left to go, a step of 50 is corrected by -20.
    if (movementType >= MovementType::Clamped) place += CalculateOffset(place - content->AnchoredPosition());
    SetContentAnchoredPosition(place);
}

void ScrollArea::MeasureVelocity(float deltaTime) {
    if (!inertia || deltaTime <= 0) return;
    const Vector2 now = (content->AnchoredPosition() - reported.position) / deltaTime;
    // Smooths out uneven steps. A frame of 0.02 s takes in a fifth of the new speed, and one of
    // 0.1 s or more takes all of it.
    velocity = Lerp(velocity, now, Clamp01(deltaTime * 10));
}

ScrollArea::Extents ScrollArea::CurrentExtents() const {
    return {content ? content->AnchoredPosition() : Vector2(), viewBounds, contentBounds};
}

void ScrollArea::RememberPlace() {
    reported.position = content ? content->AnchoredPosition() : Vector2();
    // The first place found is kept as the home to which OnPooled returns.
    if (content && !contentHome) contentHome = content->AnchoredPosition();
}

bool ScrollArea::HasChanged() const { return reported != CurrentExtents(); }

void ScrollArea::NotifyChange(const Vector2& offset) {
    UpdateScrollBars(offset);
    reported = CurrentExtents(); // first, because listeners may move the content
    valueChanged.Raise(NormalizedPosition());
}

float ScrollArea::NormalizedPosition(Axis axis) {
    UpdateBounds();
    const float room = Along(contentBounds.Size(), axis) - Along(viewBounds.Size(), axis);
    // Content of 300 starting at -50 in a view of 100 starting at 0 has 200 to scroll and has gone
    // 50, which gives 0.25. Beyond the edges the result leaves the range from 0 to 1.
    const float way = Along(viewBounds.Min(), axis) - Along(contentBounds.Min(), axis);
    if (room <= 0) return way > 0 ? 1 : 0;
    return way / room;
}

Vector2 ScrollArea::NormalizedPosition() {
    return {NormalizedPosition(Axis::Horizontal), NormalizedPosition(Axis::Vertical)};
}

void ScrollArea::SetNormalizedPosition(const Vector2& position) {
    for (Axis axis : BothAxes) SetNormalizedPosition(axis, Along(position, axis));
}

void ScrollArea::SetNormalizedPosition(Axis axis, float position) {
    if (!content) return;
    EnsureLayoutHasRebuilt();
    UpdateBounds();

    const float room = Along(contentBounds.Size(), axis) - Along(viewBounds.Size(), axis);
    // The reverse of NormalizedPosition: for the same content, position 1 gives 0 - 200 + 50, a
    // move of -150 that puts its start at -200.
    const float move = Along(viewBounds.Min(), axis) - room * position - Along(contentBounds.Min(), axis);
    if (std::abs(move) <= 0.01f) return;

    Vector2 place = content->AnchoredPosition();
    Along(place, axis) += move;
    content->SetAnchoredPosition(place);
    // Otherwise Coast would carry the content away from the place just set. valueChanged follows
    // in LateUpdate.
    Along(velocity, axis) = 0;
    UpdateBounds();
}

void ScrollArea::OnEnable() {
    for (Axis axis : BothAxes) Listen(axis);
    RememberPlace();
    MarkDirty();
}

void ScrollArea::OnDisable() {
    for (Axis axis : BothAxes)
        if (ScrollBar* bar = GetScrollBar(axis)) bar->valueChanged.Remove(this);
    velocity = {};
    // After the next enabling, the first layout sets the baseline anew.
    isDragging = hasRebuiltLayout = false;
    MarkLayoutForRebuild(GetRect());
}

void ScrollArea::OnPooled() {
    velocity = {};
    if (content && contentHome) content->SetAnchoredPosition(*contentHome);
}

void ScrollArea::OnRectChanged() {
    // A layout that resizes this area also arranges its subtree, so then only the bounds need an update.
    if (!CanvasPass::IsRebuildingLayout()) MarkDirty();
    else if (IsActiveAndEnabled()) CanvasPass::QueueLayout(*this);
}

void ScrollArea::MarkDirty() {
    // Changes made while inactive are not lost, because OnEnable calls this again.
    if (!IsActiveAndEnabled()) return;
    CanvasPass::QueueLayout(*this);
    MarkLayoutForRebuild(GetRect());
}

void ScrollArea::EnsureLayoutHasRebuilt() {
    // Does not start a pass inside a running layout, so a caller there works with the sizes of the
    // moment.
    if (!hasRebuiltLayout && !CanvasPass::IsRebuildingLayout()) CanvasPass::Run();
}

void ScrollArea::Rebuild(CanvasPhase phase) {
    if (phase != CanvasPhase::PostLayout) return;

    UpdateBounds();
    UpdateScrollBars({});
    if (std::exchange(hasRebuiltLayout, true)) return;

    // LateUpdate reports all later changes, and a move that came before this first layout.
    const Vector2 place = reported.position;
    // The first sizes become the baseline, so KeepInRange does not mistake them for a resize.
    reported = CurrentExtents();
    reported.position = place;
}

}
