/*
 * Spawns actors in small simulated battles, advances them frame by frame, and checks where they
 * move, whom they attack and which state they end in. Most cases build their own Battlefield, load
 * any tables and grid maps they need, spawn actors, give the AI a target, leader or buff, and then
 * step with Run. A frame of Run lasts 1/30 second unless a second argument sets another length,
 * and the expected distances rest on that. Many movement cases run both on open ground and on the
 * walled yard of AddYard, since an actor follows a searched path only where there is a grid map.
 */
#include "actionstate/ActionState.h"
#include "actor/attributes/BodyPartParameter.h"
#include "framework/instance/AInstanceAble.h"
#include "render/terrain/TerrainManager.h"
#include "Spies.h"
#include "TempFolder.h"

#include <random>

using namespace morvane;
using AIState = EAILogicType;

// 24 by 24 units around the origin, with a wall across the middle that leaves both ends open.
static void AddYard(CombatGame& game) {
    game.AddGround().GetTerrains()->SetInlineSearch(1);
    TerrainGridSpace::TerrainGridSize = {2, 2}; // cells of one unit

    // The integers are hundredths of a unit at this grid size, so -1200 to 1200 covers -12 to 12
    // in 24 cells a side.
    auto yard =
        std::make_shared<TerrainGridMap>(1, 0, Vector2Int{-1200, -1200}, Vector2Int{1200, 1200}, Vector2Int{100, 100});
    yard->Build(false, false);
    // Cell 8 begins at -12 + 8 = -4 and cell 15 ends at 4, so the wall covers x from -4 to 4 and z
    // from 0 to 1. Starts near x 10 therefore have a clear way along z, and other cases depend on
    // that.
    for (int x = 8; x < 16; ++x) yard->SetGridState({x, 12}, EGridState::Obstacle);
    ATerrainLayers::AddGridMap(&game, yard);
}

// Puts a fighter and one dummy at random places and runs until the dummy loses health or 15
// simulated seconds have passed. The first failing start ends the case, and the two captured
// positions tell which one it was.
static void ApproachFromRandomStarts(Battlefield::ActorID fighterID, int frameRate, int starts, bool hasGridMaps) {
    constexpr int MaxSeconds = 15;
    Battlefield field;
    // A fixed seed makes every run of a case draw the same starts, while the grid map cases draw
    // others than those on open ground.
    std::mt19937 random(starts + hasGridMaps);
    auto place = [&] {
        for (;;) {
            // The cast comes before the subtraction because the generator yields unsigned numbers,
            // which would wrap instead of going below zero. The result runs from -60000 to 59999
            // in raw fixed-point steps.
            auto coordinate = [&] { return FFloat::Raw(static_cast<int>(random() % 120000) - 60000); };
            const FVector3 position{coordinate(), 0, coordinate()};
            // Draws again while the point lies in a blocked cell, so neither actor starts inside
            // the wall.
            if (!hasGridMaps || !ATerrainLayers::IsTerrainBlock(&field.game, position)) return position;
        }
    };

    for (int start = 0; start < starts; ++start) {
        field.Restart(start);
        // The yard has to be added again after each Restart, and before place is called, because
        // the test for blocked cells asks the game's terrain.
        if (hasGridMaps) AddYard(field.game);
        const FVector3 from = place(), to = place();
        CAPTURE(from.ToString());
        CAPTURE(to.ToString());
        Actor& fighter = *field.game.Spawn(fighterID, from, 0);
        Actor& target = field.Dummy(1, to);
        // Guards the premise of the grid cases: the body is at least as wide as a cell of one
        // unit, so it can touch a wall even while its centre is in a free cell.
        REQUIRE(fighter.GetPhysicRadius() >= 0.5f);

        // The frame limit grows with the rate, 105 frames at 7 a second and 450 at 30, so the time
        // allowed stays the same.
        for (int frame = 0; frame < MaxSeconds * frameRate && Pools(target).hp == 1000; ++frame)
            field.Run(1, 1.0f / static_cast<float>(frameRate));
        REQUIRE(Pools(target).hp < 1000);
    }
}

// A thousand starts on each kind of ground.
TEST_CASE("runner: a knight reaches and hits its target on open ground") {
    // At 7 frames a second a step lasts about 0.14 seconds, over four times as long as at 30, so
    // an actor covers far more ground between two decisions.
    ApproachFromRandomStarts(Battlefield::Knight, 7, 550, false);
}
TEST_CASE("runner: an ogre reaches and hits its target on open ground") {
    ApproachFromRandomStarts(Battlefield::Ogre, 7, 350, false);
}
TEST_CASE("runner: a knight reaches and hits its target on open ground, in short frames") {
    ApproachFromRandomStarts(Battlefield::Knight, 30, 100, false);
}
TEST_CASE("runner: a knight reaches and hits its target on grid maps") {
    ApproachFromRandomStarts(Battlefield::Knight, 7, 550, true);
}
TEST_CASE("runner: an ogre reaches and hits its target on grid maps") {
    ApproachFromRandomStarts(Battlefield::Ogre, 7, 350, true);
}
TEST_CASE("runner: a knight reaches and hits its target on grid maps, in short frames") {
    ApproachFromRandomStarts(Battlefield::Knight, 30, 100, true);
}

