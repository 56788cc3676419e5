/*
 * Plays action states from JSON graphs on the actors of a Stage and checks the instances that come
 * of them: particles, swords, moves and sound events. A case builds its own Stage, adds the graph
 * first and then the actors that use it, starts a state by type and tag, and runs frames. What the
 * agent did is read from outside, mostly through Stage::InUse, which gives the instances of one
 * prefab now in use. Instances load over some frames, so checks wait before they look. Rounds of a
 * loop share one Stage, so a count is right only when the effects of earlier rounds are gone.
 */
#include "actionevent/ActionEvent.h"
#include "actor/HitRecords.h"
#include "battle/GameEventTrigger.h"
#include "framework/module/BaseConfig.h"
#include "skill/Skill.h"
#include "Stage.h"
#include "world/World.h"

#include <random>

using namespace morvane;

namespace {

// A state of one second with a particle event at its start. `fields` are further keys of the event.
std::string Casting(int id, const std::string& fields) {
    // The id doubles as the tag, so a caller can start the state by the number it passed. `fields`
    // lands behind a comma inside the event object, so an empty string would give broken JSON.
    return R"({"id": )" + ToJson(id) + R"(, "tag": )" + ToJson(id) + R"(, "name": "cast )" + ToJson(id) +
        R"(", "type": 31,
        "duration": 1, "action_event_core": {"Particles": [{"partile": "Assets/Spark.prefab", )" +
        fields + "}]}}";
}

// Goes into the second argument of AddGraph, beside the states. The other cases lean on these
// values: 7 is the id for DestroyAvatarByBind, tag 2 with type 31 is the state played when the
// avatar comes on, and the state with tag 3 and type 31 is the one that hides it.
const std::string SwordAvatar = R"("slotAvatars": [{"prefab": "Assets/Sword.prefab", "parent_slot": "Hand", "scale": 1,
    "visible": true, "bindSymbolID": 7, "hideInState": [3031], "switch_stance": "armed",
    "avatar_on_play_actionType": 31, "avatar_on_play_action_tag": 2, "avatar_off_play_actionType": 255}])";

// Returns the id that StopParticle takes, or 0 if the actor has no such slot. The default lifeTime
// of -1 sets no end by time. The offset of 1 along z lets a check tell the particle from the slot
// itself.
int Attach(Actor& actor, const char* slot, float lifeTime = -1, ESlotBindBit bits = ESlotBindBit::All) {
    return actor.GetActorAgent()->CreateParticle(Stage::Spark, {0, 0, 1}, {}, 0, slot, bits, lifeTime, -1, true);
}

// The particle system's own clock. It stands still while the effect is frozen, so two readings
// some frames apart show whether the effect runs. The instance must have a ParticleSystem.
double AgeOf(const AInstanceAble& effect) { return effect.GetComponent<ParticleSystem>()->Time(); }

bool IsNear(const Vector3& a, const Vector3& b) { return Distance(a, b) < 0.01f; }

}

TEST_CASE("graphic agent: the action flags of an event decide when its effect ends") {
    struct Case {
        int flags;
        size_t afterState, secondLater;
    };
    // Counts of sparks after the state's end and after one second more. Flag 1 ends the effect
    // with the state, flag 4 a second later, and 0 and 2 leave it alone. Adding 8 cancels the
    // ending: 1 | 8 and 4 | 8 both keep the spark.
    const Case cases[] = {{0, 1, 1}, {1, 0, 0}, {2, 1, 1}, {4, 1, 0}, {1 | 8, 1, 1}, {4 | 8, 1, 1}};
    std::string states;
    // Flags plus 2 serve as id and tag, which gives the distinct tags 2, 3, 4, 6, 11 and 14. The
    // start below must use the same sum.
    for (Case test : cases)
        states += (states.empty() ? "" : ",") + Casting(test.flags + 2, R"("actionWithBit": )" + ToJson(test.flags));
    Stage stage;
    stage.AddGraph(states);

    for (Case test : cases) {
        CAPTURE(test.flags);
        Actor& actor = stage.AddLoaded();
        actor.StartActionByTag(Type::AttackGround, test.flags + 2);
        // A frame is 125 ms, so 8 frames make one second. These 7 reach 875 ms, the last frame in
        // which the state still runs.
        stage.Run(7);
        CHECK(Stage::InUse(Stage::Spark).size() == 1);
        stage.Run(9); // the state ends in the first of these frames, and then exactly 1000 ms pass
        CHECK(Stage::InUse(Stage::Spark).size() == test.afterState);
        // At exactly 1000 ms the delayed stop of flag 4 is not yet due; this frame takes it past
        // the limit.
        stage.Run(1);
        CHECK(Stage::InUse(Stage::Spark).size() == test.secondLater);

        // It ends with the actor. It is also frozen with it.
        actor.Freezed(true);
        // For flags 1 and 4 no spark is left by now, so the loop has nothing to check.
        for (AInstanceAble* able : Stage::InUse(Stage::Spark)) {
            double age = AgeOf(*able);
            stage.Run(2);
            CHECK(AgeOf(*able) == age);
        }
        actor.SetDestroy();
        // The spark must be gone before the next round, which expects to count exactly one.
        stage.Run(2);
        CHECK(Stage::InUse(Stage::Spark).empty());
    }
}

