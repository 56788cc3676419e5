/*
 * Moves actors for move, follow, throw and waypoint events. Runs are planned in world coordinates,
 * laid on the ground by LayOnGround and, for a local move, turned into offsets from the start just
 * before they are handed to the mover. The way out runs at a given speed, while the way back is
 * appended as steps with a time of their own. A path search reports through OnPathSearchCallback,
 * which starts the run from the data stored in the searcher.
 */
#include "actionevent/ActionEvent.h"
#include "actionevent/MoveEvents.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "core/Variables.h"
#include "framework/module/AFrameworkModule.h"
#include "world/terrain/ATerrainManager.h"
#include "world/terrain/IPathSearcher.h"

namespace morvane {

// Keeps an appended step from taking zero seconds when its length or the return time is zero.
constexpr float ShortestReturnSeconds = 0.001f;

// Lays a path on the ground, also on a hill. A level stretch begins where the last one has ended.
static std::vector<FVector3> LayOnGround(const AWorldNode& mover, const std::vector<FVector3>& points) {
    // The list must not be empty, as its first point starts the path unchanged.
    std::vector<FVector3> path{points[0]};
    for (size_t i = 1; i < points.size(); ++i) {
        FVector3 goal = points[i];
        // For heights 5, 9 and 9, if the way to the second point ends at 7, the third is sought
        // from height 7 instead of 9.
        if (goal.y == points[i - 1].y) goal.y = path.back().y;
        const auto way = ATerrainManager::FindWay(mover.GetGameModule(), path.back(), goal, mover.GetObjectAble());
        // The first point of a way is skipped as the one that already ends the path, so a way must
        // have at least one point.
        path.insert(path.end(), way.begin() + 1, way.end());
    }
    return path;
}

// The points of a local run are offsets from where it starts.
static void RunToArrival(AWorldNode& mover, const FVector3& arrival, const MoveToTargetEventParameter& param) {
    // For a world run the origin is zero and the subtractions change nothing. For a local run from
    // x = 10 to x = 14, the mover gets 0 and 4.
    const FVector3 start = mover.GetPosition(), origin = param.localMove ? start : FVector3::zero;
    std::vector<FVector3> path{start, arrival};
    if (param.moveBack) path.push_back(start);
    path = LayOnGround(mover, path);

    mover.RunAlongPathPoint(path[0] - origin, path[1] - origin, param.fMoveSpeed, true, true, param.localMove);
    for (size_t i = 2; i < path.size(); ++i) {
        // The time follows from the length: 6 units at speed 3 take 2 seconds.
        const FFloat seconds = (path[i] - path[i - 1]).magnitude() / param.fMoveSpeed;
        mover.AppendRunAlongPathByTimeStep(path[i] - origin, FMath::Max(seconds, ShortestReturnSeconds), -1);
    }
}

void AEventSystemTrigger::OnMoveToTarget(const MoveToTargetEventParameter& param) {
    Actor* self = GetTriggerActor();
    if (!self) return;

    // The mover is the node that travels. The frame gives the axes for the offset and the place
    // where the ground search begins.
    AWorldNode *mover = self, *frame = self;
    FVector3 arrival = TriggerEventRealPos;
    if (param.lockTarget) {
        AWorldNode* target = GetTriggerAgent() ? GetFirstLockTarget() : nullptr;
        if (!target) return;

        // Reversed, the locked target is brought to this actor; otherwise this actor goes to the
        // target. A target that is no actor leaves the frame null, so that neither the offset nor
        // the ground search applies.
        arrival = param.bReverse ? self->GetPosition() : target->GetPosition();
        if (param.bReverse) mover = target;
        else frame = As<Actor>(target);
    }
    if (frame) arrival += frame->AlongAxes(param.targetPosition);
    // The limit comes before the ground search, so that the way is sought to the limited point.
    ATerrainLayers::LimitInZooms(GetFramework(), arrival);
    if (frame) // on a hill, too, it lies on the ground
        arrival =
            ATerrainManager::FindWay(GetFramework(), frame->GetPosition(), arrival, frame->GetObjectAble()).back();

    if (param.fMoveSpeed > 0) {
        if (!param.bNavigation) RunToArrival(*mover, arrival, param); // navigated moves are left to derived classes
        return;
    }

    // The event keeps the start, for the agent to return to when it stops.
    const FVector3 start = mover->GetPosition();
    mover->SetFinalPosition(arrival);
    if (param.moveBack && pActionEvent()) pActionEvent()->SetRuntimeBind(Variable3(start), true);
}

void AEventSystemTrigger::OnPathSearchCallback(IPathSearcher* searcher) {
    if (!searcher) return;

    auto* actor = searcher->GetUserData().As<Actor>();
    const auto* param = searcher->GetUserData1().As<MoveToTargetEventParameter>();
    // The actor's state counts at the time of the callback, so a path found for one that is now
    // killed or frozen is dropped.
    if (!actor || !param || actor->IsForbidMove() || actor->IsKilled() || actor->IsFreezed()) return;

    std::vector<RunPoint> path;
    searcher->GetRunPath(path);
    actor->RunAlongPathPoint(path, param->fMoveSpeed, false, true, false);
}

void AEventSystemTrigger::OnFollowToTarget(const FollowToTargetEventParameter& param) {
    ActorAgent* agent = GetTriggerAgent();
    if (!agent) return;

    AWorldNode* target = param.bFollow ? GetFirstLockTarget() : nullptr;
    // With bFollow but no lock target, the agent is not called and goes on as before. Without
    // bFollow it is called with a null target.
    if (target || !param.bFollow)
        agent->FollowTarget(target, param.fFollowSpeed, param.offsetPosition, param.offsetRotate);
}

void AEventSystemTrigger::OnGrabThrow(const GrabThrowEventParameter& param) {
    Actor* self = GetTriggerActor();
    Actor* held = self ? self->GetGrabingActor() : nullptr;
    if (!held) return;

    // The reset must come before the push, or it would take the throw away again. The throw speed
    // is given along the axes of the thrower.
    held->ResetMomentum(false);
    held->Push(self->AlongAxes(param.throwSpeed), param.fFraction);
    self->Ungrab();
}

void AEventSystemTrigger::OnLockMovePoint(const LockMovePointEventParameter& param) {
    Actor* self = GetTriggerActor();
    if (!self || !m_pFramework || !(param.fMoveSpeed > 0)) return;

    const FVector3 start = self->GetPosition(), origin = param.localMove ? start : FVector3::zero;
    // This list is shared through the framework, so points left by an earlier user must be cleared
    // first.
    std::vector<FVector3>& points = m_pFramework->baseShareParams().catchFPoints;
    points.clear();
    if (!param.lockTarget) {
        for (const Vector3& point : param.points)
            points.push_back(param.localMove ? start + self->AlongAxes(point) : FVector3(point));
    } else if (GetTriggerAgent()) {
        ForEachLockTarget(false, [&](const AWorldNode& target) { points.push_back(target.GetPosition()); });
    }
    if (points.empty()) return;

    points = LayOnGround(*self, points);
    std::vector<FVector3> back{points.back(), start};
    if (param.moveBack > 0) back = LayOnGround(*self, back); // otherwise, it is there at once
    // The return time is split evenly over the steps: a moveBack of 2 with five points gives four
    // steps of about 0.5 seconds. Without a return time there is one step of 0.001 seconds.
    const FFloat seconds = (param.moveBack + ShortestReturnSeconds) / static_cast<int>(back.size() - 1);

    // Done only now, because the way back was built from the last point in world coordinates.
    for (FVector3& point : points) point -= origin;
    self->RunAlongPathPoint(points, param.fMoveSpeed, true, true, param.localMove);
    for (size_t i = 1; i < back.size(); ++i) self->AppendRunAlongPathByTimeStep(back[i] - origin, seconds, -1);
}

}
