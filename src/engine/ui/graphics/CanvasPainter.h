#pragma once

#include "engine/render/Rasterizer.h"

#include <vector>

namespace engine {

class Canvas;
class Graphic;

// Draws the finished meshes of all canvases over a picture, which shows the whole screen whatever its size.
class CanvasPainter {
public:
    void Paint(Image& picture);
    void Paint(Canvas& canvas, Image& picture); // one that sorts itself

private:
    struct Scope { // what holds below certain components
        float alpha = 1;
        std::optional<Rect> clip;
        int maskLevel = 0;
    };
    void Draw(const Graphic& graphic, const Matrix4x4& toClip, RasterState& state);

    Rasterizer rasterizer;
    std::vector<Scope> scopes;
    std::vector<RasterVertex> vertices;
};

}