TEST_CASE("graphic agent: a state that ends during a freeze leaves no effect frozen, now or at its next start") {
    Stage stage;
    stage.AddGraph(Casting(2, R"("actionWithBit": 0)") + "," + Casting(3, R"("actionWithBit": 1)") + "," +
        Casting(4, R"("actionWithBit": 2)"));
    // Passes without any check when no spark is in use, as can happen for tag 3, whose effect ends
    // with its state. The second call therefore has a check for a spark before it.
    auto checkEffectsRun = [&] {
        for (AInstanceAble* able : Stage::InUse(Stage::Spark)) {
            double age = AgeOf(*able);
            stage.Run(1);
            CHECK(AgeOf(*able) > age);
        }
    };

    for (int tag : {2, 3, 4}) {
        CAPTURE(tag);
        Actor& actor = stage.AddLoaded();
        actor.StartActionByTag(Type::AttackGround, tag);
        stage.Run(6);
        actor.Freezed(true);
        // Ends the state between freeze and thaw. An effect that the agent lets go of here must
        // still be thawed, or it would stand still for good or come back frozen when used again.
        actor.GetCurrentActionState()->End(0);
        actor.Freezed(false);
        checkEffectsRun();

        actor.StartActionByTag(Type::AttackGround, tag, 0, 1, true);
        stage.Run(4);
        CHECK(!Stage::InUse(Stage::Spark).empty());
        checkEffectsRun();
        actor.SetDestroy();
    }
}

TEST_CASE("graphic agent: firing an event again keeps its effect, and cancels its delayed stop") {
    Stage stage;
    stage.AddGraph(Casting(2, R"("actionWithBit": 4)"));
    Actor& actor = stage.AddLoaded();
    actor.StartActionByTag(Type::AttackGround, 2);
    // 12 frames are 1.5 s. The state ended at 1 s, so its delayed stop is due at about 2 s, after
    // the second start below.
    stage.Run(12);
    AInstanceAble* spark = Stage::InUse(Stage::Spark).at(0);
    actor.StartActionByTag(Type::AttackGround, 2);
    stage.Run(12);
    CHECK(Stage::InUse(Stage::Spark) == std::vector{spark});
    // By now 3 s have passed. An effect restarted by the second event would be 1.5 s old at most,
    // so an age above 2 shows that it played on. The stop of the second state is due only at about
    // 3.5 s.
    CHECK(AgeOf(*spark) > 2);
    CHECK(spark->GetComponent<ParticleSystem>()->IsPlaying());
}

TEST_CASE("graphic agent: a move at once goes back when its event stops, if it is to") {
    Stage stage;
    // A speed of 0 puts the actor at the target position at once. Flag 1 stops the event with its
    // state, and that stop is what sends the actor back.
    stage.AddGraph(R"({"id": 2, "tag": 2, "type": 31, "duration": 1, "action_event_core": {"MoveToTargets": [
        {"lockTarget": false, "targetPosition": [0, 0, 4], "fMoveSpeed": 0, "moveBack": true, "actionWithBit": 1}]}})");
    for (bool dies : {false, true}) {
        CAPTURE(dies);
        Actor& actor = stage.AddLoaded();
        actor.StartActionByTag(Type::AttackGround, 2);
        stage.Run(4);
        CHECK(IsNear(Vector3(actor.GetPosition()), {0, 0, 4}));
        actor.SetKilled(dies);
        // Takes the time from 0.5 s to 1.5 s, past the end of the state. A dead actor must stay at
        // z = 4, where the move left it.
        stage.Run(8);
        CHECK(IsNear(Vector3(actor.GetPosition()), {0, 0, dies ? 4.0f : 0.0f}));
        actor.SetDestroy();
    }
}

