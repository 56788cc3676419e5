/*
 * Follows cut scenes from play to end and checks what they report, what they take from the game
 * and what they give back. A test builds a prefab with Scene, spawns it, binds models or actors to
 * the slot "boss", plays it and runs frames of an eighth of a second. The game camera, the volume,
 * the published camera and the world's bend are global, so cut scenes that overlap have to agree
 * on who holds them. Most of the frame counts below follow from the one-second clip of ActorTrack.
 */
#include "config/settings/GlobalSetting.h"
#include "core/Variables.h"
#include "CutSceneStage.h"
#include "engine/animation/Animator.h"
#include "engine/timeline/PoseTrack.h"
#include "render/effects/ParticleController.h"
#include "render/lighting/GlobalShaderController.h"
#include "render/scene/LevelScene.h"
#include "ui/UIKits.h"

using namespace morvane;

REGISTER(EffectGame)

namespace {
// A wrap mode for Scene: the director stays at its end, where mode 0 stops by itself.
constexpr int Hold = 1;
// Each begins with a comma, since Scene pastes them behind the controller's last field; so they
// can also be joined with each other.
const std::string AutoDestroy = R"(, "autoDestroy": true)", HoldEndCheck = R"(, "holdEndCheck": true)";

// Moves its slot from x = 0 to x = 8 between 0.5 and 1.5 s.
TimelineController& SpawnSlider(CutSceneStage& stage, SceneObject& prefab) {
    TimelineController& scene = stage.Spawn(prefab);
    // This takes the first clip of the first track, so the prefab has to come from SliderPrefab.
    // The clip's path is relative to the bound object, which is the root of the scene.
    As<PoseClip>(scene.playableDirector->Tracks()[0]->Clips()[0].get())->clip =
        &ReadClip(R"({"tracks": [{"path": "boss", "position": [[0, [0, 0, 2]], [1, [8, 0, 2]]]}]})");
    return scene;
}
SceneObject& SliderPrefab(const std::string& fields = "", int wrapMode = 0) {
    SceneObject& prefab = CutSceneStage::Scene(
        R"({"type": "PoseTrack", "name": "moves", "clips": [{"type": "PoseClip", "start": 0.5, "duration": 1}]})",
        fields, wrapMode);
    // Scene binds only the tracks "boss" and "events", so the root is bound to "moves" here. It
    // refers to the prefab itself and has to become the copy's own root in each spawn.
    prefab.Get<Director>()->bindings.push_back({"moves", &prefab});
    return prefab;
}
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: every exit reports once and gives everything back") {
    using Scene = TimelineController;
    struct Case {
        std::string name, fields;
        int wrapMode;
        std::function<void(Scene&)> exit;
    };
    // The first two cases have nothing to do in their exit: time alone ends them, one by stopping
    // and one by holding at the end.
    const Case cases[] = {{"end", AutoDestroy, 0, [](Scene&) {}}, {"hold", HoldEndCheck, Hold, [](Scene&) {}},
        {"stop", "", 0, &Scene::Stop}, {"stop and recycle", AutoDestroy, 0, &Scene::Stop},
        {"disable", "", Hold, [](Scene& scene) { scene.SetEnabled(false); }},
        {"deactivate", AutoDestroy, 0, [](Scene& scene) { scene.Owner().SetActive(false); }},
        {"recycle", "", 0, &Scene::Destroy},
        {"destroy", AutoDestroy, 0, [](Scene& scene) { DestroyNow(&scene.Owner()); }},
        {"lose the camera", AutoDestroy, 0, [](Scene& scene) { DestroyNow(&scene.mainCamera->Owner()); }}};

