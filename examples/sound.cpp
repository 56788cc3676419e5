// Sound: a walk from town into a fight. Music cross-fades, steps recede, a horn ducks the music and the player mutes.
// Writes what was heard as a WAV file, and prints its level.
#include "Common.h"
#include "config/sound/AmbientEmitter.h"
#include "config/sound/AudioManager.h"
#include "engine/audio/Mixer.h"
#include "engine/base/Paths.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "services/ServiceGame.h"
#include "services/SoundService.h"
#include "SmallGame.h"

#include <cstdio>
#include <filesystem>
#include <numeric>

using namespace morvane;

static const std::string folder = ".run/sound";
static int town = 0, battle = 0; // The sound ids of the two tunes.

// Plays for a while, and prints the level of what was mixed and the volumes of the tunes at the end.
static void Listen(double seconds, const std::string& what = "") {
    const std::vector<float>& samples = theMixer.recording.samples;
    const size_t first = samples.size();
    const double start = theClock.time;
    for (int frame = 0; frame < std::lround(seconds * 50); ++frame) Engine::Step(0.02);

    const double energy = std::inner_product(samples.begin() + first, samples.end(), samples.begin() + first, 0.0);
    const double level = std::sqrt(energy / (samples.size() - first));
    std::printf("%4.1f s  %4.2f  %6.2f  %5.3f %-20s %s\n", start, AudioUtil::GetBGVolume(town),
        AudioUtil::GetBGVolume(battle), level, std::string(std::lround(level * 100), '#').c_str(), what.c_str());
}

// An emitter plays while its object is on the ambience layer. In the channel "BG" it counts as background.
static SceneObject& AddWind() {
    SceneObject& wind = Scenes::Active().Add("wind");
    wind.layer = AmbientEmitter::AmbienceLayer;
    auto& emitter = wind.Add<SoundEmitter>();
    emitter.event = {SoundService::AmbienceEvent};
    emitter.channel = "BG";
    wind.Add<AmbientEmitter>();
    return wind;
}

int main() {
    LogOnlyProblems();

    // The sample game's services create the sound manager, and load the bank and the table of
    // game/content/Assets/Sound.
    std::filesystem::remove_all(folder);
    SmallGame game(folder, "game/content", ServiceGame::type);
    theMixer.isRecording = true;
    std::puts("  time  town  battle  level of the mix (RMS)");

    SceneObject& wind = AddWind();
    town = SoundService::Play(ESound::TownMusic)->GetID();
    Listen(0.5, "the town's music fades in, over the wind");
    Listen(1.5);

    // The listener is the main camera, here at the origin. The music rests so that the steps stand out.
    AudioUtil::PauseBG(town);
    Transform& scout = Scenes::Active().Add("scout").GetTransform();
    for (int metres = 4; metres <= 44; metres += 10) {
        scout.SetPosition({0, 0, static_cast<float>(metres)});
        const ISound* step = SoundService::Play(ESound::Step, &scout);
        const std::string share = FormatFixed(step->Get3DRatio() * 100, 0);
        Listen(0.4, "music paused; a step " + std::to_string(metres) + " m away, at " + share + " %");
    }
    AudioUtil::ResumeBG(town);
    Listen(1, "the music goes on");

    // A new tune fades the old one out along the manager's curve.
    wind.layer = 0;
    battle = SoundService::Play(ESound::BattleMusic)->GetID();
    Listen(0.4, "the fight begins: the tunes cross-fade");
    Listen(0.3);
    Listen(1.3);
    for (int hit = 0; hit < 2; ++hit) {
        SoundService::Play(ESound::Hit);
        Listen(0.3, "a hit");
    }

    // The horn's mixer group has the higher order.
    SoundService::PlayHorn();
    Listen(0.2, "a horn ducks the music");
    Listen(1.8);
    Listen(1, "the horn has ended, and the music returns");

    SoundService::Play(ESound::Click);
    Listen(0.2, "the player clicks in the options");
    AudioManager::BGMToggle(false);
    AudioManager::EffectToggle(false);
    SoundService::Play(ESound::Hit);
    Listen(1, "muted: neither music nor hit is heard");

    const std::string file = folder + "/walk.wav";
    if (!WriteFile(file, theMixer.recording.ToWav())) return 1;
    std::printf("Listen to it: %s\n", file.c_str());
}
