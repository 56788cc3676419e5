#pragma once

#include "engine/math/Shapes.h"
#include "engine/render/painter/Sampler.h"

#include <functional>
#include <optional>
#include <span>

namespace engine {

struct RasterVertex {
    Vector3 position;
    Vector2 uv;
    Color32 color = Color::White;
};

// The input of a pixel function.
struct RasterPixel {
    int x, y;
    Vector2 uv;
    Color32 color;       // texture times vertex colour
    Vector3 world;       // the interpolated vertex position; the painters draw in world space
    Vector2 screen = {}; // the place in the target: (0, 0) at the lower left, (1, 1) at the upper right
    Vector2 canvas = {}; // UI only: the position in the root canvas's space
};

// How triangles are drawn. The defaults suit UI: alpha-blended, without a depth test.
struct RasterState {
    Sampler texture;
    Color32 tint = Color::White;  // multiplies each vertex colour
    bool isBlended = true;        // alpha blending; if false, the new colour replaces the old
    bool isAdded = false;         // with isBlended: the new colour times its alpha is added to the old
    bool isPremultiplied = false; // alpha blending of colours that are multiplied by their alpha already, tint included
    bool isDepthTested = false;   // passes if the depth is less than or equal
    bool isDepthWritten = false;
    bool isColorWritten = true;
    float alphaCutoff = 0;                            // pixels with a lower alpha are discarded
    std::optional<Rect> clip;                         // in pixels; tested against pixel centres
    std::function<Color32(const RasterPixel&)> shade; // optional; returns the final colour

    // After shading, a pixel's colour moves towards fogColor by Dot(fogPlane, (position, 1)), clamped to 0..1.
    std::optional<Vector4> fogPlane;
    Color32 fogColor;

    // Stencil masking: only pixels whose stencil value equals maskLevel are drawn, and maskStep is then added to it. To
    // mask, draw the shape with Raise, draw the content one level higher, then draw the shape again at that higher
    // level with Lower. Masks nest.
    enum class MaskStep : int8_t { Lower = -1, Keep = 0, Raise = 1 };
    uint8_t maskLevel = 0;
    MaskStep maskStep = MaskStep::Keep;
};

// Software rasterizer for triangles and lines, used by both scenes and UI. Triangles that share an edge cover each
// pixel along it exactly once. There is no back-face culling.
//
//     rasterizer.Begin(image);
//     rasterizer.Draw(vertices, triangles, rasterizer.PixelsToClip(), {.texture = {&sprite}});
class Rasterizer {
public:
    // Sets the target, which must outlive the drawing, and resets the depth and stencil buffers.
    void Begin(Image& target);
    void ClearDepth() { depth.clear(); }

    // `triangles` holds three indices per triangle.
    void Draw(std::span<const RasterVertex> vertices, std::span<const uint32_t> triangles, const Matrix4x4& toClip,
        const RasterState& state);
    // `ends` holds two vertices per line.
    void DrawLines(
        std::span<const RasterVertex> ends, const Matrix4x4& toClip, const RasterState& state, float pixelsWide = 1);

    // Returns the matrix for positions in target pixels, measured from the lower left. z runs from -1 (near) to 1
    // (far).
    Matrix4x4 PixelsToClip() const;

private:
    friend class RasterJob;
    struct Corner { // a transformed vertex
        Vector4 clip, color;
        Vector3 position;
        Vector2 uv;
        uint32_t outside = 0; // one bit for each clip plane that rejects it
        int x = 0, y = 0;     // in 1/256 pixel
        float depth = 0, inverseW = 0;
    };

    Image* target = nullptr;
    std::vector<float> depth;  // empty means infinitely far everywhere
    std::vector<uint8_t> mask; // the stencil buffer; empty means level 0 everywhere
    std::vector<Corner> corners;
};

}
