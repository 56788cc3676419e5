/*
 * Measures the render pipeline from two sides: painting a recorded frame into an image, and
 * running the camera step when nothing is recorded. PipelineBench sets up the game and a pipeline
 * asset that overrides the default one, and each benchmark adds the features and cameras it needs.
 * VignetteInPlainLoop uses neither and gives the painted vignette a time to be compared with. The
 * camera benchmark also counts allocations.
 */
#include "../Allocations.h"
#include "engine/render/painter/FramePainter.h"
#include "engine/render/pipeline/CameraLoop.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "render/passes/CustomPassFeature.h"
#include "render/passes/GrabPassFeature.h"
#include "render/passes/ScreenFadeLogic.h"
#include "render/passes/VignettePassFeature.h"
#include "SmallGame.h"

#include <benchmark/benchmark.h>

using namespace morvane;

namespace {
// A framework with a post worker, and a pipeline with a vignette.
struct PipelineBench {
    // The game is declared first, so it exists before the pipeline is created and outlives the
    // destructor's body, which destroys the pipeline.
    SmallGame game{SmallFramework::type};
    PipelineAsset& pipeline = *Create<PipelineAsset>();

    PipelineBench() {
        game.Framework<SmallFramework>().RegisterModule<URPPostWorker>();
        PipelineAsset::overrideAsset = &pipeline;

        VignettePassSettings& vignette = Add<VignettePassFeature>().settings;
        vignette.blit = &Material::Make("vignette", *Shader::Find("Lumo/Post/Lumo_Vignette"));
        vignette.intensity = 0.4f;
        vignette.smoothness = 0.3f;
        vignette.roundness = 0.9f;
    }
    ~PipelineBench() { DestroyNow(&pipeline); }

    // The feature is already in the pipeline when it is returned; callers fill in its settings
    // through the reference before the first frame runs.
    template<class T> T& Add() {
        T* feature = Create<T>();
        pipeline.AddFeature(*feature);
        return *feature;
    }
};

// The reference: the same vignette over the same image, as a plain loop.
void VignetteInPlainLoop(benchmark::State& state) {
    Image image(theScreen.width, theScreen.height);
    const volatile float shape[] = {1.2f, 1.5f, 1.5f}; // so that the compiler cannot fold the powers
    const float scale = shape[0], exponent = shape[1], softness = shape[2];

    for (auto _ : state) {
        // The loop below darkens the pixels in place, so without a fresh fill each round would
        // start from the darker result of the last one.
        std::ranges::fill(image.pixels, Color32(51, 77, 115));
        for (int y = 0; y < image.height; ++y)
            for (int x = 0; x < image.width; ++x) {
                // At the middle of the left edge the distance is about 0.5 * 1.2 = 0.6, and 0.6 to
                // the power 1.5, squared, is 0.216. With dy near 0, kept becomes 0.784 to the
                // power 1.5, or 0.694.
                const float dx = std::pow(std::min(std::abs((x + 0.5f) / image.width - 0.5f) * scale, 1.0f), exponent);
                const float dy = std::pow(std::min(std::abs((y + 0.5f) / image.height - 0.5f) * scale, 1.0f), exponent);
                // The floor of 0 matters if the shape is changed: a negative base with a
                // fractional exponent would give NaN. With these numbers even a corner leaves
                // 0.568.
                const float kept = std::pow(std::max(1 - dx * dx - dy * dy, 0.0f), softness);
                Color32& pixel = image(x, y);
                for (uint8_t* channel : {&pixel.r, &pixel.g, &pixel.b})
                    *channel = static_cast<uint8_t>(*channel * kept + 0.5f);
            }
        benchmark::DoNotOptimize(image.pixels.data());
    }
}
BENCHMARK(VignetteInPlainLoop)->Unit(benchmark::kMillisecond);

void VignettePainted(benchmark::State& state) {
    PipelineBench bench;
    Scenes::Active().Add("eye").Add<Camera>();
    theFrameLog.isOn = true;
    // This single step, taken with the log on, records the frame that the timed loop paints again
    // and again. Stepping is therefore not part of the time.
    Engine::Step(0.02);
    theFrameLog.isOn = false;

    Image image(theScreen.width, theScreen.height);
    FramePainter painter;
    for (auto _ : state) painter.Paint(image);
}
BENCHMARK(VignettePainted)->Unit(benchmark::kMillisecond);

// The camera step with the frame log off: three cameras get every feature, while a fade and a grab run.
void ThreeCamerasUnseen(benchmark::State& state) {
    PipelineBench bench;
    for (ECameraType role : {ECameraType::Background, ECameraType::Force, ECameraType::Effect})
        bench.Add<CustomPassFeature>().customSetting.cameraType = role;
    bench.Add<DepthPassFeature>();
    bench.Add<OutlineDrawOpaque>().layerMask = ~0u;
    bench.Add<OutlineDrawTransparent>().layerMask = ~0u;
    bench.Add<PlaneShadowDraw>().layerMask = ~0u;
    bench.Add<GrabPassFeature>().settings.textureID = "_GrabTexture";
    bench.Add<ScreenPassFeature>().settings.blit = &Material::Make("fade", *Shader::Find("Lumo/Post/Lumo_ScreenFade"));
    for (int i = 0; i < 3; ++i) Scenes::Active().Add("eye").Add<Camera>();

    // The grab and the fade are switched on before the three frames below, so both are under way
    // when timing starts.
    GrabPassFeature::ActiveRef(true, -1, 0, true, false, nullptr);
    ScreenFadeLogic::Fade(Color::Black, 0.0f, 1);
    bench.game.Run(3);

    int64_t allocated = 0;
    for (auto _ : state) {
        const int64_t before = allocations;
        // Called directly instead of through Engine::Step, so that neither the time nor the
        // allocations include the rest of a frame.
        CameraLoop::DrawCameras();
        allocated += allocations - before;
    }
    state.counters["allocations"] = static_cast<double>(allocated);
    // Takes back the activation above with the same arguments; the call is static, so the grab is
    // not tied to the life of the bench.
    GrabPassFeature::ActiveRef(false, -1, 0, true, false, nullptr);
}
BENCHMARK(ThreeCamerasUnseen)->Unit(benchmark::kMicrosecond);
}
