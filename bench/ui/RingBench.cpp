/*
 * Times a frame of a carousel with 21 items while it turns and while it rests, beside a loop that
 * computes the poses itself. RingCanvas supplies a fresh scene for each run, and all three
 * benchmarks include a full engine step, so their times compare directly.
 */
#include "engine/scene/Engine.h"
#include "engine/ui/graphics/UIImage.h"
#include "FreshCanvas.h"
#include "ui/widgets/ring/CricleList.h"

#include <benchmark/benchmark.h>
#include <cmath>

using namespace morvane;

namespace {

constexpr int RingSize = 21, FramesPerTurn = 20;
constexpr float RingFrame = 1 / 60.0f;

// A canvas with an item prefab, alone in the scene.
struct RingCanvas {
    SceneObject& root = FreshCanvas();
    SceneObject& ring = UIRect::Of(root.AddChild("ring")).Owner();
    SceneObject& prefab = root.AddChild("item", false);

    RingCanvas() { prefab.Add<UIImage>(); }
    ~RingCanvas() { DestroyNow(&root); }

    CricleList& AddCarousel() {
        auto& carousel = ring.Add<CricleList>();
        // The template, page size and scale are set before Init, which starts the carousel.
        carousel.Template = &prefab;
        carousel.OnePageNum = RingSize;
        carousel.SelectScale = {1.3f, 1.3f, 1};
        carousel.Init(100, 0);
        // Ten seconds of frames let the opening movement end before the timing.
        for (int i = 0; i < 600; ++i) Engine::Step(RingFrame);
        return carousel;
    }
};

}

// A frame of a carousel that takes a step three times a second, and so never rests.
static void CarouselTurning(benchmark::State& state) {
    RingCanvas canvas;
    CricleList& carousel = canvas.AddCarousel();
    for (int frame = 0; auto _ : state) {
        // Comes on the first frame and then on every 20th, a third of a second apart.
        if (frame++ % FramesPerTurn == 0) carousel.ScrollTo(true);
        Engine::Step(RingFrame);
    }
}
BENCHMARK(CarouselTurning)->Unit(benchmark::kMicrosecond);

// The reference: a frame that eases, computes and sets as many poses by hand.
static void CarouselByHand(benchmark::State& state) {
    struct Item {
        UIRect* rect;
        float angle = 0, scale = 1;
    };
    RingCanvas canvas;
    std::vector<Item> items;
    for (int i = 0; i < RingSize; ++i) {
        SceneObject& item = canvas.prefab.Clone(&canvas.ring);
        item.SetActive(true);
        items.push_back({&UIRect::Of(item)});
    }

    for (int frame = 0; auto _ : state) {
        // The start advances by one every 20 frames, which moves each item on by one slot.
        for (int place = frame++ / FramesPerTurn; Item & item : items) {
            // Slots run from -10 to 10. In frame 40 the start is 2, so item 0 has slot -8 and item
            // 8 is in the middle. After slot 10 an item wraps to -10.
            const int slot = place++ % RingSize - RingSize / 2;
            // Closes 5 / 60 of the gap per frame. After 20 frames about 18 percent is left, so the
            // items are still moving when the next step comes.
            item.angle = Lerp(item.angle, 10.0f / RingSize * static_cast<float>(slot), 5 * RingFrame);
            item.scale = Lerp(item.scale, slot == 0 ? 1.3f : 1.0f, 5 * RingFrame);

            // Subtracting 90 degrees puts angle 0 straight down, at (0, -1700).
            const float radians = (item.angle - 90) * 0.017453292f;
            item.rect->SetAnchoredPosition(Vector2{std::cos(radians), std::sin(radians)} * 1700);
            item.rect->SetLocalEulerAngles({0, 0, item.angle});
            item.rect->SetLocalScale({item.scale, item.scale, 0});
        }
        Engine::Step(RingFrame);
    }
}
BENCHMARK(CarouselByHand)->Unit(benchmark::kMicrosecond);

static void CarouselAtRest(benchmark::State& state) {
    RingCanvas canvas;
    canvas.AddCarousel();
    for (auto _ : state) Engine::Step(RingFrame);
}
BENCHMARK(CarouselAtRest)->Unit(benchmark::kMicrosecond);
