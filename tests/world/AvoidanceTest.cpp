/*
 * Compares the velocities and wall queries of the world code with slower calculations in doubles:
 * a grid of sampled velocities, a formula for the closest approach and a loop over all walls.
 * Random scenes come from fixed seeds, so a failing round can be repeated, and several tests count
 * how often the interesting case came up, so that they cannot pass without meeting it. Tests that
 * ask for a velocity directly call Step(0) first and set the speeds afterwards, because a step
 * recomputes them. The last two tests run whole worlds frame by frame.
 */
#include "Crowd.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;

namespace {

using Line = WorldPhysic::Line;

// Converting from FVector3 drops the height and continues in double, so the checks add no
// fixed-point rounding of their own.
struct Point {
    double x, z;
    Point(double x, double z) : x(x), z(z) {}
    Point(const FVector3& v) : x(static_cast<double>(v.x)), z(static_cast<double>(v.z)) {}
};
double Distance(Point a, Point b) { return std::hypot(a.x - b.x, a.z - b.z); }

// Returns how far a velocity violates a line; negative if the line allows it.
double Violation(const Line& line, Point velocity) {
    Point direction = line.direction, point = line.point;
    // A cross product, which is a distance because the directions have length 1. The allowed side
    // is on the left: for direction (1, 0) through the origin, velocity (0, 1) gives -1 and (0,
    // -1) gives 1.
    return direction.x * (point.z - velocity.z) - direction.z * (point.x - velocity.x);
}
double WorstViolation(std::span<const Line> lines, Point velocity) {
    // Without lines the result stays at -1e9, so an empty set allows every velocity. Rounds
    // without hard lines rely on this.
    double worst = -1e9;
    for (const Line& line : lines) worst = std::max(worst, Violation(line, velocity));
    return worst;
}

// Visits a fine grid of all velocities up to a speed.
template<class Visit> void Sample(double speed, Visit visit) {
    for (double x = -speed; x <= speed; x += 0.04)
        for (double z = -speed; z <= speed; z += 0.04)
            if (std::hypot(x, z) <= speed) visit(Point(x, z));
}

// The first lines all allow a velocity of 0.
std::vector<Line> RandomLines(std::mt19937& random, int safe, int others) {
    auto number = [&](double from, double to) { return from + (to - from) * random() / std::mt19937::max(); };
    std::vector<Line> lines;
    for (int i = 0; i < safe + others; ++i) {
        // The violation at velocity 0 is exactly -offset, so a positive offset allows standing
        // still. Angle 0 and offset 1 give direction (1, 0) and point (0, -1), hence a violation
        // of -1.
        double angle = number(0, 6.283), offset = i < safe ? number(0.2, 2) : number(-2, 2);
        lines.push_back(
            {{std::cos(angle), 0, std::sin(angle)}, {std::sin(angle) * offset, 0, -std::cos(angle) * offset}});
    }
    return lines;
}

}

TEST_CASE("no sampled velocity is better than the one that was found") {
    std::mt19937 random(3);
    WorldPhysic physic;
    int solvable = 0;
    for (int round = 0; round < 400; ++round) {
        CAPTURE(round);
        int safe = random() % 4, others = 1 + random() % 8;
        std::vector<Line> lines = RandomLines(random, safe, others);
        std::span hard(lines.data(), safe), soft(lines.data() + safe, others);
        // The point of a random line lies up to 2 from the origin, so the doubled wish can reach 4
        // and exceed the speed limit of 3.
        FVector3 wish = RandomLines(random, 0, 1)[0].point * 2, found;
        int met = WorldPhysic::linearProgram2(lines, 3, wish, false, found);
        if (met == static_cast<int>(lines.size())) {
            ++solvable;
            CHECK(WorstViolation(lines, found) < 0.005);
            // If no sample satisfies all lines, this stays at 1e9 and the comparison below passes.
            // That can happen when the allowed area is smaller than the grid spacing.
            double nearest = 1e9;
            Sample(3, [&](Point velocity) {
                if (WorstViolation(lines, velocity) <= 0) nearest = std::min(nearest, Distance(velocity, wish));
            });
            CHECK(Distance(found, wish) < nearest + 0.005);
        } else {
            // Continues from the count and the velocity that linearProgram2 left behind. The first
            // `safe` lines must still hold, while the violation of the others is only made as
            // small as possible.
            physic.linearProgram3(lines, safe, met, 3, found);
            CHECK(WorstViolation(hard, found) < 0.005);
            // Always gets a real value, since the sample at velocity 0 satisfies each hard line by
            // about 0.2 or more.
            double least = 1e9;
            Sample(3, [&](Point velocity) {
                if (WorstViolation(hard, velocity) <= 0) least = std::min(least, WorstViolation(soft, velocity));
            });
            CHECK(WorstViolation(soft, found) < least + 0.01);
        }
    }
    // Together the two limits make sure that both branches ran more than 100 times in the 400
    // rounds.
    CHECK(solvable > 100);
    CHECK(solvable < 300);
}