    battle.AddScreens();
    Keep(*Create<GlobalSetting>()).OnEnable(); // without it, the bend is reset in every frame
    auto& world = stage::Place<GlobalShaderController>();
    for (const Case& test : cases)
        for (bool isVolumeOn : {false, true}) {
            CAPTURE(test.name);
            reports.clear();
            CameraKit::ActiveVolume(isVolumeOn);
            // The field is set only if the volume was off, so playing always turns it to the
            // opposite, and a volume that is not given back shows in either case.
            const std::string volume = isVolumeOn ? "" : R"(, "gameGlobalVolumeActive": true)";
            // A weak reference, because some exits destroy the scene and the checks below have to
            // find that out.
            const Ref<Scene> scene = &Spawn(CutSceneStage::Scene(ActorTrack(), test.fields + volume, test.wrapMode));
            scene->volumeProfile = &Keep(*Create<VolumeProfile>());
            // The camera is kept apart from the scene, as either of them can be gone after the
            // exit.
            const Ref<PipelineCamera> eye = scene->mainCamera->Owner().Get<PipelineCamera>();
            scene->BindTrackObject("boss", &AddModel(), nullptr, false);

            REQUIRE(Play(*scene));
            Run(2);
            CHECK_FALSE(CameraKit::MainCameraIsActived());
            CHECK(CameraKit::IsActiveVolume() == !isVolumeOn);
            CHECK(eye->cameraStack == std::vector<Ref<Camera>>{UIKits::GetUICamera()});
            CHECK(world.GetCWCurve() == 0);

            onEnd = [&] { // recycling it once more must do no harm
                if (scene && scene->IsRecyled()) scene->Destroy();
            };
            test.exit(*scene);
            // Ten frames are 1.25 s, enough for the clip of one second to end where the exit
            // itself did nothing.
            Run(10);
            CHECK(reports == "+-");
            CHECK(CameraKit::MainCameraIsActived());
            CHECK(CameraKit::IsActiveVolume() == isVolumeOn);
            CHECK(CameraKit::GetPostProcessVolume()->profile == nullptr); // the quality tier has none
            CHECK(world.GetCWCurve() == 1);
            CHECK(CatchMainCameraUtil::MainCamera == nullptr);
            if (eye) CHECK(eye->cameraStack.empty());
            // A destroyed scene leaves nothing more to ask.
            if (!scene) continue;

            Director& director = *scene->playableDirector;
            // The model is unbound again, and the track is back on the slot's own object.
            CHECK(director.GetBinding(*director.Tracks()[0]) == &scene->GetBindSlot("boss")->Owner());
            if (scene->autoDestroy) CHECK(scene->IsRecyled());
            // Stopping what has already ended must not report a second end.
            scene->Stop();
            CHECK(reports == "+-");
        }
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: the look of the sub-scene or cut scene that goes on returns") {
    const auto shown = [] { return CameraKit::GetPostProcessVolume()->profile.Get(); };
    auto& yard = stage::Place<SubScene>();
    yard.volumeProfile = &Keep(*Create<VolumeProfile>());
    yard.UseProfile();
    TimelineController &first = Spawn(Scene(ActorTrack())), &second = Spawn(Scene(ActorTrack()));
    for (TimelineController* scene : {&first, &second}) {
        scene->volumeProfile = &Keep(*Create<VolumeProfile>());
        REQUIRE(Play(*scene));
        Run(1);
        CHECK(shown() == scene->volumeProfile.Get());
    }
    // The first is no longer the one that shows, so its end must not change the look. When the
    // second ends, the first is gone, and the look falls back to the yard and not to what the
    // second had found.
    first.Stop();
    CHECK(shown() == second.volumeProfile.Get());
    second.Stop();
    CHECK(shown() == yard.volumeProfile.Get());
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: a play from the callback is a whole play of its own") {
    for (const std::string exit : {"end", "hold", "stop"}) {
        CAPTURE(exit);
        reports.clear();
        TimelineController& scene = Spawn(Scene(ActorTrack(), HoldEndCheck, exit == "hold" ? Hold : 0));
        // The stage clears onEnd before it calls it, so the second play ends without starting a
        // third.
        onEnd = [&] { CHECK(Play(scene)); };
        REQUIRE(Play(scene));

        if (exit == "stop") scene.Stop();
        else Run(11);
        CHECK(reports == "+-+");
        // A play that went on from the old end would be at 1 s or later.
        CHECK(scene.playableDirector->Time() < 0.5);
        CHECK_FALSE(CameraKit::MainCameraIsActived());

        Run(12);
        CHECK(reports == "+-+-");
        scene.Destroy();
        // A recycled scene refuses to play.
        CHECK_FALSE(Play(scene));
    }
}

