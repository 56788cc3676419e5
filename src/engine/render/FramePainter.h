#pragma once

#include "engine/render/FrameLog.h"

namespace engine {

// Draws the frame log as a picture. Nothing in the program needs it: it is for people who want to see.
//
//     Image picture(theScreen.width, theScreen.height);
//     FramePainter().Paint(picture);
class FramePainter {
public:
    void Paint(Image& screen); // cameras with textures of their own draw there

private:
    void Begin(const RenderCommand& camera, Image& screen);
    void Draw(const RenderCommand& command);
    void Draw(const Mesh& mesh, const SubMesh& part, const Matrix4x4& place);
    void Blit(const RenderCommand& command);
    void Show(const RenderCommand& command, MeshTopology topology, const Matrix4x4& toClip, RasterState& state);

    Rasterizer rasterizer;
    Image* target = nullptr;
    Matrix4x4 toClip;
    Material* material = nullptr; // as the present command wants it
    std::vector<RasterVertex> corners;
    std::vector<uint32_t> order; // 0, 1, 2, ...
};

}
