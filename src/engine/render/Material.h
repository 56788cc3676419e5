#pragma once

#include "engine/render/Shader.h"
#include "engine/render/Texture.h"

namespace engine {

// The look of a surface: a shader, and the values that differ from its defaults.
class Material : public NamedObject {
    TYPE(Material, NamedObject)
public:
    Ref<Shader> shader = &Shader::Standard();
    PropertySet properties;
    Keywords keywords;

    static Material& Make(std::string name, Shader& shader = Shader::Standard());
    Material& Clone() const;

    template<class T> void Set(ShaderId id, const T& value) { properties.Set(id, value); }
    // Its own value, else that of all shaders, else the default.
    template<class T> T Get(ShaderId id) const { return ReadShaderValue<T>(Find(id)); }
    bool HasProperty(ShaderId id) const { return shader && shader->properties.Find(id); }
    bool IsTransparent() const; // blended with what lies behind, and so drawn after it
    void SetTextureScale(std::string_view texture, const Vector2& scale);

    // What a pass of its shader does with each pixel, for the rasteriser; empty if nothing.
    std::function<Color32(const RasterPixel&)> PassFunction(size_t pass = 0) const;

    void CopyPropertiesFrom(const Material& other); // values and keywords
    // Numbers, colours and vectors lie between those of the two; all else stays.
    void Lerp(const Material& from, const Material& to, float t);

private:
    const ShaderValue* Find(ShaderId id) const;
    const ShaderValue* FindWithDefault(ShaderId id) const;
};

}
