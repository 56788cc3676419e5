/*
 * Drives the sound system through simulated frames and judges it by what is heard: the scene's
 * clips are constant signals, so the level that Step returns is the number of sounds playing at
 * full volume. Tests build their own SoundScene, start and end sounds through AudioUtil,
 * AudioManager or the manager itself, and then step 0.05 s frames before they look at the result.
 * Ref<ISound> handles turn null when their sound is gone, so a test can tell a silent sound from
 * an ended one. Some tests also read voice, instance and reference counts from the global mixer
 * and the asset system, to see that nothing is held after the end.
 */
#include "agenttree/AgentTreeManager.h"
#include "Allocations.h"
#include "config/settings/ATModuleSetting.h"
#include "config/sound/AnimatorStateFMODEmitter.h"
#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/SoundEvents.h"
#include "engine/base/Log.h"
#include "engine/scene/Random.h"
#include "engine/scene/SceneText.h"
#include "framework/instance/InstanceOperiaon.h"
#include "SoundScene.h"

using namespace morvane;

// Plays, stops, pauses and fades at random, and returns which sounds were alive after each frame.
static std::string PlayAtRandom(SoundScene& scene, uint64_t seed, std::vector<Ref<ISound>>& sounds) {
    // The seed alone decides the sequence, so a failing seed can be replayed and two runs with one
    // seed can be compared.
    engine::Random random(seed);
    const std::string files[] = {scene.Long, scene.Short, scene.Short, scene.Music, scene.Loop, scene.Shot,
        "Assets/Text.txt", "Assets/Missing.wav"};

    std::string history;
    for (int step = 0; step < 600; ++step) {
        // The upper bound of Range is exclusive, as it serves directly as an array bound. The last
        // two files never give a clip, so failed loads are mixed in with working ones.
        const std::string& file = files[random.Range(0, std::ssize(files))];
        const int count = std::ssize(sounds);
        // Only the six newest entries are candidates, since older ones have mostly ended. With 10
        // sounds the index is 4 to 9. The entry may still be null, when its play failed or its
        // sound has ended.
        ISound* old = count ? sounds[random.Range(std::max(count - 6, 0), count)].Get() : nullptr;
        // Without a live sound, a random id is used, so that the calls below also meet ids that
        // may belong to nothing or to another sound.
        const int id = old ? old->GetID() : random.Range(0, 50);
        // The range starts below zero so that negative fade times are covered too.
        const float seconds = random.Range(-0.1f, 0.5f);

        // Of the 20 values, 0 to 14 act on sounds or settings, and 15 to 19 advance a frame. So
        // about 150 of the 600 steps are frames, and several actions often fall within a single
        // frame.
        switch (random.Range(0, 20)) {
        case 0:
        case 1: sounds.push_back(AudioUtil::PlayEffect(file)); break;
        case 2: sounds.push_back(AudioUtil::PlayBG(file, step % 2, step % 3)); break;
        case 3: sounds.push_back(AudioUtil::MixBG(file, step % 2, std::to_string(step % 3), 1)); break;
        case 4: sounds.push_back(AudioManager::PlayEvent({file}, seconds, step % 2 ? "Voice" : "")); break;
        case 5: sounds.push_back(scene.manager->_PlayBG(scene.clip, step % 2, false, "")); break;
        case 6: AudioUtil::FadeOutEffect(id, seconds); break;
        case 7: AudioUtil::FadeOutBG(id, seconds); break;
        case 8: AudioUtil::FadeOutBGByName(file, seconds); break;
        case 9: AudioUtil::StopEffect(file); break;
        case 10: AudioManager::StopEvent({file}, step % 2 ? "Voice" : ""); break;
        case 11: (step % 2 ? AudioUtil::PauseEffect : AudioUtil::PauseBG)(id); break;
        case 12: (step % 2 ? AudioUtil::ResumeEffect : AudioUtil::ResumeBG)(id); break;
        case 13:
            if (old) step % 3 ? old->Stop() : old->Destroy(true);
            break;
        case 14: scene.manager->SyncConfig(step % 5, step % 7, 1, 1); break;
        default:
            scene.Step();
            // Ended sounds stay in the list as null, so each position keeps meaning the same sound
            // through the whole history.
            for (const Ref<ISound>& sound : sounds) history += sound ? '1' : '0';
        }
    }
    return history;
}

