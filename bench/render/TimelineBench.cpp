#include "../Allocations.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/timeline/Director.h"

#include <benchmark/benchmark.h>

using namespace engine;

// A frame of a looping timeline with 16 actor tracks, each of which shakes its object. With 1,000 clips of about two
// seconds, one is active on each track; the reference has only 16 clips, which last the whole time.
static void PlayShakes(benchmark::State& state) {
    constexpr int TrackCount = 16;
    constexpr double Seconds = 125;
    const auto clipCount = static_cast<int>(state.range(0));

    auto& director = Scenes::Active().Add("director").Add<Director>();
    std::string tracks;
    for (int track = 0; track < TrackCount; ++track) {
        const int count = (clipCount + track) / TrackCount;
        std::string clips;
        for (int i = 0; i < count; ++i)
            clips += std::string(i ? "," : "") +
                R"({"type": "ActorPlayableAsset", "vParams": ["3:1,1,1,30,20,10,1"], "start": )" +
                std::to_string(Seconds * i / count) + R"(, "duration": )" + std::to_string(Seconds / count) + "}";

        const std::string name = std::to_string(track);
        tracks += std::string(track ? "," : "") + R"({"type": "ActorTrackAsset", "name": ")" + name +
            R"(", "clips": [)" + clips + "]}";
        director.bindings.push_back({name, &Scenes::Active().Add(name)});
    }

    Timeline* timeline = nullptr;
    if (const std::string error = Timeline::Read(R"({"tracks": [)" + tracks + "]}", timeline); !error.empty())
        return state.SkipWithError(error.c_str());
    director.timeline = timeline;
    director.wrapMode = TimelineWrap::Loop;
    director.Play();
    Engine::Step(1 / 30.0);

    const int64_t before = allocations;
    for (auto _ : state) Engine::Step(1 / 30.0);
    state.counters["allocations"] = static_cast<double>(allocations - before);

    DestroyNow(timeline);
    Engine::ShutDown();
}
BENCHMARK(PlayShakes)->Name("Timeline/clips")->Arg(16)->Arg(1000);