TEST_CASE("graphic agent: a move that finds no target does not go back to where an earlier one began") {
    Stage stage;
    stage.AddGraph(R"({"id": 2, "tag": 2, "type": 31, "duration": 1, "action_event_core": {"MoveToTargets": [
        {"fMoveSpeed": 0, "moveBack": true, "actionWithBit": 0}]}})");
    Actor &actor = stage.AddLoaded(), &target = stage.AddLoaded(Stage::GraphModel, {0, 0, 4});
    const std::unique_ptr<Skill> skill(Create<Skill>());
    skill->AddLockTarget(&target, true);
    // The first round has a lock target and begins at x = 0; the second has none and begins at x =
    // 7. If the start position of the first move were kept, the second round would end at 0.
    for (const int x : {0, 7}) {
        actor.SetFinalPosition({x, 0, 0});
        actor.StartActionByTag(Type::AttackGround, 2, 0, 1, false, skill.get());
        stage.Run(12);
        CHECK(actor.GetPosition() == FVector3(x, 0, 0));
        skill->ClearLockTargets();
    }
}

TEST_CASE("graphic agent: an effect appears when its state is cut short, if it is to") {
    constexpr int StopTrigger = 32;
    Stage stage;
    // The trigger time of 9 lies beyond the state's duration of 1, so the event cannot come by
    // time. Only the stop below can bring the spark.
    stage.AddGraph(Casting(2, R"("triggetTime": 9, "actionWithBit": )" + ToJson(StopTrigger)));
    Actor& actor = stage.AddLoaded();
    actor.StartActionByTag(Type::AttackGround, 2);
    stage.Run(3);
    CHECK(Stage::InUse(Stage::Spark).empty());
    actor.StopCurrentActionState();
    stage.Run(3);
    CHECK(Stage::InUse(Stage::Spark).size() == 1);
}

TEST_CASE("graphic agent: a delayed stop also comes while the actor is dead") {
    Stage stage;
    stage.AddGraph(Casting(2, R"("actionWithBit": 4)"));
    Actor& actor = stage.AddLoaded();
    // Without this the death could destroy the actor, and its effects would go for that reason
    // instead of by the delayed stop.
    actor.SetKillAutoDestroy(false);
    actor.StartActionByTag(Type::AttackGround, 2);
    stage.Run(4);
    CHECK(Stage::InUse(Stage::Spark).size() == 1);
    actor.SetKilled(true);
    // The actor dies at 0.5 s and the check comes at 1.75 s. Had the state run its full second
    // first, the stop would be due only at 2 s, so the second must count from the death.
    stage.Run(10);
    CHECK(Stage::InUse(Stage::Spark).empty());
}

TEST_CASE("graphic agent: the effects of a held actor go with it, and end in time") {
    Stage stage;
    const uint32_t grab = 1u << static_cast<int>(EVolumeType::GrabAttack);
    // State 2 is the cast of the held actor. State 3 keeps the holder for 99 s in frame 0, whose
    // volume carries the grab flag and names the slot that holds.
    stage.AddGraph(Casting(2, R"("actionWithBit": 4)") + R"(, {"id": 3, "tag": 3, "type": 31, "duration": 99,
            "frame": [{"frameID": 0, "duration": 99}]})",
        R"("frames": [{"id": 0, "grab_slot": "Root", "grab_hold_action": 0, "total_volume": [{"flag": )" +
            ToJson(grab) + "}]}]");
    Actor &holder = stage.AddLoaded(), &held = stage.AddLoaded(Stage::GraphModel, {5, 0, 0});
    holder.StartActionByTag(Type::AttackGround, 3);
    held.StartActionByTag(Type::AttackGround, 2);
    Attach(held, "Hand", 1);
    stage.Run(4);
    REQUIRE(Stage::InUse(Stage::Spark).size() == 2);

    holder.DoGrabActor(&held);
    stage.Run(2);
    // Shows that the grab has moved the actor from x = 5. Otherwise the check of the sparks would
    // say nothing about following it.
    REQUIRE(held.GetPosition().x < 1);
    for (const AInstanceAble* spark : Stage::InUse(Stage::Spark)) CHECK(spark->GetPosition().x < 2);
    // Ends at 20 frames, or 2.5 s. The attached particle had a life of 1 s, and the cast's stop is
    // due at 2 s at the latest, so being held must not hold up either of them.
    stage.Run(14);
    CHECK(Stage::InUse(Stage::Spark).empty());
}

