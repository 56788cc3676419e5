/*
 * Lays out a scrolling grid as a list of records with fixed positions and lends objects to the
 * ones in view. Init has to succeed first, as the other methods do little or nothing without
 * content. ShowList then sizes the content, rebuilds the records and fills the visible cells, and
 * scroll events lead to UpdateCheck, which recycles objects between records. Jumps and slides are
 * queued and finished in Update, and scroll events do not recycle while they are pending.
 * Callbacks may destroy the grid or show another list, so loops around them check a self reference
 * and often the layout epoch.
 */
#include "ui/widgets/list/GridListBox.h"

#include "core/Logger.h"
#include "engine/base/Assign.h"
#include "engine/base/Numbers.h"
#include "engine/scene/Clock.h"
#include "engine/ui/events/EventSystem.h"
#include "framework/instance/PooledPart.h"
#include "ui/tween/VeskTweenUtil.h"
#include "ui/widgets/list/ItemTemplates.h"
#include "ui/widgets/motion/ScaleTween.h"

#include <cmath>

namespace morvane {

REGISTER(GridListBox)

void GridListBox::Init(const CellCallback& fill, const CellCallback& onClick) {
    m_FuncCallBackFunc = fill;
    m_FuncOnClickCallBack = onClick;
    // A set m_ScrollRect means that setup is done, which keeps the listener from being added
    // twice. After a failed attempt it is still null, so a later call tries again.
    if (m_ScrollRect) return;

    auto* scroll = Owner().Get<ScrollView>();
    UIRect* content = scroll ? scroll->Content() : nullptr;
    if (content && !m_CellGameObject && !content->Owner().Children().empty())
        m_CellGameObject = content->Owner().Children().front();
    if (!content || !m_CellGameObject)
        return Logger::Error("the grid '" + Name() + "' needs a scroll view with content, and a cell");

    if (!IsUsableTemplate(m_CellGameObject.Get(), content->Owner())) return;

    m_ScrollRect = scroll;
    UpdateSize();
    // With the pivot in the top left corner, the cells' local positions count from there, as
    // CellPosition assumes.
    content->SetPivot({0, 1});
    CheckAnchors(*content);

    // Another grid may have filled the template already, as its own first cell.
    const auto* other = m_CellGameObject->GetInParents<GridListBox>();
    const bool isCellThere = other && other->m_Blank && other->m_CellGameObject == m_CellGameObject;
    // Must be cloned before the template is used as a cell and filled, and before AddCell, which
    // clones from it.
    m_Blank = &CloneItem(isCellThere ? *other->m_Blank : *m_CellGameObject, Owner());

    // A child of the content is the first cell itself. Any other template may have further users.
    const bool isOwn = m_CellGameObject->Parent() == &content->Owner();
    SceneObject& cell = isOwn ? *m_CellGameObject : AddCell();
    cell.SetActive(false);
    CheckCell(UIRect::Of(cell));
    m_CellSize = UIRect::Of(cell).Size();
    poolsObj.push_back(&cell);

    scroll->valueChanged.Add(this, &GridListBox::ScrollRectListener);
}

SceneObject& GridListBox::AddCell() {
    SceneObject& cell = m_Blank->Clone(&Content()->Owner());
    CheckCell(UIRect::Of(cell));
    // A first cell that is the template itself is not counted.
    ++allCount;
    return cell;
}

void GridListBox::CheckCell(UIRect& cell) const {
    // The pivot is the centre because CellInfo::pos holds the cell's centre.
    cell.SetPivot({0.5f, 0.5f});
    CheckAnchors(cell);
    cell.SetAnchoredPosition({});
}

// Anchors at the top left corner stay. Any others stretch along the edge at which the list starts. The size stays.
void GridListBox::CheckAnchors(UIRect& rect) const {
    constexpr Vector2 Corner{0, 1};
    if (rect.AnchorMin() == Corner && rect.AnchorMax() == Corner) return;

    // Moving the anchors changes the size of the rectangle, so it is read before and restored
    // after.
    const Vector2 size = rect.Size();
    if (IsVertical()) rect.SetAnchors(Corner, {1, 1});
    else rect.SetAnchors({0, 0}, Corner);
    for (Axis axis : BothAxes) rect.SetSizeWithCurrentAnchors(axis, Along(size, axis));
}

void GridListBox::UpdateSize() { m_PlaneSize = UIRect::Of(Owner()).Size(); }

// The cells follow in the next update, since a layout may be running.
void GridListBox::OnRectChanged() {
    if (!Content()) return;

    UpdateSize();
    // m_MaxCount is -1 until the first ShowList, and until then there is nothing to size.
    if (m_MaxCount >= 0) SizeContent();
    // An empty jump only makes the next Update run UpdateCheck. One that is already waiting does
    // the same.
    if (m_vJumps.empty()) m_vJumps.emplace_back();
}

void GridListBox::SizeContent() {
    const Axis axis = IsVertical() ? Axis::Vertical : Axis::Horizontal;
    // Ten cells at 3 a line make 4 lines. With a cell height of 100 and a spacing of 10 the
    // content is 440 high, or as high as the viewport if that is more.
    const float lines = std::ceil(static_cast<float>(m_MaxCount) / static_cast<float>(m_Row));
    // The size delta equals the size along the scroll axis, because the anchors set in Init do not
    // stretch that way.
    Vector2 size = Content()->SizeDelta();
    Along(size, axis) = std::max((Along(m_CellSize, axis) + m_Spacing) * lines, Along(m_PlaneSize, axis));
    Content()->SetSizeDelta(size);
}

void GridListBox::DisposeAll() {
    // Only the callbacks go; records and objects stay as they are.
    m_FuncCallBackFunc = nullptr;
    m_FuncOnClickCallBack = nullptr;
}

void GridListBox::OnPooled() {
    // Pending jumps and slides are dropped without calling back.
    m_vJumps.clear();
    m_vSlideEnds.clear();
    DropOutside(*this, m_FuncCallBackFunc, m_FuncOnClickCallBack, m_FuncOnButtonClickCallBack);
    // A fill callback that is still set after DropOutside keeps its list.
    if (m_FuncCallBackFunc) return;

    m_IsClearList = true; // or cells that the last user has hidden would stay so
    ShowList(0);
    m_IsClearList = false;
}

// ---- Geometry

Vector3 GridListBox::CellPosition(int index) const {
    const auto line = static_cast<float>(index / m_Row), column = static_cast<float>(index % m_Row);
    return {m_CellSize.x / 2 + (IsVertical() ? column : line) * (m_CellSize.x + m_Spacing),
        -(m_CellSize.y / 2 + (IsVertical() ? line : column) * (m_CellSize.y + m_Spacing)), 0};
}

bool GridListBox::IsBefore(float coordinate) const {
    const Vector2 scroll = Content() ? Content()->AnchoredPosition() : Vector2();
    // The limit is a whole cell from the centre, which leaves half a cell of margin. With a height
    // of 80, a centre at -130 counts as before the view once the scroll passes 210, 40 after its
    // lower edge has left.
    return IsVertical() ? scroll.y + coordinate > m_CellSize.y : scroll.x + coordinate < -m_CellSize.x;
}

bool GridListBox::IsBehind(float coordinate) const {
    const Vector2 scroll = Content() ? Content()->AnchoredPosition() : Vector2();
    // Uses the cell's near edge, without a margin. In an unscrolled view 600 high, a cell 80 high
    // with its centre at -630 has its top at -590 and is in view; at -650 the top is at -610 and
    // it is not.
    return IsVertical() ? scroll.y + coordinate + m_CellSize.y / 2 < -m_PlaneSize.y
                        : scroll.x + coordinate - m_CellSize.x / 2 > m_PlaneSize.x;
}

std::pair<int, int> GridListBox::CellsInView() const {
    // Binary search works because coordinates never turn back as the index rises, which ShowList
    // ensures by its check of row and spacing. An empty list gives 0 and 0.
    const auto first =
        std::ranges::partition_point(m_CellInfos, [this](const CellInfo& cell) { return IsBefore(Coordinate(cell)); });
    const auto end = std::partition_point(
        first, m_CellInfos.end(), [this](const CellInfo& cell) { return !IsBehind(Coordinate(cell)); });
    return {static_cast<int>(first - m_CellInfos.begin()), static_cast<int>(end - m_CellInfos.begin())};
}

int GridListBox::GetIndexByPosition(const Vector3& position) const {
    // The distance is squared, so the position has to match a centre to within 0.00001.
    const auto found = std::ranges::find_if(
        m_CellInfos, [&](const CellInfo& cell) { return SquaredLength(cell.pos - position) < 1e-10f; });
    return found == m_CellInfos.end() ? -1 : static_cast<int>(found - m_CellInfos.begin());
}

// ---- Cell objects

void GridListBox::ShowAndSetCell(int index) {
    if (!HasCell(index) || !Content()) return;

    Ref<SceneObject> cell = m_CellInfos[index].obj;
    // Pool entries whose object has been destroyed are skipped. A new object is cloned only when
    // the pool has none left.
    while (!cell && !poolsObj.empty()) {
        cell = poolsObj.back();
        poolsObj.pop_back();
    }
    if (!cell && !m_Blank) return;
    if (!cell) cell = &AddCell();

    // StartSlide also shows cells beyond the view. Widening the range lets UpdateCheck and
    // ShowList find and return them later.
    m_ShownBegin = std::min(m_ShownBegin, index);
    m_ShownEnd = std::max(m_ShownEnd, index + 1);
    m_CellInfos[index].obj = cell;
    if (cell->Parent() != &Content()->Owner()) cell->SetParent(&Content()->Owner(), false);
    // Func reads the index back from this name, so a cell must not be renamed while it is shown.
    cell->SetName(std::to_string(index));
    cell->GetTransform().SetLocalScale(Vector3::One);
    cell->GetTransform().SetLocalPosition(m_CellInfos[index].pos);
    cell->SetActive(true);
}

void GridListBox::ReturnCell(int index) {
    SceneObject* cell = std::exchange(m_CellInfos[index].obj, nullptr).Get();
    if (!cell) return;

    poolsObj.push_back(cell);
    EventSystem::DropPresses(*cell);
    if (auto* tween = cell->Get<ScaleTween>()) tween->Stop(); // or it would go on for the object's next cell
    cell->SetActive(false);
}

void GridListBox::Func(const CellCallback& callback, SceneObject* cell, bool) {
    const CellCallback call = callback; // the call may replace the original
    // A cell named 7 is reported as 8. A null cell or a name that is not a number makes no call.
    if (const auto index = cell ? ParseNumber<int>(cell->Name()) : std::nullopt) call(cell, *index + 1);
}

static void PlayCellEntry(SceneObject* cell, int order) {
    auto* tween = cell ? cell->Get<ScaleTween>() : nullptr;
    if (!tween) return;

    tween->EnablePlay();
    tween->Stop();
    tween->index = order;
    tween->DelayTime = 0.15f;
    tween->Play();
}

void GridListBox::ShowList(int count) {
    if (!Content()) return;

    const Axis axis = IsVertical() ? Axis::Vertical : Axis::Horizontal;
    // CellPosition divides by m_Row, and the search in CellsInView needs lines that advance. The
    // negated comparison also rejects a length that is not a number.
    if (m_Row < 1 || !std::isfinite(m_Spacing) || !(Along(m_CellSize, axis) + m_Spacing > 0))
        return Logger::Error("the grid '" + Name() + "' needs at least one cell in a line, and lines with a length");

    // Size the content, and scroll back if the count has changed.
    count = std::max(count, 0);
    Vector2 position = Content()->AnchoredPosition();
    if (Assign(m_MaxCount, count)) Along(position, axis) = 0;
    SizeContent();
    Content()->SetAnchoredPosition(position);

    // Drop the records that are not carried over, and lay out the others.
    const int kept = m_IsClearList ? 0 : std::min(count, static_cast<int>(m_CellInfos.size()));
    // Objects must be returned before their records go, or they would stay visible with no record
    // to reach them. If 5 to 11 are shown and the count drops to 8, cells 8 to 11 are returned
    // here.
    for (int i = std::max(kept, m_ShownBegin); i < m_ShownEnd && HasCell(i); ++i) ReturnCell(i);
    // Shrinking before growing makes each record past `kept` a fresh one, with needHide cleared.
    m_CellInfos.resize(kept);
    m_CellInfos.resize(count);
    for (int i = 0; i < count; ++i) m_CellInfos[i].pos = CellPosition(i);
    m_vSlides.clear();

    const auto [first, end] = CellsInView();
    for (int i = m_ShownBegin; i < m_ShownEnd && HasCell(i); ++i)
        if (i < first || i >= end) ReturnCell(i);
    m_ShownBegin = first;
    m_ShownEnd = end;

    const Ref<GridListBox> self = this;
    // Starting a new epoch ends any ShowList or UpdateCheck loop that is still running further up
    // the call stack.
    const Epoch::Mark layout = m_Layout.Next();
    for (int i = first; self && layout && i < end; ++i) {
        ShowAndSetCell(i);
        if (!self || !HasCell(i)) return;
        // The order counts from the first visible cell, so a list scrolled to cell 30 also starts
        // at 0.
        PlayCellEntry(m_CellInfos[i].obj.Get(), i - first);
        Func(m_FuncCallBackFunc, m_CellInfos[i].obj.Get());
    }
}

void GridListBox::ScrollRectListener(const Vector2&) {
    // Update runs UpdateCheck for a pending jump anyway. During a slide, recycling here could take
    // objects that are moving in from beyond the view.
    if (!IsMoving()) UpdateCheck();
}

// Objects go back to the pool before any is taken, so that scrolling in either direction reuses them.
void GridListBox::UpdateCheck() {
    const auto [first, end] = CellsInView();
    for (int i = m_ShownBegin; i < m_ShownEnd && HasCell(i); ++i)
        if (i < first || i >= end || m_CellInfos[i].needHide) ReturnCell(i);
    m_ShownBegin = first;
    m_ShownEnd = end;

    const Ref<GridListBox> self = this;
    // Only ShowList resizes the records, and it starts a new epoch, so a valid mark also means
    // that `i` is in range.
    const Epoch::Mark layout = m_Layout.Now();
    for (int i = first; self && layout && i < end; ++i) {
        // A cell that kept its object is not filled again; UpdateList does that.
        if (m_CellInfos[i].obj || m_CellInfos[i].needHide) continue;

        ShowAndSetCell(i);
        if (self && HasCell(i)) Func(m_FuncCallBackFunc, m_CellInfos[i].obj.Get());
    }
}

void GridListBox::UpdateList() {
    const Ref<GridListBox> self = this;
    for (int i = m_ShownBegin; self && i < m_ShownEnd; ++i) UpdateCell(i + 1);
}

void GridListBox::UpdateCell(int oneBasedIndex) {
    if (oneBasedIndex < 1 || !HasCell(oneBasedIndex - 1)) return;

    const CellInfo& cell = m_CellInfos[oneBasedIndex - 1];
    // The shown range can include cells beyond the view that StartSlide brought in. They are left
    // alone.
    if (!IsOutRange(Coordinate(cell))) Func(m_FuncCallBackFunc, cell.obj.Get());
}

// ---- Jumps and slides

void GridListBox::ScrollToCell(int index, const Callback<>& callback) { StartJump(index, {callback, std::nullopt}); }
void GridListBox::SortMove(int start, const Callback<>& callback) { StartJump(start, {callback, start}); }

void GridListBox::StartJump(int index, const Jump& jump) {
    if (!HasCell(index) || !Content() || !IsOutRange(Coordinate(m_CellInfos[index]))) return EndJump(jump);

    // Only an elastic view would come back from beyond the end of its content.
    const Axis axis = IsVertical() ? Axis::Vertical : Axis::Horizontal;
    float scroll = std::abs(Coordinate(m_CellInfos[index]));
    // Content 1320 long in a view of 600 can scroll by 720 at most.
    if (m_ScrollRect->movementType >= MovementType::Clamped)
        scroll = std::min(scroll, Along(Content()->Size() - m_PlaneSize, axis));

    Vector2 position = Content()->AnchoredPosition();
    // Scrolling on moves vertical content up, to a positive y, and horizontal content left, to a
    // negative x.
    Along(position, axis) = IsVertical() ? scroll : -scroll;
    Content()->SetAnchoredPosition(position);
    // Finished in the next Update, after UpdateCheck has given objects to the cells at the new
    // place.
    m_vJumps.push_back(jump);
}

void GridListBox::EndJump(const Jump& jump) {
    if (jump.sortStart) StartSlide(*jump.sortStart, jump.callback);
    else jump.callback();
}

void GridListBox::StartSlide(int start, const Callback<>& callback) {
    constexpr size_t MaxSlides = 25;
    const Ref<GridListBox> self = this;

    // Replaces a running slide. Its callbacks stay in m_vSlideEnds and run when the slides next
    // end.
    m_vSlides.clear();
    for (int i = start; HasCell(i) && m_vSlides.size() < MaxSlides; ++i) {
        if (m_CellInfos[i].needHide) continue;

        const bool isNew = !m_CellInfos[i].obj;
        // Cells beyond the view need an object too, so that they can slide in.
        if (isNew) ShowAndSetCell(i);
        if (self && isNew && HasCell(i)) Func(m_FuncCallBackFunc, m_CellInfos[i].obj.Get());
        if (!self) return;

        // Slots are counted by cells collected, not by index, which closes the gaps. From start 4
        // with 4 and 6 hidden, cell 5 goes to slot 4 and cell 7 to slot 5.
        const Vector3 slot = CellPosition(start + static_cast<int>(m_vSlides.size()));
        if (SceneObject* cell = HasCell(i) ? m_CellInfos[i].obj.Get() : nullptr)
            m_vSlides.push_back({i, cell, cell->GetTransform().LocalPosition(), slot});
    }

    m_fSlideTime = 0;
    if (m_vSlides.empty()) callback();
    else m_vSlideEnds.push_back(callback);
}

void GridListBox::StepSlide() {
    constexpr float Duration = 0.8f;
    // Capped at the duration, so the last step lands exactly on the target.
    m_fSlideTime = std::min(m_fSlideTime + theClock.deltaTime, Duration);
    const float progress = VeskQuad.EaseOut(m_fSlideTime, 0, 1, Duration);
    // An object that has been returned or given to another record is no longer moved. ShowList
    // clears the slides, so the stored indices stay in range.
    for (const Slide& slide : m_vSlides)
        if (slide.obj && slide.obj == m_CellInfos[slide.index].obj)
            slide.obj->GetTransform().SetLocalPosition(Lerp(slide.from, slide.to, progress));
    if (m_fSlideTime < Duration) return;

    m_vSlides.clear();
    // The list is emptied before the calls, so a callback can start another slide. The loop
    // touches only the temporary, even if a callback destroys the grid.
    for (const Callback<>& callback : std::exchange(m_vSlideEnds, {})) callback();
}

void GridListBox::Update() {
    const Ref<GridListBox> self = this;
    if (!m_vSlideEnds.empty()) StepSlide();
    if (!self || m_vJumps.empty()) return;

    // Taken out first, so a jump started by one of the callbacks waits for the next update.
    const std::vector<Jump> jumps = std::exchange(m_vJumps, {});
    // Runs before the jumps end, so their callbacks find objects in the cells now in view.
    UpdateCheck();
    for (const Jump& jump : jumps)
        if (self) EndJump(jump);
}

}
