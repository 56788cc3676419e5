/*
 * Checks the rasterizer against results worked out in other ways: a slow reference renderer, a
 * count of how often each pixel is shaded, rays met with a floor, and known pictures. The drawing
 * cases follow one order: Begin binds the target image and starts afresh, a RasterState sets
 * texture, depth, blending, mask or shading, and Draw takes corners, indices and a matrix to clip
 * space. That matrix is View for perspective, or is built on PixelsToClip, which lets corners be
 * given in pixels. DebugLines draws through the same Rasterizer.
 */
#include "engine/render/DebugLines.h"

#include "Allocations.h"
#include <doctest/doctest.h>
#include <random>

using namespace engine;

namespace {

// A brute-force rasterizer: tests every pixel against the three half-planes of each triangle, in double precision.
struct Reference {
    struct Pixel {
        double channels[4] = {0, 0, 0, 0}, depth = 1e9;
        bool isNearAnEdge = false; // or nearly tied in depth; such pixels are not compared
    };
    int width, height;
    std::vector<Pixel> pixels{size_t(width * height)};

    static double Sample(const Sampler& sampler, double u, double v, int channel) {
        const Image& image = *sampler.image;
        auto texel = [&](double x, double y) {
            auto place = [&](double i, int size) {
                int whole = int(std::floor(i));
                if (sampler.wrap == TextureWrap::Clamp) return std::clamp(whole, 0, size - 1);
                // The remainder of a negative number is negative in C++, so size is added before a
                // second remainder: with 32 texels, -1 gives -1, then 31, then 31.
                return ((whole % size) + size) % size;
            };
            const Color32 color = image(place(x, image.width), place(y, image.height));
            const int channels[] = {color.r, color.g, color.b, color.a};
            return double(channels[channel]);
        };
        double x = u * image.width, y = v * image.height;
        if (sampler.filter == TextureFilter::Point) return texel(x, y);
        // Texel centres lie at halves. For x = 3.5 the shift gives 3.0 and fx = 0, so the centre
        // of texel 3 takes that texel alone.
        x -= 0.5;
        y -= 0.5;
        const double fx = x - std::floor(x), fy = y - std::floor(y);
        return (texel(x, y) * (1 - fx) + texel(x + 1, y) * fx) * (1 - fy) +
            (texel(x, y + 1) * (1 - fx) + texel(x + 1, y + 1) * fx) * fy;
    }

    void Draw(const RasterVertex (&corners)[3], const Matrix4x4& toClip, const RasterState& state) {
        double x[3], y[3], z[3], w[3];
        for (int i = 0; i < 3; ++i) {
            const Vector3& p = corners[i].position;
            const Vector4 clip = toClip * Vector4{p.x, p.y, p.z, 1};
            w[i] = clip.w;
            z[i] = clip.z / clip.w;
            x[i] = (clip.x / clip.w + 1) * width / 2;
            y[i] = (clip.y / clip.w + 1) * height / 2;
        }

        // Twice the signed area. Dividing by it makes the three parts sum to 1 and be positive
        // inside, whichever way the corners wind.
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
                    // Turns the part back into the distance in pixels from the edge, negative on
                    // the outer side, and keeps the smallest of the three.
                    nearest = std::min(nearest, part[i] * std::abs(area) / std::hypot(x[b] - x[a], y[b] - y[a]));
                }
                // Marked before the test below, so that pixels just outside are skipped as well as
                // those just inside; the two methods may put a centre within 0.01 pixel of an edge
                // on different sides.
                if (std::abs(nearest) < 0.01) pixel.isNearAnEdge = true;
                if (nearest < 0) continue;

                // z / w is linear on the screen, so it uses the plain parts. This has to come
                // before the division by w below.
                const double depth = part[0] * z[0] + part[1] * z[1] + part[2] * z[2];
                if (state.isDepthTested && std::abs(depth - pixel.depth) < 1e-3) pixel.isNearAnEdge = true;
                if (state.isDepthTested && depth > pixel.depth) continue;
                if (state.isDepthWritten) pixel.depth = depth;
                // Makes the mix correct in perspective. Parts 0.5, 0.5 and 0 with w = 1 and 3 for
                // the first two become 0.5 and 0.167 with the sum 0.667, so the weights are 0.75
                // and 0.25: the nearer corner counts for more.
                for (int i = 0; i < 3; ++i) sum += part[i] /= w[i];

