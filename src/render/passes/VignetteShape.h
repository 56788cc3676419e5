#pragma once

#include "core/Engine.h"
#include "engine/render/Material.h"

namespace morvane {

// The material properties of the vignette, shared by its pass, its image effect and its shader.
struct VignetteUniforms {
    ShaderId color = "_Vignette_Color", center = "_Vignette_Center", settings = "_Vignette_Settings";
    ShaderId mask = "_Vignette_Mask", opacity = "_Vignette_Opacity", mode = "_Vignette_Mode";

    static const VignetteUniforms& Get() {
        static const VignetteUniforms ids;
        return ids;
    }
};

// Writes the centre and the shape of `vignette`, a Vignette or VignettePassSettings, into the material.
template<class T> void SetVignetteShape(Material& material, const T& vignette) {
    const VignetteUniforms& ids = VignetteUniforms::Get();
    const float exponent = vignette.roundness + (1 - vignette.roundness) * 6;
    material.Set(ids.center, Vector4{vignette.center.x, vignette.center.y, 0, 0});
    material.Set(ids.settings,
        Vector4{vignette.intensity * 3, vignette.smoothness * 5, exponent, vignette.rounded ? 1.0f : 0.0f});
}

}
