#pragma once

#include "engine/render/FrameLog.h"
#include "engine/ui/graphics/CanvasPainter.h"

namespace engine {

// Rasterizes the frame log into an image, for screenshots and tests. The game itself does not need it.
// The log includes the canvases of cameras; CanvasPainter adds the overlay canvases.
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
    void DrawCanvas(const RenderCommand& command);
    void TakeGlobals(const RenderCommand& command);
    RasterState StateOfMaterial() const;

    Rasterizer rasterizer;
    Rasterizer blitter; // a second one, so that blits leave the camera's depth alone
    CanvasPainter canvasPainter;
    Image* target = nullptr; // null while a camera whose texture has been destroyed has its turn
    Matrix4x4 view, toClip;
    Vector3 eye;
    RenderTexture* sourceCopy = nullptr;    // scratch texture for blits that read the image or their own target
    Material* material = nullptr;           // scratch material, set up for the current command
    const ShaderGlobals* globals = nullptr; // the recorded ones that theShaderGlobals holds for now
    std::vector<RasterVertex> corners;
    std::vector<uint32_t> order; // three indices into `corners` for each triangle
};

}