// The dead and the hidden target are the nearest, 3 units away, and must be passed over. Of the
// rest, two are 6 away and one is 9; the one at x = 6 is added after the one at x = -6 and wins
// the tie.
TEST_CASE("runner: it goes to the nearest living target, the last of equals") {
    Battlefield field;
    Actor& runner = field.Dummy(0);
    Actor &dead = field.Dummy(1, {0, 0, -3}), &hidden = field.Dummy(1, {0, 0, 3});
    dead.SetKilled(true);
    hidden.SetActived(false); // an active actor shows itself again
    hidden.SetVisible(false);
    for (Actor* target :
        {&dead, &field.Dummy(1, {0, 0, 9}), &field.Dummy(1, {-6, 0, 0}), &field.Dummy(1, {6, 0, 0}), &hidden})
        Runner(runner).AddLockTarget(target, false, false);

    field.Run(5);
    CHECK(Runner(runner).GetAIState() == AIState::GoTarget);
    CHECK(runner.IsRuning());
    CHECK(!runner.IsAICanDoAttacking());

    field.Run(40);
    CHECK(Runner(runner).GetAIState() == AIState::Attack);
    CHECK(runner.IsAICanDoAttacking());
    // A positive x proves the choice among equals. The runner stops about 6 - 4.3 = 1.7 units
    // short of its target, with a tolerance of 0.03 * (1 + 4.3), or about 0.16.
    CHECK(runner.GetPosition().x.ToFloat() == doctest::Approx(4.3).epsilon(0.03));
    CHECK(!runner.HasSpeedXZ());
}

TEST_CASE("runner: it goes to a dead friend that its skill revives") {
    Battlefield field;
    field.Tables(R"({"skills": {"1": {"tag": 1, "cooldown": 9, "triggers": [{"type": 0}],
        "lockType": 10, "lockDistance": 50}}})");
    Actor &runner = field.Dummy(0), &mate = field.Dummy(0, {0, 0, 9});
    field.Run(2);
    // Must come before the kill, so that the dead friend stays in the battle as something to
    // revive.
    mate.SetKillAutoDestroy(false);
    mate.SetKilled(true);
    const Skill& skill = *runner.GetSkill()->AddSkill(1, 1, nullptr);
    field.Run(90);
    CHECK(runner.GetPosition().z > 5);
    // A cooldown of 9 seconds cannot run out within these 3 seconds, so a value above zero shows
    // that the skill was really used.
    CHECK(skill.runingCD > 0);
}

TEST_CASE("runner: it backs away from a target that is too near, with or without grid maps") {
    for (bool hasGridMaps : {false, true}) {
        Battlefield field;
        if (hasGridMaps) AddYard(field.game);
        CAPTURE(hasGridMaps);
        ActionGraphData& graph = *ActionStateManager::getInstance().FindActionGraph("Fighter");
        graph.min_attack_distance = 3;
        graph.max_attack_distance = 3.3f;

        Actor& runner = field.Dummy(0, {1.5f, 0, -5});
        Runner(runner).AddLockTarget(&field.Dummy(1, {0, 0, -5}), false, false);
        field.Run(30);
        CHECK(runner.IsAICanDoAttacking());
        CHECK(runner.GetPosition().x >= 3);
    }
}

TEST_CASE("runner: disabled states are passed through, and hits and control effects interrupt it") {
    Battlefield field;
    field.Tables(R"({"buffs": {"1": {"effects": [8]}}})");
    Actor &runner = field.Dummy(0), &enemy = field.Dummy(1, {0, 0, 20});
    RunerAgent& agent = Runner(runner);
    for (AIState state : {AIState::Search, AIState::GoTarget, AIState::Attack}) agent.EnableAIType(state, false);
    // With all three states disabled the agent still moves on by one visible state a frame.
    // GoTarget does not show up at the end of a frame: Search is followed by Attack, then None,
    // then Search again.
    for (AIState expected : {AIState::Search, AIState::Attack, AIState::None, AIState::Search}) {
        field.Run(1);
        CHECK(agent.GetAIState() == expected);
    }

    for (AIState state : {AIState::Search, AIState::GoTarget, AIState::Attack}) agent.EnableAIType(state, true);
    agent.AddLockTarget(&enemy, true, false);
    field.Run(5);
    field.Hit(&enemy, runner, Battlefield::Fixed(1));
    // No frame runs between the hit and this check, so the hit itself must change the state.
    CHECK(agent.GetAIState() == AIState::Hited);

    runner.BeginBuffer(1, 1, nullptr, nullptr);
    // One frame lets the buff take hold before the resting place is noted.
    field.Run(1);
    const FVector3 rooted = runner.GetPosition();
    field.Run(10);
    // The runner had left the origin before it was held, so the unchanged position below is a real
    // stop and not a runner that never set out.
    CHECK(rooted.z > 0);
    CHECK(runner.GetPosition() == rooted);
}

