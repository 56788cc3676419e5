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

static bool IsDown(const Actor& actor) {
    using enum EActionStateType;
    const EActionStateType type = actor.GetCurrentActionStateType();
    return actor.IsKilled() || type == BackHurt || type == LyingStart || type == Lying;
}

void LieOnGround(Actor& actor) {
    constexpr FFloat TurnTime = 0.4f, Tolerance = 0.01f;
    const FVector3 direction = actor.GetFinalDirection(), ground = actor.GetTerrainUp();
    const FVector3& up = IsDown(actor) ? ground : FVector3::up;
    const FFloat rise = FVector3::Dot(direction, up);
    if (FMath::Abs(rise) < Tolerance) return;

    actor.SetDirection(direction - up * rise, TurnTime, true);
    actor.SetUp(ground, TurnTime, true); // or the next frame would ask for it, and end the turn
}

}
