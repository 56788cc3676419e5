/*
 * Measures animating 60 figures that blend two clips, first through the animation player and then
 * with a hand-written sampler. MakeClip writes a clip as JSON and has it parsed, and Figure builds
 * a tree of scene objects whose names match the paths of the clip's tracks. Both benchmarks
 * therefore move the same bones from the same keys, and differ in how they find, blend and write
 * the values.
 */
#include "actor/model/GraphicAnimationPlayer.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Scene.h"

#include <benchmark/benchmark.h>

using namespace morvane;

namespace {

constexpr int Figures = 60, Bones = 12, Keys = 5;
constexpr float Frame = 1 / 30.0f;

std::string BonePath(int bone) { // three limbs of four bones
    // Bone 6 is the third bone of limb 1, so its path is "1/next/next".
    std::string path = std::to_string(bone / 4);
    for (int level = 0; level < bone % 4; ++level) path += "/next";
    return path;
}

// A loop of one second that moves and turns every bone.
AnimationClip& MakeClip(int seed) {
    std::string tracks;
    for (int bone = 0; bone < Bones; ++bone) {
        std::string keys;
        // The five keys lie at 0, 0.25, 0.5, 0.75 and 1. SampleAndWrite relies on this even
        // spacing to compute a key's index.
        for (int key = 0; key < Keys; ++key)
            keys += (key ? ", [" : "[") + std::to_string(key / (Keys - 1.0)) + ", [" +
                std::to_string((seed + bone * key) % 40) + ", 10, 0]]";
        tracks += (bone ? ", " : "") + (R"({"path": ")" + BonePath(bone)) + R"(", "position": [)" + keys +
            R"(], "rotation": [)" + keys + "]}";
    }

    AnimationClip* clip = nullptr;
    // Read returns an error text, which is empty on success.
    if (!AnimationClip::Read(R"({"isLooping": true, "tracks": [)" + tracks + "]}", clip).empty()) std::abort();
    return *clip;
}

AnimationClip &walk = MakeClip(1), &run = MakeClip(7);

struct Figure {
    SceneObject& root = Scenes::Active().Add("figure");
    std::array<Transform*, Bones> bones{};

    Figure() {
        // Bones must be made in rising order, since each one that does not start a limb becomes a
        // child of the bone before it.
        for (int bone = 0; bone < Bones; ++bone) {
            SceneObject& parent = bone % 4 ? bones[bone - 1]->Owner() : root;
            bones[bone] = &parent.AddChild(bone % 4 ? "next" : std::to_string(bone / 4)).GetTransform();
        }
    }
    // A copy would destroy the same root again, so the benchmarks size their vectors of figures
    // once and never grow them.
    ~Figure() { DestroyNow(&root); }
};

}

// Each figure has 14 states, as the sample's have, and is always in a cross-fade between two of them.
static void FadeByPlayer(benchmark::State& state) {
    std::vector<Figure> figures(Figures);
    // Declared after the figures, so the graphs are destroyed before the animators they write to.
    std::vector<std::unique_ptr<PlayableGraph>> graphs;
    std::vector<GraphicAnimationPlayer*> players;
    for (Figure& figure : figures) {
        PlayableGraph& graph = *graphs.emplace_back(std::make_unique<PlayableGraph>("figure"));
        auto& player = graph.Add<GraphicAnimationPlayer>();
        graph.SetOutput(figure.root.Add<Animator>(), player);
        // Odd ids play walk and even ids run, so a fade between 1 and 2 blends two different
        // clips.
        for (int id = 1; id <= 14; ++id) player.AddClipTracks({{true, 0, id % 2 ? &walk : &run, ""}}, "", id, 0);
        player.Play(1, 1);
        players.push_back(&player);
    }

    int frame = 0;
    for (auto _ : state) {
        // The target is 2 in frames 0 to 9, 1 in frames 10 to 19, and so on. Ten frames last 0.33,
        // less than the fade of 0.5, so each fade is replaced before it ends.
        if (frame % 10 == 0)
            for (GraphicAnimationPlayer* player : players) player->CrossFade(2 - frame / 10 % 2, 1, 0.5f);
        for (auto& graph : graphs) graph->Evaluate(Frame);
        ++frame;
    }
}
BENCHMARK(FadeByPlayer)->Unit(benchmark::kMicrosecond);

// The reference: samples two clips whose keys are evenly spaced, blends them and writes the bones.
static void SampleAndWrite(benchmark::State& state) {
    std::vector<Figure> figures(Figures);
    float time = 0;
    for (auto _ : state) {
        time = std::fmod(time + Frame, 1.0f);
        for (Figure& figure : figures) {
            benchmark::DoNotOptimize(time); // each figure has its own time
            // At time 0.6 the product is 2.4, so key 2 is blended with key 3 by 0.4. The limit of
            // Keys - 2 keeps key + 1 inside the track even if the product rounds up to 4.
            const int key = std::min(static_cast<int>(time * (Keys - 1)), Keys - 2);
            auto sample = [&](const auto& keys) {
                return Lerp(keys[key].value, keys[key + 1].value, time * (Keys - 1) - static_cast<float>(key));
            };
            for (int bone = 0; bone < Bones; ++bone) {
                const ClipTrack &from = walk.Tracks()[bone], &to = run.Tracks()[bone];
                // The time in the loop also serves as the blend weight, so the weight changes from
                // frame to frame.
                figure.bones[bone]->SetLocalPosition(Lerp(sample(from.position), sample(to.position), time));
                figure.bones[bone]->SetLocalRotation(Lerp(sample(from.rotation), sample(to.rotation), time));
            }
        }
    }
}
BENCHMARK(SampleAndWrite)->Unit(benchmark::kMicrosecond);
