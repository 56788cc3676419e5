/*
 * JSON fragments of action events are fired through a stage, and the tests check what becomes of
 * actors, their agent, the terrain moves and the clock. ActorStage adds a hero, an enemy and an
 * agent that writes down the calls it gets. A test usually fires at an actor, runs some frames and
 * then looks at the result; an optional callback given to Fire sets up the trigger for that
 * firing. Speeds, actions and notes last from one firing to the next, so the steps of a test can't
 * be reordered freely.
 */
#include "actionevent/ActionEvent.h"
#include "actionevent/trigger/EventStage.h"
#include "actionstate/ActionStateManager.h"
#include "actor/agent/ActorAgent.h"
#include "core/Variables.h"
#include "engine/physics/HeightCollider.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "render/terrain/TerrainManager.h"
#include "world/terrain/IPathSearcher.h"

using namespace morvane;

namespace {

// Has lock targets, and notes what the handlers ask of it.
class NotingAgent : public ActorAgent {
    TYPE(NotingAgent, ActorAgent)
public:
    LockTargets targets;
    // One word per call, in call order, so that a single comparison checks both what was asked and
    // when. Tests that fire more than once empty it in between.
    std::string notes;

    LockTargets* GetLockTargets(bool) override { return &targets; }
    void FollowTarget(AWorldNode* pNode, FFloat, const FVector3&, const FVector3&) override {
        // A null node is the request to stop following.
        notes += pNode ? "follow " : "unfollow ";
    }
    void EnableAvatar(int nId, bool bEnable) override {
        notes += (bEnable ? "show" : "hide") + std::to_string(nId) + " ";
    }
    void DestroyAvatarByBind(int nBindID) override { notes += "delete" + std::to_string(nBindID) + " "; }
    int CreateParticle(const std::string& file, const Vector3& offset, const Vector3&, float, const std::string&,
        ESlotBindBit, float, float, bool) override {
        // Only the height of the offset is kept, cut to a whole number: a file "slot" at height 2
        // becomes "slot2".
        notes += file + std::to_string(static_cast<int>(offset.y)) + " ";
        return 1;
    }
};
REGISTER(NotingAgent)

struct ActorStage : EventStage {
    Actor& hero = Spawn({10, 0, 10});
    // Six units ahead of the hero along z, the distance that the expected places of the moves are
    // built on.
    Actor& enemy = Spawn({10, 0, 16}, 1, EActorType::Monster);
    NotingAgent& agent = *Create<NotingAgent>();

    ActorStage() {
        hero.SetActorAgent(&agent);
        agent.targets = {nullptr, &enemy}; // the first has been freed
    }

    // Free cells from -15 to 15.
    TerrainGridMap& AddGridMap() {
        battle.AddGround();
        auto map = std::make_shared<TerrainGridMap>(
            1, 0, Vector2Int{-1000, -1000}, Vector2Int{1000, 1000}, Vector2Int{100, 100});
        map->Build(false, false);
        ATerrainLayers::AddGridMap(&battle, map);
        return *map;
    }
};

}

TEST_CASE_FIXTURE(ActorStage, "action events: a switch starts or stops an action on the actor, or on all of a type") {
    using enum EActionStateType;
    // State 7 neither starts nor stops the action, so the hero stays idle.
    Fire(&hero, R"("ActionSwitchs": [{"actionType": 55, "state": 7}])");
    CHECK(hero.GetCurrentActionStateType() == Idle);

    // With applayAll the actor that fires is only the occasion: the monster gets the action and
    // the hero, being of another type, does not.
    Fire(&hero, R"("ActionSwitchs": [{"actionType": 55, "applayAll": true, "actorType": 1}])");
    CHECK(hero.GetCurrentActionStateType() == Idle);
    CHECK(enemy.GetCurrentActionStateType() == Victory);

    // Stopping a type that isn't the current one must leave the running action alone; only the
    // next firing, which names type 55, ends it.
    Fire(&enemy, R"("ActionSwitchs": [{"actionType": 1, "state": 2}])");
    CHECK(enemy.GetCurrentActionState()->IsRunning());
    Fire(&enemy, R"("ActionSwitchs": [{"actionType": 55, "state": 2}])");
    CHECK(enemy.GetCurrentRuningActionState() == nullptr);

    Fire(&hero, R"("ActionSwitchs": [{"actionType": 1, "state": 1}])");
    CHECK(hero.GetCurrentActionStateType() == Run);
}

