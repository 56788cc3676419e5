#include "actor/agent/PathRun.h"

#include "actor/Actor.h"

namespace morvane {

void PathRun::Clear() {
    m_bRunning = m_bPlaying = false;
    m_Options = {};
    m_fElapsed = m_fDuration = 0;
    m_fPace = 1;
    m_vGoal = m_vAside = m_vLocalPosition = {};
    m_Track.Clear();
}

void PathRun::Begin(const Options& options) {
    Clear();
    m_bRunning = m_bPlaying = true;
    m_Options = options;
}

// The keys come in the order of their times, unless the speed is negative.
void PathRun::Start(std::span<const FVector3> points, const Options& options) {
    Begin(options);
    m_vGoal = points[0];
    m_Track.AddKeyPoint(0, points[0], EActionStateType::None, false);

    FFloat distance;
    for (size_t i = 1; i < points.size(); ++i) {
        FFloat length = (points[i] - points[i - 1]).magnitude();
        if (length <= 0) continue;
        distance += length;
        m_fDuration = distance / options.speed;
        m_Track.AddKeyPoint(m_fDuration, points[i], EActionStateType::None, options.speed < 0);
    }
}

void PathRun::Start(const std::vector<RunPoint>& points, const Options& options) {
    constexpr FFloat LeastSpeedScale = 0.1f;
    Begin(options);
    m_vGoal = points[0].position;
    m_Track.AddKeyPoint(0, points[0].position, points[0].actionState, false);

    for (size_t i = 1; i < points.size(); ++i) {
        FFloat length = (points[i].position - points[i - 1].position).magnitude();
        if (length <= 0) continue;
        m_fDuration += length / (options.speed * FMath::Max(points[i - 1].speedScale, LeastSpeedScale));
        m_Track.AddKeyPoint(m_fDuration, points[i].position, points[i].actionState, options.speed < 0);
    }
}

void PathRun::Append(const FVector3& point, FFloat fTime, int nInsertIndex) {
    if (!m_bRunning) return;

    m_fDuration += fTime;
    if (nInsertIndex < 0) m_Track.AddKeyPoint(m_fDuration, point, EActionStateType::None, true);
    else m_Track.InsertKeyPoint(nInsertIndex, fTime, point, EActionStateType::None);
}

bool PathRun::MustWait(const Actor& actor) const { return m_bRunning && !m_Options.bDash && actor.IsPushed(); }

// The clock of the track waits until the actor is back on it.
void PathRun::Advance(FFloat step) {
    const FFloat aside = m_vAside.magnitude(), way = m_Options.speed * step;
    if (aside <= 0) m_fElapsed += step;
    else m_vAside = way > 0 && way < aside ? m_vAside * (1 - way / aside) : FVector3::zero;
}

void PathRun::Update(Actor& actor, FFloat fTime, bool bLockForward) {
    constexpr FFloat TurnTime = 0.1f, ShortestWay = 0.001f; // a shorter one may be a rounding error
    actor.SetIdleType(EActionStateType::Run);
    if (MustWait(actor)) {
        actor.SetSpeedXZ(FVector3::zero); // the run gives it anew
        if (m_Options.bLocalRun) return;

        FVector3 way = actor.GetPosition() - m_vGoal;
        way.y = 0;
        m_vAside += way;
        m_vGoal += way;
        return;
    }
    if (m_bPlaying) Advance(fTime * m_fPace);

    FVector3 goal;
    EActionStateType action;
    if (!m_Track.Evaluate(m_fElapsed, goal, action)) return;
    goal += m_vAside;

    // A steering actor faces the way that it has just taken past its neighbours.
    const FVector3 taken = IsSteering() && actor.HasSpeedXZ() ? actor.GetSpeed() : FVector3::zero;
    FVector3 way = Move(actor, goal, fTime);
    if (taken != FVector3::zero) way = taken;
    if (m_Options.bUpdateDirection && way.magnitude() > ShortestWay) {
        FVector3 side = way.x > 0 ? FVector3::right : FVector3::left;
        actor.SetDirection(bLockForward ? side : FVector3(way.x, 0, way.z), TurnTime, false);
    }

    if (!m_bPlaying || action == EActionStateType::Idle || action == EActionStateType::None) return;
    if (actor.StartActionByType(action)) actor.EndPush(); // that is a part of the walk
}

// Returns the displacement from where the actor was to the goal.
FVector3 PathRun::Move(Actor& actor, const FVector3& goal, FFloat fTime) {
    const FVector3 stretch = goal - std::exchange(m_vGoal, goal);
    if (m_Options.bLocalRun) {
        m_vLocalPosition = goal;
        return stretch;
    }

    FVector3 way = goal - actor.GetPosition();
    if (m_Options.bEnsureSucceed) {
        actor.SetPosition(goal);
        return way;
    }
    if (!m_bPlaying) return {};

    // The speed keeps the actor on the track. One that was held up or pushed aside comes back to it gently, or it would
    // tremble beside its neighbours. Under physics control, speeds are units per frame.
    constexpr FFloat CatchUp = 1.25f, ReturnTime = 0.3f;
    const FVector3 ahead(stretch.x, 0, stretch.z);
    way.y = 0;
    way = ahead + (way - ahead) * FMath::Min(fTime / ReturnTime, 1);
    const FFloat distance = way.magnitude();
    const FFloat longest = FMath::Max(m_Options.speed * m_fPace * fTime, stretch.magnitude()) * CatchUp;
    actor.SetSpeedXZ(way * (distance > longest ? longest / distance : FFloat::one) / (actor.IsPhysicCtl() ? 1 : fTime));
    return way;
}

}
