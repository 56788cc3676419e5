#pragma once

#include "engine/ui/events/UIEventReceiver.h"
#include "engine/ui/layout/LayoutElement.h"
#include "framework/instance/PooledPart.h"

namespace morvane {

// Distinguishes a horizontal swipe on a banner from a tap. The owner turns the pages.
class BanerScroll : public UIEventReceiver {
    TYPE(BanerScroll, UIEventReceiver)
public:
    float sensitive = 20;        // the pixels that a swipe must exceed
    Callback<bool> ScrollAction; // true for a swipe to the left
    Callback<> ClickAction;

    void OnPooled() override { DropOutside(*this, ScrollAction, ClickAction); }
    void OnPointerDown(PointerData& pointer) override { beginX = pointer.position.x; }
    void OnPointerUp(PointerData& pointer) override;
    void OnPointerClick(PointerData&) override;

private:
    float beginX = 0;
    bool isScroll = false;

    FIELDS(sensitive)
};

// Keeps a gallery's current page, turns it on a swipe or a tap beside the centre, and marks it in a row of dots.
class GallerySlider : public UIEventReceiver {
    TYPE(GallerySlider, UIEventReceiver)
public:
    std::vector<Ref<LayoutElement>> m_CachePools; // the dots, each with the children "Select" and "UnSelect"

    void Init(int count, const Callback<int>& onShowItem); // shows page 0; does nothing without pages, callback or dots
    void DoChangePage(int page);                           // shows and marks a page without making it the current one
    void SlideLeft() { Turn(1); }
    void SlideRight() { Turn(-1); }

    void OnPooled() override { DropOutside(*this, m_OnShowItem); }
    void OnBeginDrag(PointerData& pointer) override;
    void OnDrag(PointerData&) override {} // Only a receiver of drags gets their begin and end.
    void OnEndDrag(PointerData& pointer) override;
    void OnPointerClick(PointerData& pointer) override;
    void OnPointerGone(const PointerData& pointer) override { m_IsDraging = m_IsDraging && !pointer.isDragging; }
    void OnDisable() override { m_IsDraging = false; } // A hidden gallery gets no end of its drag.

private:
    void Turn(int pages);
    void RefreshDotCell(int page);

    Callback<int> m_OnShowItem;
    Vector2 m_vBeginPoint;
    int m_TotalSlices = 0, m_CurrentIdx = 0;
    bool m_IsDraging = false;

    FIELDS(m_CachePools)
};

}
