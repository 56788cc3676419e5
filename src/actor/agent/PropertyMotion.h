#pragma once

#include "actionevent/ActionStatePropertyData.h"

namespace morvane {

class Actor;

// The motion that action states author. Key frames shift and turn the actor on top of its own pose; physics values
// change its speed, gravity and friction. A lunge, which is a track with `bUseEnd` and without heights, moves the
// actor's own position instead, unless a path run sets that: it stops at walls and zones, and follows the ground.
class PropertyMotion {
public:
    struct Pose {
        FVector3 position, eulerAngle;
    };

    // `pTrigger` is the node whose hit applies the values: speeds are then along its axes.
    static void ApplyPhysics(Actor& actor, const ActionStatePropertyData& data, const AWorldNode* pTrigger);

    // These return where a track with `bUseEnd` has led when it ends or is replaced: the actor's own pose takes that
    // over, so that it stands and faces as it is placed later.
    Pose StartFrames(const Actor& actor, const ActionStatePropertyData& data);
    Pose Update(Actor& actor, FFloat fTime); // while it is running
    void Reset();

    bool IsRunning() const { return m_bRunning; }
    const FVector3& Position() const { return m_Pose.position; }
    const FVector3& EulerAngle() const { return m_Pose.eulerAngle; }
    SplineTracker& Track() { return m_Track; }

private:
    Pose End();

    Pose m_Pose;
    bool m_bRunning = false, m_bUseEnd = false, m_bIsLunge = false;
    FVector3 m_vLunged; // where the lunge's track was in the last frame
    FFloat m_fElapsed;
    SplineTracker m_Track;
};

}
