#pragma once

#include "engine/render/CommandBuffer.h"
#include "engine/render/Renderer.h"

namespace engine {

// All that the cameras drew in the last frame, one after the other. It is kept only if somebody wants to see it:
//
//     theFrameLog.isOn = true;
//     Engine::Step(0.02);
//     std::puts(theFrameLog.Text().c_str());      // or FramePainter().Paint(picture)
class FrameLog : public CommandBuffer {
public:
    bool isOn = false;

    // Runs the commands, as the next thing that this camera draws. Global values change at once, seen or not.
    void Execute(const CommandBuffer& buffer, Camera& camera);

    // The camera pass of a frame: each camera draws what it sees. First come those that draw on textures, then the
    // others by depth. Renderers go by sorting order and distance, the transparent ones last.
    void DrawCameras();

    std::string Text() const; // a line for each command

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
