/*
 * Builds a fan with two items for each entry and turns it so that a chosen item reaches the top. A
 * slot is a fixed angle, and PosId says which slot an item is heading for. SetSelected only hands
 * out new slots; Update then eases angle, rotation and scale toward them. Init also starts a
 * countdown, after which Update makes the first selection.
 */
#include "ui/widgets/ring/SectorList.h"

#include "engine/base/Assign.h"
#include "engine/scene/Clock.h"
#include "ui/widgets/list/ItemTemplates.h"
#include "ui/widgets/list/ListGeometry.h"

#include <cmath>

namespace morvane {

REGISTER(SectorList)

void SectorList::Init(int entryCount, int selectedIndex, const FillCallback& callback) {
    const bool isAgain = isInited && !firstSelectDelay; // a ring that has not fanned out yet still has to
    CallBack = callback;
    Clear();

    // The size is set before the loop because getRot depends on Num().
    items.resize(IsUsableTemplate(Template.Get(), Owner()) ? 2 * std::clamp(entryCount, 0, MaxRingItems) : 0);
    std::vector<Ref<UIRect>> added;
    for (int i = 0; i < Num(); ++i) {
        UIRect& rect = UIRect::Of(CloneItem(*Template, Owner()));
        added.emplace_back(&rect);
        rect.SetName(std::to_string(i));
        // The angle starts at 0, the top, so that the items spread from there. Each waits
        // DelayTime longer than the one before.
        items[i] = {&rect, i, DelayTime * static_cast<float>(i), 0, getRot(i)};
    }

    if (isAgain) Reset();
    // The index is not checked here; SetSelected ignores one out of range. This state is set
    // before the items wake, since their listeners may already select something.
    currentSelectedId = selectedIndex;
    firstSelectDelay = RingSelectDelay;
    isInited = true;

    const Ref<SectorList> self = this;
    ShowRingItems(added, true);
    if (self) Refresh();
}

void SectorList::Clear() {
    for (const ItemData& item : std::exchange(items, {})) DestroyRingItem(item.R);
    firstSelectDelay.reset();
    isInited = false;
}

// The next user's ring fans out again, and selects that user's entry.
void SectorList::OnPooled() {
    DropOutside(*this, CallBack, SelectedComplete);
    // The items go only if their callback has gone.
    if (!CallBack) Clear();
}

void SectorList::Refresh() {
    const Ref<SectorList> self = this;
    // With four entries there are eight items, and item 6 shows entry 2.
    for (int i = 0; self && i < Num(); ++i)
        if (UIRect* rect = items[i].R.Get()) CallBack(rect, i % centerIndex(), i);
}

// ---- Selection

void SectorList::SelectedIndex(int itemIndex) {
    // The range is checked first, so that a bad index leaves the current selection alone.
    if (HasItem(itemIndex) && Assign(currentSelectedId, itemIndex)) SetSelected(itemIndex);
}

void SectorList::ChangeValue(bool next) {
    if (items.empty()) return;

    currentSelectedId = WrapIndex(int64_t{currentSelectedId} + (next ? 1 : -1), Num());
    SetSelected(currentSelectedId);
}

void SectorList::SetSelected(int itemIndex) {
    if (!HasItem(itemIndex)) return;

    firstSelectDelay.reset(); // this one takes the place of the first selection
    const Ref<SectorList> self = this;
    const int selected = currentSelectedId;
    SelectedComplete(itemIndex);
    if (!self || !HasItem(itemIndex) || selected != currentSelectedId) return; // the callback may have selected another

    // This item gets slot 0. With eight items and item 1 selected, 1 - 4 wraps to 5, so slots 0 to
    // 4 hold the items 5, 6, 7, 0 and 1.
    const int first = WrapIndex(itemIndex - centerIndex(), Num()), last = Num() - 1;
    for (int slot = 0; slot < Num(); ++slot) {
        const int index = (first + slot) % Num();
        ItemData& item = items[index];

        // An item that changes ends enters from beyond its new end, instead of sweeping across the fan.
        if ((slot == 0 && item.PosId == last) || (slot == last && item.PosId == 0)) {
            // With eight items 10 degrees apart, the slots run from -40 to 30, and the items enter
            // from -50 or 40.
            const int outside = slot == 0 ? -1 : Num();
            item.CurrentG = getG(outside);
            item.CurrentRot = getRot(outside);
        }
        item.PosId = slot;
        // Compared with the current selection, not with itemIndex, so an item that is merely
        // turned to the top keeps the normal scale.
        item.isSelected = index == currentSelectedId;
        item.startMove = true;
    }
    Restack(first);
}

// The top slot draws over all others, and the depth falls away on both sides.
void SectorList::Restack(int firstItem) {
    for (int depth = 0; depth < Num(); ++depth) {
        // With eight items the depths 0 to 7 go to the slots 0, 1, 2, 3, 7, 6, 5 and 4, which
        // leaves the top slot in front.
        const int slot = depth < centerIndex() ? depth : Num() - 1 - (depth - centerIndex());
        StackRingItem(items[(firstItem + slot) % Num()].R, depth);
    }
}

// ---- Motion

Vector2 SectorList::getPos(float angle) const {
    // The angle runs clockwise from the top, while cos and sin count anticlockwise from the right:
    // 0 gives (0, r) and 90 gives (r, 0).
    const float radians = (90 - angle) * Pi / 180;
    return Vector2{std::cos(radians), std::sin(radians)} * r;
}

void SectorList::Place(const ItemData& item) const {
    // Subtracting the radius puts the top slot at the origin. The caller has to make sure that R
    // is set.
    item.R->SetAnchoredPosition(getPos(item.CurrentG) - Vector2{0, r});
    item.R->SetLocalRotation(item.CurrentRot);
}

void SectorList::Reset() {
    for (int slot = 0; ItemData & item : items) {
        item.PosId = slot++;
        item.startMove = false;
        item.CurrentG = getG(item.PosId);
        item.CurrentRot = getRot(item.PosId);
        if (!item.R) continue;

        Place(item);
        item.R->SetLocalScale(NormalScale);
    }
    Restack(0);
}

void SectorList::Update() {
    const float seconds = theClock.deltaTime;
    if (firstSelectDelay && (*firstSelectDelay -= seconds) <= 0) {
        const Ref<SectorList> self = this;
        // Cleared here as well, because SetSelected returns before clearing it when the index is
        // out of range, and the countdown would fire in every frame.
        firstSelectDelay.reset();
        SetSelected(currentSelectedId);
        if (!self) return;
    }

    const float fraction = MoveSpeed > 0 ? std::min(seconds * MoveSpeed, 1.0f) : 0;
    for (ItemData& item : items) {
        if (!item.startMove || !item.R || (item.delay -= seconds) > 0) continue;

        const float angle = getG(item.PosId);
        item.CurrentRot = Slerp(item.CurrentRot, getRot(item.PosId), fraction);
        item.CurrentG = Lerp(item.CurrentG, angle, fraction);

        // The first selected item starts at the top already, and must not arrive before it has grown.
        const bool hasScale = EaseRingScale(*item.R, item.isSelected ? SelectScale : NormalScale, fraction);
        if (hasScale && std::abs(item.CurrentG - angle) <= 0.001f) {
            item.startMove = false;
            item.CurrentG = angle;
            item.CurrentRot = getRot(item.PosId);
            // Sets the wait for the next turn, by slot: with a DelayTime of 0.05, slot 3 waits
            // 0.15 seconds.
            item.delay = DelayTime * static_cast<float>(item.PosId);
        }
        Place(item);
    }
}

int SectorList::GetIndexByItem(const SceneObject* object) const {
    for (int i = 0; i < Num(); ++i)
        if (items[i].R && &items[i].R->Owner() == object) return i;
    return -1;
}

}
