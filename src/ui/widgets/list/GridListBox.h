#pragma once

#include "core/Engine.h"
#include "engine/base/Epoch.h"
#include "engine/ui/controls/ScrollArea.h"

namespace morvane {

// A grid of equal cells in the ScrollView on the same object. Only the cells in view have objects, which come from a
// pool and pop in through their ScaleTween. The fill callback and UpdateCell count cells from 1; all else counts from
// 0. An index out of range is ignored.
class GridListBox : public Component {
    TYPE(GridListBox, Component)
public:
    using CellCallback = Callback<SceneObject*, int>;

    struct CellInfo {
        Vector3 pos;           // its centre, from the content's top left corner
        Ref<SceneObject> obj;  // null while it is out of view
        bool needHide = false; // set by the owner: scrolling does not show the cell, and SortMove closes its gap
    };

    int m_Direction = 0; // 1 scrolls vertically, any other value horizontally
    int m_Row = 1;       // cells per line
    float m_Spacing = 0;
    Ref<SceneObject> m_CellGameObject; // the template; if null, the content's first child

    CellCallback m_FuncOnClickCallBack; // both are only kept for the owner
    Callback<int, bool, SceneObject*> m_FuncOnButtonClickCallBack;
    int allCount = 0; // the objects cloned so far

    void Init(const CellCallback& fill, const CellCallback& onClick = {}); // later calls only replace the callbacks
    void ShowList(int count); // a different count than before also scrolls back to the start
    void UpdateCheck();       // gives objects to the cells in view, and takes them from the others
    void UpdateList();        // refills the cells in view
    void UpdateCell(int oneBasedIndex);
    void UpdateSize(); // reads the viewport's size again; a resize does so by itself

    // Calls back at once for a cell in view, otherwise in the next update.
    void ScrollToCell(int index, const Callback<>& callback);

    // Slides the next 25 cells that are not hidden into the slots from `start` on. The records keep their old places,
    // so the callback should show the list again.
    void SortMove(int start, const Callback<>& callback);

    void ShowAndSetCell(int index); // gives the cell an object without filling it
    int GetIndexByPosition(const Vector3& position) const;
    bool IsOutRange(float coordinate) const { return IsBefore(coordinate) || IsBehind(coordinate); }

    std::span<CellInfo> CellInfos() { return m_CellInfos; }
    void IsClearList(bool value) { m_IsClearList = value; } // ShowList then forgets all records, and their needHide
    void DisposeAll();
    void ScrollRectListener(const Vector2&);
    static void Func(const CellCallback& callback, SceneObject* cell, bool = false); // the cell's name is its index

    void OnPooled() override;                            // the next user finds an empty grid
    void OnEnable() override { ScrollRectListener({}); } // it may have been scrolled while it was hidden
    void OnRectChanged() override;
    void Update() override;
    bool NeedsRect() const override { return true; }

private:
    struct Jump {
        Callback<> callback;
        std::optional<int> sortStart;
    };
    struct Slide {
        int index;
        Ref<SceneObject> obj;
        Vector3 from, to;
    };

    bool IsVertical() const { return m_Direction == 1; }
    bool IsMoving() const { return !m_vJumps.empty() || !m_vSlideEnds.empty(); }
    bool HasCell(int index) const { return index >= 0 && index < std::ssize(m_CellInfos); }
    UIRect* Content() const { return m_ScrollRect ? m_ScrollRect->Content() : nullptr; }
    float Coordinate(const CellInfo& cell) const { return IsVertical() ? cell.pos.y : cell.pos.x; }
    bool IsBefore(float coordinate) const;
    bool IsBehind(float coordinate) const;
    std::pair<int, int> CellsInView() const; // the end is exclusive
    Vector3 CellPosition(int index) const;

    void SizeContent();
    void CheckAnchors(UIRect& rect) const;
    void CheckCell(UIRect& cell) const;
    SceneObject& AddCell();
    void ReturnCell(int index);
    void StartJump(int index, const Jump& jump);
    void EndJump(const Jump& jump);
    void StartSlide(int start, const Callback<>& callback);
    void StepSlide();

    CellCallback m_FuncCallBackFunc;
    Ref<ScrollView> m_ScrollRect;
    Vector2 m_PlaneSize, m_CellSize;
    std::vector<CellInfo> m_CellInfos;
    Ref<SceneObject> m_Blank; // a copy of the template that is never filled; cells are cloned from it
    std::vector<Ref<SceneObject>> poolsObj;
    int m_MaxCount = -1;
    int m_ShownBegin = 0, m_ShownEnd = 0; // only the cells in this range may have objects
    Epoch m_Layout;
    bool m_IsClearList = false;

    std::vector<Jump> m_vJumps;
    std::vector<Slide> m_vSlides;
    std::vector<Callback<>> m_vSlideEnds;
    float m_fSlideTime = 0;

    FIELDS(m_Direction, m_Row, m_Spacing, m_CellGameObject)
};

}
