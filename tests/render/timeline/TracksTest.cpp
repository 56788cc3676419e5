/*
 * Plays small timelines built from JSON and checks what their tracks do to actors, models, spawned
 * instances, the shadow distance, the time scale and the camera. The scene tests spawn a scene on
 * the shared stage, start it or set its time, and step it with Run, where a frame moves the time
 * on by 0.125 seconds. The marker test runs a small game instead, whose trigger writes down file
 * names, so that one string such as "Abcde" shows both which events fired and in what order. Pool
 * counts show whether spawned instances were given back.
 */
#include "actionevent/TriggerEvents.h"
#include "battle/GameEventTrigger.h"
#include "core/Variables.h"
#include "CutSceneStage.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "framework/instance/InstancePools.h"
#include "render/timeline/ActorTrack.h"
#include "render/timeline/EventTrack.h"

using namespace morvane;

namespace {

// The command string of an instance event, in quotes.
std::string SpawnEvent(const std::string& file, const std::string& rate = "1") {
    // After "400:", the third field is the rate and the seventh the file. The 1,2,3 behind the
    // empty field is the position where the tests below expect the instance.
    return "\"400:0,-1," + rate + ",61440,2,1," + file + ",1,,1,2,3,0,0,0,1,7\"";
}

// Builds one track with one clip that lasts a second. The clip events go into the clip itself,
// while a marker carries its own time and may hold several events, joined by commas. Both
// arguments are pasted in as raw JSON, so event strings must bring their own quotes.
std::string EventTrack(const std::string& clipEvents, const std::vector<std::pair<double, std::string>>& markers) {
    std::string list;
    for (const auto& [time, events] : markers)
        list += (list.empty() ? "" : ",") + (R"({"type": "EventEmitter", "time": )" + std::to_string(time)) +
            R"(, "Events": [)" + events + "]}";

    return R"({"type": "EventTrackAsset", "name": "events", "markers": [)" + list +
        R"(], "clips": [{"type": "EventPlayableAsset", "duration": 1, "vEvents": [)" + clipEvents + "]}]}";
}

// Notes the files of instance events instead of spawning them.
class NotingTrigger : public GameEventTrigger {
    TYPE(NotingTrigger, GameEventTrigger)
public:
    std::string files;
    std::function<void()> onEvent;

    // The file is added before the callback runs, so the callback already sees the current event
    // in files.
    void OnInstance(const InstanceEventParameter& param) override {
        files += param.strFile;
        if (onEvent) onEvent();
    }
};
REGISTER(NotingTrigger)

class NotingGame : public BattleFramework {
    TYPE(NotingGame, BattleFramework)
public:
    NotingTrigger& Note() {
        // The base class's trigger pointer is set too, so that events sent through it reach the
        // noting trigger.
        m_pEventTrigger = RegisterModule<NotingTrigger>();
        return *Get<NotingTrigger>();
    }
};
REGISTER(NotingGame)

int InUse(const std::string& file) { return InstancePools::Current()->StatsInstanceCount(file, false); }

}

TEST_CASE("clip parameters: the grammar, with malformed strings skipped in silence") {
    using enum EPlayableParamType;
    // Count stands for "no parameter" here. An action takes words as arguments, but a shake needs
    // six real numbers: five are too few, and "nan" is refused, while extra fields are ignored.
    // 4294967297 is 2^32 + 1, which would pass for type 1, ActorKill, if it were cut to 32 bits.
    const std::pair<const char*, EPlayableParamType> cases[] = {{"0:3,0,1", ActorAction}, {" 0 :1, 2,3", ActorAction},
        {"0:a,b,c", ActorAction}, {"+ 1:", ActorKill}, {"2", ActorDestroy}, {"3:1,2,3,4,5,6,1,x\n", Shake},
        {"4:", ShadowDistance}, {"4:x@1@0@0@0@0@0", ShadowDistance}, {"", Count}, {" ", Count}, {":", Count},
        {"5:", Count}, {"-1:", Count}, {"1.0:", Count}, {"4294967297", Count}, {"0:1,2", Count}, {"0", Count},
        {"3:1,2,3,4,5", Count}, {"3:x,2,3,4,5,6", Count}, {"3:nan,2,3,4,5,6", Count}};

    log::Capture logged;
    for (const auto& [text, type] : cases) {
        CAPTURE(text);
        const auto param = PlayableParamUtl::NewParam(text);
        CHECK((param ? param->GetParamType() : Count) == type);
    }
    CHECK(logged.Text() == "");
}

