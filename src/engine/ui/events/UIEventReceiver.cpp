/*
 * Delivers UI events to the components of an object and finds which object up the hierarchy would
 * take one. IsReceiver decides for the senders and finders alike, by the handlers that a class
 * overrides, so FindEventReceiver and SendEventUpwards agree on the object. SendEvent then calls
 * OnEvent, which maps the event to its virtual handler. LetGo stands apart: it skips that test and
 * reaches every enabled receiver.
 */
#include "engine/ui/events/UIEventReceiver.h"

#include "engine/scene/FrameLists.h"
#include "engine/ui/core/UIRect.h"

namespace engine {

REGISTER(UIEventReceiver)

UIRect& UIEventReceiver::GetRect() const { return UIRect::Of(Owner()); }

void UIEventReceiver::OnEvent(UIEvent event, EventData& data) {
    // The data must match the event: AsPointer returns null for plain EventData, and AsMove for
    // anything but MoveData. The call is virtual, so it lands in the override.
    auto pointer = [&](void (UIEventReceiver::*hook)(PointerData&)) { (this->*hook)(*data.AsPointer()); };
    switch (event) {
    case UIEvent::PointerEnter: return pointer(&UIEventReceiver::OnPointerEnter);
    case UIEvent::PointerExit: return pointer(&UIEventReceiver::OnPointerExit);
    case UIEvent::PointerDown: return pointer(&UIEventReceiver::OnPointerDown);
    case UIEvent::PointerUp: return pointer(&UIEventReceiver::OnPointerUp);
    case UIEvent::PointerClick: return pointer(&UIEventReceiver::OnPointerClick);
    case UIEvent::InitializePotentialDrag: return pointer(&UIEventReceiver::OnInitializePotentialDrag);
    case UIEvent::BeginDrag: return pointer(&UIEventReceiver::OnBeginDrag);
    case UIEvent::Drag: return pointer(&UIEventReceiver::OnDrag);
    case UIEvent::EndDrag: return pointer(&UIEventReceiver::OnEndDrag);
    case UIEvent::Drop: return pointer(&UIEventReceiver::OnDrop);
    case UIEvent::Scroll: return pointer(&UIEventReceiver::OnScroll);
    case UIEvent::UpdateSelected: return OnUpdateSelected(data);
    case UIEvent::Select: return OnSelect(data);
    case UIEvent::Deselect: return OnDeselect(data);
    case UIEvent::Move: return OnMove(*data.AsMove());
    case UIEvent::Submit: return OnSubmit(data);
    case UIEvent::Cancel: return OnCancel(data);
    }
}

static bool IsReceiver(const Component& component, UIEvent event) {
    // The type test must come before the cast, since the list holds components of all kinds.
    return component.IsActiveAndEnabled() && component.Is<UIEventReceiver>() &&
        static_cast<const UIEventReceiver&>(component).Receives(event);
}

// Collects the receivers before calling the first, because a handler may disable the others. Nested calls share one
// list, each appending its own range.
bool SendEvent(SceneObject* target, UIEvent event, EventData& data, EventFilter isLeftOut) {
    if (!target) return false;

    static auto& receivers = *new std::vector<Ref<UIEventReceiver>>;
    const size_t first = receivers.size();
    for (Component* component : target->Components())
        if (IsReceiver(*component, event)) receivers.push_back(static_cast<UIEventReceiver*>(component));
    // Fixed before the first call, because nested sends append behind it. They may also move the
    // list's storage, hence the indices.
    const size_t end = receivers.size();

    for (size_t i = first; i < end; ++i) {
        UIEventReceiver* receiver = receivers[i].Get();
        // The reference is null if an earlier handler has destroyed this receiver. One that was
        // merely disabled still gets the event.
        if (!receiver) continue;
        try {
            if (!isLeftOut || !isLeftOut(*receiver, data)) receiver->OnEvent(event, data);
        } catch (const std::exception& error) { LogHookFailure(*receiver, error.what()); }
    }

    receivers.resize(first);
    // Counts receivers, not successful calls, so one that threw still stops SendEventUpwards from
    // climbing further.
    return end > first;
}

SceneObject* SendEventUpwards(SceneObject* from, UIEvent event, EventData& data) {
    while (from && !SendEvent(from, event, data)) from = from->Parent();
    return from;
}

bool ReceivesEvent(const SceneObject* object, UIEvent event) {
    if (!object) return false;
    for (const Component* component : object->Components())
        if (IsReceiver(*component, event)) return true;
    return false;
}

void LetGo(SceneObject* object, const PointerData& pointer) {
    if (!object) return;
    // Reads the component list anew at each step, because OnPointerGone may change it.
    for (size_t i = 0; i < object->Components().size(); ++i) {
        Component* component = object->Components()[i];
        if (component->IsActiveAndEnabled() && component->Is<UIEventReceiver>())
            static_cast<UIEventReceiver*>(component)->OnPointerGone(pointer);
    }
}

SceneObject* FindEventReceiver(SceneObject* from, UIEvent event) {
    while (from && !ReceivesEvent(from, event)) from = from->Parent();
    return from;
}

}
