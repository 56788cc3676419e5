#pragma once

#include "engine/render/Shader.h"
#include "engine/render/Texture.h"

namespace engine {

// A shader together with the property values that override its defaults.
class Material : public NamedObject {
    TYPE(Material, NamedObject)
public:
    Ref<Shader> shader = &Shader::Standard();
    PropertySet properties;
    Keywords keywords;
    bool enableInstancing = false;

    static Material& Make(std::string name, Shader& shader = Shader::Standard());
    Material& Clone() const;

    template<class T> void Set(ShaderId id, const T& value) { properties.Set(id, value); }
    // Returns the material's own value, else the global value, else the shader's default.
    template<class T> T Get(ShaderId id) const { return ReadShaderValue<T>(Find(id)); }
    bool HasKeyword(ShaderId id) const { return keywords.Has(id) || theShaderGlobals.keywords.Has(id); }
    bool HasProperty(ShaderId id) const { return shader && shader->properties.Find(id); }
    bool IsTransparent() const; // true if alpha-blended, and therefore drawn after opaque geometry
    void SetTextureScale(std::string_view texture, const Vector2& scale);

    // Runs a shader pass's setup on this material's current values. The functions are empty if there is no such pass.
    PassFunctions PreparePass(size_t pass = 0) const;

    void CopyPropertiesFrom(const Material& other); // copies values and keywords
    // Interpolates floats, colours and vectors between two materials. Other properties are left unchanged.
    void Lerp(const Material& from, const Material& to, float t);

private:
    const ShaderValue* Find(ShaderId id) const;
    const ShaderValue* FindWithDefault(ShaderId id) const;
};

}
