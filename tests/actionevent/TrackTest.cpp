/*
 * Tracks and splines are sampled here at chosen times and compared with values worked out by hand
 * or by a separate Bezier construction. The spawn test goes through a framework instead: a flight
 * is registered for a node, the clock is advanced, and one update moves the node. Tracks, tracker
 * and flights keep state between calls, so the order of the checks within a test matters.
 */
#include "actionevent/SpawnSplineManager.h"
#include "actionevent/SplineTracker.h"
#include "actionevent/Vector3Track.h"
#include "BattleGame.h"
#include "core/Print.h"
#include "engine/scene/Scene.h"
#include "framework/instance/InstanceOperiaon.h"
#include "world/Crowd.h"

#include <doctest/doctest.h>

using namespace morvane;

REGISTER(Element)

namespace {
constexpr auto Run = EActionStateType::Run, Jump = EActionStateType::JumpStartLeft;

// De Casteljau's construction of a Bezier curve.
Vector3 Between(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, float t) {
    // Three rounds of interpolation leave one point. At t = 0 it is a, at t = 1 it is d, and at
    // 0.5 the weights are 1, 3, 3 and 1 eighths.
    Vector3 ab = Lerp(a, b, t), bc = Lerp(b, c, t), cd = Lerp(c, d, t);
    return Lerp(Lerp(ab, bc, t), Lerp(bc, cd, t), t);
}
}

TEST_CASE("tracks: positions and rotations are interpolated, and actions switch at keys") {
    PosRotTrack track;
    FVector3 position, rotation;
    EActionStateType action;
    CHECK(!track.Evaluate(0, position, rotation, action));
    // The key at 3 is added before the key at 1, so the moments below hold only if keys are
    // ordered by time, not by insertion.
    track.AddKeyPoint(3, {2, 0, 4}, {0, 90, 0}, Jump, true);
    track.AddKeyPoint(1, {}, {0, -90, 0}, Run, true);
    // Times outside the keys give the nearest key. At 2.96 the fraction is 1.96 / 2 = 0.98, so the
    // yaw is -90 + 180 * 0.98 = 86.4. The action already changes just after that, about 0.04
    // before the key at 3.
    struct {
        FFloat time;
        FVector3 position, rotation;
        EActionStateType action;
    } const moments[] = {
        {0, {}, {0, -90, 0}, Run},
        {2, {1, 0, 2}, {}, Run},
        {2.96f, {1.96f, 0, 3.92f}, {0, 86.4f, 0}, Run},
        {2.9602f, {1.9602f, 0, 3.9204f}, {0, 86.418f, 0}, Jump},
        {4, {2, 0, 4}, {0, 90, 0}, Jump},
    };
    // The moment past the last key has to stay last: it still succeeds, but it ends the track, and
    // the next call fails even for time 0.
    for (auto& moment : moments) {
        CHECK(track.Evaluate(moment.time, position, rotation, action));
        CHECK(position == moment.position);
        CHECK(rotation == moment.rotation);
        CHECK(action == moment.action);
    }
    CHECK(!track.Evaluate(0, position, rotation, action)); // it is over
    CHECK(position == FVector3::zero);
}

