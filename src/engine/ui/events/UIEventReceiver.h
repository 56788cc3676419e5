#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/events/UIEvent.h"

namespace engine {

class UIRect;

// Base of components that receive UI events. A component receives exactly the events whose handlers its class
// overrides:
//
//     class Beeper : public UIEventReceiver {
//         TYPE(Beeper, UIEventReceiver)
//         void OnPointerClick(PointerData& pointer) override;
//     };
class UIEventReceiver : public Component {
    TYPE(UIEventReceiver, Component)
public:
    UIRect& GetRect() const;
    bool NeedsRect() const override { return true; }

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

    // Called when a pointer lets go of what it has pressed or dragged, after the events of its release, and also if
    // these were intercepted or can't come. It ends what they would have ended, but tells no listeners.
    virtual void OnPointerGone(const PointerData&) {}

    // Dispatches an event to its handler. A class that overrides this receives all events.
    virtual void OnEvent(UIEvent event, EventData& data);

    bool Receives(UIEvent event) const { return Type().hooks & HookOf(event); }

    // Adds a bit for each overridden event handler, above the bits of Component's hooks.
    template<class T> static constexpr uint32_t HooksOf();

private:
    static constexpr uint32_t HookOf(UIEvent event) { return 1u << (32 - UIEventCount + static_cast<int>(event)); }
};

// Returns true to withhold the event from this receiver.
using EventFilter = bool (*)(UIEventReceiver& receiver, EventData& data);

// Sends an event to each enabled component of an active object that receives it. Returns false if there is no such
// component or the target is null. Components that the filter skips still count as receivers.
bool SendEvent(SceneObject* target, UIEvent event, EventData& data, EventFilter isLeftOut = nullptr);
// Sends an event to `from` or its nearest ancestor that receives it, and returns that object or null.
SceneObject* SendEventUpwards(SceneObject* from, UIEvent event, EventData& data);
// Returns the object that SendEventUpwards would choose, without sending anything.
SceneObject* FindEventReceiver(SceneObject* from, UIEvent event);
bool ReceivesEvent(const SceneObject* object, UIEvent event);
// Calls OnPointerGone of each enabled receiver on an active object. Others have ended their press when they were
// disabled.
void LetGo(SceneObject* object, const PointerData& pointer);

template<class T> constexpr uint32_t UIEventReceiver::HooksOf() {
    // Unless T or one of its bases overrides OnDrag, &T::OnDrag is a member pointer of UIEventReceiver.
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
