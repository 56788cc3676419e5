// The shader of the game's scenery and figures: lit by SceneLighting, and bent by the curved world.
#include "render/shaders/LitSurface.h"

namespace morvane {

static void DefineLitShader(Shader& shader) {
    shader.properties = LitSurface::Properties();
    shader.passes = {LitSurface::Pass};
}

static CodedShader litShader("Lumo/Environment/Lumo_Lit", DefineLitShader);

// The key frames of the CPU form of baked skinning are plain meshes.
static CodedShader cpuSkinningShader("Hidden/Ravel/Role/CPUSkinning", DefineLitShader);

}
