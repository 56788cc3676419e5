#pragma once

#include "engine/render/PropertySet.h"
#include "render/lighting/LightSHConfig.h"

namespace morvane {

// The environment lighting of the game's shaders, published as global shader values.
class PBRConfig : public AConfig {
public:
    struct PropertyID {
        ShaderId environmentTexture, environmentCubeMap, exposure, maxLod;
        std::array<ShaderId, 7> sphericalHarmonics;
    };

    PropertyID propertyIDs;
    LightSHConfig SHConfig;
    float maxLod = 0; // not read: the published value comes from the environment texture
    float environment_exposure = 1;

    void Init() override;
    // Does nothing before Init. What is missing (a texture, the result of the bake) keeps its previous global value.
    void Apply() override;
    // Ends the baked sky light, unless another one has replaced it: the theme's ambient light counts again.
    void Withdraw() const;

    FIELDS(SHConfig, maxLod, environment_exposure)

private:
    static inline const PBRConfig* ms_pPublished = nullptr; // whose sky light the shaders have
};

}