// Play notifies its callbacks before it returns, so the scene can be over while Play is still at
// work. It must not take the camera after that.
TEST_CASE_FIXTURE(CutSceneStage, "cut scene: an exit from the start's callback leaves the camera free") {
    TimelineController& scene = Spawn(Scene(ActorTrack()));
    std::function<void()> exit;
    SUBCASE("stop") {
        exit = [&] { scene.Stop(); };
    }
    SUBCASE("disable") {
        exit = [&] { scene.SetEnabled(false); };
    }

    // The stage's own Play acts only on an end, so this test needs a callback that acts on the
    // start.
    auto onPlay = [&](bool isStarted, const UserData&) {
        reports += isStarted ? "+" : "-";
        if (isStarted) exit();
    };
    // The play did begin, so the result is true even though it has ended by now.
    REQUIRE(scene.Play({this, onPlay}));
    CHECK(reports == "+-");
    CHECK(CameraKit::MainCameraIsActived());
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: refuses to play while disabled, and plays again once enabled") {
    TimelineController& scene = Spawn(Scene(ActorTrack(), HoldEndCheck, Hold));
    REQUIRE(Play(scene));
    Run(2);
    // Disabling ends the running play and reports it. The refused one reports nothing, which
    // leaves two pairs at the end.
    scene.SetEnabled(false);
    CHECK_FALSE(Play(scene));

    scene.SetEnabled(true);
    REQUIRE(Play(scene));
    CHECK_FALSE(CameraKit::MainCameraIsActived());
    Run(10);
    CHECK(reports == "+-+-");
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: one that plays on awake never strands the game camera") {
    // The game camera has to be on, so that a blend from the cut scene's camera would move it.
    camera.SetEnabled(true);
    const Vector3 home = camera.GetPosition();
    SceneObject& prefab = Scene("", HoldEndCheck + R"(, "lerpToGameCamera": 5)", Hold);
    prefab.Get<Director>()->playOnAwake = true;

    // An instance that is only prepared for the pool must not play. If it did, its end would start
    // the blend of 5 s and pull the camera away from home.
    FileSystemUtil::PreSpawnInstance(&prefab, true);
    Run(3);
    CHECK(IsClose(camera.GetPosition(), home));

    Spawn(prefab); // its timeline is empty, so it starts at its end
    Run(2);
    CHECK(CameraKit::MainCameraIsActived());
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: a game camera that is enabled meanwhile shows afterwards") {
    // The cut scene finds the game camera off. Giving back just that state would leave it off for
    // good, so the change made meanwhile has to count.
    CameraKit::Enable(false);
    REQUIRE(Play(Spawn(Scene(ActorTrack(), AutoDestroy))));
    CameraKit::Enable(true);
    SUBCASE("without another cut scene") {}
    // The second finds the camera enabled but hidden by the first, and must not take that for the
    // state to return to.
    SUBCASE("with one that begins later and ends first") {
        TimelineController& second = Spawn(Scene(ActorTrack()));
        REQUIRE(Play(second));
        CHECK_FALSE(CameraKit::MainCameraIsActived());
        second.Stop();
    }
    Run(10);
    CHECK(CameraKit::MainCameraIsActived());
    CHECK(CameraKit::IsActiveVolume());
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: effects, sounds and plants go by the camera that shows") {
    const Vector3 home = CameraKit::MainCameraPosition(), eye{3, 4, 5};
    TimelineController& scene = Spawn(Scene(ActorTrack()));
    REQUIRE(Play(scene));
    // The effect loops, so it does not end by itself; only the place of the camera that shows
    // decides whether it goes on.
    auto& flame = EffectStage::Spawn<ParticleController>(
        Prefab(R"({"type": "ParticleController"}, {"type": "ParticleSystem", "loop": true, "rate": 20})"),
        [](ParticleController& effect) {
            effect.SetPosition({0, 0, -50});
        });
    Run(20);
    CHECK(CameraKit::MainCamera() == scene.mainCamera.Get());
    CHECK(IsClose(CameraKit::MainCameraPosition(), eye));
    CHECK_FALSE(flame.IsRecyled()); // although it is behind the game camera

    scene.Stop();
    CHECK(IsClose(CameraKit::MainCameraPosition(), home));
    // With the game camera showing again, the flame is out of view and comes to its end.
    CHECK(FramesToEnd(flame) > 0);
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: each use begins like the first") {
    SceneObject& prefab = SliderPrefab();
    for (int use = 0; use < 3; ++use) {
        TimelineController& scene = SpawnSlider(*this, prefab);
        Transform& slot = *scene.GetBindSlot("boss");
        // From the second use on, this fails if the position, scale or active state of the use
        // before is still there.
        CHECK(slot.LocalPosition() == Vector3{1, 0, 2});
        CHECK(slot.LocalScale() == Vector3::One);
        CHECK(slot.Owner().IsActiveSelf());

        REQUIRE(Play(scene));
        Run(8);
        // The first frame is at time 0, so eight frames reach 7 / 8 = 0.875 s, and (0.875 - 0.5) *
        // 8 = 3.
        CHECK(slot.LocalPosition().x == 3);
        slot.SetLocalScale({2, 2, 2});
        slot.Owner().SetActive(false);
        scene.Destroy();
    }
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: a pooled director without a controller forgets what its user has bound") {
    SceneObject& prefab = SliderPrefab();
    // With the controller gone, nothing but the director's own reset can bring the binding back.
    DestroyNow(prefab.Get<TimelineController>());
    SceneObject& guest = Scenes::Active().Add("guest");
    for (int use = 0; use < 2; ++use) {
        auto& able = EffectStage::Spawn<AInstanceAble>(prefab);
        Director& director = *able.GetComponent<Director>();
        // The second use must find its own root here and not the guest of the first.
        CHECK(director.GetBinding(*director.Tracks()[0]) == &able.Owner());
        director.SetBinding(*director.Tracks()[0], &guest);
        able.Destroy();
    }
}