TEST_CASE("clip parameters: an action acts once more than its count, always at 0 and never below") {
    const std::unique_ptr<ActorTrackAsset> track(Create<ActorTrackAsset>());
    // Pairs of the count in the string and the acts expected from ten calls: 1 gives 2 and 3 gives
    // 4, while 0 acts on all ten and -1 on none.
    for (const auto& [count, expected] : {std::pair{1, 2}, {3, 4}, {0, 10}, {-1, 0}}) {
        const auto param = PlayableParamUtl::NewParam("0:3,0," + std::to_string(count));
        int acts = 0;
        for (int i = 0; i < 10; ++i) acts += param->OnExcude(*track, 0, 1, false);
        CHECK(acts == expected);
    }
}

TEST_CASE_FIXTURE(CutSceneStage, "actor track: starts the bound actor's action, and scrubs its animator") {
    row.graph = "Boss";
    Actor& actor = AddActor();
    AInstanceAble& model = EffectStage::Spawn<AInstanceAble>(Prefab(R"({"type": "Animator", "controller":
        {"layers": [{"states": [{"name": "Idle"}, {"name": "Roar", "length": 2}]}]}})"));
    // The "x" is malformed and must not keep the two actions behind it from running. The first
    // sets action state 31 on the actor, the second names the animator state Roar.
    TimelineController& scene = Spawn(Scene(ActorTrack(R"("x", "0:31,2,1", "0:0,0,0,Base Layer.Roar")")));
    scene.BindTrackObject("boss", &model, &actor, true);

    // The time is set by hand and evaluated once, without Play or a frame. Roar is 2 seconds long,
    // so 0.5 seconds in gives a normalized time of 0.5 / 2 = 0.25.
    scene.playableDirector->SetTime(0.5);
    scene.playableDirector->Evaluate();
    CHECK(actor.GetCurrentActionStateType() == static_cast<EActionStateType>(31));
    CHECK(model.GetComponent<Animator>()->CurrentState().shortNameHash == HashName("Roar"));
    CHECK(model.GetComponent<Animator>()->CurrentState().normalizedTime == 0.25f);
}

TEST_CASE_FIXTURE(CutSceneStage, "actor track: a shake follows its formula and reverts once") {
    // This second track lasts 2 seconds, so the director is still running when the shake ends at 1
    // second. The revert seen then comes from the end of the clip and not from the end of the run.
    const std::string later =
        R"(, {"type": "ActorTrackAsset", "clips": [{"type": "ActorPlayableAsset", "duration": 2}]})";
    TimelineController& scene = Spawn(Scene(ActorTrack(R"("3:0.2,0.3,0.4,30,20,10,1")") + later));
    AInstanceAble& model = AddModel();
    REQUIRE(Play(scene));
    scene.BindTrackObject("boss", &model, nullptr, true);

    // The slot faces +x, so its right is -z.
    for (float t = 0; t < 1; t += 0.125f) {
        // The first frame shows time 0, so t is the time before the step is added. The offset is
        // also multiplied by t and so grows: at 0.125, x moves by 0.2 * sin(3.75) * 0.125, about
        // -0.014.
        Run(1);
        const Vector3 offset{0.2f * std::sin(30 * t), 0.3f * std::sin(20 * t), -0.4f * std::sin(10 * t)};
        CHECK(IsClose(model.GetPosition(), Vector3{1, 0, 2} + offset * t));
    }
    Run(1);
    CHECK(IsClose(model.GetPosition(), {1, 0, 2}));

    // The model is moved away after the revert. Ten more frames carry the time from 1 to 2.25,
    // past the end of the director, and a second revert would pull the model back to {1, 0, 2}.
    model.SetPosition({9, 9, 9});
    Run(10);
    CHECK(IsClose(model.GetPosition(), {9, 9, 9}));
}

TEST_CASE_FIXTURE(CutSceneStage, "actor track: the shadow distance is restored on the asset that was changed") {
    // Two assets are needed to tell where the old value is written. The scene switches to special
    // while it runs, so a restore through whichever asset is current could put 80 on usual.
    PipelineAsset &usual = Keep(*Create<PipelineAsset>()), &special = Keep(*Create<PipelineAsset>());
    PipelineAsset::defaultAsset = &usual;
    special.shadowDistance = 80;
    TimelineController& scene = Spawn(Scene(ActorTrack(R"("4:0@10@20@0@20@0@0|1@30@20@0@20@0@0")")));
    scene.urpAsset = &special;

    REQUIRE(Play(scene));
    // The curve rises from 10 at time 0 to 30 at time 1 with a slope of 20. Three frames show the
    // times 0, 0.125 and 0.25, which gives 10 + 20 * 0.25 = 15.
    Run(3);
    CHECK(special.shadowDistance == doctest::Approx(15));
    scene.Stop();
    CHECK(special.shadowDistance == 80);
    CHECK(usual.shadowDistance == 50);
    CHECK(PipelineAsset::Current() == &usual);
}

