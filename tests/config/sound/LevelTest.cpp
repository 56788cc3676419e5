/*
 * Measures the mixed output of the sound system frame by frame and compares it with levels worked
 * out by hand. A SoundScene supplies the files, the manager and a Step that runs frames and
 * returns the level, while Peak gives the loudest level since it was last read. Parallel sounds
 * add up, so a level also tells how many are playing. The cases cover volumes, switched-off roles,
 * fades, ducking, emitters and table rows.
 */
#include "config/sound/AmbientEmitter.h"
#include "engine/audio/SoundEvents.h"
#include "render/camera/CameraKit.h"
#include "SoundScene.h"

#include <set>
#include <utility>

using namespace morvane;

// The tolerance is relative, but doctest adds 1 to the compared size, so about 0.0001 is also
// allowed around zero.
static doctest::Approx Level(double level) { return doctest::Approx(level).epsilon(1e-4); }

TEST_CASE("sound: every kind of play has the level of the volume rule") {
    SoundScene scene;
    constexpr float Tracks = 0.6f, Effects = 0.8f;
    // The camera is away from the origin, so a distance measured from the origin would give wrong
    // levels.
    const Vector3 camera{100, 0, 0};
    CameraKit::getMainCameraPosition = [&] { return camera; };
    scene.manager->SyncConfig(1, 1, Tracks, Effects);
    Transform& walker = Scenes::Active().Add("walker").GetTransform();
    walker.SetPosition(camera + Vector3{0, 0, 155});

    using S = SoundScene;
    // At 155 of 300 units the falloff leaves 1 - 24025 / 90000, about 0.733.
    const double far = 1 - 155.0 * 155 / (300 * 300);
    const std::pair<std::function<void()>, double> cases[] = {
        {[] { AudioUtil::PlayEffectSnd(S::Long); }, 0},
        {[] { AudioUtil::PlayEffectVolume(S::Long, 0.5f); }, 0.5 * Effects * Effects},
        {[] { AudioUtil::PlayEffectVolume(S::Long, NAN); }, 0},
        {[&] {
             // A volume of 7 is limited to 1. At 9 units there is no falloff yet, because 1 - 81 /
             // 90000 would already miss the tolerance.
             AudioUtil::PlayEffectVolume(S::Long, 7, camera + Vector3{9, 0, 0});
         },
            Effects},
        {[&] { AudioUtil::PlayEffectVolume(S::Long, 0.5f, walker.Position()); }, 0.5 * Effects * far},
        {[&] {
             // This is just beyond the range of 300, where nothing may be heard.
             AudioUtil::PlayEffectVolume(S::Long, 1, camera + Vector3{0, 301, 0});
         },
            0},
        {[&] { AudioUtil::Play3DEffectVolume(S::Long, 0.5f, &walker); }, 0.5 * Effects * far},
        {[] { AudioUtil::PlayEffectVolume(S::Loop, 0.5f); }, 0.5 * Effects * Effects * Effects}, // and its bus
        {[&] { AudioUtil::Play3DEffectVolume(S::Loop, 0.5f, &walker); }, 0.5 * Effects * Effects},
        {[] { AudioManager::PlayEvent({S::Loop}); }, Effects},
        {[] { AudioManager::PlayEvent({S::Loop}, 0, "Voice"); }, Effects},
        {[] { AudioManager::PlayEvent({S::Shot}, 1.4f); }, 1}, // a UI bus follows no global volume
        {[] { AudioUtil::PlayBG(S::Long, true, true); }, Tracks * Tracks},
        {[] { AudioUtil::PlayBG(S::Music, true, true); }, Tracks * Tracks},
        {[] { AudioUtil::SetBGVolume(AudioManager::PlayBG(S::Music, true, true), 0.5f); }, 0.5 * Tracks * Tracks},
        {[&] { AudioManager::PlayBG(scene.clip, true, true); }, 1},
        {[&] { AudioUtil::SetBGVolume(scene.manager->_PlayBG(scene.clip, true, true, "")->GetID(), 0.3f); }, 0.3},
        {[&] {
             // The same clip plays at 1 in an earlier row, so the global volume reaches it only
             // when it changes. That is why it is moved away from Tracks and back.
             AudioManager::PlayBG(scene.clip, true, true);
             AudioManager::BGMVolume(0.4f);
             AudioManager::BGMVolume(Tracks);
         },
            Tracks},
    };
    for (const auto& test : cases) {
        CAPTURE(&test - cases);
        test.first();
        CHECK(scene.Step(30) == Level(test.second));
        CHECK(scene.Peak() == Level(test.second)); // so it did not start louder
        AudioUtil::StopAll(true, true);
        scene.Step(6);
        // Clears the peak, or a loud row would spoil the check of the quiet one after it.
        scene.Peak();
    }
    CHECK(scene.manager->GetTransform().Position() == camera);
}

