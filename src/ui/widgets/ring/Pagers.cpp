/*
 * Turns pointer input into page changes. The banner judges a press on its release, and the click
 * handler relies on that verdict, so it must come after. The gallery holds the current page, has
 * its owner show it through a callback and then marks the dot. Swipes, taps and the slide methods
 * go through Turn, which stops at both ends.
 */
#include "ui/widgets/ring/Pagers.h"

#include "engine/base/Fields.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

REGISTER(BanerScroll)
REGISTER(GallerySlider)

void BanerScroll::OnPointerUp(PointerData& pointer) {
    // With the default of 20, a release 20 pixels away is still a tap, and one 21 pixels to the
    // left is a swipe that passes true.
    isScroll = std::abs(pointer.position.x - beginX) > sensitive;
    if (isScroll) ScrollAction(pointer.position.x < beginX);
}

void BanerScroll::OnPointerClick(PointerData&) {
    if (!isScroll) ClickAction();
}

void GallerySlider::Init(int count, const Callback<int>& onShowItem) {
    if (count <= 0 || !onShowItem || m_CachePools.empty()) return;

    // Spare dots are hidden, and pages beyond the last dot have none.
    for (int i = 0; i < std::ssize(m_CachePools); ++i)
        if (m_CachePools[i]) m_CachePools[i]->Owner().SetActive(i < count);

    m_TotalSlices = count;
    m_CurrentIdx = 0;
    m_OnShowItem = onShowItem;
    DoChangePage(0);
}

void GallerySlider::DoChangePage(int page) {
    const Ref<GallerySlider> self = this;
    const int current = m_CurrentIdx;
    m_OnShowItem(page);
    if (self && m_CurrentIdx == current) RefreshDotCell(page); // unless the callback has turned the page again
}

void GallerySlider::RefreshDotCell(int page) {
    constexpr float Narrow = 25, Wide = 60;
    for (int i = 0; i < std::min<int64_t>(m_TotalSlices, std::ssize(m_CachePools)); ++i) {
        LayoutElement* dot = m_CachePools[i].Get();
        if (!dot) continue;

        dot->SetPreferredSize(Axis::Horizontal, i == page ? Wide : Narrow);
        if (SceneObject* look = dot->Owner().Find("Select")) look->SetActive(i == page);
        if (SceneObject* look = dot->Owner().Find("UnSelect")) look->SetActive(i != page);
    }
}

void GallerySlider::Turn(int pages) {
    const int page = m_CurrentIdx + pages;
    if (page < 0 || page >= m_TotalSlices) return;

    m_CurrentIdx = page;
    DoChangePage(page);
}

void GallerySlider::OnBeginDrag(PointerData& pointer) {
    m_IsDraging = true;
    m_vBeginPoint = pointer.position;
}

void GallerySlider::OnEndDrag(PointerData& pointer) {
    m_IsDraging = false;
    // A drag needs no minimum width; only one that ends at the x where it began turns nothing.
    if (pointer.position.x != m_vBeginPoint.x) Turn(pointer.position.x < m_vBeginPoint.x ? 1 : -1);
}

void GallerySlider::OnPointerClick(PointerData& pointer) {
    const SceneObject* page = pointer.hit.object.Get();
    // The side of the tapped object is the sign of its local x. Zero also covers a missing hit and
    // a drag under way.
    const float side = page && !m_IsDraging ? page->GetTransform().LocalPosition().x : 0;
    if (side != 0) Turn(side > 0 ? 1 : -1);
}

}
