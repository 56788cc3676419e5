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
    void TakeValues(const RenderCommand& command);
    void Begin(const RenderCommand& camera, Image& screen);
    void Draw(const RenderCommand& command);
    void BuildCorners(const RenderCommand& command, const SubMesh& part, const PassFunctions& pass);
    void Blit(const RenderCommand& command);
    void Rasterize(MeshTopology topology, const Matrix4x4& cornersToClip, const RasterState& state);

    Rasterizer rasterizer;
    Image* target = nullptr;
    Matrix4x4 toClip;
    Material* material = nullptr;           // scratch material, set up for the current command
    const ShaderGlobals* globals = nullptr; // the recorded ones that theShaderGlobals holds for now
    std::vector<RasterVertex> corners;
    std::vector<uint32_t> order; // the identity index list: 0, 1, 2, ...
};

}
