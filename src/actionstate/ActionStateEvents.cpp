/*
 * Turns the core's timed events and properties into pooled run-time objects, fires those whose
 * time lies in the update window, and stops the events again. RefreshEvent and
 * RebuildActionStatePropertyMap sort the objects and cache their times in parallel arrays, which
 * ProcessFrameEvent and ProcessActionStateProperty scan by index. Flags on each object keep it
 * from firing twice until ActiveEvent or ActiveProperty re-arms it. Callbacks may stop or restart
 * the state, so the loops that notify check marks of m_Start or m_Stop before they go on.
 */
#include "actionevent/ActionEvent.h"
#include "actionstate/ActionNewPool.h"
#include "actionstate/ActionState.h"
#include "core/SortUtility.h"
#include "framework/module/AFramework.h"

namespace morvane {

// ---- Events

void ActionState::RefreshEvent(const std::vector<BaseEventParameter*>* vExternEvents) {
    ActionNewPool& pool = m_pFramework->shareParams().actioNewPool();
    FreeEvents();

    if (m_pCore) m_pCore->action_event_core.BuildActionEvent(pool, m_vActionEvents);
    if (vExternEvents) {
        for (BaseEventParameter* parameter : *vExternEvents) {
            if (!parameter) continue;
            m_vActionEvents.push_back(pool.MallocActionEvent());
            m_vActionEvents.back()->Reset(parameter);
        }
    }

    // Sort only after the extern events have joined, and before the times are cached: entry i of
    // m_vEventTimes must belong to event i.
    SortUtility::QuickSortUp(m_vActionEvents, 0);
    m_vEventTimes.reserve(m_vActionEvents.size());
    for (const ActionEvent* event : m_vActionEvents) m_vEventTimes.push_back(event->GetTriggerTime());
}

void ActionState::FreeEvents() {
    // Without times, a ProcessFrameEvent loop further up the stack ends instead of indexing the
    // emptied list.
    m_vEventTimes.clear();
    while (!m_vActionEvents.empty()) {
        ActionEvent* event = m_vActionEvents.back();
        m_vActionEvents.pop_back();
        m_pFramework->shareParams().actioNewPool().FreeActionEvent(event);
    }
}

// Leaves m_bActing and the trigger counts alone, so an event still acting from before can be
// stopped later, and one that has used up its limit stays blocked.
void ActionState::ActiveEvent() {
    for (ActionEvent* event : m_vActionEvents)
        event->m_bTriggered = event->m_bFiredByStop = event->bStoped = event->bSkip = false;
}

bool ActionState::CanEventTrigger(const ActionEvent* pEvent) const {
    if (!pEvent || pEvent->m_bTriggered || !pEvent->m_pCore) return false;

    // Any positive limit means once for each start.
    const int limit = pEvent->m_pCore->totalTriggertCount;
    return limit <= 0 || pEvent->m_nTriggerCnt == 0 || pEvent->m_nTriggerCnt > limit;
}

void ActionState::AddEventTriggerCnt(ActionEvent* pEvent) {
    if (pEvent) ++pEvent->m_nTriggerCnt;
}

void ActionState::ClearEventTriggerCnts() {
    for (ActionEvent* event : m_vActionEvents) event->m_nTriggerCnt = 0;
}

bool ActionState::IsOnCurrentLayer(const ActionEvent& event) const {
    // In a plain sequence the events count for the whole state; the other types fire only those
    // meant for the animation index now playing.
    if (!m_pCore || m_pCore->seqType == EAnimSeqType::Sequence || m_pCore->isNullAnimation()) return true;
    return event.m_pCore->IsEventLayer(m_nAniIndex);
}

void ActionState::NotifyEvent(void (ActionStateCB::*method)(ActionState*, ActionEvent*), ActionEvent& event) {
    auto isCurrent = [start = m_Start.Now(), alive = Ref<ActionEvent>(&event)] { return start && alive; };
    Notify(isCurrent, [&](ActionStateCB& callback) { (callback.*method)(this, &event); });
}

// Marks the event first: a callback that ends the state must find it fired, and one that restarts it must re-arm it.
void ActionState::FireEvent(ActionEvent& event) {
    event.m_bTriggered = event.m_bActing = true;
    AddEventTriggerCnt(&event);
    NotifyEvent(&ActionStateCB::OnTriggerEvent, event);
}

// Clears m_bActing before notifying, so that a callback which stops the events again does not stop
// this one twice.
void ActionState::StopFiredEvent(ActionEvent& event) {
    event.bStoped = true;
    event.m_bActing = event.bSkip = false;
    NotifyEvent(&ActionStateCB::OnStopEvent, event);
}

void ActionState::ProcessFrameEvent() {
    const Epoch::Mark start = m_Start.Now(), stop = m_Stop.Now();
    for (size_t i = 0; i < m_vEventTimes.size(); ++i) {
        // With a window from 0.4 to 0.5, an event at 0.4 fires now and one at 0.5 waits for the
        // next update.
        if (!IsInWindow(m_vEventTimes[i])) continue;

        Ref<ActionEvent> event = m_vActionEvents[i];
        if (!CanEventTrigger(event.Get()) || !IsOnCurrentLayer(*event)) continue;

        // When an earlier event has ended the state, the rest of the window still fires, and is stopped at once.
        const bool isAfterStop = !stop;
        // StopEvent has already dealt with this one without setting m_bTriggered, so
        // CanEventTrigger alone would let it fire a second time.
        if (isAfterStop && event->m_bFiredByStop) continue;

        event->bStoped = event->bSkip = false;
        FireEvent(*event);
        // The callbacks of FireEvent may have restarted the state or freed the event, hence both
        // tests.
        if (isAfterStop && start && event) StopFiredEvent(*event);
        if (!start) return;
    }
}

void ActionState::StopEvent() {
    const Epoch::Mark start = m_Start.Now(), stop = m_Stop.Next();
    for (size_t i = 0; i < m_vActionEvents.size() && start && stop; ++i) { // a nested stop does the rest
        ActionEvent& event = *m_vActionEvents[i];
        // What remains are events that have not fired yet and ask to be triggered by the stop.
        if (!CanEventTrigger(&event) || !event.m_pCore->stopTrigger() || event.m_bFiredByStop) continue;

        // Neither m_bTriggered nor m_bActing is set, so StopActingEvents sends no OnStopEvent for
        // these.
        event.bStoped = event.m_bFiredByStop = true;
        event.bSkip = false;
        if (IsOnCurrentLayer(event)) NotifyEvent(&ActionStateCB::OnTriggerEvent, event);
    }

    if (start && stop) StopActingEvents();
}

// Stops all that has fired, also what a restart has armed again since.
void ActionState::StopActingEvents() {
    const Epoch::Mark start = m_Start.Now(), stop = m_Stop.Next();
    for (size_t i = 0; i < m_vActionEvents.size() && start && stop; ++i)
        if (m_vActionEvents[i]->m_bActing) StopFiredEvent(*m_vActionEvents[i]);
}

bool ActionState::HasEvent(EEventType eType) const {
    return std::ranges::find(m_vActionEvents, eType, &ActionEvent::GetEventType) != m_vActionEvents.end();
}

void ActionState::CollectPreload(std::vector<std::string>& vList, std::set<std::string>& vAssets) const {
    for (const ActionEvent* event : m_vActionEvents)
        if (event->m_pCore) event->m_pCore->CollectPreload(m_pFramework, vList, vAssets);
}

// ---- Properties

void ActionState::RebuildActionStatePropertyMap() {
    FreeProperties();
    if (!m_pCore) return;

    for (const ActionStatePropertyData& data : m_pCore->action_property_data) {
        m_vActionStateProperty.push_back(m_pFramework->shareParams().actioNewPool().MallocActionProperty());
        m_vActionStateProperty.back()->propertyData = data;
    }

    // FindActionStateProperty counts its ids in this sorted order, not in the authored one.
    SortUtility::QuickSortUp(m_vActionStateProperty, 0);
    for (const ActionStateProperty* property : m_vActionStateProperty) {
        const float time = property->propertyData.fTriggerTime;
        // The end of a window is exclusive, so MaxValue never falls inside one.
        m_vPropertyTimes.push_back(time < 0 ? FFloat::MaxValue : FFloat(time)); // negative: only on a hit
    }
}

void ActionState::FreeProperties() {
    for (ActionStateProperty* property : m_vActionStateProperty)
        m_pFramework->shareParams().actioNewPool().FreeActionProperty(property);

    m_vActionStateProperty.clear();
    m_vPropertyTimes.clear();
    // It may point to a property just returned to the pool; null also ends a notification of
    // SetActionStateProperty still under way.
    m_pProperty = nullptr;
}

void ActionState::ActiveProperty() {
    for (ActionStateProperty* property : m_vActionStateProperty) property->bTriggered = false;
}

void ActionState::ProcessActionStateProperty() {
    const Epoch::Mark start = m_Start.Now();
    for (size_t i = 0; i < m_vPropertyTimes.size() && start; ++i)
        if (IsInWindow(m_vPropertyTimes[i])) ApplyOnce(*m_vActionStateProperty[i]);
}

// Sets the flag before notifying, so a nested call cannot apply the property again.
// SetActionStateProperty itself ignores the flag and can apply one repeatedly.
void ActionState::ApplyOnce(ActionStateProperty& property) {
    if (!std::exchange(property.bTriggered, true)) SetActionStateProperty(&property, nullptr);
}

void ActionState::SetActionStateProperty(ActionStateProperty* pProperty, AWorldNode* pTrigger) {
    if (!pProperty) return;

    m_pProperty = pProperty;
    auto isCurrent = [this] { return m_pProperty != nullptr; }; // null after a restart or rebuild
    Notify(isCurrent, [&](ActionStateCB& callback) { callback.OnActiveProperty(pProperty, pTrigger); });
}

ActionStateProperty* ActionState::FindActionStateProperty(int dwOnHitPropertyID) const {
    // With three properties, ids 1 to 3 give indices 0 to 2, while 0 and 4 give null.
    const bool isKnown = dwOnHitPropertyID >= 1 && dwOnHitPropertyID <= std::ssize(m_vActionStateProperty);
    return isKnown ? m_vActionStateProperty[dwOnHitPropertyID - 1] : nullptr;
}

void ActionState::TriggerEventAndActionProperty(bool bReset, StateParam* param) {
    const Epoch::Mark start = m_Start.Now();
    // Held while the callbacks run, so that they can read it through GetStateParam.
    m_pStateParam = param;
    if (bReset) {
        ActiveEvent();
        ActiveProperty();
    }

    for (size_t i = 0; i < m_vActionEvents.size() && start; ++i)
        if (CanEventTrigger(m_vActionEvents[i])) FireEvent(*m_vActionEvents[i]);
    // Trigger times are ignored here, so properties with a negative time are applied too.
    for (size_t i = 0; i < m_vActionStateProperty.size() && start; ++i) ApplyOnce(*m_vActionStateProperty[i]);

    // After a restart by a callback the parameter belongs to the new run and must stay.
    if (start) m_pStateParam = nullptr;
}

}
