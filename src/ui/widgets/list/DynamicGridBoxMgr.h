#pragma once

#include "core/Engine.h"
#include "engine/base/Epoch.h"
#include "engine/ui/controls/ScrollArea.h"
#include "framework/instance/PooledPart.h"

namespace morvane {

// A vertical list of groups, each a title and a grid of cells. Every cell has an empty placeholder; those in view get
// an object from a pool, which grows by a few objects a frame. It sits on the content of a ScrollView two levels up.
// Author that content as high as the view: the pool has cells for twice its height.
//
//     box.Init({12, 40}, {this, &Bag::FillCell}, {this, &Bag::FillTitle});
//     box.RefreshScrollHeight();
//     box.GetScrollWorldConner(); // again whenever the scroll view has moved on screen
class DynamicGridBoxMgr : public Component {
    TYPE(DynamicGridBoxMgr, Component)
public:
    using OnShowItemDelegate = Callback<SceneObject*, int /*wrapIndex*/, int /*groupIdx*/>;

    struct CellData {
        int GroupId = 0, CellId = 0;
        Ref<UIRect> Rect;
        bool IsInited = false; // counts as shown, even if the pool had no object for it
        Ref<Transform> PoolObj;
    };

    Ref<Transform> TitleTemplate, ContentTemplate, CellTemplate; // ContentTemplate has a GridGroup
    Ref<SceneObject> PoolObj;
    Ref<Transform> PoolRoot; // the parent of idle objects, which should hide them
    OnShowItemDelegate OnShowItem, OnShowTitleItem;
    float Title_h = 0, Cell_w = 0, Cell_h = 0;
    Vector2 SR_size; // the scroll view's size at Init

    // Builds the groups, in place of earlier ones.
    void Init(
        const std::vector<int>& counts, const OnShowItemDelegate& showItem, const OnShowItemDelegate& showTitleItem);

    void GetScrollWorldConner(); // captures the rectangle that counts as in view
    void WrapContent();          // fills the placeholders in view and empties the others
    void Refresh() { WrapContent(); }
    void RefreshScrollHeight(); // sets the height to the sum of all children's heights
    float GetContentHeight(int count) const;

    Transform* GetOne(); // takes an idle object; null if there is none
    bool IsInView(const UIRect& rect) const;
    void UpdateItem(Transform* placeholder, int index, int group);
    void UpdateTitleItem(Transform* title, int index, int group);

    void Awake() override;
    void OnPooled() override { DropOutside(*this, OnShowItem, OnShowTitleItem); }
    void Update() override;
    bool NeedsRect() const override { return true; }

private:
    struct Group {
        Ref<SceneObject> title;
        Ref<UIRect> grid;
        std::vector<CellData> cells;
        int shownCount = 0;
    };

    SceneObject& AddClone(const Transform& original, SceneObject& parent);
    void OnScrollChanged(const Vector2&);
    void Release(CellData& cell);
    void FindChanges(Group& group);

    Ref<ScrollView> m_Scroll;
    std::vector<Group> m_CellMap;
    std::vector<std::pair<int, int>> m_vEntering; // scratch for WrapContent: group and cell
    std::vector<Ref<Transform>> m_Pools;
    std::array<Vector3, 4> m_SRWorldConner;
    Vector2 m_InitPosition; // the content's, at Init
    int m_nLineShowCnt = 1, m_PoolSize = 25, m_SpawnPerFrame = 5;
    Epoch m_Init;
    bool m_IsMgrInited = false, m_PoolInited = false, m_bNeedsLayout = false;

    FIELDS(TitleTemplate, ContentTemplate, CellTemplate, PoolObj, PoolRoot)
};

}
