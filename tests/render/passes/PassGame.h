/*
 * Sets up a running game in which render features can be tried on their own. Constructing a
 * PassGame starts the framework, registers the post worker and then installs an empty pipeline as
 * the override, in the order of its members. Tests add features to that pipeline and compare
 * painted pixels with expected colours through Gap.
 */
#pragma once

#include "../Stage.h"
#include "engine/render/pipeline/CameraLoop.h"
#include "render/passes/GrabPassFeature.h"
#include "render/passes/ScreenPassFeature.h"
#include "render/passes/URPPostWorker.h"
#include "SmallGame.h"

namespace morvane::stage {

// A running framework with a post worker, and an empty pipeline to add features to.
struct PassGame {
    SmallGame game{SmallFramework::type};
    URPPostWorker* worker = game.Framework<SmallFramework>().RegisterModule<URPPostWorker>();
    PipelineAsset* pipeline = &NewPipeline();

    static PipelineAsset& NewPipeline() {
        PipelineAsset::overrideAsset = &Keep(*Create<PipelineAsset>());
        return *PipelineAsset::overrideAsset;
    }
    static Material& MaterialOf(const char* shader) { return Keep(Material::Make(shader, *Shader::Find(shader))); }

    // The pipeline takes the feature before the rebuild, which has to find it there. Callers may
    // still change the returned feature's settings before the next frame.
    template<class T> T& Add() {
        T* feature = Create<T>();
        pipeline->AddFeature(*feature);
        CameraLoop::RebuildFeatures();
        return *feature;
    }
    GrabPassFeature& AddGrab() {
        auto& grab = Add<GrabPassFeature>();
        grab.settings.textureID = "_GrabTexture";
        grab.settings.blurMat = &MaterialOf("Lumo/Post/Lumo_Blur");
        return grab;
    }
    // Updates the features at once, so that a test can start a fade before a frame has run.
    void AddScreen() {
        Add<ScreenPassFeature>().settings.blit = &MaterialOf("Lumo/Post/Lumo_ScreenFade");
        CameraLoop::UpdateFeatures();
    }
};

inline Material& Flat(const Color& color) {
    Material& material = Keep(Material::Make("flat"));
    material.Set("_Color", color);
    material.Set("_Lit", 0);
    return material;
}

// The largest difference in red, green or blue, in steps of 1/255.
inline float Gap(Color32 painted, const Color& expected) {
    return std::max({std::abs(painted.r - expected.r * 255), std::abs(painted.g - expected.g * 255),
        std::abs(painted.b - expected.b * 255)});
}

}
