/*
 * Copies one lighting configuration into the global shader properties. Init resolves the property
 * names once, and Apply writes under these ids whatever the configuration has. The configuration
 * that last wrote the harmonics is remembered in a shared pointer, so that Withdraw clears only
 * its own.
 */
#include "render/lighting/PBRConfig.h"

#include "engine/render/Shader.h"

namespace morvane {

void PBRConfig::Init() {
    // Filled by position, so the names must keep the order of PropertyID's members.
    propertyIDs = {"environment_texture", "_EnvCubeMap", "environment_exposure", "maxLod", {}};
    std::ranges::copy(SHValue::PropertyNames, propertyIDs.sphericalHarmonics.begin());
}

void PBRConfig::Apply() {
    if (!propertyIDs.exposure) return;
    PropertySet& globals = theShaderGlobals.properties;

    const Ref<Texture> cube = SHConfig.mCubeMap, image = SHConfig.mCube2D;
    if (cube) globals.Set(propertyIDs.environmentCubeMap, cube);
    if (image) globals.Set(propertyIDs.environmentTexture, image);

    const auto& vectors = SHConfig.SH9Value.SHParams;
    const auto& ids = propertyIDs.sphericalHarmonics;
    if (vectors.size() >= ids.size()) {
        for (size_t i = 0; i < ids.size(); ++i) globals.Set(ids[i], vectors[i]);
        ms_pPublished = this;
    }

    const Ref<Texture>& source = SHConfig.buildType == LightSHConfig::BuildType::MatCap ? image : cube;
    // The index of the last level: a texture with 9 levels publishes 8.
    if (source) globals.Set(propertyIDs.maxLod, static_cast<float>(source->MipCount() - 1));
    globals.Set(propertyIDs.exposure, environment_exposure);
}

void PBRConfig::Withdraw() const {
    if (ms_pPublished != this) return;

    ms_pPublished = nullptr;
    for (const ShaderId id : propertyIDs.sphericalHarmonics) theShaderGlobals.properties.Set(id, Vector4());
}

}