                auto mixed = [&](auto value) {
                    return (part[0] * value(corners[0]) + part[1] * value(corners[1]) + part[2] * value(corners[2])) /
                        sum;
                };
                const double u = mixed([](auto&c) { return c.uv.x; }), v = mixed([](auto&c) { return c.uv.y; });
                const double tint[] = {mixed([](auto& c) { return c.color.r; }),
                    mixed([](auto& c) { return c.color.g; }), mixed([](auto& c) { return c.color.b; }),
                    mixed([](auto& c) { return c.color.a; })};
                double color[4];
                for (int i = 0; i < 4; ++i) color[i] = tint[i] * Sample(state.texture, u, v, i) / 255;
                const double alpha = state.isBlended ? color[3] / 255 : 1;
                // Blending alpha towards 255 accumulates coverage: two layers of alpha 0.5 over
                // nothing give 127.5, then 191.25.
                if (state.isBlended) color[3] = 255;
                for (int i = 0; i < 4; ++i) pixel.channels[i] += (color[i] - pixel.channels[i]) * alpha;
            }
    }
};

const Matrix4x4 View = Matrix4x4::Perspective(70, 1.5f, 0.5f, 30);

}

TEST_CASE("rasterizer: matches a brute-force reference") {
    std::mt19937 random(1);
    auto between = [&](float low, float high) { return std::uniform_real_distribution<float>(low, high)(random); };
    const Image smooth = [] { // a gradient, so that small position errors give small colour errors
        Image image(32, 16);
        for (int y = 0; y < 16; ++y)
            for (int x = 0; x < 32; ++x)
                image(x, y) = {uint8_t(x * 8), uint8_t(y * 16), uint8_t(255 - x * 8), uint8_t(255 - y * 8)};
        return image;
    }();
    // One rasterizer serves all rounds, while the reference is new in each, so Begin has to clear
    // the depth of the round before.
    Rasterizer rasterizer;
    int compared = 0;
    double worst = 0;
    for (int round = 0; round < 60; ++round) {
        Image image(90, 60);
        Reference reference{90, 60};
        rasterizer.Begin(image);
        RasterState state;
        state.texture = {&smooth, TextureFilter::Bilinear, TextureWrap::Clamp};
        // Blending has a cycle of 2 rounds, depth of 4 and clipping of 5, so every combination
        // occurs within 20 rounds.
        state.isBlended = round % 2;
        state.isDepthTested = state.isDepthWritten = round % 4 > 1;
        if (round % 5 == 0) state.clip = Rect{10.2f, 5.5f, 60, 40.3f};
        for (int i = 0; i < 8; ++i) {
            RasterVertex corners[3];
            // Corners lie between 1 and 12 units in front of the camera, beyond the near plane at
            // 0.5, as the reference cannot clip there. Texture coordinates go below 0 and above 1
            // to reach the clamping.
            for (RasterVertex& corner : corners)
                corner = {{between(-6, 6), between(-4, 4), between(-12, -1)},
                    {between(-0.2f, 1.2f), between(-0.2f, 1.2f)},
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
                worst = std::max(worst, std::abs(channels[channel] - reference.pixels[i].channels[channel]));
            ++compared;
        }
    }

    // Of 60 x 5400 = 324000 pixels most must remain, so that the skipped ones cannot hollow out
    // the comparison.
    CHECK(compared > 200000);
    CHECK(worst < 3); // out of 255, after up to eight layers
}

TEST_CASE("rasterizer: triangles with shared edges cover each pixel once") {
    std::mt19937 random(2);
    Image image(64, 64);
    std::vector<int> counts(image.pixels.size());
    RasterState state;
    state.shade = [&](const RasterPixel& pixel) {
        ++counts[pixel.y * 64 + pixel.x];
        return pixel.color;
    };
    Rasterizer rasterizer;
    for (int round = 0; round < 200; ++round) {
        // A jittered grid over the whole image. In every other round its vertices lie on pixel centres.
        std::vector<RasterVertex> knots;
        std::vector<uint32_t> triangles;
        for (int y = 0; y <= 8; ++y)
            for (int x = 0; x <= 8; ++x) {
                auto moved = [&](int i) {
                    if (i == 0 || i == 8) return i * 8.0f;
                    // The offset is at least -2 and below 2, too small to turn over a triangle of
                    // cells 8 apart. In odd rounds it becomes -1.5, -0.5, 0.5 or 1.5, which puts
                    // vertices on pixel centres, where only the fill rule decides which triangle
                    // owns the pixel.
                    const float offset = float(random() % 1000) / 250 - 2;
                    return i * 8 + (round % 2 ? std::floor(offset) + 0.5f : offset);
                };
                const float column = moved(x), row = moved(y);
                knots.push_back({{column, row, 0}, {}});
                if (x == 8 || y == 8) continue;
                const uint32_t k = y * 9 + x;
                // The two triangles of a cell wind in opposite directions and share the diagonal
                // from k to k + 10.
                for (uint32_t corner : {k, k + 1, k + 10, k, k + 9, k + 10}) triangles.push_back(corner);
            }

        // Mirroring reverses the winding order, which must not affect coverage.
        rasterizer.Begin(image);
        Matrix4x4 toClip = rasterizer.PixelsToClip();
        if (round % 4 > 1) toClip = Matrix4x4::TRS({}, {}, {-1, 1, 1}) * toClip;
        std::fill(counts.begin(), counts.end(), 0);
        rasterizer.Draw(knots, triangles, toClip, state);
        REQUIRE(std::all_of(counts.begin(), counts.end(), [](int count) { return count == 1; }));
    }
}

TEST_CASE("rasterizer: a floor that extends behind the camera is clipped at the near plane") {
    const float aspect = 1.5f, slope = std::tan(35 * ToRadians);
    // The corners at z = 20 are behind the camera, which looks along -z from the origin.
    const RasterVertex floor[] = {
        {{-50, -1, 20}, {-50, 20}}, {{50, -1, 20}, {50, 20}}, {{50, -1, -25}, {50, -25}}, {{-50, -1, -25}, {-50, -25}}};
    const uint32_t triangles[] = {0, 1, 2, 2, 3, 0};
    Image image(90, 60);
    double worst = 0;
    int seen = 0;
    RasterState state;
    state.shade = [&](const RasterPixel& pixel) {
        // Intersect the pixel's view ray with the floor, whose texture coordinates equal its position.
        const double x = ((pixel.x + 0.5) / 45 - 1) * slope * aspect, y = ((pixel.y + 0.5) / 30 - 1) * slope,
                     t = -1 / y;
        // The ray reaches the floor at depth t, so uv should be (x * t, -t). Errors are divided by
        // t because they grow with distance.
        worst = std::max({worst, std::abs(pixel.uv.x - x * t) / t, std::abs(pixel.uv.y + t) / t});
        ++seen;
        return pixel.color;
    };

    Rasterizer rasterizer;
    rasterizer.Begin(image);
    rasterizer.Draw(floor, triangles, View, state);
    CHECK(worst < 0.01);
    // Row 27 meets the floor at a depth of 17.1, while row 28 would meet it at 28.6, beyond the
    // far edge at 25.
    CHECK(seen == 90 * 28); // up to the far edge, two rows below the horizon
}

TEST_CASE("rasterizer: nested masks clip what is drawn inside them") {
    using MaskStep = RasterState::MaskStep;
    Image image(16, 16);
    Rasterizer rasterizer;
    rasterizer.Begin(image);
    auto draw = [&](const Rect& area, const RasterState& state) {
        const Vector2 min = area.Min(), max = area.Max();
        const RasterVertex corners[] = {
            {{min.x, min.y, 0}, {}}, {{max.x, min.y, 0}, {}}, {{max.x, max.y, 0}, {}}, {{min.x, max.y, 0}, {}}};
        const uint32_t triangles[] = {0, 1, 2, 2, 3, 0};
        rasterizer.Draw(corners, triangles, rasterizer.PixelsToClip(), state);
    };
    // Changes the mask only at pixels whose level equals the given one, and writes no colour. Each
    // Raise needs a Lower of the same area from the raised level, the innermost first.
    auto mask = [&](const Rect& area, uint8_t level, MaskStep step) {
        RasterState state;
        state.isColorWritten = false;
        state.maskLevel = level;
        state.maskStep = step;
        draw(area, state);
    };
    auto fill = [&](const Color& color, uint8_t level) {
        RasterState state;
        state.tint = color;
        state.maskLevel = level;
        draw({0, 0, 16, 16}, state);
    };

    // Raising both gives level 1 to (3, 3) and level 2 to (7, 7), and leaves (12, 12) at 0,
    // because the inner mask only raises pixels that are already at 1.
    const Rect outer{2, 2, 8, 8}, inner{6, 6, 8, 8};
    mask(outer, 0, MaskStep::Raise);
    fill(Color::Red, 1);
    mask(inner, 1, MaskStep::Raise);
    fill(Color::Green, 2);
    mask(inner, 2, MaskStep::Lower);
    CHECK(image(3, 3) == Color32(Color::Red));
    CHECK(image(7, 7) == Color32(Color::Green)); // inside both masks
    CHECK(image(12, 12) == Color32(0, 0, 0, 0)); // inside the inner mask only
    fill(Color::Blue, 1);
    CHECK(image(7, 7) == Color32(Color::Blue));
    mask(outer, 1, MaskStep::Lower);
    fill(Color::White, 0);
    CHECK(image == Image(16, 16, Color::White));
}

TEST_CASE("rasterizer: an image drawn at its own size is copied exactly") {
    std::mt19937 random(3);
    Image image(37, 21), copy(37, 21);
    for (Color32& pixel : image.pixels) pixel = std::bit_cast<Color32>(uint32_t(random()));
    // Pixel centres fall on texel centres here, so even bilinear filtering takes each texel
    // unmixed.
    const RasterVertex corners[] = {
        {{0, 0, 0}, {0, 0}}, {{37, 0, 0}, {1, 0}}, {{37, 21, 0}, {1, 1}}, {{0, 21, 0}, {0, 1}}};
    const uint32_t triangles[] = {0, 1, 2, 2, 3, 0};
    Rasterizer rasterizer;
    for (TextureFilter filter : {TextureFilter::Point, TextureFilter::Bilinear})
        for (TextureWrap wrap : {TextureWrap::Repeat, TextureWrap::Clamp}) {
            RasterState state;
            state.texture = {&image, filter, wrap};
            state.isBlended = false;
            rasterizer.Begin(copy);
            rasterizer.Draw(corners, triangles, rasterizer.PixelsToClip(), state);
            CHECK(copy == image);
        }

    auto drawAll = [&] {
        RasterState state;
        state.isDepthTested = true;
        state.maskLevel = 1;
        rasterizer.Begin(copy);
        rasterizer.Draw(corners, triangles, rasterizer.PixelsToClip(), state);
    };
    drawAll();
    CHECK(CountAllocations(drawAll) == 0);

    // Sampling outside the texture clamps or repeats.
    CHECK(Sampler{&image, TextureFilter::Point, TextureWrap::Clamp}({5, -5}) == image(36, 0));
    // -0.01 * 37 lies in column -1, which wraps to 36, and 3.01 * 21 = 63.2 in row 63, which wraps
    // to 0.
    CHECK(Sampler{&image, TextureFilter::Point, TextureWrap::Repeat}({-0.01f, 3.01f}) == image(36, 0));
    CHECK(Sampler{&image, TextureFilter::Bilinear, TextureWrap::Repeat}({NAN, INFINITY}).a <= 255);
}

TEST_CASE("debug lines: can be read and drawn") {
    DebugLines lines;
    const Vector3 corners[] = {{2.5f, 1.5f, 0}, {9.5f, 1.5f, 0}, {9.5f, 6.5f, 0}, {2.5f, 6.5f, 0}};
    for (int i = 0; i < 4; ++i) {
        // Add takes the current colour into the new line, so later changes leave earlier lines
        // alone.
        lines.color = i % 2 ? Color::Red : Color::Green;
        lines.Add(corners[i], corners[(i + 1) % 4]);
    }
    REQUIRE(lines.lines.size() == 4);
    CHECK(lines.lines[2].from == corners[2]);
    CHECK(lines.lines[2].color == Color::Green);

    // Lines are drawn in the order they were added, ends included, so at a shared corner the later
    // one wins: the red right side over the green bottom, then the green top over the red right
    // side.
    Image image(12, 8);
    Rasterizer rasterizer;
    rasterizer.Begin(image);
    lines.Draw(rasterizer, rasterizer.PixelsToClip());
    std::string drawn;
    for (int y = 7; y >= 0; --y, drawn += '\n')
        for (int x = 0; x < 12; ++x) drawn += image(x, y).a == 0 ? '.' : image(x, y).r ? 'r' : 'g';
    CHECK(drawn ==
        "............\n"
        "..rggggggg..\n"
        "..r......r..\n"
        "..r......r..\n"
        "..r......r..\n"
        "..r......r..\n"
        "..rggggggr..\n"
        "............\n");
}
