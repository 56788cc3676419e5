#pragma once

#include "engine/render/PropertySet.h"
#include "engine/render/Rasterizer.h"
#include "engine/scene/EngineObject.h"

namespace engine {

class Material;

// Names of switches, set or not.
class Keywords {
public:
    void Enable(ShaderId keyword, bool isEnabled = true);
    bool Has(ShaderId keyword) const;
    auto begin() const { return ids.begin(); }
    auto end() const { return ids.end(); }
    bool operator==(const Keywords&) const = default;

private:
    std::vector<ShaderId> ids; // in the order of their numbers
};

// Gives the colour of a pixel. It comes with texture times colour of the mesh.
using PixelShader = std::function<Color32(const Material& material, const RasterPixel& pixel)>;

// What kinds of materials there are: the properties that one can have, with their defaults, and what its passes do.
//
// Properties that the painter of pictures knows: _MainTex and _MainTex_ST (its scale and offset), _Color; _DstBlend,
// which is not 0 for what is blended with what lies behind; _Lit, which is not 0 for what lights shine on.
class Shader : public NamedObject {
    TYPE(Shader, NamedObject)
public:
    PropertySet properties;
    std::vector<PixelShader> passes{1}; // none: the pixel stays as it comes

    static Shader& Make(std::string name, PropertySet properties = {});
    static Shader* Find(std::string_view name); // null if there is none; of two with one name the later one
    static Shader& Standard();                  // lit, of one piece
    static Shader& Colored();                   // "Hidden/Internal-Colored": as its mesh is coloured, blended

    Shader();
    void OnDestroy() override;
};

// What all shaders see.
struct ShaderGlobals {
    PropertySet properties;
    Keywords keywords;
    int maximumLevelOfDetail = 2147483647; // the simplest shaders that are good enough
};
extern ShaderGlobals theShaderGlobals;

}
