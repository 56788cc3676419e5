/*
 * Times two separate things: projecting a cube map onto nine spherical harmonics, and stepping a
 * frame with many renderers. For the first, LightSHConfig's bake stands beside AddFaceInDouble,
 * and both read the cube map that Sky paints once and keeps. The second builds its own scene,
 * steps it with the frame log on or off, and shuts the engine down at the end.
 */
#include "engine/base/Log.h"
#include "engine/render/FrameLog.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "render/lighting/LightSHConfig.h"

#include <benchmark/benchmark.h>

using namespace morvane;

// Bakes a cube map of 256 x 256. The reference is the same sum over the same texels, as a plain loop in double.
namespace {
constexpr int FaceSize = 256;

const Cubemap& Sky() {
    static const Cubemap& sky = []() -> Cubemap& {
        Cubemap& cube = Cubemap::Make("sky", FaceSize);
        cube.Paint([](const Vector3& d) { return Color{d.x * d.x, 0.5f + 0.5f * d.y, std::abs(d.z)}; });
        return cube;
    }();
    return sky;
}

void AddFaceInDouble(int face, const std::vector<Color>& texels, double (&sums)[27], double& weights) {
    for (int row = 0; row < FaceSize; ++row)
        for (int column = 0; column < FaceSize; ++column) {
            // Samples texel centres: column 0 maps to 0.5 * 2 / 256 - 1 = -0.996 and column 255 to
            // +0.996, so the samples lie symmetrically on the face.
            const Vector3 d =
                Cubemap::Direction(face, (column + 0.5f) * 2 / FaceSize - 1, (row + 0.5f) * 2 / FaceSize - 1);
            // The length is needed twice: to normalize the direction, and for the weight, which
            // falls with its cube because texels far from the face's centre cover a smaller solid
            // angle. Length 1 gives weight 4, length 1.732 gives about 0.77.
            const double inverse = 1 / std::sqrt(double(d.x) * d.x + double(d.y) * d.y + double(d.z) * d.z);
            const double x = d.x * inverse, y = d.y * inverse, z = d.z * inverse,
                         weight = 4 * inverse * inverse * inverse;
            // The order must match LightSHConfig::SHCoefficients, since both are read with the
            // same index.
            const double basis[9] = {1, y, z, x, x * y, y * z, 3 * z * z - 1, x * z, x * x - y * y};

            const Color& texel = texels[row * FaceSize + column];
            for (int i = 0; i < 9; ++i) {
                const double factor = basis[i] * LightSHConfig::SHCoefficients[i] * weight;
                // Red, green and blue of one term lie side by side: term 4 fills sums 12, 13 and
                // 14.
                sums[3 * i] += texel.r * factor;
                sums[3 * i + 1] += texel.g * factor;
                sums[3 * i + 2] += texel.b * factor;
            }
            weights += weight;
        }
}

void SumInDouble(benchmark::State& state) {
    std::vector<std::vector<Color>> faces;
    // The texels are fetched before the timed loop, so only the summing is measured.
    for (int face = 0; face < Cubemap::FaceCount; ++face) faces.push_back(Sky().GetPixels(face, 0));

    for (auto _ : state) {
        double sums[27] = {}, weights = 0;
        for (int face = 0; face < Cubemap::FaceCount; ++face) AddFaceInDouble(face, faces[face], sums, weights);
        benchmark::DoNotOptimize(sums);
        benchmark::DoNotOptimize(weights);
    }
}
BENCHMARK(SumInDouble)->Unit(benchmark::kMillisecond);

void BakeCubeMap(benchmark::State& state) {
    const log::Capture quiet;
    // Calling Sky here keeps the painting of the cube map out of the first timed round.
    const Cubemap& sky = Sky();
    for (auto _ : state) benchmark::DoNotOptimize(LightSHConfig::CalculateCube(&sky, false, 0));
}
BENCHMARK(BakeCubeMap)->Unit(benchmark::kMillisecond);

// The arguments are the number of renderers in view, and whether the frame log is on.
void FrameWithRenderers(benchmark::State& state) {
    Scenes::Active().Add("eye").Add<Camera>();
    Mesh& mesh = Mesh::Make("triangle", {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}}, {0, 1, 2});
    Material& material = Material::Make("plain");
    for (int i = 0; i < state.range(0); ++i) {
        SceneObject& object = Scenes::Active().Add("object");
        // The objects line up in depth, from 5 to 504.9 with 5000 of them, and share one mesh and
        // one material.
        object.GetTransform().SetPosition({0, 0, 5 + i * 0.1f});
        object.Add<MeshFilter>().sharedMesh = &mesh;
        object.Add<MeshRenderer>().SetSharedMaterial(&material);
    }

    theFrameLog.isOn = state.range(1);
    for (auto _ : state) Engine::Step(0.02);
    theFrameLog.isOn = false;
    Engine::ShutDown();
}
// The run without renderers shows the fixed cost of a frame, to be subtracted from the other two.
BENCHMARK(FrameWithRenderers)->Args({0, 0})->Args({5000, 0})->Args({5000, 1})->Unit(benchmark::kMicrosecond);
}
