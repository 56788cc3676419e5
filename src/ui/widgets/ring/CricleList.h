#pragma once

#include "engine/base/Epoch.h"
#include "framework/instance/PooledPart.h"
#include "ui/IGuideScroll.h"
#include "ui/panel/UISerialized.h"
#include "ui/widgets/ring/RingItems.h"

namespace morvane {

// A carousel: an odd number of items on an arc, of which the middle one is selected, larger and on top. The data
// repeats around the ring, and an item that leaves at one end is refilled and enters at the other.
//
//     carousel.CallBack = {this, &Hangar::Fill};
//     carousel.Init(machines.size(), 0);
//     carousel.ScrollTo(true);
class CricleList : public Component, public IGuideScroll {
    TYPE(CricleList, Component)
public:
    struct ItemData {
        Ref<UISerialized> ui;
        Ref<UIRect> R;
        int sectorIndex = 0;  // its slot; 0 is the middle, and the later entries lie in the negative slots
        int virtualIndex = 0; // its place on the endless ring
        int actualIndex = 0;  // its data index
        int depth = 0;
        float delay = 0, ToG = 0, CurG = 0, fLerpScale = 1; // the angles are degrees from startAngle
        Vector2 place;                                      // its anchored position after the last update
        bool renderable = false, isSelected = false, isResting = false;

        int CompareTo(const ItemData& other) const { return depth - other.depth; }
    };

    Ref<SceneObject> Template;
    float radius = 1700;
    float sectorAngle = 10; // the arc of the whole page, in degrees
    float startAngle = -90; // of the middle slot, counter-clockwise from the x axis
    int OnePageNum = 5;     // an even number is rounded up
    float MoveSpeed = 5;
    int SlideStep = 1;
    Vector3 NormalScale = Vector3::One, SelectScale = Vector3::One;
    float m_fDelayTime = 0; // how much later than its neighbour a new item starts to move

    Callback<UISerialized*, int /*virtual index*/, int /*data index*/> CallBack;
    Callback<UISerialized*, int /*data index*/, bool /*is selected*/> SelectedChange;

    // Each builds or resizes the page, and selects 0.2 seconds later, unless something is selected before.
    void Init(int select);
    void Init(std::vector<int> ids, int select);
    void Init(int dataCount, int select);

    void SetSelected(int index, bool force); // turns by the difference to the last index; `force` refills all items
    void ScrollTo(bool next);
    void ScrollTo(int virtualIndex); // brings a shown item to the middle
    void Refresh();
    void RefreshID(int id);
    void Reset(); // puts the items on their slots at once, at the normal scale, and stops them
    void Clear();

    int GetUserDataID(int dataIndex) const; // the index itself if there are no ids; otherwise -1 if it is out of range
    int GetDataCount() const { return m_vUserData ? static_cast<int>(m_vUserData->size()) : m_nDataNum; }
    int CurrentSelectIndex() const { return Selected() ? Selected()->actualIndex : -1; }
    int CurrentSelectID() const { return GetUserDataID(CurrentSelectIndex()); }
    int CurrentListIndex() const { return Selected() ? Selected()->virtualIndex : 0; }

    // The pointers are valid until the next selection.
    const ItemData* FindNode(int dataIndex) const { return Find(&ItemData::actualIndex, dataIndex); }
    const ItemData* FindIndexNode(int virtualIndex) const {
        return virtualIndex < 0 ? nullptr : Find(&ItemData::virtualIndex, virtualIndex);
    }
    Transform* GetItem(int id) { return GetItemByIndex(IndexOfID(id)); }
    UISerialized* GetItemUI(int id) const;

    Transform* GetItemByIndex(int index) override;
    int GetIndexByItem(const SceneObject* item) const override;
    bool GetIsLoadCompleted() const override { return m_isInited; }

    float getG(int slot) const { return sectorAngle / static_cast<float>(m_OnePage) * static_cast<float>(slot); }
    Vector2 getPos(float angle) const;

    void Awake() override;
    void OnPooled() override { DropOutside(*this, CallBack, SelectedChange); }
    void Update() override;
    void OnDestroy() override { Clear(); }

private:
    struct Shape {
        float radius = 0, startAngle = 0;
        Vector3 normalScale, selectScale;
        bool operator==(const Shape&) const = default;
    };

    const ItemData* Selected() const { return m_bHasSelection ? Find(&ItemData::isSelected, true) : nullptr; }
    template<class T> const ItemData* Find(T ItemData::*member, T value) const {
        const auto found = std::ranges::find(m_VirtualItems, value, member);
        return found == m_VirtualItems.end() ? nullptr : &*found;
    }
    int IndexOfID(int id) const;
    void PutInSlot(ItemData& item, int slot);
    void Turn(int slots);
    void SortByDepth();
    [[nodiscard]] bool FillMarked(); // returns false if a callback has destroyed or turned the ring

    std::vector<ItemData> m_VirtualItems; // sorted by depth
    std::optional<std::vector<int>> m_vUserData;
    int m_OnePage = 5, m_nDataNum = 0, m_nCurrentIndex = 0;
    int m_nCentre = 0; // the virtual index in the middle slot
    Epoch m_Turn;
    std::optional<int> m_nFirstSelect;
    float m_fSelectDelay = 0;
    Shape m_Shape; // as the resting items were placed
    bool m_bMoveing = false, m_isInited = false;
    bool m_bHasSelection = false; // Init clears it, but the item keeps its mark until SelectedChange has been called

    FIELDS(Template, radius, sectorAngle, startAngle, OnePageNum, MoveSpeed, SlideStep, NormalScale, SelectScale,
        m_fDelayTime)
};

}