TEST_CASE_FIXTURE(CutSceneStage, "actor track: spawned instances follow their slot and go back with the run") {
    const std::string file = "Assets/Battle/Sword.prefab";
    TimelineController& scene = Spawn(Scene(ActorTrack(), "", 1));
    REQUIRE(Play(scene));
    auto* behaviour = As<ActorPlayableAsset>(scene.playableDirector->Tracks()[0]->Clips()[0].get())->GetBehaviour();
    behaviour->SetBinder(scene.GetBindSlot("boss"));

    // Makes a request as the clip's behaviour would receive it: both hooks lead to the behaviour,
    // and userData0 holds the offset from the slot.
    auto spawn = [&] {
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance(file, false);
        request->OnSign = {behaviour, &FollowingBehaviour::OnSpawnSign};
        request->OnCallback = {behaviour, &FollowingBehaviour::OnSpawnBehaviour};
        request->userData0 = Variable3(Vector3{0, 1, 0});
        return request;
    };
    FileSystemUtil::LoadAsset(file, false, true, true);
    spawn()->Refresh();
    CHECK(InUse(file) == 0); // the clip has not started

    Run(1);
    spawn()->Refresh();
    // The slot moves after the spawn, so the next frame must carry the instance along: {4, 0, 4}
    // plus the offset {0, 1, 0} is {4, 1, 4}.
    scene.GetBindSlot("boss")->SetPosition({4, 0, 4});
    Run(1);
    const Transform& sword = Scenes::FindActiveObject("Sword")->GetTransform();
    CHECK(IsClose(sword.Position(), {4, 1, 4}));
    // With its slot gone, the instance has nothing left to follow and must keep its last position.
    DestroyNow(&scene.GetBindSlot("boss")->Owner());
    Run(1);
    CHECK(IsClose(sword.Position(), {4, 1, 4}));
    scene.Stop();
    CHECK(InUse(file) == 0);
}

TEST_CASE_FIXTURE(CutSceneStage, "event track: what a clip's events spawn stays where it is, and goes with the scene") {
    const std::string file = "Assets/Battle/Sword.prefab";
    TimelineController& scene = Spawn(Scene(EventTrack(SpawnEvent(file), {}), "", 1));
    // The second pass shows that the clip spawns again after a stop, and that the count is 1 and
    // not 2, so nothing is left over from the first run.
    for (int play = 0; play < 2; ++play) {
        REQUIRE(Play(scene));
        Run(5);
        REQUIRE(InUse(file) == 1);
        scene.GetBindSlot("boss")->SetPosition({4, 0, 4});
        Run(5);
        CHECK(IsClose(Scenes::FindActiveObject("Sword")->GetTransform().Position(), {1, 2, 3}));
        scene.Stop();
        Run(1);
        CHECK(InUse(file) == 0);
    }
}