TEST_CASE("sound: a closed role is silent from the first sample, whatever is written to its sounds") {
    SoundScene scene;
    SceneObject& wind = Scenes::Active().Add("wind");
    auto& emitter = wind.Add<SoundEmitter>();
    emitter.event = {scene.Music};
    emitter.channel = "BG";

    std::vector<Ref<ISound>> sounds;
    auto playAll = [&] {
        // The size of the list is read before the insertion, so the Long tracks are named 0, 5 and
        // 10, while "own" is used again in every round.
        sounds.insert(sounds.end(),
            {AudioUtil::PlayEffect(scene.Long), AudioUtil::PlayEffect(scene.Loop),
                AudioManager::PlayEvent({scene.Loop}, 0, "Voice"),
                AudioUtil::MixBG(scene.Long, true, std::to_string(sounds.size()), 0),
                AudioUtil::MixBG(scene.Music, true, "own", 0)});
        emitter.Stop();
        emitter.Play();
    };
    playAll();
    // Five sounds and the emitter play at level 1 each.
    CHECK(scene.Step(30) == Level(6));
    AudioUtil::PauseEffect(sounds[0]->GetID());

    // With the manager's pass switched off, only what is written at once can keep the sounds silent.
    for (bool hasPass : {false, true}) {
        scene.manager->SetEnabled(hasPass);
        scene.manager->SyncConfig(0, 0, 1, 1);
        scene.Peak();
        playAll();
        AudioManager::PlayEffect(scene.clip);
        // Resuming a paused effect is one more way in which it could become audible.
        AudioUtil::ResumeEffect(sounds[0]->GetID());
        for (int frame = 0; frame < 10; ++frame) {
            for (const Ref<ISound>& sound : sounds) {
                // Some sounds have ended by now, and their references are null.
                if (!sound) continue;
                sound->SetVolume(1);
                sound->SetVolumnRatio(1);
                AudioUtil::SetBGVolume(sound->GetID(), 1);
            }
            scene.Step();
        }
        CHECK(scene.Peak() == 0);
    }

    // The six from before return, and the six events and two tracks started since; the effects' clips never started.
    scene.manager->SyncConfig(1, 1, 1, 1);
    CHECK(scene.Step(30) == Level(14));
}

TEST_CASE("sound: switching effects off also silences those that the manager does not track") {
    SoundScene scene;
    SceneObject& source = Scenes::Active().Add("source");
    AudioManager::PlayFMOD3D(scene.Loop, &source);
    CHECK(scene.Step(2) == 1);
    AudioManager::EffectToggle(false);
    AudioManager::EffectVolume(0.5f);
    AudioManager::PlayFMOD3D(scene.Loop, &source);
    CHECK(scene.Step(2) == 0);
    AudioManager::EffectToggle(true);
    // The two loops return at the volume of 0.5 that was set while effects were off, which makes 1
    // together.
    CHECK(scene.Step(2) == 1);

    AudioManager::PlayFMOD3D(scene.Music, &source);
    AudioManager::BGMToggle(false);
    // Music follows the background switch even when it is played as a 3D effect, so only the two
    // loops are heard.
    CHECK(scene.Step(2) == 1);
    scene.manager->Destroy();
    CHECK(scene.Step(2) == 2);
}

