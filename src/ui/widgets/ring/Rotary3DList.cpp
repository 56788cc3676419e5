/*
 * Places clones of a prefab on a ring and turns it by drag, step or index. Each item has a value
 * along the circumference: targetValue is where it belongs now, tempValue where it stood before a
 * drag. SetData builds the items and has to run before SetList fills them. Turning sets these
 * values, and UpdateItem makes position, scale and drawing order from them.
 */
#include "ui/widgets/ring/Rotary3DList.h"

#include "core/Logger.h"
#include "engine/base/Numbers.h"
#include "ui/UIKits.h"
#include "ui/widgets/list/ItemTemplates.h"

#include <cmath>

namespace morvane {

REGISTER(Rotary3DList)

void Rotary3DList::SetData(const SceneObject* prefab, int itemCount) {
    for (const ListItemData& item : std::exchange(m_ListItemDataList, {}))
        if (item.go) DestroyRingItem(&UIRect::Of(*item.go));

    const UIRect* rect = prefab ? prefab->Get<UIRect>() : nullptr;
    m_DeltaValue = rect ? spacing + AlongRing(rect->Size()) : 0;
    // Written so that NaN fails too. The slot size is a divisor later on, and returning here
    // leaves the ring empty.
    if (!(m_DeltaValue > 0 && std::isfinite(m_DeltaValue)))
        return Logger::Error("the ring '" + Name() + "' needs a prefab with a size");
    if (!IsUsableTemplate(prefab, Owner())) return;

    std::vector<Ref<UIRect>> added;
    for (int i = 0; i < std::min(itemCount, MaxRingItems); ++i) {
        // A prefab 100 wide with a spacing of 10 gives slots of 110, so five items stand at 0,
        // 110, 220, 330 and 440 on a circumference of 550.
        const float value = m_DeltaValue * static_cast<float>(i);
        added.emplace_back(&UIRect::Of(CloneItem(*prefab, Owner())));
        m_ListItemDataList.push_back({i, &added.back()->Owner(), value, value});
    }
    ShowRingItems(added, true);
}

bool Rotary3DList::FillAll() {
    const Ref<Rotary3DList> self = this;
    // The callback gets a copy, and the size is read anew each time, since it may call SetData.
    // The Ref turns null if it destroys the list.
    for (size_t i = 0; self && i < m_ListItemDataList.size(); ++i) OnSetItem(ListItemData(m_ListItemDataList[i]));
    return static_cast<bool>(self);
}

void Rotary3DList::SetList() {
    if (FillAll()) UpdateItem(true);
}

// ---- Places

float Rotary3DList::Wrap(float value) const {
    // fmod keeps the sign of the value: on a ring of 550, -110 stays -110 and then becomes 440.
    const float rest = std::fmod(value, Total());
    return rest < 0 ? Total() + rest : rest;
}

static bool IsRatio(float ratio) {
    if (ratio >= 0 && ratio <= 1) return true;
    Logger::Error("比例值错误，比例值必须为[0-1]，ratio : " + FormatNumber(ratio));
    return false;
}

float Rotary3DList::GetPos(float ratio) const {
    if (!IsRatio(ratio)) return 0;
    // The item goes out to the positive side, back behind the middle, and likewise on the negative
    // side. With a total of 400, the ratios 0.2, 0.4 and 0.9 give 80, 40 and -40.
    return Total() * (ratio <= 0.25f ? ratio : ratio <= 0.75f ? 0.5f - ratio : ratio - 1);
}

float Rotary3DList::GetScale(float ratio) const {
    return IsRatio(ratio) ? maxScale - (maxScale - minScale) * 2 * std::min(ratio, 1 - ratio) : 0;
}

float Rotary3DList::GetNearlyValue(float value) const {
    if (m_ListItemDataList.empty()) return 0;

    // A half rounds down, so 1.5 slots give 1. With five slots of 110, a value of 530 rounds to
    // slot 5, which is the start of the ring again, hence 0.
    const float slot = std::ceil(value / m_DeltaValue - 0.5f);
    return slot > 0 && slot < static_cast<float>(m_ListItemDataList.size()) ? slot * m_DeltaValue : 0;
}

int Rotary3DList::GetCenterItemIndex() const {
    const auto nearest = std::ranges::min_element(m_ListItemDataList, {},
        [this](const ListItemData& item) { return std::min(item.targetValue, Total() - item.targetValue); });
    return nearest == m_ListItemDataList.end() ? 0 : nearest->index;
}

const Rotary3DList::ListItemData* Rotary3DList::GetListItemData(int index) const {
    if (index >= 0 && index < std::ssize(m_ListItemDataList)) return &m_ListItemDataList[index];
    Logger::Error("下标超出范围,index : " + std::to_string(index));
    return nullptr;
}

void Rotary3DList::UpdateItem(bool force) {
    constexpr float Near = 0.01f;
    const float fraction = force ? 1 : t > 0 ? std::min(t, 1.0f) : 0;

    m_vOrder.clear();
    for (const ListItemData& item : m_ListItemDataList) {
        if (!item.go) continue;

        Transform& transform = item.go->GetTransform();
        const float ratio = item.targetValue / Total(), place = GetPos(ratio);
        const Vector3 at = transform.LocalPosition();
        const Vector2 now{at.x, at.y};
        const Vector2 goal = rotaryType == RotaryType::Vertical ? Vector2{0, place} : Vector2{place, 0};
        // Within 0.01 the item snaps to its goal, since easing alone would keep writing the
        // transform for many more frames.
        const Vector2 position = std::abs(AlongRing(now) - place) <= Near ? goal : Lerp(now, goal, fraction);
        if (position != now || at.z != 0) transform.SetLocalPosition({position.x, position.y, 0});

        const Vector3 size = Vector3::One * GetScale(ratio), rest = transform.LocalScale();
        const Vector3 scale = std::abs(rest.x - size.x) <= Near ? size : Lerp(rest, size, fraction);
        if (scale != rest) transform.SetLocalScale(scale);
        // NaN has no order and would break the sort.
        m_vOrder.emplace_back(std::isnan(scale.x) ? 0 : scale.x, item.index);
    }

    // The smallest come first and so end up at the back. Equal scales are ordered by index.
    std::ranges::sort(m_vOrder);
    for (int place = 0; const auto& [scale, index] : m_vOrder)
        StackRingItem(&UIRect::Of(*m_ListItemDataList[index].go), place++);
}

// ---- Turning

// Each item goes to a slot, so that rounding errors do not add up.
void Rotary3DList::Shift(int slots) {
    for (ListItemData& item : m_ListItemDataList)
        item.targetValue = item.tempValue =
            GetNearlyValue(Wrap(item.tempValue + m_DeltaValue * static_cast<float>(slots)));
}

void Rotary3DList::Step(int slots, bool animated) {
    Shift(slots);
    if (FillAll()) UpdateItem(!animated);
}

void Rotary3DList::MoveToIndex(int index, bool animated) {
    if (!GetListItemData(index)) return;

    Shift(0); // drops a drag under way, from which the centre would be measured
    // If item 1 is in front and item 3 is wanted, the ring turns by -2 slots. Unlike Step, this
    // does not raise OnSetItem.
    Shift(GetCenterItemIndex() - index);
    UpdateItem(!animated);
}

void Rotary3DList::OnBeginDrag(PointerData& pointer) {
    m_InDrag = true;
    m_BeginPos = AlongRing(pointer.position);
    OnDragBegin(pointer);
}

void Rotary3DList::OnDrag(PointerData& pointer) {
    const Ref<Rotary3DList> self = this;
    OnDragging(pointer);
    if (!self) return;

    // The way is measured from the start of the drag and added to the unchanged tempValue, so
    // rounding does not pile up.
    const float way = (AlongRing(pointer.position) - m_BeginPos) / UIKits::GetCanvasScaler();
    for (ListItemData& item : m_ListItemDataList) item.targetValue = Wrap(way + item.tempValue);
}

void Rotary3DList::OnEndDrag(PointerData& pointer) {
    const Ref<Rotary3DList> self = this;
    m_InDrag = false;
    OnDragEnd(pointer);
    if (!self || m_ListItemDataList.empty()) return;

    // The first item decides for all: half way between two slots, rounding could send two items to the same one.
    const ListItemData& first = m_ListItemDataList.front();
    // With slots of 110 and a first item dragged from 0 to 130, the nearest slot is 110, so all
    // items shift by one.
    Shift(static_cast<int>(std::lround((GetNearlyValue(first.targetValue) - first.tempValue) / m_DeltaValue)));
    (void)FillAll();
}

void Rotary3DList::OnPointerGone(const PointerData& pointer) {
    if (pointer.isDragging) DropDrag();
}

void Rotary3DList::DropDrag() {
    // Shift starts from tempValue, which the drag has not touched.
    if (std::exchange(m_InDrag, false)) Shift(0);
}

}
