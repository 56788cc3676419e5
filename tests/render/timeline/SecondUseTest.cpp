/*
 * Looks for state that a pooled cut scene carries from one use to the next. Each seed builds one
 * random prefab, which is then used in turns: a plain play, compared frame by frame with what the
 * story holds, and a use full of random acts that tries to leave something behind. Both spawn from
 * the same prefab, so whatever an act leaves behind can show in the next plain play. LookOfGame
 * adds the global state, for leaks outside the scene itself.
 */
#include "CutSceneStage.h"
#include "engine/scene/Clock.h"
#include "engine/timeline/PoseTrack.h"
#include "render/effects/ParticleController.h"
#include "render/effects/UseStory.h"

using namespace morvane;

namespace {
using SceneAct = UseStory::Act<TimelineController>;

// Each of these is left out or set to true by chance, so they also meet in combinations.
const std::string Flags[] = {
    "holdEndCheck", "autoDestroy", "overUseCamera", "useRenderCurve", "gameGlobalVolumeActive"};

// All choices are drawn from the story's random numbers, in a fixed order. A new draw in the
// middle changes the scenes of the existing seeds.
SceneObject& RandomScene(UseStory& story) {
    const std::string ramp = R"("mCurve": {"keys": [[0, 0.5, 1, 1], [1, 1.5, 1, 1]]})";
    const std::string choices[] = {
        R"({"type": "PoseTrack", "name": "eye", "clips": [{"type": "PoseClip", "start": 0.25, "duration": 0.5}]})",
        CutSceneStage::ActorTrack(story.Chance() ? R"("3:2,2,2,3,3,3,1")" : R"("3:2,2,2,3,3,3")"),
        CutSceneStage::ActorTrack(R"("4:0@10@20@0@20@0@0|1@30@20@0@20@0@0")"),
        R"({"type": "TimeScalerTrackAsset", "clips": [{"type": "PlayableTimeScalerAsset", "duration": 0.5, )" + ramp +
            "}]}"};
    // This track is in every scene; the others are added by chance.
    std::string tracks = R"({"type": "PoseTrack", "name": "lid", "clips": [
        {"type": "PoseClip", "start": 0.5, "duration": 0.5}]})";
    for (const std::string& track : choices)
        if (story.Chance()) tracks += "," + track;

    std::string fields;
    // The comma comes first because the text is pasted behind the last field of the controller's
    // JSON object.
    for (const std::string& flag : Flags)
        if (story.Chance()) fields += ", \"" + flag + "\": true";

    SceneObject& prefab = CutSceneStage::Scene(tracks, fields, story.random.Range(0, 3));
    SceneObject &boss = *prefab.Find("boss"), &lid = boss.AddChild("lid");
    lid.AddChild("bone");
    boss.AddChild("lamp", false);
    auto& smoke = boss.AddChild("smoke").Add<ParticleSystem>();
    smoke.rate = 8;
    smoke.Owner().Add<ParticleController>();
    // Without a controller there is no Animator at all, which is why the act that opens the lid
    // has to look for one.
    if (story.Chance()) {
        auto controller = std::make_shared<AnimatorController>();
        controller->layers = {
            {"Base Layer", nullptr, {{"Shut", nullptr, 1, 1, ""}, {"Open", &SlidingClip(), 1, 1, ""}}}};
        lid.Add<Animator>().controller = controller;
    }
    // The lid was added after Scene had built the prefab, so its track and the camera's are bound
    // here.
    prefab.Get<Director>()->bindings.push_back({"lid", &lid});
    prefab.Get<Director>()->bindings.push_back({"eye", prefab.Find("eye")});
    return prefab;
}

// Clips move the lid's bone and the camera.
void SetClips(TimelineController& scene) {
    static AnimationClip& glide =
        ReadClip(R"({"tracks": [{"path": "", "position": [[0, [0, 0, 0]], [1, [8, 0, 0]]]}]})");
    for (const auto& track : scene.playableDirector->Tracks())
        for (const auto& clip : track->Clips())
            if (auto* pose = As<PoseClip>(clip.get())) pose->clip = track->name == "eye" ? &glide : &SlidingClip();
}

// These values outlive a scene, so one that forgets to give something back is caught even after it
// has been recycled.
std::string LookOfGame() {
    std::ostringstream look;
    look << "\ngame: camera " << CameraKit::MainCameraIsActived() << " volume " << CameraKit::IsActiveVolume()
         << " published " << static_cast<bool>(CatchMainCameraUtil::MainCamera) << " time scale " << theClock.timeScale
         << " shadows " << PipelineAsset::Current()->shadowDistance;
    return look.str();
}
}