TEST_CASE("graphic agent: events pass their trigger rate and the actor's death, and reach the trigger with a context") {
    Stage stage;
    stage.AddGraph(
        R"({"id": 2, "tag": 2, "type": 31, "duration": 0.05, "bDummy": true, "action_event_core": {"Sounds": [
        {"triggerRate": 0.25, "canTriggerAfterKilled": false, "soundType": 2}]}})");
    Actor& actor = stage.AddLoaded(Stage::GraphModel, {3, 0, 0});
    actor.SetAttackGroup(33);
    actor.SetKillAutoDestroy(false);
    // Static, so the callback can count without capturing it.
    static int fired = 0;
    auto* trigger = As<GameEventTrigger>(stage.battle.eventSystem());
    // Looks at the trigger while the event executes, when the actor, mask and position must be
    // those of this sound. Attack group 33 gives bit 1, as 33 modulo 32 is 1, so the expected mask
    // is all bits but 2.
    trigger->executing.Add(trigger, [trigger, &actor](const BaseEventParameter&) {
        ++fired;
        CHECK(trigger->GetTriggerActor() == &actor);
        CHECK(trigger->nAttackGroupFiler == ~2u);
        CHECK(trigger->TriggerEventPos.x == 3);
    });

    // Both generators get the same seed after the setup and right before the loop, so that their
    // draws run in step.
    stage.battle.SetRandomSeed(5);
    morvane::Random reference{5};
    int expected = 0;
    for (int round = 0; round < 100; ++round) {
        if (round == 80) actor.SetKilled(true);
        actor.StartActionByTag(Type::AttackGround, 2);
        // The draw stands left of the && so that it is also taken in the rounds after the death. A
        // rate of 0.25 lets draws from 0 to 250 pass out of 1000.
        expected += reference.Range(0, 1000) <= 250 && round < 80;
    }
    CHECK(fired == expected);
    // Equal seeds show that the agent drew as often as the reference, also for the dead actor,
    // whose events do not fire. One draw more or less would shift the random sequence of the whole
    // battle.
    CHECK(stage.battle.GetRandomSeed() == reference.randSeed);
}

