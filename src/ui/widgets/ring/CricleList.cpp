/*
 * Keeps a fixed set of items on an arc and turns them through a list of data. Init builds the page
 * and only notes the first selection, which Update makes after a delay. A selection gives each
 * item a new slot, sorts the items by depth, then reports the old item, fills the marked ones and
 * reports the new one. Update eases the items towards the angles of their slots. m_Turn advances
 * on Init, Clear and a selection, so that a loop that calls back notices when the ring has changed
 * beneath it.
 */
#include "ui/widgets/ring/CricleList.h"

#include "engine/base/Assign.h"
#include "engine/scene/Clock.h"
#include "ui/widgets/list/GuideContainers.h"
#include "ui/widgets/list/ItemTemplates.h"
#include "ui/widgets/list/ListGeometry.h"

#include <cmath>

namespace morvane {

REGISTER(CricleList)

// An owner may have called Init while the object was inactive.
void CricleList::Awake() {
    if (!m_isInited) Init(0);
}

void CricleList::Init(std::vector<int> ids, int select) {
    m_vUserData = std::move(ids);
    Init(select);
}

void CricleList::Init(int dataCount, int select) {
    m_vUserData.reset();
    m_nDataNum = std::max(dataCount, 0);
    Init(select);
}

// Leaves the data as it is: the other overloads set it first, and a lone argument is the
// selection, not a count.
void CricleList::Init(int select) {
    // Setting the lowest bit makes the page odd, so that it has a middle: 4 becomes 5, and 0
    // becomes 1.
    m_OnePage = std::clamp(OnePageNum, 0, MaxRingItems) | 1;
    m_nCentre = m_nCurrentIndex = 0;
    m_bHasSelection = false;
    m_Turn.Next();

    const bool isResized = std::ssize(m_VirtualItems) != m_OnePage;
    for (; std::ssize(m_VirtualItems) > m_OnePage; m_VirtualItems.pop_back()) DestroyRingItem(m_VirtualItems.back().R);
    const bool canAdd = IsUsableTemplate(Template.Get(), Owner());
    while (canAdd && std::ssize(m_VirtualItems) < m_OnePage) {
        ItemData item;
        item.R = &UIRect::Of(CloneItem(*Template, Owner()));
        item.ui = &item.R->Owner().GetOrAdd<UISerialized>();
        item.delay = m_fDelayTime * static_cast<float>(m_VirtualItems.size());
        m_VirtualItems.push_back(item);
    }

    // A page of another size reassigns its slots, so that each has exactly one item.
    for (int slot = m_OnePage / 2; ItemData & item : m_VirtualItems)
        PutInSlot(item, isResized ? slot-- : item.sectorIndex);
    if (isResized) SortByDepth();

    m_nFirstSelect = select;
    m_fSelectDelay = RingSelectDelay;
    m_isInited = true;

    std::vector<Ref<UIRect>> cards;
    for (const ItemData& item : m_VirtualItems) cards.push_back(item.R);
    ShowRingItems(cards, GetDataCount() > 0); // without data they would be blank, or still show the old
}

void CricleList::Clear() {
    for (const ItemData& item : std::exchange(m_VirtualItems, {})) DestroyRingItem(item.R);
    m_vUserData.reset();
    m_nFirstSelect.reset();
    m_nCurrentIndex = m_nDataNum = 0;
    m_isInited = false;
    m_Turn.Next();
}

// ---- Turning

void CricleList::PutInSlot(ItemData& item, int slot) {
    item.sectorIndex = slot;
    item.virtualIndex = m_nCentre - slot;
    item.actualIndex = WrapIndex(item.virtualIndex, GetDataCount());
    // On a page of 5, the slots 2, 1, 0, -1 and -2 get the depths 3, 4, 5, 1 and 0. The middle is
    // on top, and the positive side lies above the negative one.
    item.depth = slot < 0 ? slot + m_OnePage / 2 : m_OnePage - slot;
    // With 10 degrees for a page of 5, slot 2 lies at 4 degrees.
    item.ToG = getG(slot);
    item.isResting = false;
}

void CricleList::Turn(int slots) {
    constexpr float FullTurn = 360, WrapSpeed = 1.5f;
    const int half = m_OnePage / 2;
    m_nCentre = SaturatedCount(static_cast<double>(m_nCentre) + slots);

    for (ItemData& item : m_VirtualItems) {
        const int before = item.virtualIndex;
        // On a page of 5, a turn by 1 takes slot 0 to 1; centre and slot grow alike, so the
        // virtual index stays. Slot 2 wraps to -2 and its virtual index rises by 5, which marks
        // the item for filling.
        PutInSlot(item, WrapIndex(int64_t{item.sectorIndex} + slots + half, m_OnePage) - half);
        if (slots != 0) item.fLerpScale = 1;
        if (item.virtualIndex == before) continue;

        // It has left the page, and travels around the circle to the other end.
        item.renderable = true;
        item.fLerpScale = WrapSpeed;
        // The new start is the same point on the circle, a full turn away: an item going from 4 to
        // -4 degrees starts at -356 and eases all the way round.
        item.CurG = item.ToG < 0 ? item.CurG - FullTurn : FullTurn - std::abs(item.CurG);
    }
}

void CricleList::SortByDepth() {
    std::ranges::sort(m_VirtualItems, {}, &ItemData::depth);
    for (int place = 0; const ItemData& item : m_VirtualItems) StackRingItem(item.R, place++);
    m_bMoveing = true;
}

// The ring is consistent before the first callback, so a callback may turn it again.
void CricleList::SetSelected(int index, bool force) {
    if (GetDataCount() == 0) return;

    const ItemData* marked = Find(&ItemData::isSelected, true);
    // A copy, because turning changes the data index and sorting moves the items.
    const ItemData previous = marked ? *marked : ItemData();
    m_nFirstSelect.reset(); // this one takes its place, and fills all items
    // The first selection after Init refills every item, since the data may be new.
    force |= !std::exchange(m_bHasSelection, true);
    // The index counts along the endless ring: with 5 entries, going from 4 to 5 turns one slot on
    // to entry 0, while going from 4 to 0 turns four slots back.
    Turn(SaturatedCount(static_cast<double>(index) - std::exchange(m_nCurrentIndex, index)));
    for (ItemData& item : m_VirtualItems) {
        item.isSelected = item.sectorIndex == 0;
        item.renderable |= force;
    }
    SortByDepth();

    const Ref<CricleList> self = this;
    const Epoch::Mark turn = m_Turn.Next();
    if (previous.ui) SelectedChange(previous.ui.Get(), previous.actualIndex, false);
    if (!self || !turn || !FillMarked()) return;
    if (const ItemData* item = Selected(); item && item->ui) SelectedChange(item->ui.Get(), item->actualIndex, true);
}

bool CricleList::FillMarked() {
    const Ref<CricleList> self = this;
    const Epoch::Mark turn = m_Turn.Now();
    for (size_t i = 0; i < m_VirtualItems.size(); ++i) {
        ItemData& item = m_VirtualItems[i];
        // The mark is cleared before the call. If the callback selects again, that nested
        // selection takes over the items still marked, and this loop ends.
        if (std::exchange(item.renderable, false) && item.ui) {
            AddressItem(this, item.ui->Owner());
            CallBack(item.ui.Get(), item.virtualIndex, item.actualIndex);
        }
        if (!self || !turn) return false;
    }
    return true;
}

void CricleList::ScrollTo(bool next) {
    // A first selection that still waits is the starting point: after Init(10, 3), a step of 1
    // forward selects 4 at once.
    const double from = m_nFirstSelect.value_or(m_nCurrentIndex);
    if (m_OnePage > 1) SetSelected(SaturatedCount(from + (next ? 1.0 : -1.0) * SlideStep), false);
}

void CricleList::ScrollTo(int virtualIndex) {
    const ItemData* item = Find(&ItemData::virtualIndex, virtualIndex);
    if (!item || item == Selected()) return;

    // With the last index at 0, the argument is a relative turn: an item in slot -2 passes 2 and
    // lands in slot 0.
    m_nCurrentIndex = 0;
    SetSelected(-item->sectorIndex, false);
}

void CricleList::Refresh() {
    for (ItemData& item : m_VirtualItems) item.renderable = GetDataCount() > 0;
    (void)FillMarked();
}

void CricleList::RefreshID(int id) {
    for (ItemData& item : m_VirtualItems)
        item.renderable |= GetDataCount() > 0 && GetUserDataID(item.actualIndex) == id;
    (void)FillMarked();
}

// ---- Motion

Vector2 CricleList::getPos(float angle) const {
    // With radius 1700 and startAngle -90, angle 0 gives (0, -1700) and angle 4 about (119,
    // -1696).
    const float radians = (startAngle + angle) * ToRadians;
    return Vector2{std::cos(radians), std::sin(radians)} * radius;
}

void CricleList::Reset() {
    m_bMoveing = false;
    for (ItemData& item : m_VirtualItems) {
        item.CurG = item.ToG = getG(item.sectorIndex);
        item.fLerpScale = 1;
        if (!item.R) continue;

        item.R->SetAnchoredPosition(getPos(item.CurG));
        item.R->SetLocalEulerAngles({0, 0, item.CurG});
        item.R->SetLocalScale(NormalScale);
    }
}

void CricleList::Update() {
    const float seconds = theClock.deltaTime;
    if (m_nFirstSelect && (m_fSelectDelay -= seconds) <= 0) {
        const Ref<CricleList> self = this;
        // The request is taken out first, so without data it is dropped, not tried again in each
        // frame.
        SetSelected(*std::exchange(m_nFirstSelect, std::nullopt), true);
        if (!self) return;
    }
    if (!m_bMoveing) return;

    const Shape shape{radius, startAngle, NormalScale, SelectScale};
    // A new radius, start angle or scale also moves resting items. sectorAngle is not compared; it
    // takes effect when a slot is assigned or on Reset.
    const bool isReshaped = Assign(m_Shape, shape);
    for (ItemData& item : m_VirtualItems) {
        if (!item.R) continue;

        // Other effects may move or scale an item that has arrived. It then returns.
        const Vector3& scale = item.isSelected ? SelectScale : NormalScale;
        if (item.isResting && !isReshaped && item.R->AnchoredPosition() == item.place && HasRingScale(*item.R, scale))
            continue;

        // A frame of 0.02 s at MoveSpeed 5 covers 0.1 of the remaining way, or 0.15 for an item
        // going round. The cap at 1 prevents overshooting.
        const float wanted = seconds * MoveSpeed * item.fLerpScale, fraction = wanted > 0 ? std::min(wanted, 1.0f) : 0;
        item.delay -= seconds;
        if (!(item.delay > 0)) {
            // Easing only approaches the target, so the last thousandth of a degree is skipped; an
            // item rests only when both angles are equal.
            item.CurG = std::abs(item.CurG - item.ToG) < 1e-3f ? item.ToG : Lerp(item.CurG, item.ToG, fraction);
            item.R->SetAnchoredPosition(getPos(item.CurG));
            item.R->SetLocalEulerAngles({0, 0, item.CurG});
        }

        // The scale eases even while the delay still holds the position.
        const bool hasScale = EaseRingScale(*item.R, scale, fraction);
        item.isResting = hasScale && !(item.delay > 0) && item.CurG == item.ToG;
        item.place = item.R->AnchoredPosition();
    }
}

// ---- Look-ups

int CricleList::GetUserDataID(int dataIndex) const {
    if (!m_vUserData) return dataIndex;
    return dataIndex >= 0 && dataIndex < GetDataCount() ? (*m_vUserData)[dataIndex] : -1;
}

int CricleList::IndexOfID(int id) const {
    if (!m_vUserData) return id;
    // Of equal ids, the first one counts.
    const auto found = std::ranges::find(*m_vUserData, id);
    return found == m_vUserData->end() ? -1 : static_cast<int>(found - m_vUserData->begin());
}

UISerialized* CricleList::GetItemUI(int id) const {
    // With fewer entries than slots, an entry is shown more than once. The first match is then the
    // lowest in the stack.
    const ItemData* item = FindNode(IndexOfID(id));
    return item ? item->ui.Get() : nullptr;
}

Transform* CricleList::GetItemByIndex(int index) {
    const ItemData* item = FindNode(index);
    return item ? item->R.Get() : nullptr;
}

int CricleList::GetIndexByItem(const SceneObject* object) const {
    for (const ItemData& item : m_VirtualItems)
        if (item.R && &item.R->Owner() == object) return item.actualIndex;
    return -1;
}

}
