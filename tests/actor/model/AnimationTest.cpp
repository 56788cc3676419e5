/*
 * Checks that what a model shows agrees with the state that its actor is in, through changes of
 * speed, state, model and avatar and through all kinds of standstill. Stage::Hand reads the pose:
 * x is the number of the clip, blended by weight, and y is the time within it, so clip Two after
 * half a second is {2, 0.5, 0}. A frame lasts 0.125 s. Models load over several frames, and
 * AddLoaded, unlike Add, gives an actor that already has its model. Many tests run for both kinds
 * of model, one driven by a graph and one by an animator.
 */
#include "Allocations.h"
#include "engine/animation/Animator.h"
#include "Stage.h"

using namespace morvane;
using doctest::Approx;

namespace {

// A state of 4 seconds that blends in within a frame.
std::string Action(int id, const std::string& name, const std::string& animation, const std::string& more = "") {
    return R"({"id": )" + ToJson(id) + R"(, "tag": )" + ToJson(id) + R"(, "name": ")" + name +
        R"(", "type": 31, "attack_speed": false, "duration": 4, "blend_animation_time": 0.01, "animations": [{"animation": ")" +
        animation + R"(", "duration": 4)" + more + "}]}";
}

}

TEST_CASE("graphic agent: the pose follows the state's time through speed, hit-stop and freeze") {
    struct Case {
        const char *model, *state;
        float clip, tolerance; // an animator runs by itself, and gains a frame at the end of a hit-stop
    };
    Stage stage;
    stage.AddGraph(
        Action(2, "two", "Two") + "," + Action(3, "three", "Three", R"(, "multiParameter": )" + ToJson(Key("Pace"))));

    for (Case test : {Case{Stage::GraphModel, "two", 2, 0.0001f}, {Stage::AnimatorModel, "two", 2, 0.3f},
             {Stage::AnimatorModel, "three", 3, 0.3f}}) {
        CAPTURE(std::string(test.model) + " " + test.state);
        Actor& actor = stage.AddLoaded(test.model);
        actor.StartActionByName(test.state, 0, 2);
        ActionState& state = *actor.GetCurrentActionState();
        stage.Run(2);

        // Runs the frames and checks three things: the right clip shows, its time is close to the
        // state's, and it advanced by the given seconds. The last check is the strict one for an
        // animator, whose tolerance against the state is wide.
        auto follows = [&](int frames, float seconds) {
            float start = Stage::Hand(actor).y;
            stage.Run(frames);
            CHECK(Stage::Hand(actor).x == test.clip);
            CHECK(std::abs(Stage::Hand(actor).y - state.GetRunningTime().ToFloat()) < test.tolerance);
            CHECK(Stage::Hand(actor).y - start == Approx(seconds).epsilon(0.001));
        };
        // Two frames at double speed: 2 × 0.125 × 2 = 0.5.
        follows(2, 0.5f);
        // Half a second is four frames. Three of them are checked, and the fourth is run apart,
        // because an animator may already move in it.
        state.Stuck(0.5f, 1);
        follows(3, 0);
        stage.Run(1);
        follows(2, 0.5f);
        actor.Freezed(true);
        follows(10, 0);
        actor.Freezed(false);
        state.SetSpeed(0.5f);
        // Four frames at half speed: 4 × 0.125 × 0.5 = 0.25.
        follows(4, 0.25f);

        // Another state cuts a hit-stop short.
        state.Stuck(3, 1);
        actor.StartActionByType(Type::Idle);
        stage.Run(5);
        float before = Stage::Hand(actor).y;
        stage.Run(2);
        CHECK(Stage::Hand(actor).y - before == Approx(0.25));
        actor.SetDestroy();
    }
}

TEST_CASE("graphic agent: a state plays on when the one before it, which had the same clip, ends") {
    Stage stage;
    stage.AddGraph(Action(2, "first", "Two") + "," + Action(3, "second", "Two") + "," + Action(4, "silent", ""));
    Actor& actor = stage.AddLoaded();
    actor.StartActionByName("first");
    stage.Run(8);
    actor.StartActionByName("second");
    stage.Run(1);
    // The clip starts again with the new state, at one frame, and does not go on from the 1 s that
    // the first state had reached. Nor does the end of the first state stop it.
    CHECK(Stage::Hand(actor) == Vector3{2, 0.125f, 0});

    actor.StartActionByName("silent"); // the idle state's clip stands in
    stage.Run(2);
    CHECK(Stage::Hand(actor) == Vector3{1, 0.25f, 0});
    // Once the states have settled, playing on must not allocate.
    CHECK(CountAllocations([&] { stage.Run(5); }) == 0);
}

