/*
 * Checks effects that move: rotation, floating text, flights to the UI, Bezier position tweens,
 * clip players and named actions. A case writes its prefab as JSON or places a component directly,
 * starts it, runs frames through the fixture and then compares transforms, visibility and counted
 * callbacks. The expected numbers rest on a frame of an eighth of a second, so a motion of one
 * second takes eight frames and is halfway after four. Child references in the JSON are paths from
 * the prefab's root, fx. Spawned instances are pooled, so several cases also check what is left
 * once an instance has ended or has a new user.
 */
#include "agenttree/AgentTreeData.h"
#include "agenttree/AgentTreeManager.h"
#include "engine/base/Json.h"
#include "render/effects/EffectStage.h"
#include "render/effects/motion/ClipPlayers.h"
#include "render/effects/motion/PositionTween.h"
#include "render/effects/motion/TweenEffecters.h"
#include "ui/UIKits.h"
#include "ui/widgets/image/ImageEx.h"

using namespace morvane;

REGISTER(EffectGame)

TEST_CASE_FIXTURE(EffectStage, "rotation effecter: played in the spawn callback, it turns and finishes once") {
    SceneObject& prefab = Prefab(R"({"type": "RotationTweenEffecter", "fDuration": 1, "EndRotation": [0, 90, 0]})");
    int finishes = 0;
    for (int use = 1; use <= 2; ++use) {
        auto& effect = Spawn<TweenEffecter>(prefab, [&](TweenEffecter& spawned) {
            spawned.Play({1, 0, 0});
            // The callback is set only after Play, so the finish must go to whatever is set when
            // the tween ends, not to what was there at its start.
            spawned.OnTweenFinishCB = {this, [&](const UserData&) { ++finishes; }};
        });
        Run(4);
        CHECK(IsClose(effect.GetEulerAngle(), {0, 45, 0}));
        // FramesToEnd runs the frames itself. At 45 of 90 degrees 4 of the 8 frames are gone, so 4
        // remain.
        CHECK(FramesToEnd(effect) == 4);
        // These frames lie past the end and would reveal a second finish. The counter is shared by
        // both uses, so it has to be 1 and then 2.
        Run(10);
        CHECK(finishes == use);
    }
}

TEST_CASE_FIXTURE(
    EffectStage, "floating text: it starts at zero scale, fades by its curve, and is reused as authored") {
    SceneObject& prefab = Prefab(R"({"type": "BloodTweenEffecter", "fDuration": 1, "pTex": "fx/text",
        "alpha": {"keys": [[0, 1, -1, -1], [1, 0, -1, -1]]}})",
        R"({"name": "text", "components": [{"type": "UIText", "text": "0"}]})");
    auto& number = Spawn<BloodTweenEffecter>(prefab);
    number.SetText("120");
    number.SetColor(Color::Red);
    number.Play({});
    CHECK(number.GetScale() == Vector3::Zero);

    Run(2);
    CHECK(number.GetScale() == Vector3::One);
    // The alpha curve is a straight line from 1 to 0, so two frames, 0.25 s, leave 0.75 and do not
    // touch the red set above.
    CHECK(number.pTex->GetColor() == Color{1, 0, 0, 0.75f});
    CHECK(FramesToEnd(number) == 6);
    // The effect has ended by now and shows its authored state again. Otherwise the next user
    // would begin with this one's number, colour and fade.
    CHECK(number.pTex->GetText() == "0");
    CHECK(number.pTex->GetColor() == Color::White);
}

TEST_CASE_FIXTURE(EffectStage, "floating text: its image shows only with a path, and is reused as authored") {
    auto& number = Spawn<BloodTweenEffecter>(Prefab(R"({"type": "BloodTweenEffecter", "pImg": "fx/icon"})",
        R"({"name": "icon", "active": false, "components": [{"type": "ImageEx"}]})"));
    const auto& icon = *As<ImageEx>(number.pImg);
    // The icon is inactive in the prefab, so setting the path is what has to show it. Its sprite
    // is named after the file, without folder and extension.
    number.SetImg("Assets/Crowd/Villager.png");
    Run(10);
    CHECK(icon.Owner().IsActiveSelf());
    REQUIRE(icon.GetSprite());
    CHECK(icon.GetSprite()->Name() == "Villager");

    // The instance is kept for reuse, so the references can still be read after Destroy and show
    // what the next user will get.
    number.Destroy();
    CHECK(!icon.Owner().IsActiveSelf());
    CHECK(icon.GetSpritePath() == "");
}