TEST_CASE_FIXTURE(
    CutSceneStage, "cut scene: a long frame over the end does not leave a bound object short of its mark") {
    for (int wrapMode : {0, Hold}) {
        CAPTURE(wrapMode);
        TimelineController& scene = SpawnSlider(*this, SliderPrefab(AutoDestroy + HoldEndCheck, wrapMode));
        AInstanceAble& model = AddModel();
        scene.BindTrackObject("boss", &model, nullptr, false);
        REQUIRE(Play(scene));
        // Thirteen frames reach 1.3 s at most, where x is (1.3 - 0.5) * 8 = 6.4. The next frame
        // jumps over the end at 1.5 s, so the last pose has to be applied to the model before it
        // is released.
        game.Run(13, 0.1f);
        CHECK(model.GetPosition().x < 7);
        game.Run(1, 0.3f);
        CHECK(model.GetPosition().x == doctest::Approx(8));
        CHECK(reports.ends_with("-"));
    }
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: an actor whose model arrives late joins in") {
    TimelineController& scene = Spawn(Scene(ActorTrack()));
    Actor& actor = AddActor();
    // The actor is bound without a model, so there is nothing to place until one is set.
    scene.BindTrackObject("boss", nullptr, &actor, false);
    REQUIRE(Play(scene));
    Run(2);
    actor.SetObjectAble(&AddModel());
    Run(1);
    // Both the model and the actor's own position have to reach the slot, one frame after the
    // model has come.
    CHECK(IsClose(actor.GetObjectAble()->GetPosition(), {1, 0, 2}));
    CHECK(IsClose(Vector3(actor.GetPosition()), {1, 0, 2}));
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: copies and replays keep to their own actors") {
    // The clip with this parameter kills the actor that is bound to its scene, which makes a
    // mixed-up binding easy to see.
    SceneObject& prefab = Scene(ActorTrack(R"("1")"), AutoDestroy);
    Actor &first = AddActor(), &second = AddActor();
    TimelineController &one = Spawn(prefab), &other = Spawn(prefab);
    one.BindTrackObject("boss", &AddModel(), &first, true);
    other.BindTrackObject("boss", &AddModel(), &second, true);

    REQUIRE(Play(one));
    REQUIRE(Play(other));
    // It ends before a frame has run, so its clip never reaches its actor.
    other.Stop();
    Run(1);
    CHECK(first.IsKilled());
    CHECK_FALSE(second.IsKilled());

    Run(10);
    CHECK(CameraKit::IsActiveVolume()); // although the second found it off
    TimelineController& again = Spawn(prefab);
    // The test needs the very same instance from the pool, since only that could still remember
    // the second actor.
    REQUIRE(&again == &other);
    REQUIRE(Play(again));
    Run(10);
    // Nothing was bound for this play, so the clip may not find an actor of the play before.
    CHECK_FALSE(second.IsKilled());
}

