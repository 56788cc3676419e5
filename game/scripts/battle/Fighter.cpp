/*
 * Equips an actor from the row that serves as its context data, once that data is set.
 */
#include "battle/Fighter.h"

#include "actionstate/ActionStateManager.h"
#include "actor/model/GraphicActorAgent.h"
#include "framework/module/AFrameworkModule.h"

namespace morvane {

REGISTER(Fighter)

const ActorRow& RowOf(const Actor& actor) { return *static_cast<const ActorRow*>(actor.GetContextData()); }

void EquipActor(Actor& actor, ActorAgent* agent) {
    const ActorRow& row = RowOf(actor);
    actor.SetActorAgent(agent);
    actor.SetActionStateGraph(
        ActionStateManager::getInstance().CreateActionStateGraph(row.graph, actor.GetGameModule()));

    // The type, name and height are set before UpdataAttr, and the fill follows it, so that HP and
    // SP start from the new attributes.
    ActorParameter& sheet = *actor.GetActorParameter();
    sheet.SetActorType(actor.GetActorType());
    sheet.SetName(row.name);
    sheet.SetModelHeight(row.modelHeight);
    sheet.UpdataAttr();                             // calls the framework's UpdateActorAttr
    sheet.ResetRunTimeParameter(true, false, true); // fills HP, SP and posture
}

void Fighter::OnContextDataDirty() {
    // Without context data there is no row, and RowOf would dereference null.
    if (GetContextData()) EquipActor(*this, Create<GraphicActorAgent>());
}

}