TEST_CASE_FIXTURE(EffectStage, "rotation effecter: started beyond its duration, it stops on the end rotation") {
    auto& effect = Spawn<TweenEffecter>(Prefab(
        R"({"type": "RotationTweenEffecter", "fDuration": 1, "EndRotation": [0, 90, 0], "bAutoDestroy": false})"));
    // The start time of 3 s is already past the duration of 1 s. One frame must stop the tween at
    // 90 degrees and not carry it on in proportion to 270. With bAutoDestroy off, the instance
    // keeps that rotation for the check.
    effect.Play({}, false, 3);
    Run(1);
    CHECK(!effect.IsPlaying());
    CHECK(IsClose(effect.GetEulerAngle(), {0, 90, 0}));
}

TEST_CASE_FIXTURE(EffectStage, "flight to the UI: agent trees are notified of its arrival once") {
    struct Listener : Tracked, AT::AgentTreeDoActionCallback {
        int calls = 0;
        // Counts and answers in one expression, so the result is true from the first call on.
        bool OnAction(AT::AgentTreeTask*, AT::ActionNode*, int) override { return ++calls > 0; }
    } listener;
    DataAsset* asset = nullptr;
    REQUIRE(ReadDataAsset(R"({"type": "AgentTreeData", "Data": {"bEnable": true,
        "vNodes": [{"GUID": 1, "actionType": 9101}], "Tasks": [{"type": 3,
        "EnterNode": {"EnterType": 5000, "CustomName": "OnGoldElementFlyFinish", "ActionGUID": 1}}]}})",
                asset) == "");
    auto& trees = AT::AgentTreeManager::getInstance();
    // The manager holds a pointer to an object on this test's stack, so the listener has to be
    // unregistered before the test returns.
    trees.Register(&listener);
    AT::AgentTree* tree = trees.LoadAT(As<AT::AAgentTreeData>(&Keep(*asset)));

    battle.AddCamera();
    battle.AddScreens();
    Spawn<TweenEffecter>(Prefab(R"({"type": "WorldUITweenEffecter", "fDuration": 1})")).Play({}, {});
    // The flight needs 8 frames; the other 12 would show a second notification.
    Run(20);
    CHECK(listener.calls == 1);
    trees.UnloadAT(tree);
    trees.UnRegister(&listener);
}

TEST_CASE_FIXTURE(EffectStage, "flight to the UI: it waits for a UI, and ends exactly under a point that moves") {
    const Camera& camera = *battle.AddCamera().GetCamera();
    auto& coin =
        Spawn<TweenEffecter>(Prefab(R"({"type": "WorldUITweenEffecter", "fDuration": 0.9, "bAutoDestroy": false})"));
    int finishes = 0;
    coin.OnTweenFinishCB = {this, [&](const UserData&) { ++finishes; }};
    coin.Play({}, {});
    // Twenty frames are 2.5 s, far more than the 0.9 s of the flight, but without screens it may
    // not finish.
    Run(20);
    CHECK(coin.IsPlaying());

    battle.AddScreens();
    Run(4);
    Vector3 purse;
    REQUIRE(UIKits::ScreenPosToUIPos({100, 50, 0}, false, purse));
    coin.SetRuntimeEndPos(purse, false);
    const Vector3 paused = coin.GetPosition();
    // The end has just been moved in the middle of the flight. A step of zero time must leave the
    // coin where it is, so a new end may not cause a jump.
    coin.ForceUpdate(0);
    CHECK(coin.GetPosition() == paused);
    Run(20);
    CHECK(finishes == 1);
    // A duration of 0.9 s is 7.2 frames, so the end falls inside a frame and the last step has to
    // stop on the end point. The coin moves in the world while purse is a UI position, so the two
    // are compared on the screen, with the coin at depth 20.
    CHECK(Distance(camera.WorldToScreen(coin.GetPosition()), Vector3{100, 50, 20}) < 0.1f);
}