TEST_CASE_FIXTURE(EventStage, "action events: an instant state that switches to itself ends in one log line") {
    auto data = std::make_shared<ActionGraphData>();
    // Both states switch to their own type from their own event, so entering one would enter it
    // again without end, all within a single SwitchActionType call and with no frame in between.
    REQUIRE(FromJson(R"({"stance_desc": [{"stance_name": "default", "stance_action_state_core": [
        {"name": "again", "type": 55, "loop": 0, "action_event_core": {"ActionSwitchs": [{"actionType": 55}]}},
        {"name": "dummy", "id": 1, "type": 54, "bDummy": true, "duration": 0.05,
            "action_event_core": {"ActionSwitchs": [{"actionType": 54}]}}]}]})",
                *data) == "");
    // The actor finds its graph through the row, so the name is set and the graph registered
    // before Spawn.
    row.graph = "Endless";
    ActionStateManager::getInstance().AddActionGraph(row.graph, data);
    Actor& actor = Spawn();

    for (EActionStateType type : {EActionStateType::Victory, EActionStateType::Defeated}) {
        log.Clear();
        actor.SwitchActionType(type);
        CHECK(log.Has("nested too deeply"));
        // One line for the whole chain, not one per level as the nested calls return.
        CHECK(std::ranges::count(log.Text(), '\n') == 1);
    }
}

TEST_CASE_FIXTURE(EventStage, "action events: a record outlives its firing, though that frees its reloaded graph") {
    auto data = std::make_shared<ActionGraphData>();
    REQUIRE(FromJson(R"({"stance_desc": [{"stance_name": "default", "stance_action_state_core": [
        {"name": "cheer", "type": 55, "duration": 1,
            "action_event_core": {"TimeScaleEventParamenter": [{"timeScale": 0.5, "fDuration": 9}]}}]}]})",
                *data) == "");
    row.graph = "Reloaded";
    // The graph is moved in, so the test keeps no reference that could hold it alive later.
    ActionStateManager::getInstance().AddActionGraph(row.graph, std::move(data));
    Spawn().SwitchActionType(EActionStateType::Victory);

    ActionStateManager::getInstance().DelActionGraph(row.graph);
    // Once the manager has dropped the graph, the running actor is what still holds it. Clearing
    // the world while the event executes takes that away too, and the record must still be
    // readable for the time scale to become 0.5.
    trigger.executing.Add({this, [this](const BaseEventParameter&) { world.Clear(); }});
    game.Run(1);
    CHECK(battle.TimeScaleFactor() == FFloat::half);
}

TEST_CASE_FIXTURE(
    ActorStage, "action events: a motion property reaches the actor, the target node or the lock targets") {
    // The record is left open here, so that each firing can add a field before closing it with
    // "}]".
    const std::string push =
        R"("ActionStatePropertys": [{"property": {"physic": {"bUseHorSpeed": true, "fHorSpeed": 2}})";
    Actor& other = Spawn();

    // A target node set on the trigger goes before the lock targets, which is why the enemy stays
    // at rest.
    Fire(&hero, push + R"(, "bApplayLockTarget": true}])", [&] { trigger.pTargetNode(&other); });
    CHECK(other.GetSpeed().x == 2);
    CHECK(enemy.GetSpeed().x == 0);

    // Without a target node the same record goes to the lock targets, past the null entry at their
    // front.
    Fire(&hero, push + R"(, "bApplayLockTarget": true}])");
    CHECK(enemy.GetSpeed().x == 2);
    CHECK(hero.GetSpeed().x == 0);

    // This firing comes last because the speed it gives the hero would spoil the check for 0
    // above.
    Fire(&hero, push + "}]");
    CHECK(hero.GetSpeed().x == 2);
}