// Normal stands for the push, while the other effects each come as a buff that must stop the
// runner. Both actors stand at x = 10, beside the wall, so the searched path and the direct way
// both lead along z and the same checks fit both grounds.
TEST_CASE("runner: what stops it on open ground stops it on a searched path, and a push moves it there too") {
    using enum EBuffEffectBit;
    for (bool hasGridMaps : {false, true})
        for (EBuffEffectBit effect : {Normal, Dizzy, Frozen, HitFly, Repulse, Enwind, Stiff}) {
            CAPTURE(hasGridMaps);
            CAPTURE(static_cast<int>(effect));
            Battlefield field;
            field.Tables(R"({"buffs": {"1": {"effects": [)" + std::to_string(static_cast<int>(effect)) + "]}}}");
            if (hasGridMaps) AddYard(field.game);
            Actor &runner = field.Dummy(0, {10, 0, -10}), &target = field.Dummy(1, {10, 0, 10});
            Runner(runner).AddLockTarget(&target, true, false);
            // The pusher faces the runner, towards negative z, and the push must carry the runner
            // that way, against its own running direction.
            target.SetDirectionImmediately(FVector3::back);
            field.Run(30);
            // Makes sure that the case really tests a searched path with grid maps and direct
            // running without them.
            REQUIRE(runner.IsRunAlongPath() == hasGridMaps);
            const FVector3 before = runner.GetPosition();
            REQUIRE(before.z > -9);

            if (effect != Normal) {
                runner.BeginBuffer(1, 1, nullptr, nullptr);
                field.Run(60);
                // Allows a slight drift of under 0.2 units over two seconds instead of asking for
                // an exact stop.
                CHECK((runner.GetPosition() - before).magnitude() < 0.2f);
                continue;
            }
            ActionStatePropertyData push;
            push.physic = {.bUseHorSpeed = true, .bUseDeepSpeed = true, .fDeepSpeed = 8};
            runner.StartActionByType(EActionStateType::HurtGroup);
            runner.ApplyActionStateProperty(push, &target);
            field.Run(10);
            // At a steady 8 units a second, ten frames would cover about 2.7 units, so more than 1
            // leaves room for slowing down.
            CHECK(before.z - runner.GetPosition().z > 1);
        }
}

TEST_CASE("runner: a change of its speed counts at once, with or without grid maps") {
    for (bool hasGridMaps : {false, true})
        for (float factor : {0.5f, 2.0f, 0.0f}) {
            CAPTURE(hasGridMaps);
            CAPTURE(factor);
            Battlefield field;
            if (hasGridMaps) AddYard(field.game);
            Actor &runner = field.Dummy(0, {10, 0, -11}), &target = field.Dummy(1, {10, 0, 11});
            Runner(runner).AddLockTarget(&target, true, false);
            field.Run(15);
            REQUIRE(runner.IsRunAlongPath() == hasGridMaps);

            const FFloat speed = runner.GetRunSpeed();
            ConfigUtil::SpeedCoefficient = {.K1 = 1, .K2 = 1};
            // The attribute is added to the speed rather than multiplied, so the difference is
            // passed: at a speed of 4, a factor of 0.5 gives -2 and a factor of 0 gives -4, which
            // stops the runner.
            Sheet(runner).SetExternAttr(EBuffAttrType::RunSpeedRate, speed * (factor - 1), false);
            // The change gets two frames to reach the movement before the measured stretch of 20
            // frames, or 2/3 second, begins.
            field.Run(2);
            const FVector3 before = runner.GetPosition();
            field.Run(20);
            const float way = (runner.GetPosition() - before).magnitude().ToFloat();
            // The tolerance is relative but has a scale of 1 added, so for a factor of 0 it still
            // permits about 0.03 units.
            CHECK(way == doctest::Approx((speed * factor).ToFloat() * 20 / 30).epsilon(0.03));
            // The coefficient is static and outlives this Battlefield, so it is put back for the
            // cases that follow.
            ConfigUtil::SpeedCoefficient = {};
        }
}

// The monster is first brought onto a wander path. In one round a scripted run then replaces that
// path before the stun is applied; it must go on for more than 1 unit despite the stun, whereas
// the plain wandering must end.
TEST_CASE("monster: a wandering one stays when it is stunned, but an event may move it") {
    for (bool isPulled : {false, true}) {
        CAPTURE(isPulled);
        Battlefield field;
        field.Tables(R"({"buffs": {"1": {"effects": [1]}}})");
        auto& monster = *As<AMonster>(&field.Dummy(1));
        monster.SetMoveParam(2, {20, 0, 20}, {0, 0, 20, 20}, {}, {});
        monster.SetMoveType(EMoveType::Wander);
        // The monster itself picks the moment to wander, so the loop waits for it, up to ten
        // seconds, and the REQUIRE catches a monster that never set out.
        for (int frame = 0; frame < 300 && !monster.IsRunAlongPath(); ++frame) field.Run(1);
        REQUIRE(monster.IsRunAlongPath());

        if (isPulled) monster.RunAlongPathPoint(monster.GetPosition(), {0, 0, 30}, 30, true, false, false);
        const FVector3 before = monster.GetPosition();
        monster.BeginBuffer(1, 1, nullptr, nullptr);
        field.Run(60);
        CHECK(((monster.GetPosition() - before).magnitude() > 1) == isPulled);
    }
}

TEST_CASE("monster: a wandering one runs straight to its enemy") {
    Battlefield field;
    field.Dummy(0, {0, 0, 20});
    auto& monster = *As<AMonster>(field.game.Spawn(Battlefield::Grunt, {}, 1));
    monster.SetMoveParam(2, {}, {0, 0, 500, 500}, {}, {}); // back to its place every half second
    monster.SetMoveType(EMoveType::Wander);
    for (int frame = 0; frame < 30 && monster.GetWalkSpeed() == FVector3::zero; ++frame) field.Run(1);

    int restarts = 0;
    for (int frame = 0; frame < 45; ++frame) {
        field.Run(1);
        // A delta of 0 marks a frame in which the state has just begun. A monster torn between
        // wandering and running would keep starting states anew, so the count over 45 frames must
        // stay below 5.
        restarts += monster.GetCurrentActionState()->GetDelta() == 0;
    }
    CHECK(restarts < 5);
    // 45 frames are 1.5 seconds, so the distance must match 1.5 seconds of running, give or take
    // about a tenth, which leaves no time for turning back.
    CHECK(monster.GetPosition().z.ToFloat() == doctest::Approx((monster.GetRunSpeed() * 1.5f).ToFloat()).epsilon(0.1));
}