TEST_CASE("sound: nothing is left once random plays, stops, pauses and fades have ended") {
    SoundScene scene(true);
    // All seeds share one scene, so anything that one run leaves behind burdens the next.
    for (uint64_t seed = 1; seed <= 4; ++seed) {
        CAPTURE(seed);
        std::vector<Ref<ISound>> sounds;
        PlayAtRandom(scene, seed, sounds);
        for (const Ref<ISound>& sound : sounds) {
            if (!sound) continue;
            // The random run may have left sounds paused. The handle does not tell which kind it
            // is, so its id is resumed both as an effect and as a track.
            AudioUtil::ResumeEffect(sound->GetID());
            AudioUtil::ResumeBG(sound->GetID());
        }
        AudioUtil::FadeOutAll(0.1f, 0.1f);
        // One second, ten times the length of the fades.
        scene.Step(20);

        // The handles must have become null by themselves; null entries from refused plays count
        // as well.
        CHECK(std::ranges::count(sounds, nullptr) == std::ssize(sounds));
        CHECK(theMixer.VoiceCount() == 0);
        CHECK(SoundEvents::InstanceCount() == 0);
        for (const std::string& file : {scene.Long, scene.Short, std::string("Assets/Text.txt")})
            CHECK(scene.References(file) == 0);
        // Sources may stay on the object after their tracks, but four runs together must not pile
        // up more than four.
        CHECK(scene.manager->BG->GetAll<AudioSource>().size() <= 4);
    }
}

TEST_CASE("sound: sounds end in the same frames whether recorded or not, and shutdown in mid-play is clean") {
    std::string histories[2];
    for (bool isRecorded : {true, false}) {
        // Declared outside the inner block, so that the handles outlive the scene and can be
        // checked after its shutdown.
        std::vector<Ref<ISound>> sounds;
        {
            SoundScene scene(true);
            theMixer.isRecording = isRecorded;
            histories[isRecorded] = PlayAtRandom(scene, 9, sounds);
            // An eight second clip, started last, so that something is sure to be in play when the
            // scene is destroyed at the end of the block.
            sounds.push_back(AudioUtil::PlayEffectSnd(scene.Other));
            CHECK(theMixer.VoiceCount() > 0);
        }
        CHECK(std::ranges::count(sounds, nullptr) == std::ssize(sounds));
        CHECK(theMixer.VoiceCount() == 0);
        // With the scene gone, the static calls must still return: a play gives null and the
        // toggle reads as on.
        CHECK(!AudioUtil::PlayEffect(SoundScene::Shot));
        CHECK(AudioManager::EffectToggle());
    }
    CHECK(histories[0] == histories[1]);
}

TEST_CASE("sound: what happens before a clip has loaded is not lost") {
    // doctest runs the whole test case again for each subcase, so each one gets a fresh scene and
    // then passes through the shared checks at the end.
    SoundScene scene;
    SUBCASE("stopped") { AudioUtil::PlayEffect(scene.Long)->Stop(); }
    SUBCASE("stopped by name") {
        for (int i = 0; i < 2; ++i) AudioUtil::PlayEffect(scene.Long);
        // One stop for each of the two plays, so the test does not depend on whether a stop by
        // name ends one sound or all of them.
        for (int i = 0; i < 2; ++i) AudioUtil::StopEffect(scene.Long);
    }
    SUBCASE("paused") {
        const int id = AudioManager::PlayEffect(scene.Short);
        AudioUtil::PauseEffect(id);
        // The wait of 1 s is longer than the clip's 0.33 s. If the pause were lost, the clip would
        // be heard here and be over before the resume.
        scene.Step(20);
        CHECK(scene.Peak() == 0);
        AudioUtil::ResumeEffect(id);
        // Six frames are 0.3 s, just short of the clip's end, so full level here means that it
        // started from its beginning.
        CHECK(scene.Step(6) == 1);
        scene.Step();
        // Drops the samples heard so far, as the shared check below demands silence from here on.
        scene.Peak();
    }
    SUBCASE("its id given to another sound") {
        CHECK(AudioManager::PlayEffect(scene.Long) == 1);
        // After this the ids begin at 1 again while the first clip may still be loading. Its late
        // arrival must not start a sound under the id that now belongs to the text file.
        scene.manager->Destroy();
        CHECK(AudioManager::PlayEffect("Assets/Text.txt") == 1);
    }
    scene.Step(10);
    CHECK(scene.Peak() == 0);
    CHECK(scene.References(scene.Long) == 0);
}

