/*
 * Measures what it costs per frame to keep 500 objects attached to moving slots, once with a
 * minimal copying component and once with real particle effects. Both benchmarks go through
 * StepOnSlots, which builds the scene, warms it up, times whole engine steps and reports
 * allocations and live particles. They differ only in the callback that fills each effect object.
 */
#include "../Allocations.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "render/effects/ParticleController.h"

#include <benchmark/benchmark.h>

using namespace morvane;

// A frame with 500 effects on moving slots while the frame log is off. The reference is 500 bare components that copy
// their slot's position and Euler angles.
namespace {
constexpr int EffectCount = 500, ParticlesEach = 40;

class SlotCopier : public Component {
    TYPE(SlotCopier, Component)
public:
    Ref<Transform> slot;
    void Update() override {
        GetTransform().SetPosition(slot->Position());
        GetTransform().SetEulerAngles(slot->EulerAngles());
    }
};
REGISTER(SlotCopier)

template<class Attach> void StepOnSlots(benchmark::State& state, const Attach& attach) {
    std::vector<Transform*> slots;
    for (int i = 0; i < EffectCount; ++i) {
        slots.push_back(&Scenes::Active().Add("slot").GetTransform());
        slots.back()->SetEulerAngles({10, static_cast<float>(i), 0});
        // The effect object starts inactive, so the callback can add components and set their
        // fields first; it must activate the object itself.
        attach(Scenes::Active().Add("effect", false), *slots.back());
    }
    auto frame = [&] {
        // The slots move on each frame, from 0 to 63 and back to 0, so a binding cannot profit
        // from a slot at rest.
        for (Transform* slot : slots) slot->SetLocalPosition({static_cast<float>(theClock.frameCount % 64), 0, 0});
        Engine::Step(1 / 30.0);
    };
    // 200 frames of 1/30 s are almost seven seconds of game time, in which start-up work and
    // buffer growth can happen before the allocations are counted.
    for (int i = 0; i < 200; ++i) frame();

    const int64_t before = allocations;
    for (auto _ : state) frame();
    // The difference is taken before the counters are filled in, as that may allocate as well. It
    // is the total over all timed frames, not a mean.
    const int64_t allocated = allocations - before;

    int particles = 0;
    for (const ParticleSystem* system : Scenes::FindAll<ParticleSystem>()) particles += system->ParticleCount();
    state.counters["allocations"] = static_cast<double>(allocated);
    state.counters["particles"] = particles;
    Engine::ShutDown();
}

void BareSlotCopiers(benchmark::State& state) {
    StepOnSlots(state, [](SceneObject& object, Transform& slot) {
        object.Add<SlotCopier>().slot = &slot;
        object.SetActive(true);
    });
}
BENCHMARK(BareSlotCopiers)->Unit(benchmark::kMicrosecond);

// The arguments: whether the particles are in world space, and whether the binding has an Euler offset.
void SlotBoundEffects(benchmark::State& state) {
    StepOnSlots(state, [&](SceneObject& object, Transform& slot) {
        auto& effect = object.Add<ParticleController>();
        auto& system = object.Add<ParticleSystem>();
        system.loop = true;
        system.rate = ParticlesEach;
        system.worldSpace = state.range(0);
        object.SetActive(true);
        effect.BindSlot(&slot, {}, {0, state.range(1) ? 90.0f : 0, 0}, ESlotBindBit{3});
    });
}
BENCHMARK(SlotBoundEffects)->ArgsProduct({{0, 1}, {0, 1}})->Unit(benchmark::kMicrosecond);
}