// A straight line between the starts crosses z = 0 halfway. For x = -10 that is at 0 and for -5 at
// 2.5, both within the wall, so a detour is needed; for 5 it is at 7.5 and for 10 at 10, where the
// way is open.
TEST_CASE("runner: two that run at each other meet, with or without grid maps") {
    for (bool hasGridMaps : {false, true})
        for (int x : {-10, -5, 0, 5, 10}) {
            CAPTURE(hasGridMaps);
            CAPTURE(x);
            Battlefield field;
            if (hasGridMaps) AddYard(field.game);
            Actor &knight = *field.game.Spawn(Battlefield::Knight, {10, 0, -10}, 0),
                  &grunt = *field.game.Spawn(Battlefield::Grunt, {x, 0, 10}, 1);
            Sheet(grunt).SetBasseAttr(EAttrType::MaxHp, 100000);

            int frames = 0;
            // Either one losing health counts as the meeting. The loop gives up at 150 frames,
            // above the 120 allowed below, so a pair that never meets fails the check.
            while (frames < 150 && Pools(knight).hp == Pools(knight).max_hp && Pools(grunt).hp == Pools(grunt).max_hp) {
                field.Run(1);
                ++frames;
            }
            CHECK(frames < 120); // 113 in the longest detour
        }
}

TEST_CASE(
    "runner: it stands when its way is over: without a path, a target or a leader, and when its AI is switched off") {
    for (bool hasGridMaps : {false, true})
        for (std::string end : {"no path", "no target", "no leader", "no AI"}) {
            CAPTURE(hasGridMaps);
            CAPTURE(end);
            Battlefield field;
            if (hasGridMaps) AddYard(field.game);
            Actor &runner = field.Dummy(0, {10, 0, -10}), &other = field.Dummy(0, {10, 0, 10});
            if (end == "no leader") Runner(runner).FollowTarget(&other, 0.5f, {}, {});
            else Runner(runner).AddLockTarget(&other, true, false);
            // The point 50, 0 lies far outside the yard, so no path leads to it. Open ground has
            // no path search that could fail, and that combination is skipped.
            if (end == "no path" && hasGridMaps) other.SetFinalPosition({50, 0, 0});
            else if (end == "no path") continue;
            field.Run(15);
            CHECK(runner.IsRuning() == (end != "no path"));

            if (end == "no AI") runner.EnableAI(false);
            else if (end != "no path") other.SetKilled(true);
            // The stop may take two frames to come through. After that the position must stay
            // exactly equal for a second, with no creeping.
            field.Run(2);
            const FVector3 before = runner.GetPosition();
            field.Run(30);
            CHECK(runner.GetPosition() == before);
            CHECK(runner.GetCurrentActionStateType() == EActionStateType::Idle);
        }
}

// Scripted movement must not be overridden by the agent in two situations: with the AI on but its
// only target dead, and directly after the AI is switched off, with no frame in between.
TEST_CASE("runner: the game leads it while it has no target, and from the moment that its AI is switched off") {
    for (bool isAIOn : {false, true}) {
        CAPTURE(isAIOn);
        Battlefield field;
        Actor &runner = field.Dummy(0), &target = field.Dummy(1, {0, 0, -20});
        Runner(runner).AddLockTarget(&target, true, false);
        field.Run(20);
        REQUIRE(runner.IsRuning());
        if (isAIOn) {
            target.SetKilled(true);
            field.Run(5);
        } else {
            runner.EnableAI(false);
        }

        const FVector3 before = runner.GetPosition();
        runner.SetIdleType(EActionStateType::Run);
        runner.StartActionByType(EActionStateType::Run);
        runner.SetSpeedXZ(0, 4);
        field.Run(60);
        // 60 frames at 4 units a second make 8 units towards positive z. The former target lay
        // towards negative z, so remaining AI movement would show up as a shorter or reversed way.
        CHECK((runner.GetPosition() - before).z.ToDouble() == doctest::Approx(8).epsilon(0.01));
        CHECK(runner.IsRuning());
    }
}

TEST_CASE("runner: it takes the last steps to a target in its own cell") {
    // With cells 4.5 wide, column 3 spans 13.5 to 18 and holds both 16 and 17.2. The obstacle in
    // column 4 starts at 18, only 0.8 from 17.2. Eight columns end at 36, so 36.7 lies just past
    // the last one. In z, both 14 and 17 fall in row 3, so a path between cells has no further
    // step to offer.
    for (const float x : {16.0f, 17.2f, 36.7f}) { // in the middle, along a wall, and at the end of the map
        CAPTURE(x);
        Battlefield field;
        field.game.AddGround().GetTerrains()->SetInlineSearch(1);
        auto map =
            std::make_shared<TerrainGridMap>(1, 0, Vector2Int{0, 0}, Vector2Int{2400, 2400}, Vector2Int{300, 300});
        map->Build(false, false);
        map->SetGridState({4, 3}, EGridState::Obstacle);
        ATerrainLayers::AddGridMap(&field.game, map);

        Actor &runner = field.Dummy(0, {x, 0, 14}), &target = field.Dummy(1, {x, 0, 17}); // the cells are 4.5 wide
        Runner(runner).AddLockTarget(&target, true, false);
        field.Run(45);
        CHECK(Runner(runner).CanDoAttackDistance(&target));
        CHECK(!runner.HasSpeedXZ());
    }
}

