/*
 * Moves a humming emitter around the camera to see when the ambience of a building starts.
 */
#include "config/city/BuildingBGSEmitter.h"
#include "engine/audio/SoundBank.h"
#include "engine/audio/SoundEvents.h"
#include "render/Stage.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("building ambience: starts once for each approach or showing, and only on its layer") {
    SoundBank& bank = Keep(*Create<SoundBank>());
    AudioClip& clip = Keep(AudioClip::Make("hum", {8000, std::vector(800, 0.5f)}));
    bank.events = {{"event:/Hum", &clip, true, 1, 0, "", 10, {}}};
    bank.OnEnable();
    stage::SpawnCamera();
    stage::Run(1);

    auto& emitter = stage::Place<SoundEmitter>();
    emitter.event = {"event:/Hum"};
    emitter.overrideMaxDistance = 10;
    emitter.Owner().layer = 11;
    emitter.Owner().Add<BuildingBGSEmitter>();
    // Places the emitter relative to the camera and gives it a few frames to react.
    auto playsAt = [&](float distance) {
        emitter.GetTransform().SetPosition(CameraKit::GetTransform()->Position() + Vector3{distance, 0, 0});
        stage::Run(5);
        return emitter.IsPlaying();
    };

    CHECK_FALSE(playsAt(11));
    CHECK(playsAt(9));
    // Once stopped, it stays silent while in range, even when it comes closer. It has to go beyond
    // 10 and return to start again.
    emitter.Stop();
    CHECK_FALSE(playsAt(5));
    CHECK_FALSE(playsAt(11));
    CHECK(playsAt(9));

    // Hiding and showing counts as a new approach, without any change of distance.
    emitter.Owner().SetActive(false);
    CHECK_FALSE(playsAt(9));
    emitter.Owner().SetActive(true);
    CHECK(playsAt(9));

    emitter.Owner().layer = 0;
    CHECK_FALSE(playsAt(9));
    Engine::ShutDown();
}
