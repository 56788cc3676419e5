/*
 * Shows long grouped lists with a limited set of pooled objects, which move between light
 * placeholders as the view scrolls. Awake checks and measures the templates, then Init builds
 * titles, grids and placeholders, and Update clones the pool a few objects at a time. Once the
 * pool is full, Update calls WrapContent, and later scroll events do so too. Visibility is tested
 * against the corners that GetScrollWorldConner captured, so these must be current before the view
 * is filled. Callbacks may destroy the list or call Init again, so the loops around them check a
 * self reference and an epoch mark.
 */
#include "ui/widgets/list/DynamicGridBoxMgr.h"

#include "core/Logger.h"
#include "engine/ui/layout/GridGroup.h"
#include "ui/widgets/list/ItemTemplates.h"
#include "ui/widgets/list/ListGeometry.h"

#include <cmath>

namespace morvane {

REGISTER(DynamicGridBoxMgr)

static Vector2 ScaledSize(const Transform& transform) {
    // Includes the template's own scale: 100 units wide at a scale of 0.5 count as 50.
    return Scale(UIRect::Of(transform.Owner()).Size(), {transform.LocalScale().x, transform.LocalScale().y});
}

void DynamicGridBoxMgr::Awake() {
    const std::pair<bool, const char*> needed[] = {{!!TitleTemplate, " 没有指定Title模板"},
        {!!CellTemplate, " 没有指定Cell模板"}, {!!ContentTemplate, " 没有指定Content模板"},
        {!!PoolObj, " 没有指定内存池实例模板"}, {!!PoolRoot, " 没有指定内存池根节点"}};
    // Stops at the first missing reference, because the checks below dereference them.
    for (const auto& [isSet, message] : needed)
        if (!isSet) return Logger::Warning("滚动窗口：" + Name() + message);
    for (const Ref<Transform>& original : {TitleTemplate, ContentTemplate, CellTemplate})
        if (!IsUsableTemplate(&original->Owner(), Owner())) return;
    if (!IsUsableTemplate(PoolObj.Get(), PoolRoot->Owner())) return;
    if (!As<UIRect>(TitleTemplate.Get()) || !As<UIRect>(CellTemplate.Get()))
        return Logger::Error("the grid '" + Name() + "' needs a title and a cell with a UIRect");

    Title_h = ScaledSize(*TitleTemplate).y;
    Cell_w = ScaledSize(*CellTemplate).x;
    Cell_h = ScaledSize(*CellTemplate).y;
    const SceneObject* view = Owner().Parent() ? Owner().Parent()->Parent() : nullptr;
    // The negated comparison also rejects a size that is not a number. Both sizes are divisors
    // below.
    if (!view || !view->Get<ScrollView>() || !(Cell_w > 0 && Cell_h > 0))
        return Logger::Error("the grid '" + Name() + "' needs a scroll view two levels up, and a cell with a size");
    // Set only after the checks above have passed, so Init can take a null m_Scroll as a sign that
    // setup failed.
    m_Scroll = view->Get<ScrollView>();

    // The pool holds two screens of cells, and a line of them fills the width exactly.
    const Vector2 size = UIRect::Of(Owner()).Size();
    // A list of 500 by 600 with cells of 120 by 130 gets floor(4.17) = 4 cells a line and a pool
    // of 5 * 2 * 4 = 40. The grid's cells then become 500 / 4 = 125 wide. A cell wider than the
    // list still gets a line of one, which also keeps the count usable as a divisor.
    m_nLineShowCnt = std::max(1, SaturatedCount(std::floor(size.x / Cell_w)));
    m_PoolSize = SaturatedCount(std::ceil(size.y / Cell_h) * 2.0 * m_nLineShowCnt);
    if (auto* grid = ContentTemplate->Owner().Get<GridGroup>())
        grid->SetCellSize({size.x / static_cast<float>(m_nLineShowCnt), Cell_h});
}

SceneObject& DynamicGridBoxMgr::AddClone(const Transform& original, SceneObject& parent) {
    SceneObject& clone = CloneItem(original.Owner(), parent);
    clone.GetTransform().SetLocalScale(Vector3::One);
    clone.SetActive(true);
    return clone;
}

void DynamicGridBoxMgr::Init(
    const std::vector<int>& counts, const OnShowItemDelegate& showItem, const OnShowItemDelegate& showTitleItem) {
    if (!m_Scroll || !TitleTemplate || !CellTemplate || !ContentTemplate || !PoolObj)
        return Logger::Error("the grid '" + Name() + "' is not set up");

    OnShowItem = showItem;
    OnShowTitleItem = showTitleItem;
    SR_size = m_Scroll->GetRect().Size();
    // The member is emptied first, so code that runs during the teardown finds no half-destroyed
    // groups.
    for (Group& group : std::exchange(m_CellMap, {})) {
        // Must come before the grid is destroyed: pooled objects are children of its placeholders
        // and would go with it.
        for (CellData& cell : group.cells) Release(cell);
        if (group.title) DestroyNow(group.title.Get());
        if (group.grid) DestroyNow(&group.grid->Owner());
    }
    for (SceneObject* original :
        {&TitleTemplate->Owner(), &CellTemplate->Owner(), &ContentTemplate->Owner(), PoolObj.Get()})
        HideTemplate(*original);
    // Removing the listener first keeps repeated calls of Init from subscribing twice.
    m_Scroll->valueChanged.Remove(this);
    m_Scroll->valueChanged.Add(this, &DynamicGridBoxMgr::OnScrollChanged);
    m_InitPosition = UIRect::Of(Owner()).AnchoredPosition();

    const Ref<DynamicGridBoxMgr> self = this;
    const Epoch::Mark init = m_Init.Next();
    m_IsMgrInited = true;
    m_PoolInited = false; // the next update fills the view
    m_bNeedsLayout = true;
    // Loops over a copy, since the title callback may change or free the caller's vector. A
    // negative count gives a title with an empty grid of height 0.
    for (int id = 0; const int count : std::vector(counts)) {
        Group& group = m_CellMap.emplace_back();
        group.title = &AddClone(*TitleTemplate, Owner());
        group.grid = &UIRect::Of(AddClone(*ContentTemplate, Owner()));
        group.grid->SetSizeWithCurrentAnchors(Axis::Horizontal, UIRect::Of(Owner()).Size().x);
        group.grid->SetSizeWithCurrentAnchors(Axis::Vertical, GetContentHeight(count));
        for (int i = 0; i < count; ++i) {
            SceneObject& placeholder = AddClone(*CellTemplate, group.grid->Owner());
            placeholder.SetName("Cell" + std::to_string(i));
            group.cells.push_back({id, i, &UIRect::Of(placeholder), false, {}});
        }

        // Comes last in the pass, because a nested Init replaces m_CellMap and would leave `group`
        // dangling.
        UpdateTitleItem(&group.title->GetTransform(), id, id);
        if (!self || !init) return;
        ++id;
    }
}

// With a pool size of 40 and 5 objects a frame, an empty pool takes eight updates to fill, and the
// ninth fills the view.
void DynamicGridBoxMgr::Update() {
    if (!m_IsMgrInited || m_PoolInited || !PoolObj || !PoolRoot) return;

    for (int i = 0; i < m_SpawnPerFrame; ++i) {
        // After a repeated Init the released objects are back in the pool, so a full one goes
        // straight to filling. The flag then stays set while m_Pools shrinks, as lent objects are
        // not in it.
        m_PoolInited = std::ssize(m_Pools) >= m_PoolSize;
        if (m_PoolInited) return WrapContent();

        Transform& object = CloneItem(*PoolObj, PoolRoot->Owner()).GetTransform();
        object.SetLocalPosition({});
        m_Pools.push_back(&object);
    }
}

// The scroll view also reports the content's new height. Filling then, before the pool is full, would leave the first
// screen empty.
void DynamicGridBoxMgr::OnScrollChanged(const Vector2&) {
    if (m_PoolInited || UIRect::Of(Owner()).AnchoredPosition() != m_InitPosition) WrapContent();
}

float DynamicGridBoxMgr::GetContentHeight(int count) const {
    // Ten cells at 4 a line make ceil(2.5) = 3 lines, so a cell height of 130 gives 390.
    return std::ceil(static_cast<float>(std::max(count, 0)) / static_cast<float>(m_nLineShowCnt)) * Cell_h;
}

void DynamicGridBoxMgr::RefreshScrollHeight() {
    // Adds the heights as they are now, so the groups must have been built by Init.
    float height = 0;
    for (const SceneObject* child : Owner().Children())
        if (const auto* rect = child->Get<UIRect>()) height += rect->Size().y;

    UIRect::Of(Owner()).SetSizeWithCurrentAnchors(Axis::Vertical, height);
}

// ---- The view

void DynamicGridBoxMgr::GetScrollWorldConner() {
    if (m_Scroll) m_SRWorldConner = m_Scroll->GetRect().WorldCorners();
}

// Each box is given by two opposite corners. Boxes that only touch overlap too.
static bool Overlap(const Vector3& a0, const Vector3& a2, const Vector3& b0, const Vector3& b2, float tolerance) {
    auto along = [&](float Vector3::*axis) {
        // Compares the summed lengths with twice the distance between the centres. For 0 to 10 and
        // 8 to 12 that is 10 + 4 >= |10 - 20|, an overlap; for 0 to 10 and 11 to 13 it is 12
        // against 14, none. The absolute values make the order of the corners irrelevant.
        return std::abs(a0.*axis - a2.*axis) + std::abs(b0.*axis - b2.*axis) + tolerance >=
            std::abs(a0.*axis + a2.*axis - b0.*axis - b2.*axis);
    };
    return along(&Vector3::y) && along(&Vector3::x);
}

bool DynamicGridBoxMgr::IsInView(const UIRect& rect) const {
    const auto corners = rect.WorldCorners();
    return Overlap(m_SRWorldConner[0], m_SRWorldConner[2], corners[0], corners[2], 0);
}

// Takes the view into the grid's own space once, instead of taking every placeholder into the world.
void DynamicGridBoxMgr::FindChanges(Group& group) {
    constexpr float Rounding = 0.01f;
    if (!group.grid) return;

    const Matrix4x4 toGrid = group.grid->WorldToLocal();
    const Vector3 low = toGrid.MultiplyPoint3x4(m_SRWorldConner[0]), high = toGrid.MultiplyPoint3x4(m_SRWorldConner[2]);
    const auto bounds = group.grid->LocalCorners();
    // A group outside the view can be skipped only if it showed nothing. Otherwise its cells must
    // still be visited to release their objects.
    if (group.shownCount == 0 && !Overlap(low, high, bounds[0], bounds[2], Rounding)) return;

    group.shownCount = 0;
    for (CellData& cell : group.cells) {
        const UIRect* rect = cell.Rect.Get();
        if (!rect) continue;

        // Position plus scaled corners gives the placeholder's box in grid space, provided that it
        // is not rotated against the grid.
        const Vector3 &position = rect->LocalPosition(), &scale = rect->LocalScale();
        const Vector2 min = rect->LocalRect().Min(), max = rect->LocalRect().Max();
        if (Overlap(low, high, position + Scale(scale, {min.x, min.y, 0}), position + Scale(scale, {max.x, max.y, 0}),
                Rounding)) {
            ++group.shownCount;
            if (!cell.IsInited) m_vEntering.emplace_back(cell.GroupId, cell.CellId);
        } else if (cell.IsInited || cell.PoolObj) {
            // A cell can hold an object without IsInited when UpdateItem was called on it
            // directly, hence the second test.
            Release(cell);
        }
    }
}

// Objects go back to the pool before any is taken, so that a long jump does not run it dry.
void DynamicGridBoxMgr::WrapContent() {
    // New placeholders all lie in one place until they are laid out, and would empty the pool.
    if (!CanvasPass::IsRebuildingLayout() && std::exchange(m_bNeedsLayout, false)) CanvasPass::Run();

    m_vEntering.clear();
    for (Group& group : m_CellMap) FindChanges(group);

    const Ref<DynamicGridBoxMgr> self = this;
    const Epoch::Mark init = m_Init.Now();
    // The callback may run WrapContent again and rewrite m_vEntering, so the size is read anew in
    // each pass and the entry is copied. Setting IsInited before the call keeps a cell from being
    // filled twice.
    for (size_t i = 0; self && init && i < m_vEntering.size(); ++i) {
        const auto [group, index] = m_vEntering[i];
        CellData& cell = m_CellMap[group].cells[index];
        if (!std::exchange(cell.IsInited, true)) UpdateItem(cell.Rect.Get(), index, group);
    }
}

// ---- Pooled objects

Transform* DynamicGridBoxMgr::GetOne() {
    // References to destroyed objects are dropped first, so null is returned only when no usable
    // object is left.
    std::erase(m_Pools, nullptr);
    if (m_Pools.empty()) return nullptr;

    Transform* object = m_Pools.back().Get();
    m_Pools.pop_back();
    return object;
}

void DynamicGridBoxMgr::Release(CellData& cell) {
    cell.IsInited = false;
    Transform* object = std::exchange(cell.PoolObj, nullptr).Get();
    if (!object || !PoolRoot) return;

    // The object stays active here; hiding it is left to the pool root.
    m_Pools.push_back(object);
    object->SetLocalPosition({});
    object->Owner().SetParent(&PoolRoot->Owner(), false);
}

void DynamicGridBoxMgr::UpdateItem(Transform* placeholder, int index, int group) {
    // The method is public, so both indices are checked before they reach m_CellMap.
    const bool isListed =
        group >= 0 && group < std::ssize(m_CellMap) && index >= 0 && index < std::ssize(m_CellMap[group].cells);
    if (!placeholder || !isListed || !OnShowItem) return;

    // A placeholder that has an object keeps it.
    Ref<Transform>& held = m_CellMap[group].cells[index].PoolObj;
    if (!held) held = GetOne();
    if (!held) return;
    // Makes the count nonzero, so FindChanges does not skip this group later, even after a direct
    // call.
    ++m_CellMap[group].shownCount;

    // Reparenting and activating can run other code that destroys the object or rebuilds
    // m_CellMap. So the object is checked before each step, `held` is not used after SetParent,
    // and the callback is a copy.
    const Ref<SceneObject> object = &held->Owner();
    const OnShowItemDelegate show = OnShowItem;
    held->SetLocalScale(Vector3::One);
    object->SetParent(&placeholder->Owner(), false);
    if (object) object->GetTransform().SetLocalPosition({});
    if (object) object->SetActive(true);
    if (object) show(object.Get(), index, group);
}

void DynamicGridBoxMgr::UpdateTitleItem(Transform* title, int index, int group) {
    // A copy, since the callback may call Init, which replaces the member.
    const OnShowItemDelegate show = OnShowTitleItem;
    if (title) show(&title->Owner(), index, group);
}

}