TEST_CASE("sound: all places can be used, and failed or ended sounds give theirs back") {
    log::Capture log;
    SoundScene scene;
    for (std::string file : {"Assets/Text.txt", "Assets/Missing.wav"}) {
        // Fills every effect place with plays that are accepted first and fail later. The second
        // file can only get its 50 places if the first file's were given back within the ten
        // frames.
        for (int i = 0; i < 50; ++i) CHECK(AudioUtil::PlayEffect(file));
        for (int i = 0; i < 4; ++i) CHECK(AudioUtil::MixBG(file, true, std::to_string(i), 0));
        scene.Step(10);
    }
    // The first failure line for the missing file is also the last load line in the log, so 54
    // requests do not repeat the message.
    CHECK(log.Text().find("Asset Load[Assets/Missing.wav] Failed") == log.Text().rfind("Asset Load["));

    for (int i = 0; i < 50; ++i) CHECK(AudioUtil::PlayEffect(scene.Long));
    CHECK(scene.Step(10) == 50);
    // The 51st effect is refused with null.
    CHECK(!AudioUtil::PlayEffect(scene.Loop));
    CHECK(AudioUtil::PlayEffectVolume(scene.Shot, 0, Vector3::Zero));
    AudioUtil::PlayBG(scene.Music, true, true);
    AudioManager::PlayEvent({scene.Loop});
    // The 50 clips, the music event and the loop event make 52. The shot plays at volume 0 and
    // adds nothing.
    CHECK(scene.Step() == 52);
    AudioUtil::FadeOutALLEffects(0);
    AudioUtil::FadeOutALLBGs(0);
    CHECK(scene.Step(12) == 2); // the events play on
    AudioUtil::FadeOutAll(0.1f, 0.1f);
    // Four frames are 0.2 s, which equals the fadeOut that the bank gives the loop event and is
    // longer than the 0.1 s asked for here.
    CHECK(scene.Step(4) == 0);

    // The sources were left at volume 0 by the fade.
    for (int round = 0; round < 2; ++round) {
        for (int i = 0; i < 50; ++i) CHECK(AudioManager::PlayEffect(scene.clip) != 0);
        CHECK(scene.Step() == 50);
        // Half a second outlasts the 0.33 s clip, so the second round finds all 50 places free
        // again.
        scene.Step(10);
    }
}

TEST_CASE("sound: tracks are reused by name, limited, and stopped kind by kind") {
    SoundScene scene;
    Ref<ISound> event = AudioUtil::PlayBG(scene.Music, false, true),
                first = AudioUtil::PlayBG(scene.Long, false, true, "a");
    // The name decides which track is meant, not the file: another clip under the name "a" returns
    // the same object.
    CHECK(AudioUtil::PlayBG(scene.Other, false, true, "a") == first.Get());
    for (const char* name : {"b", "c", "d"}) CHECK(AudioUtil::PlayBG(scene.Long, false, true, name));

    // The clip tracks a, b, c and d fill the limit of four. The music event is not counted, since
    // all four were accepted after it.
    CHECK(!AudioUtil::PlayBG(scene.Other, false, true));
    CHECK(!AudioUtil::MixBG(scene.Other, true, "", 0));
    CHECK(scene.log.Has("已达背景音乐最大可播放数"));
    CHECK(AudioUtil::PlayBG(scene.Other, nullptr, false, true));
    // The event, the four named tracks and the one played with a null curve make 6. The 1.5 s
    // cover the one second fade in.
    CHECK(scene.Step(30) == 6);

    AudioUtil::PlayBG(scene.Other, true, true);
    scene.Step(2);
    CHECK(first->IsFadeingOut());
    // A track that is still fading out is taken up again under its name instead of a second one
    // being made.
    CHECK(AudioUtil::PlayBG(scene.Long, true, true, "a") == first.Get());
    CHECK(first->IsFadeingIn());
    CHECK(scene.Step(22) == 2);

    // A track that was stopped in this frame is not taken for the one that plays.
    first->Stop();
    CHECK(AudioUtil::PlayBG(scene.Long, true, true, "a") != first.Get());
    AudioUtil::StopBG("a");
    AudioUtil::StopBG(scene.Music);
    // Ten frames are 0.5 s, half of the one second clip fade, so half a level is left. The ramp
    // adds up rounded steps, hence Approx.
    CHECK(scene.Step(10) == doctest::Approx(0.5));
    scene.Step(11);
    CHECK(!event);
}

