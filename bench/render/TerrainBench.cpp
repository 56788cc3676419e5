/*
 * Holds three groups of benchmarks for crowded scenes: culling plants, drawing grass and stepping
 * baked figures. The first two set a simple baseline beside the real code and give both the same
 * input, through PlantedScene and GrassBench. The grass painter works from a frame recorded during
 * setup, so its loop never steps the engine. The figures have no baseline; their loop steps whole
 * frames and counts the allocations.
 */
#include "../Allocations.h"
#include "core/BaseUtil.h"
#include "core/CommonUtility.h"
#include "engine/base/Log.h"
#include "engine/render/painter/FramePainter.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Random.h"
#include "engine/scene/Scene.h"
#include "render/skinning/ASkinner.h"
#include "render/skinning/CGpuSkinAgent.h"
#include "render/terrain/FoliageCuller.h"
#include "render/terrain/grass/GrassBaker.h"

#include <benchmark/benchmark.h>

using namespace morvane;

namespace {
// ---- Culling 100,000 plants, about half of them in view. The reference is a clip test and a matrix for each.

FoliageScene PlantedScene() {
    // The 64 portals form a grid of 8 x 8 cells, each 25 units wide.
    std::vector<Portal> portals(64);
    for (int i = 0; i < 100000; ++i) {
        const Vector3 place{theRandom.Range(0.0f, 199.0f), 0, theRandom.Range(0.0f, 199.0f)};
        // A plant at z = 60 and x = 130 goes to portal 2 * 8 + 5 = 21. Positions must stay below
        // 200, or the index would leave the grid. They are relative to the placement's start
        // position, which the readers add.
        portals[int(place.z) / 25 * 8 + int(place.x) / 25].foliages.push_back(
            {0, place, {0, theRandom.Range(0.0f, 360.0f), 0}});
    }

    FoliageScene scene;
    // The values 25 and 8 repeat the cell size and row length used for the index above and have to
    // change with them.
    scene.placements = {
        {1, {-100, -3, -200}, {}, 500, {0, -10, 0}, 25, 25, 8, {}, std::make_shared<std::vector<Portal>>(portals)}};
    scene.catalog = std::make_shared<FoliageCatalog>(
        FoliageCatalog{{{0, std::make_shared<BrushBuffer>()}}, {{{{100, false, &Mesh::FullScreen()}}}}});
    scene.cullingMatrix = Matrix4x4::Perspective(40, 1.5f, 0.3f, 1000);
    // The planes are derived from the matrix, so this has to follow the line that sets it.
    CommonUtility::CalculateFrustumPlanes(scene.cullingMatrix, scene.frustum);
    return scene;
}

void ClipTestAndMatrix(benchmark::State& state) {
    const FoliageScene scene = PlantedScene();
    std::vector<Matrix4x4> visible;
    for (auto _ : state) {
        // Clearing keeps the vector's capacity, so after the first round the loop no longer pays
        // for growth.
        visible.clear();
        for (const Portal& portal : *scene.placements[0].Portals)
            for (const Foliage& plant : portal.foliages)
                if (const Vector3 place = plant.position + scene.placements[0].startPos;
                    BaseUtil::PositionInView(scene.cullingMatrix, place, scene.cullingFactor))
                    visible.push_back(Matrix4x4::TRS(place, Quaternion::Euler(plant.eulerAngle), plant.scale));
        benchmark::DoNotOptimize(visible.data());
    }
}
BENCHMARK(ClipTestAndMatrix)->Unit(benchmark::kMillisecond);

void CullFoliage(benchmark::State& state) {
    FoliageCuller culler;
    culler.scene = PlantedScene();
    // One culler and one output serve all rounds, so buffers they keep can be used again, as from
    // frame to frame in a game.
    BrushCmdStacks published;
    for (auto _ : state) {
        culler.Cull();
        culler.Publish(published);
    }
}
BENCHMARK(CullFoliage)->Unit(benchmark::kMillisecond);

// ---- Painting 60,000 blades. The reference is the rasterizer alone, on the same triangles.

struct GrassBench {
    Camera& camera = Scenes::Active().Add("camera").Add<Camera>();
    // The baker is added to the camera's scene, so the camera must be declared before it.
    GrassBaker& baker = camera.Owner().GetScene()->Add("grass").Add<GrassBaker>();
    Image image{960, 540};

