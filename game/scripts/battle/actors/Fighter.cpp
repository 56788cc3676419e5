#include "battle/actors/Fighter.h"

#include "actionstate/ActionStateManager.h"
#include "battle/actors/SkillBook.h"
#include "framework/module/AFrameworkModule.h"

namespace morvane {

REGISTER(Fighter)

const ActorRow& RowOf(const Actor& actor) { return *static_cast<const ActorRow*>(actor.GetContextData()); }

void EquipActor(Actor& actor, ActorAgent* agent) {
    const ActorRow& row = RowOf(actor);
    actor.SetActorAgent(agent);
    actor.SetActionStateGraph(
        ActionStateManager::getInstance().CreateActionStateGraph(row.graph, actor.GetGameModule()));

    ActorParameter& sheet = *actor.GetActorParameter();
    sheet.SetActorType(actor.GetActorType());
    sheet.SetName(row.name);
    sheet.SetModelHeight(row.modelHeight);
    sheet.SetAttackSpcCoefficient(CommonUtility::WAN_VALUE);    // skills grant their whole SP
    if (!sheet.GetSkill()) sheet.SetSkill(Create<SkillBook>()); // a reused actor still has its cleared book
    sheet.UpdataAttr();                                         // calls the framework's UpdateActorAttr
    sheet.ResetRunTimeParameter(true, false, true);             // fills HP, SP and posture
}

void LieOnGround(Actor& actor) {
    constexpr FFloat FallTime = 0.4f;
    const FVector3 direction = actor.GetFinalDirection(), up = actor.GetTerrainUp();
    const FFloat rise = FVector3::Dot(direction, up);
    if (rise == 0) return;

    actor.SetDirection(direction - up * rise, FallTime, true);
    actor.SetUp(up, FallTime, true); // or the next frame would ask for it, and end the turn
}

}
