#include "engine/render/Rasterizer.h"

#include <doctest/doctest.h>
#include <random>

using namespace engine;

namespace {

Image Noise(int width, int height, std::mt19937& random) {
    Image image(width, height);
    for (Color32& pixel : image.pixels) {
        const uint32_t bits = random();
        pixel = {uint8_t(bits), uint8_t(bits >> 8), uint8_t(bits >> 16), uint8_t(bits >> 24)};
    }
    return image;
}

// The same drawing by the book: every pixel is held against the three half-planes of each triangle, in double precision.
struct Reference {
    struct Pixel {
        double channels[4] = {0, 0, 0, 0}, depth = 1e9;
        bool isNearAnEdge = false; // or near another depth: either answer would do
    };
    int width, height;
    std::vector<Pixel> pixels{size_t(width * height)};

    static double Sample(const Sampler& sampler, double u, double v, int channel) {
        const Image& image = *sampler.image;
        auto texel = [&](double x, double y) {
            auto place = [&](double i, int size) {
                int whole = int(std::floor(i));
                if (sampler.wrap == TextureWrap::Clamp) return std::clamp(whole, 0, size - 1);
                return ((whole % size) + size) % size;
            };
            const Color32 color = image(place(x, image.width), place(y, image.height));
            const int channels[] = {color.r, color.g, color.b, color.a};
            return double(channels[channel]);
        };
        double x = u * image.width, y = v * image.height;
        if (sampler.filter == TextureFilter::Point) return texel(x, y);
        x -= 0.5, y -= 0.5;
        const double fx = x - std::floor(x), fy = y - std::floor(y);
        return (texel(x, y) * (1 - fx) + texel(x + 1, y) * fx) * (1 - fy) +
            (texel(x, y + 1) * (1 - fx) + texel(x + 1, y + 1) * fx) * fy;
    }

    void Draw(const RasterVertex (&corners)[3], const Matrix4x4& toClip, const RasterState& state) {
        double x[3], y[3], z[3], w[3];
        for (int i = 0; i < 3; ++i) {
            const Vector3& p = corners[i].position;
            const Vector4 clip = toClip * Vector4{p.x, p.y, p.z, 1};
            w[i] = clip.w, z[i] = clip.z / clip.w;
            x[i] = (clip.x / clip.w + 1) * width / 2, y[i] = (clip.y / clip.w + 1) * height / 2;
        }
        const double area = (x[1] - x[0]) * (y[2] - y[0]) - (x[2] - x[0]) * (y[1] - y[0]);
        for (int row = 0; row < height; ++row)
            for (int column = 0; column < width; ++column) {
                Pixel& pixel = pixels[row * width + column];
                const double px = column + 0.5, py = row + 0.5;
                if (state.clip && !state.clip->Contains({float(px), float(py)})) continue;
                double part[3], nearest = 1e9, sum = 0;
                for (int i = 0; i < 3; ++i) {
                    const int a = (i + 1) % 3, b = (i + 2) % 3;
                    const double cross = (x[b] - x[a]) * (py - y[a]) - (y[b] - y[a]) * (px - x[a]);
                    part[i] = cross / area;
                    nearest = std::min(nearest, part[i] * std::abs(area) / std::hypot(x[b] - x[a], y[b] - y[a]));
                }
                if (std::abs(nearest) < 0.01) pixel.isNearAnEdge = true;
                if (nearest < 0) continue;
                const double depth = part[0] * z[0] + part[1] * z[1] + part[2] * z[2];
                if (state.isDepthTested && std::abs(depth - pixel.depth) < 1e-3) pixel.isNearAnEdge = true;
                if (state.isDepthTested && depth > pixel.depth) continue;
                if (state.isDepthWritten) pixel.depth = depth;
                for (int i = 0; i < 3; ++i) sum += part[i] /= w[i];
                auto mixed = [&](auto value) {
                    return (part[0] * value(corners[0]) + part[1] * value(corners[1]) + part[2] * value(corners[2])) / sum;
                };
                const double u = mixed([](auto& c) { return c.uv.x; }), v = mixed([](auto& c) { return c.uv.y; });
                const double tint[] = {mixed([](auto& c) { return c.color.r; }), mixed([](auto& c) { return c.color.g; }),
                    mixed([](auto& c) { return c.color.b; }), mixed([](auto& c) { return c.color.a; })};
                double color[4];
                for (int i = 0; i < 4; ++i) color[i] = tint[i] * Sample(state.texture, u, v, i) / 255;
                const double alpha = state.isBlended ? color[3] / 255 : 1;
                if (state.isBlended) color[3] = 255;
                for (int i = 0; i < 4; ++i) pixel.channels[i] += (color[i] - pixel.channels[i]) * alpha;
            }
    }
};

const Matrix4x4 View = Matrix4x4::Perspective(70, 1.5f, 0.5f, 30);

}

TEST_CASE("rasterizer: agrees with a plain evaluation of every pixel") {
    std::mt19937 random(1);
    auto between = [&](float low, float high) { return std::uniform_real_distribution<float>(low, high)(random); };
    const Image smooth = [] { // so that a small difference of place is a small difference of colour
        Image image(32, 16);
        for (int y = 0; y < 16; ++y)
            for (int x = 0; x < 32; ++x)
                image(x, y) = {uint8_t(x * 8), uint8_t(y * 16), uint8_t(255 - x * 8), uint8_t(255 - y * 8)};
        return image;
    }();
    Rasterizer rasterizer;
    int compared = 0;
    for (int round = 0; round < 60; ++round) {
        Image image(90, 60);
        Reference reference{90, 60};
        rasterizer.Begin(image);
        RasterState state;
        state.texture = {&smooth, TextureFilter::Bilinear, TextureWrap::Clamp};
        state.isBlended = round % 2;
        state.isDepthTested = state.isDepthWritten = round % 4 > 1;
        if (round % 5 == 0) state.clip = Rect{10.2f, 5.5f, 60, 40.3f};
        for (int i = 0; i < 8; ++i) {
            RasterVertex corners[3];
            for (RasterVertex& corner : corners)
                corner = {{between(-6, 6), between(-4, 4), between(-12, -1)}, {between(-0.2f, 1.2f), between(-0.2f, 1.2f)},
                    {uint8_t(random()), uint8_t(random()), uint8_t(random()), uint8_t(random())}};
            const uint32_t order[] = {0, 1, 2};
            rasterizer.Draw(corners, order, View, state);
            reference.Draw(corners, View, state);
        }
        for (size_t i = 0; i < image.pixels.size(); ++i) {
            if (reference.pixels[i].isNearAnEdge) continue;
            const Color32 pixel = image.pixels[i];
            const int channels[] = {pixel.r, pixel.g, pixel.b, pixel.a};
            for (int channel = 0; channel < 4; ++channel)
                REQUIRE(std::abs(channels[channel] - reference.pixels[i].channels[channel]) < 6);
            ++compared;
        }
    }
    CHECK(compared > 200000);
}