// Returns the closest approach, within a time span, of two agents that start `offset` apart at constant velocities.
static double Closest(Point offset, Point velocity, double from, double to) {
    double squared = velocity.x * velocity.x + velocity.z * velocity.z;
    // The distance is smallest where its derivative is zero. Offset (2, 0) and velocity (-1, 0)
    // give time 2 and distance 0. The velocity must be relative, in the same direction as the
    // offset: other minus one.
    double time = squared > 0 ? -(offset.x * velocity.x + offset.z * velocity.z) / squared : from;
    time = std::clamp(time, from, to);
    return std::hypot(offset.x + time * velocity.x, offset.z + time * velocity.z);
}

// Separate agents must not touch for five seconds; overlapping ones must be apart after a quarter of a second.
TEST_CASE("two agents on a collision course just miss each other and share the correction") {
    std::mt19937 random(5);
    auto within = [&](float limit) {
        return FVector3{random() % 2001 - 1000.0f, 0, random() % 2001 - 1000.0f} * limit / 1000;
    };
    Crowd crowd;
    Walker &one = crowd.Add({}, {100, 0, 0}), &other = crowd.Add({}, {100, 0, 0});
    // The wish is a tenth of the speed with a limit of 10, and the full speed is expected back if
    // nothing is in the way: 0.3 goes in and 3 comes out.
    auto steer = [&](Walker& walker) { return crowd.world.ComputerNewVelocity(&walker, walker.speed / 10, 10, 5, 5); };
    int meetings = 0;
    for (int round = 0; round < 2000; ++round) {
        CAPTURE(round);
        other.SetPosition(within(1.4f));
        crowd.Step(0); // builds the spatial index
        // Set after the step, which would overwrite them with speeds towards the goals. The far
        // goals keep both walkers from arriving, as arrived ones are no longer avoided.
        one.speed = within(3);
        other.speed = within(3);
        FVector3 speed = steer(one), otherSpeed = steer(other), offset = other.position - one.position;
        // Both new velocities are computed from the old speeds, and the two changes must be equal
        // and opposite.
        CHECK(Distance(speed - one.speed, other.speed - otherSpeed) < 0.005);

        bool isApart = Distance(offset, FVector3()) > 1;
        // The radii add up to 1. For overlapping agents both ends are 0.25, so the clamp in
        // Closest evaluates just that moment.
        double from = isApart ? 0 : 0.25, to = isApart ? 5 : 0.25;
        if (Closest(offset, other.speed - one.speed, from, to) < 1) {
            ++meetings;
            // Exactly 1 means that they touch without overlapping, so a needlessly large
            // correction fails as well.
            CHECK(Closest(offset, otherSpeed - speed, from, to) == doctest::Approx(1).epsilon(0.01));
        } else CHECK(Distance(speed, one.speed) < 0.005);
    }
    CHECK(meetings > 500);
}

TEST_CASE("two agents that stand on the same spot part") {
    Crowd crowd;
    Walker &one = crowd.Add({}, {100, 0, 0}), &other = crowd.Add({}, {100, 0, 0});
    crowd.Step(0); // builds the spatial index
    // Without speeds and wishes, only the overlap can cause a movement, and an offset of 0 gives
    // no direction for it.
    one.speed = other.speed = {};

    const FVector3 speed = crowd.world.ComputerNewVelocity(&one, {}, 3, 5, 5);
    CHECK(speed != FVector3::zero);
    CHECK(crowd.world.ComputerNewVelocity(&other, {}, 3, 5, 5) == -speed);
}

