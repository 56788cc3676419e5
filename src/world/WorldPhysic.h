#pragma once

#include "world/StaticObstacles.h"

namespace morvane {

class AWorldNode;

// Steers nodes around each other and around walls: from the velocity that a node would like to have it finds the one
// nearest to it that meets nobody within a time horizon. Two nodes that meet each do half of the avoiding.
//
// Everyone and every wall in the way forbids the velocities on one side of a line; what all lines allow is searched for
// the best velocity. All of this happens in the ground plane: walls must stand at the height of the nodes.
class WorldPhysic {
public:
    int64_t AddStaticObstacle(const FVector3& position, const std::vector<Vector3>& vVerteices) {
        return m_vStaticObs.Add(position, vVerteices);
    }
    void RemoveStaticObstacle(int64_t key) { m_vStaticObs.Remove(key); }

    // The node would like to move at `maxSpeed` times the preferred velocity, which counts as 1 long if it is longer.
    // Where nothing is in the way, the preferred velocity comes back as it was passed.
    FVector3 ComputerNewVelocity(const AWorldNode& pNode, const FVector3& prefNormalVelocity, FFloat maxSpeed,
        FFloat timeHorizon, FFloat timeHorizonObs);

    // Allows the velocities to the left of it and on it.
    struct Line {
        FVector3 direction, point;
    };
    using Lines = std::vector<Line>;

    // The velocity nearest to `optVelocity`, or the farthest along it, that is not faster than `radius` and that...
    // ...lies on one of the lines and is allowed by those before it; false if there is none.
    static bool linearProgram1(const Lines& lines, int lineNo, FFloat radius, const FVector3& optVelocity,
        bool directionOpt, FVector3& result);
    // ...is allowed by all lines. Answers their number, or the first one that can't be met.
    static int linearProgram2(
        const Lines& lines, FFloat radius, const FVector3& optVelocity, bool directionOpt, FVector3& result);
    // From there on: the velocity that is allowed by the first `numObstLines` lines and breaks the others least.
    void linearProgram3(const Lines& lines, int numObstLines, int beginLine, FFloat radius, FVector3& result);

private:
    struct Agent {
        FVector3 position, velocity;
        FFloat radius;
    };

    void AddObstacleLine(const Agent& agent, const RVOObstacle& obstacle, FFloat invTimeHorizon);
    void AddNodeLine(const Agent& agent, const AWorldNode& node, FFloat invTimeHorizon);

    StaticObstacles m_vStaticObs;
    Lines m_vOrcaLines, projected; // kept for their memory
    std::vector<AWorldNode*> m_vDynamicNodes;
};

}
