/*
 * Applies avatar events to the trigger's agent and idle-type changes to its actor; without an
 * agent or actor the event is dropped.
 */
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actionevent/TriggerEvents.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"

namespace morvane {

// The other kinds of triggers and variables belong to derived classes.

void AEventSystemTrigger::OnTrigger(const TriggerEventParameter& param) {
    ActorAgent* agent = GetTriggerAgent();
    if (!agent) return;

    using enum TriggerEventParameter::EDataType;
    // Only the exact text "1" enables the avatar; other text, even "true", disables it.
    if (param.dataType == SlotAvatar) agent->EnableAvatar(param.idValue, param.stringValue == "1");
    else if (param.dataType == DelAvatar) agent->DestroyAvatarByBind(param.idValue);
}

void AEventSystemTrigger::OnVariable(const VariableEventParameter& param) {
    Actor* actor = GetTriggerActor();
    if (actor && param.varType == VariableEventParameter::EVarType::IdleAction)
        actor->SetIdleType(static_cast<EActionStateType>(static_cast<uint8_t>(param.var0)));
}

}
