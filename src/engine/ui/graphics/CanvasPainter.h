#pragma once

#include "engine/render/painter/Rasterizer.h"

#include <vector>

namespace engine {

class Canvas;
class Graphic;

// Draws the meshes of all canvases over an image. The image covers the whole screen, whatever its size.
class CanvasPainter {
public:
    // While the frame log is on, this leaves out the canvases of cameras: FramePainter draws them in their camera's
    // turn.
    void Paint(Image& image);
    void Paint(Canvas& canvas, Image& image); // the canvas must sort itself
    // Draws through the rasterizer of a scene, whose opaque geometry hides what lies behind it.
    void PaintInScene(Canvas& canvas, Image& image, Rasterizer& scene);

private:
    struct Scope { // a CanvasOrder::Scope combined with its parents
        float alpha = 1;
        std::optional<Rect> clip;
        int maskLevel = 0;
    };
    void Draw(const Graphic& graphic, const Matrix4x4& toClip, RasterState& state, Rasterizer& scene);

    Rasterizer rasterizer;
    Matrix4x4 worldToCanvas; // to the root of the canvas being painted
    std::vector<Scope> scopes;
    std::vector<RasterVertex> vertices;
};

}