// Switching the AI off at the start of a life does not last: within two frames it is on again. A
// second switch-off holds for the whole second that follows. Killing and reviving the monster
// begins a new life, and the same sequence must repeat.
TEST_CASE("monster: its AI starts by itself once in each life, and then obeys the scripts") {
    Battlefield field;
    Actor& monster = field.Dummy(1);
    for (int life = 0; life < 2; ++life) {
        monster.EnableAI(false);
        field.Run(2);
        CHECK(monster.IsEnableAI());
        monster.EnableAI(false);
        field.Run(30);
        CHECK(!monster.IsEnableAI());
        monster.SetKilled(true);
        monster.SetKilled(false);
    }
}

TEST_CASE("runner: it remembers its five latest attackers") {
    Battlefield field;
    Actor& runner = field.Dummy(0);
    std::vector<Actor*> attackers;
    for (int i = 0; i < 6; ++i) attackers.push_back(&field.Dummy(1));
    // The first five hits fill the memory with 0 to 4. The second hit by 0 does not renew its
    // place, so 0 is still the oldest and gives way when 5 arrives, leaving 1 to 5.
    for (int i : {0, 1, 2, 3, 4, 0, 5}) field.Hit(attackers[i], runner, Battlefield::Fixed(1));
    // A hit without an attacker must neither add an entry nor push one out.
    field.Hit(nullptr, runner, Battlefield::Fixed(1));
    // An attacker that dies drops out of the list, which leaves four of the five.
    attackers[2]->SetKilled(true);

    CHECK(*Runner(runner).GetLastAttackHits() == LockTargets{attackers[1], attackers[3], attackers[4], attackers[5]});
}

TEST_CASE("runner: a state's cooldown event counts the cooldown from the start of the state") {
    Battlefield field;
    field.Tables(R"({"skills": {"1": {"tag": 1, "cooldown": 2, "triggers": [{"type": 0}]}}})");
    AddGraphFromJson("Caster", R"({"stance_desc": [{"stance_name": "default", "stance_action_state_core": [
        {"id": 1, "name": "idle", "duration": 1, "loop": 0},
        {"id": 2, "name": "cast", "type": 31, "tag": 1, "duration": 1,
         "action_event_core": {"SkillCDs": [{"triggetTime": 0.5}]}}]}]})");
    ActorRow& row = field.game.tables.actors[1000];
    row.graph = "Caster";
    Actor& runner = *field.game.Spawn(row, {});
    const Skill& skill = *runner.GetSkill()->AddSkill(1, 1, nullptr);

    // Steps of 0.125 seconds add up exactly in binary. After three of them the cast has run for
    // less than 0.5 seconds, so its event has not fired and the cooldown is still 0.
    field.Run(3, 0.125f);
    REQUIRE(runner.IsAttacking());
    CHECK(skill.runingCD == 0);

    std::vector<int> starts;
    // Counting goes on at 3 because frames 0 to 2 have already run. Only a change from not
    // attacking to attacking is noted, so a cast that lasts several frames counts once.
    for (int frame = 3; frame < 40; ++frame) {
        const bool wasAttacking = runner.IsAttacking();
        field.Run(1, 0.125f);
        if (runner.IsAttacking() && !wasAttacking) starts.push_back(frame);
    }
    // The cooldown of 2 seconds is 16 frames, so casts follow each other 16 frames apart. Counted
    // from the event at 0.5 seconds it would be 2.5 seconds, or 20 frames.
    CHECK(starts == std::vector{16, 32});
}

TEST_CASE("runner: of two super skills, the second waits for the end of the first") {
    Battlefield field;
    field.Tables(R"({"skills": {"11": {"skillType": 5, "tag": 2, "cooldown": 9, "triggers": [{"type": 1}]},
        "12": {"skillType": 5, "tag": 1, "cooldown": 9, "triggers": [{"type": 1}], "damageID": 1}}})");
    field.game.tables.actors.at(Battlefield::Knight).skills = {11, 12};
    Actor &hero = *field.game.Spawn(Battlefield::Knight, {}, 0), &enemy = field.Dummy(1, {0, 0, 1.5f});
    field.Run(2);
    // Both skills are requested without a frame in between, so the second request comes before the
    // first skill has had time to finish.
    for (const uint32_t id : {11, 12}) CHECK(hero.GetSkill()->CanBtnSkill(id, true, true));

    field.Run(45);
    CHECK(hero.GetBuffer(12)); // the shield
    CHECK(Pools(enemy).hp < 1000);
}

TEST_CASE("runner: an event fires as often as its rate says") {
    Battlefield field;
    // The limit of 1000 layers lies above the 400 starts, so the count is never cut off.
    field.Tables(R"({"buffs": {"1": {"maxLayer": 1000}}})"); // counts the firings
    AddGraphFromJson("Caster", R"({"stance_desc": [{"stance_name": "default", "stance_action_state_core": [
        {"id": 1, "name": "idle", "duration": 1, "loop": 0},
        {"id": 2, "name": "cast", "duration": 1,
         "action_event_core": {"Buffs": [{"ctl": 4, "buffId": 1, "triggerRate": 0.5}]}}]}]})");
    ActorRow& row = field.game.tables.actors[1000];
    row.graph = "Caster";
    Actor& runner = *field.game.Spawn(row, {});

    constexpr int Starts = 400;
    for (int i = 0; i < Starts; ++i) {
        runner.StartActionByName("cast", 0, 1, true);
        field.Run(1);
    }
    REQUIRE(runner.GetBuffer(1));
    // Half of 400 starts gives 200 firings, and fewer than 50 either way is accepted. The standard
    // deviation is 10, so chance alone hardly ever breaks this.
    CHECK(std::abs(runner.GetBuffer(1)->layer - Starts / 2) < Starts / 8);
}

