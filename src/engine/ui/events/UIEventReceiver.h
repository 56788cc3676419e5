#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/events/UIEvent.h"

namespace engine {

class UIRect;

// Base of components that take part in the interface. A class overrides the events it receives, and objects are found
// for an event by what the classes of their components override:
//
//     class Beeper : public UIEventReceiver {
//         TYPE(Beeper, UIEventReceiver)
//         void OnPointerClick(PointerData& pointer) override;
//     };
class UIEventReceiver : public Component {
    TYPE(UIEventReceiver, Component)
public:
    UIRect& GetRect() const;

    virtual void OnPointerEnter(PointerData&) {}
    virtual void OnPointerExit(PointerData&) {}
    virtual void OnPointerDown(PointerData&) {}
    virtual void OnPointerUp(PointerData&) {}
    virtual void OnPointerClick(PointerData&) {}
    virtual void OnInitializePotentialDrag(PointerData&) {}
    virtual void OnBeginDrag(PointerData&) {}
    virtual void OnDrag(PointerData&) {}
    virtual void OnEndDrag(PointerData&) {}
    virtual void OnDrop(PointerData&) {}
    virtual void OnScroll(PointerData&) {}
    virtual void OnUpdateSelected(EventData&) {}
    virtual void OnSelect(EventData&) {}
    virtual void OnDeselect(EventData&) {}
    virtual void OnMove(MoveData&) {}
    virtual void OnSubmit(EventData&) {}
    virtual void OnCancel(EventData&) {}

    // Every event comes through here and goes on to its own function above. Who overrides this one receives them all.
    virtual void OnEvent(UIEvent event, EventData& data);

    bool Receives(UIEvent event) const { return Type().hooks & HookOf(event); }

    // Events are hooks like those of any component, in the upper bits.
    template<class T> static constexpr uint32_t HooksOf();

private:
    static constexpr uint32_t HookOf(UIEvent event) { return 1u << (32 - UIEventCount + static_cast<int>(event)); }
};

// Answers true for a receiver that shall not be told.
using EventFilter = bool (*)(UIEventReceiver& receiver, EventData& data);

// Tells all enabled components of an active object that receive this event; false if there are none. Those whom the
// filter has left out count as told. No object, no receivers.
bool SendEvent(SceneObject* target, UIEvent event, EventData& data, EventFilter isLeftOut = nullptr);
// Tells the nearest object that receives it, from here upwards, and answers which one that was.
SceneObject* SendEventUpwards(SceneObject* from, UIEvent event, EventData& data);
// The same search, but nobody is told.
SceneObject* FindEventReceiver(SceneObject* from, UIEvent event);
bool ReceivesEvent(const SceneObject* object, UIEvent event);

template<class T> constexpr uint32_t UIEventReceiver::HooksOf() {
    // &T::OnDrag is still a pointer into this class unless T, or one between, overrides it.
    auto bit = []<class Owner, class Data>(UIEvent event, void (Owner::*)(Data&)) {
        return std::is_same_v<Owner, UIEventReceiver> ? 0 : HookOf(event);
    };
    constexpr bool receivesAll = !std::is_same_v<decltype(&T::OnEvent), void (UIEventReceiver::*)(UIEvent, EventData&)>;
    return Component::HooksOf<T>() | (receivesAll ? ~(HookOf(UIEvent::PointerEnter) - 1) : 0) |
        bit(UIEvent::PointerEnter, &T::OnPointerEnter) | bit(UIEvent::PointerExit, &T::OnPointerExit) |
        bit(UIEvent::PointerDown, &T::OnPointerDown) | bit(UIEvent::PointerUp, &T::OnPointerUp) |
        bit(UIEvent::PointerClick, &T::OnPointerClick) |
        bit(UIEvent::InitializePotentialDrag, &T::OnInitializePotentialDrag) |
        bit(UIEvent::BeginDrag, &T::OnBeginDrag) | bit(UIEvent::Drag, &T::OnDrag) |
        bit(UIEvent::EndDrag, &T::OnEndDrag) | bit(UIEvent::Drop, &T::OnDrop) | bit(UIEvent::Scroll, &T::OnScroll) |
        bit(UIEvent::UpdateSelected, &T::OnUpdateSelected) | bit(UIEvent::Select, &T::OnSelect) |
        bit(UIEvent::Deselect, &T::OnDeselect) | bit(UIEvent::Move, &T::OnMove) | bit(UIEvent::Submit, &T::OnSubmit) |
        bit(UIEvent::Cancel, &T::OnCancel);
}

}