// The lines of standing neighbours are not computed if none can matter. A wish with a height, which has no effect on
// the result, asks for them.
TEST_CASE("a standing agent gets the same velocity with and without the lines of standing neighbours") {
    std::mt19937 random(11);
    auto below = [&](int limit) { return FFloat::Raw(random() % limit); };
    Crowd crowd;
    Walker& agent = crowd.Add({}, {100, 0, 0});
    std::vector<Walker*> others;
    for (int i = 0; i < 3; ++i) others.push_back(&crowd.Add({}, {100, 0, 0}));

    int pushes = 0;
    for (int round = 0; round < 20000; ++round) {
        agent.radius = 0.1f + below(5000);
        for (Walker* other : others) {
            other->radius = 0.1f + below(5000);
            // Seven of eight gaps are tiny, which puts the agents at the edge of touching, where a
            // wrong shortcut would show. The rest range from a deep overlap to a clear distance.
            const FFloat angle = below(62831), gap = random() % 8 ? below(20) : below(20000) - 0.5f;
            const FFloat distance = agent.radius + other->radius + gap; // most of them almost touch
            other->SetPosition({FMath::Cos(angle) * distance, 0, FMath::Sin(angle) * distance});
        }
        crowd.Step(0); // builds the spatial index
        agent.speed = {};
        for (Walker* other : others) other->speed = random() % 8 ? FVector3() : FVector3(below(20000), 0, below(20000));

        const FVector3 found = crowd.world.ComputerNewVelocity(&agent, {}, 2, 2, 5);
        const FVector3 full = crowd.world.ComputerNewVelocity(&agent, {0, 0.5f, 0}, 2, 2, 5);
        // Compares the raw fixed-point values, as even the last digit must not depend on the
        // shortcut.
        REQUIRE(found.x._val == full.x._val);
        REQUIRE(found.z._val == full.z._val);
        pushes += found != FVector3::zero;
    }
    // Both results, staying and being pushed, must be common, or the comparison would say little.
    CHECK(pushes > 1000);
    CHECK(pushes < 19000);
}

TEST_CASE("only live nodes with a radius avoid and are avoided") {
    Crowd crowd;
    // The default goal is the origin. At 1.9 from it, this walker has not arrived and so can still
    // be found by the other one.
    Walker &one = crowd.Add({}), &other = crowd.Add({1.9f, 0, 0});
    crowd.Step(0);
    one.speed = {4, 0, 0};
    other.speed = {-4, 0, 0};
    auto turnsAside = [&] { return crowd.world.ComputerNewVelocity(&one, one.speed, 4, 5, 5) != one.speed; };
    CHECK(turnsAside());
    SUBCASE("dead") { other.SetKilled(true); }
    SUBCASE("destroyed") { other.SetDestroy(); }
    SUBCASE("the other has no radius") { other.radius = 0; }
    SUBCASE("the node itself has no radius") { one.radius = 0; }
    // doctest runs the test again for each subcase with a new crowd. No step follows the change,
    // so it must take effect without a new spatial index.
    CHECK(!turnsAside());
}

namespace {

struct Wall {
    Point from, to;
};
double DistanceTo(const Wall& wall, Point place) {
    double x = wall.to.x - wall.from.x, z = wall.to.z - wall.from.z;
    // The projection onto the wall, as a fraction of its length, which must not be 0. For a wall
    // from (0, 0) to (4, 0), place (7, 4) gives 1.75, clamped to 1, and thus distance 5 from the
    // end.
    double along = ((place.x - wall.from.x) * x + (place.z - wall.from.z) * z) / (x * x + z * z);
    along = std::clamp(along, 0.0, 1.0);
    return Distance(place, {wall.from.x + along * x, wall.from.z + along * z});
}
bool IsOutside(const Wall& wall, Point place) {
    // Outside is the right side of the wall. A place exactly on its line is not outside, so
    // Contains counts it as inside.
    return (wall.to.x - wall.from.x) * (place.z - wall.from.z) < (wall.to.z - wall.from.z) * (place.x - wall.from.x);
}

struct House {
    FVector3 place;
    std::vector<Vector3> corners; // 2 to 5 corners, counter-clockwise, relative to the position
    std::vector<Wall> walls;

    bool Contains(Point place) const {
        return std::ranges::none_of(walls, [&](const Wall& wall) { return IsOutside(wall, place); });
    }
};
std::vector<House> RandomHouses(std::mt19937& random, int count, bool canOverlap) {
    std::vector<House> houses(count);
    for (int number = 0; number < count; ++number) {
        House& house = houses[number];
        int corners = 2 + random() % 4;
        // Without overlap the houses stand 7 apart in rows of three. Corners reach at most 2.9
        // from the centre, which leaves a gap of at least 1.2 for a walker of width 1.
        house.place = canOverlap ? FVector3(random() % 20, 0, random() % 20)
                                 : FVector3(number % 3 * 7 + 3, 0, number / 3 * 7 + 3);
        for (int i = 0; i < corners; ++i) {
            // Each corner moves on by less than 0.8 of a step, so the angles keep their order.
            // With four corners, the second lies between 90 and about 161 degrees.
            float angle = (i + random() % 80 * 0.01f) * 2 * Pi / corners, size = 1 + random() % 20 * 0.1f;
            house.corners.push_back({std::cos(angle) * size, 0, std::sin(angle) * size});
        }
        for (int i = 0; i < corners; ++i)
            house.walls.push_back({house.place + house.corners[i], house.place + house.corners[(i + 1) % corners]});
    }
    return houses;
}
FVector3 RandomPlace(std::mt19937& random) {
    int x = random() % 200000, z = random() % 200000;
    return FVector3::Raw(x, 0, z);
}

}

