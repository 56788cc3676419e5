#pragma once

#include "engine/render/Material.h"

namespace engine {

// What surrounds the scene.
struct Sky {
    // Drawn by cameras that clear with CameraClear::Sky. Its pixel function gets the view direction, not normalized, as
    // `world`; its shader must switch the depth test off.
    Ref<Material> material;

    // Shaders read the ambient light as the global _AmbientColor.
    static void SetAmbientColor(const Color& color) { theShaderGlobals.properties.Set(AmbientId(), color); }
    static Color AmbientColor() { return theShaderGlobals.properties.Get<Color>(AmbientId()); }

private:
    static ShaderId AmbientId() {
        static const ShaderId id = "_AmbientColor";
        return id;
    }
};
inline Sky theSky;

}
