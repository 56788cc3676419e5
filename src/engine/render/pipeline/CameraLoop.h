#pragma once

namespace engine {

class Camera;
class RenderContext;
struct RenderingData;

// The camera step of a frame. Base cameras with a target texture draw first, then the others by depth, each followed by
// its stack. A camera's turn is: clear and sky, the passes of the pipeline's features around its own renderers and
// canvases, the passes' clean-up, IPostRender, and without a pipeline IImageEffect.
class CameraLoop {
public:
    static void DrawCameras(); // does nothing when called from within a camera's turn

    // If the current pipeline asset has changed, disposes the old one's passes and creates the new one's. DrawCameras
    // begins with it; call it to have the passes sooner.
    static void UpdateFeatures();
    // Has the next UpdateFeatures create the passes again, even if the asset is the same.
    static void RebuildFeatures();

private:
    static void DrawStack(Camera& base);
    static void DrawCamera(Camera& camera, const Camera& base);
    static void RunPasses(RenderContext& context, const RenderingData& data);
};

}