TEST_CASE_FIXTURE(ActorStage, "action events: moves arrive where they should, and come back") {
    struct Case {
        const char* events;
        bool movesEnemy;
        FVector3 afterOneSecond, atTheEnd, direction = FVector3::forward;
    };
    // Local runs go to the same places as the others, and leave the actor where it began.
    for (const Case& c :
        {
            // The first element names its type because a list of bare braces gives the loop
            // nothing to deduce it from. Speed 0 means arriving at once, and targetPosition is
            // added to the target's place: (10, 0, 16) + (1, 0, -2) = (11, 0, 14).
            Case{R"("MoveToTargets": [{}])", false, {10, 0, 10}, {10, 0, 10}},
            {R"("MoveToTargets": [{"fMoveSpeed": 0, "targetPosition": [1, 0, -2]}])", false, {11, 0, 14}, {11, 0, 14}},
            {R"("MoveToTargets": [{"fMoveSpeed": 4, "bNavigation": false}])", false, {10, 0, 14}, {10, 0, 16}},
            {R"("MoveToTargets": [{"fMoveSpeed": 4, "bNavigation": false, "bReverse": true}])", true, {10, 0, 12},
                {10, 0, 10}},
            {R"("MoveToTargets": [{"fMoveSpeed": 4, "bNavigation": false, "moveBack": true}])", false, {10, 0, 14},
                {10, 0, 10}},
            {R"("MoveToTargets": [{"fMoveSpeed": 4, "bNavigation": false, "moveBack": true, "localMove": true}])",
                false, {10, 0, 14}, {10, 0, 10}},
            {R"("LockMovePoints": [{"lockTarget": false, "fMoveSpeed": 2, "moveBack": 1, "points": [[0, 0, 0], [4, 0, 0]]}])",
                false, {12, 0, 10}, {10, 0, 10}},
            {R"("LockMovePoints": [{"lockTarget": false, "fMoveSpeed": 2, "moveBack": 1, "points": [[0, 0, 0], [4, 0, 0]]}])",
                false, {8, 0, 10}, {10, 0, 10}, FVector3::back},
            {R"("LockMovePoints": [{"fMoveSpeed": 4, "moveBack": 1}])", false, {10, 0, 12}, {10, 0, 10}},
        }) {
        const std::string events = c.events;
        CAPTURE(events);
        // Earlier cases leave the actors elsewhere, so places, directions and targets are set
        // anew, and one frame passes before the event.
        hero.SetFinalPosition({10, 0, 10});
        enemy.SetFinalPosition({10, 0, 16});
        for (Actor* actor : {&hero, &enemy}) actor->SetDirectionImmediately(c.direction);
        agent.targets = {nullptr, &enemy, &hero};
        game.Run(1);

        Actor& mover = c.movesEnemy ? enemy : hero;
        Fire(&hero, events);
        game.Run(30);
        // Thirty frames make one second. At speed 4 a frame covers 4 / 30 = 0.133, so the
        // tolerance allows for being one frame off.
        CHECK(IsNear(mover.GetPosition(), c.afterOneSecond, 0.15f));
        // Four seconds in total, just what the points need at speed 2: 4 units out and 4 back.
        game.Run(90);
        CHECK(IsNear(mover.GetPosition(), c.atTheEnd));
    }
}

TEST_CASE_FIXTURE(
    ActorStage, "action events: a move on a hill follows the ground, there and back, and a leap does not") {
    battle.AddGround();
    SceneObject& valley = Scenes::Active().Add("valley"); // down from a height of 6 to 0 at z = 20, and up again
    valley.layer = Layers::Index("PhysicLayer");
    valley.Add<HeightCollider>().SetHeights(2, {6, 6, 0, 0, 6, 6}, {20, 20});
    // Height above the slope, which falls 6 over 20 units, or 0.3 per unit. The start at z = 12
    // and y = 2.4 is on the ground, as 8 * 0.3 = 2.4.
    auto height = [&] { return hero.GetPosition().y - FMath::Abs(hero.GetPosition().z - 20) * 0.3f; };

    // Moves without a height in their target must hug the ground through the bottom at z = 20. The
    // leap rises 4 over 16 units, so halfway it is at 2.4 + 2 = 4.4 over a floor of 0, its highest
    // point above the ground.
    const struct {
        std::string event, fields;
        FFloat end;
        double highest;
    } cases[] = {{"MoveToTargets", R"("fMoveSpeed": 16, "targetPosition": [0, 0, 16])", 28, 0},
        {"MoveToTargets", R"("fMoveSpeed": 16, "targetPosition": [0, 0, 16], "moveBack": true)", 12, 0},
        {"MoveToTargets", R"("fMoveSpeed": 16, "targetPosition": [0, 0, 16], "moveBack": true, "localMove": true)", 12,
            0},
        {"MoveToTargets", R"("fMoveSpeed": 16, "targetPosition": [0, 4, 16])", 28, 4.4},
        {"MoveToTargets", R"("fMoveSpeed": 0, "targetPosition": [0, 0, 16])", 28, 0},
        {"LockMovePoints", R"("fMoveSpeed": 16, "moveBack": 1, "points": [[0, 0, 0], [0, 0, -4], [0, 0, 16]])", 12, 0}};
    // A coarse and a fine step, since at speed 16 a frame of 0.05 covers 0.8 units and could cut
    // into the slope or leave it.
    for (const float step : {0.05f, 0.0167f})
        for (const auto& test : cases) {
            CAPTURE(step);
            CAPTURE(test.event);
            CAPTURE(test.fields);
            hero.SetFinalPosition({10, 2.4f, 12});
            hero.SetDirectionImmediately(FVector3::forward);
            game.Run(2, step);
            Fire(&hero, '"' + test.event + R"(": [{"lockTarget": false, "bNavigation": false, )" + test.fields + "}]");
            float lowest = 0, highest = 0;
            // The longest route is 4 back, 20 forward and home again, at most 48 units or 3
            // seconds, so everything has ended by then.
            for (float time = 0; time < 4; time += step) {
                game.Run(1, step);
                lowest = std::min(lowest, height().ToFloat());
                highest = std::max(highest, height().ToFloat());
            }
            CHECK(FMath::Abs(hero.GetPosition().z - test.end) < 0.1f);
            CHECK(lowest > -0.1f);
            // Approx multiplies epsilon by 1 plus the larger value: runs on the ground may rise
            // about 0.1, and the leap may miss 4.4 by about 0.54.
            CHECK(highest == doctest::Approx(test.highest).epsilon(0.1));
        }

    const FVector3 far(10, 2.4f, 900);
    CHECK(ATerrainManager::FindWay(&battle, {10, 2.4f, 12}, far).back().z == far.z);
}

