/*
 * Builds the small game that the sound tests run in and measures what it plays. The constructor
 * writes generated clips and an event bank to a temporary folder, starts the game on them and
 * wires up an AudioManager. Step and Peak then read the recording of the global mixer, divided by
 * the signal height, so that one sound at full volume reads as 1.
 */
#include "SoundScene.h"

#include "engine/audio/AudioClip.h"
#include "engine/scene/SceneText.h"

namespace morvane {

REGISTER(SoundTestGame)

void SoundTestGame::Use(AudioManager& manager) { m_pAudioManager = &manager; }

// A power of two, so the division in Step and Peak is exact and tests can compare levels with ==.
static constexpr float SignalHeight = 0.5f;

static std::string WriteSoundContent(const std::string& content) {
    auto write = [&](const std::string& name, const std::string& bytes) {
        REQUIRE(WriteFile(content + "/Assets/" + name, bytes));
    };
    // At 1000 samples per second, 8000 samples last 8 s and 330 last 0.33 s, which is between six
    // and seven frames.
    auto constant = [](int samples) { return Waveform{1000, std::vector(samples, SignalHeight)}.ToWav(); };

    write("Long.wav", constant(8000));
    write("Other.wav", constant(8000));
    write("Short.wav", constant(330));
    write("Kept.wav", constant(330));
    // Exists but holds no clip, while Missing.wav is never written: two different ways for a load
    // to fail.
    write("Text.txt", "no clip");
    write("Bank.asset", R"({"type": "SoundBank", "events": [
        {"path": "event:/Music", "clip": "asset:Assets/Kept.wav", "loop": true, "bus": "bus:/Music", "parameters": [
            {"name": "Parameter", "choices": [[0, "Loop", "asset:Assets/Kept.wav"], [1, "Silence"]]}]},
        {"path": "event:/Loop", "clip": "asset:Assets/Kept.wav", "loop": true, "bus": "bus:/Effects", "fadeOut": 0.2},
        {"path": "event:/Shot", "clip": "asset:Assets/Kept.wav", "bus": "bus:/UI"}]})");
    return content;
}

SoundScene::SoundScene(bool hasMixers)
    : game(folder / "game", WriteSoundContent(folder / "content"), SoundTestGame::type) {
    // The extra reference keeps the bank loaded for the whole test.
    FileSystemUtil::LoadAsset("Assets/Bank.asset", false, true, true)->Grab();
    clip = FileSystemUtil::LoadAsset("Assets/Kept.wav", false, true, true)->GetOrigin<AudioClip>();

    // Added inactive, so that the manager has its objects, buses and mixer groups before SetActive
    // wakes it.
    SceneObject& system = Scenes::Active().Add("sound", false);
    manager = &system.Add<AudioManager>();
    manager->BG = &system.AddChild("tracks");
    manager->Effecter = &system.AddChild("effects");
    using enum AudioManager::EBusType;
    manager->FModBus = {{BGM, "bus:/Music"}, {UI, "bus:/UI"}, {Effect, "bus:/Effects"}, {Ambient, ""}};
    if (hasMixers)
        manager->mixerGroups = {
            {0, 0, AnimationCurve::Linear(0, 0.2f, 0.5f, 1)}, {1, 3, AnimationCurve::Linear(0, 0.5f, 0.2f, 0.9f)}};
    system.SetActive(true);

    game.Framework<SoundTestGame>().Use(*manager);
    theMixer.isRecording = true;
}

// The clips' last sample is not looked at: it is interpolated toward silence.
float SoundScene::Step(int frames) {
    game.Run(frames, Frame);
    return theMixer.recording.samples.back() / SignalHeight;
}

float SoundScene::Peak() {
    std::vector<float>& samples = theMixer.recording.samples;
    float peak = samples.empty() ? 0 : std::ranges::max(samples);
    samples.clear();
    return peak / SignalHeight;
}

void SoundScene::WaitUntilPlaying(const ISound& sound) {
    // A sound that never starts fails the test after 50 frames, 2.5 s, instead of hanging it.
    for (int frames = 0; !sound.IsPlaying(); ++frames) {
        REQUIRE(frames < 50);
        Step();
    }
}

int SoundScene::References(const std::string& file) {
    return FileSystemUtil::FindAndLoadAsset(file, false, true, false)->RefCnt();
}

}