TEST_CASE("graphic agent: when an override state ends, the main state's pose shows again, also on avatars") {
    Stage stage;
    // The two override states take different ways: wave replaces the pose on the base layer, aim
    // plays on layer 1 above it. Both last 0.5 s, which is four frames.
    stage.AddGraph(R"({"id": 2, "name": "wave", "type": 15, "bOverride": true, "duration": 0.5,
            "animations": [{"animation": "Two", "duration": 0.5}]},
        {"id": 3, "name": "aim", "type": 15, "tag": 1, "bOverride": true, "duration": 0.5,
            "animations": [{"animation": "Aim", "layer": 1, "duration": 0.5}]})",
        R"("slotAvatars": [{"prefab": "Assets/Sword.prefab", "parent_slot": "Hand", "scale": 1, "visible": true,
            "avatar_on_play_actionType": 255, "avatar_off_play_actionType": 255}])");
    for (const char* model : {Stage::GraphModel, Stage::AnimatorModel})
        for (const char* state : {"wave", "aim"}) {
            CAPTURE(std::string(model));
            CAPTURE(std::string(state));
            Actor& actor = stage.AddLoaded(model);
            AInstanceAble& sword = *Stage::InUse(Stage::Sword).at(0);
            actor.StartActionByName(state);
            stage.Run(2);
            // The avatar plays the actor's state too, so its own hand must leave clip One.
            CHECK(Stage::Hand(sword).x > 1);

            stage.Run(20);
            CHECK(Stage::Hand(actor).x == 1);
            CHECK(Stage::Hand(sword).x == 1);
            const float before = Stage::Hand(actor).y;
            stage.Run(1);
            // The idle clip repeats after 4 s, so its time may fall back between the readings:
            // from 3.9375 to 0.0625 is -3.875, and adding 4 gives the step of 0.125.
            CHECK(std::fmod(Stage::Hand(actor).y - before + 4, 4.0f) == Approx(Stage::Step));
            actor.SetDestroy();
            // The sword must be back in its pool before the next turn, which takes the first one
            // in use.
            stage.Run(1);
        }
}

TEST_CASE("graphic agent: a blend tree weighs its animations by the action value") {
    Stage stage;
    // The externParam of each animation is its place on the scale of the value, in hundredths: One
    // at 0, Two at 50, Three at 100.
    stage.AddGraph(R"({"id": 2, "name": "run", "type": 1, "duration": 4, "seqType": 3, "actionParameter": "Lean",
        "blend_animation_time": 0.01, "animations": [{"animation": "One", "duration": 4},
            {"animation": "Two", "duration": 4, "externParam": 50}, {"animation": "Three", "duration": 4, "externParam": 100}]})");
    Actor& actor = stage.Add();
    actor.SetActionValue("Lean", 0.25f); // before the model has loaded
    stage.Run(10);
    actor.StartActionByType(Type::Run);
    stage.Run(2);
    // 25 lies halfway between 0 and 50, so One and Two weigh the same.
    CHECK(Stage::Hand(actor).x == Approx(1.5));

    actor.SetActionValue("Lean", 0.875f);
    stage.Run(2);
    // 0.875 counts as 87, which is 37 of the 50 hundredths from Two to Three: 2 + 0.74.
    CHECK(Stage::Hand(actor).x == Approx(2.74)); // the value counts in whole hundredths
    // All clips of the tree share the state's time, four frames by now, whatever their weights.
    CHECK(Stage::Hand(actor).y == Approx(0.5));
}

TEST_CASE("graphic agent: a blend tree weighs clips that load late, and ends the clip that stood in before it") {
    Stage stage;
    stage.AddGraph(Action(3, "silent", "") + R"(, {"id": 2, "name": "run", "type": 1, "duration": 4, "seqType": 3,
        "actionParameter": "Lean", "blend_animation_time": 0.01, "animations": [{"animation": "Two", "duration": 4},
            {"animation": "Four", "duration": 4, "externParam": 50}, {"animation": "Five", "duration": 4, "externParam": 100}]})");
    Actor& actor = stage.AddLoaded();
    actor.SetActionValue("Lean", 0.875f);
    // This state has no clip of its own, so the idle clip stands in and is still playing when run
    // begins.
    actor.StartActionByName("silent");
    stage.Run(2);

    actor.StartActionByType(Type::Run);
    stage.Run(20);
    // The same weights as for 87 in the test above, but between Four and Five. A clip One that
    // still had some weight would pull the value down.
    CHECK(Stage::Hand(actor).x == Approx(4.74));
}

