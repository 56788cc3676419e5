/*
 * Plays events through SoundEvents and SoundEmitter and reads the resulting gain straight from the
 * mix. The clips are constant signals, so the last sample of a frame shows which sounds are
 * playing and how loud. The Bank fixture registers two events before each test, and afterwards
 * shuts the engine down before it destroys the bank and the clips. Volume, fades and the end of an
 * instance show only after a Step.
 */
#include "engine/audio/Mixer.h"
#include "engine/audio/SoundBank.h"
#include "engine/audio/SoundEmitter.h"
#include "engine/audio/SoundEvents.h"
#include "engine/base/Log.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"

#include <doctest/doctest.h>

using namespace engine;
using doctest::Approx;

namespace {

// A bank of constant signals, so that a sample of the mix is the sum of the gains.
struct Bank {
    Bank() {
        // The loop has gain 0.5, fades out over 0.4 seconds and is silent from distance 10; Mood
        // selects the full clip from 0 and the quarter clip from 2. The shot has gain 1, no fade
        // and no falloff, and lasts 12000 / 48000 = 0.25 seconds.
        bank->events = {{"event:/Loop", &full, true, 0.5f, 0.4f, "bus:/A", 10,
                            {{"Mood", {{0, "Calm", &full}, {2, "Tense", &quarter}}}}},
            {"event:/Shot", &full, false, 1, 0, "", 0, {}}};
        // Runs after the events are filled in, so that it sees them.
        bank->OnEnable();
        theMixer.isRecording = true;
    }
    ~Bank() {
        Engine::ShutDown();
        for (EngineObject* object : std::initializer_list<EngineObject*>{bank.Get(), &full, &quarter})
            DestroyNow(object);
        DestroyDue();
    }

    // Mixes one frame of 0.1 seconds, which is 4800 samples, and returns the last of them.
    static float Step() {
        Engine::Step(0.1);
        return theMixer.recording.samples.back();
    }

    AudioClip& full = AudioClip::Make("full", {48000, std::vector(12000, 1.0f)});
    AudioClip& quarter = AudioClip::Make("quarter", {8000, std::vector(100, 0.25f)});
    Ref<SoundBank> bank = Create<SoundBank>();
};

}

TEST_CASE_FIXTURE(Bank, "events: gain is event x instance x bus, and a stop fades before the handle dies") {
    SoundEvents::Bus("bus:/A").volume = 0.8f;
    Ref<EventInstance> loop = SoundEvents::CreateInstance("event:/Loop");
    loop->volume = 0.5f;
    loop->Start();
    // A released instance plays on and is freed once it has stopped, so the handle stays valid
    // until then.
    loop->Release();
    // 0.5 of the event x 0.5 of the instance x 0.8 of the bus.
    CHECK(Step() == Approx(0.2));

    loop->Stop(true);
    // The fade of 0.4 seconds spans four frames, each of which takes a quarter of 0.2 away; the
    // fourth reaches zero.
    for (double expected : {0.15, 0.1, 0.05}) CHECK(Step() == Approx(expected));
    CHECK(loop);
    Step();
    CHECK(Step() == 0);
    CHECK(!loop);
    CHECK(theMixer.VoiceCount() == 0);
}

TEST_CASE_FIXTURE(Bank, "events: a stop notification that throws is logged, and the instance is freed") {
    EventInstance& shot = *SoundEvents::CreateInstance("event:/Shot");
    shot.SetCallback([](uint32_t, EventInstance*, void*) -> int { throw std::runtime_error("deaf"); },
        EventInstance::StoppedCallback);
    shot.Start();
    shot.Release();
    log::Capture log;
    for (int frame = 0; frame < 5; ++frame) Step();
    CHECK(SoundEvents::InstanceCount() == 0);
    CHECK(log.Text() == "error: the stop notification of a sound failed: deaf\n");
}

TEST_CASE_FIXTURE(Bank, "events: a delay counts 30000 units a second, to the sample") {
    EventInstance& shot = *SoundEvents::CreateInstance("event:/Shot");
    // 4500 / 30000 = 0.15 seconds, or 7200 samples. The start thus falls in the middle of the
    // second frame, so it can't be rounded to a frame.
    shot.scheduleDelay = 4500;
    shot.Start();
    Step();
    Step();
    CHECK(theMixer.recording.samples[7199] == 0);
    CHECK(theMixer.recording.samples[7200] == 1);
}

TEST_CASE_FIXTURE(Bank, "events: parameters choose the clip, and unloading the bank stops it") {
    Ref<EventInstance> loop = SoundEvents::CreateInstance("event:/Loop");
    loop->Start();
    Step();
    // A value beyond the last threshold keeps the last clip: 0.25 x 0.5 = 0.125.
    CHECK(loop->SetParameter("Mood", 5));
    CHECK(Step() == Approx(0.125));
    CHECK(!loop->SetParameterLabel("Mood", "Unheard of"));
    CHECK(!loop->SetParameter("Other", 0));
    CHECK(loop->SetParameterLabel("Mood", "Calm"));
    CHECK(Step() == Approx(0.5));

    DestroyNow(bank.Get());
    // The handle outlives the bank, so these calls must do nothing instead of reaching for the
    // event that is gone.
    loop->Stop(true);
    loop->Start();
    CHECK(Step() == 0);
    CHECK(!loop->IsPlaying());
    CHECK(!SoundEvents::CreateInstance("event:/Loop"));
}

TEST_CASE_FIXTURE(Bank, "emitters: a loop falls off linearly and ends with its object, but a one-shot outlasts it") {
    SceneObject& object = Scenes::Active().Add("emitter");
    auto& emitter = object.Add<SoundEmitter>();
    emitter.event = {"event:/Loop"};
    emitter.allowFadeOut = false;
    emitter.Play();
    // A second Play must not add a second loop, or the first distance would give 1 instead of 0.5.
    emitter.Play();
    for (float distance : {0.0f, 4.0f, 10.0f, 30.0f}) {
        object.GetTransform().SetPosition({0, distance, 0});
        // At distance 4 this is 0.5 x 0.6 = 0.3; from 10 on it stays at zero and doesn't turn
        // negative.
        CHECK(Step() == Approx(0.5 * std::max(0.0, 1 - distance / 10.0)));
    }

    auto& click = object.Add<SoundEmitter>();
    click.event = {"event:/Shot"};
    click.Play();
    SoundEvents::PlayOneShotAttached("event:/Loop", &object);
    DestroyNow(&object);
    // The object stood at distance 30, where the loops are silent, so the 1 comes from the shot,
    // which has no falloff and goes on without its object.
    CHECK(Step() == 1);
    for (int frame = 0; frame < 5; ++frame) Step();
    CHECK(SoundEvents::InstanceCount() == 0);

    // A pooled object may be reused at once, and so never be seen inactive.
    Tracked use;
    SoundEvents::PlayOneShotAttached("event:/Loop", &Scenes::Active().Add("pooled"), &use);
    Step();
    CHECK(SoundEvents::InstanceCount() == 1);
    // The object still exists and is active; the expired use alone has to end the sound.
    use.Expire();
    for (int frame = 0; frame < 5; ++frame) Step();
    CHECK(SoundEvents::InstanceCount() == 0);
}
