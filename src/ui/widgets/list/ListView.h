#pragma once

#include "engine/audio/EventReference.h"
#include "engine/math/AnimationCurve.h"
#include "engine/ui/controls/ScrollArea.h"
#include "ui/IGuideScroll.h"
#include "ui/panel/UIParams.h"
#include "ui/panel/UISerialized.h"
#include "ui/widgets/list/ListGeometry.h"

namespace morvane {

// A list or grid of any length that shows its entries through a small pool of items cloned from one prefab. Items that
// scroll out are reused for the entries that scroll in, and the owner fills them:
//
//     list.InitAndShow(heroes.size(), {this, &HeroList::Fill}); // Fill(int index, UISerialized* item)
//
// The pool is made two frames after the list is first laid out; a count set before that waits for it. Listeners may
// refresh or resize the list, which then takes effect in its next frame. Dragging, inertia, the wheel and the scroll
// bars are those of ScrollArea.
class ListView : public ScrollArea, public IGuideScroll {
    TYPE(ListView, ScrollArea)
public:
    enum class MotionType : int { Horizontal, Vertical };
    enum class Corner : int { Upper, Lower }; // items are named by their index, or by the count minus their index
    using MovementType = engine::MovementType;
    using ScrollbarVisibility = ScrollBarVisibility;
    using ScrollRectEvent = Event<const Vector2&>;
    using ScrollRenderEvent = Event<int, UISerialized*>;

    struct AttachSnap {
        float VelocityThreshold = 0.5f, Duration = 0.3f;
        FIELDS(VelocityThreshold, Duration)
    };

    ListView();

    // ---- Settings. A change of the layout shows from the next SetNumItems on.

    Corner startCorner = Corner::Upper;
    uint32_t fixedCount = 1; // items per line
    // Derives fixedCount and extra spacing from the viewport. The items move right by half of the width that they leave
    // free, so make the list's width fit them.
    bool m_bAutoFit = false;
    Vector2 itemSize; // zero takes the prefab's size
    Vector2 space, minSize;
    RectOffset margin;
    std::vector<Vector2> itemOffsets; // added to the items' positions, repeating by data index
    int m_nInitMaxCount = 0;          // the smallest pool
    bool m_OutsideUnActive = true;    // spare items are deactivated; otherwise they are parked far away
    bool m_bCoroutinesRefresh = true; // raises onItemInit first, and fills items only while the list is active
    bool autoAttach = false;          // snaps to the nearest line when the motion ends
    AttachSnap attachSnap;

    bool scaleCurve = false; // scales items by scaleAnimation at their distance from the centre, in view lengths
    AnimationCurve scaleAnimation{{0, 1}, {1, 0.5f}};
    // Items shown by a refresh play the Tweeners among their widgets. Hiding the list stops these for good: set
    // `backupReover` in those that scale an item, or it keeps the size that it had reached.
    bool enterTween = false;
    bool enterScale = false; // or, without any, enterScaleAnimation
    AnimationCurve enterScaleAnimation{{0, 1}, {1, 0.5f}};
    float enterScaleDelay = 0; // seconds from one item's entry effect to the next
    EventReference fmodEventRef;

    MotionType motionType() const { return m_MotionType; }
    void motionType(MotionType value);
    UIRect* prefab() const { return m_Prefab.Get(); }
    void prefab(UIRect* value) { SetPrefab(value); }
    uint32_t numItems() const { return m_NumItems; }
    void numItems(uint32_t value) { SetNumItems(value); }
    bool loop() const { return m_Loop; }
    void loop(bool value) { SetLoop(value); }
    bool FirstUpdate() const { return m_bFirstUpdate; }
    int StartIdx() const { return m_StartIdx; } // the window of virtual indices that have items; the end is exclusive
    int EndIdx() const { return m_EndIdx; }
    bool IsActive() const { return IsActiveAndEnabled() && Content(); }

    // ScrollArea's settings and state, as the list's own properties.
    UIRect& rectTransform() const { return GetRect(); }
    UIRect& viewport() const { return Viewport(); }
    void viewport(UIRect* value) { SetViewport(value); }
    UIRect* content() const { return Content(); }
    void content(UIRect* value) { SetContent(value); }
    bool isDragging() const { return IsDragging(); }
    bool hScrollingNeeded() const { return IsScrollingNeeded(Axis::Horizontal); }
    bool vScrollingNeeded() const { return IsScrollingNeeded(Axis::Vertical); }
    Rect GetBounds() const; // the content's box in the viewport, not padded to the view's size

    Vector2 normalizedPosition() { return NormalizedPosition(); }
    void normalizedPosition(const Vector2& value);
    float horizontalNormalizedPosition() { return NormalizedPosition(Axis::Horizontal); }
    void horizontalNormalizedPosition(float value) { SetHorizontalNormalizedPosition(value); }
    float verticalNormalizedPosition() { return NormalizedPosition(Axis::Vertical); }
    void verticalNormalizedPosition(float value) { SetVerticalNormalizedPosition(value); }
    void SetHorizontalNormalizedPosition(float value); // like a jump, each waits for the first pool
    void SetVerticalNormalizedPosition(float value);

