#pragma once

#include "core/Engine.h"
#include "engine/ui/controls/ScrollArea.h"
#include "framework/instance/PooledPart.h"
#include "ui/widgets/list/ListView.h"

namespace morvane {

// Passes the drags of an item that receives pointer events itself on to the list or scroll view around it.
class DragScrollRectBox : public UIEventReceiver {
    TYPE(DragScrollRectBox, UIEventReceiver)
public:
    Ref<ListView> DragListView; // each is looked for among the parents if it is not set
    Ref<ScrollView> DragScorll;

    void OnPooled() override; // the next use may be in another list
    void OnReuse() override { Awake(); }
    void Awake() override;
    void OnBeginDrag(PointerData& pointer) override { Relay(UIEvent::BeginDrag, pointer); }
    void OnDrag(PointerData& pointer) override { Relay(UIEvent::Drag, pointer); }
    void OnEndDrag(PointerData& pointer) override { Relay(UIEvent::EndDrag, pointer); }

private:
    void Relay(UIEvent event, PointerData& pointer);

    FIELDS(DragListView, DragScorll)
};

// Reports when the player touches a scroll view, and when its motion has settled after the release.
class DragScrollRectListener : public UIEventReceiver {
    TYPE(DragScrollRectListener, UIEventReceiver)
public:
    Ref<ScrollView> DragScorll;
    float m_EndSpeed = 0.1f; // the largest change of velocity between two moves that counts as settled
    Callback<> OnScrollBeginRoll, OnScrollEndRoll;

    void Awake() override;
    void OnPooled() override;
    void OnPointerDown(PointerData& pointer) override;
    void OnPointerUp(PointerData& pointer) override { OnPointerGone(pointer); }
    void OnPointerGone(const PointerData&) override { m_IsEndDrag = m_HasMoved = true; }
    void OnDisable() override { m_IsEndDrag = true; }
    void OnValueChange(const Vector2& position);
    void Update() override;

private:
    void Settle();

    Vector2 m_PreVelocity;
    bool m_IsBeginDrag = false, m_IsEndDrag = false;
    bool m_HasMoved = false; // since the last update, or may move in this frame

    FIELDS(DragScorll, m_EndSpeed)
};

// Moves its own rectangle against the content of a list or scroll view.
class ReverseScroll : public Component {
    TYPE(ReverseScroll, Component)
public:
    Ref<ListView> listView;
    Ref<ScrollView> scrollRect;
    float scrollSpeed = 1;

    void Awake() override;
    void OnListScroll(const Vector2& position);
    bool NeedsRect() const override { return true; }

private:
    std::array<ScrollArea*, 2> Followed() const { return {listView.Get(), scrollRect.Get()}; }

    std::array<Vector2, 2> m_nContentPos; // of each followed content, at the last move

    FIELDS(listView, scrollRect, scrollSpeed)
};

}
