/*
 * Times a frame of a UI with 2,000 graphics when nothing changes, when the pointer moves and when
 * 200 images change. Fill builds the scene and steps it three times, which keeps the first frames
 * out of the timing, and Engine::ShutDown closes each run. PlainSearch works without the engine
 * and gives a scale for finding what lies under a point.
 */
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/InputModule.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"

#include <benchmark/benchmark.h>

using namespace engine;

namespace {
constexpr int Canvases = 10, GraphicsEach = 200;

// Builds ten stacked canvases, each with ten panels of twenty graphics: 2,000 graphics in all.
std::vector<UIImage*> Fill() {
    std::vector<UIImage*> images;
    for (int c = 0; c < Canvases; ++c) {
        SceneObject& root = Scenes::Active().Add("canvas");
        root.Add<Canvas>().sortingOrder = c;
        SceneObject* panel = nullptr;
        for (int i = 0; i < GraphicsEach; ++i) {
            // True for i = 0, so panel is set before the first child needs it. A panel counts as
            // one of its own twenty graphics and has 19 children.
            const bool isPanel = i % 20 == 0;
            SceneObject& object = (isPanel ? root : *panel).AddChild("graphic");
            UIRect& rect = UIRect::Of(object);
            rect.SetSizeDelta(isPanel ? Vector2{600, 60} : Vector2{28, 40});
            // Panels are 60 apart, which equals their height, from -300 to 240. Children are 30
            // apart and 28 wide, from -270 to 270.
            rect.SetAnchoredPosition(isPanel ? Vector2{0, static_cast<float>(i * 3 - 300)}
                                             : Vector2{static_cast<float>(i % 20 * 30 - 300), 0});
            // Every fourth graphic is a text, which leaves 150 images per canvas. Panels have
            // multiples of 20 and so are always images.
            if (i % 4 == 3) object.Add<UIText>().SetText("text");
            else images.push_back(&object.Add<UIImage>());
            if (isPanel) panel = &object;
        }
    }
    SceneObject& events = Scenes::Active().Add("events");
    events.Add<EventSystem>();
    events.Add<InputModule>();
    for (int i = 0; i < 3; ++i) Engine::Step(0.01);
    return images;
}
}

static void FrameWithoutChanges(benchmark::State& state) {
    Fill();
    for (auto _ : state) Engine::Step(0.01);
    Engine::ShutDown();
}
BENCHMARK(FrameWithoutChanges)->Unit(benchmark::kMicrosecond);

static void FrameWithPointerMove(benchmark::State& state) {
    Fill();
    int x = 0;
    for (auto _ : state) {
        // Sweeps x from 400 to 899 and starts again, so the pointer has moved in every frame.
        theInput.MoveMouse({static_cast<float>(400 + ++x % 500), 375});
        Engine::Step(0.01);
    }
    Engine::ShutDown();
}
BENCHMARK(FrameWithPointerMove)->Unit(benchmark::kMicrosecond);

// The reference: tests a point against the same number of rectangles in a plain array.
static void PlainSearch(benchmark::State& state) {
    std::vector<Rect> rects(Canvases * GraphicsEach, {0, 0, 10, 10});
    float x = 20;
    for (auto _ : state) {
        int hits = 0;
        for (const Rect& rect : rects) hits += rect.Contains({x, 5});
        benchmark::DoNotOptimize(hits);
        // Makes the compiler treat x as changed, so it can't compute the hits once and reuse them.
        benchmark::DoNotOptimize(x);
    }
}
BENCHMARK(PlainSearch)->Unit(benchmark::kMicrosecond);

// With argument 0 only colours change. With 1 sizes change too, which rebuilds the meshes.
static void Change200Images(benchmark::State& state) {
    std::vector<UIImage*> images = Fill();
    // These are the 150 images of the first canvas and 50 of the second. The other eight canvases
    // stay unchanged.
    images.resize(200);
    float step = 0;
    for (auto _ : state) {
        // Differs from the previous frame's value each time, so every write is a real change.
        step = step < 1 ? step + 0.01f : 0;
        for (UIImage* image : images) {
            image->SetColor({1, step, 0});
            if (state.range(0)) image->GetRect().SetSizeDelta({20 + step, 20});
        }
        Engine::Step(0.01);
    }
    Engine::ShutDown();
}
BENCHMARK(Change200Images)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