    ScrollBar* horizontalScrollbar() const { return GetScrollBar(Axis::Horizontal); }
    void horizontalScrollbar(ScrollBar* value) { SetScrollBar(Axis::Horizontal, value); }
    ScrollBar* verticalScrollbar() const { return GetScrollBar(Axis::Vertical); }
    void verticalScrollbar(ScrollBar* value) { SetScrollBar(Axis::Vertical, value); }
    ScrollbarVisibility horizontalScrollbarVisibility() const { return GetScrollBarVisibility(Axis::Horizontal); }
    void horizontalScrollbarVisibility(ScrollbarVisibility value) { SetScrollBarVisibility(Axis::Horizontal, value); }
    ScrollbarVisibility verticalScrollbarVisibility() const { return GetScrollBarVisibility(Axis::Vertical); }
    void verticalScrollbarVisibility(ScrollbarVisibility value) { SetScrollBarVisibility(Axis::Vertical, value); }
    float horizontalScrollbarSpacing() const { return GetScrollBarSpacing(Axis::Horizontal); }
    void horizontalScrollbarSpacing(float value) { SetScrollBarSpacing(Axis::Horizontal, value); }
    float verticalScrollbarSpacing() const { return GetScrollBarSpacing(Axis::Vertical); }
    void verticalScrollbarSpacing(float value) { SetScrollBarSpacing(Axis::Vertical, value); }

    ScrollRectEvent& onValueChanged() { return valueChanged; }
    ScrollRenderEvent onItemRender; // fill this item with the entry of this data index
    ScrollRenderEvent onItemInit;
    Callback<> OnInitCompletdAction; // once per refresh, when all its items are filled

    // ---- Items

    void InitAndShow(uint32_t count, const Callback<int, UISerialized*>& render); // replaces the render listeners
    void SetPrefab(UIRect* prefab);                                               // destroys the pool
    void SetNumItems(uint32_t num);
    void SetLoop(bool isLoop);
    void ResetList(); // destroys the pool and makes it again, at the end of the frame
    UIRect* CreateItem();

    void RefreshList();         // refills all items, with their entry effects, in the next frame pass
    Routine InnerRefreshList(); // the same, from the end of the frame
    void InitItem();            // raises onItemInit for each pooled item, with its place in the pool
    void RefreshIndex(int dataIndex);
    void RefreshIndexByVirtualIndex(int virtualIndex); // the event carries the virtual index
    void RefreshBehindIndex(int dataIndex);            // this entry and the later ones
    void UpdatePosition(bool forceRender);             // recycles items if the first visible line has changed
    void CheckCoroutinesRefreshList();                 // fills the items that have waited, if the list is active

    // Jumps to an entry that has no item, and fills it within the call. Before the first pool, it returns null, and the
    // list opens at the entry.
    Transform* GetItemByIndex(int index) override;
    int GetIndexByItem(const SceneObject* item) const override;
    bool GetIsLoadCompleted() const override { return m_IsInited && m_vCoroutineItems.empty(); }
    UISerialized* GetItem(int dataIndex) const;
    int GetCurIndex() const; // one less than the mean virtual index of the shown items
    int GetCurIndexByContentPos() const;

    // ---- Layout. An axis is 0 for x, 1 for y, and -1 for the scroll axis.

    uint32_t GetFixedCount(); // with auto fit, computes it and the spacing across the list
    void UdateFit();          // with auto fit, spreads the lines of a list that is shorter than its view
    void UpdateContent(int fixed);
    float GetSpace(int axis) const { return Along(Geometry().space, AxisOf(axis)); }
    float GetCellSize(int axis) const { return Geometry().Cell(AxisOf(axis)); }
    Vector2 GetItemOffset(int dataIndex) const;
    int GetLoopIndex(float offset) const; // the first visible line, were the content moved by the offset
    float GetViewSize() const { return Along(Viewport().Size(), ScrollAxis()); }

    // ---- Jumps and loops

    // Brings the entry's line to the start of the view, once the pool is made, whatever the player does meanwhile. A
    // later jump, hiding the list, or a loop that grows, drops the callback.
    void ScrollTo(int index, float duration, float offset, const Callback<>& endCallback = {});
    void BackTop(float time, const Callback<>& endCallback = {}) { ScrollTo(0, time, 0, endCallback); }
    Vector2 CalculateClosestPosition(int line) const; // in a loop, INT_MAX stands for the nearest line
    int GetClosestLoopIndex(int line) const;
    static int GetLoopPosition(int index, int length) { return WrapIndex(index, length); }
    int GetAutoAttachIndex() const;
    static float EaseInOutCubic(float start, float end, float value);
    void UpdateLoopContentSize(); // grows a loop's content until a view length lies on both sides of the view