TEST_CASE("sound: the track that was chosen last plays, even if it has not begun yet") {
    SoundScene scene;
    // All three requests come in one frame, before any clip can be heard. A level of 1 later shows
    // that the earlier requests were dropped rather than mixed in.
    for (const std::string& file : {scene.Long, scene.Other, scene.Long}) AudioUtil::PlayBG(file, true, true);
    CHECK(scene.Step(40) == 1);

    AudioUtil::FadeOutBG(scene.Long, 0.2f);
    scene.Step(10);
    // Play, fade out and play again within one frame: the last call must win over the fade that
    // was asked for in between.
    AudioUtil::PlayBG(scene.Long, true, true);
    AudioUtil::FadeOutBG(scene.Long, 1);
    AudioUtil::PlayBG(scene.Long, true, true);
    CHECK(scene.Step(40) == 1);

    AudioUtil::StopAll(true, true);
    for (const std::string& event : {scene.Music, scene.Loop, scene.Music}) {
        AudioUtil::PlayBG(event, nullptr, true, true); // without a curve
        // A frame between the requests lets each event get under way before the next replaces it,
        // unlike the clips above.
        scene.Step();
    }
    CHECK(scene.Step(40) == 1);
}

TEST_CASE("sound: a clip is unloaded a minute after its last sound and plays again, but the bank keeps its own") {
    SoundScene scene;
    for (int round = 0; round < 2; ++round) {
        AudioUtil::PlayEffect(scene.Short);
        AudioUtil::PlayEffect("Assets/Kept.wav");
        AudioUtil::PlayEffect(scene.Shot);
        scene.Step(15);
        // A peak of 3 proves that all three overlapped; after 0.75 s they have ended, as none of
        // them loops.
        CHECK(scene.Peak() == 3);

        // The Ref only watches the clip and becomes null once it is unloaded.
        const Ref<EngineObject> clip = FileSystemUtil::FindAndLoadAsset(scene.Short, false, true, false)->GetOrigin();
        // Recording is off during the wait, so that 62 s of mix are not collected. The frames last
        // 1 s each to get past the minute quickly.
        theMixer.isRecording = false;
        scene.game.Run(62, 1);
        theMixer.isRecording = true;
        CHECK(!clip);
    }
}

TEST_CASE("sound: steady frames allocate nothing") {
    SoundScene scene(true);
    for (const std::string& file : {scene.Long, scene.Loop}) {
        AudioUtil::PlayBG(file, true, true);
        AudioUtil::PlayEffectVolume(file, 1, {50, 0, 0});
    }
    // Loading and first-time setup allocate, so they get ten frames before the counting starts.
    scene.Step(10);
    // Fades of 5 s outlast the single second that is measured, so the fading code runs in every
    // counted frame.
    AudioUtil::FadeOutAll(5, 5);
    // A growing recording would allocate by itself and spoil the count.
    theMixer.isRecording = false;
    CHECK(CountAllocations([&] { scene.Step(20); }) == 0);
    // Both tracks and both effects still hold voices, so the measured frames were not idle.
    CHECK(theMixer.VoiceCount() == 4);
}