TEST_CASE("event track: at any step size each marker fires once in a run, in each copy") {
    TempFolder folder;
    SmallGame game(folder / "game", "game/content", NotingGame::type);
    NotingTrigger& trigger = game.Framework<NotingGame>().Note();
    // Three of these must stay out of the result: "junk" does not parse, X has rate 0, and x sits
    // at 1.5, beyond the end of the clip at 1 second.
    const SceneObject& prefab =
        CutSceneStage::Scene(EventTrack(SpawnEvent("A") + R"(, "junk", )" + SpawnEvent("X", "0"),
            {{0, SpawnEvent("b")}, {0.5, SpawnEvent("c") + "," + SpawnEvent("d")}, {1, SpawnEvent("e")},
                {1.5, SpawnEvent("x")}}));
    Director &director = *prefab.Clone().Get<Director>(), &copy = *prefab.Clone().Get<Director>();

    for (float step : {0.01f, 0.3f, 7.0f}) {
        trigger.files.clear();
        director.Play();
        // The three extra frames leave room for the first frame at time 0 and for passing the end.
        // A step of 7 gives 0 + 3 frames, and b to e must still come out in order although one
        // step jumps over them.
        game.Run(static_cast<int>(1 / step) + 3, step);
        CHECK(trigger.files == "Abcde");
    }

    trigger.files.clear();
    director.Play();
    game.Run(2, 0.6f);
    director.SetTime(0.1);
    copy.Play();
    game.Run(4, 0.6f);
    // The first two frames, at 0 and 0.6, give "Abcd". The director is then set back to 0.1 and
    // reaches 0.7, passing 0.5 again without repeating c and d, while the copy starts with "Ab".
    // In the next frame the director passes 1 and fires e before the copy fires "cd". The last e
    // is the copy's, so the two keep separate records of what has fired.
    CHECK(trigger.files ==
        "Abcd"
        "Ab"
        "e"
        "cd"
        "e");

    // A marker that stops the director is the last.
    trigger.files.clear();
    // The stop comes while c is handled. d belongs to the same marker and still fires, but e, on a
    // later marker in the same step, does not.
    trigger.onEvent = [&] {
        if (trigger.files == "Abc") director.Stop();
    };
    director.Play();
    game.Run(3, 7);
    CHECK(trigger.files == "Abcd");
}

TEST_CASE_FIXTURE(CutSceneStage, "event track: what a marker spawns is given back, even if it comes late") {
    const std::string file = "Assets/Battle/Sword.prefab";
    TimelineController& scene = Spawn(Scene(EventTrack("", {{0, SpawnEvent(file)}})));
    Director& director = *scene.playableDirector;
    auto& track = *As<EventTrackAsset>(director.Tracks()[0].get());

    REQUIRE(Play(scene));
    // Twenty frames are 2.5 seconds, longer than the track, and the instance is still there: the
    // end of the run alone does not take it back.
    Run(20);
    CHECK(IsClose(Scenes::FindActiveObject("Sword")->GetTransform().Position(), {1, 2, 3}));

    // No frame passes between the spawn and the reset, so an instance that arrives afterwards must
    // be given back as well. The two blocks below repeat this with Destroy and RealDestroy.
    track.Spawn(file, true, {}, {}, nullptr);
    track.Reset(&director);
    Run(20);
    CHECK(InUse(file) == 0);

    REQUIRE(Play(scene));
    Run(4);
    CHECK(InUse(file) == 1);
    track.Spawn(file, true, {}, {}, nullptr);
    scene.Destroy();
    Run(20);
    CHECK(InUse(file) == 0);

    // Destroy only put the scene back for reuse, so spawning its prefab returns the same object,
    // and the references to scene and track still hold.
    REQUIRE(&Spawn(*scene.Prefab()) == &scene);
    REQUIRE(Play(scene));
    Run(4);
    CHECK(InUse(file) == 1);
    track.Spawn(file, true, {}, {}, nullptr);
    scene.RealDestroy();
    Run(20);
    CHECK(InUse(file) == 0);
}

TEST_CASE_FIXTURE(CutSceneStage, "curve tracks: the time scale follows its clip, the field of view its whole track") {
    Director& director = *Spawn(Scene(R"(
        {"type": "TimeScalerTrackAsset", "clips": [
            {"type": "PlayableTimeScalerAsset", "duration": 1, "mCurve": {"keys": [[0, 0.5, 1, 1], [1, 1.5, 1, 1]]}}]},
        {"type": "CameraFovTrackAsset", "clips": [
            {"type": "PlayableCameraFovAsset", "start": 1, "duration": 1, "mCurve": {"keys": [[0, 60, -40, -40], [1, 20, -40, -40]]}},
            {"type": "PlayableCameraFovAsset", "start": 4, "duration": 1}]})"))
                              .playableDirector;
    // The track changes the time scale, which would otherwise slow or speed up the director itself
    // and break the match between t and its time.
    director.useUnscaledTime = true;
    director.Play();

    for (float t = 0; t < 2; t += 0.125f) {
        CAPTURE(t);
        Run(1);
        CHECK(theClock.timeScale == doctest::Approx(t > 0 && t < 1 ? 0.5f + t : 1));
        // The clip lasts 1 second, but its curve is stretched over the track from 1 to 5, where
        // the second clip ends. At t = 1.875 the field of view is 60 - 40 * 0.875 / 4 = 51.25.
        CHECK(camera.GetFov() == doctest::Approx(t < 1 ? 45 : 60 - 40 * (t - 1) / 4));
    }
}