    GrassBench() {
        // Screen and image get the same size before anything is baked or recorded.
        theScreen = {image.width, image.height};
        camera.GetTransform().SetPosition({25, 10, -22});
        camera.GetTransform().SetEulerAngles({15, 0, 0});
        baker.camera = &camera;
        baker.matrial = &Material::Make("grass", *Shader::Find("Lumo/Environment/Lumo_Grass"));
        baker.sizeX = baker.sizeZ = 50;
        baker.step = 25;
        baker.density = 1.5f;
        baker.heightMean = {0.6f, 0.6f, 0.6f, 0.6f};
        baker.heightSpread = {};
        // Baking comes after the settings it depends on and before the step, which records the
        // finished grass.
        baker.Bake();
        theFrameLog.isOn = true;
        Engine::Step(0.02);
    }
    // Removes what the constructor added to the shared scene, so that the next benchmark does not
    // find a second camera and more grass. The baker goes first because it refers to the camera.
    ~GrassBench() {
        theFrameLog.isOn = false;
        DestroyNow(&baker.Owner());
        DestroyNow(&camera.Owner());
    }
};

void RasterizeReadyBlades(benchmark::State& state) {
    GrassBench bench;
    std::vector<RasterVertex> vertices;
    std::vector<uint32_t> triangles;
    for (const Ref<Mesh>& mesh : bench.baker.Meshs) {
        for (uint32_t index : mesh->subMeshes[0].indices)
            triangles.push_back(index + static_cast<uint32_t>(vertices.size()));
        for (const Vector3& vertex : mesh->vertices) vertices.push_back({vertex, {}, Color::Gray});
    }

    RasterState opaque;
    opaque.isBlended = false;
    opaque.isDepthTested = opaque.isDepthWritten = true;
    opaque.alphaCutoff = 0.5f;
    Rasterizer rasterizer;
    for (auto _ : state) {
        // Begin belongs to the timed work, as each round stands for a complete new picture.
        rasterizer.Begin(bench.image);
        rasterizer.Draw(vertices, triangles, bench.camera.CullingMatrix(), opaque);
    }
    // A blade has four vertices.
    state.counters["blades"] = static_cast<double>(vertices.size() / 4);
}
BENCHMARK(RasterizeReadyBlades)->Unit(benchmark::kMillisecond);

void PaintBlades(benchmark::State& state) {
    GrassBench bench;
    FramePainter painter;
    // Repaints the frame that GrassBench recorded; the scene stands still meanwhile.
    for (auto _ : state) painter.Paint(bench.image);
}
BENCHMARK(PaintBlades)->Unit(benchmark::kMillisecond);

// ---- A frame of 500 baked figures in the GPU form

void StepBakedFigures(benchmark::State& state) {
    auto& asset = *Create<SkeletonGpuData>();
    asset._skeletonLen = 1;
    asset._textureWidth = 3;
    // One animation of 1 second at 30 frames per second needs 30 rows, and the single bone takes
    // the three texels of a row. The next lines rely on the animation that is appended here.
    asset._textureHeight = asset._animations.emplace_back()._fps = 30;
    asset._animations[0]._length = 1;
    // Eight elements for each of the 90 texels, 720 in all.
    asset._texDatas.resize(8 * 3 * 30);
    CGpuSkinAgent::Instance().AddSkinData("figure", &asset);

    const log::Capture quiet; // the material "gpu" is missing here, and stepping does not need it
    // The parent stays inactive until all children have their asset path and renderers, so that no
    // skinner starts half set up.
    SceneObject& crowd = Scenes::Active().Add("crowd", false);
    for (int i = 0; i < 500; ++i) {
        auto& skinner = crowd.AddChild("figure").Add<CGpuSkiner>();
        skinner.gpuAssetPath = "figure";
        skinner.pMeshRender = &skinner.Owner().Add<MeshRenderer>();
        skinner.pMeshFilter = &skinner.Owner().Add<MeshFilter>();
    }
    crowd.SetActive(true);
    // Start-up work falls into these frames and stays out of the allocation count.
    for (int i = 0; i < 3; ++i) Engine::Step(0.02);

    int64_t allocated = 0;
    for (auto _ : state) {
        const int64_t before = allocations;
        Engine::Step(0.02);
        allocated += allocations - before;
    }
    state.counters["allocations"] = static_cast<double>(allocated);
    DestroyNow(&crowd);
}
BENCHMARK(StepBakedFigures)->Unit(benchmark::kMicrosecond);
}
