/*
 * Turns a preferred velocity into one that avoids walls and other nodes. ComputerNewVelocity
 * collects constraint lines in m_vOrcaLines, those of the walls first, and hands them to the
 * linear programs. linearProgram2 takes the lines one at a time and calls linearProgram1 for each
 * that its current result violates. If a line cannot be met, linearProgram3 goes on from there and
 * gives way on node lines but not on walls, so the order of the list matters. Calls share the
 * scratch lists and must not overlap.
 */
#include "world/WorldPhysic.h"

#include "world/RVOMath.h"
#include "world/World.h"

namespace morvane {

using namespace RVOMath;

static constexpr FFloat PartingTime = 0.25f; // seconds in which overlapping nodes should separate

static FVector3 Flat(const FVector3& v) { return {v.x, 0, v.z}; }
static FVector3 LeftTurn(const FVector3& v) { return {-v.z, 0, v.x}; }

// A horizon of 0 gives the factor 0. The cut-off shape then shrinks to the origin, so the cone is
// not cut off at all, as if the horizon were endless.
static FFloat Inverse(FFloat time) { return time == 0 ? 0 : 1 / time; }

// Returns the direction of a circle's left tangent, or of its right tangent for a negative radius.
static FVector3 Tangent(const FVector3& offset, FFloat squaredDistance, FFloat radius) {
    // The squared distance must be at least the squared radius, or the root has no real value;
    // callers deal with touching shapes first. The result has length 1: offset (5, 0, 0) and
    // radius 3 give length 4 and (0.8, 0, 0.6), radius -3 gives (0.8, 0, -0.6).
    FFloat length = FMath::Sqrt(squaredDistance - FMath::Sqr(radius));
    return FVector3(offset.x * length - offset.z * radius, 0, offset.x * radius + offset.z * length) / squaredDistance;
}

FVector3 WorldPhysic::ComputerNewVelocity(const AWorldNode& pNode, const FVector3& prefNormalVelocity, FFloat maxSpeed,
    FFloat timeHorizon, FFloat timeHorizonObs) {
    Agent agent{pNode.GetPosition(), Flat(pNode.GetSpeed()), pNode.GetPhysicRadius(), pNode.GetInstanceID()};
    m_vOrcaLines.clear();

    // The farthest a wall can be and still be touched within the horizon: speed 3, horizon 2 and
    // radius 0.5 give 6.5.
    FFloat range = maxSpeed * timeHorizonObs + agent.radius;
    for (auto& near : m_vStaticObs.Near(agent.position, FMath::Sqr(range)))
        AddObstacleLine(agent, m_vStaticObs[near.obstacle], Inverse(timeHorizonObs));
    // Must be taken before node lines are added: linearProgram3 treats the lines up to this count
    // as the ones it may not violate.
    int numObstLines = static_cast<int>(m_vOrcaLines.size());

    if (agent.radius > 0) {
        m_vDynamicNodes.clear();
        pNode.GetWorld()->ComputeCollisionByRadius(&pNode, m_vDynamicNodes, agent.radius.ToFloat());

        const FFloat invTimeHorizon = Inverse(timeHorizon);
        const bool stands = prefNormalVelocity == FVector3::zero && agent.velocity == FVector3::zero;
        auto isApart = [&](const AWorldNode* node) { return StandsApart(agent, *node, invTimeHorizon); };
        // A standing node that nobody presses on skips the linear programs, so their rounding
        // cannot make it creep.
        if (stands && numObstLines == 0 && std::ranges::all_of(m_vDynamicNodes, isApart)) return prefNormalVelocity;

        for (const AWorldNode* node : m_vDynamicNodes) AddNodeLine(agent, *node, invTimeHorizon);
    }
    if (m_vOrcaLines.empty()) return prefNormalVelocity;

    FVector3 preferred = prefNormalVelocity.sqrMagnitude() > 1 ? prefNormalVelocity.normalized() : prefNormalVelocity;
    FVector3 result;
    int met = linearProgram2(m_vOrcaLines, maxSpeed, preferred * maxSpeed, false, result);
    // The result still holds the best velocity for the lines before `met`, which is where
    // linearProgram3 starts.
    if (met < static_cast<int>(m_vOrcaLines.size())) linearProgram3(m_vOrcaLines, numObstLines, met, maxSpeed, result);
    result.y = 0;
    // Rounding can leave the result slightly longer than the limit, so it is cut once more.
    return result.sqrMagnitude() > FMath::Sqr(maxSpeed) ? result.normalized() * maxSpeed : result;
}

// ---- Constraints. In velocity space a wall or node is a cone, cut off by its own shape scaled by 1 / time horizon.
// The constraint line touches the cone at the point nearest to the current velocity.

void WorldPhysic::AddObstacleLine(const Agent& agent, const RVOObstacle& obstacle, FFloat invTimeHorizon) {
    const RVOObstacle *first = &obstacle, *second = &m_vStaticObs[obstacle.next];
    FVector3 toFirst = first->point - agent.position, toSecond = second->point - agent.position;
    FFloat reach = agent.radius * invTimeHorizon, squaredRadius = FMath::Sqr(agent.radius);

    auto isBehind = [&](const Line& line, const FVector3& corner) {
        // True if the scaled corner lies on the forbidden side by at least the scaled radius. When
        // this holds for both corners, an earlier line already rules out the whole edge and a
        // second one would add nothing.
        return det(invTimeHorizon * corner - line.point, line.direction) - invTimeHorizon * agent.radius >= 0;
    };
    for (const Line& line : m_vOrcaLines)
        if (isBehind(line, toFirst) && isBehind(line, toSecond)) return;

    FVector3 edge = second->point - first->point;
    FFloat firstSquared = absSq(toFirst), secondSquared = absSq(toSecond);
    // The two corners must differ, as their squared distance is the divisor. For an edge from (0,
    // 0, 0) to (4, 0, 0) and an agent at (1, 0, 1) this is 4 / 16 = 0.25. `lineSquared` is then 1,
    // the distance to the endless line and not to the edge.
    FFloat along = -mul(toFirst, edge) / absSq(edge); // 0 to 1: the agent stands beside the edge
    FFloat lineSquared = absSq(-toFirst - along * edge);

    // The agent already touches the obstacle: allow only velocities that lead away.
    if (along < 0 && firstSquared <= squaredRadius) {
        // The line passes through zero velocity, so standing still remains allowed. With the
        // corner at (1, 0, 0) from the agent, the direction is (0, 0, 1) and velocities with x <=
        // 0 remain.
        if (first->IsConvex) m_vOrcaLines.push_back({normalize(LeftTurn(toFirst)), {}});
        return;
    }
    if (along > 1 && secondSquared <= squaredRadius) {
        // The next edge starts at this corner. If the agent is on the right of that edge, its
        // outer side, the corner is left to it, which avoids adding the same line twice.
        if (second->IsConvex && det(toSecond, second->unitDir) >= 0)
            m_vOrcaLines.push_back({normalize(LeftTurn(toSecond)), {}});
        return;
    }
    if (along >= 0 && along <= 1 && lineSquared <= squaredRadius) {
        m_vOrcaLines.push_back({-first->unitDir, {}});
        return;
    }

    // Find the sides of the cone. When the edge is seen end-on, its nearer corner defines both.
    FVector3 left, right;
    if (along < 0 && lineSquared <= squaredRadius) {
        if (!first->IsConvex) return;
        // Both ends are now the same corner, which `isCorner` detects below. The tangents of its
        // circle become the sides, and there is no front.
        second = first;
        left = Tangent(toFirst, firstSquared, agent.radius);
        right = Tangent(toFirst, firstSquared, -agent.radius);
    } else if (along > 1 && lineSquared <= squaredRadius) {
        if (!second->IsConvex) return;
        first = second;
        left = Tangent(toSecond, secondSquared, agent.radius);
        right = Tangent(toSecond, secondSquared, -agent.radius);
    } else {
        // A convex corner is rounded by the agent's radius, so the side is a tangent. At a concave
        // corner the side simply continues along the edge.
        left = first->IsConvex ? Tangent(toFirst, firstSquared, agent.radius) : -first->unitDir;
        right = second->IsConvex ? Tangent(toSecond, secondSquared, -agent.radius) : first->unitDir;
    }

    // A side that would cut into the neighbouring edge is laid along that edge, which adds its own constraint.
    FVector3 previous = -m_vStaticObs[first->prev].unitDir;
    // If both ends are one corner, `prev` and `unitDir` still give the edges on its two sides, so
    // these tests work for that case too.
    bool isLeftForeign = first->IsConvex && det(left, previous) >= 0;
    bool isRightForeign = second->IsConvex && det(right, second->unitDir) <= 0;
    if (isLeftForeign) left = previous;
    if (isRightForeign) right = second->unitDir;

    FVector3 leftEnd = invTimeHorizon * (first->point - agent.position);
    FVector3 rightEnd = invTimeHorizon * (second->point - agent.position), front = rightEnd - leftEnd;
    FVector3 fromLeft = agent.velocity - leftEnd, fromRight = agent.velocity - rightEnd;
    bool isCorner = first == second;
    // The velocity's place along the front, 0 at the left end and 1 at the right. A single corner
    // has a front of length 0, so a fixed half avoids the division and keeps both range tests
    // below from matching.
    FFloat onFront = isCorner ? FFloat::half : mul(fromLeft, front) / absSq(front);
    FFloat onLeft = mul(fromLeft, left), onRight = mul(fromRight, right);

    // The velocity is nearest to one of the cone's rounded corners.
    auto addRound = [&](const FVector3& end, const FVector3& fromEnd) {
        FVector3 away = normalize(fromEnd);
        // The line touches the circle of radius `reach` around the corner. With the corner at (0,
        // 0, 2), zero velocity and reach 0.5 it passes through (0, 0, 1.5), so moving straight at
        // the corner is allowed up to speed 1.5.
        m_vOrcaLines.push_back({{away.z, 0, -away.x}, end + reach * away});
    };
    if ((onFront < 0 && onLeft < 0) || (isCorner && onLeft < 0 && onRight < 0)) return addRound(leftEnd, fromLeft);
    if (onFront > 1 && onRight < 0) return addRound(rightEnd, fromRight);

    // Otherwise the velocity is nearest to the cone's front or to one of its sides.
    auto distance = [](bool isBeside, const FVector3& offset) { return isBeside ? absSq(offset) : FFloat::MaxValue; };
    // A part that the velocity is not beside gets the largest value and so loses against one that
    // it is beside. For a single corner at least one side is in range here, because the case with
    // both behind has returned above.
    FFloat toFront = distance(!isCorner && onFront >= 0 && onFront <= 1, fromLeft - onFront * front);
    FFloat toLeft = distance(onLeft >= 0, fromLeft - onLeft * left);
    FFloat toRight = distance(onRight >= 0, fromRight - onRight * right);
    auto addStraight = [&](const FVector3& direction, const FVector3& end) {
        // Directions are chosen with the cone on their right, and the line is shifted to the left
        // by the agent's scaled radius. That is why the front and the right side are passed in
        // negated.
        m_vOrcaLines.push_back({direction, end + reach * LeftTurn(direction)});
    };

    if (toFront <= toLeft && toFront <= toRight) addStraight(-first->unitDir, leftEnd);
    else if (toLeft <= toRight) {
        // A side laid along the neighbouring edge adds no line, since that edge yields its own
        // when it is processed.
        if (!isLeftForeign) addStraight(left, leftEnd);
    } else if (!isRightForeign) addStraight(-right, rightEnd);
}

// Whether this node leaves a standing agent alone. Rounding makes nodes push each other that barely miss touching,
// hence the last condition.
bool WorldPhysic::StandsApart(const Agent& agent, const AWorldNode& node, FFloat invTimeHorizon) {
    const FFloat nodeRadius = node.GetPhysicRadius();
    // The same nodes that AddNodeLine ignores, so they cannot keep an agent from standing.
    if (nodeRadius <= 0 || !node.IsAlive()) return true;
    if (Flat(node.GetSpeed()) != FVector3::zero) return false;

    const FVector3 offset = Flat(node.GetPosition() - agent.position);
    const FFloat radius = agent.radius + nodeRadius;
    // AddNodeLine compares these same two values when both nodes stand. As long as the first is
    // not larger, its line would leave zero velocity allowed.
    return absSq(offset) > FMath::Sqr(radius) && radius * invTimeHorizon <= abs(invTimeHorizon * offset);
}

void WorldPhysic::AddNodeLine(const Agent& agent, const AWorldNode& node, FFloat invTimeHorizon) {
    FFloat nodeRadius = node.GetPhysicRadius();
    if (nodeRadius <= 0 || !node.IsAlive()) return;

    FVector3 offset = Flat(node.GetPosition() - agent.position), velocity = agent.velocity - Flat(node.GetSpeed());
    FFloat squaredDistance = absSq(offset), radius = agent.radius + nodeRadius, squaredRadius = FMath::Sqr(radius);
    bool isApart = squaredDistance > squaredRadius;
    // Overlapping nodes are judged by the parting time instead of the caller's horizon, here a
    // factor of 4.
    if (!isApart) invTimeHorizon = 1 / PartingTime;

    FVector3 direction, change; // change: the smallest velocity change that avoids the collision
    FVector3 fromFront = velocity - invTimeHorizon * offset;
    FFloat frontSquared = absSq(fromFront), ahead = FVector3::Dot(fromFront, offset);
    // Chooses between the round front of the cone and its sides. The front applies if the relative
    // velocity lies on the near part of the circle, before the points where the sides touch it.
    // Comparing squares is valid only because `ahead` is known to be negative.
    if (!isApart || (ahead < 0 && FMath::Sqr(ahead) > squaredRadius * frontSquared)) {
        FFloat length = FMath::Sqrt(frontSquared);
        FVector3 away = fromFront / length;
        // The ids make the two nodes choose opposite ways: of 3 and 7, node 3 goes left and node 7
        // right. With the same choice they would move together and never part.
        if (length == 0) away = agent.id < node.GetInstanceID() ? FVector3::left : FVector3::right; // on the same spot
        direction = {away.z, 0, -away.x};
        // Two standing nodes 1 apart with a radius sum of 1.2 give 4.8 - 4 = 0.8. Each takes half,
        // and 0.8 over 0.25 seconds closes the overlap of 0.2.
        change = (radius * invTimeHorizon - length) * away;
    } else {
        bool isLeft = det(offset, fromFront) > 0;
        // The right side is negated so that the allowed velocities are on the left of the line, as
        // for every Line.
        direction = isLeft ? Tangent(offset, squaredDistance, radius) : -Tangent(offset, squaredDistance, -radius);
        change = FVector3::Dot(velocity, direction) * direction - velocity;
    }

    m_vOrcaLines.push_back(
        {direction, agent.velocity + FFloat::half * change}); // half of the change is the other node's
}

// ---- Linear programs

bool WorldPhysic::linearProgram1(
    const Lines& lines, int lineNo, FFloat radius, const FVector3& optVelocity, bool directionOpt, FVector3& result) {
    auto& [direction, point] = lines[lineNo];
    // Points on the line are `point + t * direction`, and the speed circle limits t. With point
    // (0, 0, 3), direction (1, 0, 0) and radius 5 the discriminant is 16, so t runs from -4 to 4.
    FFloat middle = FVector3::Dot(point, direction);
    FFloat discriminant = FMath::Sqr(middle) + FMath::Sqr(radius) - absSq(point);
    if (discriminant < 0) return false; // every velocity on the line is too fast

    FFloat reach = FMath::Sqrt(discriminant), from = -middle - reach, to = -middle + reach;

    for (int i = 0; i < lineNo; ++i) {
        FFloat denominator = det(direction, lines[i].direction);
        FFloat numerator = det(lines[i].direction, point - lines[i].point);
        if (denominator == 0) { // parallel
            // The lines never cross, so this one is either wholly allowed by the earlier line or
            // wholly forbidden.
            if (numerator < 0) return false;
            continue;
        }

        // Each earlier line cuts the range at one end. For a line from the origin along (1, 0, 0),
        // one through (2, 0, 0) along (0, 0, 1) gives 2 / 1, so `to` drops to 2.
        FFloat crossing = numerator / denominator;
        if (denominator > 0) to = FMath::Min(to, crossing);
        else from = FMath::Max(from, crossing);
        if (from > to) return false;
    }

    FFloat best = directionOpt ? FVector3::Dot(optVelocity, direction) > 0 ? to : from
                               : FMath::Clamp(FVector3::Dot(direction, optVelocity - point), from, to);
    // Written only on success: after a failure the callers still need the previous result.
    result = point + best * direction;
    return true;
}

int WorldPhysic::linearProgram2(
    const Lines& lines, FFloat radius, const FVector3& optVelocity, bool directionOpt, FVector3& result) {
    // With `directionOpt` the velocity must have length 1, as it is only a direction, and the
    // search starts at full speed.
    if (directionOpt) result = optVelocity * radius;
    else if (absSq(optVelocity) > FMath::Sqr(radius)) result = normalize(optVelocity) * radius;
    else result = optVelocity;

    for (int i = 0; i < static_cast<int>(lines.size()); ++i) {
        // A line that the result already meets changes nothing. Otherwise the new best lies on
        // that very line, so one dimension is enough to search.
        if (det(lines[i].direction, lines[i].point - result) <= 0) continue;
        if (!linearProgram1(lines, i, radius, optVelocity, directionOpt, result)) return i;
    }
    return static_cast<int>(lines.size());
}

void WorldPhysic::linearProgram3(const Lines& lines, int numObstLines, int beginLine, FFloat radius, FVector3& result) {
    FFloat worst = 0; // the largest violation so far
    for (int i = beginLine; i < static_cast<int>(lines.size()); ++i) {
        auto& [direction, point] = lines[i];
        // Only a line violated more than the worst one so far can raise the maximum; the others
        // are already within it.
        if (det(direction, point - result) <= worst) continue;

        // Project the earlier lines onto this one: each result is where the two lines are violated equally.
        m_vProjectedLines.assign(lines.begin(), lines.begin() + numObstLines);
        // The walls were copied as they are and stay strict, so only node lines are projected.
        for (int j = numObstLines; j < i; ++j) {
            auto& [otherDirection, otherPoint] = lines[j];
            FFloat denominator = det(direction, otherDirection);
            FVector3 crossing;
            if (denominator != 0)
                crossing = point + (det(otherDirection, point - otherPoint) / denominator) * direction;
            else if (FVector3::Dot(direction, otherDirection) > 0) continue;
            else crossing = FFloat::half * (point + otherPoint);
            // Take a line that allows z >= 2 and an earlier one that allows z <= 0. They cross
            // nowhere, so the midpoint z = 1 is used and the new line allows z <= 1. Going as far
            // as possible towards the first then violates both by 1.
            m_vProjectedLines.push_back({normalize(otherDirection - direction), crossing});
        }

        FVector3 previous = result;
        // Moves as far as possible towards the allowed side of line i. The call overwrites the
        // result at its start, hence the copy.
        if (linearProgram2(m_vProjectedLines, radius, LeftTurn(direction), true, result) <
            static_cast<int>(m_vProjectedLines.size()))
            result = previous; // can only come from rounding
        worst = det(direction, point - result);
    }
}

}