TEST_CASE("sound: an animator state plays its event, and never stops the sound that reuses its object") {
    SoundScene scene;
    SceneObject& actor = Scenes::Active().Add("actor");
    auto& animator = actor.Add<Animator>();
    auto& emitter = actor.Add<AnimatorStateFMODEmitter>();
    emitter.fmodEvent = {scene.Shot};
    emitter.TriggerOnce = true;

    emitter.OnStateEnter(animator);
    CHECK(scene.Step() == 1);
    scene.Step(10);
    // The shot has ended by now, so this music can get the object that the emitter used. The exit
    // that follows must not stop it.
    AudioManager::PlayEvent({scene.Music});
    emitter.OnStateExit(animator);
    emitter.OnStateEnter(animator);
    // Only the music is heard: with TriggerOnce set, the second entry does not play the event
    // again.
    CHECK(scene.Step() == 1);

    emitter.SetEnabled(false);
    // Switching the emitter off and on lets it trigger once more, which adds the shot to the
    // music.
    emitter.SetEnabled(true);
    emitter.OnStateEnter(animator);
    CHECK(scene.Step() == 2);
    DestroyNow(&actor);
    // The shot would last 0.33 s and has played for about one frame, so the drop from 2 to 1 comes
    // from the actor's destruction.
    CHECK(scene.Step() == 1);
}

TEST_CASE("sound: the framework starts the sound tree once, and events run its custom tasks") {
    struct Actions : Tracked, AT::AgentTreeDoActionCallback {
        int count = 0;
        // The count is never zero after the increment, so the result converts to true.
        bool OnAction(AT::AgentTreeTask*, AT::ActionNode*, int) override { return ++count; }
    } actions;
    AT::AgentTreeManager::getInstance().Register(&actions);

    SoundScene scene;
    DataAsset* tree = nullptr;
    REQUIRE(ReadDataAsset(
                R"({"type": "AgentTreeData", "Data": {"bEnable": true, "vNodes": [{"GUID": 1, "actionType": 9001}],
        "Tasks": [{"type": 3, "EnterNode": {"EnterType": 1, "CustomName": "battle", "CustomID": 7, "ActionGUID": 1}}]}})",
                tree) == "");
    auto* setting = Create<ATModuleSetting>();
    setting->soundAT = As<AT::AAgentTreeData>(tree);
    setting->OnEnable();

    AFrameworkBase& framework = *ModuleManager::mainFramework();
    // The second start must not start the tree again, or the events below could be counted twice.
    for (int start = 0; start < 2; ++start) REQUIRE(framework.StartUp(framework.frameworkVelmo()));
    AudioManager::OnSoundATEvent("battle");
    AudioManager::OnSoundATEvent("town");
    AudioManager::OnSoundATEvent(7);
    // The task answers to its name "battle" and to its id 7, while "town" matches nothing: two of
    // the three events count.
    CHECK(actions.count == 2);

    // The setting refers to the tree, so it goes first.
    DestroyNow(setting);
    DestroyNow(tree);
}

TEST_CASE("sound: a track that starts while music is switched off is heard once it is switched on") {
    SoundScene scene;
    const std::function<int()> plays[] = {
        [&] { return AudioManager::PlayBG(scene.Long, true, true); },
        [&] { return AudioManager::PlayBG(scene.Music, true, true); },
        [&] { return AudioManager::PlayBG(scene.clip, true, true); },
    };
    for (const auto& play : plays) {
        // The loop variable is a reference into the array, so the difference is the index of the
        // failing case.
        CAPTURE(&play - plays);
        AudioManager::BGMToggle(false);
        const int track = play();
        // Clears what the previous case left in the recording.
        scene.Peak();
        scene.Step(30);
        CHECK(scene.Peak() == 0);
        AudioManager::BGMToggle(true);
        // Full level in the very first frame: the fade in went on while the music was off and does
        // not start over.
        CHECK(scene.Step() == 1);

        AudioUtil::SetBGVolume(track, 0.25f);
        CHECK(scene.Step(2) == 0.25f);
        // A zero as the first value silences the music just as the toggle does, and the toggle can
        // bring it back.
        scene.manager->SyncConfig(0, 1, 1, 1);
        CHECK(scene.Step() == 0);
        AudioManager::BGMToggle(true);
        CHECK(scene.Step() > 0);
        AudioManager::BGMToggle(false);
        CHECK(scene.Step() == 0);
        AudioUtil::StopAll(true, true);
        scene.Step(6);
    }
}