TEST_CASE("graphic agent: a clip that loads late joins its state at the state's time") {
    Stage stage;
    stage.AddGraph(Action(2, "late", "Four"));
    Actor& actor = stage.AddLoaded();
    actor.StartActionByName("late");
    stage.Run(12);
    // Twelve frames are 1.5 s, counted from the start of the state and not from the moment when
    // the clip had loaded.
    CHECK(Stage::Hand(actor) == Vector3{4, 1.5f, 0});
}

TEST_CASE("graphic agent: the state can take its time from the animation") {
    Stage stage;
    stage.AddGraph(Action(2, "two", "Two"));
    for (const char* model : {Stage::GraphModel, Stage::AnimatorModel}) {
        CAPTURE(std::string(model));
        Actor& actor = stage.AddLoaded(model);
        GraphicActorAgent& agent = Stage::AgentOf(actor);
        agent.SetSyncLogicToAnimTime(false);
        actor.StartActionByName("two");
        stage.Run(2);
        agent.SetSyncAnimToLogicTime(true);
        // At triple speed the animation leaves the state's own time behind, so the two can be told
        // apart.
        agent.SyncControllerSpeed(3);
        stage.Run(3);

        float shown = Stage::Hand(actor).y;
        // Five frames at normal speed would show only 0.625.
        CHECK(shown == Approx(1.25));
        if (model == Stage::AnimatorModel)
            CHECK(agent.GetActionPlayTime(actor.GetCurrentActionState()).ToFloat() == Approx(shown).epsilon(0.001));
        stage.Run(1);
        // The state takes over the time that was shown one frame earlier.
        CHECK(actor.GetCurrentActionState()->GetDelta().ToFloat() == Approx(shown).epsilon(0.001));
    }
}

TEST_CASE("graphic agent: a reused model starts at rest, and obeys only its new actor") {
    Stage stage;
    stage.AddGraph(Action(2, "two", "Two"));
    for (const char* model : {Stage::GraphModel, Stage::AnimatorModel}) {
        CAPTURE(std::string(model));
        Actor& first = stage.AddLoaded(model);
        first.StartActionByName("two");
        stage.Run(4);
        // The model goes back to its pool while frozen, and the actor is released only afterwards.
        // Neither may reach the next user of the model.
        first.Freezed(true);
        AInstanceAble* instance = first.GetObjectAble();
        instance->RecyleDestroy();
        first.Freezed(false);

        // Added without waiting, so that the pose can be read in the very frame in which loading
        // completes.
        Actor& second = stage.Add(model);
        while (!second.IsLoadComplete()) stage.Run(1);
        // The test means something only if the pool hands out the same instance again.
        REQUIRE(second.GetObjectAble() == instance);
        CHECK(Stage::Hand(second) == Vector3());

        // The first actor has no model any more; neither its new state nor its end may touch the
        // instance.
        first.StartActionByName("two", 0, 1, true);
        first.SetDestroy();
        stage.Run(9);
        CHECK(Stage::Hand(second).x == 1);
        // Nine frames are 1.125 s, so the second actor's idle clip must have run freely.
        CHECK(Stage::Hand(second).y >= 1);
    }
}

TEST_CASE("graphic agent: after a change of model, the new one follows the state's time") {
    Stage stage;
    stage.AddGraph();
    Actor& actor = stage.AddLoaded();
    const AInstanceAble* old = actor.GetObjectAble();
    // Loads a second model by hand and gives it to the actor, which already has one.
    FileSystemUtil::SpawnInstance(Stage::GraphModel, true)->OnCallback = {
        &actor, [&actor](InstanceOperiaon& request) { actor.SetObjectAble(request.GetAble()); }};
    stage.Run(4);
    REQUIRE(actor.GetObjectAble() != old);

    ActionState& state = *actor.GetCurrentActionState();
    // At half speed, a model that ran by itself would soon be ahead of the state.
    state.SetSpeed(0.5f);
    stage.Run(8);
    CHECK(Stage::Hand(actor).y == Approx(state.GetRunningTime().ToFloat()));
}

