/*
 * Passes the events it receives on to a target object, or to a listener found on or below that
 * target. Setting the target ends the press scaling on the old one before looking up the new
 * listener. Handle then shows the press, repeats the lookup on pointer down if no listener is
 * known, and forwards the event. A bit mask keeps an event that comes back here from being
 * forwarded in a loop.
 */
#include "ui/input/UIPenetrate.h"

#include "config/city/unlock/UnLockListener.h"
#include "engine/base/Trim.h"
#include "framework/instance/PooledPart.h"
#include "ui/tween/UICommonScaler.h"

namespace morvane {

REGISTER(UIPenetrate)

void UIPenetrate::TriggerGo(SceneObject* target) {
    if (target == TriggerGo()) return;

    UICommonScaler::OnDestroy(&GetScaler()); // the old target would not receive the release
    m_Listener = nullptr;
    m_TriggerGo = target;
    CheckTargetListen();
    RefreshScale();
}

void UIPenetrate::CheckTargetListen() {
    if (m_Listener || !m_TriggerGo) return;

    // A listener on the target itself wins, whatever its name; SearchListenName only matters for
    // the search below.
    m_Listener = m_TriggerGo->Get<EventTriggerListener>();
    const bool takesAny = Trim(SearchListenName).empty();
    if (m_Listener) return;

    for (EventTriggerListener* listener : m_TriggerGo->GetAllInChildren<EventTriggerListener>())
        if (!m_Listener && (takesAny || listener->Name() == SearchListenName)) m_Listener = listener;
}

bool UIPenetrate::bCommonListener() const { return m_Listener && &m_Listener->Owner() == TriggerGo(); }

// Without a target, the press feedback scales this object itself.
Transform& UIPenetrate::GetScaler() const { return m_TriggerGo ? m_TriggerGo->GetTransform() : GetTransform(); }

void UIPenetrate::OnPooled() {
    EventTriggerListener::OnPooled();
    if (m_TriggerGo && IsOutside(*this, *m_TriggerGo)) TriggerGo(nullptr);
}

void UIPenetrate::Handle(UIEvent event, EventData& data) {
    if (event == UIEvent::InitializePotentialDrag) return EventTriggerListener::Handle(event, data);

    // Each event has its own bit, so an event of value 3 sets 8. While that bit is set, the same
    // event returns at once, but a different one can still be forwarded.
    const uint32_t bit = 1u << static_cast<int>(event);
    if (m_nForwarding & bit) return;

    ShowPress(event);
    if (event == UIEvent::PointerDown) CheckTargetListen();

    // A click wakes a hidden target, but does not reach it.
    if (const Ref<SceneObject> target = m_TriggerGo;
        event == UIEvent::PointerClick && target && !target->IsActiveSelf()) {
        target->SetActive(true);
        // Activating the target runs code that may destroy it, so the reference is tested again.
        if (target) target->SetActive(false);
    }

    m_nForwarding |= bit;
    Forward(event, data);
    m_nForwarding &= ~bit;
}

void UIPenetrate::OnPointerGone(const PointerData& pointer) {
    if (!IsPressed()) return;

    EventTriggerListener::OnPointerGone(pointer);
    // The listener and the target are both released, since Forward may have sent the press to
    // either.
    if (m_Listener) LetGo(&m_Listener->Owner(), pointer);
    LetGo(TriggerGo(), pointer);
}

void UIPenetrate::Forward(UIEvent event, EventData& data) {
    // The target gets the event only if the listener's object did not take it and is a different
    // object; otherwise the same object would be asked twice.
    if (m_Listener && (SendEvent(&m_Listener->Owner(), event, data) || bCommonListener())) return;
    SendEvent(TriggerGo(), event, data);
}

}