TEST_CASE("sound: fades scale the global volume frame by frame") {
    SoundScene scene;
    scene.manager->SyncConfig(1, 1, 0.5f, 0.5f);

    SUBCASE("a clip track fades in from silence, and across to the next") {
        scene.WaitUntilPlaying(*AudioUtil::PlayBG(scene.Long, true, true));
        // The fade takes 20 frames, and the full level is 0.5 * 0.5 = 0.25. Frame 10 gives 0.125.
        for (int frame = 1; frame <= 24; ++frame) CHECK(scene.Step() == Level(0.25 * std::min(frame / 20.0, 1.0)));

        const AnimationCurve curve{{0, 0}, {0.5f, 1}};
        // Long is playing already, so this returns the running track at its full level.
        Ref<ISound> first = AudioUtil::PlayBG(scene.Long, true, true);
        // The new track is stopped at once, so that only the fall of the first is measured. The
        // curve lasts 0.5 seconds, or 10 frames, and its smooth form t * t * (3 - 2 * t) is
        // followed downwards.
        AudioUtil::PlayBG(scene.Other, &curve, true, true)->Stop();
        for (int frame = 1; frame < 10; ++frame) {
            const double t = frame / 10.0;
            CHECK(scene.Step() == Level(0.25 * (1 - t * t * (3 - 2 * t))));
        }
        scene.Step(2);
        CHECK(!first);
    }

    SUBCASE("a sound keeps the level of its last fade, and is faded out from there") {
        for (const std::string& file : {scene.Long, scene.Music}) {
            CAPTURE(file);
            Ref<ISound> track = AudioUtil::PlayBG(file, true, true);
            const float full = scene.Step(30);
            // The level goes from 1 to 0.3 in 10 frames of 0.05 seconds, which is 0.07 a frame,
            // and then stays there.
            track->Start(0.5f, 1, 0.3f, false);
            for (int frame = 1; frame <= 15; ++frame)
                CHECK(scene.Step() == Level(full * std::max(1 - 0.07 * frame, 0.3)));

            const float before = scene.Step();
            // The other track is made silent, so the measured level is that of the falling one
            // alone.
            AudioUtil::PlayBG(file == scene.Long ? scene.Other : scene.Loop, true, true)->SetVolume(0);
            const float falling = scene.Step();
            CHECK(falling < before);

            AudioUtil::PlayBG(file, true, true); // Comes back from where it is.
            CHECK(scene.Step() > falling);
            AudioUtil::FadeOutAll(0.1f, 0.1f);
            scene.Step(30);
            CHECK(!track);
            AudioUtil::StopAll(true, true);
            scene.Step(6);
        }
    }

    SUBCASE("a quiet sound falls from its steady level") {
        for (const std::string& file : {scene.Long, scene.Loop})
            for (bool isTrack : {false, true}) {
                CAPTURE(file);
                CAPTURE(isTrack);
                Ref<ISound> sound = isTrack ? AudioUtil::PlayBG(file, true, true) : AudioUtil::PlayEffect(file);
                if (!isTrack) sound->Start(0.1f, 1, 0.4f, false);
                const float steady = scene.Step(30);
                // The quietest case is the loop as an effect, with 0.5 * 0.5 * 0.5 * 0.4 = 0.05.
                REQUIRE(steady > 0.04f);

                // The time is no multiple of a frame: after 7 frames about a tenth of the level is
                // left, and the eighth would pass zero, so it has to stop there.
                AudioUtil::FadeOutAll(0.39f, 0.39f);
                for (int frame = 1; frame <= 8; ++frame)
                    CHECK(scene.Step() == Level(steady * std::max(1 - frame * 0.05 / 0.39, 0.0)));
                CHECK(!sound);
            }
    }
}