TEST_CASE("tracks: keys are inserted, deleted and offset") {
    // The track is taken by value, so running the copy to its end leaves the caller's track fit
    // for further edits and samples.
    auto times = [](Vector3Track track) { // where x counts the keys
        std::string text;
        FVector3 position;
        EActionStateType action;
        for (FFloat time; track.Evaluate(time, position, action); time += 0.25f) text += position.x.ToString() + " ";
        return text;
    };
    auto make = [] {
        Vector3Track track;
        for (int i = 0; i < 3; ++i) track.AddKeyPoint(i / 2.0f, {i, 0, 0}, Run, true);
        return track;
    };
    Vector3Track track = make();
    CHECK(times(track) == "0.000 0.500 1.000 1.500 2.000 ");
    // An insertion at the front starts at time 0 and pushes the old keys back by 0.25, to 0.25,
    // 0.75 and 1.25.
    track.InsertKeyPoint(0, 0.25f, {9, 0, 0}, Run);
    CHECK(times(track) == "9.000 0.000 0.500 1.000 1.500 2.000 ");
    track = make();
    // The new key takes over time 0.5 from the key it displaces, which moves to 0.75; the last one
    // moves to 1.25.
    track.InsertKeyPoint(1, 0.25f, {9, 0, 0}, Run);
    CHECK(times(track) == "0.000 4.500 9.000 1.000 1.500 2.000 ");
    // An index past the end appends, and 1.5 is then the key's own time rather than a gap after
    // the last key.
    track.InsertKeyPoint(7, 1.5f, {3, 0, 0}, Run);
    CHECK(times(track) == "0.000 4.500 9.000 1.000 1.500 2.000 3.000 ");
    // The key at 0.5 is matched from 0.0009 away, while 0.0012 is too much for the one at 1.25.
    // Four keys remain, at 0, 0.75, 1.25 and 1.5.
    track.DelKeyPoint(0.5009f);
    track.DelKeyPoint(1.2512f); // too far off
    track.Offset({1, 0, 0});
    CHECK(times(track) == "1.000 1.333 1.667 2.000 2.500 3.000 4.000 ");
}

TEST_CASE("splines: the path turns with its trigger") {
    Element trigger;
    trigger.SetEulerAngle({0, 90, 0}); // forward is where x was
    const std::vector<SplineTracker::KeyFrame> frames{
        {2, {1, 0, 4}, {0, 50, 0}, {0, 0, -1}, {}}, {0, {0, 0, 0}, {0, 10, 0}, {}, {2, 1, 1}}}; // the later one first
    SplineTracker tracker;
    CHECK(!tracker.SetFrames({frames[0]}, nullptr));
    CHECK(tracker.SetFrames(frames, &trigger));
    CHECK(tracker.GetMaxTime() == 2);

    FVector3 position, rotation;
    for (float time : {-1.0f, 0.0f, 0.4f, 1.0f, 1.7f, 2.0f, 9.0f}) {
        REQUIRE(tracker.Evaluate(time, position, rotation, false));
        float t = Clamp01(time / 2);
        Vector3 plain = Between({}, {2, 1, 1}, {1, 0, 3}, {1, 0, 4}, t);
        // A yaw of 90 maps (x, y, z) to (z, y, -x), so the end of the path at (1, 0, 4) is
        // expected at (4, 0, -1).
        CHECK(Distance(static_cast<Vector3>(position), {plain.z, plain.y, -plain.x}) < 0.01f);
        CHECK(std::abs(rotation.y.ToFloat() - Lerp(10.0f, 50.0f, t)) < 0.01f); // not turned
    }
    // With the last argument true, reaching the end releases the frames: this call still yields a
    // position, the next one fails.
    CHECK(tracker.Evaluate(2, position, rotation, true));
    CHECK(!tracker.Evaluate(2, position, rotation, true));
    CHECK(tracker.GetFrames().empty());
}

namespace {
class Arrivals : public BattleGame {
    TYPE(Arrivals, BattleGame)
public:
    AWorldNode* ExcudeWorldNodeMalloc(EActorType) override { return Create<Element>(); }
    AWorldNode* Add(const FVector3& position) {
        AWorldNode* node = world()->CreateNode(EActorType::Element, &row);
        node->EnableLogic(true);
        node->SetPosition(position);
        return node;
    }
    static void Show(AWorldNode& node) { node.SetObjectAble(&Scenes::Active().Add("shown").Add<AInstanceAble>()); }
    // Update gets 0, so the flights have to take their time from the clock, which must be advanced
    // first.
    void Fly(double seconds) {
        theClock.Advance(seconds);
        Update(0);
    }
};
REGISTER(Arrivals)
}