TEST_CASE_FIXTURE(EffectStage, "position tween: it follows the Bezier form and completes once") {
    auto& tween = stage::Place<PositionTween>();
    int completions = 0;
    tween.OnCompleteAction = {this, [&] { ++completions; }};
    tween.isLoop = false;
    tween.StartTan = {0, 4, 0};
    tween.EndTan = {0, 0, 2};
    // A constant curve of 2 doubles the speed, so the 2 s passed to Play are over after 8 frames
    // instead of 16.
    tween.SpeedCurve = AnimationCurve{{0, 2}};
    tween.Play(Vector3{}, {8, 0, 0}, 2);
    CHECK(PositionTweenController::IsPlaying(tween.GetID()));

    for (int frame = 1; frame <= 12; ++frame) {
        Run(1);
        // The tangents are offsets from their ends, which makes {0, 4, 0} and {8, 0, 2} the inner
        // control points; the start is zero, so its term is left out. Frame 4 has t = 0.5 and
        // gives {4, 1.5, 0.75}. From frame 8 on t stays 1 and the tween has to rest.
        const float t = std::min(frame, 8) / 8.0f, u = 1 - t;
        const Vector3 expected =
            Vector3{0, 4, 0} * (3 * u * u * t) + Vector3{8, 0, 2} * (3 * u * t * t) + Vector3{8, 0, 0} * (t * t * t);
        CHECK(IsClose(tween.GetTransform().Position(), expected));
        // The comparison counts as 0 before frame 8 and as 1 afterwards, so a second completion in
        // frames 9 to 12 would fail too.
        CHECK(completions == (frame >= 8));
    }
    CHECK(PositionTweenController::Find(tween.GetID()) == &tween);

    // Without a UI framework the conversion fails in every frame.
    tween.IfTransformConvertUI = true;
    tween.Play(nullptr, &Scenes::Active().Add("target").GetTransform(), 0);
    Run(3);
    // One completion is left from the first flight, and the three frames with a duration of 0 add
    // three more.
    CHECK(completions == 4);

    tween.Destroy();
    CHECK(!PositionTweenController::Find(tween.GetID()));
}

TEST_CASE_FIXTURE(EffectStage, "position tween: ping-pong turns once, also when a frame ends exactly on the end") {
    auto& tween = stage::Place<PositionTween>();
    tween.isPingPong = true;
    // With these tangents the control points lie at 0, 1, 2 and 3, so x = 3t is an even motion.
    // Frame 9 is one step back from the end, at 3 * 7/8 = 2.625, and frame 16 is at the start
    // again.
    tween.StartTan = {1, 0, 0};
    tween.EndTan = {-1, 0, 0};
    tween.Play(Vector3{}, {3, 0, 0}, 1);
    Run(8);
    CHECK(IsClose(tween.GetTransform().Position(), {3, 0, 0}));
    Run(1);
    CHECK(tween.GetTransform().Position().x > 2.5f);
    Run(7);
    CHECK(IsClose(tween.GetTransform().Position(), {}));
}

TEST_CASE_FIXTURE(EffectStage, "position tween: it recycles its instance, but never one that has a new user") {
    SceneObject& prefab = Prefab(R"({"type": "PositionTween", "isLoop": false, "bAutoDestroy": true})");
    auto& able = Spawn<AInstanceAble>(prefab);
    auto& own = *able.GetComponent<PositionTween>();
    own.parentAble(&able);
    own.Play(Vector3{}, Vector3::One, 1);
    CHECK(FramesToEnd(able) == 8);

    // The first tween sits on the pooled instance itself. The second sits on a separate clone, so
    // recycling the instance does not take that tween's object with it.
    for (PositionTween* tween : {&own, prefab.Clone().Get<PositionTween>()}) {
        REQUIRE(&Spawn<AInstanceAble>(prefab) == &able);
        tween->parentAble(&able);
        tween->Play(Vector3{}, Vector3::One, 1);
        able.Destroy();
        REQUIRE(&Spawn<AInstanceAble>(prefab) == &able);
        // The instance was recycled in mid-flight and the pool gave the same one to a new user.
        // The result -1 means that no end was seen: the old flight may not recycle it again.
        CHECK(FramesToEnd(able) == -1);
        able.Destroy();
    }
}

TEST_CASE_FIXTURE(EffectStage, "position tween: its completion may hand the instance to its next flight") {
    SceneObject& prefab = Prefab(R"({"type": "PositionTween", "isLoop": false, "bAutoDestroy": true})");
    auto& able = Spawn<AInstanceAble>(prefab);
    auto& tween = *able.GetComponent<PositionTween>();
    tween.parentAble(&able);
    tween.OnCompleteAction = {this, [&] {
                                  able.Destroy();
                                  // Refresh completes the request within the call, so the instance
                                  // already belongs to its next user when the completion returns.
                                  // The tween must notice this and leave out its own recycling.
                                  FileSystemUtil::SpawnInstance(&prefab, true)->Refresh();
                                  REQUIRE(!able.IsRecyled());
                              }};
    tween.Play(Vector3{}, Vector3::One, 1);
    CHECK(FramesToEnd(able) == -1);
}

