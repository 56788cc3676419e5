/*
 * Reads what a lit draw needs from its material and lists the default properties.
 */
#include "render/shaders/LitSurface.h"

#include "engine/render/Material.h"

namespace morvane {

// Emission has no alpha, so adding it to a vertex colour leaves the opacity alone.
LitSurface::LitSurface(const Material& material)
    : lighting(material), world(material), emission(material.Get<Color>("_EmissionColor") * Color{1, 1, 1, 0}) {}

PropertySet LitSurface::Properties() {
    return {{"_Color", Color::White}, {"_MainTex", Ref<Texture>()}, {"_MainTex_ST", Vector4{1, 1, 0, 0}},
        {"_EmissionColor", Color::Black}, {"_ProjectorColor", Color::White}, {"_AmbientColor", Color::Gray},
        {"environment_exposure", 1.0f}, {"_Fog", 1}};
}

}