TEST_CASE("summon: it joins and follows its master, and gives its slot back when its time is over") {
    Battlefield field;
    Actor& master = field.Dummy(1, {5, 0, 5});
    Sheet(master).SetLevel(3, false);
    master.SetSummonPosition(2, true);
    const Ref<ASummon> wolf = As<ASummon>(field.game.Spawn(Battlefield::Wolf, {}, 0));
    // The wolf was spawned in group 0 and must take over the master's group 1 here. Its level
    // becomes the master's 3 plus the 1 given, and the last argument names the slot that the
    // master marked as taken above.
    wolf->SetFollow(&master, true, {0.5f, 0, 0}, {}, 1, 2);

    CHECK(wolf->GetAttackGroup() == 1);
    CHECK(Sheet(*wolf).GetLevel() == 4);
    CHECK(Sheet(*wolf).GetAttr(EAttrType::Attack) == 65);
    CHECK(wolf->GetPosition().x == 6.1f);
    CHECK(field.stats.AttackGroupStat(0) == 0);
    // Two are counted, the master and the wolf; once the wolf is gone, the master alone remains.
    CHECK(field.stats.AttackGroupStat(1) == 2);

    master.SetFinalPosition({5, 0, 15});
    field.Run(30);
    CHECK(wolf->GetPosition().z < 12.1f); // it runs at 7 units a second
    field.Run(30);
    CHECK(wolf->GetPosition().z > 13);

    wolf->SetLifeTime(1);
    // Three steps of 0.25 seconds leave the wolf alive at 0.75, and the fourth reaches its
    // lifetime of 1 second.
    field.Run(3, 0.25f);
    CHECK(!wolf->IsDestroy());
    field.Run(1, 0.25f);
    CHECK(wolf->IsDestroy());
    CHECK(master.GetSummonPositionFlags() == 0);
    CHECK(field.stats.AttackGroupStat(1) == 1);
}

TEST_CASE("summon: it stays in the fight from one kill to the next, and then returns to its master") {
    Battlefield field;
    Actor& master = field.Dummy(0);
    auto& wolf = *As<ASummon>(field.game.Spawn(Battlefield::Wolf, {}, 0));
    wolf.SetFollow(&master, true, {1, 0, 0}, {}, 0, 0);
    const Ref<Actor> near = &field.Dummy(1, {0, 0, 10}), far = &field.Dummy(1, {0, 0, 20});
    // Tests the condition before each frame and reports whether it came true in time. After at
    // most 299 frames the counter reaches 0 and the answer is false.
    auto runUntil = [&](auto condition) {
        int frames = 300;
        while (--frames > 0 && !condition()) field.Run(1);
        return frames > 0;
    };

    Pools(*near).hp = 1;
    REQUIRE(runUntil([&] { return near->IsKilled(); }));
    FFloat last = wolf.GetPosition().z;
    CHECK(runUntil([&] {
        // Checked in every frame on the way: after the first kill the wolf must not take a single
        // step back towards its master while the second enemy lives.
        CHECK(wolf.GetPosition().z >= last);
        last = wolf.GetPosition().z;
        return Pools(*far).hp < 1000;
    }));

    field.Hit(nullptr, *far, Battlefield::Fixed(9999));
    CHECK(runUntil([&] { return wolf.GetPosition().z < 2; }));
}

// The dog is faster than its master, who walks at 1 unit a second, so stopping whenever it caught
// up would make it switch between standing and running again and again. Just one change is allowed
// when the walk begins and one when it ends, at both frame rates.
TEST_CASE("summon: it keeps running behind a master that walks slowly, and then stands") {
    for (int rate : {20, 60})
        for (int followSpeed : {2, 12}) {
            CAPTURE(rate);
            CAPTURE(followSpeed);
            Battlefield field;
            Actor &master = field.Dummy(0), &dog = field.Dummy(0, {0, 0, -1});
            for (Actor* actor : {&master, &dog}) actor->GetActionStateGraph()->SetPhysicsPushForce(3);
            dog.GetActorAgent()->FollowTarget(&master, followSpeed, {}, {});
            field.Run(1);
            auto changesIn = [&](int seconds, FFloat speed) {
                int changes = 0;
                for (int frame = 0; frame < seconds * rate; ++frame) {
                    const EActionStateType before = dog.GetCurrentActionStateType();
                    // The master is moved by hand, speed / rate per frame, so it covers the same
                    // ground per second at each rate.
                    master.SetFinalPosition(master.GetPosition() + FVector3(0, 0, speed / rate));
                    field.Run(1, 1.0f / static_cast<float>(rate));
                    changes += dog.GetCurrentActionStateType() != before;
                }
                return changes;
            };

            CHECK(changesIn(4, 1) == 1);
            CHECK(changesIn(2, 0) == 1);
            CHECK(dog.GetCurrentActionStateType() == EActionStateType::Idle);
        }
}

