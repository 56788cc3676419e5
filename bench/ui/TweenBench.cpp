/*
 * Times one update of 500 eased position tweens in the shared manager, beside a loop that writes
 * the same kind of movement directly. Both move targets from MakeTweenTargets by 16 ms per
 * iteration. The manager outlives the benchmark, so its tweens are cleared at the end.
 */
#include "engine/scene/Scene.h"
#include "ui/tween/VeskTweenerManager.h"

#include <benchmark/benchmark.h>

using namespace morvane;

constexpr int TweenCount = 500, TweenStep = 16, TweenLength = 1000;

static std::vector<Transform*> MakeTweenTargets() {
    std::vector<Transform*> targets;
    for (int i = 0; i < TweenCount; ++i) targets.push_back(&Scenes::Active().Add("target").GetTransform());
    return targets;
}

static void PositionTweens(benchmark::State& state) {
    auto& manager = VeskTweenerManager::getInstance();
    for (Transform* target : MakeTweenTargets()) {
        VeskTweenerParam tween(
            target, TweenLength / 1000.0f, {}, {100, 50, 0}, EEaseType::VESK_CUBIC, EQuationType::VESK_EASE_OUT, 0);
        tween.property = ETweenPropertyType::Position;
        tween.loop = 0;
        manager.addTween(tween, 0);
    }

    for (auto _ : state) manager.update(TweenStep);
    manager.clear();
}
BENCHMARK(PositionTweens)->Unit(benchmark::kMicrosecond);

// The reference: the same eased writes, each on a clock of its own.
static void PositionTweensPlain(benchmark::State& state) {
    const std::vector<Transform*> targets = MakeTweenTargets();
    std::vector<int> clocks(TweenCount);

    for (auto _ : state)
        for (int i = 0; i < TweenCount; ++i) {
            // Wraps instead of ending: 992 + 16 gives 8, so every iteration writes all targets.
            clocks[i] = (clocks[i] + TweenStep) % TweenLength;
            // The share of time left, cubed below for the ease-out. At clock 500 it is 0.5, and
            // the position is 1 - 0.125 = 0.875 of the way.
            const float left = 1 - static_cast<float>(clocks[i]) / TweenLength;
            targets[i]->SetLocalPosition(Vector3{100, 50, 0} * (1 - left * left * left));
        }
}
BENCHMARK(PositionTweensPlain)->Unit(benchmark::kMicrosecond);
