/*
 * Drives machines, summons and monsters, and switches their AI on once they are ready for it. A
 * monster first passes through up to two waiting stages, to be shown and to be woken; after them
 * its move type runs, and then the base agent. The move types work on a copy of the monster's move
 * data, and wandering and standoff write its runtime part back. An update may take the actor away,
 * so m_pActor is tested again before work goes on.
 */
#include "battle/combat/actors/AutoAgents.h"

#include "actionstate/ActionStateGraph.h"
#include "battle/combat/actors/AMonster.h"
#include "battle/combat/actors/MoveSteps.h"
#include "engine/scene/Random.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BuffUtil.h"
#include "world/terrain/ATerrainLayers.h"

namespace morvane {

REGISTER(AutoAgent)
REGISTER(MonsterAgent)
REGISTER(MechaAgent)
REGISTER(SummonAgent)

void AutoAgent::Reset() {
    Base::Reset();
    m_bAIWasOn = false;
}

void AutoAgent::OnRevived() {
    Base::OnRevived();
    // Lets SwitchAIOn act once more if the actor comes back with its AI off.
    m_bAIWasOn = false;
}

void AutoAgent::SwitchAIOn(FFloat maxTargetDistance) {
    constexpr int FarAhead = 1000;
    if (!m_pActor || m_pActor->IsKilled()) return;

    // Also notes AI that something else enabled, before the other conditions are tested. Once this
    // is set, AI that is later turned off is not turned on again here until a reset or a revival.
    m_bAIWasOn |= m_pActor->IsEnableAI();
    const AFrameworkModule* game = m_pActor->GetGameModule();
    if (m_bAIWasOn || !m_pActor->IsLoadComplete() || !game) return;
    // Only the sign of maxTargetDistance counts. If it is positive, an actor at z 1500 waits while
    // the player is at 400, since 1100 exceeds 1000, and is let through once the player reaches
    // 500.
    if (maxTargetDistance > 0 && m_pActor->GetPosition().z - game->GetPlayerPosition().z > FarAhead) return;

    m_bAIWasOn = true;
    m_pActor->EnableAI(true);
}

void MechaAgent::InnerUpdate(FFloat fTime) {
    if (!m_pActor || !m_pActor->IsLogicEnable()) return;

    Base::InnerUpdate(fTime);
    if (m_pActor) SwitchAIOn(m_pActor->GetMaxTargetDistance());
}

void SummonAgent::InnerUpdate(FFloat fTime) {
    if (!m_pActor || !m_pActor->IsLogicEnable() || m_pActor->IsKilled()) return;

    Base::InnerUpdate(fTime);
    if (m_pActor && m_pActor->IsActived()) SwitchAIOn(m_pActor->GetMaxTargetDistance());
}

// ---- Monsters

// Holds the monster at its spawn point and returns whether the player has come. Until then it is inactive.
static bool AwaitPlayer(AMonster& monster, FFloat radius) {
    if (monster.GetMoveType() != EMoveType::None) monster.SetPosition(monster.GetMoveData().spawnPos);
    if (MoveSteps::IsPlayerWithin(*monster.GetGameModule(), monster.GetPosition(), radius)) return true;

    monster.SetActived(false);
    return false;
}

static void RevealMonster(AMonster& monster) {
    if (!AwaitPlayer(monster, monster.GetVisibleRadius())) return monster.SetVisible(false);

    monster.SetVisibleRadius(0);
    if (monster.GetActiveRadius() <= 0) monster.SetActived(true); // no later stage would end its wait
    monster.SetVisible(true);
    monster.StartActionByType(EActionStateType::Enter, 0, 1, true);
}

static void WakeMonster(AMonster& monster) {
    if (!AwaitPlayer(monster, monster.GetActiveRadius())) return;

    monster.SetActiveRadius(0);
    monster.SetActived(true);
    monster.SetVisible(true);
    monster.StartActionByType(EActionStateType::Amazing, 0, 1, true);
}

void MonsterAgent::InnerUpdate(FFloat fTime) {
    auto* monster = As<AMonster>(m_pActor);
    if (!monster || !monster->GetGameModule()) return;
    if (monster->GetVisibleRadius() > 0) return RevealMonster(*monster);
    if (monster->GetActiveRadius() > 0) return WakeMonster(*monster);

    UpdateMoveType(*monster, fTime);
    if (!m_pActor || !monster->IsLogicEnable()) return;

    Base::InnerUpdate(fTime);
    if (!m_pActor || !monster->IsActived()) return;

    const ActionStateGraph* graph = monster->GetActionStateGraph();
    // Without a graph, -1 turns off the distance test in SwitchAIOn.
    SwitchAIOn(graph ? graph->GetMaxTargetDistance() : FFloat::negOne);
}

// ---- The monsters' move types

static void HoldSpawnPoint(AMonster& monster, const MoveData& move, FFloat step) {
    FVector3 place = move.spawnPos;
    place.x = MoveSteps::StepToLane(move, monster.GetGameModule(), place.x, step).value_or(place.x);
    monster.SetPosition(place);
}

static void RushAhead(AMonster& monster, const MoveData& move, FFloat step) {
    const FFloat x = monster.GetPositionNoAgent(true).x;
    // The shift is relative to the present x: going from 2 to a lane step of 2.5 gives 0.5. It
    // happens even while no ground action is possible; only the run ahead depends on that.
    if (const auto laneX = MoveSteps::StepToLane(move, monster.GetGameModule(), x, step))
        monster.SetPositionOffset({*laneX - x, 0, 0}, true);
    if (!monster.CanDoGroundAction()) return;

    monster.StartActionByType(EActionStateType::Run);
    monster.SetSpeedXZ(monster.GetFinalDirection() * move.fSpeedScale);
}

static void KeepAheadOfPlayer(AMonster& monster, MoveData& move, FFloat step) {
    const bool flees = MoveSteps::IsFleeDue(move, step);
    // The caller's move is a copy, so whatever IsFleeDue changed in its runtime part has to be
    // stored here, ahead of both ways out.
    monster.RefreshMoveDataRuntime(move.runtimeParam);
    if (flees) {
        // With None set, later frames leave the monster to its flee action instead of placing it
        // ahead of the player again.
        monster.SetMoveType(EMoveType::None);
        monster.StartActionByType(EActionStateType::Flee, 0, 1, true);
        return;
    }

    AFrameworkModule& game = *monster.GetGameModule();
    const FFloat x = monster.GetPositionNoAgent(false).x;
    FVector3 place = MoveSteps::GetStandoffPlace(move, game, monster.GetTerrain().y);
    // Used when StepToLane gives no x. A speed of 2 and a step of 0.1 cover 0.2 of the gap, so x
    // moves from 0 to 1 for a goal of 5; the clamp keeps a long frame from overshooting.
    const FFloat trailing = Lerp(x.ToFloat(), place.x.ToFloat(), Clamp01(move.fSpeedScale * step.ToFloat()));
    place.x = MoveSteps::StepToLane(move, &game, x, step).value_or(trailing);
    monster.SetPosition(place);
}

void MonsterAgent::Wander(AMonster& monster, MoveData& move, FFloat step) {
    if (IsRunningAlongPathPoint()) {
        // Stops only a run that wandering itself began, which m_WanderRun identifies; other path
        // runs go on.
        if (IsCurrent(m_WanderRun) && !BuffUtil::CanDoMove(&monster)) StopRunAlongPathPoint();
        return;
    }
    if (!monster.CanDoGroundAction() || monster.IsPushed() || monster.GetWalkSpeed() != FVector3::zero) return;

    // The order matters: while the monster may not move, IsWanderDue is not called and leaves the
    // runtime part alone.
    const bool isDue = BuffUtil::CanDoMove(&monster) && MoveSteps::IsWanderDue(move, step);
    if (isDue) {
        FVector3 goal = MoveSteps::PickWanderGoal(move, [](float min, float max) { return theRandom.Range(min, max); });
        if (const ETerrainHeightType type = monster.GetTerrainHeightType(); type != ETerrainHeightType::None)
            ATerrainLayers::AdjustTerrainHeight(monster.GetGameModule(), goal, monster.GetUp(), type);
        RunAlongPathPoint(monster.GetPosition(), goal, move.fSpeedScale, true, true, false);
        m_WanderRun = m_Run.Now();
    }
    monster.RefreshMoveDataRuntime(move.runtimeParam);
    if (!isDue) monster.StartActionByType(EActionStateType::Idle);
}

void MonsterAgent::UpdateMoveType(AMonster& monster, FFloat step) {
    if (monster.GetMoveType() == EMoveType::None) return;

    // Fetched once and passed on, because a second GetMoveData in the same frame would advance the
    // lane choice again.
    MoveData move = monster.GetMoveData();
    switch (monster.GetMoveType()) {
    case EMoveType::Fixed: return HoldSpawnPoint(monster, move, step);
    case EMoveType::Rush: return RushAhead(monster, move, step);
    case EMoveType::Wander: return Wander(monster, move, step);
    case EMoveType::Standoff: return KeepAheadOfPlayer(monster, move, step);
    case EMoveType::None: return;
    }
}

}