TEST_CASE("monster: chooses at random among the allowed lanes") {
    Battlefield field;
    // Bit 0 allows lane -1, bit 1 lane 0 and bit 2 lane 1. Without one of these bits, as for 0 or
    // 1 << 5, the lane stays 255, which means no valid lane. With all three allowed, -1 is chosen
    // half of the time and the other two share the rest.
    const struct {
        int allowed;
        std::map<int, int> percentByLane;
    } rows[] = {{0, {{255, 100}}}, {1 << 5, {{255, 100}}}, {0b001, {{-1, 100}}}, {0b101, {{-1, 50}, {1, 50}}},
        {0b111, {{-1, 50}, {0, 25}, {1, 25}}}};

    for (const auto& row : rows) {
        MoveData data;
        data.roadRandom = {row.allowed, 0, 100};
        std::map<int, int> counts;
        for (int i = 0; i < 4000; ++i) {
            data.RandomRoad(&field.game, 0.1f);
            const int16_t lane = data.finalRoad;
            data.RandomRoad(&field.game, 0.05f); // too early for another choice
            REQUIRE(data.finalRoad == lane);
            REQUIRE(data.IsValidRoad() == (lane != 255));
            ++counts[lane];
        }
        // The size is compared first, because the lookup with counts[lane] below would add any
        // missing lane. Dividing by 40 turns 4000 draws into percent.
        CHECK(counts.size() == row.percentByLane.size());
        for (auto [lane, percent] : row.percentByLane) CHECK(std::abs(counts[lane] / 40 - percent) <= 3);
    }
}

// The buff keeps one layer without any enemy and gains one for each, up to 3, at 10 attack a
// layer. From a base of 100 that gives 120 with one enemy, 130 with two, still 130 with three, and
// 110 once they are all destroyed.
TEST_CASE("agent: a buff with a layer for each enemy follows their number, and so do the attributes") {
    Battlefield field(SpyGame::type);
    field.Tables(R"({"buffs": {"1": {"effects": [26], "maxLayer": 3, "attributes": [{"type": 2, "value": 10}]}}})");
    Actor& hero = field.Dummy(0);
    hero.BeginBuffer(1, 1, nullptr, nullptr)->layersMaxEvent = {8};

    std::vector<Actor*> enemies;
    for (int attack : {120, 130, 130}) {
        enemies.push_back(&field.Dummy(1));
        field.Run(2);
        CHECK(Sheet(hero).GetAttr(EAttrType::Attack) == attack);
    }
    // The event for reaching the maximum fires once, when the second enemy arrives, and not again
    // for the third.
    CHECK(field.small.Framework<SpyGame>().events == "8 ");

    for (Actor* enemy : enemies) enemy->SetDestroy();
    field.Run(1);
    CHECK(Sheet(hero).GetAttr(EAttrType::Attack) == 110);
}

// Taking 4000 from a maximum of 1000 would go below zero. Health must instead stay at 1, even
// after healing by 10, and the other pool at 0. The last 40 frames outlast the buff's single
// second, and the hero must then be alive with its full maximum back.
TEST_CASE("agent: a debuff larger than a maximum leaves the pools in range, during it and afterwards") {
    Battlefield field;
    field.Tables(R"({"buffs": {"1": {"duration": 1,
        "attributes": [{"type": 0, "value": -4000}, {"type": 1, "value": -4000}]}}})");
    Actor& hero = field.Dummy(0);
    Pools(hero).sp = 50;
    hero.BeginBuffer(1, 1, nullptr, nullptr);
    field.Run(1);
    Sheet(hero).AppendHP(10);
    CHECK(Pools(hero).hp == 1);
    CHECK(Pools(hero).sp == 0);

    field.Run(40);
    CHECK(Pools(hero).max_hp == 1000);
    CHECK(Pools(hero).hp > 0);
}

namespace {

// Its body parts can be hit from lane 1.
class PartsGame : public CombatGame {
    TYPE(PartsGame, CombatGame)
public:
    // Gives every body part the same values without looking at the actor or the part, so
    // differences between the actors in the test below come from the game's own rules.
    BodyPartParameter* OnCreateBodyPart(Actor*, IBodyPart*) override {
        BodyPartParameter* part = BodyPartParameter::Malloc();
        part->hp_rate = part->max_hp_rate = 1000;
        part->rodeLines = std::vector<int16_t>{1};
        return part;
    }
};
REGISTER(PartsGame)

}

TEST_CASE("agent: a monster's part shows its aim point only to its lanes, and while the monster can act") {
    // Declared before the game so that it is destroyed after it, while the game still has its
    // files until the end.
    TempFolder folder;
    SmallGame small(folder / "game", "game/content", PartsGame::type);
    small.files->SetCapability(1000, 1000, 60);
    auto& game = small.Framework<PartsGame>();
    AddGraphFromJson("Ogre", ReadFileOrThrow("examples/projectiles/Ogre.json"));

    ActorRow row;
    row.graph = "Ogre";
    row.model = "Assets/Battle/Figures/Ogre.prefab";
    ConfigUtil::PartAimPoint = "Assets/Battle/Sword.prefab";
    game.BeginBattle(1);
    game.SetCurrentRode(1);
    Actor &ogre = *game.Spawn(row, {}, 1, EActorType::Monster), &hero = *game.Spawn(row, {9, 0, 0}, 0);
    small.Run(30);

    auto isShown = [](Actor& actor) { return Sheet(actor).FindBodyPart(1)->GetAmiPoint() != nullptr; };
    // Announces the lane to the ogre's agent and allows five frames for the aim point to appear or
    // go.
    auto isShownTo = [&](int lane) {
        Runner(ogre).CheckRodeActorAimPoint(lane);
        small.Run(5);
        return isShown(ogre);
    };
    REQUIRE(Sheet(ogre).FindBodyPart(1));
    CHECK(isShown(ogre));
    // The hero has the same graph and model as the ogre but is no monster, so its part must have
    // no aim point.
    CHECK(!isShown(hero));
    CHECK(!isShownTo(0));
    CHECK(!isShownTo(AFrameworkModule::NoRode));
    CHECK(isShownTo(1));
    // The last call showed the aim point for lane 1, so its absence now is due to the disabled
    // logic alone.
    ogre.EnableLogic(false);
    CHECK(!isShownTo(1));
    game.EndBattle();
}

