#include "Sketch.h"

#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/base/Utf8.h"
#include "engine/render/Texture.h"
#include "engine/ui/text/Font.h"

#include <cmath>
#include <numbers>

namespace engine {

static RasterVertex Vertex(Vector2 position, Color32 color, Vector2 uv = {}) {
    return {{position.x, position.y, 0}, uv, color};
}

Sketch::Sketch(int width, int height, Color32 background) : image(width, height, background) {
    rasterizer.Begin(image);
}

void Sketch::Line(Vector2 from, Vector2 to, Color32 color, float width) {
    const RasterVertex ends[] = {Vertex(from, color), Vertex(to, color)};
    rasterizer.DrawLines(ends, rasterizer.PixelsToClip(), {}, width);
}

void Sketch::Box(Vector2 from, Vector2 to, Color32 color) {
    const Vector2 corners[] = {from, {from.x, to.y}, to, {to.x, from.y}};
    Polygon(corners, color);
}

void Sketch::Dot(Vector2 center, float radius, Color32 color) {
    constexpr int Sides = 24;
    Vector2 corners[Sides];
    for (int i = 0; i < Sides; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * i / Sides;
        corners[i] = center + Vector2{std::cos(angle), std::sin(angle)} * radius;
    }
    Polygon(corners, color);
}

void Sketch::Polygon(std::span<const Vector2> corners, Color32 color) {
    std::vector<RasterVertex> vertices;
    for (Vector2 corner : corners) vertices.push_back(Vertex(corner, color));

    std::vector<uint32_t> fan;
    for (uint32_t i = 2; i < corners.size(); ++i) fan.insert(fan.end(), {0, i - 1, i});
    rasterizer.Draw(vertices, fan, rasterizer.PixelsToClip(), {});
}

float Sketch::Text(Vector2 start, std::string_view text, Color32 color, int size) {
    constexpr float Margin = 2;
    for (float x : {-Margin, 0.0f, Margin})
        for (float y : {-Margin, 0.0f, Margin}) Glyphs(start + Vector2{x, y}, text, Paper, size);
    return Glyphs(start, text, color, size);
}

float Sketch::Glyphs(Vector2 start, std::string_view text, Color32 color, int size) {
    constexpr uint32_t Quad[] = {0, 1, 2, 0, 2, 3};
    Font& font = Font::Default();

    while (!text.empty()) {
        const char32_t character = TakeCharacter(text);
        const auto [box, uv] = font.Find(character, size);
        const Vector2 pen{std::round(start.x), std::round(start.y)}; // whole pixels keep the glyph sharp

        RasterVertex corners[4];
        for (int i = 0; i < 4; ++i) {
            const float right = i >= 2, top = i == 1 || i == 2;
            const Vector2 offset{box.x + box.width * right, box.y + box.height * top};
            corners[i] = Vertex(pen + offset * size, color, {uv.x + uv.width * right, uv.y + uv.height * top});
        }
        RasterState state;
        state.texture = font.GetTexture().GetSampler();
        rasterizer.Draw(corners, Quad, rasterizer.PixelsToClip(), state);

        start.x += font.Advance(character) * size;
    }
    return start.x;
}

void Sketch::Legend(Vector2 start, const std::vector<LegendEntry>& entries) {
    constexpr float Sample = 12, Gap = 6;
    for (const LegendEntry& entry : entries) {
        Box(start, start + Vector2{Sample, Sample}, entry.color);
        start.x = Text({start.x + Sample + Gap, start.y + 1}, entry.label) + 3 * Gap;
    }
}

void Sketch::Paste(const Image& source, int left, int bottom) {
    for (int y = std::max(0, -bottom); y < std::min(source.height, image.height - bottom); ++y)
        for (int x = std::max(0, -left); x < std::min(source.width, image.width - left); ++x)
            image(left + x, bottom + y) = source(x, y);
}

void Sketch::Save(const std::string& file) const {
    if (!WriteFile(file, image.ToPng())) log::Error("cannot write " + file);
}

}