TEST_CASE("graphic agent: an event's effect is placed by its slot and bind bits") {
    struct Case {
        std::string fields;
        Vector3 position; // once the actor has gone from x = 10 to 20; it faces +x, and its hand is at rest
        float yaw, scale;
    };
    // First case: the hand is at x = 20 and the offset of 1 along z turns with the actor to +x,
    // giving 21; the yaw is 90 + 10, the scale 3 times the object scale 2. With bindBit 1 only the
    // position follows. With 0 the spark stays at x = 10, where it was placed. With 9 the offset
    // drops out as well.
    const Case cases[] = {
        {R"("parent_slot": "Hand", "offset": [0, 0, 1], "euler": [0, 10, 0], "scale": 3)", {21, 0, 0}, 100, 6},
        {R"("parent_slot": "Hand", "offset": [0, 0, 1], "scale": 3, "bindBit": 1)", {20, 0, 1}, 0, 3},
        {R"("parent_slot": "Hand", "offset": [0, 2, 0], "bindBit": 0)", {10, 2, 0}, 0, 1},
        {R"("parent_slot": "Hand", "offset": [0, 2, 0], "bindBit": 9)", {20, 0, 0}, 0, 1},
        {R"("offset": [0, 1, 2])", {22, 1, 0}, 90, 2},
        {R"("parent_slot": "CenterRode", "offset": [0, 1, 0])", {0, 1, 0}, 90, 2},
    };
    std::string states;
    // Must be a reference: the id comes from the element's address within the array, and a copy
    // would give a meaningless index.
    for (const Case& test : cases)
        states += (states.empty() ? "" : ",") + Casting(2 + static_cast<int>(&test - cases), test.fields);
    Stage stage;
    stage.AddGraph(states, R"("object_scale": 2)");

    for (const Case& test : cases) {
        CAPTURE(test.fields);
        Actor& actor = stage.AddLoaded(Stage::GraphModel, {10, 0, 0});
        // Stops the animation from moving the hand, so the local position set next stays and the
        // expected numbers hold.
        Stage::AgentOf(actor).GetAnimationPlayable()->graph().updateMode = GraphUpdateMode::Manual;
        actor.FindBindSlot("Hand")->SetLocalPosition({});
        actor.EnableGravity(false);
        actor.SetDirectionImmediately({1, 0, 0});
        actor.StartActionByTag(Type::AttackGround, 2 + static_cast<int>(&test - cases), 0, 0);
        // Keeps the state alive for all the frames below, so no spark ends before it is measured.
        actor.GetCurrentActionState()->SetOverrideDuration(100);
        // Gives the spark time to load and be placed while the actor is still at x = 10. Moving
        // sooner would spoil the case that expects it to stay there.
        stage.Run(8);
        actor.SetFinalPosition({20, 0, 0});
        stage.Run(2);

        AInstanceAble& spark = *Stage::InUse(Stage::Spark).at(0);
        CHECK(Distance(spark.GetPosition(), test.position) < 0.01f);
        CHECK(Angle(spark.GetRotation(), Quaternion::Euler(0, test.yaw, 0)) < 0.2f);
        CHECK(IsNear(spark.GetScale(), Vector3::One * test.scale));

        actor.SetActived(false);
        actor.SetVisible(false);
        stage.Run(1);
        // A hidden actor's effect is moved far away but stays in use, also when its bind bits do
        // not make it follow. Setting the actor active again brings it back.
        CHECK(IsNear(spark.GetPosition(), {-10000, -10000, -10000}));
        actor.SetActived(true);
        stage.Run(2);
        CHECK(spark.GetPosition().y >= 0);
        // The model's hand and animation graph were changed above. Destroying it keeps it from
        // being reused by the next round.
        actor.GetObjectAble()->RealDestroy();
        actor.SetDestroy();
    }
}

TEST_CASE("graphic agent: an effect at an actor's feet lies on the ground, or is in the air with them") {
    Stage stage;
    stage.AddGraph(Casting(2, R"("bindBit": 0)") + "," + Casting(3, R"("bindBit": 0, "parent_slot": "Root")"));
    for (int cast : {2, 3})
        for (float height : {0.0f, 50.0f}) {
            CAPTURE(cast);
            CAPTURE(height);
            Actor& actor = stage.AddLoaded();
            // Gravity stays off for the actor at 50, which would otherwise fall before its effect
            // is placed.
            actor.EnableGravity(height == 0);
            actor.SetFinalPosition({0, height, 0});
            actor.StartActionByTag(Type::AttackGround, static_cast<uint32_t>(cast));
            stage.Run(6);
            REQUIRE(Stage::InUse(Stage::Spark).size() == 1);
            CHECK(Stage::InUse(Stage::Spark)[0]->GetPosition().y == doctest::Approx(height));
            actor.SetDestroy();
            while (!Stage::InUse(Stage::Spark).empty()) stage.Run(1);
        }
}

TEST_CASE("graphic agent: the instance of an instance event follows its slot, and ends with its state") {
    Stage stage;
    stage.AddGraph(R"({"id": 2, "tag": 2, "type": 31, "duration": 2, "action_event_core": {"Instances": [
        {"strFile": "Assets/Sword.prefab", "bAbs": false, "parent_slot": "Hand", "actionWithBit": 1}]}})");
    Actor& actor = stage.AddLoaded();
    Stage::AgentOf(actor).GetAnimationPlayable()->graph().updateMode = GraphUpdateMode::Manual;

    actor.StartActionByTag(Type::AttackGround, 2);
    stage.Run(8);
    actor.SetFinalPosition({20, 0, 0});
    stage.Run(2);
    // Compares with the slot after the move to x = 20, so an instance that was only placed once,
    // at the start, would fail.
    CHECK(IsNear(Stage::InUse(Stage::Sword).at(0)->GetPosition(), actor.FindBindSlot("Hand")->Position()));

    // 18 frames in all are 2.25 s, past the state's 2 s. Flag 1 then ends the instance at once.
    stage.Run(8);
    CHECK(Stage::InUse(Stage::Sword).empty());
}

