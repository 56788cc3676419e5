/*
 * Tests an actor's move and its volumes against nearby obstacles, and hands a contact that is not
 * yet recorded to OnCollision. That lets the game's callbacks fill in the CollisonParam and then
 * applies it: two actors go to OnCollisionActor, while an obstacle deals its buff and damage
 * first, followed by drops, events and rewards. The game's code that runs on the way may clear the
 * world or end the battle, so the obstacle path checks for this before it goes on.
 */
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "actor/ConfigUtil.h"
#include "agenttree/AgentTreeManager.h"
#include "battle/combat/actors/AObsElement.h"
#include "battle/combat/BattleDamager.h"
#include "battle/rules/level/ADropItemManager.h"
#include "battle/rules/stats/BattleStats.h"
#include "core/IntersetionUtil.h"
#include "core/Variables.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/GlobalBuff.h"
#include "skill/SkillInformation.h"
#include "world/terrain/ATerrainManager.h"

// How a BattleDamager finds the obstacles that an actor runs into, and applies the game's response to a collision.

namespace morvane {

// ---- The test

// Tests the actor's move, and its Target volumes or, without such a frame, its bounds.
static bool RunsInto(
    Actor& actor, const FVector3& from, const FVector3& to, const BoundFrame* frame, AObsElement& obstacle) {
    using namespace IntersetionUtil;
    const FVector3 center = obstacle.GetBounds().GetCenter(false), half = obstacle.GetBounds().GetHalf();
    // The line finds an obstacle that a fast move has passed right through between two tests, and
    // the boxes find one that the body overlaps without its path crossing it.
    auto touches = [&](const WorldBoundBox& body) {
        return CU_LineOBBIntersection(from, to, center, half, obstacle.GetMatrix()) ||
            CU_OBBOBBIntersection(
                center, half, obstacle.GetMatrix(), body.GetCenter(false), body.GetHalf(), actor.GetMatrix());
    };

    // Bounds without any size touch nothing, not even by the line of the move.
    if (!frame) return actor.GetBounds().GetBoundSizeSqr() > 0 && touches(actor.GetBounds());
    // One touching volume is enough. The line is tested inside touches, so a frame whose list is
    // empty runs into nothing, however far the actor moved.
    return std::ranges::any_of(
        *frame->GetVolumeArrayByType(EVolumeType::Target), [&](const StateFrame::Volume* volume) {
            return touches({volume->min, volume->max});
        });
}

// Looks above what the actor steps over, which includes the slope that it stands on.
static bool IsSceneInTheWay(const Actor& actor, const FVector3& from, const FVector3& to) {
    constexpr FFloat Margin = CommonUtility::STEP_HEIGHT_LOWER;
    const FVector3 back = from - to;
    // An actor that has not moved has no direction to normalise, and nothing can be in its way.
    if (back.sqrMagnitude() <= 0) return false;

    const FVector3 direction = back.normalized();
    return ATerrainManager::IsPhysicHit(actor.GetGameModule(), from + FVector3::up * Margin - direction * Margin,
        direction, (back.magnitude() + Margin).ToFloat());
}

// A node's last position stays while it stands, and that of a new node is the origin. Only a move that was made since
// the previous test counts.
FVector3 BattleDamager::TakeMoveStart(const Actor& actor) {
    const FVector3 position = actor.GetPosition();
    // Records the place for a later test, so this must run once per actor and test, even if the
    // test itself is then skipped.
    m_vTestedPlaces[actor.GetInstanceID()] = position;

    const FVector3* before = m_vEarlierPlaces.Find(actor.GetInstanceID());
    // Without an earlier place, or with an unchanged one, the move starts where it ends: its line
    // shrinks to a point and IsSceneInTheWay answers false.
    return before && *before != position ? actor.GetLastPosition() : position;
}

void BattleDamager::TestObstacles(Actor& actor) {
    constexpr uint8_t MeetsObstacles = 4;
    constexpr float Rounding = 0.01f; // an actor that stands on a slope can be slightly below it
    // Stands before the early return below, so that the place of an actor that is not tested now
    // is still recorded.
    const FVector3 from = TakeMoveStart(actor), to = actor.GetPosition();
    const Ref<ActionState> state = actor.GetCurrentRuningActionState();
    if (!state || actor.IsTerrainBelow(to, -Rounding) || !(actor.GetCollisionFilter() & MeetsObstacles)) return;

    // Lets the loop notice that the battle has ended or been replaced while a collision was being
    // applied.
    const Epoch::Mark battle = m_Battle.Now();
    const uint16_t ignored = ConfigUtil::GetObstacleFilter(actor.GetActorType());
    const BoundFrame* frame = state->GetFirstFrameByType(EVolumeType::Target);

    for (AWorldNode* node : NeighboursOf(actor)) {
        auto* obstacle = As<AObsElement>(node);
        if (!obstacle || !obstacle->IsCanLogic() || obstacle->IsInFilter(ignored)) continue;
        // The record is asked first, which spares the geometry for an obstacle that this actor has
        // already hit.
        if (obstacle->IsCollisioned(actor.GetInstanceID()) || !RunsInto(actor, from, to, frame, *obstacle)) continue;
        // Leaves the loop instead of skipping one obstacle, because the answer depends on the
        // actor's move alone and would be the same for the others.
        if (IsSceneInTheWay(actor, from, to)) return;

        OnCollision(obstacle, &actor, CollisonParam::DEFAULT);
        // The collision can clear the world. The obstacle's counters must not be touched then, nor
        // the rest of the neighbours.
        if (!obstacle->GetWorld()) return;

        obstacle->RecodeCollision(actor.GetInstanceID());
        obstacle->HitCollision(actor.GetElementFlags());
        // Either count kills the obstacle when it is exactly 0; a negative count does not.
        if (obstacle->nCollisionCnt == 0 || obstacle->nElementCollisionCnt == 0) obstacle->SetKilled(true);
        // `frame` belongs to the state, so the next obstacle can only be tested while the state
        // still exists and the battle is the same.
        if (!state || !battle) return;
    }
}

// ---- The outcome

static ActorAttackData DescribeCollision(AWorldNode& attacker, AWorldNode& target) {
    ActorAttackData attack;
    attack.attacker_ptr = &attacker;
    attack.attacker_type = attacker.GetActorType();
    attack.attacker_id = attacker.GetInstanceID();
    attack.attacker_config_id = static_cast<int32_t>(attacker.GetConfigID());
    attack.attacker_element_flags = attacker.GetElementFlags();

    attack.target_ptr = &target;
    attack.target_type = target.GetActorType();
    attack.target_id = target.GetInstanceID();
    attack.target_config_id = static_cast<int32_t>(target.GetConfigID());
    attack.target_element_flags = target.GetElementFlags();
    return attack;
}

static void UseCollisionSkills(AWorldNode& node) {
    // Nodes that are not actors, and actors without skills, are passed over, so callers need not
    // check.
    if (const auto* actor = As<Actor>(&node); actor && actor->GetSkill())
        actor->GetSkill()->UseSkillByTrigger(ESkillTriggerType::Collision, -1, true);
}

static void FireCollisionEvents(AFramework& game, AWorldNode& subject, std::span<const uint32_t> ids) {
    AEventSystemTrigger* trigger = game.eventSystem();
    if (!trigger || ids.empty()) return;

    // The subject and its position are set between Begin and End, before the first event is fired,
    // and all the ids share them.
    trigger->Begin();
    trigger->ATuserData(&subject);
    trigger->pInstnaceAble = subject.GetObjectAble();
    trigger->TriggerEventPos = trigger->TriggerEventRealPos = subject.GetPosition();
    for (uint32_t id : ids) log::Guard(game.Type().name, [&] { game.OnTriggerEvent(static_cast<int>(id), false); });
    trigger->End();
}

static void ReportRewards(BattleStats& stats, const UserData& rewards, AWorldNode* owner) {
    Vector3Int amounts; // gold, score, food
    // The type of the variable decides how many amounts it carries: a Variable2 of 50 and 10 gives
    // 50 gold, 10 score and no food.
    if (const auto* one = rewards.Get<Variable1>()) amounts = {one->intVal, 0, 0};
    if (const auto* two = rewards.Get<Variable2>()) amounts = {two->intVal0, two->intVal1, 0};
    if (const auto* three = rewards.Get<Variable3>()) amounts = three->ToVector3Int();

    stats.OnGold(amounts.x, owner);
    stats.OnScore(amounts.y, owner);
    stats.OnFoodUp(amounts.z, owner);
}

void BattleDamager::OnCollision(AWorldNode* trigger, AWorldNode* target, CollisonParam param) {
    // `param` is a copy, so callbacks can change it freely, even when the caller passed DEFAULT.
    // Once one returns true, the later ones are not asked, but the steps below still run with what
    // it has set.
    bool isHandled = false;
    m_vCallback.Each([&](IBattleDamagerCallback& callback) {
        isHandled = isHandled || callback.OnBatleFrameCollision(trigger, target, param);
    });
    if (As<Actor>(trigger) && As<Actor>(target)) return OnCollisionActor(trigger, target, param);

    auto* obstacle = As<AObsElement>(trigger);
    AFramework* game = GetFrameWork();
    if (!obstacle || !game) return;

    const uint32_t configID = obstacle->GetConfigID();
    // The target may be null. The buff, damage and skills are then left out, while drops, events
    // and rewards still follow.
    if (target) HurtByObstacle(*obstacle, *target, param);
    if (!obstacle->GetWorld()) return; // a callback has cleared the world

    if (ADropItemManager* drops = game->dropManager())
        for (uint32_t id : param.arrDrops) drops->CreateDrop(obstacle, id, nullptr, 1, -1, true);

    Variable2 element;
    element.intVal0 = static_cast<int32_t>(configID);
    AT::AgentTreeManager::Execute(ElementTreeEvent, "OnCollisonElement", element);

    if (m_pStats) m_pStats->OnColisonObject(target, obstacle);
    // Without a target the obstacle itself is the subject of the events.
    FireCollisionEvents(*game, target ? *target : *obstacle, param.arrTargetEvenntIDs);
    if (m_pStats) ReportRewards(*m_pStats, param.extarnVar, target);
    if (m_pStats && obstacle->IsCanPick()) m_pStats->OnPickObject(target, obstacle);
}

void BattleDamager::HurtByObstacle(AObsElement& obstacle, AWorldNode& target, const CollisonParam& param) {
    // The buff begins before the damage is dealt, and also when the target is protected from the
    // damage below.
    if (auto* actor = As<Actor>(&target))
        actor->BeginBuffer(param.nDoTargetBuffId, param.nDoTargetBuffIdLevel, &obstacle, nullptr);

    // This protection covers the damage only, and without a GlobalBuff there is none. The
    // collision skills of the target are used either way.
    if (GlobalBuff* buffs = GetGlobalBuff(); !buffs || !buffs->HashObstacleCollisionSafe(&obstacle, &target)) {
        ActorAttackData attack = DescribeCollision(obstacle, target);
        attack.hit_position = target.GetPosition();
        DoDamage(param.pDoDamage, attack, PostAll);
    }
    UseCollisionSkills(target);
}

void BattleDamager::OnCollisionActor(AWorldNode* pAttacker, AWorldNode* pActor, CollisonParam param) {
    // The AttackFrameParameter may come from the caller or from a callback of OnCollision. Two
    // actors that touch without one have no effect on each other here.
    if (!pAttacker || !pActor || !param.userData.Get<AttackFrameParameter>()) return;

    if (param.pDoDamage) {
        ActorAttackData attack = DescribeCollision(*pAttacker, *pActor);
        // Replaces the plain node that DescribeCollision has set with the attacker as an actor.
        attack.attacker_ptr = As<Actor>(pAttacker);
        DoDamage(param.pDoDamage, attack, PostAll);
    }
    if (GlobalBuff* buffs = GetGlobalBuff()) buffs->OnCollisionElementMonster(pAttacker, pActor);

    // The target's skills go first, and both sides use theirs even if no damage was set.
    UseCollisionSkills(*pActor);
    UseCollisionSkills(*pAttacker);
}

}