TEST_CASE_FIXTURE(EffectStage, "position tween: with UI conversion it ends over its target") {
    const Camera& camera = *battle.AddCamera().GetCamera();
    battle.AddScreens();
    Run(4);
    Transform& target = Scenes::Active().Add("target").GetTransform();
    // The target is a point in the world, 20 in front of the camera, while the tween must end at
    // the UI position of the same pixel.
    target.SetPosition(camera.ScreenToWorld({100, 50, 20}));

    auto& tween = stage::Place<PositionTween>();
    tween.isLocalPos = false;
    tween.IfTransformConvertUI = true;
    tween.Play(nullptr, &target, 1);
    Run(8);
    Vector3 expected;
    REQUIRE(UIKits::ScreenPosToUIPos({100, 50, 0}, false, expected));
    CHECK(Distance(tween.GetTransform().Position(), expected) < 0.01f);
}

TEST_CASE_FIXTURE(EffectStage, "clip players: one loops at its speed, the other restarts when it is enabled") {
    const std::string bone = R"({"name": "bone"})";
    SceneObject& looping = Prefab(R"({"type": "AnimactionPlayer", "speed": 2, "autoPlay": true})", bone).Clone();
    looping.Get<AnimactionPlayer>()->clip = &SlidingClip(true);
    SceneObject& once = Prefab(R"({"type": "AnimationPlayer"})", bone).Clone();
    once.Get<AnimationPlayer>()->Clip = &SlidingClip();

    Run(13);
    // The clip slides the bone by 1 a frame up to 8. At speed 2 the 13 frames make 26, which is 2
    // after three full loops; the other player stops at 8.
    CHECK(SlideOf(looping) == 2);
    CHECK(SlideOf(once) == 8);

    once.SetActive(false);
    once.SetActive(true);
    Run(3);
    // Three frames give 2 and not 3, so one of them passes without progress after the restart.
    CHECK(SlideOf(once) == 2);
}

TEST_CASE_FIXTURE(EffectStage, "motion: after a long frame, a door and a lift still reach their ends") {
    SceneObject& door = Prefab(R"({"type": "AnimationPlayer"})", R"({"name": "bone"})").Clone();
    door.Get<AnimationPlayer>()->Clip = &SlidingClip();
    auto& lift = stage::Place<PositionTween>();
    lift.isLoop = false;
    lift.Play(Vector3{}, {8, 0, 0}, 1);
    Run(5);
    // A single frame of 0.5 s follows 0.625 s of flight, which skips over the end at 1 s. Both
    // must still land on 8 exactly.
    game.Run(1, 0.5f);
    Run(2);
    CHECK(SlideOf(door) == 8);
    CHECK(lift.GetTransform().Position().x == 8);
}

TEST_CASE_FIXTURE(EffectStage, "virtual actions: only the named action's node shows, and plays its clip and effect") {
    auto& chest = Spawn<VirtualActions>(Prefab(R"({"type": "VirtualActions", "Actions": [
        {"action": "open", "node": "fx/lid"}, {"action": "burn", "node": "fx/fire", "instanceAble": "fx/fire"}]})",
        R"({"name": "lid", "children": [{"name": "bone"}]},
           {"name": "fire", "components": [{"type": "ParticleController"}]})"));
    const SceneObject &lid = *chest.Actions[0].node, &fire = *chest.Actions[1].node;
    chest.Actions[0].clip = &SlidingClip();

    // The result does not tell whether the action was found: open plays its clip and still gives
    // false. Of the three calls here, only burn, which names an instanceAble, gives true.
    CHECK(!chest.Play("open"));
    Run(3);
    CHECK(SlideOf(lid) == 3);
    CHECK(!fire.IsActiveSelf());

    CHECK(chest.Play("burn"));
    CHECK(!lid.IsActiveSelf());
    // An unknown name is not ignored, because it still hides the node of the action before it.
    CHECK(!chest.Play("dance"));
    CHECK(!fire.IsActiveSelf());
}