TEST_CASE_FIXTURE(
    CutSceneStage, "cut scene: a bound actor follows its slot until the end is near or its model is gone") {
    // The pose clip has no animation, so the slot stays wherever the test puts it.
    TimelineController& scene = Spawn(
        Scene(R"({"type": "PoseTrack", "name": "boss", "clips": [{"type": "PoseClip", "duration": 1}]})", "", Hold));
    Transform& slot = *scene.GetBindSlot("boss");
    Actor& actor = AddActor();
    AInstanceAble& model = EffectStage::Spawn<AInstanceAble>(Prefab(R"({"type": "Animator"})"));

    scene.BindTrackObject("boss", &model, &actor, false);
    // Binding alone already moves the actor to the slot, before the play.
    CHECK(IsClose(Vector3(actor.GetPosition()), {1, 0, 2}));
    // For a pose track the director gets the model's Animator, not the scene object.
    CHECK(scene.playableDirector->GetBinding(*scene.playableDirector->Tracks()[0]) == model.GetComponent<Animator>());

    REQUIRE(Play(scene));
    slot.SetPosition({5, 0, 6});
    slot.SetLocalScale({2, 2, 2});
    Run(2);
    CHECK(IsClose(model.GetPosition(), {5, 0, 6}));
    CHECK(IsClose(model.GetScale(), {2, 2, 2}));
    // The slot is turned by 90 degrees about y, which points forward along x.
    CHECK(IsClose(model.GetForward(), Vector3::Right));
    CHECK(IsClose(Vector3(actor.GetPosition()), {5, 0, 6}));

    // Two frames and these seven reach the end of the clip at 1 s.
    SUBCASE("the end") { Run(7); }
    SUBCASE("recycled") { model.Destroy(); }
    // Taken after the exit, so that only a move caused by the slot's next step counts.
    const Vector3 last = model.GetPosition();
    slot.SetPosition({7, 0, 7});
    Run(1);
    CHECK(IsClose(model.GetPosition(), last));
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: the game camera takes the last pose over") {
    camera.SetEnabled(true);
    const Vector3 home = camera.GetPosition(), eye{3, 4, 5};

    SUBCASE("and blends away from it in even steps") {
        TimelineController& scene = Spawn(Scene(ActorTrack(), R"(, "lerpToGameCamera": 1)"));
        REQUIRE(Play(scene));
        scene.Stop();
        // At an eighth of a second a frame, the blend of 1 s takes eight steps. Frame 0 is still
        // the cut scene's view with a lens of 20, frame 4 is halfway with 32.5, and frame 8 is
        // home with 45.
        for (int frame = 0; frame <= 8; ++frame) {
            CHECK(IsClose(camera.GetPosition(), Lerp(eye, home, frame / 8.0f)));
            CHECK(camera.GetFov() == doctest::Approx(20 + 25 * frame / 8.0));
            Run(1);
        }
    }
    SUBCASE("and keeps its angles, distance and lens") {
        TimelineController& scene = Spawn(Scene(ActorTrack(), R"(, "overUseCamera": true)"));
        // Angles and distance are measured from a followed target, so the mode needs one first.
        CameraKit::GetCurrentMode()->SetFollowLookAtActor(&AddActor());
        REQUIRE(Play(scene));
        scene.Stop();
        camera.ForceUpdate(0);
        CHECK(IsClose(camera.GetPosition(), eye));
        Run(1);
        CHECK(Distance(camera.GetEulerAngle(), {30, 40, 0}) < 0.01f);
        // 4 / sin 30 = 8.
        CHECK(CameraKit::GetCurrentMode()->GetFollowDistance(false) == doctest::Approx(8)); // 4 high, 30 degrees down
        CHECK(camera.GetFov() == 20);
    }
}

TEST_CASE_FIXTURE(
    CutSceneStage, "cut scene: an overlay camera that plays on awake joins the game's stack until recycled") {
    SceneObject& prefab = Scene(ActorTrack());
    prefab.Find("eye")->Get<PipelineCamera>()->renderType = CameraRenderType::Overlay;
    prefab.Get<Director>()->playOnAwake = true;
    // The looper jumps back at 0.75 s, so the timeline of 1 s never reaches its end and only
    // recycling removes the camera.
    auto& looper = prefab.Add<TimelineLooper>();
    looper.LoopBegin = 0.25f;
    looper.LoopEnd = 0.75f;
    const std::vector<Ref<Camera>> before = CameraKit::GetURPCamera()->cameraStack;

    for (int use = 0; use < 2; ++use) {
        TimelineController& scene = Spawn(prefab);
        Run(30);
        CHECK(scene.playableDirector->IsPlaying());
        CHECK(CameraKit::GetURPCamera()->cameraStack.back() == scene.mainCamera);
        // An overlay is drawn on top of the game's picture, so the main camera stays the game's
        // own.
        CHECK(CameraKit::MainCamera() == camera.GetCamera()); // it still shows the world

        // Comparing the whole stack also finds a camera that the second use would add twice or
        // leave behind.
        scene.Destroy();
        CHECK(CameraKit::GetURPCamera()->cameraStack == before);
    }
}

