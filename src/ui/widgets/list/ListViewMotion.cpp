// The moving half of ListView: its frame pass, jumps, snapping and the growth of loops.
#include "engine/scene/Clock.h"
#include "ui/tween/VeskTweenUtil.h"
#include "ui/widgets/list/ListView.h"

#include <cmath>
#include <numeric>

namespace morvane {

float ListView::Scroll() const {
    const Vector2 position = Content() ? Content()->AnchoredPosition() : Vector2();
    return horizontal ? -position.x : position.y;
}

Vector2 ListView::PositionAt(float scroll) const {
    const Vector2 position = Content() ? Content()->AnchoredPosition() : Vector2();
    return horizontal ? Vector2{-scroll, position.y} : Vector2{position.x, scroll};
}

// A list without a pool has no length yet.
void ListView::PlaceAt(Axis axis, float normalized) {
    if (m_HasInit) return SetNormalizedPosition(axis, normalized);
    if (axis != ScrollAxis()) return;

    autoScrollState = {};
    autoScrollState.Normalized = normalized;
}

void ListView::SetHorizontalNormalizedPosition(float value) { PlaceAt(Axis::Horizontal, value); }
void ListView::SetVerticalNormalizedPosition(float value) { PlaceAt(Axis::Vertical, value); }
void ListView::normalizedPosition(const Vector2& value) {
    for (Axis axis : BothAxes) PlaceAt(axis, Along(value, axis));
}

void ListView::OnEndDrag(PointerData& pointer) {
    Base::OnEndDrag(pointer);
    if (pointer.button == PointerButton::Left) UpdateLoopContentSize();
}

void ListView::OnScroll(PointerData& pointer) {
    Base::OnScroll(pointer);
    if (IsActive() && pointer.scrollDelta != Vector2()) UpdateLoopContentSize();
}

void ListView::OnInitializePotentialDragItem(SceneObject*, EventData& data, const UIRuntimeParamArgvs&) {
    OnEvent(UIEvent::InitializePotentialDrag, data);
}
void ListView::OnBeginDragItem(SceneObject*, EventData& data, const UIRuntimeParamArgvs&) {
    OnEvent(UIEvent::BeginDrag, data);
}
void ListView::OnDragItem(SceneObject*, EventData& data, const UIRuntimeParamArgvs&) { OnEvent(UIEvent::Drag, data); }
void ListView::OnEndDragItem(SceneObject*, EventData& data, const UIRuntimeParamArgvs&) {
    OnEvent(UIEvent::EndDrag, data);
}

// Each step that calls listeners may destroy the list or its content.
void ListView::LateUpdate() {
    const Ref<ListView> self = this;
    auto isGone = [&self] { return !self || !self->Content(); };
    if (isGone()) return;

    EnsureLayoutHasRebuilt();
    if (isGone()) return;
    if (m_bWantsRebuild) LayoutComplete(); // a separate viewport may get its size without a layout of the list
    if (Viewport().Size() != m_LaidOutSize && Relayout()) m_bUpdateList = Pending::Refill;
    ShowScrollBars();
    UpdateBounds();

    // Whatever else scrolls the list takes it out of a snap.
    const std::optional<float> snapped = autoScrollState.SnappedTo;
    if (snapped && Scroll() != *snapped) autoScrollState = {};

    const Vector2 offset = CalculateOffset();
    if (autoScrollState.Enable && m_HasInit) StepJump();
    else if (!IsDragging() && m_NumItems != 0 && m_HasInit) StepMotion(offset);
    if (isGone()) return;
    if (IsDragging()) MeasureVelocity(theClock.unscaledDeltaTime);

    const bool hasMoved = HasChanged(), isRefilled = m_bUpdateList == Pending::Refill;
    if (hasMoved || m_bUpdateList != Pending::None) UpdatePosition(false);
    if (hasMoved && !isGone()) NotifyChange(movementType == MovementType::Elastic ? offset : Vector2());
    if (!isGone()) UpdateScales(hasMoved || isRefilled);
}

void ListView::StepMotion(const Vector2& offset) {
    constexpr float Tiny = 1e-10f;
    const bool isOutside = SquaredLength(offset) >= Tiny;
    if (!isOutside && SquaredLength(velocity) < Tiny) return;

    auto isSlow = [this] { return autoAttach && Length(velocity) < attachSnap.VelocityThreshold; };
    const bool springsBack = isOutside && movementType == MovementType::Elastic;
    if (springsBack && isSlow() && GetLoopIndex(0) != GetAutoAttachIndex() && Snap()) return;

    const float restSpeed = std::sqrt(10.0f);
    Coast(offset, theClock.unscaledDeltaTime, restSpeed);
    if (!springsBack && inertia && isSlow()) Snap();
}

// ---- Jumps

float ListView::EaseInOutCubic(float start, float end, float value) {
    return VeskCubic.EaseInOut(value, start, end - start, 1);
}

// Keeps the view within the content. A loop grows instead, when the jump arrives.
float ListView::ClampScroll(float scroll) {
    if (m_Loop || !Content() || !m_HasInit) return scroll;
    return std::clamp(scroll, 0.0f, std::max(0.0f, Along(Content()->Size(), ScrollAxis()) - GetViewSize()));
}

void ListView::ScrollTo(int index, float duration, float offset, const Callback<>& endCallback) {
    const auto line = static_cast<int>(fixedCount != 0 ? index / int64_t{fixedCount} : index);
    Vector2 target = CalculateClosestPosition(line);
    if (std::isfinite(offset)) Along(target, ScrollAxis()) += offset;

    velocity = {};
    autoScrollState = {true, duration, theClock.unscaledTime, index, offset, target, endCallback};
}

// Starts the jump to the nearest line that the view can reach. Returns false if the list is there already.
bool ListView::Snap() {
    const float scroll = ClampScroll(Geometry().ScrollOfLine(GetAutoAttachIndex()));
    if (std::abs(scroll - Scroll()) < 0.01f) return false;

    velocity = {};
    autoScrollState = {true, attachSnap.Duration, theClock.unscaledTime, 0, 0, PositionAt(scroll), {}, {}, Scroll()};
    return true;
}

// A drag does not hold up a jump, and goes on from where the jump has taken the list.
void ListView::StepJump() {
    AutoScrollState& jump = autoScrollState;
    float end = horizontal ? -jump.EndScrollPosition.x : jump.EndScrollPosition.y;
    if (movementType >= MovementType::Clamped) end = ClampScroll(end); // nothing would bring such a list back
    if (!std::isfinite(end)) end = Scroll();

    // The eased fraction applies to the distance that remains.
    const auto elapsed = static_cast<float>(theClock.unscaledTime - jump.StartTime);
    const float fraction = jump.Duration > 0 ? EaseInOutCubic(0, 1, Clamp01(elapsed / jump.Duration)) : 1;
    const float scroll = fraction >= 1 ? end : Scroll() + (end - Scroll()) * fraction;
    const bool hasArrived = std::abs(end - scroll) <= 1;
    ShiftContent(PositionAt(hasArrived ? end : scroll) - Content()->AnchoredPosition());
    UpdateBounds();
    if (jump.SnappedTo) jump.SnappedTo = Scroll();
    if (!hasArrived) return;

    velocity = {}; // of a swipe during the jump
    const Callback<> arrived = std::exchange(jump, {}).Callback;
    m_bUpdateList = Pending::Refill;
    UpdateLoopContentSize();
    arrived();
}

Vector2 ListView::CalculateClosestPosition(int line) const {
    if (m_Loop && line == std::numeric_limits<int>::max())
        line = GetLoopIndex(GetCellSize(-1) * (horizontal ? -0.5f : 0.5f));
    else if (m_Loop) line = GetClosestLoopIndex(line);
    return PositionAt(Geometry().ScrollOfLine(line));
}

int ListView::GetClosestLoopIndex(int line) const {
    if (line == 0) return 0;

    const int64_t count = m_NumItems;
    int64_t distance = int64_t{WrapIndex(line, count)} - WrapIndex(m_CurLine, count);
    if (std::abs(distance) > count / 2) distance += distance > 0 ? -count : count;
    return SaturatedCount(static_cast<double>(m_CurLine + distance));
}

int ListView::GetAutoAttachIndex() const {
    const float cell = Along(itemSize + space, ScrollAxis()), scroll = Scroll();
    if (!Content() || !(cell >= 1)) return 0;
    return SaturatedCount(std::trunc(scroll / cell)) + (std::fmod(scroll, cell) / cell > 0.5f);
}

// ---- Loops

void ListView::UpdateLoopContentSize() {
    const auto fixed = static_cast<int>(fixedCount);
    const float cell = GetCellSize(-1), view = GetViewSize();
    if (!m_Loop || !Content() || m_TotalLine <= 0 || m_NumItems == 0 || fixed <= 0 || !(cell > 0)) return;

    // The entries repeat after this many lines, so a shift by a multiple of it shows the same ones.
    const int64_t period = m_NumItems / std::gcd<int64_t>(m_NumItems, fixed);
    const int64_t maxLines = SaturatedCount(std::numeric_limits<int>::max()) / fixed;
    const int before = m_TotalLine;

    // Each jump to line 0 grows the loop. Shifts that kept doubling would soon exceed the precision of a position.
    constexpr float MaxShift = 100000;
    while (Scroll() <= view) {
        const int wanted = std::min(m_TotalLine, SaturatedCount(MaxShift / cell));
        const int64_t lines = std::max<int64_t>(wanted / period, 1) * period;
        if (m_TotalLine + lines > maxLines) break;
        m_TotalLine += static_cast<int>(lines);
        ShiftLines(static_cast<int>(lines), fixed);
    }
    while (Scroll() + 2 * view > static_cast<float>(m_TotalLine) * cell && m_TotalLine <= maxLines / 2)
        m_TotalLine *= 2;
    if (m_TotalLine == before) return;

    UpdateContent(fixed);
    UpdateBounds();
    autoScrollState = {};
}

// Moves the content forward by whole periods, and renumbers the items so that none moves on screen or is refilled.
void ListView::ShiftLines(int lines, int fixed) {
    const ListGeometry geometry = Geometry();
    const auto scroll = static_cast<float>(Scroll() + static_cast<double>(lines) * geometry.Cell(geometry.axis));
    ShiftContent(PositionAt(scroll) - Content()->AnchoredPosition());

    auto shifted = [](int value, int64_t amount) { return SaturatedCount(static_cast<double>(value + amount)); };
    m_CurLine = shifted(m_CurLine, lines);
    m_StartIdx = shifted(m_StartIdx, lines * fixed);
    m_EndIdx = shifted(m_EndIdx, lines * fixed);
    for (ItemInfo& item : m_VirtualItems) {
        if (item.virtualIndex == Unassigned) continue;

        Place(item, shifted(item.virtualIndex, lines * fixed), fixed, geometry);
        if (item.active && item.transform) item.transform->SetAnchoredPosition(item.position);
    }
}

}
