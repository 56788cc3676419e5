/*
 * Holds steps that work on a single actor and keep no state between calls: adding attributes,
 * enlisting, starting actions and pulling a wingman along. Most of them quietly do nothing if the
 * actor lacks the part concerned, such as a skill book or a suitable agent. Follow is meant to be
 * called each frame, as one call covers only part of the way.
 */
#include "battle/rules/team/BattleTeamUtil.h"

#include "actor/attributes/CalcActorAtribute.h"
#include "ai/AIWrapper.h"
#include "battle/combat/actors/RunerAgent.h"
#include "battle/rules/BattleSvrData.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BuffUtil.h"
#include "skill/SkillInformation.h"
#include "world/terrain/ATerrainManager.h"

namespace morvane {

void BattleTeamUtil::AppendExternAttr(Actor* pActor, const IAttrParam* attrParam, bool bReseRuntime) {
    if (!pActor || !attrParam || !attrParam->IsValid()) return;

    ActorParameter& sheet = *pActor->GetActorParameter();
    CalcActorAtribute::CalcExternAttr(sheet.GetAttr().arExternAttr, attrParam);
    if (bReseRuntime) sheet.ResetRunTimeParameter(true, false, true);
}

void BattleTeamUtil::AppendExternAttrs(
    Actor* pActor, const std::vector<std::shared_ptr<const IAttrParam>>* attrParam, bool bReseRuntime) {
    if (!pActor || !attrParam) return;

    // Passes false so that the pools are refilled once, after the last parameter, and not for each
    // of them.
    for (const auto& param : *attrParam) AppendExternAttr(pActor, param.get(), false);
    if (bReseRuntime) pActor->GetActorParameter()->ResetRunTimeParameter(true, false, true);
}

void BattleTeamUtil::Enlist(AWorldNode& node, uint8_t attackGroup, bool isActive, bool hasLogic) {
    node.SetVisible(true);
    node.SetActived(isActive);
    node.SetAttackGroup(attackGroup);
    node.SetKilled(false);
    node.EnableLogic(hasLogic);
    node.SetCollectAble(true);
}

void BattleTeamUtil::EnableRunerAI(Actor& actor) {
    if (auto* agent = As<RunerAgent>(actor.GetActorAgent())) agent->EnableAILogic(true);
}

void BattleTeamUtil::AutoSkill(Actor& actor, bool bAuto) {
    if (SkillInformation* book = actor.GetSkill()) book->AutoSkill(bAuto);
}

// On the run to the next wave, its logic is off, and a stunned member runs along.
static bool CanGetUp(const Actor& actor) {
    return !actor.IsLogicEnable() && BuffUtil::GetBuffEffectAction(&actor) != EActionStateType::None &&
        BuffUtil::IsBuffEffectAction(actor.GetCurrentActionStateType());
}

void BattleTeamUtil::StartOnGround(Actor& actor, EActionStateType type, bool bForce) {
    if (actor.CanDoGroundAction() || CanGetUp(actor)) actor.StartActionByType(type, 0, 1, bForce);
}

void BattleTeamUtil::RaiseBattleStart(const ABattleLogic& logic, Actor& actor) {
    // Without a BattleSvrData logic the AI is told battle type 0.
    const BattleSvrData* server = logic.GetLogic<BattleSvrData>();
    AIWrapper::OnBattleStart(logic.GetAISystem(), &actor, server ? server->GetBattleType() : 0);
}

void BattleTeamUtil::Follow(Actor* wingman, const FVector3& anchor, const FVector3& offset, FFloat step, bool runs) {
    constexpr int Speed = 5, CatchUpSpeed = 10, FarBehind = 20;
    if (!wingman) return;

    AFrameworkBase* game = wingman->GetGameModule();
    const FVector3 position = wingman->GetPositionNoAgent(false), target = anchor + offset;
    // The speed scales the Lerp, so the wingman covers a share of the remaining way and slows as
    // it gets near. With a step of 0.1, it covers half the way at 5 and all of it at 10. A target
    // at z 98 gives 10 to a wingman at 78, but 5 to one at 79.
    const FFloat speed = target.z - position.z >= FarBehind ? CatchUpSpeed : Speed;
    FVector3 place = FVector3::Lerp(position, target, step * speed);

    // Its own ground hangs above the real one, which the terrain's plane only approximates.
    const FVector3 up = ATerrainManager::GetTerrainUp(game), height = up * offset.y;
    // The search starts below the wingman, lower by its hovering height. Ground found at 3 with an
    // offset of 2 puts it at 5. Without a hit, it keeps the interpolated height, and its plane is
    // built from the general terrain position.
    FVector3 ground, normal;
    if (ATerrainManager::FindGround(game, place - height, 0, ground, normal, wingman->GetObjectAble()) ==
        EPhyTerrain::Hit)
        place.y = ground.y + offset.y;
    else ground = ATerrainManager::GetTerrainPosition(game);
    wingman->EnableTerrainHit(false);
    wingman->SetTerrain(ground + height, up);
    // The plane is set before this test, so a wingman busy with another action keeps its place but
    // still gets the current ground.
    if (!wingman->CanDoGroundAction()) return;

    wingman->SetPosition(place);
    wingman->StartActionByType(runs ? EActionStateType::Run : EActionStateType::Idle);
}

}