TEST_CASE("spawn splines: nodes fly in and get their logic back on arrival") {
    std::unique_ptr<Arrivals> framework(Create<Arrivals>());
    REQUIRE(framework->Awake(nullptr));
    Ref<AWorldNode> first = framework->Add({10, 0, 0}), second = framework->Add({20, 0, 0});
    second->EnableLogic(false);

    SpawnSplineData flight;
    CHECK(!SpawnSplineManager::AddSpawnSpline(first.Get(), flight));
    flight.Frames = {
        {0, {0, 8, 0}, {}, {2, 2, 2}, {}, {0, 0, 3}}, {1, {0, 0, 4}, {0, 90, 0}, {1, 1, 1}, {0, 2, 0}, {}}};
    CHECK(SpawnSplineManager::AddSpawnSpline(first.Get(), flight));
    CHECK(SpawnSplineManager::AddSpawnSpline(second.Get(), flight));
    CHECK(first->GetPosition() == FVector3{10, 0, 4}); // waits where it will land
    CHECK(!first->IsLogicEnable());

    auto isAt = [](AWorldNode& node, const Vector3& place) {
        return Distance(static_cast<Vector3>(node.GetPosition()), place) < 0.002f;
    };
    // The tangents are offsets from their own frames: (0, 8, 0) + (0, 0, 3) and (0, 0, 4) + (0, 2,
    // 0) give the inner control points.
    auto onWay = [](float t) { return Between({0, 8, 0}, {0, 8, 3}, {0, 2, 4}, {0, 0, 4}, t); };
    Arrivals::Show(*second);
    // A shown but inactive node waits too, so the three seconds below count for neither flight.
    second->SetActived(false);
    framework->Fly(3); // the first is not shown yet
    CHECK(first->GetPosition() == FVector3{10, 0, 4});
    Arrivals::Show(*first);
    framework->Fly(0.25);
    CHECK(isAt(*first, Vector3{10, 0, 0} + onWay(0.25f)));
    CHECK(first->GetScale() == FVector3{1.75f, 1.75f, 1.75f});
    second->SetActived(true); // its flight begins now
    SpawnSplineManager::OffsetSpline(framework.get(), {0, 0, 5});
    // A later offset replaces the earlier one: the nodes are expected 1 further along z, not 6.
    SpawnSplineManager::OffsetSpline(framework.get(), {0, 0, 1});
    framework->Fly(0.25);
    CHECK(isAt(*first, Vector3{10, 0, 1} + onWay(0.5f)));
    CHECK(isAt(*second, Vector3{20, 0, 1} + onWay(0.25f)));

    flight.Frames[1].time = 2; // goes on along a longer way
    // Adding a flight again keeps the elapsed half second. Another half makes 1 of 2 seconds,
    // hence t = 0.5.
    CHECK(SpawnSplineManager::AddSpawnSpline(first.Get(), flight));
    framework->Fly(0.5);
    CHECK(isAt(*first, Vector3{10, 0, 1} + onWay(0.5f)));
    framework->Fly(0.25);
    CHECK(isAt(*second, {20, 0, 5}));
    CHECK(!second->IsLogicEnable()); // as it was before
    framework->Fly(0.75);
    CHECK(first->IsLogicEnable());
    // A node that has landed is free to move, and a finished flight must not pull it back.
    first->SetPosition({});
    framework->Fly(0.25);
    CHECK(first->GetPosition() == FVector3::zero);

    CHECK(SpawnSplineManager::AddSpawnSpline(first.Get(), flight));
    first->SetKilled(true); // it may be revived
    framework->Fly(5);
    CHECK(first->IsLogicEnable());

    first->SetKilled(false);
    flight.Frames.assign(2, {});
    flight.Frames[1].time = 1;
    first->EnableLogic(false);
    CHECK(SpawnSplineManager::AddSpawnSpline(first.Get(), flight));
    framework->Fly(0.5);
    // Logic switched on in mid-flight is held back until the landing, though it was off when the
    // flight was added.
    first->EnableLogic(true); // as the beginning fight does
    framework->Fly(0.25);
    CHECK(!first->IsLogicEnable());
    framework->Fly(0.5);
    CHECK(first->IsLogicEnable());
    CHECK(first->GetScale() == FVector3::one);

    AWorldNode& bare = *framework->Add({});
    CHECK(SpawnSplineManager::AddSpawnSpline(&bare, flight));
    framework->Fly(5);
    CHECK(!bare.IsLogicEnable());
    // An empty result ends the wait for a model. Without that the node would keep its logic off
    // for good.
    bare.OnSpawnCallback({}); // its model cannot be loaded
    framework->Fly(2);
    CHECK(bare.IsLogicEnable());
}
