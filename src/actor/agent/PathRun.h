#pragma once

#include "actionevent/Vector3Track.h"

#include <span>

namespace morvane {

class Actor;

// An actor's run along a path: the points as keys in time, and the clock that moves along them. See ActorAgent.
class PathRun {
public:
    struct Options {
        FFloat speed;
        bool bEnsureSucceed = false, bUpdateDirection = false, bLocalRun = false;
        bool bDash = false; // a part of an action, which does not wait for that

        bool IsSteered() const { return !bLocalRun && !bEnsureSucceed; }
    };

    // Both need at least one point. Points that repeat the one before are skipped.
    void Start(const std::vector<RunPoint>& points, const Options& options);
    void Start(std::span<const FVector3> points, const Options& options);
    void Append(const FVector3& point, FFloat fTime, int nInsertIndex);
    void SetPlaying(bool bPlaying) { m_bPlaying = bPlaying && m_bRunning; }
    void SetSpeed(FFloat speed) { m_fPace = speed / m_Options.speed; } // of the rest of the run
    void Clear();

    // Places and turns the actor, or gives it the speed that leads it along the path in this frame.
    void Update(Actor& actor, FFloat fTime, bool bLockForward);

    bool IsRunning() const { return m_bRunning; }
    bool IsOver() const { return m_bRunning && m_fElapsed >= m_fDuration; } // to be stopped once the actor has moved
    bool IsPlaying() const { return m_bPlaying; }
    bool MustWait(const Actor& actor) const;
    bool IsLocal() const { return m_Options.bLocalRun; }
    bool IsDash() const { return m_Options.bDash; }
    bool IsSteering() const { return m_bPlaying && m_Options.IsSteered(); }
    FFloat Duration() const { return m_fDuration; }
    const FVector3& LocalPosition() const { return m_vLocalPosition; }
    Vector3Track& Track() { return m_Track; }

private:
    void Begin(const Options& options);
    void Advance(FFloat step);
    FVector3 Move(Actor& actor, const FVector3& goal, FFloat fTime);

    FVector3 m_vGoal;  // where the run should have led in the last frame
    FVector3 m_vAside; // from the track to there: the way that a push has taken the actor off it
    bool m_bRunning = false, m_bPlaying = false;
    Options m_Options;
    FFloat m_fElapsed, m_fDuration; // at the speed of the start
    FFloat m_fPace = 1;             // the present speed's share of that one
    Vector3Track m_Track;
    FVector3 m_vLocalPosition; // read for every position of the actor, like the property motion that follows it there
};

}