TEST_CASE("sound: a group of higher order ducks the others along their smoothed curves") {
    SoundScene scene(true);
    AudioUtil::PlayBG(scene.Music, true, true);
    AudioUtil::PlayEffectVolume(scene.Loop, 0.25f)->SetGroup(1); // is ducked with its group, but never counts into it

    // Models a group's volume. The time runs forwards or backwards within the curve, and the value
    // covers half of the way to the curve in each frame. For music, the first step sets the time
    // to 0.05 and the target to 0.28, so the value becomes 0.14.
    struct Group {
        double low, high, length, time = 0, value = 0;
        void Step(bool isIn) {
            time = std::clamp(time + (isIn ? 0.05 : -0.05), 0.0, length);
            value += (low + (high - low) * time / length - value) * 0.5;
        }
    } music{0.2, 1, 0.5}, horn{0.5, 0.9, 0.2};

    int hornId = 0;
    for (int frame = 0; frame < 60; ++frame) {
        CAPTURE(frame);
        if (frame == 20) hornId = AudioManager::MixBG(scene.Music, true, "horn", 1);
        // The exchange sets hornId to 0 in the same frame, since 0 means below that no horn is
        // playing.
        if (frame == 40) AudioUtil::StopBG(std::exchange(hornId, 0));

        // Compared before the model steps, because a frame is heard with the values of the frame
        // before. The effect adds 0.25 to the horn's group, whose own track counts 1.
        CHECK(scene.Step() == Level(music.value + horn.value * (hornId ? 1.25 : 0.25)));
        music.Step(!hornId);
        horn.Step(hornId);
    }
}

TEST_CASE("sound: an ambient emitter in the channel BG follows its layer, the background volume and group 0") {
    SoundScene scene(true);
    AudioManager::BGMVolume(0.5f);
    SceneObject& wind = Scenes::Active().Add("wind");
    auto& emitter = wind.Add<SoundEmitter>();
    emitter.event = {scene.Loop};
    emitter.channel = "BG";
    wind.Add<AmbientEmitter>();
    CHECK(scene.Step(5) == 0);

    wind.layer = 11;
    CHECK(scene.Step(40) == Level(0.5));
    // A track of higher order ducks group 0 even when it is silent itself, here to 0.2.
    AudioUtil::MixBG(scene.Music, true, "", 1)->SetVolume(0);
    CHECK(scene.Step(40) == Level(0.5 * 0.2));

    wind.layer = 0;
    CHECK(scene.Step(6) == 0);
    // Only the silent track is left, so the emitter has given up its instance and not just turned
    // it down.
    CHECK(SoundEvents::InstanceCount() == 1);
}

TEST_CASE("sound: table rows draw their volume and choose their kind of play") {
    SoundScene scene;
    scene.game.Framework<SoundTestGame>().rows = {{1, 0, 0, scene.Long, "", {80, 40}, true},
        {2, 0, 0, scene.Long, "", {0, 0}, false}, {3, 0, 2, scene.Long, "", {50, 50}, false},
        {4, 0, 1, scene.Music, "", {10, 10}, false}};
    // Ids 0 and 5 are not in the table, row 2 has no volume, and row 3 has a kind that does not
    // play.
    for (uint32_t id : {0, 2, 3, 5}) CHECK(!AudioUtil::PlayID(id, nullptr));

    std::set<float> levels;
    for (int i = 0; i < 10; ++i) {
        SceneObject& source = Scenes::Active().Add("source");
        Ref<ISound> sound = AudioUtil::PlayID(1, &source.GetTransform());
        // The volume is drawn anew for each play, from a range in percent whose ends may stand in
        // either order. Ten different levels between 0.4 and 0.8 are expected.
        levels.insert(scene.Step(8));
        // The sound belongs to its source and ends with it.
        DestroyNow(&source);
        CHECK(scene.Step() == 0);
        CHECK(!sound);
    }
    CHECK(levels.size() == 10);
    CHECK(*levels.begin() >= 0.4f);
    CHECK(*levels.rbegin() <= 0.8f);

    AudioUtil::PlayID(4, Vector3::Zero, true);
    // Row 4 plays as a track, and its volume of 10 percent is not applied.
    CHECK(scene.Step() == 1);
    // The label changes the running track without starting it again, so it can be silenced and
    // brought back.
    AudioManager::SetBGParameterLabel("Silence");
    CHECK(scene.Step(3) == 0);
    AudioManager::SetBGParameterLabel("Loop");
    CHECK(scene.Step() == 1);
}
