#pragma once

#include "engine/render/CommandBuffer.h"
#include "engine/render/Renderer.h"

namespace engine {

// The commands that all cameras drew in the last frame, in order. Recording is off by default:
//
//     theFrameLog.isOn = true;
//     Engine::Step(0.02);
//     std::puts(theFrameLog.Text().c_str());      // or FramePainter().Paint(image)
class FrameLog : public CommandBuffer {
public:
    bool isOn = false;

    // Appends the buffer to what this camera draws. Global shader values change at once, even while recording is off.
    void Execute(const CommandBuffer& buffer, Camera& camera);

    // Records the camera pass of a frame. Cameras with a target texture draw first, then the others by depth. Opaque
    // renderers draw before transparent ones, each group by sorting order and then by distance.
    void DrawCameras();

    std::string Text() const; // one line per command

private:
    struct Visible {
        Renderer* renderer;
        Mesh* mesh;
        Material* material;
        int slot;
        bool isTransparent;
        float distance;
    };

    void Begin(Camera& camera, CameraClear clear);
    void Collect(const Camera& camera);
    void Draw(const Visible& part);
    void Snapshot(const Material& material);

    std::vector<Camera*> cameras;
    std::vector<Visible> visible;
};
extern FrameLog theFrameLog;

}
