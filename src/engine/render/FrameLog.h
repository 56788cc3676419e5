#pragma once

#include "engine/render/CommandBuffer.h"
#include "engine/render/Fog.h"
#include "engine/render/Renderer.h"

namespace engine {

// Chooses among the renderers that a camera sees.
struct DrawFilter {
    bool isTransparent = false; // the transparent ones, with the camera's canvases, instead of the opaque ones
    uint32_t layerMask = ~0u;
    Material* overrideMaterial = nullptr; // drawn in place of their own
    int overridePass = -1;
};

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

    // Set it while the scene's shaders move what they draw: returns where the contents of a box are then. What a camera
    // sees at either place is drawn.
    Bounds (*moveBox)(const Bounds& box) = nullptr;

    // Appends the buffer to what this camera draws. Global shader values change at once, even while recording is off.
    void Execute(const CommandBuffer& buffer, Camera& camera);
    void Clear();

    // ---- Called by the camera loop. They do nothing while recording is off.

    void BeginFrame();
    void BeginCamera(Camera& camera, const Camera& base, CameraClear clear); // also finds what the camera sees
    void BeginPass(std::string_view passName, int event);
    // Opaque renderers are drawn by sorting order and from near to far, transparent ones from far to near.
    void DrawRenderers(const DrawFilter& filter);
    void DrawDepth(ShaderId texture, uint32_t layerMask);

    // ---- Reading

    // What held when the command was executed.
    const ShaderGlobals& GlobalsOf(const RenderCommand& command) const { return globals[command.globals]; }
    std::span<const ShaderId> KeywordsOf(const RenderCommand& command) const {
        return {keywords.data() + command.keywords.first, command.keywords.count};
    }
    const MainLight& MainLightOf(int layer) const { return mainLights[static_cast<size_t>(layer)]; }
    const Fog& GetFog() const { return fog; }

    // True if this frame copied into a texture that later frames may show, such as a screen grab. That texture gets
    // pixels only if this frame is painted.
    bool FillsLastingTexture() const;

    std::string Text() const; // one line per command

private:
    // A submesh of a renderer, one of theFrameDraws, or a canvas.
    struct Visible {
        bool isTransparent;
        int sortingOrder;
        float distance;
        int id;   // the renderer's instance id; 0 for theFrameDraws, -1 for a canvas
        int slot; // the submesh, or the index among theFrameDraws or the canvases
        int layer;
        Ref<Component> component = {}; // the renderer or the canvas
        Ref<Mesh> mesh = {};
        Ref<Material> material = {};
    };

    void FindMainLights();
    void Begin(Camera& camera, const Camera& base, CameraClear clear);
    void CollectRenderers(const Camera& camera, float aspect);
    void CollectFrameDraws(const Camera& camera);
    void CollectCanvases(const Camera& camera);
    void Draw(const Visible& part, const DrawFilter& filter);
    void RecordGlobals();
    void Record(const RenderCommand& command, std::span<const Matrix4x4> itsMatrices = {});

    std::vector<Visible> visible;         // to the current camera, in drawing order
    std::array<MainLight, 32> mainLights; // by layer
    Fog fog;
    std::vector<ShaderId> keywords;
    std::vector<ShaderGlobals> globals; // only the first `globalsCount` are in use; the others keep their memory
    uint32_t globalsCount = 0;
};
extern FrameLog theFrameLog;

// Meshes without a renderer, which every camera that sees their layer draws in this frame only. They are not culled.
class FrameDraws : public CommandBuffer {
public:
    // Call it from Update or LateUpdate. It does nothing while the frame log is off.
    void Draw(Mesh& mesh, int subMesh, Material& material, std::span<const Matrix4x4> places, int layer,
        const PropertySet& block = {});
};
extern FrameDraws theFrameDraws;

}