TEST_CASE("graphic agent: slot particles follow their slot until their time, their id or their buff ends them") {
    Stage stage;
    stage.AddGraph("", R"("object_scale": 2)");
    Actor& actor = stage.AddLoaded(Stage::GraphModel, {10, 0, 0});
    GraphicActorAgent& agent = Stage::AgentOf(actor);
    int id = Attach(actor, "Hand");
    // The particle is asked for but not yet there, so the freeze has to reach it when it arrives.
    // Its age is therefore still 0 after 8 frames.
    actor.Freezed(true);
    stage.Run(8);
    auto* spark = Stage::InUse(Stage::Spark).at(0);
    CHECK(IsNear(spark->GetPosition(), actor.FindBindSlot("Hand")->Position() + Vector3{0, 0, 1}));
    CHECK(IsNear(spark->GetTransform().LossyScale(), Vector3::One * 2)); // the actor's
    CHECK(AgeOf(*spark) == 0);                                           // frozen before it arrived
    actor.Freezed(false);

    Attach(actor, "Hand", 1);
    agent.CreateBufferSlotParticle(9, "Hand", Stage::Spark, {}, {}, ESlotBindBit::All, 1, true);
    agent.StopParticle(Attach(actor, "Hand")); // stopped before it arrives
    // Three sparks are left: the first one, the one with a life of 1 s and the buff's. The fourth
    // was stopped while loading and must not turn up later.
    stage.Run(7);
    CHECK(Stage::InUse(Stage::Spark).size() == 3);
    // The eighth frame completes 1 s since the attach. The life counts from the request, not from
    // the arrival.
    stage.Run(1);
    CHECK(Stage::InUse(Stage::Spark).size() == 2);
    agent.StopParticle(id);
    CHECK(spark->IsRecyled());
    agent.StopBufferSlotParticles(9);
    CHECK(Stage::InUse(Stage::Spark).empty());

    // An unknown slot gives the id 0, yet the particle still appears, at the actor's position plus
    // the offset. ResetRuntime ends it.
    CHECK(Attach(actor, "no such slot") == 0);
    stage.Run(2);
    CHECK(IsNear(Stage::InUse(Stage::Spark).at(0)->GetPosition(), {10, 0, 1}));
    actor.ResetRuntime();
    CHECK(Stage::InUse(Stage::Spark).empty());
}

TEST_CASE("graphic agent: slot particles stand still in a pause") {
    Stage stage;
    stage.AddGraph();
    Attach(stage.AddLoaded(), "Hand");
    stage.Run(6);
    const AInstanceAble& spark = *Stage::InUse(Stage::Spark).at(0);
    stage.battle.Pause();
    // Two frames let the pause take hold before the age is read, so that only standing still is
    // measured.
    stage.Run(2);
    const double age = AgeOf(spark);
    stage.Run(5);
    CHECK(AgeOf(spark) == age);
    stage.battle.Resume();
    stage.Run(2);
    CHECK(AgeOf(spark) > age);
}

TEST_CASE("graphic agent: a change of model leaves a slot's particle in its place") {
    Stage stage;
    stage.AddGraph();
    Actor& actor = stage.AddLoaded();
    actor.GetActorParameter()->SetModelHeight(2);
    Attach(actor, "RootTop");
    stage.Run(8);
    const AInstanceAble& spark = *Stage::InUse(Stage::Spark).at(0);
    // With a model height of 2 the slot is at y = 1 here, and the offset adds 1 along z.
    CHECK(IsNear(spark.GetPosition(), {0, 1, 1}));

    FileSystemUtil::SpawnInstance(Stage::AnimatorModel, true)->OnCallback = {
        &actor, [&actor](InstanceOperiaon& request) { actor.SetObjectAble(request.GetAble()); }};
    stage.Run(8);
    // Makes sure that the new model has come. With the old one still in place, the next check
    // would pass without testing anything.
    REQUIRE(actor.GetObjectAble()->AssetFile() == Stage::AnimatorModel);
    CHECK(IsNear(spark.GetPosition(), {0, 1, 1}));
}

