#pragma once

#include "engine/render/painter/Rasterizer.h"

namespace engine {

class Material;
class Mesh;

// A vertex on its way to the rasterizer. A vertex function changes the first four members.
struct ShaderVertex {
    Vector3 position, normal; // in world space; the normal has length 1, or is zero on a line
    Vector2 uv;               // with the scale and offset of _MainTex_ST
    Color color;              // the mesh's colour times _Color

    const Mesh& mesh; // for object-space positions and further uv channels
    uint32_t index;   // of this vertex in the mesh
    size_t instance;  // the index in an instanced draw, for per-instance arrays
    const Matrix4x4& toWorld;
};

// What one pass does in one draw. An empty function leaves its input unchanged.
struct PassFunctions {
    std::function<void(ShaderVertex&)> vertex = {}; // runs for meshes, but not for blits or UI graphics
    std::function<Color32(const RasterPixel&)> pixel = {};
};

// Runs once for each draw: reads the material's values and returns functions that have captured them.
//
//     shader.passes = {[](const Material& material) -> PassFunctions {
//         const float lift = material.Get<float>("_Lift");
//         return {.vertex = [lift](ShaderVertex& vertex) { vertex.position.y += lift; }};
//     }};
using ShaderPass = std::function<PassFunctions(const Material& material)>;

}
