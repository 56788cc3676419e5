#pragma once

#include "engine/math/Shapes.h"
#include "engine/render/Sampler.h"

#include <functional>
#include <optional>
#include <span>

namespace engine {

struct RasterVertex {
    Vector3 position;
    Vector2 uv;
    Color32 color = Color::White;
};

// One pixel on its way to the picture, as a material's own function sees it.
struct RasterPixel {
    int x, y;
    Vector2 uv;
    Color32 color; // texture times vertex colour
};

// How triangles are drawn. The defaults are those of the interface: blended, without depth.
struct RasterState {
    Sampler texture;
    Color32 tint = Color::White; // times the colour of each vertex
    bool isBlended = true;       // by alpha; otherwise the new colour replaces the old one
    bool isDepthTested = false;  // only what is not farther than what is there
    bool isDepthWritten = false;
    bool isColorWritten = true;
    float alphaCutoff = 0;                            // pixels of a smaller alpha are left out altogether
    std::optional<Rect> clip;                         // in pixels; a pixel belongs to it if its centre does
    std::function<Color32(const RasterPixel&)> shade; // gives the final colour

    // Masks: only pixels at this level are drawn. A shape drawn with Raise lifts the pixels it covers by one level, so
    // what is then drawn one level higher stays inside the shape; drawn again with Lower, that level higher, it puts
    // them back. Masks inside masks go on in the same way.
    enum class MaskStep : int8_t { Lower = -1, Keep = 0, Raise = 1 };
    uint8_t maskLevel = 0;
    MaskStep maskStep = MaskStep::Keep;
};

// Draws triangles and lines into a picture; scenes and the interface both draw through it. Triangles that share an edge
// cover each pixel along it exactly once. Either side of a triangle is visible.
//
//     rasterizer.Begin(picture);
//     rasterizer.Draw(vertices, triangles, rasterizer.PixelsToClip(), {.texture = {&sprite}});
class Rasterizer {
public:
    // Draws into `target` from now on, which must outlive that; depth and masks start anew.
    void Begin(Image& target);
    void ClearDepth() { depth.clear(); }

    // Three indices a triangle.
    void Draw(std::span<const RasterVertex> vertices, std::span<const uint32_t> triangles, const Matrix4x4& toClip,
        const RasterState& state);
    // Two vertices a line.
    void DrawLines(
        std::span<const RasterVertex> ends, const Matrix4x4& toClip, const RasterState& state, float pixelsWide = 1);

    // For positions given in pixels of the target, from its lower left corner. z goes from -1, near, to 1.
    Matrix4x4 PixelsToClip() const;

private:
    friend class RasterJob;
    struct Corner { // a vertex on its way to the screen
        Vector4 clip, color;
        Vector2 uv;
        uint32_t outside = 0; // a bit for each clip plane it lies behind
        int x = 0, y = 0;     // in 256ths of a pixel
        float depth = 0, inverseW = 0;
    };

    Image* target = nullptr;
    std::vector<float> depth;  // empty: everything is far away
    std::vector<uint8_t> mask; // empty: level 0 everywhere
    std::vector<Corner> corners;
};

}