TEST_CASE("graphic agent: hit effects appear before the attacker, and on its side away from each target") {
    Stage stage;
    stage.AddGraph(R"({"id": 2, "tag": 2, "type": 31, "duration": 4, "frame": [{"frameID": 0, "duration": 4,
        "target_effect_hit": "Assets/Spark.prefab", "target_effect_hit_offset": [2, 1, 3]}]})",
        R"("frames": [{"total_volume": [{"max": [1, 1, 1], "flag": 2}]}])");
    Actor& actor = stage.AddLoaded();
    actor.SetDirectionImmediately({0, 0, 1});
    actor.StartActionByTag(Type::AttackGround, 2);
    stage.Run(1);
    ActorAttackData hit;
    // The target stands at a height of 7, but the effect for it is expected at y = 1, the offset's
    // height: only the horizontal direction to the target counts.
    hit.target_ptr = &stage.Add("", {0, 7, 5});
    Stage::AgentOf(actor).OnAttackActors({hit}, EVolumeType::Attack);
    Stage::AgentOf(actor).PlayOnHitEffect({}, EVolumeType::GrabAttack);
    stage.Run(8);

    std::vector<AInstanceAble*> sparks = Stage::InUse(Stage::Spark);
    REQUIRE(sparks.size() == 2);
    // The offset as it stands, since the actor is at the origin and faces +z. The other spark is
    // at z = -2, behind the attacker as seen from the target at z = 5.
    CHECK(IsNear(sparks[0]->GetPosition(), {2, 1, 3}));
    CHECK(IsNear(sparks[1]->GetPosition(), {0, 1, -2}));
}

TEST_CASE("graphic agent: an avatar brings its stance and action, hides in its states, and can be exchanged") {
    Stage stage;
    stage.AddGraph(R"({"id": 2, "tag": 2, "name": "draw", "type": 31, "duration": 4},
        {"id": 3, "tag": 3, "name": "swim", "type": 31, "duration": 4})",
        SwordAvatar);
    Actor& actor = stage.AddLoaded();
    ActorAgent& agent = *actor.GetActorAgent();
    const ActionStateGraph& graph = *actor.GetActionStateGraph();
    auto isArmed = [&] { return graph.GetCurrentStance() == graph.FindStance("armed"); };
    auto isInHand = [&](const AInstanceAble& able) {
        return IsNear(able.GetPosition(), actor.FindBindSlot("Hand")->Position());
    };
    // The reference stays in use after the sword is exchanged: a recycled instance still exists
    // and can be asked whether it is recycled.
    AInstanceAble& sword = *Stage::InUse(Stage::Sword).at(0);
    CHECK(isArmed());
    CHECK(isInHand(sword));

    actor.StartActionByName("swim");
    stage.Run(1);
    CHECK(sword.GetPosition().y < -8000);
    agent.EnableAvatar(0, false);
    CHECK(!isArmed());
    // Enabling the avatar plays its action, the state "draw" with tag 2. That cuts off "swim", the
    // state that hides the sword, so the sword is back in the hand a frame later.
    agent.EnableAvatar(0, true);
    stage.Run(1);
    CHECK(actor.GetCurrentActionState()->GetCore()->name == "draw");
    CHECK(isInHand(sword));

    // A copy, so the graph's own list keeps the sword. The copy also keeps the bind id 7, by which
    // the torch is destroyed below.
    SlotAvatar torch = graph.GetSlotAvatars()->at(0);
    torch.prefab = Stage::Spark;
    agent.UpdateSlotAvatar(0, torch);
    stage.Run(8);
    CHECK(sword.IsRecyled());
    CHECK(isInHand(*Stage::InUse(Stage::Spark).at(0)));

    agent.DestroyAvatarByBind(7);
    CHECK(!isArmed());
    CHECK(Stage::InUse(Stage::Spark).empty());
}

