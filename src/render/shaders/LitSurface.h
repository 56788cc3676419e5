#pragma once

#include "engine/render/Shader.h"
#include "render/shaders/CurvedWorld.h"
#include "render/shaders/SceneLighting.h"

namespace morvane {

// The end of the vertex function of every lit shader. Build it once for a draw.
class LitSurface {
public:
    explicit LitSurface(const Material& material);

    static PropertySet Properties(); // what it and the painter read, with the defaults
    static PassFunctions Pass(const Material& material) { return {.vertex = LitSurface(material)}; }

    // Lights are not bent by the curved world, so a vertex is lit before it is bent.
    void operator()(ShaderVertex& vertex) const {
        vertex.color = vertex.color * lighting.At(vertex.position, vertex.normal) + emission;
        vertex.position = world.Bend(vertex.position);
    }

private:
    SceneLighting lighting;
    CurvedWorld world;
    Color emission;
};

}