namespace {
// Notes its turn and then throws, to show that an error here does not keep the callbacks from
// being notified.
class ListeningGame : public BattleFramework {
    TYPE(ListeningGame, BattleFramework)
public:
    std::string heard;
    void OnTimelineStop(TimelineController*) override {
        heard += "framework ";
        throw std::runtime_error("the callbacks must still be notified of the stop");
    }
};
REGISTER(ListeningGame)
}

TEST_CASE("cut scene: the framework is notified of the stop first, then every callback with the latest user data") {
    SmallGame game(ListeningGame::type);
    auto& framework = game.Framework<ListeningGame>();
    auto& scene = *CutSceneStage::Scene(CutSceneStage::ActorTrack()).Clone().Get<TimelineController>();

    for (const char* name : {"first", "second"}) {
        // The name is copied, because the callback runs long after this turn of the loop.
        auto tell = [&framework, name](bool isStarted, const UserData& data) {
            if (!isStarted) framework.heard += name + VariableUtil::ToString(data);
        };
        // Both callbacks have the same owner, yet the second joins the first and does not replace
        // it. The user data is replaced, so both get ":second ".
        REQUIRE(scene.Play({&scene, tell}, VariableString{std::string(":") + name + " "}));
    }
    // Keeps the report of the thrown error out of the test's output.
    const log::Capture quiet;
    game.Run(40);
    CHECK(framework.heard == "framework first:second second:second ");
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: of two that overlap, the one that plays on keeps the camera") {
    battle.AddScreens();
    Keep(*Create<GlobalSetting>()).OnEnable();
    auto& world = stage::Place<GlobalShaderController>();
    for (bool firstEndsFirst : {true, false}) {
        CAPTURE(firstEndsFirst);
        Ref<TimelineController> left = &Spawn(Scene(ActorTrack())), ended = &Spawn(Scene(ActorTrack()));
        // The first to be spawned is also the first to play, and the swap decides only which of
        // the two is stopped early.
        if (firstEndsFirst) std::swap(left, ended);
        REQUIRE(Play(firstEndsFirst ? *ended : *left));
        Run(1);
        REQUIRE(Play(firstEndsFirst ? *left : *ended));
        Run(1);

        ended->Stop();
        // All of these still belong to the one that plays on, no matter which of the two began
        // first.
        CHECK_FALSE(CameraKit::MainCameraIsActived());
        CHECK_FALSE(CameraKit::IsActiveVolume());
        CHECK(CatchMainCameraUtil::MainCamera == left->mainCamera);
        CHECK(world.GetCWCurve() == 0);

        left->Stop();
        CHECK(CameraKit::MainCameraIsActived());
        CHECK(CameraKit::IsActiveVolume());
        CHECK(CatchMainCameraUtil::MainCamera == nullptr);
        CHECK(world.GetCWCurve() == 1);
    }
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: going on after a pause is not a second start") {
    TimelineController& scene = Spawn(Scene(ActorTrack()));
    REQUIRE(Play(scene));
    Run(3);
    scene.playableDirector->Pause();
    // Twenty frames are 2.5 s, longer than the timeline, so a pause that did not hold would end it
    // here.
    Run(20);
    REQUIRE(Play(scene)); // only this callback is new
    // The first callback was notified at the real start and is not notified again; the new one
    // gets its own start. Both are notified of the end.
    CHECK(reports == "++");
    Run(20);
    CHECK(reports == "++--");
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: one that pauses or loops gets the camera back from another") {
    constexpr int Loop = 2;
    for (int wrapMode : {0, Loop}) {
        CAPTURE(wrapMode);
        TimelineController &first = Spawn(Scene(ActorTrack(), "", wrapMode)), &second = Spawn(Scene(ActorTrack()));
        REQUIRE(Play(first));
        Run(2);
        if (wrapMode == Loop) first.playableDirector->SetTime(0.95); // just before its next round
        else first.playableDirector->Pause();

        REQUIRE(Play(second));
        // No frame runs between the play and the stop, so the first is still paused, or just
        // before its next round, when the camera is handed back.
        second.Stop();
        // Neither a pause nor a time close to the end counts as over, so the camera goes to the
        // first and not to the game.
        CHECK_FALSE(CameraKit::MainCameraIsActived());
        CHECK(CatchMainCameraUtil::MainCamera == first.mainCamera);
        first.Stop();
        CHECK(CameraKit::MainCameraIsActived());
    }
}
