#pragma once

#include "engine/render/FrameLog.h"

namespace engine {

// Rasterizes the frame log into an image, for screenshots and tests. The game itself does not need it.
//
//     Image image(theScreen.width, theScreen.height);
//     FramePainter().Paint(image);
class FramePainter {
public:
    void Paint(Image& screen); // cameras with a target texture draw into that texture instead

private:
    void Begin(const RenderCommand& camera, Image& screen);
    void Draw(const RenderCommand& command);
    void Draw(const Mesh& mesh, const SubMesh& part, const Matrix4x4& place);
    void Blit(const RenderCommand& command);
    void Show(const RenderCommand& command, MeshTopology topology, const Matrix4x4& toClip, RasterState& state);

    Rasterizer rasterizer;
    Image* target = nullptr;
    Matrix4x4 toClip;
    Material* material = nullptr; // scratch material, set up for the current command
    std::vector<RasterVertex> corners;
    std::vector<uint32_t> order; // the identity index list: 0, 1, 2, ...
};

}
