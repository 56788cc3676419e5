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
    struct MainLight {
        Vector3 direction; // zero if no light reaches the layer
        Color color = Color::Clear;
    };

    bool isOn = false;

    // Appends the buffer to what this camera draws. Global shader values change at once, even while recording is off.
    void Execute(const CommandBuffer& buffer, Camera& camera);

    // Records the camera pass of a frame. Base cameras with a target texture draw first, then the others by depth, each
    // followed by its stack. Opaque renderers draw before transparent ones, each group by sorting order and distance.
    void DrawCameras();
    void Clear();

    // What held when the command was executed.
    const ShaderGlobals& GlobalsOf(const RenderCommand& command) const { return globals[command.globals]; }
    std::span<const ShaderId> KeywordsOf(const RenderCommand& command) const {
        return {keywords.data() + command.keywords.first, command.keywords.count};
    }
    const MainLight& MainLightOf(int layer) const { return mainLights[static_cast<size_t>(layer)]; }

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

    void FindMainLights();
    void FindBaseCameras();
    void DrawCamera(Camera& camera, const Camera& base, CameraClear clear);
    void Begin(Camera& camera, const Camera& base, CameraClear clear);
    void Collect(const Camera& camera, float aspect);
    void Draw(const Visible& part);
    void RecordGlobals();
    void Record(const RenderCommand& command, std::span<const Matrix4x4> itsMatrices);

    std::vector<Camera*> baseCameras;
    std::vector<Visible> visible;
    std::array<MainLight, 32> mainLights; // by layer
    std::vector<ShaderId> keywords;
    std::vector<ShaderGlobals> globals; // only the first `globalsCount` are in use; the others keep their memory
    uint32_t globalsCount = 0;
};
extern FrameLog theFrameLog;

}
