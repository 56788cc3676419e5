/*
 * Sends the UI events of a widget through one function, Handle, and plays the press feedback.
 * Handle looks up the event's route in a table, shows the press, filters clicks, and then passes
 * the event to the framework, the callbacks, the agent trees and the pass-through area. The
 * pressed flag ties the feedback of a release to an earlier press, also when the pointer vanishes
 * or the widget is hidden. Pooling resets what the last user has left in the callbacks, the
 * parameters and the replaced scale and colour.
 */
#include "ui/input/EventTriggerListener.h"

#include "agenttree/AgentTreeManager.h"
#include "config/city/unlock/UnLockListener.h"
#include "config/settings/GlobalSetting.h"
#include "core/Variables.h"
#include "engine/audio/SoundEvents.h"
#include "engine/ui/graphics/UIImage.h"
#include "framework/instance/PooledPart.h"
#include "framework/module/ModuleManager.h"
#include "startup/host/GameFramework.h"
#include "ui/guide/GuideGuid.h"
#include "ui/IGuideScroll.h"
#include "ui/input/UIPenetrate.h"
#include "ui/tween/UICommonScaler.h"
#include "ui/widgets/list/ListView.h"

namespace morvane {

REGISTER(EventTriggerListener)

namespace {

// Where one kind of event goes. An event without a code reaches only its two callbacks.
struct EventRoute {
    using Listener = EventTriggerListener;