TEST_CASE("graphic agent: slot matrices keep right angles and the asked scale for all bind bits") {
    Stage stage;
    stage.AddGraph("", R"("object_scale": 2)");
    Actor& actor = stage.AddLoaded(Stage::GraphModel, {5, 0, 0});
    actor.SetDirectionImmediately({1, 0, 1});
    stage.Run(1);
    Transform& hand = *actor.FindBindSlot("Hand");
    hand.SetLocalEulerAngles({30, 90, 10});
    hand.SetLocalScale({3, 3, 3});

    for (int bits = 0; bits < 8; ++bits) {
        CAPTURE(bits);
        // Bit 1 takes the slot's position, 2 its rotation and 4 its scale. What is not taken comes
        // from the actor: its place, its turn of 45° towards {1, 0, 1}, and its scale of 2.
        const bool takesPosition = bits & 1, takesRotation = bits & 2, takesScale = bits & 4;
        FMatrix4x4 matrix = actor.GetEventBindSlot("Hand", bits);
        Vector3 origin(matrix.MultiplyPoint({}));
        CHECK(Distance(origin, takesPosition ? hand.Position() : Vector3{5, 0, 0}) < 0.001f);

        // The slot's scale is its world scale along with its rotation, and its local scale otherwise.
        float scale = !takesScale ? 2 : takesRotation ? 6 : 3;
        Quaternion rotation = takesRotation ? hand.Rotation() : Quaternion::Euler(0, 45, 0);
        // Each axis, taken from the origin, must come out turned and with the asked length.
        // Checked for all three, this rules out any skew.
        for (const Vector3& axis : {Vector3::Right, Vector3::Up, Vector3::Forward})
            CHECK(Distance(Vector3(matrix.MultiplyPoint(axis)) - origin, rotation * axis * scale) < 0.01f);
    }
}

TEST_CASE("graphic agent: figures and the avatars that they carry stand still in a pause, a freeze and a hit-stop") {
    Stage stage;
    stage.AddGraph(Action(2, "two", "Two"),
        R"("slotAvatars": [{"prefab": "Assets/Sword.prefab", "parent_slot": "Hand", "scale": 1, "visible": true,
            "avatar_on_play_actionType": 255, "avatar_off_play_actionType": 255}])");
    enum Stop { Pause, Lock, Freeze, HitStop, Count };

    // In the third pair the actor changes from a graph model to an animator, so the avatar is
    // tested on a model that was not the first.
    for (auto [first, model] : {std::pair(Stage::GraphModel, Stage::GraphModel),
             {Stage::AnimatorModel, Stage::AnimatorModel}, {Stage::GraphModel, Stage::AnimatorModel}}) {
        CAPTURE(std::string(first) + " " + model);
        Actor& actor = stage.AddLoaded(first);
        if (first != model)
            FileSystemUtil::SpawnInstance(model, true)->OnCallback = {
                &actor, [&actor](InstanceOperiaon& request) { actor.SetObjectAble(request.GetAble()); }};
        stage.Run(5);
        actor.StartActionByName("two", 0, 2);
        stage.Run(2);
        // Kept beyond the actor's end, to look at the instance after it has gone back to the pool.
        Ref<AInstanceAble> sword = Stage::InUse(Stage::Sword).at(0);

        for (int stop = Pause; stop < Count; ++stop) {
            CAPTURE(stop);
            if (stop == Pause) stage.battle.Pause();
            if (stop == Lock) stage.battle.LogicLock(true);
            if (stop == Freeze) actor.Freezed(true);
            if (stop == HitStop) actor.GetCurrentActionState()->Stuck(0.5f, 1);
            // One frame for the stop to take hold before the poses are read.
            stage.Run(1);
            const float hand = Stage::Hand(actor).y, blade = Stage::Hand(*sword).y;
            stage.Run(2);
            CHECK(Stage::Hand(actor).y == hand);
            CHECK(Stage::Hand(*sword).y == blade);
            if (stop == Pause) stage.battle.Resume();
            if (stop == Lock) stage.battle.LogicLock(false);
            if (stop == Freeze) actor.Freezed(false);
            // The hit-stop of four frames is not ended by hand: with one frame before it, two
            // checked and these two, it runs out by itself.
            stage.Run(2);
            CHECK(Stage::Hand(*sword).y > blade);
        }
        actor.SetDestroy();
        stage.Run(1);
        REQUIRE(sword->IsRecyled());
        // A stop must not leave its mark on the pooled instance, or the next user would start at
        // the wrong speed.
        CHECK(sword->GetComponent<Animator>()->speed == 1);
    }
}