TEST_CASE("graphic agent: through random loading and deaths no instance is lost, or moved by another actor") {
    // Lanes lie 100 apart and the witness is 100 to the left of the first. An instance moved by
    // the wrong actor is thus off by far more than the 5 allowed below.
    constexpr int Lanes = 6, LaneWidth = 100;
    Stage stage;
    stage.AddGraph(Casting(2, R"("parent_slot": "Hand", "actionWithBit": 4)") + "," +
            Casting(4, R"("parent_slot": "Hand", "actionWithBit": 1)") + "," + Casting(5, R"("lifeTime": 0.5)"),
        SwordAvatar);
    // The fixed seed repeats the same series of numbers in each run, so a failure can be
    // reproduced.
    std::mt19937 random(7);
    // A Ref gives null once its actor is destroyed. The loop then fills the lane with a new actor.
    Ref<Actor> actors[Lanes];

    // A witness with a sword and one particle: both must stay in its hand whatever the others do.
    Actor& witness = stage.AddLoaded(Stage::GraphModel, {-LaneWidth, 0, 0});
    witness.StartActionByType(Type::Idle);
    stage.Run(20);
    // Clears sparks left from the start of the witness, so that the first one in use afterwards is
    // the particle attached next.
    for (AInstanceAble* spark : Stage::InUse(Stage::Spark)) spark->RecyleDestroy();
    Attach(witness, "Hand");
    stage.Run(8);
    const Ref<AInstanceAble> watched[] = {Stage::InUse(Stage::Spark).at(0), Stage::InUse(Stage::Sword).at(0)};

    for (int frame = 0; frame < 600; ++frame) {
        stage.game.files->SetCapability(1000, 1 + static_cast<int>(random() % 3), static_cast<int>(random() % 2));
        for (int lane = 0; lane < Lanes; ++lane) {
            Actor* actor = actors[lane].Get();
            if (!actor) {
                actors[lane] =
                    &stage.Add(random() % 2 ? Stage::GraphModel : Stage::AnimatorModel, {lane * LaneWidth, 0, 0});
                continue;
            }
            ActorAgent& agent = *actor->GetActorAgent();
            // 13 of the 40 values do something. In the other frames the actor is left alone, so
            // that loads, states and delayed stops can run on between the disturbances.
            switch (random() % 40) {
            case 0: actor->SetKilled(true); break;
            case 1: actor->SetDestroy(); break;
            case 2: actor->SetObjectAble(nullptr); break;
            case 3: actor->ResetRuntime(); break;
            case 4: agent.UpdateSotAvatars(); break;
            // Stops the particle right after asking for it, mostly while it is still loading, when
            // there is no instance yet to recycle.
            case 5: agent.StopParticle(Attach(*actor, "Hand")); break;
            case 6: Attach(*actor, "Hand", 1); break;
            case 7: Attach(*actor, "", 1); break;
            case 8: actor->Freezed(true, 0.5f); break;
            case 9:
                Stage::AgentOf(*actor).CreateBufferSlotParticle(1, "Hand", Stage::Spark, {}, {}, {}, 1, true);
                break;
            case 10:
            case 11:
            case 12: actor->StartActionByTag(Type::AttackGround, std::array{2, 4, 5}[random() % 3], 0, 1, true); break;
            }
        }
        stage.Run(1);

        for (const Ref<AInstanceAble>& able : watched) {
            REQUIRE(able);
            REQUIRE(!able->IsRecyled());
            // The witness stands at x = -100, so the sum is near 0 as long as the instance is in
            // its hand.
            REQUIRE(std::abs(able->GetPosition().x + LaneWidth) < 5);
        }
        for (const Ref<Actor>& actor : actors) // no sword has come along with a reused model
            if (actor && actor->GetObjectAble()) {
                auto carried = actor->GetObjectAble()->Owner().GetAllInChildren<AInstanceAble>(true);
                // Models are used again by later actors. A sword not taken off before would show
                // up here as a second one.
                REQUIRE(std::ranges::count(carried, Stage::Sword, &AInstanceAble::AssetFile) <= 1);
            }
        auto balance = InstancePools::Current()->GetBalance();
        // An instance that was made must be in use, idle or destroyed. One that drops out of the
        // books, or is entered twice, breaks the sum.
        REQUIRE(balance.made == balance.used + balance.idle + balance.destroyed);
    }

    stage.battle.world()->ClearWorld();
    // Lets loads still under way arrive and be given back before the final count.
    stage.Run(20);
    // Proves that the random part did make many instances. With hardly any, the zero below would
    // mean little.
    CHECK(InstancePools::Current()->GetBalance().made > 30);
    CHECK(InstancePools::Current()->GetBalance().used == 0);
}
