#pragma once

#include "engine/render/PropertySet.h"
#include "engine/render/ShaderPass.h"
#include "engine/scene/EngineObject.h"

namespace engine {

// A set of enabled shader keywords.
class Keywords {
public:
    void Enable(ShaderId keyword, bool isEnabled = true);
    bool Has(ShaderId keyword) const;
    void Clear() { ids.clear(); }
    auto begin() const { return ids.begin(); }
    auto end() const { return ids.end(); }
    bool operator==(const Keywords&) const = default;

private:
    std::vector<ShaderId> ids; // sorted by id
};

// Defines a kind of material: its properties with their defaults, and its passes.
//
// FramePainter itself applies these properties:
//
//     _MainTex, _MainTex_ST, _Color     the texture, its scale and offset, and the tint
//     _DstBlend                         0: opaque; AddingBlend: added to the image; else alpha-blended
//     _ZTest                            NoDepthTest: drawn over everything, without writing depth
//     _Cutoff                           pixels with a lower alpha are discarded
//     _Fog                              non-zero: the scene's fog applies
//
// It gives the passes _ScreenParams (the image's width and height), _WorldSpaceCameraPos, and _MainLightDirection and
// _MainLightColor, both zero if no light reaches the layer.
class Shader : public NamedObject {
    TYPE(Shader, NamedObject)
public:
    static constexpr int AddingBlend = 1, AlphaBlend = 10, NoDepthTest = 8;

    PropertySet properties;
    std::vector<ShaderPass> passes{1}; // an empty pass draws the mesh unlit

    static Shader& Make(std::string name, PropertySet properties = {});
    static Shader* Find(std::string_view name); // the newest shader of that name, else the coded one, else null
    static Shader& Standard();                  // opaque; lit unless _Lit is 0
    static Shader& Colored();                   // "Hidden/Internal-Colored": unlit vertex colours, alpha-blended

    Shader();
    void OnDestroy() override;
};

// Registers a shader that is written in C++. Shader::Find finds it, and content refers to it as "shader:NAME". It must
// have static storage; the shader is created on first use.
//
//     static CodedShader glowShader("Effects/Glow", [](Shader& shader) { shader.passes = {GlowPass}; });
class CodedShader {
public:
    CodedShader(const char* name, void (*define)(Shader& shader));

    Shader& Get();
    static Shader* Find(std::string_view name); // null if there is none

private:
    const char* name;
    void (*define)(Shader& shader);
    Ref<Shader> shader;
};

// Global state that applies to all shaders.
struct ShaderGlobals {
    PropertySet properties;
    Keywords keywords;
    int maximumLevelOfDetail = 2147483647; // the highest shader level of detail allowed
    bool operator==(const ShaderGlobals&) const = default;
};
extern ShaderGlobals theShaderGlobals;

}