    EUIEventType code;
    // Pointers to members let one constant table serve all listeners; `this->*` picks the
    // callbacks of the object at hand.
    Listener::VoidEventDelegate Listener::*eventCallback;
    Listener::VoidDelegate Listener::*callback;
    bool reachesAgentTrees;
};

// Indexed by UIEvent.
constexpr std::array<EventRoute, UIEventCount> EventRoutes = [] {
    using L = EventTriggerListener;
    using enum EUIEventType;
    // The rows must keep the order of UIEvent, because Handle uses its value as the index. A
    // swapped row would still compile and send events to the wrong callbacks.
    return std::array<EventRoute, UIEventCount>{{
        {onEnter, &L::onEnterEvent, &L::onEnter, false},
        {onExit, &L::onExitEvent, &L::onExit, false},
        {onDown, &L::onDownEvent, &L::onDown, true},
        {onUp, &L::onUpEvent, &L::onUp, true},
        {onClick, &L::onClickEvent, &L::onClick, true},
        {None, &L::onInitializePotentialDragEvent, &L::onInitializePotentialDrag, false},
        {onBeginDrag, &L::onBeginDragEvent, &L::onBeginDrag, true},
        {onDrag, &L::onDragEvent, &L::onDrag, true},
        {onEndDrag, &L::onEndDragEvent, &L::onEndDrag, true},
        {onDrop, &L::onDropEvent, &L::onDrop, true},
        {onScroll, &L::onScrollEvent, &L::onScroll, true},
        {onUpdateSelect, &L::onUpdateSelectEvent, &L::onUpdateSelect, true},
        {onSelect, &L::onSelectEvent, &L::onSelect, true},
        {onDeselect, &L::onDeselectEvent, &L::onDeselect, true},
        {onMove, &L::onMoveEvent, &L::onMove, false},
        {onSubmit, &L::onSubmitEvent, &L::onSubmit, true},
        {onCancel, &L::onCancelEvent, &L::onCancel, true},
    }};
}();

}

EventTriggerListener* EventTriggerListener::Get(SceneObject* go) {
    return go ? &go->GetOrAdd<EventTriggerListener>() : nullptr;
}

void EventTriggerListener::Awake() {
    CheckParam();
    FindGuide();
}

void EventTriggerListener::FindGuide() {
    m_nListIndex = -1;
    m_GuideGuid = Owner().Get<Guide::GuideGuid>();
    if (m_GuideGuid) return;

    // An item without a guide of its own borrows that of the list around it, and the index then
    // tells the items apart. With its own guide, the index stays -1.
    const auto* list = Owner().GetInParents<IGuideScroll>();
    if (list) m_GuideGuid = list->GetComponent<Guide::GuideGuid>();
    if (m_GuideGuid) m_nListIndex = list->GetIndexByItem(&Owner());
}

// The prefab's own components add their callbacks only once.
void EventTriggerListener::OnPooled() {
    for (const EventRoute& route : EventRoutes) DropOutside(*this, this->*route.eventCallback, this->*route.callback);
    // An area inside the pooled instance belongs to the prefab and stays connected.
    if (m_Parentrate && IsOutside(*this, *m_Parentrate)) m_Parentrate = nullptr;

    // Emptied first, because CheckParam fills only the free slots and would leave the last user's
    // values in place.
    param = {};
    CheckParam();
    // Without a stored value, the next press starts from the scale and colour that the widget has
    // by then.
    m_originalScale.reset();
    m_originalColor.reset();
}

// A widget that is hidden while it is pressed does not receive the release.
void EventTriggerListener::OnDisable() {
    m_bPressed = false;
    UICommonScaler::OnDestroy(&GetScaler());
    ShowSprite(nullptr);
}

void EventTriggerListener::OnDestroy() { UICommonScaler::OnDestroy(&GetScaler()); }

void EventTriggerListener::SetParentrate(UIPenetrate* parentrate) { m_Parentrate = parentrate; }
void EventTriggerListener::SetGuideGuid(Guide::GuideGuid* guideGuid) { m_GuideGuid = guideGuid; }

SceneObject* EventTriggerListener::GetTriggerObject() const {
    return paramArgvs.agentTrigger ? paramArgvs.agentTrigger.Get() : &Owner();
}

// Asks the list anew at each call, unlike listIndex, which returns a stored value.
int EventTriggerListener::IndexListItem() const {
    const auto* list = As<ListView>(paramArgvs.listBehavour);
    return list ? list->GetIndexByItem(&Owner()) : -1;
}

// ---- Events

// A step that destroys the widget at once is the last.
void EventTriggerListener::Handle(UIEvent event, EventData& data) {
    const EventRoute& route = EventRoutes[static_cast<size_t>(event)];
    const bool hasCode = route.code != EUIEventType::None;
    // The steps below run callbacks that may destroy the widget. This reference then turns null,
    // and the tests of `self` end the routing.
    const Ref<EventTriggerListener> self = this;

    // Comes before the framework and the click filter, so a press whose event is swallowed still
    // shows.
    ShowPress(event);
    if (event == UIEvent::PointerClick && !AcceptClick(*data.AsPointer())) return;

    if (hasCode && OnUIWidgetTrigger(data, route.code)) return;

    // The callbacks share a temporary copy, so changes that one of them makes to `param` do not
    // reach the others during this call.
    if (auto& callbacks = this->*route.eventCallback; self && !callbacks.IsEmpty())
        callbacks.Raise(GetTriggerObject(), data, UIRuntimeParamArgvs(param));

    if (self && route.reachesAgentTrees) OnATEvent(GetTriggerObject(), route.code, param);

    if (auto& callbacks = this->*route.callback; self && !callbacks.IsEmpty())
        callbacks.Raise(GetTriggerObject(), UIRuntimeParamArgvs(param));

    // Events without a code, such as the one before a possible drag, are not passed on to the
    // area.
    if (self && hasCode && m_Parentrate) m_Parentrate->OnEvent(event, data);
}

// Compares squares and excludes the limit itself: with a sensitivity of 10, a drag of (6, 7) still
// counts as a click, and (6, 8) does not.
bool EventTriggerListener::CanFire(const Vector2& Delta) {
    const float sensitivity = GlobalSetting::TouchUISensitivity();
    return SquaredLength(Delta) < sensitivity * sensitivity;
}

// Plays the click sound, unless the click is only the end of a drag.
bool EventTriggerListener::AcceptClick(const PointerData& pointer) {
    // The distance matters only while the pointer is dragging; any other click is accepted.
    if (pointer.isDragging && !CanFire(pointer.position - pointer.pressPosition)) return false;

    if (pAudioEvent) pAudioEvent->Play();
    else SoundEvents::PlayOneShot("event:/UI/Click");
    return true;
}

bool EventTriggerListener::OnUIWidgetTrigger(EventData& eventData, EUIEventType eventType) {
    auto* framework = ModuleManager::GetMainFramework<GameFramework>();
    // Without the game's framework nothing swallows the event, and Handle goes on.
    if (!framework) return false;

    const UserData argvs[] = {param.param1, param.param1, param.param2, param.param3, param.param4};
    // -1 tells the framework that the widget has no guide.
    const int guid = m_GuideGuid ? m_GuideGuid->Guid : -1;
    return framework->OnUIWidgetTrigger(*this, eventData, eventType, guid, m_nListIndex, argvs);
}

bool EventTriggerListener::OnATEvent(SceneObject* pTrans, EUIEventType evtType, const UIRuntimeParamArgvs& parameters) {
    auto& trees = AT::AgentTreeManager::getInstance();
    const auto code = static_cast<uint16_t>(evtType);
    auto raiseForObject = [&](const UIRuntimeParamArgvs& payload) {
        Variable1 index;
        index.intVal = IndexListItem();
        return index.intVal >= 0 ? trees.ExecuteEvent(code, pTrans, index) : trees.ExecuteEvent(code, pTrans, payload);
    };
    // With a matching named event, both events are raised, the named one first. The result is that
    // of the object's event alone.
    if (evtType != atEventParam.type || atEventParam.eventName.empty()) return raiseForObject(parameters);

    const UIRuntimeParamArgvs copy = parameters; // the named event's tasks may change them
    trees.ExecuteEvent(code, atEventParam.eventName, copy);
    return raiseForObject(copy);
}

// ---- Feedback

Transform& EventTriggerListener::GetScaler() const { return scalerTarget ? *scalerTarget : GetTransform(); }

void EventTriggerListener::ShowPress(UIEvent event) {
    if (event != UIEvent::PointerDown && event != UIEvent::PointerUp) return;

    // A pointer that comes up plays the release only if the widget was pressed. After OnDisable
    // has cleared the flag, a late release therefore plays nothing.
    const bool wasPressed = std::exchange(m_bPressed, event == UIEvent::PointerDown);
    if (m_bPressed || wasPressed) PlayFeedback(m_bPressed);
}

void EventTriggerListener::OnPointerGone(const PointerData& pointer) {
    if (!m_bPressed) return;

    // Plays the release without going through Handle, so no onUp or onClick callback runs. The
    // area is told separately, as it may show a press of its own.
    ShowPress(UIEvent::PointerUp);
    if (m_Parentrate) m_Parentrate->OnPointerGone(pointer);
}

void EventTriggerListener::PlayFeedback(bool isPressed) {
    if (animationType == ButtonAnimation::None || UICommonScaler::IsIngoreSet(GetSymboleName())) return;

    Transform& scaler = GetScaler();
    // The two factors are start and end. With a scaleDelta of 0.9, a press goes from 1 to 0.9 and
    // a release from 0.9 back to 1, relative to the given scale.
    UICommonScaler::AddScaler(&scaler, m_originalScale.value_or(scaler.LocalScale()), isPressed ? 1 : scaleDelta,
        isPressed ? scaleDelta : 1, scaleDeltaTime);
    if (animationType == ButtonAnimation::ScaleHightlight && hightGraphic) {
        // A colour set by ReplaceHightColor takes precedence over the one that the graphic shows
        // now.
        const Color color = m_originalColor.value_or(hightGraphic->GetColor());
        UICommonScaler::AddHightLight(hightGraphic.Get(), color, isPressed ? color : highlightColor,
            isPressed ? highlightColor : color, scaleDeltaTime);
    }
    ShowSprite(isPressed ? hightlightSprite.Get() : nullptr);
}

// A null sprite removes the override, so the image shows its own sprite again. Other animation
// types, and graphics that are not a UIImage, are left alone.
void EventTriggerListener::ShowSprite(Sprite* sprite) {
    auto* image = As<UIImage>(hightGraphic);
    if (image && animationType == ButtonAnimation::ScaleAndPicture) image->SetOverrideSprite(sprite);
}

}
