/*
 * Compares the rasterizer's throughput with two hand-written loops over the same number of pixels.
 * One noise image, built before the benchmarks run, is the source for each of them, and Report
 * turns their times into pixels per second. Triangles sends that image through the rasterizer as a
 * grid of quads, whose fineness and raster state come from the registrations at the end.
 */
#include "engine/render/painter/Rasterizer.h"

#include <benchmark/benchmark.h>
#include <random>

using namespace engine;

// Draws a million pixels as textured triangles. The references are plain loops that copy or blend the same pixels.
namespace {
constexpr int Side = 1024;

Image Noise() {
    std::mt19937 random(1);
    Image image(Side, Side);
    // The fixed seed gives the same image in each run. Alpha is random too, so blending meets many
    // opacities.
    for (Color32& pixel : image.pixels) pixel = std::bit_cast<Color32>(uint32_t(random()));
    return image;
}
const Image texture = Noise();

void Report(benchmark::State& bench) {
    bench.counters["pixels"] = benchmark::Counter(
        double(Side) * Side, benchmark::Counter::kIsIterationInvariantRate, benchmark::Counter::kIs1000);
}

void Copy(benchmark::State& bench) {
    Image target(Side, Side);
    for (auto _ : bench) {
        std::copy(texture.pixels.begin(), texture.pixels.end(), target.pixels.begin());
        benchmark::ClobberMemory();
    }
    Report(bench);
}
BENCHMARK(Copy);

void BlendLoop(benchmark::State& bench) {
    Image target(Side, Side);
    for (auto _ : bench) {
        for (size_t i = 0; i < target.pixels.size(); ++i) {
            const Color32 over = texture.pixels[i];
            Color32& under = target.pixels[i];
            // With over.a = 51, a = 200 and b = 100 this gives (10200 + 20400) / 255 = 120.
            auto mix = [&](int a, int b) { return uint8_t((a * over.a + b * (255 - over.a)) / 255); };
            under = {mix(over.r, under.r), mix(over.g, under.g), mix(over.b, under.b), mix(255, under.a)};
        }
        benchmark::ClobberMemory();
    }
    Report(bench);
}
BENCHMARK(BlendLoop);

// Draws the texture as a grid of `cells` x `cells` quads.
void Triangles(benchmark::State& bench, int cells, RasterState state) {
    std::vector<RasterVertex> vertices;
    std::vector<uint32_t> triangles;
    for (int y = 0; y <= cells; ++y)
        for (int x = 0; x <= cells; ++x) {
            const float u = float(x) / cells, v = float(y) / cells;
            vertices.push_back({{u * Side, v * Side, 0}, {u, v}});
            // A row holds cells + 1 vertices: with 128 cells, x = 3 and y = 2 give corner 261 and
            // above 390. The last row and column add vertices but start no quad.
            const uint32_t corner = y * (cells + 1) + x, above = corner + cells + 1;
            if (x < cells && y < cells)
                for (uint32_t i : {corner, corner + 1, above + 1, above + 1, above, corner}) triangles.push_back(i);
        }

    Image target(Side, Side);
    Rasterizer rasterizer;
    rasterizer.Begin(target);
    state.texture.image = &texture;
    for (auto _ : bench) rasterizer.Draw(vertices, triangles, rasterizer.PixelsToClip(), state);
    Report(bench);
}
RasterState Solid() {
    RasterState state;
    state.isBlended = false;
    state.isDepthTested = state.isDepthWritten = true;
    return state;
}
BENCHMARK_CAPTURE(Triangles, Blended, 1, RasterState());
BENCHMARK_CAPTURE(Triangles, SolidWithDepth, 1, Solid());
// 128 cells across 1024 pixels make quads of 8 x 8, so each of the two triangles in a quad covers
// 32 pixels.
BENCHMARK_CAPTURE(Triangles, BlendedOf32Pixels, 128, RasterState());
BENCHMARK_CAPTURE(Triangles, SolidWithDepthOf32Pixels, 128, Solid());
}