TEST_CASE_FIXTURE(ActorStage, "action events: an actor can walk on after a blink to a wall or out of its area") {
    // The offset is added to the target's z, so the blinks aim at 7.5, 0.5, -17 and 22. The last
    // two lie outside the free cells and beyond the edge of the area at z = 20.
    const struct {
        FFloat target;
        float offset;
        bool hasMap;
    } cases[] = {{4.5f, 3, true}, {0.5f, 0, true}, {-13, -4, true}, {19, 3, false}};
    for (const auto& test : cases) {
        CAPTURE(test.target.ToFloat());
        // Terrain of the previous case is cleared first, or its walls would stand in the next one.
        battle.AddGround().Clear();
        if (test.hasMap) {
            TerrainGridMap& map = AddGridMap();
            for (int x = -1000; x < 1000; x += 100)
                for (int z : {0, 400, 500, 600}) map.SetGridStateByWorld({x, 0, z}, EGridState::Obstacle);
        } else {
            ATerrainLayers::AddTerrainZoom(&battle, 1, {{-6, 0, -20}, {6, 0, -20}, {6, 0, 20}, {-6, 0, 20}}, {}, true);
        }
        hero.SetFinalPosition({});
        enemy.SetFinalPosition({0, 0, test.target});
        enemy.SetDirectionImmediately(FVector3::forward);
        Fire(&hero,
            R"("MoveToTargets": [{"fMoveSpeed": 0, "targetPosition": [0, 0, )" + std::to_string(test.offset) + "]}]");
        CHECK(ATerrainLayers::CheckInZooms(&hero, false) == 0);

        const FFloat start = hero.GetPosition().x;
        // One second at speed 5 is 5 units when nothing is in the way. Asking for more than 4
        // fails if the actor is stuck or keeps catching on a wall.
        for (int frame = 0; frame < 30; ++frame) {
            hero.SetSpeedXZ(5, 0);
            game.Run(1);
        }
        CHECK(hero.GetPosition().x > start + 4);
    }
}

TEST_CASE_FIXTURE(ActorStage, "action events: an actor leaves a cell that closes on it, and flies over free ones") {
    auto fly = [&] {
        hero.SetFinalPosition({});
        hero.SetSpeed({0, 8, 5});
        game.Run(30);
        return hero.GetPosition().z;
    };
    // Measured before the grid exists, as the reference for the same flight over its free cells,
    // which must come out exactly equal.
    const FFloat overOpenGround = fly();
    TerrainGridMap& map = AddGridMap();
    CHECK(overOpenGround > 3);
    CHECK(fly() == overOpenGround);

    hero.SetFinalPosition({3, 0, 3});
    // The obstacle is set after the hero has been placed, so the cell closes on an actor that is
    // already there. Walking out at speed 5 for a second would lead from x = 3 to -2.
    map.SetGridStateByWorld({200, 0, 200}, EGridState::Obstacle);
    for (int frame = 0; frame < 30; ++frame) {
        hero.SetSpeedXZ(-5, 0);
        game.Run(1);
    }
    CHECK(hero.GetPosition().x < -1);
}

