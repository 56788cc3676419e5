#include "actor/Actor.h"
#include "battle/combat/actors/RunerAgent.h"
#include "framework/module/ABattleWorld.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/buff/BuffUtil.h"
#include "skill/LockSearcher.h"
#include "skill/SkillInformation.h"
#include "world/terrain/AStarSearch.h"
#include "world/terrain/ATerrainLayers.h"

// The built-in AI of a RunerAgent. Starting a state may free the actor, so each step does that last, or reads m_pActor
// again.

namespace morvane {

using AIState = EAILogicType;

void RunerAgent::UpdateAI(FFloat fTime) {
    if (!m_pActor || !m_pActor->IsLogicEnable()) return;
    const bool isOnOwnRun = IsCurrent(m_SearchedRun);
    if (m_pPathSearcher || isOnOwnRun) {
        // After a push, it finds a new path from there instead of going back to the old one.
        const FFloat speed = m_pActor->GetRunSpeed();
        if (!BuffUtil::CanDoMove(m_pActor) || speed <= 0 || (isOnOwnRun && m_pActor->IsPushed())) LeaveOwnPath();
        else if (isOnOwnRun) SetRunSpeed(speed);
    }
    if (!m_pActor) return;

    if (m_bAITypeLogic && m_pActor->IsEnableAI()) {
        OnUpdateAI(fTime);
    } else {
        m_nAITypeLogic = AIState::None;
        EndOwnWalk();
    }

    const bool isFree = m_nAITypeLogic == AIState::None || m_nAITypeLogic == AIState::Search;
    if (m_pActor && m_bAITypeLogic && isFree && m_vLockTargets.empty()) Follow(fTime);
}

void RunerAgent::LeaveOwnPath() {
    if (IPathSearcher* search = std::exchange(m_pPathSearcher, nullptr).Get()) search->Destroy();
    if (IsCurrent(m_SearchedRun)) StopRunAlongPathPoint();
}

bool RunerAgent::IsOnPath() const { return m_pPathSearcher || m_pActor->IsRunAlongPathPlaying(); }

void RunerAgent::OnUpdateAI(FFloat) {
    if (m_pActor->IsOnHit()) {
        m_nAITypeLogic = AIState::None;
        return;
    }
    if (IsOnPath() && !IsPathOver()) return;
    if (!m_pActor) return;

    m_bCanAttacker = false;
    m_nAITypeLogic = StepAI();
    if (!m_pActor || BuffUtil::CanDoMove(m_pActor)) return;

    EndOwnWalk();
    m_nAITypeLogic = AIState::None;
}

// On its own path, it goes on until it has arrived at a target. If the target has moved meanwhile, or something has
// pushed the actor into a corner beside the path, it finds a new path, and follows the old one until then.
bool RunerAgent::IsPathOver() {
    constexpr FFloat Tolerance = 2;
    if (!IsCurrent(m_SearchedRun)) return false;

    DropLostTargets();
    AWorldNode* target = m_pCurrentGoToTarget.Get();
    if (!std::ranges::count(m_vLockTargets, m_pCurrentGoToTarget)) target = FindNearestTarget();
    if (!target || target == m_pActor || HasArrived(*target)) {
        LeaveOwnPath();
        return true;
    }

    m_pCurrentGoToTarget = target;
    const bool hasMoved = (target->GetPosition() - m_vPathEnd).sqrMagnitude() > Tolerance * Tolerance;
    const bool wasHeldUp = std::exchange(m_bHeldUp, !m_pActor->HasSpeedXZ()); // it may just turn back, for a frame
    if (!m_pPathSearcher && (hasMoved || (wasHeldUp && m_bHeldUp))) RequestPath(*target);
    return false;
}

// ---- The states. Each returns the next.

EAILogicType RunerAgent::StepAI() {
    m_pCurrentGoToTarget = nullptr;

    switch (m_nAITypeLogic) {
    case AIState::None: return m_vLockTargets.empty() ? AIState::Search : AIState::GoTarget;
    case AIState::Search: return IsEnableAIType(AIState::Search) ? StepSearch() : AIState::Attack;
    case AIState::GoTarget: return IsEnableAIType(AIState::GoTarget) ? StepGoTarget() : AIState::Attack;
    case AIState::Attack: return StepAttack();
    case AIState::Hited: return IsEnableAIType(AIState::Hited) ? AIState::Search : AIState::None;
    }
    return m_nAITypeLogic;
}

EAILogicType RunerAgent::StepSearch() {
    if (m_vLockTargets.empty()) return AIState::Search;

    DropLostTargets();
    for (const Ref<AWorldNode>& target : m_vLockTargets) {
        if (target.Get() == m_pActor) break;
        UpdateDirection(FlatWayTo(*target));
        if (CanDoAttackDistance(target.Get())) continue;

        if (m_pActor->CanDoGroundAction()) m_pActor->ResetMomentum(false);
        return AIState::GoTarget;
    }

    StandStill();
    return AIState::Attack;
}

EAILogicType RunerAgent::StepGoTarget() {
    if (!BuffUtil::CanDoMove(m_pActor)) {
        StandStill();
        return AIState::None;
    }

    DropLostTargets();
    AWorldNode* target = FindNearestTarget();
    if (!target || target == m_pActor) {
        StandStill();
        return target ? AIState::Attack : AIState::Search;
    }

    m_pCurrentGoToTarget = target;
    if (!HasArrived(*target)) {
        Approach(*target);
        return AIState::GoTarget;
    }

    StandStill();
    if (m_pActor) UpdateDirection(FlatWayTo(*target).normalized());
    return AIState::Attack;
}

EAILogicType RunerAgent::StepAttack() {
    DropLostTargets();
    const auto target =
        std::ranges::find_if(m_vLockTargets, [this](auto& node) { return CanDoAttackDistance(node.Get()); });
    m_bCanAttacker = target != m_vLockTargets.end();
    if (!IsEnableAIType(AIState::Attack)) return AIState::None;

    if (m_bCanAttacker) UpdateDirection(FlatWayTo(**target));
    else if (m_pActor->CanDoGroundAction()) m_pActor->ResetMomentum(false);
    return m_bCanAttacker ? AIState::Attack : AIState::None;
}

// ---- Targets

// A dead one stays while a skill that revives it is queued.
void RunerAgent::DropLostTargets() {
    const SkillInformation* book = m_pActor->GetSkill();
    auto canRevive = [&](const AWorldNode& node) {
        return book && std::ranges::any_of(book->GetCommands(), [&](const Ref<Skill>& skill) {
            return skill && LockSearcher::CanBeTarget(*m_pActor, node, skill->GetLockHitType());
        });
    };
    std::erase_if(m_vLockTargets, [&](const Ref<AWorldNode>& node) {
        if (!node || node.Get() == m_pActor) return !node;
        return !node->IsVisible() || (!node->IsAlive() && !canRevive(*node));
    });
}

// The actor itself goes before all others. Of equally near ones, the last is taken.
AWorldNode* RunerAgent::FindNearestTarget() const {
    AWorldNode* nearest = nullptr;
    FFloat least = FFloat::MaxValue;
    for (const Ref<AWorldNode>& target : m_vLockTargets) {
        if (target.Get() == m_pActor) return m_pActor;

        const FFloat squared = (target->GetPosition() - m_pActor->GetPosition()).sqrMagnitude();
        if (squared > least) continue;
        nearest = target.Get();
        least = squared;
    }
    return nearest;
}

FVector3 RunerAgent::FlatWayTo(const AWorldNode& target) const {
    FVector3 way = target.GetPosition() - m_pActor->GetPosition();
    way.y = 0;
    return way;
}

bool RunerAgent::CanDoAttackDistance(const AWorldNode* target) const {
    if (!target || !m_pActor) return false;

    const FVector3 way = target->GetPosition() - m_pActor->GetPosition();
    if (FVector3(way.x, 0, way.z).sqrMagnitude() <= 0) return true;

    const FFloat squared = way.sqrMagnitude(), most = m_pActor->GetMaxAttackDistance();
    if (squared > most * most) return false;
    const FFloat least = m_pActor->GetMinAttackDistance();
    return least * least <= squared;
}

// It goes on a little way into its reach, or it would start and stop again with each small move of the two. If others
// hold it up there, it stands.
bool RunerAgent::HasArrived(const AWorldNode& target) const {
    constexpr int PartOfReach = 8;
    if (!CanDoAttackDistance(&target)) return false;

    const FFloat most = m_pActor->GetMaxAttackDistance(), pace = m_pActor->GetRunSpeed() / 2;
    const FFloat nearEnough = most - (most - m_pActor->GetMinAttackDistance()) / PartOfReach;
    const FVector3 speed(m_pActor->GetSpeed().x, 0, m_pActor->GetSpeed().z);
    return speed.sqrMagnitude() < pace * pace ||
        (target.GetPosition() - m_pActor->GetPosition()).sqrMagnitude() <= nearEnough * nearEnough;
}

// ---- Moving

void RunerAgent::Walk(const FVector3& speed) {
    m_OwnWalk = speed;
    m_pActor->SetSpeedXZ(speed);
    m_pActor->SetIdleType(EActionStateType::Run);
    m_pActor->StartActionByType(EActionStateType::Run);
}

// Leaves the actor alone if the game has ordered another walk meanwhile.
void RunerAgent::EndOwnWalk() {
    LeaveOwnPath();
    if (!m_pActor || !m_OwnWalk || IsRunningAlongPathPoint()) return;

    const FVector3 walk = m_pActor->GetWalkSpeed();
    if (walk == *m_OwnWalk || walk == FVector3::zero) StandStill();
    else m_OwnWalk.reset();
}

void RunerAgent::StandStill() {
    m_OwnWalk.reset();
    m_pActor->SetIdleType(EActionStateType::Idle);
    if (!m_pActor->CanDoGroundAction()) return m_pActor->StartIdleWhenFree();

    m_pActor->SetSpeedXZ(FVector3::zero);
    m_pActor->StartActionByType(EActionStateType::Idle);
}

void RunerAgent::UpdateDirection(const FVector3& dir) {
    FFloat angle;
    if (m_pActor->IsFaceFrontBack(angle)) m_pActor->SetEulerAngle({0, dir.z >= 0 ? angle : -angle, 0});
    else if (m_pActor->CanFaceToTarget()) m_pActor->SetDirection(dir);
}

// It backs away from a target that is too near, in a straight line even on grid maps.
void RunerAgent::Approach(AWorldNode& target) {
    const FFloat least = m_pActor->GetMinAttackDistance();
    const bool isTooNear = (target.GetPosition() - m_pActor->GetPosition()).sqrMagnitude() < least * least;
    const FVector3 direction = (isTooNear ? -FlatWayTo(target) : FlatWayTo(target)).normalized();

    if (m_pActor->GetRunSpeed() <= 0) {
        StandStill();
    } else if (m_pActor->CanDoGroundAction()) {
        if (isTooNear || !ATerrainLayers::HasGridMaps(m_pActor->GetGameModule()))
            Walk(direction * m_pActor->GetRunSpeed());
        else RequestPath(target); // it runs once there is a path
    }
    if (m_pActor) UpdateDirection(direction);
}

void RunerAgent::RequestPath(AWorldNode& target) {
    constexpr uint32_t BlockingCells = 4; // EGridState bits
    constexpr int CellsAroundBlockedEnd = 3;

    m_vPathEnd = target.GetPosition();
    auto search = std::make_unique<AStarSearch>();
    search->SetStart(static_cast<Vector3>(m_pActor->GetPosition()));
    search->SetEnd(static_cast<Vector3>(target.GetPosition()));
    search->SetBlockFlags(BlockingCells);
    search->SetSearchDir(ESearchDir::EightDir);
    search->SetEndBlockFindNearlyExtern(CellsAroundBlockedEnd);
    search->SetUserData(m_pActor);
    search->SetUserData1(&target);
    search->SetCallback({this, &RunerAgent::OnSearchPathCallback});

    m_pPathSearcher = search.get(); // null again if the request is refused
    ATerrainLayers::FindPath(m_pActor->GetGameModule(), std::move(search));
}

// No path leads to a target in the actor's own cell.
void RunerAgent::GoStraight() {
    const FVector3 place = m_pActor->GetPosition(), way(m_vPathEnd.x - place.x, 0, m_vPathEnd.z - place.z);
    if (!ATerrainLayers::IsWayFree(m_pActor->GetGameModule(), place, m_vPathEnd)) return StandStill();
    Walk(way.normalized() * m_pActor->GetRunSpeed());
}

void RunerAgent::OnSearchPathCallback(IPathSearcher& search) {
    m_pPathSearcher = nullptr;
    if (!m_pActor || search.GetUserData().As<Actor>() != m_pActor) return;
    if (!m_pActor->CanDoGroundAction() || !BuffUtil::CanDoMove(m_pActor) || m_pActor->GetRunSpeed() <= 0) return;
    const bool isRunning = IsRunningAlongPathPoint();
    if (isRunning && !IsCurrent(m_SearchedRun)) return; // an event has begun to move it

    std::vector<RunPoint>& points = m_pActor->GetShareFrameParams()->catchRunPoints;
    points.clear();
    search.GetRunPath(points);
    if (points.size() < 2) {
        if (!isRunning) GoStraight();
        return;
    }

    points.front().position = m_pActor->GetPosition(); // it may have moved on meanwhile
    ATerrainLayers::StraightenPath(m_pActor->GetGameModule(), points);
    m_pActor->RunAlongPathPoint(points, m_pActor->GetRunSpeed(), false, true, false);
    m_SearchedRun = m_Run.Now();
    points.clear();
    if (!isRunning) m_pActor->StartActionByType(EActionStateType::Run);
}

// In a fight, the next blow finds the next target. The follower waits for it where it is.
static bool IsBetweenBlows(const Actor& actor) {
    const ABattleWorld* battle = actor.GetGameModule() ? actor.GetGameModule()->battleWorld() : nullptr;
    if (!battle || !battle->IsStartingAndActive() || !actor.GetSkill()) return false;

    return std::ranges::any_of(actor.GetSkill()->GetLearned(),
        [](const Ref<Skill>& skill) { return skill && skill->skillType == ESkillType::Attack && skill->runingCD > 0; });
}

void RunerAgent::Follow(FFloat fTime) {
    if (IsOnPath() || !m_pActor->CanDoGroundAction()) return;

    // A run to a target or a leader that is gone ends here.
    const AWorldNode* leader = m_pFollowTarget.Get();
    if (!leader || !leader->IsAlive()) return EndOwnWalk();
    if (IsBetweenBlows(*m_pActor)) return;

    // It stops where the bodies touch, as nearer ones push each other apart, and sets out again from a little farther.
    // It does not run past that place, so that it keeps running behind a leader that walks slowly.
    constexpr FFloat Farther = 1.2f, SlowestWalk = 0.2f;
    const FVector3 position = m_pActor->GetPosition(), goal = leader->GetPosition() + m_fFollowPositionOffset;
    const FVector3 angles = leader->GetEulerAngle() + m_fFollowRotateOffset;
    const FFloat bodies = m_pActor->GetPhysicRadius() + leader->GetPhysicRadius();
    const FFloat distance = (goal - position).magnitude();
    if (distance < (m_OwnWalk ? bodies : bodies * Farther)) {
        StandStill();
        if (m_pActor) m_pActor->SetEulerAngle(angles);
        return;
    }

    // This places it, so that only its legs run. It may have to turn back.
    const FFloat most = distance - bodies + fTime * SlowestWalk;
    m_pActor->SetFinalPosition(FVector3::Lerp(position, goal, FMath::Min(fTime * m_fFollowSpeed, most / distance)));
    Walk(FVector3::zero);
    if (m_pActor) m_pActor->SetDirection({goal.x - position.x, 0, goal.z - position.z});
}

}
