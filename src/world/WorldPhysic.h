#pragma once

#include "world/StaticObstacles.h"

namespace morvane {

class AWorldNode;

// Local collision avoidance. Given a node's preferred velocity, finds the nearest velocity that hits no other node and
// no wall within a time horizon. Two approaching nodes each make half of the correction.
//
// Every nearby node and wall rules out a half-plane of velocities, and a linear program picks the best remaining one.
// The work is done in the ground plane, so walls must be at the height of the nodes.
class WorldPhysic {
public:
    int64_t AddStaticObstacle(const FVector3& position, const std::vector<Vector3>& vVerteices) {
        return m_vStaticObs.Add(position, vVerteices);
    }
    void RemoveStaticObstacle(int64_t key) { m_vStaticObs.Remove(key); }

    // The desired velocity is `maxSpeed` times `prefNormalVelocity`, whose length is capped at 1. If nothing is nearby,
    // `prefNormalVelocity` is returned unchanged.
    FVector3 ComputerNewVelocity(const AWorldNode& pNode, const FVector3& prefNormalVelocity, FFloat maxSpeed,
        FFloat timeHorizon, FFloat timeHorizonObs);

    // A half-plane: the velocities on the line and to its left are allowed.
    struct Line {
        FVector3 direction, point;
    };
    using Lines = std::vector<Line>;

    // Finds the best velocity on line `lineNo` that the earlier lines allow and that is no faster than `radius`. The
    // best is the nearest to `optVelocity`, or with `directionOpt` the farthest along it. Returns false if none exists.
    static bool linearProgram1(const Lines& lines, int lineNo, FFloat radius, const FVector3& optVelocity,
        bool directionOpt, FVector3& result);
    // Finds the best velocity that all lines allow. Returns the number of lines on success, otherwise the index of the
    // first line that cannot be satisfied.
    static int linearProgram2(
        const Lines& lines, FFloat radius, const FVector3& optVelocity, bool directionOpt, FVector3& result);
    // The fallback when linearProgram2 fails at `beginLine`: satisfies the first `numObstLines` lines (the walls) and
    // minimizes the violation of the rest.
    void linearProgram3(const Lines& lines, int numObstLines, int beginLine, FFloat radius, FVector3& result);

private:
    struct Agent {
        FVector3 position, velocity;
        FFloat radius;
        int id = 0;
    };

    void AddObstacleLine(const Agent& agent, const RVOObstacle& obstacle, FFloat invTimeHorizon);
    static bool StandsApart(const Agent& agent, const AWorldNode& node, FFloat invTimeHorizon);
    void AddNodeLine(const Agent& agent, const AWorldNode& node, FFloat invTimeHorizon);

    StaticObstacles m_vStaticObs;
    Lines m_vOrcaLines, m_vProjectedLines; // scratch lists, reused to avoid allocations
    std::vector<AWorldNode*> m_vDynamicNodes;
};

}
