/*
 * Handles the records that switch actions, change the properties of an action state and scale
 * time. Each handler works out whom it concerns, be it the trigger actor, the target node, the
 * lock targets or all actors of one type, and passes the record's values on to them or to the
 * framework. If the object it needs is missing, it returns without effect.
 */
#include "actionevent/ActionControlEvents.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/ActorWalk.h"
#include "framework/module/AFrameworkModule.h"

namespace morvane {

static void StartSwitchedAction(Actor& actor, const ActionSwitchEventParameter& param, bool isForced) {
    if (param.tag != 0) actor.StartActionByTag(param.actionType, param.tag, 0, 1, isForced);
    else actor.StartActionByType(param.actionType, 0, 1, isForced);
}

// On all actors of a type, every start is forced, and Stop starts the action again.
static void SwitchAction(Actor& actor, const ActionSwitchEventParameter& param) {
    switch (param.state) {
    case ActionSwitchEventParameter::EState::ForcePlay: StartSwitchedAction(actor, param, true); break;
    case ActionSwitchEventParameter::EState::Play:
        // Play respects the ground check even when it goes to all actors of a type, while
        // ForcePlay skips it.
        if (actor.CanDoGroundAction()) StartSwitchedAction(actor, param, param.applayAll);
        break;
    case ActionSwitchEventParameter::EState::Stop:
        // Stops only an action of the record's type, so another action that has begun meanwhile
        // goes on.
        if (actor.GetCurrentActionStateType() == param.actionType) actor.StopCurrentActionState();
        if (param.applayAll) actor.StartActionByTag(param.actionType, param.tag, 0, 1, true);
        break;
    }
}

void AEventSystemTrigger::OnActionSwitch(const ActionSwitchEventParameter& param) {
    const auto* framework = GetFramework<AFramework>();
    if (!framework) return;

    if (param.applayAll) {
        ForEachActor(framework->world(), [&](Actor& actor) {
            if (actor.GetActorType() == param.actorType) SwitchAction(actor, param);
        });
    } else if (Actor* actor = GetTriggerActor()) {
        SwitchAction(*actor, param);
    }
}

void AEventSystemTrigger::OnActionStateProperty(const ActionStatePropertyEventParameter& param) {
    if (!GetTriggerNode()) return;

    if (!param.bApplayLockTarget) {
        if (auto* self = As<Actor>(GetTriggerNode())) self->ApplyActionStateProperty(param.property, pParentNode());
        return;
    }
    if (!GetTriggerAgent()) return;

    auto apply = [&](AWorldNode& node) {
        if (auto* actor = As<Actor>(&node)) actor->ApplyActionStateProperty(param.property, GetTriggerNode());
    };
    // An actor set as target node takes the change alone. The lock targets serve only when there
    // is none, and false asks for no new search.
    if (As<Actor>(pTargetNode())) apply(*pTargetNode());
    else ForEachLockTarget(false, apply);
}

void AEventSystemTrigger::OnTimeScale(const TimeScaleEventParamenter& param) {
    AFrameworkModule* framework = GetBattleFramework();
    if (!framework || param.bUsedCurve) return;

    framework->TimeScaleFactor(param.timeScale);
    framework->TimeScaleDuration(param.fDuration);
}

}