TEST_CASE("runner: it holds a prisoner until the buff ends, the prisoner goes, or it is stunned itself") {
    Battlefield field;
    field.Tables(
        R"({"buffs": {"1": {"duration": 1, "effects": [23]}, "2": {"duration": 1, "effects": [1]}, "3": {}}})");
    AddGraphFromJson("Jailer", R"({"stance_desc": [{"stance_name": "default", "stance_action_state_core": [
        {"id": 1, "name": "idle", "duration": 1, "loop": 0},
        {"id": 2, "name": "hold", "type": 57, "duration": 1, "loop": 0}]}]})");
    ActorRow& row = field.game.tables.actors[1000];
    row.graph = "Jailer";
    row.attributes.MaxHp = 100;
    Actor& holder = *field.game.Spawn(row, {});
    field.Run(1); // the start of its first state would end a hold
    // Sets up a fresh hold for each of the three endings and returns the prisoner, so that a
    // caller can remove it. The holder is the giver of buff 1, and that is what makes it the
    // jailer.
    const auto imprison = [&]() -> Actor& {
        Actor& prisoner = field.Dummy(1, {0, 0, 3});
        prisoner.BeginBuffer(1, 1, &holder, nullptr);
        field.Run(10);
        CHECK(holder.IsImprisonHolding());
        CHECK(holder.GetCurrentActionStateType() == EActionStateType::Imprison);

        // An actor that gives the prisoner another buff is no jailer.
        Actor& friendly = field.Dummy(1, {0, 0, 6});
        prisoner.BeginBuffer(3, 1, &friendly, nullptr);
        CHECK_FALSE(friendly.IsImprisonHolding());
        return prisoner;
    };

    imprison();
    // Together with the ten frames in imprison this makes 35, past the 30 frames that the buff
    // lasts.
    field.Run(25);
    CHECK_FALSE(holder.IsImprisonHolding());
    CHECK(holder.GetCurrentActionStateType() == EActionStateType::Idle);

    imprison().SetDestroy();
    field.Run(2);
    CHECK_FALSE(holder.IsImprisonHolding());

    imprison();
    holder.BeginBuffer(2, 1, nullptr, nullptr);
    // Only about 12 frames of the prison buff have passed and the prisoner is still there, so the
    // hold can end only through the stun.
    field.Run(2);
    CHECK_FALSE(holder.IsImprisonHolding());
}

// Plays the same fight twice, once with a pause of two frames after every frame, and records each
// fighter's state as text. Any time that leaks through a pause, or any order that changes, makes
// the two records differ.
TEST_CASE("runner: a fight that pauses in every frame goes as one without a pause") {
    auto fight = [](bool isPausing) {
        Battlefield field;
        field.Tables(R"({"buffs": {"1": {"duration": 0.5, "effects": [1]}}})");
        std::vector<Ref<Actor>> fighters;
        for (int i = 0; i < 4; ++i) fighters.push_back(field.game.Spawn(1 + i, {2 * i, 0, 0}, 0));
        for (int i = 0; i < 4; ++i)
            fighters.push_back(field.game.Spawn(i < 3 ? Battlefield::Grunt : Battlefield::Ogre, {2 * i, 0, 9}, 1));

        std::string trace;
        for (int frame = 0; frame < 300; ++frame) {
            field.Run(1);
            for (const Ref<Actor>& fighter : fighters) {
                // A fighter that is gone leaves an empty reference and adds nothing to the line,
                // so the moment of its removal is compared as well.
                if (!fighter) continue;
                const FVector3 place = fighter->GetPosition();
                const ActionState* state = fighter->GetCurrentActionState();
                // Raw fixed-point values are written, so even the smallest difference in place or
                // state time shows.
                for (int64_t number : {place.x._val, place.z._val, int64_t{Pools(*fighter).hp},
                         int64_t(fighter->GetCurrentActionStateType()), state ? state->GetDelta()._val : -1})
                    trace += std::to_string(number) + " ";
            }
            trace += "\n";
            if (const Ref<Actor>& knight = fighters[0]; knight && frame % 20 == 0) {
                knight->BeginBuffer(1, 1, nullptr, nullptr);
            } else if (knight && frame % 20 == 9) {
                // The buff lasts 15 frames, so ending it after 9 is an early end. The pause below
                // falls between this request and the frame that carries it out, and must not lose
                // or hasten it.
                knight->EndBuffer(1, 1, true, 0, 0); // which the next frame carries out
            }
            if (!isPausing) continue;

            field.game.Pause();
            // The game is paused, so these two frames must change nothing that the next recorded
            // line would show.
            field.Run(2);
            field.game.Resume();
        }
        return trace;
    };

    const std::string paused = fight(true), straight = fight(false);
    const auto difference = std::ranges::mismatch(paused, straight).in1;
    // Each frame ends its line with a newline, so the newlines before the first difference count
    // the equal frames. On a failure the number printed is the index of the first frame that
    // differs.
    CHECK(std::count(paused.begin(), difference, '\n') == 300);
}
