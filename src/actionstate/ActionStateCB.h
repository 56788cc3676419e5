#pragma once

namespace morvane {

class ActionEvent;
class ActionState;
class AWorldNode;
struct ActionStateProperty;

// Listens to action states; the implementing class must be an Object. Any callback may end or restart the state.
struct ActionStateCB {
    // Returning false stops the notification and skips AfterStateBegin; the state runs all the same.
    virtual bool BeforeStateBegin(ActionState* /*pState*/) { return true; }
    virtual void AfterStateBegin(ActionState* /*pState*/) {}

    // Also called during a hit-stop, unlike AfterStateUpdate. The result is not used.
    virtual bool BeforeStateUpdate(ActionState* /*pState*/) { return true; }
    virtual void AfterStateUpdate(ActionState* /*pState*/) {}

    // Returning false stops the notification and skips AfterStateEnd; the state ends all the same.
    virtual bool BeforeStateEnd(ActionState* /*pState*/, float /*fadeEndTime*/) { return true; }
    virtual void AfterStateEnd(ActionState* /*pState*/, float /*fadeEndTime*/) {}

    virtual void OnIndexState(ActionState* /*pState*/) {}
    virtual void OnActionStateParameterValue(ActionState* /*pState*/, float /*fValue*/) {}
    virtual void OnLoopState(ActionState* /*pState*/) {}

    virtual bool OnStuckBegin(ActionState* /*pState*/) { return true; } // the result is not used
    virtual void OnStuckEnd(ActionState* /*pState*/) {}

    virtual void OnResetDelta(ActionState* /*pState*/) {}
    virtual void OnSetSpeed(ActionState* /*pState*/) {}

    // `pTrigger` is the node whose hit applies the property; null when the state's own time does.
    virtual void OnActiveProperty(ActionStateProperty* /*pProperty*/, AWorldNode* /*pTrigger*/) {}
    virtual void OnTriggerEvent(ActionState* /*pState*/, ActionEvent* /*pEvent*/) {}
    virtual void OnStopEvent(ActionState* /*pState*/, ActionEvent* /*pEvent*/) {}

protected:
    ~ActionStateCB() = default;
};

}