TEST_CASE_FIXTURE(CutSceneStage, "cut scene: after any use, the next one looks like the first") {
    // LookOfGame reads the shadow distance from the current asset, so there has to be one.
    PipelineAsset::defaultAsset = &Keep(*Create<PipelineAsset>());
    SceneObject& spark = Prefab(R"({"type": "ParticleController"}, {"type": "ParticleSystem", "rate": 8})");
    AInstanceAble* model = nullptr;
    const auto bind = [&](TimelineController& scene, IUserData* node, bool isPlaced) {
        // The model is shared by the acts and by all uses, so it can be bound again while an
        // earlier binding still stands. A recycled one is replaced first.
        if (!model || model->IsRecyled()) model = &AddModel();
        scene.BindTrackObject("boss", model, node, isPlaced);
    };

    // The acts run in any order and on a scene in any state: stopped, paused, switched off or at
    // its end.
    const std::vector<SceneAct> acts = {{"play", [&](auto& scene) { (void)Play(scene); }},
        {"play on", [](auto& scene) { scene.playableDirector->Play(); }}, {"stop", &TimelineController::Stop},
        {"pause", [](auto& scene) { scene.playableDirector->Pause(); }},
        {"stop the director", [](auto& scene) { scene.playableDirector->Stop(); }},
        {"skip", [](auto& scene) { scene.playableDirector->SetTime(scene.playableDirector->Duration()); }},
        {"jump", [](auto& scene) { scene.playableDirector->SetTime(0.625); }},
        {"evaluate", [](auto& scene) { scene.playableDirector->Evaluate(); }}, {"wait", [&](auto&) { Run(5); }},
        {"bind a model", [&](auto& scene) { bind(scene, nullptr, false); }},
        {"bind an actor", [&](auto& scene) { bind(scene, &AddActor(), true); }},
        {"lose the model",
            [&](auto&) {
                // A model that is already back in the pool must not be returned again.
                if (model && !model->IsRecyled()) model->Destroy();
            }},
        {"place",
            [](auto& scene) {
                scene.SetPosition({5, 0, 5});
            }},
        {"move the slot",
            [](auto& scene) {
                scene.GetBindSlot("boss")->SetPosition({7, 7, 7});
            }},
        {"show the lamp", [](auto& scene) { scene.Owner().Find("boss/lamp")->SetActive(true); }},
        {"hide the boss", [](auto& scene) { scene.Owner().Find("boss")->SetActive(false); }},
        {"open the lid",
            [](auto& scene) {
                if (auto* animator = scene.Owner().Find("boss/lid")->template Get<Animator>())
                    animator->CrossFadeInFixedTime(HashName("Open"), 0.5f);
            }},
        {"carry a spark",
            [&](auto& scene) {
                auto& carried = EffectStage::Spawn<AInstanceAble>(spark); // takes a frame
                // The scene may have ended and been recycled in the frame that the spawn took.
                if (!scene.IsRecyled()) carried.SetParent(scene.GetBindSlot("boss"));
            }},
        {"switch off", [](auto& scene) { scene.Owner().SetActive(false); }},
        {"switch on", [](auto& scene) { scene.Owner().SetActive(true); }}, {"load a level", [&](auto&) {
                                                                                // The game camera goes off for a frame and comes
                                                                                // back while the cut scene may still be playing.
                                                                                CameraKit::Enable(false);
                                                                                Run(1);
                                                                                CameraKit::Enable(true);
                                                                            }}};

    for (int seed = 1; seed <= StoryCount(15); ++seed) {
        CAPTURE(seed);
        UseStory story(static_cast<uint64_t>(seed));
        SceneObject& prefab = RandomScene(story);
        bool isSame = true;
        // Eight turns, so that the plain plays from the second on follow a disturbed use. The
        // first difference ends the seed, since later ones would only repeat it.
        for (int use = 0; use < 8 && isSame; ++use) {
            auto& plain = Spawn(prefab);
            SetClips(plain);
            REQUIRE(Play(plain));
            for (size_t frame = 0; frame < 14 && isSame; ++frame) {
                Run(1);
                // Frames 0 to 13 hold the scene and the game together; number 14 is kept for the
                // game alone, after the scene has gone.
                isSame = story.Compare(frame, LookOf(plain) + LookOfGame());
            }
            plain.Destroy();
            Run(2);
            isSame = isSame && story.Compare(14, LookOfGame());

            story.told += "\nuse: ";
            auto& used = Spawn(prefab);
            SetClips(used);
            // An act or the scene's own end may recycle it early, and then no further act may
            // touch it.
            for (int i = 0; i < 8 && !used.IsRecyled(); ++i) {
                story.Do(used, acts);
                // The range includes 0, so two acts can fall into the same frame.
                Run(story.random.Range(0, 4));
            }
            used.Destroy();
            Run(2);
            // After the random acts the game must look as it does after a plain play, hence the
            // same number as above.
            isSame = isSame && story.Compare(14, LookOfGame());
        }
    }
}