// The tree may split a wall, in which case its parts must add up to the whole.
TEST_CASE("the wall query agrees with brute force") {
    std::mt19937 random(7);
    for (int round = 0; round < 100; ++round) {
        CAPTURE(round);
        std::vector<House> houses = RandomHouses(random, random() % 12, true);
        StaticObstacles obstacles;
        std::vector<int64_t> others;
        for (const House& house : houses) {
            // Each house gets a twin in another place that is removed before the queries, so
            // leftovers of a removal would show up in the results.
            others.push_back(obstacles.Add({5, 0, 5}, house.corners));
            obstacles.Add(house.place, house.corners);
        }
        if (round % 2) obstacles.Near({}, 1); // builds a tree whose splits must not persist
        for (int64_t key : others) obstacles.Remove(key);

        for (int query = 0; query < 20; ++query) {
            FVector3 place = RandomPlace(random);
            double nearest = 1e9, length = 0;
            for (const House& house : houses)
                for (const Wall& wall : house.walls)
                    if (IsOutside(wall, place)) {
                        nearest = std::min(nearest, DistanceTo(wall, place));
                        length += Distance(wall.from, wall.to);
                    }
            auto& found = obstacles.Near(place, 10000);
            CHECK(std::ranges::is_sorted(found, {}, &StaticObstacles::Neighbor::distance));
            // The query returns squared distances, hence the root.
            if (!found.empty()) CHECK(std::abs(std::sqrt(static_cast<double>(found[0].distance)) - nearest) < 0.02);
            for (auto [distance, index] : found)
                length -= Distance(obstacles[index].point, obstacles[obstacles[index].next].point);
            // A missing wall leaves a positive rest and a duplicate a negative one. This also
            // covers an empty result, which is right only if the place is outside no wall.
            CHECK(std::abs(length) < 0.01);
        }
    }
}

// Where two parts of a wall meet, rounding can hide both for one frame, which allows a step of 0.13 inside.
TEST_CASE("no agent walks into a solid obstacle") {
    std::mt19937 random(9);
    int detours = 0;
    for (int round = 0; round < 100; ++round) {
        CAPTURE(round);
        std::vector<House> houses = RandomHouses(random, 9, false);
        Crowd crowd;
        for (const House& house : houses) crowd.world.AddStaticObstacle(house.place, house.corners);
        auto clearance = [&](Point place) {
            double least = 1e9;
            for (const House& house : houses)
                for (const Wall& wall : house.walls)
                    least = house.Contains(place) ? 0 : std::min(least, DistanceTo(wall, place));
            return least;
        };
        Walker& walker = crowd.Add(RandomPlace(random), RandomPlace(random));
        // Skips starts inside a house or closer to a wall than the walker's radius.
        if (clearance(walker.position) < 0.5) continue;
        FVector3 way = (walker.goal - walker.position).normalized();
        double least = 1e9;
        for (int frame = 0; frame < 200; ++frame) {
            crowd.Step();
            least = std::min(least, clearance(walker.position));
        }
        // The radius of 0.5 minus one step of 4 / 30, about 0.133, leaves 0.367.
        CHECK(least > 0.36);
        // A straight walk keeps the direction to the goal, so a different one at the end counts as
        // a detour.
        detours += (walker.goal - walker.position).normalized() != way;
    }
    CHECK(detours > 20);
}

TEST_CASE("sixty walkers cross a square and two runs are the same") {
    for (uint32_t seed : {1, 2, 3}) {
        CAPTURE(seed);
        Crossing crossing(seed), again(seed);
        FFloat closest = 1;
        // At most 30 seconds of simulated time. Walkers that block each other run into this limit
        // and fail the arrival check.
        for (int frame = 0; frame < 900 && crossing.Arrived() < 60; ++frame) {
            crossing.Step();
            again.Step();
            closest = FMath::Min(closest, crossing.Closest());
        }
        CHECK(crossing.Arrived() == 60);
        CHECK(closest > 0.4f); // they are 1 wide but overlap a little in a crowd
        // The hash covers the raw x and z of every walker, so the smallest difference between the
        // two runs counts.
        CHECK(crossing.Hash() == again.Hash());
    }
}