TEST_CASE("graphic agent: an avatar that loads late joins the running state") {
    Stage stage;
    stage.AddGraph(Action(2, "two", "Two"));
    Actor& actor = stage.AddLoaded();
    actor.StartActionByName("two", 0, 2);
    stage.Run(4);
    SlotAvatar sword;
    sword.prefab = Stage::Sword;
    sword.parent_slot = "Hand";
    sword.visible = true;
    // Made while the state is already playing, so the sword has to catch up once it has loaded.
    actor.GetActorAgent()->CreateSlotAvatar(sword, -1);
    stage.Run(6);

    const Vector3 blade = Stage::Hand(*Stage::InUse(Stage::Sword).at(0));
    CHECK(blade.x == 2);
    // At double speed this allows the avatar to be one frame off.
    CHECK(std::abs(blade.y - Stage::Hand(actor).y) <= 2 * Stage::Step);
}

TEST_CASE("graphic agent: a blend stands still in a pause") {
    Stage stage;
    // The blend of 1 s takes eight frames, so after two of them the hand is still between clip One
    // and clip Two.
    stage.AddGraph(R"({"id": 2, "name": "two", "type": 31, "attack_speed": false, "duration": 4,
        "blend_animation_time": 1, "animations": [{"animation": "Two", "duration": 4}]})");
    for (const char* model : {Stage::GraphModel, Stage::AnimatorModel})
        for (bool isTimeStopped : {false, true}) {
            CAPTURE(std::string(model));
            CAPTURE(isTimeStopped);
            Actor& actor = stage.AddLoaded(model);
            actor.StartActionByName("two");
            stage.Run(2);
            // A time scale of 0 and a pause are separate ways to stop, and the blend must obey
            // both.
            if (isTimeStopped) stage.battle.TimeScaleFactor(0);
            else stage.battle.Pause();
            stage.Run(2);
            const Vector3 hand = Stage::Hand(actor);
            stage.Run(5);
            CHECK(Stage::Hand(actor) == hand);

            if (isTimeStopped) stage.battle.TimeScaleFactor(1);
            else stage.battle.Resume();
            stage.Run(3);
            // The blend goes on towards clip Two from where it stood.
            CHECK(Stage::Hand(actor).x > hand.x);
        }
}

TEST_CASE("graphic agent: a model that appears in a pause shows its state's pose") {
    Stage stage;
    stage.AddGraph();
    Actor& actor = stage.AddLoaded();
    const AInstanceAble* old = actor.GetObjectAble();
    stage.battle.Pause();
    FileSystemUtil::SpawnInstance(Stage::GraphModel, true)->OnCallback = {
        &actor, [&actor](InstanceOperiaon& request) { actor.SetObjectAble(request.GetAble()); }};
    stage.Run(4);
    REQUIRE(actor.GetObjectAble() != old);
    // No time passes in the pause, yet the new model must take the pose of the idle clip; at rest
    // its hand would be at 0.
    CHECK(Stage::Hand(actor).x == 1);
}

TEST_CASE("graphic agent: an animator that follows the state's time stands still in a pause and a freeze") {
    Stage stage;
    stage.AddGraph();
    Actor& actor = stage.AddLoaded(Stage::AnimatorModel);
    // Here the state's time drives the animator, so a stop of the state has to reach it as well.
    Stage::AgentOf(actor).SetSyncLogicToAnimTime(true);
    for (bool isFreeze : {false, true}) {
        CAPTURE(isFreeze);
        if (isFreeze) actor.Freezed(true);
        else stage.battle.Pause();
        stage.Run(1);
        const float before = Stage::Hand(actor).y;
        stage.Run(5);
        CHECK(Stage::Hand(actor).y == before);

        if (isFreeze) actor.Freezed(false);
        else stage.battle.Resume();
        stage.Run(3);
        // It must also move again afterwards, so that a model which had simply stopped for good
        // does not pass.
        CHECK(Stage::Hand(actor).y != before);
    }
}