    // For the listeners of items, which would otherwise keep their drags to themselves.
    void OnInitializePotentialDragItem(SceneObject*, EventData& data, const UIRuntimeParamArgvs&);
    void OnBeginDragItem(SceneObject*, EventData& data, const UIRuntimeParamArgvs&);
    void OnDragItem(SceneObject*, EventData& data, const UIRuntimeParamArgvs&);
    void OnEndDragItem(SceneObject*, EventData& data, const UIRuntimeParamArgvs&);

    using ScrollArea::CalculateOffset, ScrollArea::EnsureLayoutHasRebuilt, ScrollArea::RubberDelta,
        ScrollArea::SetContentAnchoredPosition, ScrollArea::UpdateBounds;
    static void Log(std::string_view text);

    void OnEndDrag(PointerData& pointer) override;
    void OnScroll(PointerData& pointer) override;
    void OnPooled() override; // drops the listeners from outside the pooled instance, and scrolls to the start
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;
    void LayoutComplete() override;

private:
    static constexpr int Unassigned = std::numeric_limits<int>::max();

    struct ItemInfo {
        Ref<UIRect> transform;
        Ref<UISerialized> serialized;
        int virtualIndex = Unassigned; // its place in the scrolled sequence, which a loop continues on both sides
        int actualIndex = Unassigned;  // its data index
        bool active = false, renderable = false, isQueued = false;
        bool isFilling = false; // its render listeners are running
        Vector2 position;
        std::optional<double> enterEnd; // the game time at which its entry scale ends

        void Forget();
        void SetScale(float scale) const;
        void UpdateActive(bool bOutsideUnActive);
    };

    struct AutoScrollState {
        bool Enable = false;
        float Duration = 0;
        double StartTime = 0;
        int Index = 0; // the entry and offset that were asked for
        float Offset = 0;
        Vector2 EndScrollPosition;
        engine::Callback<> Callback;
        std::optional<float> Normalized = {}; // a normalized position that waits for the first pool
        std::optional<float> SnappedTo = {};  // where a snap has taken the list so far; empty for other jumps
    };

    enum class Pending : uint8_t { None, Reposition, Refill };

    Axis ScrollAxis() const { return m_MotionType == MotionType::Horizontal ? Axis::Horizontal : Axis::Vertical; }
    Axis AxisOf(int axis) const { return axis < 0 ? ScrollAxis() : axis == 0 ? Axis::Horizontal : Axis::Vertical; }
    ListGeometry Geometry() const;
    float Scroll() const;
    Vector2 PositionAt(float scroll) const;

    // ListView.cpp: the pool and the window
    Routine RebuildList();
    [[nodiscard]] bool Relayout();
    void FillPool();
    void AssignItems(int fixed, bool forceRender);
    void Place(ItemInfo& item, int virtualIndex, int fixed, const ListGeometry& geometry);
    [[nodiscard]] bool ShowItems(bool playsEffects);
    template<class Visit> [[nodiscard]] bool EachItem(Visit visit);
    template<class Matches> void RefreshItems(Matches matches, int ItemInfo::*index);
    void RenderItem(size_t item, bool playsEffect, int order);
    void RaiseRender(size_t item, int index);
    [[nodiscard]] bool CoroutinesRefreshList(bool playsEffects);
    void CompleteRefresh();
    const ItemInfo* FindShown(int index) const;

    // ListViewMotion.cpp
    void PlaceAt(Axis axis, float normalized);
    void StepMotion(const Vector2& offset);
    void StepJump();
    bool Snap();
    float ClampScroll(float scroll);
    void ShiftLines(int lines, int fixed);

    // ListViewEffects.cpp
    void PlayEntryEffect(size_t item, int order);
    float DistanceScale(const ItemInfo& item) const;
    void UpdateScales(bool hasMoved);

    Ref<UIRect> m_Prefab;
    uint32_t m_NumItems = 0;
    MotionType m_MotionType = MotionType::Vertical;
    bool m_Loop = false;

    std::vector<ItemInfo> m_VirtualItems;  // the pool, in order of creation
    std::vector<size_t> m_vCoroutineItems; // items that wait to be filled
    std::vector<size_t> m_vSlots, m_vFree; // scratch for AssignItems
    Vector2 m_AutoSpace, m_LaidOutSize;
    int m_TotalLine = 0, m_MaxInit = 0, m_StartIdx = 0, m_EndIdx = 0, m_CurLine = -1;
    Pending m_bUpdateList = Pending::Reposition;
    bool m_HasInit = false, m_IsInited = false, m_bFirstUpdate = true, m_bTriggerEnterScale = true;
    bool m_bRendering = false, m_bWantsRebuild = true;
    RoutineRef m_Rebuilding;
    AutoScrollState autoScrollState;

    FIELDS(Named("prefab", m_Prefab), Named("numItems", m_NumItems), Named("motionType", m_MotionType),
        Named("loop", m_Loop), startCorner, fixedCount, m_bAutoFit, itemSize, space, minSize, margin, itemOffsets,
        m_nInitMaxCount, m_OutsideUnActive, m_bCoroutinesRefresh, autoAttach, attachSnap, scaleCurve, scaleAnimation,
        enterTween, enterScale, enterScaleAnimation, enterScaleDelay, fmodEventRef)
};

}
