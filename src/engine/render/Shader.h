#pragma once

#include "engine/render/PropertySet.h"
#include "engine/render/Rasterizer.h"
#include "engine/scene/EngineObject.h"

namespace engine {

class Material;

// A set of enabled shader keywords.
class Keywords {
public:
    void Enable(ShaderId keyword, bool isEnabled = true);
    bool Has(ShaderId keyword) const;
    auto begin() const { return ids.begin(); }
    auto end() const { return ids.end(); }
    bool operator==(const Keywords&) const = default;

private:
    std::vector<ShaderId> ids; // sorted by id
};

// Returns the final colour of a pixel. `pixel.color` is the texture colour times the vertex colour.
using PixelShader = std::function<Color32(const Material& material, const RasterPixel& pixel)>;

// Defines a kind of material: its properties with their defaults, and the pixel function of each pass.
//
// FramePainter understands _MainTex, _MainTex_ST (scale and offset), _Color, _DstBlend (non-zero enables alpha
// blending) and _Lit (non-zero enables lighting).
class Shader : public NamedObject {
    TYPE(Shader, NamedObject)
public:
    PropertySet properties;
    std::vector<PixelShader> passes{1}; // an empty function leaves the pixel unchanged

    static Shader& Make(std::string name, PropertySet properties = {});
    static Shader* Find(std::string_view name); // returns the newest shader of that name, or null
    static Shader& Standard();                  // lit and opaque
    static Shader& Colored();                   // "Hidden/Internal-Colored": unlit vertex colours, alpha-blended

    Shader();
    void OnDestroy() override;
};

// Global state that applies to all shaders.
struct ShaderGlobals {
    PropertySet properties;
    Keywords keywords;
    int maximumLevelOfDetail = 2147483647; // the highest shader level of detail allowed
};
extern ShaderGlobals theShaderGlobals;

}
