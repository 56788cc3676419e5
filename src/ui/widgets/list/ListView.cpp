/*
 * Shows a long list through a small pool of reused items. SetNumItems leads to Relayout, which
 * sizes the pool and the content, and to RefreshList, which requests a refill; before RebuildList
 * has set m_HasInit, the count is only stored. UpdatePosition then turns the first visible line
 * into a window of virtual indices, AssignItems spreads the pool over it, and ShowItems fills the
 * items or queues them for CoroutinesRefreshList. Listeners run in the middle of this and may
 * resize or destroy the list, so loops go by pool position and recheck a Ref to the list.
 */
#include "ui/widgets/list/ListView.h"

#include "core/Logger.h"
#include "engine/base/Assign.h"
#include "engine/base/Scoped.h"
#include "engine/ui/events/EventSystem.h"
#include "framework/instance/PooledPart.h"
#include "ui/widgets/list/GuideContainers.h"
#include "ui/widgets/list/ItemTemplates.h"

#include <cmath>

namespace morvane {

REGISTER(ListView)

constexpr int MaxPool = 10000; // keeps a tiny authored cell from cloning without end
constexpr Vector2 TopLeft{0, 1};

void ListView::ItemInfo::Forget() {
    virtualIndex = actualIndex = Unassigned;
    active = renderable = false;
}

void ListView::ItemInfo::UpdateActive(bool bOutsideUnActive) {
    constexpr Vector2 Parking{10000, 10000};
    if (!transform) return;

    // A spare item that gets deactivated keeps its last position. The position is set before the
    // activation, so that an item wakes in its place.
    if (active || !bOutsideUnActive) transform->SetAnchoredPosition(active ? position : Parking);
    transform->Owner().SetActive(active || !bOutsideUnActive);
}

ListView::ListView() {
    horizontal = false;
    for (Axis axis : BothAxes) SetScrollBarVisibility(axis, ScrollBarVisibility::Permanent);
}

void ListView::motionType(MotionType value) {
    m_MotionType = value;
    horizontal = ScrollAxis() == Axis::Horizontal;
    vertical = !horizontal;
}

void ListView::Log(std::string_view text) { Logger::Info(text); }

// ---- Life cycle

void ListView::Awake() {
    motionType(m_MotionType);
    if (!(decelerationRate >= 0 && decelerationRate < 1)) decelerationRate = 0; // any other rate never comes to rest
    if (!std::isfinite(elasticity)) elasticity = 0;
}

void ListView::OnPooled() {
    DropOutside(*this, onItemRender, onItemInit, OnInitCompletdAction);
    autoScrollState = {};
    velocity = {};
    if (m_HasInit && Content()) SetContentAnchoredPosition(PositionAt(0));
}

void ListView::OnEnable() {
    // A viewport equal to the list's own rect means that none is set, and a child named Viewport
    // then takes the role.
    if (SceneObject* child = &Viewport() == &GetRect() ? Owner().Find("Viewport") : nullptr)
        SetViewport(child->Get<UIRect>());
    Base::OnEnable();
    CheckCoroutinesRefreshList();
}

void ListView::OnDisable() {
    Base::OnDisable();
    autoScrollState.Callback = nullptr; // it would come in the next opening
}

// Hiding the list ends its routine, so the rebuild stays pending until the routine has done it.
void ListView::LayoutComplete() {
    const Vector2 size = Viewport().Size();
    if (m_bWantsRebuild && !m_Rebuilding && IsActive() && size.x > 0 && size.y > 0)
        m_Rebuilding = StartRoutine(RebuildList());
}

void ListView::ResetList() {
    m_bWantsRebuild = true;
    LayoutComplete();
}

Routine ListView::RebuildList() {
    if (!m_HasInit || !m_Prefab) co_await NextFrame();
    co_await EndOfFrame();
    if (!Content()) co_return;

    // Both marks are cleared before the work, so that a ResetList from a listener during
    // SetNumItems can start another routine.
    m_Rebuilding = nullptr;
    m_bWantsRebuild = false;
    Content()->SetAnchors(TopLeft, TopLeft);
    Content()->SetPivot(TopLeft);
    SetPrefab(m_Prefab.Get());

    // A jump that was asked for before the first pool could not know its target yet.
    const Ref<ListView> self = this;
    const AutoScrollState early = m_HasInit ? AutoScrollState() : std::exchange(autoScrollState, {});
    m_HasInit = true;
    SetNumItems(m_NumItems);
    // A listener may have destroyed the list or started a jump of its own, which then wins over
    // the early one.
    if (!self || autoScrollState.Enable) co_return;

    if (early.Enable) ScrollTo(early.Index, early.Duration, early.Offset, early.Callback);
    else if (early.Normalized) PlaceAt(ScrollAxis(), *early.Normalized);
}

// ---- The pool

void ListView::SetPrefab(UIRect* prefab) {
    const bool isUsable = prefab && (!Content() || IsUsableTemplate(&prefab->Owner(), Content()->Owner()));
    m_Prefab = isUsable ? prefab : nullptr;
    // The queue holds positions in the pool, so it must be emptied together with the pool.
    m_vCoroutineItems.clear();
    for (const ItemInfo& item : std::exchange(m_VirtualItems, {}))
        if (item.transform) DestroyLater(&item.transform->Owner());
    if (!m_Prefab) return;

    if (itemSize == Vector2()) itemSize = prefab->Size();
    HideTemplate(prefab->Owner());
}

UIRect* ListView::CreateItem() {
    if (!m_Prefab || !Content()) return nullptr;

    UIRect& item = UIRect::Of(CloneItem(m_Prefab->Owner(), Content()->Owner()));
    item.SetLocalScale(Vector3::One);
    item.SetSizeDelta(itemSize);
    return &item;
}

void ListView::FillPool() {
    // A loop repeats its entries to fill the view, so it needs the full pool even for a few of
    // them. The pool only grows here; items beyond the count stay as spares.
    const auto wanted = static_cast<size_t>(m_Loop ? m_MaxInit : std::min<int64_t>(m_NumItems, m_MaxInit));
    while (m_VirtualItems.size() < wanted) {
        UIRect* rect = CreateItem();
        if (!rect) return;

        // With these anchors and a central pivot, the anchored position is the item's centre
        // measured from the content's top left corner, as ItemCenter gives it.
        rect->SetAnchors(TopLeft, TopLeft);
        rect->SetPivot({0.5f, 0.5f});
        rect->SetLocalPosition({});

        ItemInfo& item = m_VirtualItems.emplace_back();
        item.transform = rect;
        item.serialized = &rect->Owner().GetOrAdd<UISerialized>();
    }
}

// Sizes the pool and the content for the count and the view. Returns false if the list cannot show anything yet.
bool ListView::Relayout() {
    m_LaidOutSize = Viewport().Size();
    if (!m_HasInit || !Content() || !m_Prefab) return false;

    // Zero, or a negative count that auto fit stored in the unsigned field and this cast restores,
    // means that no item fits across the view.
    const auto fixed = static_cast<int>(GetFixedCount());
    if (fixed <= 0) {
        m_bUpdateList = Pending::Refill; // hides the items of a view that has become too narrow
        return false;
    }
    UdateFit();

    const Vector2 cell = itemSize + space;
    if (!std::isfinite(cell.x) || !std::isfinite(cell.y) || GetCellSize(-1) <= 0) {
        Logger::Error("the items of the list '" + Name() + "' have no usable size");
        return false;
    }

    // One line more than the view's length holds, because a scrolled view can cut a line at both
    // ends. With 3 items per line and 4 lines in view, this gives 15 items. MaxPool also limits a
    // larger m_nInitMaxCount.
    const int64_t needed = int64_t{fixed} * (Geometry().LinesInView() + 1);
    m_MaxInit = static_cast<int>(std::min<int64_t>(std::max<int64_t>(needed, m_nInitMaxCount), MaxPool));
    FillPool();

    // A loop keeps the lines that it has grown, or each change of the count would drop its jump.
    const int lines = SaturatedCount(std::ceil(static_cast<double>(m_NumItems) / fixed));
    m_TotalLine = m_Loop && lines > 0 ? std::max(m_TotalLine, lines) : lines;
    UpdateContent(fixed);
    UpdateLoopContentSize();
    return true;
}

void ListView::InitAndShow(uint32_t count, const Callback<int, UISerialized*>& render) {
    // The listener is replaced before the count is set, because SetNumItems may fill items within
    // the call.
    onItemRender.Clear();
    onItemRender.Add(render);
    SetNumItems(count);
}

void ListView::SetNumItems(uint32_t num) {
    m_NumItems = num;
    if (Relayout()) RefreshList();
}

void ListView::SetLoop(bool isLoop) {
    m_Loop = isLoop;
    // A loop wants more items than a short list has made so far.
    if (isLoop) FillPool();
    RefreshList();
}

void ListView::RefreshList() {
    m_bTriggerEnterScale = true;
    m_IsInited = false;
    m_bUpdateList = Pending::Refill;
    // The first refresh runs at once. Later ones leave the request in m_bUpdateList for the next
    // UpdatePosition, so several in a row cost one refill.
    if (std::exchange(m_bFirstUpdate, false)) UpdatePosition(true);
}

Routine ListView::InnerRefreshList() {
    co_await EndOfFrame();
    RefreshList();
}

// ---- Recycling

// Visits the pool by position, as the visit may change it. Returns false if the list has been destroyed.
template<class Visit> bool ListView::EachItem(Visit visit) {
    const Ref<ListView> self = this;
    for (size_t i = 0; self && i < m_VirtualItems.size(); ++i) visit(i);
    return static_cast<bool>(self);
}

void ListView::UpdatePosition(bool forceRender) {
    if (m_bRendering || !Content()) {
        // A call from a listener is only noted, since it would reassign the pool under the running
        // loop. The enumerators of Pending are ordered by strength, so max never lets a reposition
        // replace a refill.
        m_bUpdateList = std::max(m_bUpdateList, forceRender ? Pending::Refill : Pending::Reposition);
        return;
    }

    // The request is taken before the work starts, so that one made by a listener during it
    // survives for the next pass.
    forceRender |= std::exchange(m_bUpdateList, Pending::None) == Pending::Refill;
    const int line = GetLoopIndex(0);
    if (line == m_CurLine && !forceRender) return;

    const int fixed = std::max(0, static_cast<int>(GetFixedCount()));
    m_CurLine = line;
    m_StartIdx = SaturatedCount(static_cast<double>(fixed) * line);
    m_EndIdx = m_StartIdx + (fixed > 0 ? m_MaxInit : 0);
    if (!m_Loop || m_NumItems == 0)
        m_EndIdx = static_cast<int>(std::min<int64_t>(m_EndIdx, m_Loop ? m_StartIdx : int64_t{m_NumItems}));
    AssignItems(fixed, forceRender);

    const bool playsEffects = std::exchange(m_bTriggerEnterScale, false);
    const bool isAlive = ShowItems(playsEffects);
    // An inactive list leaves its queue for CheckCoroutinesRefreshList, and CompleteRefresh does
    // nothing while the queue holds items. With an empty queue, the refresh completes even when
    // inactive.
    if (isAlive && (!IsActiveAndEnabled() || CoroutinesRefreshList(playsEffects))) CompleteRefresh();
}

// Activates the items of the window, and fills the new ones or queues them. Returns false if the list is destroyed.
bool ListView::ShowItems(bool playsEffects) {
    const Ref<ListView> self = this;
    const Scoped rendering(m_bRendering, true);
    return EachItem([&](size_t i) {
        m_VirtualItems[i].UpdateActive(m_OutsideUnActive);
        // Activating an item can run code that destroys the list or replaces the pool, so both are
        // checked again. Taking the renderable flag ensures that each assignment is filled once.
        if (!self || i >= m_VirtualItems.size() || !std::exchange(m_VirtualItems[i].renderable, false)) return;
        if (!m_bCoroutinesRefresh) return RenderItem(i, playsEffects, static_cast<int>(i));

        ItemInfo& item = m_VirtualItems[i];
        // An item that is reused while it waits is not queued twice; it is filled with whatever
        // index it has when its turn comes.
        if (!std::exchange(item.isQueued, true)) m_vCoroutineItems.push_back(i);
        if (item.serialized) onItemInit.Raise(item.actualIndex, item.serialized.Get());
    });
}

// Gives each index of the window an item. Items that have one keep it; the others are reused in pool order.
void ListView::AssignItems(int fixed, bool forceRender) {
    // If the window moves from [0, 6) to [3, 9), the items of 3 to 5 stay untouched, and those of
    // 0 to 2 take over 6 to 8. Only items that are new to the window, or all of them in a forced
    // refresh, are placed and filled.
    constexpr size_t Empty = -1;
    m_vSlots.assign(static_cast<size_t>(std::max(0, m_EndIdx - m_StartIdx)), Empty);
    m_vFree.clear();

    for (size_t i = 0; i < m_VirtualItems.size(); ++i) {
        ItemInfo& item = m_VirtualItems[i];
        if (item.virtualIndex >= m_StartIdx && item.virtualIndex < m_EndIdx) {
            m_vSlots[item.virtualIndex - m_StartIdx] = i;
            item.renderable = forceRender;
            continue;
        }

        // A spare item that misses a refresh must not scroll back in with its old contents.
        m_vFree.push_back(i);
        if (forceRender) item.Forget();
        else if (item.virtualIndex >= m_EndIdx) item.active = false;
    }

    const ListGeometry geometry = Geometry();
    size_t nextFree = 0;
    for (int index = m_StartIdx; index < m_EndIdx; ++index) {
        size_t slot = m_vSlots[index - m_StartIdx];
        // The pool can be smaller than the window when items could not be made. Later indices may
        // still have an item of their own, so the loop goes on.
        if (slot == Empty && nextFree == m_vFree.size()) continue;
        if (slot == Empty) {
            slot = m_vFree[nextFree++];
            m_VirtualItems[slot].renderable = true;
            // The item now stands for another entry, which must not receive a press that began on
            // the old one.
            if (const UIRect* reused = m_VirtualItems[slot].transform.Get()) EventSystem::DropPresses(reused->Owner());
        }

        ItemInfo& item = m_VirtualItems[slot];
        item.active = true;
        if (item.renderable) Place(item, index, fixed, geometry);
    }
}

void ListView::Place(ItemInfo& item, int virtualIndex, int fixed, const ListGeometry& geometry) {
    const int column = WrapIndex(virtualIndex, fixed);
    item.virtualIndex = virtualIndex;
    item.actualIndex = WrapIndex(virtualIndex, m_NumItems);
    const Vector2 center = geometry.ItemCenter((virtualIndex - column) / fixed, column);
    item.position = center + GetItemOffset(item.actualIndex);

    const int64_t number = startCorner == Corner::Lower ? int64_t{m_NumItems} - item.actualIndex : item.actualIndex;
    if (item.transform) item.transform->SetName(std::to_string(number));
}

void ListView::RenderItem(size_t item, bool playsEffect, int order) {
    if (playsEffect) PlayEntryEffect(item, order);

    const ItemInfo& info = m_VirtualItems[item];
    // A queued item may hold an index that a smaller count no longer covers, for example when the
    // count fell while the list was hidden.
    if (info.serialized && info.actualIndex < int64_t{m_NumItems}) RaiseRender(item, info.actualIndex);
}

// Marks the item meanwhile, so that a listener that refreshes its own entry does not recurse.
void ListView::RaiseRender(size_t item, int index) {
    const Ref<ListView> self = this;
    UISerialized& serialized = *m_VirtualItems[item].serialized;
    // The listener learns the item's index before the render listeners run, as they may already
    // depend on it.
    AddressItem(this, serialized.Owner());
    m_VirtualItems[item].isFilling = true;
    onItemRender.Raise(index, &serialized);
    if (self && item < m_VirtualItems.size()) m_VirtualItems[item].isFilling = false;
}

void ListView::CheckCoroutinesRefreshList() {
    if (m_vCoroutineItems.empty() || m_bRendering || !IsActiveAndEnabled()) return;
    if (CoroutinesRefreshList(m_bTriggerEnterScale)) CompleteRefresh();
}

// Fills the queued items. Returns false if a listener has destroyed the list.
bool ListView::CoroutinesRefreshList(bool playsEffects) {
    const Ref<ListView> self = this;
    const Scoped rendering(m_bRendering, true);
    // The size is read anew each time, because a listener that changes the prefab empties the
    // queue and so ends the loop.
    for (size_t next = 0; next < m_vCoroutineItems.size(); ++next) {
        const size_t item = m_vCoroutineItems[next];
        m_VirtualItems[item].isQueued = false;
        if (m_VirtualItems[item].actualIndex != Unassigned) RenderItem(item, playsEffects, static_cast<int>(next));
        if (!self) return false;
    }

    m_vCoroutineItems.clear();
    return true;
}

// A refresh without items is complete too. One that a listener has asked for meanwhile is not.
void ListView::CompleteRefresh() {
    if (m_IsInited || !m_HasInit || !m_vCoroutineItems.empty() || m_bUpdateList == Pending::Refill) return;

    // Set before the call, so that the callback sees a loaded list and a refresh that it requests
    // is not marked as complete. The callback is copied because it may replace itself or destroy
    // the list.
    m_IsInited = true;
    const Callback<> completed = OnInitCompletdAction;
    completed();
}

// ---- Single items

void ListView::InitItem() {
    (void)EachItem([this](size_t i) {
        if (UISerialized* item = m_VirtualItems[i].serialized.Get()) onItemInit.Raise(static_cast<int>(i), item);
    });
}

template<class Matches> void ListView::RefreshItems(Matches matches, int ItemInfo::*index) {
    (void)EachItem([&](size_t i) {
        ItemInfo& item = m_VirtualItems[i];
        // The member pointer selects both the index that is compared and the one that the event
        // carries. Unassigned items fail the count check.
        if (item.actualIndex >= int64_t{m_NumItems} || !item.serialized || !matches(item.*index)) return;
        // These items are about to be filled or are being filled, so another event would be a
        // duplicate or a recursion.
        if (item.renderable || item.isFilling) return;

        if (m_OutsideUnActive && !item.active) item.Forget(); // it is filled when it comes back
        else RaiseRender(i, item.*index);
    });
}

void ListView::RefreshIndex(int dataIndex) {
    RefreshItems([=](int index) { return index == dataIndex; }, &ItemInfo::actualIndex);
}

void ListView::RefreshIndexByVirtualIndex(int virtualIndex) {
    if (virtualIndex >= 0) RefreshItems([=](int index) { return index == virtualIndex; }, &ItemInfo::virtualIndex);
}

void ListView::RefreshBehindIndex(int dataIndex) {
    RefreshItems([=](int index) { return index >= dataIndex; }, &ItemInfo::actualIndex);
}

// A loop's virtual indices shift as it grows, so there an entry is also found by its data index.
const ListView::ItemInfo* ListView::FindShown(int index) const {
    auto find = [this](int wanted, int ItemInfo::*member) -> const ItemInfo* {
        // Spare items keep their old indices, so the window decides whether a match is really
        // shown.
        for (const ItemInfo& item : m_VirtualItems)
            if (item.*member == wanted && item.virtualIndex >= m_StartIdx && item.virtualIndex < m_EndIdx) return &item;
        return nullptr;
    };
    const ItemInfo* item = find(index, &ItemInfo::virtualIndex);
    return item || !m_Loop ? item : find(WrapIndex(index, m_NumItems), &ItemInfo::actualIndex);
}

Transform* ListView::GetItemByIndex(int index) {
    if (index < 0 || (!m_Loop && index >= int64_t{m_NumItems})) return nullptr;
    if (!m_HasInit) ScrollTo(index, 0, 0);
    if (m_VirtualItems.empty()) return nullptr;

    if (const ItemInfo* shown = FindShown(index)) return shown->transform.Get();

    const Ref<ListView> self = this;
    ScrollTo(index, 0, 0);
    // The frame pass runs here instead of at its usual time, so that the jump gives the entry an
    // item before the method returns. Listeners may destroy the list in either step, hence the two
    // checks of self.
    LateUpdate();
    if (self) RefreshIndex(index);
    const ItemInfo* shown = self ? FindShown(index) : nullptr;
    return shown ? shown->transform.Get() : nullptr;
}

int ListView::GetIndexByItem(const SceneObject* item) const {
    for (const ItemInfo& info : m_VirtualItems)
        if (info.transform && &info.transform->Owner() == item)
            return info.actualIndex == Unassigned ? -1 : info.actualIndex;
    return -1;
}

UISerialized* ListView::GetItem(int dataIndex) const {
    const auto found = std::ranges::find(m_VirtualItems, dataIndex, &ItemInfo::actualIndex);
    // Spare items count as well. Unassigned is refused because it would match any item without an
    // entry.
    return found == m_VirtualItems.end() || dataIndex == Unassigned ? nullptr : found->serialized.Get();
}

int ListView::GetCurIndex() const {
    // Starting at -1 lowers a whole mean by one more: items 4 to 8 give (30 - 1) / 5 - 1 = 4, and
    // items 4 to 7 give (22 - 1) / 4 - 1 = 4.
    int64_t count = 0, sum = -1;
    for (const ItemInfo& item : m_VirtualItems)
        if (item.active) {
            ++count;
            sum += item.virtualIndex;
        }
    return count == 0 ? 0 : static_cast<int>(sum / count - 1);
}

int ListView::GetCurIndexByContentPos() const {
    // Item size and space lose their fractions separately, so 100.6 and 10.5 make a cell of 110.
    // Unlike in GetLoopIndex, the start margin is not subtracted and auto spacing is left out.
    const double cell = std::trunc(Along(itemSize, ScrollAxis())) + std::trunc(Along(space, ScrollAxis()));
    if (!Content() || cell == 0) return 0;
    return SaturatedCount(std::trunc(horizontal ? std::abs(Scroll()) : Scroll()) / cell);
}

// ---- Layout

ListGeometry ListView::Geometry() const {
    // The values follow the order of ListGeometry's fields. The space includes m_AutoSpace, so
    // results change once GetFixedCount or UdateFit has run.
    return {ScrollAxis(), m_Loop, itemSize, space + m_AutoSpace, Viewport().Size(), margin};
}

Rect ListView::GetBounds() const {
    return Content() ? Viewport().BoxAround(*Content(), Content()->LocalRect(), false) : Rect();
}

uint32_t ListView::GetFixedCount() {
    if (!m_bAutoFit) return fixedCount;

    const Axis across = Across(ScrollAxis());
    // Reset first, because Geometry adds it to the cell and the last result would otherwise
    // distort this one.
    Along(m_AutoSpace, across) = 0;
    const float available = Geometry().Available(across), cell = Geometry().Cell(across);
    const int count = cell > 0 ? SaturatedCount(std::floor(available / cell)) : 0;
    // With 340 available and a cell of 100, 3 items fit and leave 40; half of that over 2 gaps
    // adds 10 to each. A single item has no gap to widen.
    if (count >= 2)
        Along(m_AutoSpace, across) = (available - cell * static_cast<float>(count)) / 2 / static_cast<float>(count - 1);

    if (Assign(fixedCount, static_cast<uint32_t>(count))) UdateFit();
    return fixedCount;
}

void ListView::UdateFit() {
    Along(m_AutoSpace, ScrollAxis()) = 0;
    if (m_NumItems < 2 || !m_bAutoFit || fixedCount == 0) return;

    // The integer division gives the number of lines less one: 9 entries at 2 per line make 5
    // lines and 4 gaps. With 700 available and a cell of 100, 300 are spare, and each gap grows by
    // 300 / 2 / 3 = 50. Fewer than 2 gaps would divide by zero.
    const auto gaps = static_cast<float>((m_NumItems - 1) / fixedCount);
    const float spare = Geometry().Available(ScrollAxis()) - GetCellSize(-1) * gaps;
    if (gaps >= 2 && spare > 0) Along(m_AutoSpace, ScrollAxis()) = spare / 2 / (gaps - 1);
}

void ListView::UpdateContent(int fixed) {
    Vector2 size = Geometry().ContentSize(m_TotalLine, fixed);
    for (Axis axis : BothAxes)
        if (Along(minSize, axis) > 0) Along(size, axis) = std::max(Along(size, axis), Along(minSize, axis));
    if (Content()) Content()->SetSizeDelta(size);
}

Vector2 ListView::GetItemOffset(int dataIndex) const {
    // Offsets repeat, so with 3 of them entry 7 uses the one at position 1.
    const auto entry = itemOffsets.empty() ? -1 : dataIndex % std::ssize(itemOffsets);
    return entry < 0 ? Vector2() : itemOffsets[entry];
}

int ListView::GetLoopIndex(float offset) const {
    // Rounding keeps a scroll of 109.9996 from counting as the line before 110. The offset is a
    // movement of the content, and moving it right lowers the horizontal scroll, hence the sign.
    return Geometry().LineAt(std::nearbyint(Scroll()) + (horizontal ? -offset : offset));
}

}
