#pragma once

#include "engine/ui/events/UIEventReceiver.h"
#include "framework/instance/PooledPart.h"
#include "ui/widgets/ring/RingItems.h"

namespace morvane {

// A ring of items seen from the front: the item at value 0 is in the middle at full size, and the one half way around
// is behind it and smallest. A drag turns the ring by one unit per pixel, and the items then glide to the nearest
// slots.
class Rotary3DList : public UIEventReceiver {
    TYPE(Rotary3DList, UIEventReceiver)
public:
    enum class RotaryType : int { Horizontal, Vertical };

    struct ListItemData {
        int index = 0;
        Ref<SceneObject> go;
        float targetValue = 0; // its place along the circumference
        float tempValue = 0;   // its place before the current drag
    };

    RotaryType rotaryType = RotaryType::Horizontal;
    float spacing = 0, maxScale = 1, minScale = 0.5f;
    float t = 0.1f; // the part of the remaining way that an item glides in each frame

    Callback<const ListItemData&> OnSetItem;
    Callback<PointerData&> OnDragBegin, OnDragging, OnDragEnd;

    void SetData(const SceneObject* prefab, int itemCount); // creates the items, in place of earlier ones
    void SetList();                                         // fills all items and places them at once

    void MoveToIndex(int index, bool animated); // brings that item to the front
    void LeftMoveToIndex(bool animated) { Step(1, animated); }
    void RightMoveToIndex(bool animated) { Step(-1, animated); }
    void UpdateItem(bool force); // with `force` the items jump to their places

    int GetCenterItemIndex() const;
    int CenterIndex() const { return GetCenterItemIndex(); }
    const ListItemData* GetListItemData(int index) const; // logs an error and returns null for an index out of range

    // The ratio is a part of the circumference. One outside 0..1 logs an error and gives 0.
    float GetPos(float ratio) const;
    float GetScale(float ratio) const;
    float GetNearlyValue(float value) const; // of two equally near slots, the earlier

    void OnBeginDrag(PointerData& pointer) override;
    void OnDrag(PointerData& pointer) override;
    void OnEndDrag(PointerData& pointer) override;
    void OnPointerGone(const PointerData& pointer) override;
    void OnDisable() override { DropDrag(); } // A hidden list gets no end of its drag.
    void OnPooled() override { DropOutside(*this, OnSetItem, OnDragBegin, OnDragging, OnDragEnd); }
    void Update() override { UpdateItem(m_InDrag); }

private:
    float Total() const { return m_DeltaValue * static_cast<float>(m_ListItemDataList.size()); }
    float Wrap(float value) const;
    float AlongRing(const Vector2& point) const { return rotaryType == RotaryType::Vertical ? point.y : point.x; }
    void Shift(int slots);
    void DropDrag(); // turns back to where it began
    void Step(int slots, bool animated);
    [[nodiscard]] bool FillAll(); // returns false if a callback has destroyed the list

    std::vector<ListItemData> m_ListItemDataList;
    std::vector<std::pair<float, int>> m_vOrder; // scratch: each item's scale and index
    float m_DeltaValue = 0, m_BeginPos = 0;
    bool m_InDrag = false;

    FIELDS(rotaryType, spacing, maxScale, minScale, t)
};

}
