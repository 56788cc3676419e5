#pragma once

#include "framework/instance/PooledPart.h"
#include "ui/IGuideScroll.h"
#include "ui/widgets/ring/RingItems.h"

namespace morvane {

// A fan of items on a circle, with the selected one at the top, where the list's own object is. Every entry has two
// items, so that the fan is full on both sides whichever is selected.
class SectorList : public Component, public IGuideScroll {
    TYPE(SectorList, Component)
public:
    using FillCallback = Callback<UIRect*, int /*entry index*/, int /*item index*/>;

    Ref<SceneObject> Template;
    float r = 10, g = 10; // the radius, and the degrees between neighbouring slots
    float DelayTime = 0;  // how much later than its neighbour an item starts to move
    float MoveSpeed = 5;
    Vector3 NormalScale = Vector3::One, SelectScale = Vector3::One;

    FillCallback CallBack;
    Callback<int> SelectedComplete; // at the start of each selection, with the item index

    // Builds the ring in place of an earlier one, and selects 0.2 seconds later, unless something is selected before.
    // Then it fans out, unless the earlier one had done so and was not cleared.
    void Init(int entryCount, int selectedIndex, const FillCallback& callback);

    // An item index out of range is ignored.
    void SetSelected(int itemIndex);   // turns the item to the top, without making it the selected one
    void SelectedIndex(int itemIndex); // selects and turns, unless it is selected
    void ChangeValue(bool next);
    int CurrentSelectId() const { return currentSelectedId; }

    void Refresh();
    void Reset(); // puts each item on the slot of its index at once, at the normal scale
    void Clear();

    int Num() const { return static_cast<int>(items.size()); }
    int centerIndex() const { return Num() / 2; } // the top slot
    float offsetAg() const { return g * static_cast<float>(centerIndex()); }
    float getG(int slot) const { return g * static_cast<float>(slot) - offsetAg(); } // clockwise from the top
    Quaternion getRot(int slot) const { return Quaternion::Euler(0, 0, 360 - getG(slot)); }
    Vector2 getPos(float angle) const; // from the circle's centre

    Transform* GetItemByIndex(int index) override { return HasItem(index) ? items[index].R.Get() : nullptr; }
    int GetIndexByItem(const SceneObject* item) const override;
    bool GetIsLoadCompleted() const override { return isInited; }

    void OnPooled() override;
    void Update() override;

private:
    struct ItemData {
        Ref<UIRect> R;
        int PosId = 0; // its slot
        float delay = 0, CurrentG = 0;
        Quaternion CurrentRot;
        bool startMove = false, isSelected = false;
    };

    bool HasItem(int index) const { return index >= 0 && index < Num(); }
    void Place(const ItemData& item) const;
    void Restack(int firstItem);

    std::vector<ItemData> items; // in the order of the ring, which closes after the last
    int currentSelectedId = 0;
    std::optional<float> firstSelectDelay;
    bool isInited = false;

    FIELDS(Template, r, g, DelayTime, MoveSpeed, NormalScale, SelectScale)
};

}
