/*
 * Finds the handlers of a UI event and sends the event to them, asking OnEventExcude before each
 * one. ExecuteHierarchy first picks the object with GetEventHandler and then goes through Execute,
 * so the same interception applies to both. The remaining functions only query handlers and
 * ancestors, or report data of the wrong type.
 */
#include "ui/input/MorvaneUIExecuteEvents.h"

#include "engine/scene/SceneObject.h"

#include <stdexcept>

namespace morvane {

MorvaneUIExecuteEvents::OnEventExcudeCallback MorvaneUIExecuteEvents::OnEventExcude;

bool MorvaneUIExecuteEvents::Execute(SceneObject* target, UIEvent event, EventData& data) {
    return SendEvent(target, event, data, [](UIEventReceiver& hander, EventData& pData) {
        const OnEventExcudeCallback intercept = OnEventExcude; // it may replace itself
        return intercept(hander, pData);
    });
}

SceneObject* MorvaneUIExecuteEvents::ExecuteHierarchy(SceneObject* root, UIEvent event, EventData& data) {
    SceneObject* handler = GetEventHandler(root, event);
    // The result of Execute is ignored: the object found is returned even if the callback skipped
    // all its handlers.
    Execute(handler, event, data);
    return handler;
}

bool MorvaneUIExecuteEvents::ShouldSendToComponent(const Component& component, UIEvent event) {
    const auto* receiver = As<UIEventReceiver>(&component);
    // Inactive or disabled receivers do not count, nor do components that are no UIEventReceiver,
    // for which the cast gives null.
    return receiver && receiver->IsActiveAndEnabled() && receiver->Receives(event);
}

void MorvaneUIExecuteEvents::GetEventList(
    const SceneObject* go, UIEvent event, std::vector<UIEventReceiver*>& results) {
    // A null object leaves the results as they were, including entries from earlier calls.
    if (!go) return;

    for (Component* component : go->Components())
        if (ShouldSendToComponent(*component, event)) results.push_back(As<UIEventReceiver>(component));
}

void MorvaneUIExecuteEvents::GetEventChain(const SceneObject* root, std::vector<Transform*>& eventChain) {
    eventChain.clear();
    for (; root; root = root->Parent()) eventChain.push_back(&root->GetTransform());
}

void MorvaneUIExecuteEvents::ThrowInvalidType(EventData& given, EventData& expected) {
    // Names the data by its kind: a MoveData given where a PointerData is wanted reads "Invalid
    // type: MoveData passed to event expecting PointerData".
    auto nameOf = [](EventData& data) -> std::string {
        if (data.AsPointer()) return "PointerData";
        return data.AsMove() ? "MoveData" : "EventData";
    };
    throw std::invalid_argument("Invalid type: " + nameOf(given) + " passed to event expecting " + nameOf(expected));
}

}