TEST_CASE("sound: playing a paused track resumes it") {
    SoundScene scene;
    const std::function<int()> plays[] = {
        [&] { return AudioManager::PlayBG(scene.Long, false, true); },
        [&] { return AudioManager::PlayBG(scene.Music, true, true); },
        [&] { return AudioManager::MixBG(scene.Long, true, "", 0); },
        [&] { return AudioManager::PlayBG(scene.clip, false, true); },
    };
    for (const auto& play : plays) {
        CAPTURE(&play - plays);
        const int track = play();
        CHECK(scene.Step(30) == 1);
        AudioUtil::PauseBG(track);
        CHECK(scene.Step() == 0);
        // The same call returns the same id, so the paused track goes on and no second one starts.
        CHECK(play() == track);
        // The level is back at once, without a new fade in.
        CHECK(scene.Step() == 1);
        AudioUtil::StopAll(true, true);
        scene.Step(6);
    }
}

TEST_CASE("sound: a track from a clip that was handed over fades out and comes back like others") {
    SoundScene scene;
    auto* other = FileSystemUtil::LoadAsset(scene.Other, false, true, true)->GetOrigin<AudioClip>();
    // Each case pairs an action on the playing track with the level expected two seconds later: 1
    // if some track took over or came back, 0 if all faded out.
    const std::pair<std::function<void(int)>, float> cases[] = {
        {[&](int) { AudioManager::PlayBG(other, true, true); }, 1},
        {[&](int) { AudioUtil::PlayBG(scene.Long, true, true); }, 1},
        {[&](int) { AudioUtil::FadeOutALLBGs(0.5f); }, 0},
        {[&](int track) { AudioUtil::FadeOutBG(track, 0.5f); }, 0},
        {[&](int track) {
             AudioUtil::FadeOutBG(track, 0.5f);
             // The same clip is asked for during its own fade out, which must turn the old track
             // around and keep its id.
             CHECK(AudioManager::PlayBG(scene.clip, false, true) == track);
         },
            1},
    };
    for (const auto& test : cases) {
        CAPTURE(&test - cases);
        const int track = AudioManager::PlayBG(scene.clip, true, true);
        CHECK(scene.Step(2) == 1);
        test.first(track);
        CHECK(scene.Step(40) == test.second);
        AudioUtil::StopAll(true, true);
        scene.Step();
    }
}

TEST_CASE("sound: an effect ends with the pooled instance that it follows") {
    SoundScene scene;
    SceneObject& prefab = SceneObject::NewPrefab("walker");
    prefab.Add<AInstanceAble>();
    Ref<AInstanceAble> walker;
    auto spawn = [&] {
        // The callback is tied to this object, so it has to live until the steps below have
        // delivered the instance.
        Tracked owner;
        FileSystemUtil::SpawnInstance(&prefab, false)->OnCallback = {
            &owner, [&](InstanceOperiaon& request) { walker = request.pPoolAble; }};
        scene.Step(5);
        REQUIRE(walker);
    };
    spawn();
    // The clip lasts 8 s, so an end within the few frames of this test can only come from the
    // walker.
    const Ref<ISound> steps = AudioUtil::Play3DEffectVolume(scene.Long, 1, walker->GetTransorm());
    CHECK(scene.Step(10) == 1);
    AInstanceAble* first = walker.Get();
    first->RecyleDestroy();
    spawn();
    // The pool hands out the same object again. The sound must therefore notice the recycling
    // itself, as its target is never destroyed.
    CHECK(first == walker.Get());
    CHECK(!steps);
    DestroyNow(&prefab);
}