TEST_CASE_FIXTURE(ActorStage, "action events: an instant move leaves its start with the running event") {
    const std::unique_ptr<ActionEvent> event(Create<ActionEvent>());
    Fire(
        &hero, R"("MoveToTargets": [{"fMoveSpeed": 0, "moveBack": true}])", [&] { trigger.pActionEvent(event.get()); });
    // Even with moveBack an instant move doesn't return by itself: the hero stays at the target,
    // and the place it left is kept in the event's runtime bind.
    CHECK(IsNear(hero.GetPosition(), {10, 0, 16}));
    CHECK(IsNear(VariableUtil::ToVec3(event->GetRuntimeBind()), {10, 0, 10}));
}

TEST_CASE_FIXTURE(ActorStage, "action events: following, avatars, particles and the idle type go to the agent") {
    // The string "1" shows an avatar but "true" does not, hence "hide0", where 0 is the id of a
    // record that gives none.
    Fire(&hero,
        R"("Triggers": [{"dataType": 102, "idValue": 4, "stringValue": "1"}, {"dataType": 102, "stringValue": "true"},
        {"dataType": 103, "idValue": 5}, {"dataType": 6}], "FollowToTargets": [{}, {"bFollow": false}],
        "Variables": [{"varType": 200, "var0": 258}])");
    CHECK(std::exchange(agent.notes, "") == "show4 hide0 delete5 follow unfollow ");
    CHECK(hero.GetIdleType() == EActionStateType::RunLeft);

    const std::string particles = R"("Particles": [{"partile": "slot", "parent_slot": "Root", "offset": [0, 2, 0]},
        {"partile": "free", "offset": [0, 2, 0], "canTriggerAfterKilled": false}])";
    // Switching event offsets off affects only the free particle; the one in a slot keeps its
    // height of 2.
    Fire(&hero, particles, [&] { trigger.bUsedEventOffset = false; });
    CHECK(std::exchange(agent.notes, "") == "slot2 free0 ");

    hero.SetKilled(true);
    // With no targets left, a follow request must not reach the agent at all, not even as a null
    // node. The free particle is dropped because its record forbids it for a killed actor.
    agent.targets.clear();
    Fire(&hero, particles + R"(, "FollowToTargets": [{}])");
    CHECK(agent.notes == "slot2 ");
}

TEST_CASE_FIXTURE(EventStage, "action events: time slows for its duration, and the framework's list form rolls rates") {
    const EventPtr slow = BaseEventParameter::NewEvent(&battle, "15:0,-1,0,61440,2,1,0.25,0.5"); // at rate 0
    // The list form honours the rate of 0 and drops the record, while the single form below
    // executes the same record regardless.
    battle.OnTriggerEvent(std::vector{slow.get()}, true);
    CHECK(battle.TimeScale() == 1);

    battle.OnTriggerEvent(slow.get(), true);
    game.Run(10);
    CHECK(theClock.timeScale == doctest::Approx(0.25));
    // Ten frames are 0.33 seconds, within the duration of 0.5, and twenty are 0.67. The duration
    // runs in unscaled time, as twenty frames at a quarter speed would only make 0.17.
    game.Run(10);
    CHECK(theClock.timeScale == doctest::Approx(1));
}

TEST_CASE_FIXTURE(EventStage, "action events: a huge time scale runs the game a hundred times as fast at most") {
    Fire(nullptr, R"("TimeScaleEventParamenter": [{"timeScale": 1e9, "fDuration": 1}])");
    // A step of 0.01 at the limit of 100 gives a delta of 1, where the requested scale would give
    // ten million.
    game.Run(2, 0.01f);
    CHECK(theClock.deltaTime == doctest::Approx(1));
}

TEST_CASE_FIXTURE(EventStage, "action events: a found path makes its actor run, unless it is dead") {
    struct Found : IPathSearcher {
        // The path is ready from the start, so the callback can be called directly and no search
        // has to run.
        Found() { m_vRunPath = {RunPoint(Vector3{}), RunPoint(Vector3{0, 0, 3})}; }
        void SetFramework(AFrameworkBase*) override {}
        bool IsValid() const override { return true; }
        void StartSearch() override {}
    };
    const std::unique_ptr<MoveToTargetEventParameter> move(Create<MoveToTargetEventParameter>());
    move->fMoveSpeed = 6;

    for (const bool isDead : {false, true}) {
        Actor& hero = Spawn();
        hero.SetKilled(isDead);
        Found search;
        search.SetUserData(&hero);
        // The search carries the actor and the move record to the callback, so both are set before
        // it is called. At speed 6 the 3 units take half a second, well within the 30 frames.
        search.SetUserData1(move.get());
        trigger.OnPathSearchCallback(&search);
        game.Run(30);
        CHECK(hero.GetPosition().z.ToFloat() == doctest::Approx(isDead ? 0 : 3).epsilon(0.01));
    }
}
